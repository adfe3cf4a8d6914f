#pragma once
#include "platform/geometry/XYZ.h"
struct Trf;
struct Trf4;

// Axis-parallel box, kept axis by axis. An axis is empty when its lower value lies above its upper one; an empty one
// holds 1e30 and -1e30. A box may lack only its height.
class Outline {
public:
  DECLARE_VALUE_CLASS(Outline);
  Outline() = default;                                                     // empty
  Outline(XYZ const& lower, XYZ const& upper) : m_corner{lower, upper} {}  // as given, not reordered
  void makeEmpty();
  bool isNonEmpty() const {  // no axis is empty; a single point isn't empty
    return m_corner[0].x <= m_corner[1].x && m_corner[0].y <= m_corner[1].y && m_corner[0].z <= m_corner[1].z;
  }
  XYZ& operator[](int corner) { return m_corner[corner]; }  // 0 lower, 1 upper
  XYZ const& operator[](int corner) const { return m_corner[corner]; }
  XYZ getCorner(int i) const;  // 0 to 7: bit 2 picks upper x, bit 1 upper y, bit 0 upper z

  void addPoint(double const* p);                   // a NaN coordinate changes nothing
  void addOutline(Outline const& o);                // axis by axis; an axis that is empty in o changes nothing
  void addMarginForCoord(int axis, double margin);  // on both sides; an empty axis stays empty
  void addMargin(double margin);                    // all three axes

  // The box of the transformed box. An axis becomes empty when an empty axis contributes to it (by a factor above
  // 1e-9). So an empty box stays empty, and a box without height that is turned about z gets its new x and y. Callers
  // needn't ask isNonEmpty first.
  void transform(Trf const& trf);
  void transformAffinely(Trf4 const& trf);  // the same where isAffine, for a box that isn't empty

  // The common part over the first numCoords axes; the others come from a. Touching counts, and so does a gap of up to
  // tol: the result is flat there. Otherwise this becomes empty and the answer is false. Go by the answer, not by
  // isNonEmpty, when numCoords is 2. a and b may be this.
  bool setToIntersection(Outline const& a, Outline const& b, double tol = 1e-9, int numCoords = 3);
  // An empty o lies in every box; an empty box holds only empty ones
  bool containsOtherOutline(Outline const& o, double tol) const;
  double maximumDistanceFromPoint(double const* p) const;  // to the farthest corner; 0 for an empty box
private:
  XYZ m_corner[2] = {{1e30, 1e30, 1e30}, {-1e30, -1e30, -1e30}};
};
static_assert(sizeof(Outline) == 48);

// -1 when all of the box lies on the negative side of the plane, 1 when all of it lies on the positive side, else 0; 0
// for an empty box.
int bboxPositionWithRespectToPlane(Outline const& box, double const* planePnt, double const* normal);

struct OutlineCorners {  // the corners of a moved box, or fewer points: what a camera must see
  int numCorners = 0;    // at most 8
  XYZ corners[8];
  XYZ const& getCorner(int i) const { return corners[i]; }
  Outline computeOutline() const;
};
