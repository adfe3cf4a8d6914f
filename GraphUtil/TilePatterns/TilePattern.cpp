/*
 * Holds what patterns have in common: a number, a name and the pictures of the built-in ones. The
 * number is the row in PatternResources, where column 0 is the name and the columns from 1 on are
 * bitmaps. Numbers outside the table mean that the stored name counts and that there is no
 * picture.
 */
#include "GraphUtil/TilePatterns/TilePattern.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(TilePattern) {
  list.base<AObject>();
  list.version(2);
  // The number is stored as it is, so built-in patterns can't be reordered without changing what
  // stored ones mean. New ones go at the end, together with a row in PatternResources and a new
  // numPatternTypes.
  list.member("m_orlixPatternId", &TilePattern::m_orlixPatternId);
  list.member("m_name", &TilePattern::m_name);
}

// clang-format off
ResourceId const TilePattern::PatternResources[numPatternTypes][6] = {
    {{"IDS_TILEPATTERN_NONE", 53574}, {"Bitmap_Graphics_PatternNone32", 539}, {"Bitmap_Graphics_PatternNone64", 540}, {"Bitmap_Graphics_PatternNone128", 538}},
    {{"IDS_TILEPATTERN_RECTANGLE", 53559}, {"Bitmap_Graphics_PatternRectangle32", 503}, {"Bitmap_Graphics_PatternRectangle64", 504}, {"Bitmap_Graphics_PatternRectangle128", 502}},
    {{"IDS_TILEPATTERN_TRIANGLE_BENT", 53560}, {"Bitmap_Graphics_PatternTriangle32", 515}, {"Bitmap_Graphics_PatternTriangle64", 516}, {"Bitmap_Graphics_PatternTriangle128", 514}},
    {{"IDS_TILEPATTERN_RHOMBOID", 53561}, {"Bitmap_Graphics_PatternRhomboid32", 509}, {"Bitmap_Graphics_PatternRhomboid64", 510}, {"Bitmap_Graphics_PatternRhomboid128", 508}},
    {{"IDS_TILEPATTERN_HEXAGON", 53562}, {"Bitmap_Graphics_PatternHexagon32", 536}, {"Bitmap_Graphics_PatternHexagon64", 537}, {"Bitmap_Graphics_PatternHexagon128", 535}},
    {{"IDS_TILEPATTERN_HALFSTEP", 53563}, {"Bitmap_Graphics_Pattern12step32", 527}, {"Bitmap_Graphics_Pattern12step64", 528}, {"Bitmap_Graphics_Pattern12step128", 526}},
    {{"IDS_TILEPATTERN_THIRDSTEP", 53564}, {"Bitmap_Graphics_Pattern13step32", 530}, {"Bitmap_Graphics_Pattern13step64", 531}, {"Bitmap_Graphics_Pattern13step128", 529}},
    {{"IDS_TILEPATTERN_TRIANGLECHECKERBOARD_BENT", 53565}, {"Bitmap_Graphics_PatternTriangleChecker32", 518}, {"Bitmap_Graphics_PatternTriangleChecker64", 519}, {"Bitmap_Graphics_PatternTriangleChecker128", 517}},
    {{"IDS_TILEPATTERN_RECTANGLECHECKERBOARD", 53566}, {"Bitmap_Graphics_PatternRectangleChecker32", 506}, {"Bitmap_Graphics_PatternRectangleChecker64", 507}, {"Bitmap_Graphics_PatternRectangleChecker128", 505}},
    {{"IDS_TILEPATTERN_RHOMBOIDCHECKERBOARD", 53567}, {"Bitmap_Graphics_PatternRhomboidChecker32", 512}, {"Bitmap_Graphics_PatternRhomboidChecker64", 513}, {"Bitmap_Graphics_PatternRhomboidChecker128", 511}},
    {{"IDS_TILEPATTERN_TRIANGLESTEP_BENT", 53568}, {"Bitmap_Graphics_PatternTriangleStep32", 521}, {"Bitmap_Graphics_PatternTriangleStep64", 522}, {"Bitmap_Graphics_PatternTriangleStep128", 520}},
    {{"IDS_TILEPATTERN_ARROWS", 53569}, {"Bitmap_Graphics_PatternArrows32", 533}, {"Bitmap_Graphics_PatternArrows64", 534}, {"Bitmap_Graphics_PatternArrows128", 532}},
    {{"IDS_TILEPATTERN_ZIGZAG", 53570}, {"Bitmap_Graphics_PatternZigzag32", 524}, {"Bitmap_Graphics_PatternZigzag64", 525}, {"Bitmap_Graphics_PatternZigzag128", 523}},
    {{"IDS_TILEPATTERN_OCTAGON", 53571}, {"Bitmap_Graphics_PatternOctagon32", 542}, {"Bitmap_Graphics_PatternOctagon64", 543}, {"Bitmap_Graphics_PatternOctagon128", 541}},
    {{"IDS_TILEPATTERN_OCTAGONROTATE", 53572}, {"Bitmap_Graphics_PatternOctagonRotate32", 500}, {"Bitmap_Graphics_PatternOctagonRotate64", 501}, {"Bitmap_Graphics_PatternOctagonRotate128", 544}},
    {{"IDS_TILEPATTERN_TRIANGLE_FLAT", 49998}, {"Bitmap_Graphics_PatternTriangle32", 515}, {"Bitmap_Graphics_PatternTriangle64", 516}, {"Bitmap_Graphics_PatternTriangle128", 514}},
    {{"IDS_TILEPATTERN_TRIANGLECHECKERBOARD_FLAT", 49999}, {"Bitmap_Graphics_PatternTriangleChecker32", 518}, {"Bitmap_Graphics_PatternTriangleChecker64", 519}, {"Bitmap_Graphics_PatternTriangleChecker128", 517}},
};
// clang-format on

void TilePattern::dump(ADumpContext& out) const {
  out.printf("TilePattern:  name=<%s> id=%d, meshType=%d regular=%d\n", getName().toUtf8().c_str(), m_orlixPatternId,
             getTilePatternDefinitionEnum(), isRegular());
}

// For numbers above 0 the number alone decides: 3 equals 3, whatever names are stored. None, which
// is 0, and the user's patterns, at -1, are compared by the name that getName gives. Subclasses
// add their own content to this.
bool TilePattern::isEqual(TilePattern const* other) const {
  if (!other) return false;
  return m_orlixPatternId > 0 ? m_orlixPatternId == other->m_orlixPatternId : getName() == other->getName();
}

// The range check also covers numbers that come from stored data. For 0 to 16 the name is loaded
// on each call and m_name is passed over; it is kept, though, and shows again when the number
// becomes -1. A rename of a built-in pattern therefore has no visible effect until then.
AString TilePattern::getName() const {
  if (m_orlixPatternId < 0 || m_orlixPatternId >= numPatternTypes) return m_name;
  AString name;
  name.loadStr(PatternResources[m_orlixPatternId][0]);
  return name;
}

// No pattern at all counts as None, but a pattern of the user's, with -1, doesn't.
bool TilePattern::isNoPattern(TilePattern const* pattern) { return !pattern || pattern->m_orlixPatternId == None; }

// Null is treated as -1, so one range check serves both cases. The rows list four entries, which
// leaves columns 4 and 5 with empty ids. The column isn't checked and must be from 0 to 5.
ResourceId TilePattern::getResource(TilePattern const* pattern, int column) {
  int const id = pattern ? pattern->m_orlixPatternId : -1;
  return id >= 0 && id < numPatternTypes ? PatternResources[id][column] : ResourceId();
}
