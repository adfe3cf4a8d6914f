#pragma once
#include "GNodes/Faces/GLod.h"
#include "platform/foundation/Arr.h"

// Turns the UVs of a surface into those that a texture is applied with.
class GTextureWrapper {
public:
  explicit GTextureWrapper(GTextureWrappingType type = TextureWrapping_None) : m_type(type) {}
  virtual ~GTextureWrapper() = default;
  // Both answer out, and may be given one array twice. Null arrays: null
  virtual Arr<float[2]>* transformFloatUVs(Arr<float[2]> const* in, Arr<float[2]>* out) const = 0;
  virtual Arr<double[2]>* transformUVs(Arr<double[2]> const* in, Arr<double[2]>* out) const = 0;
  GTextureWrappingType getType() const { return m_type; }
private:
  GTextureWrappingType m_type;
};
