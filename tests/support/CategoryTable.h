/*
 * Keeps categories and styles in two maps by id and answers the table interface from them. The
 * maps have no lock, so filling has to be over before threads look anything up; only the counter
 * may change then.
 */
#pragma once
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Styles/GStyle.h"
#include <atomic>
#include <map>

// An application's categories and their styles. Fill it first; then look-ups are counted.
class CategoryTable : public CategoryTableInterface {
public:
  // An id that is already there gets the new category in place of the old one. Without a parentId
  // the parent is ElementId(-1).
  void addCategory(int id, int parentId = -1, char const* name = "") {
    m_categories[ElementId(id)] = Category(ElementId(parentId), name, CategoryType::Model, 0);
  }
  void addStyle(int id, int categoryId, int type, GStyle const& style) {
    m_styles[ElementId(id)] = {ElementId(categoryId), type, style};
  }

  Category const* getCategory(ElementId id) const override {
    ++numLookups;
    auto const found = m_categories.find(id);
    // Points into the map, whose entries stay where they are when others are added.
    return found == m_categories.end() ? nullptr : &found->second;
  }
  GStyle const* getDefaultGStyle() const override { return &m_defaultStyle; }
  ElementId getCategoryIdOfGStyle(ElementId id, int* type, GStyle const** style) const override {
    ++numLookups;
    auto const found = m_styles.find(id);
    // An unknown id leaves type and style untouched; a caller has to check the returned id first.
    // Either pointer may be null.
    if (found == m_styles.end()) return ElementId();
    if (type) *type = found->second.type;
    if (style) *style = &found->second.style;
    return found->second.categoryId;
  }
  ElementId getGStyleIdOfCategory(ElementId categoryId, int type) const override {
    // Goes through all styles in the order of their ids, so the first of several matches wins.
    // This isn't counted in numLookups.
    for (auto const& [id, style] : m_styles)
      if (style.categoryId == categoryId && style.type == type) return id;
    return ElementId();
  }
  void collectGStyleIdsOfCategory(ElementId categoryId, crs::Set<ElementId>* ids) const override {
    for (auto const& [id, style] : m_styles)
      if (style.categoryId == categoryId) ids->insert(id);
  }
  void appendSubcategoryIds(ElementId categoryId, bool, Arr<ElementId>* ids) const override {
    // Finds direct children only, not their children in turn.
    for (auto const& [id, category] : m_categories)
      if (category.getParentCategoryId() == categoryId) ids->append(id);
  }
  void fillCategoryByNameCache(CategoryByNameCache* cache, bool, bool, bool) const override {
    for (auto const& [id, category] : m_categories)
      cache->addCategory(category.getName(), category.getParentCategoryId(), id);
  }
  // Mutable because the const look-ups count, and atomic because they may run at the same time.
  mutable std::atomic<int> numLookups{0};  // by all threads

private:
  struct Style {
    ElementId categoryId;
    int type;
    GStyle style;
  };
  std::map<ElementId, Category> m_categories;
  std::map<ElementId, Style> m_styles;
  GStyle m_defaultStyle;
};

// A bundle that has categories and nothing else. Takes over the table.
inline StyleSettings makeStyleSettings(CategoryTableInterface* categories) {
  return StyleSettings(categories, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
}
