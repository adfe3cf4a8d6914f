#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/XYZ.h"

struct Trf;

// A chain of points, drawn as lines or filled as a polygon. Not a GCurve.
class GPolyLine : public GNode {
public:
  DECLARE_GNODE_CLASS(GPolyLine);
  static constexpr COLORREF noColor = gfx::noColor;  // the style's colour holds

  GPolyLine() = default;
  Owner<GPolyLine> copy() const;

  // At least 2 points; fewer are refused with a warning
  void setCoord(Arr<double[3]> const& points);
  void setCoord(Arr<XYZ> const& points);
  void setCoord(int count, double const (*points)[3]);
  Arr<double[3]> const& getCoord() const { return m_coord; }
  int numPnts() const { return m_coord.size(); }
  void getPntXyz(int i, double out[3]) const;  // zeros when there is no such point

  bool getOutline(double box[2][3]) const;  // false: no points yet
  // u from 0 to 1 over the whole chain, an equal share for each line. deriv1 is the line from point to point.
  void evaluate(double u, double* pnt, double* deriv1 = nullptr, double* deriv2 = nullptr) const;
  void transform(Trf const& trf);

  bool getFilled() const { return m_bFilled; }
  void setFilled(bool filled) { m_bFilled = filled; }
  COLORREF getColor() const { return m_color; }
  void setColor(COLORREF color) { m_color = color; }

private:
  Arr<double[3]> m_coord;
  bool m_bFilled = false;
  COLORREF m_color = noColor;  // not stored
};
