#pragma once

class GContextZBuffer;
class GFacetedTopology;
class GShadowVolumeDrawer;
class GZBufferAttrRenderNode;

namespace ShadowVolumeUtil {

// Draws the sides of the space that a mesh keeps the sun from: one for each edge of its outline, seen from the sun, and
// of its folds. When the near side of the view may lie in that space, it is cut off there and closed.
// Every view with shadows therefore needs a model clipper, parallel ones too. Its first six planes bound what the view
// shows, as GContext::calculateViewPlanes finds them: near, far, right, left, top, bottom. Those of a section come
// behind them. Without the six, light and shade change places where a shadow begins before the view does.
//   context     its viewport record says where the sun stands and how far shadows reach
//   attributes  the context's, or a copy. Two-sided (FaceSide_Both): facets with their back to the sun cast, too;
//               DrawSelfForShadowVolume: the mesh is see-through, and itself a side of the space
//   drawer      receives the triangles; null: they go to the context's solid output, and change its stencil
void drawShadowVolume(GFacetedTopology const* mesh, GContextZBuffer* context, GZBufferAttrRenderNode const* attributes,
                      GShadowVolumeDrawer* drawer);

}
