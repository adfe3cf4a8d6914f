#pragma once
#include "platform/foundation/Owner.h"
#include "platform/pointclouds/PointClouds.h"

class GPointCloud;
class GPointCloudIterator;
class GStageIterator;
class GView;
class MFCView;

struct PointCloudUtil {
  // How many pixels the cloud's box covers inside the rectangle of the page. More points needn't be read. -1: it has no
  // box
  static int calculatePointCloudMaxSize(GPointCloud const& cloud, GView const* view, Outline2d const& clip);

  // Reads up to 8192 points more than maxPoints, or all when that is below 0. The colours come as asked for, with a top
  // byte of 0. points and stageIterator are borrowed; the latter, which may be null, can end the wait for a batch.
  static Owner<GPointCloudIterator> createIterator(IPointSetIterator* points, GPointCloud const& cloud,
                                                   GStageIterator* stageIterator, PointCloudColorEncoding colorEncoding,
                                                   int maxPoints, int batchSize);

  // Whether the cloud has points between the planes, whose normals show inwards. The last three are for clouds that
  // their own engine picks in: where the user clicked, in the window, and the scans to search.
  static bool hitTest(GPointCloud const& cloud, GView const& view, Arr<SimplePlane> const& planes, XYZ const& point,
                      MFCView* window, Arr<AString> const& scanIds);
  // The query by which the engine draws the cloud in that window, or null
  static ZUVQuery* getZUVQuery(MFCView* window, PointCloudAccessKPX const* access);
};
