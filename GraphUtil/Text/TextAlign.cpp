/*
 * Turns alignments into offsets from the attachment point to the top left corner of a text box,
 * and converts paragraph alignments to and from the bits of text elements. The conversions share
 * one table for each direction, so that both ways agree.
 */
#include "GraphUtil/Text/TextAlign.h"
#include "platform/diagnostics/Diagnostics.h"

void computeTextOriginOffsets(TextAlign align, double width, double height, double descent, double* offsets,
                              GTextInvertFlags invert) {
  // The codes share bits: Center is 0x06 and contains Right, 0x02. So the masked group is compared
  // as a whole and not bit by bit.
  switch (align & TextAlign_Horizontal) {
  case TextAlign_Left: offsets[0] = 0; break;
  case TextAlign_Right: offsets[0] = -width; break;
  case TextAlign_Center: offsets[0] = -width / 2; break;
  default: dbgCrash("GraphUtil/TextAlign", "Invalid text alignment");
  }
  switch (align & TextAlign_Vertical) {
  case TextAlign_Top: offsets[1] = 0; break;
  case TextAlign_Bottom: offsets[1] = height; break;
  case TextAlign_AboveBottom: offsets[1] = height - descent; break;
  case TextAlign_BelowBottom: offsets[1] = height + descent; break;
  case TextAlign_Middle: offsets[1] = height / 2; break;
  default: dbgCrash("GraphUtil/TextAlign", "Invalid text alignment");
  }
  // Mirrors the box about the attachment point. With width 10, Left turns from 0 to -10, which is
  // the offset of Right, while Center stays at -5.
  if (invert & TextInvert_Base) offsets[0] = -(width + offsets[0]);
  // The same across the lines: with height 4, Top turns from 0 to 4 and Middle stays at 2.
  if (invert & TextInvert_Up) offsets[1] = height - offsets[1];
}

// Without a descent, AboveBottom and BelowBottom give the same as Bottom.
void getTextOriginOffsets(TextAlign align, double width, double height, double* offsets) {
  computeTextOriginOffsets(align, width, height, 0, offsets, TextInvert_None);
}

namespace TextElementFlags {
namespace {

template<class Alignment> struct FlagOf {
  Alignment alignment;
  int flag;
};
// One bit for each alignment, and none shared with verticalFlags, so that both can be joined in
// one number: Center and Middle make 0x480.
constexpr FlagOf<HorizontalTextAlignment::Enum> horizontalFlags[] = {{HorizontalTextAlignment::Left, 0x40},
                                                                     {HorizontalTextAlignment::Center, 0x80},
                                                                     {HorizontalTextAlignment::Right, 0x100}};
constexpr FlagOf<VerticalTextAlignment::Enum> verticalFlags[] = {{VerticalTextAlignment::Top, 0x200},
                                                                 {VerticalTextAlignment::Middle, 0x400},
                                                                 {VerticalTextAlignment::Bottom, 0x800}};

// The row that fits, or the first one with a warning
template<class Row, std::size_t n, class Fits> Row const& find(Row const (&rows)[n], Fits const& fits) {
  for (Row const& row : rows)
    if (fits(row)) return row;
  dbgWarn(8, "GraphUtil/TextAlign", "Unexpected alignment flag");
  return rows[0];
}
template<class Row, std::size_t n, class Alignment> int toFlag(Row const (&rows)[n], Alignment alignment) {
  return find(rows, [=](Row const& row) { return row.alignment == alignment; }).flag;
}
template<class Row, std::size_t n> auto toAlignment(Row const (&rows)[n], int flags) {
  // The mask leaves only the bits of this table. From 0x480 the horizontal mask 0x1C0 keeps 0x80,
  // Center. If no bit of the group is set, or several are, no row fits and the first one is taken.
  int mask = 0;
  for (Row const& row : rows) mask |= row.flag;
  return find(rows, [=](Row const& row) { return row.flag == (flags & mask); }).alignment;
}

}

int fromHorizontalAlignmentEnum(HorizontalTextAlignment::Enum alignment) { return toFlag(horizontalFlags, alignment); }
int fromVerticalAlignmentEnum(VerticalTextAlignment::Enum alignment) { return toFlag(verticalFlags, alignment); }
HorizontalTextAlignment::Enum toHorizontalAlignmentEnum(int flags) { return toAlignment(horizontalFlags, flags); }
VerticalTextAlignment::Enum toVerticalAlignmentEnum(int flags) { return toAlignment(verticalFlags, flags); }

}
