#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DCamera.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/geometry/Outline2d.h"

class DirectContext3DEffectInstance;
class DirectContext3DIndexBuffer;
class DirectContext3DVertexBuffer;
class DirectContext3DVertexFormat;

// Outside code draws its own geometry into a view while that is rendered. Here it learns how the view is seen, and
// draws. Without a rendering in progress, or with a null pointer, an exception tells what was wrong.
class DirectContext3D {
public:
  // For outside code
  static bool isAvailable();    // a rendering is in progress
  static bool isInterrupted();  // the picture is wanted no more: return
  static bool isTransparentPass();
  static DirectContext3DCamera getCamera();
  static Arr<ClipPlane> getClipPlanes();
  static ScreenRectangle getViewRectangle();
  static ScreenRectangle getClipRectangle();
  static bool getOverrideColor(COLORREF* color);  // false, and nothing written: draw in your own; this and the next
  static bool getOverrideTransparency(double* transparency);
  static void setWorldTransform(Trf const& trf);
  // Draws so many primitives of those that the indices describe. Buffers hold `vertexCount` vertices and `indexCount`
  // indices; the first index that is used is `start`.
  static void flushBuffer(DirectContext3DVertexBuffer* vertexBuffer, int vertexCount,
                          DirectContext3DIndexBuffer* indexBuffer, int indexCount,
                          DirectContext3DVertexFormat* vertexFormat,
                          DirectContext3DEffectInstance const* effectInstance,
                          DirectContext3DPrimitiveType::Enum primitiveType, int start, int primitiveCount);

  // For the application, which describes the rendering. Pointers are borrowed until they are replaced or reset.
  static void setCamera(DirectContext3DCamera* camera);
  static void setClipPlanes(Arr<ClipPlane>* clipPlanes);
  static void setViewRectangle(ScreenRectangle* viewRect);
  static void setClipRectangle(ScreenRectangle* viewRect);
  static void resetCamera();
  static void resetClipPlanes();
  static void resetViewRectangle();
  static void resetClipRectangle();
  static void setTransparentPass(bool on);
  static void setOverrideColor(COLORREF* color);             // null: none
  static void setOverrideTransparency(double transparency);  // 0 or less: none

private:
  static bool isAvailable_();
  static bool isInterrupted_();
  static bool isTransparentPass_();
  static DirectContext3DCamera getCamera_();
  static Arr<ClipPlane> getClipPlanes_();
  static ScreenRectangle getViewRectangle_();
  static ScreenRectangle getClipRectangle_();
  static bool getOverrideColor_(COLORREF* color);
  static bool getOverrideTransparency_(double* transparency);
  static void setCamera_(DirectContext3DCamera* camera);
  static void setClipPlanes_(Arr<ClipPlane>* clipPlanes);
  static void setViewRectangle_(ScreenRectangle* viewRect);
  static void setClipRectangle_(ScreenRectangle* viewRect);
  static void setWorldTransform_(Trf const& trf);
  static void flushBuffer_(DirectContext3DVertexBuffer* vertexBuffer, int vertexCount,
                           DirectContext3DIndexBuffer* indexBuffer, int indexCount,
                           DirectContext3DVertexFormat* vertexFormat,
                           DirectContext3DEffectInstance const* effectInstance,
                           DirectContext3DPrimitiveType::Enum primitiveType, int start, int primitiveCount);
};
