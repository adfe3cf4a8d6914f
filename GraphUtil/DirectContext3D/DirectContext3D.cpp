/*
 * Connects outside drawing code with the rendering in progress. The application stores camera,
 * clip planes, rectangles and overrides in one shared scope object, and the getters read them from
 * there. Transforms and buffers go straight on to the backend that is registered in the same
 * object. The scope holds plain pointers, so whatever they point to has to live until it is
 * replaced or reset.
 */
#include "GraphUtil/DirectContext3D/DirectContext3D.h"
#include "GraphUtil/DirectContext3D/DirectContext3DEffectInstance.h"
#include "GraphUtil/DirectContext3D/DirectContext3DImpl.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertexBuffer.h"

// constinit has it initialized before any dynamic initialization runs, so code that runs at
// startup can already use it.
constinit DirectContext3DScope DirectContext3DScope::current;

namespace {

DirectContext3DScope& scope = DirectContext3DScope::current;

// Turns a value that the application hasn't set into an exception that names the calling function.
// The getters return by value, so outside code keeps its copy after a reset.
template<class T> T const& found(T const* value, FunctionId function) {
  if (!value) throw InvalidOperationException(function, "Function called in the wrong scope.");
  return *value;
}

}

// The backend

void DirectContext3DImpl::setDirectContext3DImpl(DirectContext3DImpl* impl) { scope.impl = impl; }
DirectContext3DImpl* DirectContext3DImpl::getDirectContext3DImpl() { return scope.impl; }

// This and the next three do nothing when no backend is registered, so the renderer can call them
// without asking first.
void DirectContext3DImpl::startApiRendering(Arr<ClipPlane> const& clipPlanes) {
  if (scope.impl) scope.impl->internalStartApiRendering(clipPlanes);
}
void DirectContext3DImpl::endApiRendering() {
  if (scope.impl) scope.impl->internalEndApiRendering();
}
void DirectContext3DImpl::startApiInstance() {
  if (scope.impl) scope.impl->internalStartApiInstance();
}
void DirectContext3DImpl::endApiInstance() {
  if (scope.impl) scope.impl->internalEndApiInstance();
}

// What outside code asks. Those that need a backend are called only while there is one.

bool DirectContext3D::isAvailable_() { return scope.impl; }
bool DirectContext3D::isInterrupted_() { return scope.impl->isInterrupted(); }
bool DirectContext3D::isTransparentPass_() { return scope.isTransparentPass; }
DirectContext3DCamera DirectContext3D::getCamera_() { return found(scope.camera, FUNCTION_ID); }
Arr<ClipPlane> DirectContext3D::getClipPlanes_() { return found(scope.clipPlanes, FUNCTION_ID); }
ScreenRectangle DirectContext3D::getViewRectangle_() { return found(scope.viewRectangle, FUNCTION_ID); }
ScreenRectangle DirectContext3D::getClipRectangle_() { return found(scope.clipRectangle, FUNCTION_ID); }
// A missing override is a normal answer here, not an exception, and leaves *color as it was. The
// colour is read through the pointer at each call, so a later change by the application shows.
bool DirectContext3D::getOverrideColor_(COLORREF* color) {
  if (scope.overrideColor) *color = *scope.overrideColor;
  return scope.overrideColor;
}
// Stored by value, with 0 or less for none: 0.5 is passed on, 0 gives false and leaves the output
// alone.
bool DirectContext3D::getOverrideTransparency_(double* transparency) {
  bool const isSet = scope.overrideTransparency > 0;
  if (isSet) *transparency = scope.overrideTransparency;
  return isSet;
}

void DirectContext3D::setWorldTransform_(Trf const& trf) { scope.impl->setWorldTransform(trf); }
void DirectContext3D::flushBuffer_(DirectContext3DVertexBuffer* vertexBuffer, int vertexCount,
                                   DirectContext3DIndexBuffer* indexBuffer, int indexCount,
                                   DirectContext3DVertexFormat* vertexFormat,
                                   DirectContext3DEffectInstance const* effectInstance,
                                   DirectContext3DPrimitiveType::Enum primitiveType, int start, int primitiveCount) {
  // The backend works with the implementation objects, so each wrapper is unpacked here and has to
  // be non-null.
  scope.impl->flushBuffer(vertexBuffer->getImpl(), vertexCount, indexBuffer->getImpl(), indexCount,
                          vertexFormat->getImpl(), effectInstance->getImpl(), primitiveType, start, primitiveCount);
}

// What the application sets

void DirectContext3D::setCamera_(DirectContext3DCamera* camera) { scope.camera = camera; }
void DirectContext3D::setClipPlanes_(Arr<ClipPlane>* clipPlanes) { scope.clipPlanes = clipPlanes; }
void DirectContext3D::setViewRectangle_(ScreenRectangle* viewRect) { scope.viewRectangle = viewRect; }
void DirectContext3D::setClipRectangle_(ScreenRectangle* viewRect) { scope.clipRectangle = viewRect; }
// The four resets clear only their own pointer. The pass flag and the overrides stay until they
// are set again, to false, null or 0.
void DirectContext3D::resetCamera() { scope.camera = nullptr; }
void DirectContext3D::resetClipPlanes() { scope.clipPlanes = nullptr; }
void DirectContext3D::resetViewRectangle() { scope.viewRectangle = nullptr; }
void DirectContext3D::resetClipRectangle() { scope.clipRectangle = nullptr; }
void DirectContext3D::setTransparentPass(bool on) { scope.isTransparentPass = on; }
void DirectContext3D::setOverrideColor(COLORREF* color) { scope.overrideColor = color; }
void DirectContext3D::setOverrideTransparency(double transparency) { scope.overrideTransparency = transparency; }
