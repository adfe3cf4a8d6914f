#pragma once
#include "gensrc/Enumerations.h"
#include <cstdint>

// How a text lies about its point: one value of each group, joined.
enum TextAlign : std::int32_t {
  // The point is at this place of the box, along the lines ...
  TextAlign_Left = 0,
  TextAlign_Right = 0x02,
  TextAlign_Center = 0x06,
  TextAlign_Horizontal = 0x06,
  // ... and across them
  TextAlign_Top = 0,
  TextAlign_Bottom = 0x08,
  TextAlign_AboveBottom = 0x18,  // by the descent of the letters
  TextAlign_BelowBottom = 0x28,  // likewise
  TextAlign_Middle = 0x38,
  TextAlign_Vertical = 0x38,
  TextAlign_Placement = 0x3E,
  // Where the lines begin inside the box
  TextAlign_JustifyLeft = 0,
  TextAlign_JustifyCenter = 0x40,
  TextAlign_JustifyRight = 0x80,
  TextAlign_Justification = 0xC0,
  TextAlign_RightToLeft = 0x100
};

// What had to be turned so that a text can be read on the screen. Bits
enum GTextInvertFlags : std::uint32_t { TextInvert_None = 0, TextInvert_Base = 1, TextInvert_Up = 2 };

// From the attachment point to the top left corner of a box: offsets[0] along the reading direction, offsets[1]
// upwards. An invalid code is reported and leaves its offset as it is.
void computeTextOriginOffsets(TextAlign align, double width, double height, double descent, double* offsets,
                              GTextInvertFlags invert);
void getTextOriginOffsets(TextAlign align, double width, double height, double* offsets);

// The alignments of paragraphs as bits of text elements
namespace TextElementFlags {
int fromHorizontalAlignmentEnum(HorizontalTextAlignment::Enum alignment);
int fromVerticalAlignmentEnum(VerticalTextAlignment::Enum alignment);
HorizontalTextAlignment::Enum toHorizontalAlignmentEnum(int flags);
VerticalTextAlignment::Enum toVerticalAlignmentEnum(int flags);
}
