#pragma once
#include "platform/foundation/Err.h"

class BoundedSpace;
class GView;
class Outline;
struct OutlineCorners;
struct Trf;

// For placing the camera of a perspective view. In view space the viewer looks along -z; the tangents are those of half
// the field of view, sideways and up. Outputs are written on success only.
class VNU {
public:
  // Moves the camera so that it sees all corners, which are given in the view space of space, and stands at least
  // minDist and projDist before each of them. fitted looks the same way from there, and its bounds are symmetric.
  // extendFar: when the camera moves back, the far bound stays where it is. eyeDistance: how far it moved back;
  // nearDistance, farDistance: to the nearest and farthest corner. These three may be null.
  static Err fitBoundedSpaceToOutlineInViewSpace(BoundedSpace const& space, OutlineCorners const& corners,
                                                 double projDist, double minDist, double tanX, double tanY,
                                                 bool extendFar, BoundedSpace& fitted, double* eyeDistance,
                                                 double* nearDistance, double* farDistance);
  // The tangents of the bounds, as seen from that distance
  static Err getCroppedFovTans(BoundedSpace const& space, double distance, double& tanX, double& tanY);
  static Err getUncroppedFovTans(GView const* view, double& tanX, double& tanY);  // of the whole page
  static void getViewToModelSpaceTrf(BoundedSpace const& space, Trf& trf);
  // A flat box behind the projection plane, in projected coordinates of that scale, to the plane z = planeZ of view
  // space
  static Err projOutlineToFlatViewOutline(Outline const& in, double projDist, double scale, double planeZ,
                                          Outline& out);
};
