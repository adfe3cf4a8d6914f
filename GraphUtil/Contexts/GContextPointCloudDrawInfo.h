#pragma once
#include "GraphUtil/Styles/GPointCloudOverrider.h"
#include "platform/pointclouds/PointClouds.h"

class GPointCloud;
class Outline;

// Some points of a cloud. All of it is borrowed for the call.
struct GContextPointCloudDrawInfo {
  Outline const& outline;
  Arr<GColoredPoint> const& points;
  PointCloudColorEncoding colorEncoding = PointCloudColorEncoding::Unknown;
  Arr<XYZ> const* normals = nullptr;        // one a point, or null
  GPointCloud const* pointCloud = nullptr;  // the node, or null
  bool replaceColors = false;               // not drawn in the colours of its points
  bool prehighlighting = false;
  crs::Map<AString, GPointCloudStyle> const* scanStyles = nullptr;  // by name, or null
  crs::Map<AString, GPointCloudStyle> const* regionStyles = nullptr;
  bool progressive = false;
};
