#pragma once

class GContextZBuffer;
class GFacetedTopology;
class GShadowVolumeDrawer;
class GZBufferAttrRenderNode;

namespace ShadowVolumeUtil {

// Draws the sides of the space that a mesh keeps the sun from: one for each edge between light and shade. When the eye
// may stand in that space, each triangle casts a closed one of its own, cut off before the eye.
// Views from inside a building therefore need a model clipper whose planes bound what is seen, the near one first:
// near, far, right, left, top, bottom. Without one the eye counts as standing in the sun, and light and shade change
// places.
//   context     its viewport record says where the sun stands and how far shadows reach
//   attributes  the context's, or a copy. Two-sided (FaceSide_Both): the mesh is open, each edge casts a side;
//               DrawSelfForShadowVolume: the mesh itself closes the space on the side of the sun
//   drawer      receives the triangles; null: they go to the context's solid output, and change its stencil
void drawShadowVolume(GFacetedTopology const* mesh, GContextZBuffer* context, GZBufferAttrRenderNode const* attributes,
                      GShadowVolumeDrawer* drawer);

}
