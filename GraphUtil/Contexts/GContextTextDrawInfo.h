#pragma once
#include "GNodes/Text/GText.h"
#include "GNodes/Text/GTextDimsScope.h"
#include "platform/geometry/Outline2d.h"
#include <optional>

// A text laid out for a view. A text that keeps its size on the screen has it while this lives. Lives on the stack.
class GContextTextDrawInfo {
public:
  GContextTextDrawInfo(GText const& text, AString const* fontName, GView const* view);
  GContextTextDrawInfo(GContextTextDrawInfo const&) = delete;

  Arr<UniformTextFragment> const* fragments = nullptr;  // null: nothing to draw. The rest counts only if there is
  AString const* fontName;                              // of the face to draw with
  XYZ origin, upVec, baseVec;                           // of its box
  XYZ pageDirection;                                    // of its lines: a unit vector
  Outline2d pageBox;                                    // round its letters
  double modelToPage = 0;                               // the view's scale where the text stands
  double modelWidth = 0, widthScale = 1, height = 0, descent = 0;
  double sheetTabSize = 0;
  TextAlign align = TextAlign(0);
  bool isBold = false, isItalic = false, isUnderlined = false;
  bool isRightToLeft = false;
  bool adjustsSpacing;  // letters are spaced until the text has its width in the model
  TEXTMETRICW metric;   // of the screen font it was fitted to, or all 0

private:
  bool layOut(GText const& text, GView const& view);  // false: it isn't seen
  std::optional<GTextDimsScope> m_dims;
};
