#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/XYZ.h"
#include <cmath>

class GContextBitmapDrawInfo;
struct GContextPointCloudDrawInfo;
class GFacetedTopology;
class Outline;
class ViewDisplaySketchyLines;

// Where geometry goes, in the view's local coordinates. A class of its own implements what it can draw; the rest is
// reported and left out. Whoever hands over points keeps them in arrays that all geometry shares: be done with them
// before asking another command for its geometry.
class GOutput {
public:
  CLASS_ALLOCATION;
  virtual ~GOutput() = default;

  virtual void drawPolymesh(GFacetedTopology const* mesh);
  virtual void drawTriangle(double const* p0, double const* p1, double const* p2);
  // params: of the curve at both ends, may be null. range: the part of the whole polyline that this is, from 0 to 1.
  // filled: a closed, filled polygon
  virtual void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled);
  // A filled region: the points of its loops, one loop after the other
  virtual void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points);
  virtual void drawLine(double const* p0, double const* p1, double const* params);  // params: of the curve at both ends
  virtual void drawPoint(double const* p);
  virtual void drawOutline(Outline const& box);
  virtual void drawBitmap(GContextBitmapDrawInfo const& info);
  virtual void drawPointCloud(GContextPointCloudDrawInfo const& info);

  // Who receives what is left after this output changed it, like the parts that a clipper lets through. Borrowed, null
  // at first.
  GOutput* getOwnerOutput() const { return m_ownerOutput; }
  void setOwnerOutput(GOutput* output) { m_ownerOutput = output; }

  // The last dashed lines that were shorter than their pattern and meet end to end: where the row begins and ends on
  // the page, and how far into its dashes. See GContextUtil::drawDashedPolyLine
  struct DashedRow {
    XYZ start{NAN, NAN, NAN}, end = start;
    double startPlace = 0, endPlace = 0;
  };
  DashedRow& getDashedRow() { return m_dashedRow; }

  static constexpr double g_params[2] = {0, 1};  // of a whole line without parameters
  static double const* getDefParams() { return g_params; }

  // Appends the strokes of a line that looks drawn by hand, as pairs of points. The same line gets the same strokes
  // each time.
  void createSketchyLine(double const* p0, double const* p1, ViewDisplaySketchyLines const* settings,
                         Arr<double[3]>* points) const;

private:
  GOutput* m_ownerOutput = nullptr;
  DashedRow m_dashedRow;
};
