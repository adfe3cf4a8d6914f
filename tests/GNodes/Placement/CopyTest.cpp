// What copies of nodes take along.
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

namespace {

// How much of a node's record its copy shows. Whole keeps tag, style, control command and masking.
// WithoutTag keeps all but the tag, which reads -1. New keeps none of them: tag -1, style -1,
// command 0, no masking.
enum Record { Whole, WithoutTag, New };

// T picks the class through which copy() is called. The cast isn't checked, so the node must
// really be a T.
template<class T> Owner<GNode> copyOf(GNode const& node) { return static_cast<T const&>(node).copy(); }

struct Case {
  GNode* node;
  Owner<GNode> (*copy)(GNode const&);
  Record record;
};

using Copies = HostTest;

}

TEST_F(Copies, TakeTheRecordAlongOrNot) {
  double const ends[2][3] = {{0, 0, 0}, {1, 0, 0}}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  TestInstInfo const info;
  TestImageInfo const picture;
  TestPointCloudInfo const points;

  // T may be a base: the GArray is copied as a GInstance, and lines, arcs and ellipses as GCurve.
  // The check of the runtime class then shows that the copy is still of the derived class.
  Case const cases[] = {
      {new GRep, copyOf<GRep>, Whole},
      {new GElement, copyOf<GElement>, Whole},
      {new GInstance(&info), copyOf<GInstance>, Whole},
      {new GArray(&info), copyOf<GInstance>, Whole},
      {new GComponentRef(&info), copyOf<GComponentRef>, Whole},
      {new GPoint(ends[1]), copyOf<GPoint>, Whole},
      {new GFlipControl(9, ends[0], 1), copyOf<GControl>, Whole},
      {new GBiFlipControl(ends[0], x, ElementId(7), 9, 10, false), copyOf<GControl>, Whole},
      {new GScreenPlacer, copyOf<GScreenPlacer>, Whole},
      {new GPolyLine, copyOf<GPolyLine>, Whole},
      {new GPolyCurve, copyOf<GPolyCurve>, Whole},
      {new GLine(ends, -1), copyOf<GCurve>, WithoutTag},
      {new GArc(ends[0], x, y, 1, -1), copyOf<GCurve>, WithoutTag},
      {new GEllipse(ends[0], 2, 1, x, y, 0, 1), copyOf<GCurve>, WithoutTag},
      {new GCurveDisplayOffset, copyOf<GCurveDisplayOffset>, WithoutTag},
      {new GImage(&picture), copyOf<GImage>, New},
      {new GPointCloud(&points, Outline()), copyOf<GPointCloud>, New},
      {new GDirectContext3D, copyOf<GDirectContext3D>, New},
  };
  for (Case const& c : cases) {
    SCOPED_TRACE(c.node->debugGetClassName());
    // Takes over the raw pointer of the table, so the node is freed at the end of this round and
    // the table's pointer must not be used after it.
    Owner<GNode> const node(c.node);
    // These values differ from what a New copy shows, so a value taken along can be told from one
    // left behind.
    node->setTag(5);
    node->setGStyleId(ElementId(7));
    node->setControlCommand(9, false);
    node->setMasking(true);
    node->setModelGNode(true);
    Owner<GNode> const copy = c.copy(*node);
    EXPECT_EQ(copy->getRuntimeClass_(), node->getRuntimeClass_());
    EXPECT_EQ(copy->getTag(), c.record == Whole ? 5 : -1);
    EXPECT_EQ(copy->getGStyleId(), ElementId(c.record == New ? -1 : 7));
    EXPECT_EQ(copy->getControlCommand(), c.record == New ? 0 : 9);
    EXPECT_EQ(copy->isMasking(), c.record != New);
    // Set to true above, yet no copy has it, whatever its record.
    EXPECT_FALSE(copy->isModelGNode());
  }
}
