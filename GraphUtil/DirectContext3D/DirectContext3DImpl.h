#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Exceptions.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Trf.h"
#include <memory>

class ClipPlane;
class DirectContext3DCamera;
class DirectContext3DImpl;
class ScreenRectangle;

// What the running rendering has set (DirectContext3D.h). While outside code draws, something else may be rendered: who
// does that keeps a copy, and puts it back.
struct DirectContext3DScope {
  static DirectContext3DScope current;
  DirectContext3DImpl* impl = nullptr;
  DirectContext3DCamera* camera = nullptr;
  Arr<ClipPlane>* clipPlanes = nullptr;
  ScreenRectangle* viewRectangle = nullptr;
  ScreenRectangle* clipRectangle = nullptr;
  COLORREF* overrideColor = nullptr;
  double overrideTransparency = 0;
  bool isTransparentPass = false;
};

// What outside code draws with is made by the backend of the running rendering. Of each of these four, isValid() turns
// false once a change of the graphics state has made it useless; then nothing is drawn with it any more.

class DirectContext3DVertexFormatImpl {
public:
  virtual ~DirectContext3DVertexFormatImpl() = default;
  virtual bool isValid() const = 0;
};

class DirectContext3DEffectInstanceImpl {  // values arrive unchecked
public:
  virtual ~DirectContext3DEffectInstanceImpl() = default;
  virtual bool isValid() const = 0;
  virtual bool matchesFormat(DirectContext3DVertexFormatImpl const* vertexFormat) const = 0;
  virtual void setColor(COLORREF color) = 0;
  virtual void setAmbientColor(COLORREF color) = 0;
  virtual void setDiffuseColor(COLORREF color) = 0;
  virtual void setEmissiveColor(COLORREF color) = 0;
  virtual void setSpecularColor(COLORREF color) = 0;
  virtual void setGlossiness(double glossiness) = 0;
  virtual void setTransparency(double transparency) = 0;
};

class DirectContext3DBufferImpl {
public:
  virtual ~DirectContext3DBufferImpl() = default;
  virtual bool isValid() const = 0;
  virtual void* map(int count) = 0;  // writable memory for that many elements from the first on, until unmap
  virtual void unmap() = 0;          // may come without a map
};
class DirectContext3DVertexBufferImpl : public DirectContext3DBufferImpl {};  // elements: floats
class DirectContext3DIndexBufferImpl : public DirectContext3DBufferImpl {};   // elements: unsigned, 16 bits

// Draws for outside code. The application, or its context with depth, installs one for the length of a rendering and
// fills the scope (DirectContext3D.h). One rendering at a time.
class DirectContext3DImpl {
public:
  static void setDirectContext3DImpl(DirectContext3DImpl* impl);  // borrowed; null ends the rendering
  static DirectContext3DImpl* getDirectContext3DImpl();

  // Sizes arrive unchecked. Null is refused: the caller gets an InvalidOperationException
  virtual Owner<DirectContext3DVertexBufferImpl> createVertexBuffer(int sizeInFloats) = 0;
  virtual Owner<DirectContext3DIndexBufferImpl> createIndexBuffer(int sizeInShortInts) = 0;
  virtual Owner<DirectContext3DEffectInstanceImpl> createEffectInstance(
      DirectContext3DVertexFormatBits::Enum vertexFormatBits) = 0;
  virtual Owner<DirectContext3DVertexFormatImpl> createVertexFormat(
      DirectContext3DVertexFormatBits::Enum vertexFormatBits) = 0;

  // The objects are valid and match. The four numbers come from outside code as they are: test them against the buffers
  virtual void flushBuffer(DirectContext3DVertexBufferImpl* vertexBuffer, int vertexCount,
                           DirectContext3DIndexBufferImpl* indexBuffer, int indexCount,
                           DirectContext3DVertexFormatImpl* vertexFormat,
                           DirectContext3DEffectInstanceImpl* effectInstance,
                           DirectContext3DPrimitiveType::Enum primitiveType, int start, int primitiveCount) = 0;
  virtual void setWorldTransform(Trf const& trf) = 0;
  virtual bool isInterrupted() = 0;

  // Round the outside drawing, and round each repetition of it. They reach the installed backend; nobody checks that
  // they come in pairs.
  static void startApiRendering(Arr<ClipPlane> const& clipPlanes);
  static void endApiRendering();
  static void startApiInstance();
  static void endApiInstance();

protected:
  DirectContext3DImpl() = default;
  virtual ~DirectContext3DImpl() = default;
private:
  virtual void internalStartApiRendering(Arr<ClipPlane> const& clipPlanes) = 0;
  virtual void internalEndApiRendering() = 0;
  virtual void internalStartApiInstance() = 0;
  virtual void internalEndApiInstance() = 0;
};

namespace gfx {

// Shares a new object of the backend between the copies of what holds it. `function` is the one that asked for it.
template<class T> std::shared_ptr<T> shareBackendObject(Owner<T> object, FunctionId function) {
  if (!object) throw InvalidOperationException(function, "The graphics backend has made no object.");
  return std::shared_ptr<T>(object.release());
}

}
