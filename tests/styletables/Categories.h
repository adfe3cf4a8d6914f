/*
 * Answers the look-ups of the category table interface with null pointers, default ids or
 * untouched collections. Only the cache of names gets any content.
 */
#pragma once
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"

// A category table with little in it
class Categories : public CategoryTableInterface {
public:
  Category const* getCategory(ElementId) const override { return nullptr; }
  GStyle const* getDefaultGStyle() const override { return nullptr; }
  ElementId getCategoryIdOfGStyle(ElementId, int*, GStyle const**) const override { return ElementId(); }
  ElementId getGStyleIdOfCategory(ElementId, int) const override { return ElementId(); }
  void collectGStyleIdsOfCategory(ElementId, crs::Set<ElementId>*) const override {}
  void appendSubcategoryIds(ElementId, bool, Arr<ElementId>*) const override {}
  void fillCategoryByNameCache(CategoryByNameCache* cache, bool, bool, bool) const override {
    // Both entries have the same name and differ in the second argument, so the name alone can't
    // tell 21 from 22.
    cache->addCategory("Frame", OST_Doors, ElementId(21));
    cache->addCategory("Frame", OST_Windows, ElementId(22));
  }
};
