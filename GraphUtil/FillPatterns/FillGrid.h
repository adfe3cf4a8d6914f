#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/XYZ.h"

class FillPatternPlacer;
class GFace;
class GView;
struct Trf;

// A family of parallel, evenly spaced lines, dashed or not; hatches are made of them. It lies in the pattern's own
// plane, in feet, or, once placed, in the (u, v) of a face.
// Line 0 runs through the origin. From each line to the next it is one offset across, to the right of the lines'
// direction, and the dashes begin one shift earlier.
class FillGrid {
public:
  DECLARE_VALUE_CLASS(FillGrid);
  CLASS_ALLOCATION;
  FillGrid() = default;
  FillGrid(FillGrid const& other, double const* move);  // adds move to the origin
  FillGrid(double angle, double offset);
  FillGrid(double angle, double const* origin, double const* deltas, Arr<double>& segments);  // segments ends up empty
  // A pattern's grid, laid on a face. Without a face, on a plane.
  FillGrid(GFace const* face, FillPatternPlacer const& placer, FillGrid const& patternGrid);
  Owner<FillGrid> copy() const { return Owner(new FillGrid(*this)); }
  void assign(FillGrid const& other) { *this = other; }
  // Becomes what the constructor with these arguments makes, without allocating anew
  void place(GFace const* face, FillPatternPlacer const& placer, FillGrid const& patternGrid);

  double getAngle() const { return m_angle; }  // of the lines, in radians
  void setAngle(double angle) { m_angle = angle; }
  double const (&getOrigin() const)[2] { return m_origin; }
  UV getOriginAsUV() const { return {m_origin[0], m_origin[1]}; }
  void setOriginAsUV(UV const& origin);
  double const (&getDeltas() const)[2] { return m_deltas; }  // shift, offset
  double getShift() const { return m_deltas[0]; }
  void setShift(double shift) { m_deltas[0] = shift; }
  double getOffset() const { return m_deltas[1]; }
  void setOffset(double offset) { m_deltas[1] = offset; }
  // Dashes and gaps in turn, a dash first. None: the lines are continuous. A dash without length is a dot.
  Arr<double> const& getSegmentsByRef() const { return m_segs; }
  Arr<double> getSegments() const { return m_segs; }
  void setSegments(Arr<double> const& segments) { m_segs = segments; }

  UV getSegmentDirection() const;                                    // along the lines; unit
  UV getHatchingDirection() const;                                   // from a line to the next
  void getPatternDirs(double* hatch, double* segDir) const;          // the same two; either may be null
  int getPointLineZone(double const* point, double* nearest) const;  // the nearest line, and the point on it or null
  int getPointLineZoneAsUV(UV const& point) const { return getPointLineZone(point.data(), nullptr); }
  int getPointLineZoneAsUV(UV const& point, UV* nearestPoint) const;
  // Answers a point of the line, and its direction, one offset long
  void getUVLineFromDirAndLineNum(int lineNumber, double* point, double* dir) const;

  // How much there is to draw
  double calculateLinesPerLength() const;  // continuous lines only
  double calculateLengthPerArea() const;   // drawn length
  double calculateStrokesPerArea() const;  // dashes
  bool isTooDense(double minSpacing) const;

  bool expandDots(double minDash);            // lengthens short dashes at the cost of their gaps. True: there were some
  bool isEqual(FillGrid const& other) const;  // almost

  // On a face. The target must have a name; model patterns, and drafting ones that are placed like them, already lie in
  // the face's (u, v). Others lie in the frame of the transform or view.
  void convertToModelGrid(GFace const* face, FillPatternTarget::Enum patternTarget, bool placedDraft, Trf const& trf);
  void convertToModelGrid(GFace const* face, FillPatternTarget::Enum patternTarget, bool placedDraft,
                          GView const* view);  // null: the model's own frame
  // All pieces of lines inside the face that aren't too short for a curve, as pairs of points.
  void exportTrimSegments(GFace const* face, FillPatternTarget::Enum patternTarget, bool placedDraft, Trf const& trf,
                          Arr<double[2]>* arr) const;
  // The pieces of one line of a placed grid. trimmedOnly false: a line that misses the face runs across its envelope.
  void getIntervalsByNum(GFace const* hatchFace, int lineNumber, Arr<double[2]>* selArr, bool trimmedOnly) const;

private:
  void convertToModelGrid_(GFace const* face, FillPatternTarget::Enum target, bool placedDraft, Trf const& trf);
  void convertToModelGrid_(GFace const* face, FillPatternTarget::Enum target, bool placedDraft, GView const* view);
  void exportTrimSegments_(GFace const* face, FillPatternTarget::Enum target, bool placedDraft, Trf const& trf,
                           Arr<double[2]>* out) const;
  void getIntervalsByNum_(GFace const* face, int lineNumber, Arr<double[2]>* out, bool trimmedOnly) const;

  double m_angle = 0;
  double m_origin[2] = {0, 0}, m_deltas[2] = {0, 0};
  Arr<double> m_segs;
};

namespace gfx {
OwnerArr<FillGrid> copyGrids(OwnerArr<FillGrid> const& grids);  // none is null
}
