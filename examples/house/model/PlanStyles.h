#pragma once
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/StyleSettings.h"

// The style in which elements of a category are drawn.
constexpr ElementId styleOf(ElementId category) { return ElementId(category.asInteger() + 2000000); }

enum HouseMaterial { Plaster = 1, Tiles, Timber, Stone, Glass, Lawn };

StyleSettings makePlanStyles();  // categories with their styles, materials, pen widths and line patterns
