#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/FillPatterns/FillGrid.h"
#include "GraphUtil/FillPatterns/FillPatternPlacer.h"
#include "platform/foundation/ColorRef.h"
#include <algorithm>

class AbstractGraphicsDrawer;
class ClipInterface;
class FillPattern;
class GLod;
struct Outline2d;

// One line of a hatch, given as such: p0 and p1 in the face's (u, v), and the grid whose dashes it has.
struct GFillingLine {
  double p0[2] = {0, 0}, p1[2] = {0, 0};
  int grid = 0;
  GFillingLine() = default;
  GFillingLine(int gridIndex, double const* start, double const* end) { set(gridIndex, start, end); }
  void set(int gridIndex, double const* start, double const* end);
};

// A fill pattern as it lies on one face
class FillPatternData {
public:
  DECLARE_VALUE_CLASS(FillPatternData);
  void assignPattern(FillPatternData const& other);  // all but the lines

  double m_windowSize = 0;
  // How much there is to draw: see FillGrid
  double m_lengthPerArea = 0, m_strokesPerArea = 0, m_linesPerLength = 0;
  OwnerArr<FillGrid> m_fillGrids;     // none is null
  Owner<Arr<GFillingLine>> m_oLines;  // when there is such a list, it is drawn instead of the grids. Not stored
};

// What a face is filled with: a hatch, a colour, or nothing but the place where a hatch would lie.
class GFilling : public GNode {
public:
  DECLARE_GNODE_CLASS(GFilling);
  explicit GFilling(GFace const* face = nullptr) : m_pGFace(face) {}  // the face outlives its filling
  GFilling(GFilling const& other) : GNode(other), m_pGFace(other.m_pGFace) { assign(other); }
  void assign(GFilling const& other);  // all but the face and the filling lines

  GFace const* getGFace() const { return m_pGFace; }  // null: none
  FillPatternPlacer const& getPatternPlacer() const { return m_placer; }
  ElementId getPatternId() const { return m_patternId; }  // -1: none
  void setPatternId(ElementId id) { m_patternId = id; }
  COLORREF getFillColor() const { return m_fillColor; }  // gfx::noColor: that of the lines
  void setFillColor(COLORREF color) { m_fillColor = color; }
  // The view's color, or without one the filling's
  COLORREF getViewSpecificFillColor(COLORREF color) const { return color == gfx::noColor ? m_fillColor : color; }

  FillPatternTarget::Enum getTarget() const {  // damaged files may hold a fourth value
    return std::min(FillPatternTarget::Enum(gfx::getBits(m_flags, 0, 2)), FillPatternTarget::None);
  }
  void setTarget(FillPatternTarget::Enum target) { gfx::setBits(m_flags, 0, 2, target); }
  // Solid: a colour. Pattern: grids. Placement: only the place is known. None: nothing is drawn, whatever the others
  // say
  bool isSolid() const { return gfx::getBits(m_flags, 2, 1); }
  bool isPattern() const { return gfx::getBits(m_flags, 3, 1); }
  bool isPlacement() const { return gfx::getBits(m_flags, 4, 1); }
  bool isNone() const { return gfx::getBits(m_flags, 5, 1); }
  void setNone(bool on) { gfx::setBits(m_flags, 5, 1, on); }
  bool isSelectable() const;  // the lines can be picked

  // --- Placing a pattern. Lengths and directions are the model's. A null or zero dir: the pattern lies as the face's
  // own (u, v). A null pattern: only the place.
  void placeFaceHatching(double const* origin, double const* dir, double scale, bool isMirrored,
                         FillPattern const* pattern, ElementId patternId, COLORREF fillColor, bool asDraft);
  void initFaceHatching(FillPatternPlacer const& placer, FillPattern const* pattern, ElementId patternId,
                        COLORREF fillColor);
  // What a pattern was placed with. Each output may be null. Fails for a face without envelope
  Err getFaceHatchingPlacement(double* origin, double* dir, double* scale, bool* isMirrored, double* uvOrigin) const;

  int getNumHatchDirs() const { return m_data ? m_data->m_fillGrids.size() : 0; }  // grids
  FillGrid const& getGrid(int index) const;  // a wrong index is reported, and gives a plain grid
  Arr<GFillingLine> const* getFillingLines() const { return m_data ? m_data->m_oLines.get() : nullptr; }
  void addFillingLine(int grid, double const* p0, double const* p1);  // only to a pattern
  // A single line of a grid is known by a tag.
  int getTagByDirAndLineNum(int grid, int lineNumber) const;
  Err getDirAndLineNumFromTag(int tag, int* grid, int* lineNumber) const;  // fails without grids

  // --- Drawing. tessEps: as getTessEps answers. viewRect: the part of the page that is drawn. screenSized: dashes keep
  // their length on the page. lod may be null.
  // Draw_Facing leaves out the lines on parts of the face that the viewer sees from behind.
  enum DrawStyle : int { Draw_All = 0, Draw_Facing = 1 };
  void drawFaceHatching(GLod const* lod, double tessEps, DrawStyle style, GView const* view, Outline2d const& viewRect,
                        bool screenSized, AbstractGraphicsDrawer* drawer) const;
  void drawFaceHatchingLine(int grid, int lineNumber, GLod const* lod, double tessEps, DrawStyle style,
                            GView const* view, AbstractGraphicsDrawer* drawer) const;
  double getTessEps(GView const* view) const;  // how far lines may leave a curved face

  // --- Density. A weight is the share of the face that the lines cover, from 0.04 to 1. Pen widths are the page's.
  // Lines so close that they would cover half the face: surfaces show a colour in their place. Wireframes and plans
  // have no surfaces, and show nothing there.
  bool isTooDense(GView const* view, double penWidth, double pageScale) const;
  // perspectiveScale 0: that of the face. pageScale counts without a view only
  double computeWeight(GView const* view, double penWidth, double pageScale, double perspectiveScale) const;
  double getSolidColorWeight(GView const* view, double penWidth) const;
  double getLineColorWeight(GView const* view, double penWidth) const;
  COLORREF getBlendedColor(double weight, COLORREF penColor, COLORREF backgroundColor) const;
  COLORREF getSolidFaceColor(GView const* view, double penWidth, COLORREF penColor, COLORREF backgroundColor) const;
  int computeApproximateSegmentsNumber(GView const* view, double perspectiveScale) const;
  // How much smaller the face looks than one in the projection plane; 1 without perspective
  static double getPerspectiveViewScale(GFace const* face, GView const* view);

  // --- Turning the hatch into curves
  // Whether it has fewer than maxLines lines. One of view and trf is given; clip may be null
  bool canBeExploded(GView const* view, Trf const* trf, ClipInterface const* clip, double tessEps, int maxLines) const;
  // A drafting pattern becomes a model pattern that looks the same in that frame or view.
  void convertToModelFilling(Trf const& trf);
  void convertToModelFilling(GView const* view);

private:
  FillPatternData& data();  // makes it when there is none
  enum Kind : std::uint32_t { Kind_Solid = 1, Kind_Pattern = 2, Kind_Placement = 4 };
  void setKind(Kind kind) { gfx::setBits(m_flags, 2, 3, kind); }
  bool hasLines() const { return m_data && !isSolid() && !isPlacement() && !isNone(); }
  // The pattern has the sheet's lengths, and is laid on the face when it is drawn
  bool isOnSheet() const { return getTarget() == FillPatternTarget::Drafting && !m_placer.placedDraft(); }
  void becomeModelFilling(double scale);

  GFace const* m_pGFace;
  FillPatternPlacer m_placer;
  Owner<FillPatternData> m_data;  // null: no pattern
  ElementId m_patternId;
  COLORREF m_fillColor = gfx::noColor;
  std::uint32_t m_flags = FillPatternTarget::None;
};

// A curve for each piece of line, and for each grid an array of them: lines, arcs on cylinders, else polylines. Lines
// are whole, without their dashes. A drafting pattern has its lengths in the frame. False, and nothing is added: there
// are too many lines.
bool convertModelFillingToLines(GFilling const* filling, double tessEps, Trf const& trf, Arr<OwnerArr<GNode>>& out);
