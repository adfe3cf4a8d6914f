#pragma once
#include "GraphUtil/Contexts/RecordField.h"
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"
#include <tuple>

class GNode;
class GStyle;
class GStyleInfo;
class GStyleOverrider;

// The pen that a style comes to in a draw: colour, width, line pattern. Pens are kept in sets and found again by what
// they were made from.
class CanvasPen {
public:
  // Only what the pen is made from. overrider: asked for colour, line pattern and pen number; may be null.
  CanvasPen(GNode const* node, GStyle const* style, GStyleInfo const* info, int caseIndex, int dimLevel,
            GStyleOverrider const* overrider);

  // Made from
  RECORD_FIELD(GStyle const*, GStyle, nullptr)
  RECORD_FIELD(int, CaseIndex, -1)  // which rule the colour follows
  RECORD_FIELD(int, DimLevel, 0)    // of the element
  RECORD_FIELD(COLORREF, ColorOverride, gfx::noColor)
  RECORD_FIELD(ElementId, LinePatternIdOverride, {})
  RECORD_FIELD(int, PenNumberOverride, -1)
  RECORD_FIELD(ObjectType, ObjectType, ObjType_Any)  // lines of drafting elements have widths of their own
  RECORD_FIELD(HiliteCode, HiliteCode, HiliteCode_None)
  RECORD_FIELD(bool, InBlue, true)                    // if a control: in the colour of controls, or that of its style
  RECORD_FIELD(bool, Thick, false)                    // highlighted lines may be
  RECORD_FIELD(bool, DisplacementPath, false)         // of a node that may be dashed in perspective, too
  RECORD_FIELD(CanvasPen const*, PenAround, nullptr)  // that it takes its colour or width from

  // The pen itself
  RECORD_FIELD(COLORREF, PenColor, 0)
  RECORD_FIELD(COLORREF, RealPenColor, gfx::noColor)  // before everything became black and white
  RECORD_FIELD(float, PenWidth, 0)
  RECORD_FIELD(ElementId, LinePatternId, {})  // -1: solid, or a pattern of pixels
  RECORD_FIELD(Arr<double>, LinePatternSegmentLengths, {})
  RECORD_FIELD(unsigned short, PixelPattern, 0)
  RECORD_FIELD(bool, OverPenColor, false)  // replaced by an overrider; likewise the next three
  RECORD_FIELD(bool, OverPenNumber, false)
  RECORD_FIELD(bool, OverLinePatternId, false)
  RECORD_FIELD(bool, OverMaterialId, false)
  RECORD_FIELD(bool, ScreenSized, false)
  RECORD_FIELD(bool, Thin, false)
  Arr<double>& getLinePatternSegmentLengths() { return m_LinePatternSegmentLengths; }

private:
  auto madeFrom() const {
    return std::tie(m_GStyle, m_CaseIndex, m_DimLevel, m_ColorOverride, m_LinePatternIdOverride, m_PenNumberOverride,
                    m_ObjectType, m_HiliteCode, m_InBlue, m_Thick, m_DisplacementPath, m_PenAround);
  }
public:
  friend bool operator<(CanvasPen const& a, CanvasPen const& b) { return a.madeFrom() < b.madeFrom(); }
};

using CanvasPenSet = crs::Set<CanvasPen>;  // pens in it stay where they are and as they are
