#pragma once
#include "platform/foundation/ElementId.h"

// Ids of the categories that every model has: OST_Walls, OST_Doors, OST_Lines ...
#define CATEGORY(name, value) inline constexpr ElementId name(value);
#include "GraphUtil/StyleTables/CategoryIds.def"
#undef CATEGORY

// Code that once had to fill the ids before using them makes one of these. The ids have their values before any code
// runs.
class CategoryIdInitializer {
public:
  CategoryIdInitializer() = default;
  CategoryIdInitializer& operator=(CategoryIdInitializer const&) { return *this; }
};
