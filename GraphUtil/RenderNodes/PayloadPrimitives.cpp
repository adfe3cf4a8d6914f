/*
 * Draws bitmaps and point clouds. A cloud with its own engine is handed over whole; for others,
 * the cloud's clip planes, the view's model planes and the sides of the page are joined into one
 * filter, in the cloud's coordinates. An iterator then delivers the points that pass, up to a
 * limit worked out for the view, and each batch that has points is coloured and sent to the
 * output. A missing view, access, outline or filter ends the work before anything is drawn.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/PointClouds/GPointCloudIterator.h"
#include "GNodes/PointClouds/PointCloudUtil.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Bitmap.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Trf4.h"

void gfx::getPrimitives(GBitmapRenderNode const& node, GRenderOutput* output) {
  // The view's orientation goes into the draw info, so without a view there is nothing to build it
  // from.
  if (!output->getGView()) return;
  GContextBitmapDrawInfo const info(node.getBitmap(), output->getGView()->getViewportOrientation());
  if (info.getImage()) output->output()->drawBitmap(info);
}

// Point clouds come in batches, as many points as there are pixels for them.

namespace {

constexpr int batchSize = 0x40000;

// What the cloud itself is cut to, and the view's model planes
Arr<SimplePlane> gatherPlanes(MultiPlaneFilter const* filter, GViewModelClipper const* clipper,
                              Trf const& globalToLocal) {
  Arr<SimplePlane> planes;
  if (filter) planes = filter->getPlanes();
  if (!clipper) return planes;
  Arr<double[3]> const& ofView = clipper->getFrustumPlanes();
  // The entries come in pairs, a point on the plane and then its normal. The test for i + 1 drops
  // an odd one at the end: 5 entries give 2 planes.
  for (int i = 0; i + 1 < ofView.size(); i += 2) {
    SimplePlane plane{XYZ(ofView[i]), XYZ(ofView[i + 1])};
    // The view's planes are global, while points are tested in local coordinates. The cloud's own
    // planes are taken as they are.
    plane.transform(globalToLocal);
    planes.append(plane);
  }
  return planes;
}

// The sides of what the page shows: a point p is seen there at x = row 0 * p / row 3 * p, and at y by row 1.
void addSides(Arr<SimplePlane>& planes, Trf4 const& toPage, Outline2d const& page) {
  struct {
    int row;
    double edge;
    int inwards;
  } const sides[] = {{0, page.xMin, 1}, {0, page.xMax, -1}, {1, page.yMin, 1}, {1, page.yMax, -1}};
  for (auto const& [row, edge, inwards] : sides) {
    double plane[4];  // times (p, 1) it is positive on the inner side
    // Multiplying by row 3 turns x >= xMin into a plane equation, provided that row 3 * p is
    // positive. With an identity matrix, xMin = 2 gives (1, 0, 0, -2), and xMax = 10 with inwards
    // -1 gives (-1, 0, 0, 10).
    for (int i = 0; i < 4; ++i) plane[i] = inwards * (toPage.m[row][i] - edge * toPage.m[3][i]);
    XYZ normal;
    // The plane's point is the one nearest to the origin: (2, 0, 0) and (10, 0, 0) in the example
    // above. A side whose normal has no direction is left out and then cuts nothing.
    if (XYZ(plane).unit(&normal) == ErrNone) planes.append({-plane[3] / XYZ(plane).length() * normal, normal});
  }
}

PointCloudColorEncoding findEncoding(GRenderOutput const& output) {
  // If both bits are set, RedLowest wins.
  int const wanted = output.getAuxOperations();
  return wanted & AuxOperation_RedLowest    ? PointCloudColorEncoding::RedLowest
         : wanted & AuxOperation_BlueLowest ? PointCloudColorEncoding::BlueLowest
                                            : PointCloudColorEncoding::Unknown;
}

void setColors(Arr<GColoredPoint>& points, GPointCloudRenderNode const& node, GRenderOutput const& output,
               PointCloudColorEncoding encoding) {
  // A COLORREF has red in its lowest byte. For encodings that don't, the ends are swapped: the
  // blue 0xFF0000 becomes 0x0000FF.
  auto const encode = [&](COLORREF color) { return gfx::isRedLowest(encoding) ? color : gfx::swapRedAndBlue(color); };
  // Without native colours, all points take the current colour and the highlight filter isn't
  // asked. With them, points keep what the iterator gave them, save those that pass the filter.
  if (!node.getNativeColor()) {
    std::uint32_t const color = encode(output.getColorNode().getColorRGBA());
    for (GColoredPoint& point : points) point.color = color;
  } else if (MultiPlaneFilter const* const highlighted = node.getPointCloud().getHiliteFilter()) {
    constexpr COLORREF blue = 0xFF0000;
    for (GColoredPoint& point : points)
      if (highlighted->testPoint(point)) point.color = encode(blue);
  }
}

void drawPoints(GPointCloudRenderNode const& node, IPointCloudAccess& access, MultiPlaneFilter const& filter,
                Outline const& box, int maxPoints, GRenderOutput* output) {
  GPointCloud const& cloud = node.getPointCloud();
  PointCloudColorEncoding const encoding = findEncoding(*output);
  Owner<IPointSetIterator> const set = access.createPointSetIterator(filter);
  if (!set) return;
  // Works on a bare pointer to the set. The set is declared first and so destroyed last; keep that
  // order.
  Owner<GPointCloudIterator> const batches =
      PointCloudUtil::createIterator(set.get(), cloud, nullptr, encoding, maxPoints, batchSize);
  for (; !batches->isDone(); batches->next()) {
    static CostAccumulator account("dbgTimer_GPointCloudRenderNode_getDrawData_drawPointCloud");
    CostAccumulator::Scope const scope(account);
    // A batch may be empty before the end is reached, so it is skipped rather than taken as the
    // end.
    if (!batches->hasPoints()) continue;
    setColors(batches->getPoints(), node, *output, encoding);
    output->output()->drawPointCloud(
        {.outline = box, .points = batches->getPoints(), .colorEncoding = encoding, .progressive = true});
  }
}

}

void gfx::getPrimitives(GPointCloudRenderNode const& node, GRenderOutput* output) {
  static CostAccumulator account("dbgTimer_GPointCloudRenderNode_getDrawData");
  CostAccumulator::Scope const scope(account);
  GPointCloud const& cloud = node.getPointCloud();
  IPointCloudAccess* const access = cloud.getAccess();
  if (!access) return;
  // This has to come before the tests of outline and view, which such a cloud doesn't need here.
  // It gets an empty outline and no points, but the cloud itself and its styles.
  if (dynamic_cast<PointCloudAccessKPX const*>(access)) {  // its own engine draws it
    output->output()->drawPointCloud({.outline = Outline(),
                                      .points = Arr<GColoredPoint>(),
                                      .colorEncoding = PointCloudColorEncoding::BlueLowest,
                                      .pointCloud = &cloud,
                                      .replaceColors = !node.getNativeColor(),
                                      .prehighlighting = node.getIsPrehighlighting(),
                                      .scanStyles = &node.getScanStyleInfo(),
                                      .regionStyles = &node.getRegionStyleInfo(),
                                      .progressive = node.getIsProgressive()});
    return;
  }

  Outline box;
  if (!cloud.getOutline(&box)) return dbgWarn(8, "GraphUtil/GRenderNode", "GPointCloud does not have valid outline");
  GView const* const view = output->getGView();
  if (!view) return;
  Outline2d viewRect;
  output->getGeomContext()->getPageViewRect(&viewRect);
  Arr<SimplePlane> planes = gatherPlanes(cloud.getClipFilter(), view->getModelClipper(), view->getGlobalToLocalTrf());
  // For a broken view the page's sides are not used, and the other planes alone limit the points.
  if (!view->isViewBroken()) addSides(planes, view->getLocalToPageTrf(), viewRect);
  Owner<MultiPlaneFilter> const filter = MultiPlaneFilter::createMultiPlaneFilter(planes);
  if (!filter) return dbgWarn(8, "GraphUtil/GRenderNode", "Failed to create a filter for point cloud rendering");
  int const size = PointCloudUtil::calculatePointCloudMaxSize(cloud, view, viewRect);
  if (size < 1) return;
  // An exception ends this cloud but not the whole drawing. Batches that were already sent stay
  // drawn.
  try {
    drawPoints(node, *access, *filter, box, size, output);
  } catch (...) {
    dbgWarn(8, "GraphUtil/GRenderNode",
            "Exception encountered while trying to draw Point Cloud <%s> from the engine <%s>",
            cloud.getCloudId().toUtf8().c_str(), cloud.getEngineId().toUtf8().c_str());
  }
}
