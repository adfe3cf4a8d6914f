#pragma once
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "platform/foundation/AString.h"
#include <vector>

inline constexpr ElementId solidLines, dashDotLines{1}, dashedLines{2};

// How lines of a category are drawn.
struct CategoryStyle {
  ElementId category;
  AString name;
  int pen;         // 1 to 16, from thin to thick
  COLORREF color;  // 0xBBGGRR
  ElementId linePattern = solidLines;
};

struct MaterialStyle {
  ElementId id;  // the application's choice
  AString name;
  COLORREF color;
  float transparency = 0;
};

// The tables in which the library looks styles up. The first material is for surfaces that have none.
StyleSettings makeStyles(std::vector<CategoryStyle> const& categories, std::vector<MaterialStyle> const& materials);

// Each category has a style for lines. Nodes name it: setGStyleId(styleOf(category)).
constexpr ElementId styleOf(ElementId category) { return ElementId(category.asInteger() + 2000000); }
constexpr ElementId categoryOf(ElementId style) { return ElementId(style.asInteger() - 2000000); }
