#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/ColorRef.h"
#include <memory>

class DirectContext3DEffectInstanceImpl;
class DirectContext3DVertexFormatImpl;

// Both are made while a rendering is in progress, else an exception is thrown. Copies share one object of the backend.

// What each vertex of a buffer carries: its position, perhaps a normal and a colour.
class DirectContext3DVertexFormat {
public:
  explicit DirectContext3DVertexFormat(DirectContext3DVertexFormatBits::Enum vertexFormatBits);
  DirectContext3DVertexFormat(DirectContext3DVertexFormat const&) = default;
  DirectContext3DVertexFormat& operator=(DirectContext3DVertexFormat const&) = default;
  DirectContext3DVertexFormat* __cloneForAPIOnly() const { return new DirectContext3DVertexFormat(*this); }
  bool isValid() const;  // false: a change of the graphics state has made it useless
  DirectContext3DVertexFormatImpl* getImpl() const { return m_impl.get(); }
private:
  void constructor_(DirectContext3DVertexFormatBits::Enum vertexFormatBits);
  bool isValid_() const;
  std::shared_ptr<DirectContext3DVertexFormatImpl> m_impl;
};

// How primitives look. Values go to the backend as they are.
class DirectContext3DEffectInstance {
public:
  explicit DirectContext3DEffectInstance(DirectContext3DVertexFormatBits::Enum vertexFormatBits);
  DirectContext3DEffectInstance(DirectContext3DEffectInstance const&) = default;
  DirectContext3DEffectInstance& operator=(DirectContext3DEffectInstance const&) = default;
  DirectContext3DEffectInstance* __cloneForAPIOnly() const { return new DirectContext3DEffectInstance(*this); }
  bool isValid() const;
  bool matchesFormat(DirectContext3DVertexFormat const* vertexFormat) const;
  void setColor(COLORREF color);
  void setAmbientColor(COLORREF color);
  void setDiffuseColor(COLORREF color);
  void setEmissiveColor(COLORREF color);
  void setSpecularColor(COLORREF color);
  void setGlossiness(double glossiness);
  void setTransparency(double transparency);
  DirectContext3DEffectInstanceImpl* getImpl() const { return m_impl.get(); }
private:
  void constructor_(DirectContext3DVertexFormatBits::Enum vertexFormatBits);
  bool isValid_() const;
  bool matchesFormat_(DirectContext3DVertexFormat const* vertexFormat) const;
  std::shared_ptr<DirectContext3DEffectInstanceImpl> m_impl;
};
