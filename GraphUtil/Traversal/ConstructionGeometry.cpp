/*
 * Adds helper graphics to a group: the outline of a box or rectangle as single lines, and whatever
 * a face makes to surround itself. Both functions build new nodes and leave them with the group.
 */
#include "GraphUtil/Traversal/ConstructionGeometry.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Tree/GGroup.h"
#include "platform/geometry/XYZ.h"

void attachBox(GGroup& group, double const center[3], double const (*edges)[3], bool isRectangle) {
  int const numEdges = isRectangle ? 2 : 3;
  XYZ diagonal;
  for (int i = 0; i < numEdges; ++i) diagonal = diagonal + XYZ(edges[i]);
  auto const attach = [&](XYZ const& from, XYZ const& to) {
    double ends[2][3];
    std::copy_n(from.data(), 3, ends[0]);
    std::copy_n(to.data(), 3, ends[1]);
    group.attachSubNode(new GLine(ends, -1), group.numSubNodes());
  };
  // Each corner gives its own edges and, for a box, one more edge from the end of each. Three
  // vectors make 2 * (3 + 3) = 12 lines, two make 2 * 2 = 4, and no edge comes twice.
  for (int const sign : {1, -1}) {  // from one corner, and from the opposite one
    XYZ const corner = XYZ(center) - 0.5 * sign * diagonal;
    for (int i = 0; i < numEdges; ++i) {
      XYZ const next = corner + sign * XYZ(edges[i]);
      attach(corner, next);
      if (!isRectangle) attach(next + sign * XYZ(edges[(i + 1) % 3]), next);
    }
  }
}

void attachGFaceEnvelope(GGroup& group, GFace const& face, double const* array1, bool option1, double const* array2,
                         double const* array3, bool option2, VisibleType visibleType, ElementId id, bool option3,
                         bool option4, Plane const* plane, bool option5, bool option6) {
  OwnerArr<GNode> nodes;
  face.createEnvelopeNodes(nodes, array1, option1, array2, array3, option2, visibleType, id, option3, option4, plane,
                           option5, option6);
  group.attachSubNodes(nodes);
}
