#pragma once
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/StyleSettings.h"

// The style in which elements of a category are drawn.
constexpr ElementId styleOf(ElementId category) { return ElementId(category.asInteger() + 2000000); }

StyleSettings makePlanStyles();  // categories with their styles, pen widths and line patterns
