/*
 * Answers questions about a cloud in a view: how many pixels it can fill, whether a click hits it,
 * and which query draws it. Picking takes one of two paths. The engine behind PointCloudAccessKPX
 * does its own search, by planes or by what is on the screen, while other engines are asked for a
 * single point that passes a filter made of the planes.
 */
#include "GNodes/PointClouds/PointCloudUtil.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/PointClouds/GPointCloudIteratorImpl.h"
#include "GraphUtil/Progressive/GProgressiveData.h"
#include "GraphUtil/Progressive/GProgressiveKey.h"
#include "GraphUtil/Progressive/GProgressiveManager.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Outline2d.h"
#include "platform/numerics/Numbers.h"

int PointCloudUtil::calculatePointCloudMaxSize(GPointCloud const& cloud, GView const* view, Outline2d const& clip) {
  Outline box, page;
  if (!cloud.getOutline(&box)) return -1;
  view->localToPage(box, &page);
  Outline2d visible;
  // A box outside the clip gives 0, unlike the -1 for no box. A visible part of 300 by 200 gives
  // 60000.
  if (!page.isNonEmpty() || !visible.setToIntersection({page[0].x, page[0].y, page[1].x, page[1].y}, clip)) return 0;
  return gfx::truncToInt(visible.width() * visible.height());
}

Owner<GPointCloudIterator> PointCloudUtil::createIterator(IPointSetIterator* points, GPointCloud const& cloud,
                                                          GStageIterator* stageIterator,
                                                          PointCloudColorEncoding colorEncoding, int maxPoints,
                                                          int batchSize) {
  return Owner<GPointCloudIterator>(
      new GPointCloudIteratorImpl(points, cloud, stageIterator, colorEncoding, maxPoints, batchSize));
}

namespace {

// Shifts the planes in place, so the caller has to pass a copy of its own. Only their points move,
// because an offset leaves normals as they are.
bool hitsPoints(PointCloudAccessKPX& access, Arr<SimplePlane>& planes, GView const& view, Arr<AString> const& scanIds) {
  if (access.isLegacyLargeOffset())
    for (SimplePlane& plane : planes) plane.point = plane.point - access.getToWorldFromGlobalOffset();
  constexpr double pixels = 2;
  // Turns two pixels into a length in the model: at a scale of 50 it is 2 / 50 = 0.04.
  return access.readPoints(scanIds, planes, pixels / view.localToPageScale()) > 0;
}

// Asks what is on the screen
bool hitsPicture(PointCloudAccessKPX& access, GView const& view, XYZ const& point, MFCView* window) {
  constexpr double margin = 100;
  XYZ page, hit;
  view.localToPage(point.data(), page.data());
  // y changes its sign on the way from the page to the box: a page point (300, -200) gives a box
  // around (300, 200).
  Outline2d box{page.x, -page.y, page.x, -page.y};
  box.addMargin(margin);
  return access.hitTest(PointCloudUtil::getZUVQuery(window, &access), view.getLocalToPageTrf(), box, point, &hit);
}

}

bool PointCloudUtil::hitTest(GPointCloud const& cloud, GView const& view, Arr<SimplePlane> const& planes,
                             XYZ const& point, MFCView* window, Arr<AString> const& scanIds) {
  IPointCloudAccess* const access = cloud.getAccess();
  if (!access) return false;
  Arr<SimplePlane> all = planes;
  // The clip filter's planes join those of the pick, so that points it hides can't be hit.
  // hitsPicture doesn't get these planes.
  if (MultiPlaneFilter const* filter = cloud.getClipFilter()) all.append(filter->getPlanes());
  if (auto* const ownEngine = dynamic_cast<PointCloudAccessKPX*>(access)) {
    return DebugModes::KPXpickingByHitTest.isOn() ? hitsPicture(*ownEngine, view, point, window)
                                                  : hitsPoints(*ownEngine, all, view, scanIds);
  }
  Owner<MultiPlaneFilter> const filter = MultiPlaneFilter::createMultiPlaneFilter(all);
  Owner<IPointSetIterator> const points = filter ? access->createPointSetIterator(*filter) : nullptr;
  GColoredPoint found;
  // One point is enough for a hit, so no more are read. Without a filter or an iterator there is
  // no hit.
  return points && points->readPoints(&found, 1) > 0;
}

ZUVQuery* PointCloudUtil::getZUVQuery(MFCView* window, PointCloudAccessKPX const* access) {
  if (!access) return nullptr;
  // A task matches only if both the window and the access are the same, as one cloud may be drawn
  // in several windows.
  GProgressiveKeyImpl<PointCloudAccessKPX const*> const key(window, access);
  for (Owner<GProgressiveTaskBase> const& task : getProgressiveManager()->getTasks()) {
    if (!task->getKey().isSame(key)) continue;
    // The cast gives null for data of another kind as well as for no data.
    auto const* const data = dynamic_cast<GPointCloudProgressiveData const*>(task->getData());
    return data ? data->query : nullptr;
  }
  return nullptr;
}
