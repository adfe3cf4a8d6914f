#pragma once
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/Contexts/GContextInfoGdi.h"
#include "GraphUtil/RenderNodes/FaceRenderNodes.h"
#include "platform/geometry/Trf.h"

// The silhouettes of a face that are drawn later, together with those of other faces, so that they can be computed in
// parallel. Keeps what they are drawn with: the attributes, the level of detail, the view's local coordinates, and the
// instance that the face stands in.
class GSilhouettesDrawInfo : public GContextInfoZBuffer {
public:
  GSilhouettesDrawInfo(Trf const& localToGlobal, bool mirror, double scale, GFaceSilhouettesRenderNode const& node,
                       GLod const& lod, int instanceNumber)
    : localToGlobal(localToGlobal), mirror(mirror), scale(scale), node(node), lod(lod), instanceNumber(instanceNumber) {
  }

  Trf const localToGlobal;
  bool const mirror;  // of the view at that time, as is the scale
  double const scale;
  GFaceSilhouettesRenderNode const node;
  GLod const lod;
  int const instanceNumber;         // -1: in none
  OwnerArr<GPolyLine> silhouettes;  // empty until they are computed
};
