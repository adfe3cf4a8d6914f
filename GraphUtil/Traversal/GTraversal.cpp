/*
 * Ties classes of nodes to the drawing operations of traversals, and keeps the drawing statistics.
 * The map comes from the same table that declares the operations in the header, so the two stay in
 * step. Counting is split by thread: count writes to the row of the calling thread, while getCount
 * and clearCount go through all rows.
 */
#include "GraphUtil/Traversal/GTraversal.h"
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GSystem.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GGTag.h"
#include "GNodes/Tree/GLinkFilter.h"
#include "GraphUtil/Drawer/Drawer.h"

// Own adds an operation to the map, Plain expands to nothing. The pointers are to virtual methods,
// so an override in a derived traversal is what gets called.
constinit GVisitorActionMap const GTraversal::_m_actionMap([](GVisitorActionMap& map) {
#define ENTER_Own(Class) map.add<&GTraversal::draw##Class>();
#define ENTER_Plain(Class)
#define DRAWING_OPERATION(way, Class, counts, layers, exported) ENTER_##way(Class)
#include "GraphUtil/Traversal/DrawingOperations.def"
});

GView* GTraversal::getGView() const { return getDrawer().getGView(); }

// --- Statistics

namespace {

// Threads that draw at the same time count in rows of their own, so that they don't wait for each other's cache lines.
struct alignas(64) Row {
  std::atomic<int> counts[4];
};
constinit Row rows[16];

// Threads are numbered at their first call. With 16 rows, thread 16 shares row 0 with thread 0;
// the counters are atomic, so sharing costs time but loses no counts.
Row& ownRow() {
  static std::atomic<unsigned> numThreads{0};
  thread_local unsigned const number = numThreads++;
  return rows[number % std::size(rows)];
}

}

void GTraversal::count(Statistics what) { ownRow().counts[what].fetch_add(1, std::memory_order_relaxed); }
// The rows are read one after the other, so while other threads draw, the sum is no snapshot of a
// single moment.
int GTraversal::getCount(Statistics what) {
  int sum = 0;
  for (Row const& row : rows) sum += row.counts[what].load(std::memory_order_relaxed);
  return sum;
}
void GTraversal::clearCount(Statistics what) {
  for (Row& row : rows) row.counts[what].store(0, std::memory_order_relaxed);
}
