#pragma once
#include "GraphUtil/FillPatterns/FillGrid.h"
#include "platform/foundation/AString.h"

// A hatch: grids of lines, drawn one over the other. Without grids it is a solid fill.
// Drafting patterns keep their size on the sheet, model patterns on the building.
class FillPattern {
public:
  DECLARE_VALUE_CLASS(FillPattern);
  CLASS_ALLOCATION;
  FillPattern() = default;
  FillPattern(FillPattern const& other) { assign(other); }
  FillPattern& operator=(FillPattern const& other);
  // These, setTarget and setHostOrientation throw ArgumentOutOfRangeException for values without a name.
  FillPattern(AString const& name, FillPatternTarget::Enum target, FillPatternHostOrientation::Enum orientation);
  FillPattern(AString const& name, FillPatternTarget::Enum target, FillPatternHostOrientation::Enum orientation,
              double angle, double offset);
  // Crossed lines. secondOffset -1: the same
  FillPattern(AString const& name, FillPatternTarget::Enum target, FillPatternHostOrientation::Enum orientation,
              double angle, double offset, double secondOffset);
  FillPattern(AString const& name, double angle, double offset, FillPatternTarget::Enum target,
              FillPatternHostOrientation::Enum orientation, bool crossed, double secondOffset);
  // Takes the grids; the array ends up empty
  FillPattern(AString const& name, FillPatternTarget::Enum target, double windowSize, OwnerArr<FillGrid>& grids,
              double scale, FillPatternHostOrientation::Enum orientation);
  Owner<FillPattern> copy() const { return Owner(new FillPattern(*this)); }
  void assign(FillPattern const& other) { *this = other; }

  int getNumGrids() const { return m_gridsArr.size(); }
  bool isFillGridIndexValid(int index) const { return index >= 0 && index < getNumGrids(); }
  FillGrid const& getFillGridByRef(int index) const;  // a wrong index is reported, and gives a plain grid
  Owner<FillGrid> getFillGrid(int gridIdx) const;     // a copy. Throws ArgumentException for a wrong index
  OwnerArr<FillGrid> const& getFillGridsByRef() const { return m_gridsArr; }
  OwnerArr<FillGrid> getFillGrids() const { return gfx::copyGrids(m_gridsArr); }
  void setFillGrid(int index, FillGrid const& grid);  // a wrong index changes nothing
  void setFillGrids(Arr<FillGrid*> const& grids);     // copies them; none is null

  AString getName() const;  // for the user: solid fills all have one name
  AString const& getName_internal() const { return m_name; }
  void setName(AString name);
  FillPatternTarget::Enum getTarget() const { return m_fpTarget; }
  void setTarget(FillPatternTarget::Enum target);
  FillPatternHostOrientation::Enum getHostOrientation() const { return m_fpOrientation; }
  void setHostOrientation(FillPatternHostOrientation::Enum hostOrientation);
  double getScale() const { return m_scale; }
  void setScale(double scale) { m_scale = scale; }
  double getWindowSize() const { return m_windowSize; }
  void setWindowSize(double size) { m_windowSize = size; }

  bool isDraftingFillPattern() const { return m_fpTarget == FillPatternTarget::Drafting; }
  bool isSolidFill() const { return m_gridsArr.empty(); }
  // Whether it is one continuous grid, or two that are perpendicular. isCrossed may be null
  bool isSimpleFill(bool* isCrossed) const;
  bool isEqual(FillPattern const& other) const;  // scale and window size don't count

  // How much there is to draw, in all grids
  double getLinesPerLength() const;
  double getLengthPerArea() const;
  double getStrokesPerArea() const;

  bool expandDots();  // makes dots long enough to be seen. True: there were some
  // Whether a pattern of these grids could be drawn at all. None of them is null
  static bool isTooBigStructure(FillPatternTarget::Enum target, OwnerArr<FillGrid> const& grids);
  static bool isTooDenseStructure(FillPatternTarget::Enum target, OwnerArr<FillGrid> const& grids);
  static double getMaxPatternPeriod(OwnerArr<FillGrid> const& grids);

private:
  void addGrids_(double angle, double offset, bool crossed, double secondOffset);
  bool isSimpleFill_(bool* isCrossed) const;
  static bool isTooBigStructure_(FillPatternTarget::Enum target, OwnerArr<FillGrid> const& grids);
  static bool isTooDenseStructure_(FillPatternTarget::Enum target, OwnerArr<FillGrid> const& grids);

  OwnerArr<FillGrid> m_gridsArr;
  AString m_name;
  double m_scale = 1, m_windowSize = 0;
  FillPatternHostOrientation::Enum m_fpOrientation = FillPatternHostOrientation::ToView;
  FillPatternTarget::Enum m_fpTarget = FillPatternTarget::None;
};
