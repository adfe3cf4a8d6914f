#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/objects/AObject.h"

class Category;
class CategoryByNameCache;
class GStyle;
class ObjectStyles;

// The model's categories, subcategories and their styles. Implemented by the application, which keeps what the table
// answers until the draw ends.
class CategoryTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(CategoryTableInterface);
  CLASS_ALLOCATION;
  // Knows subcategories, too. Null: unknown, treated as top-level
  virtual Category const* getCategory(ElementId category) const = 0;
  // For nodes whose style can't be resolved; never null. Nodes without a style get that of what is around them instead,
  // or a thin black line.
  virtual GStyle const* getDefaultGStyle() const = 0;
  // The category or subcategory that owns the style; -1: none. type: 1 projection, 2 cut, 3 as 1.
  // Both outputs may be null, and keep their value when nothing is found.
  virtual ElementId getCategoryIdOfGStyle(ElementId gStyle, int* type, GStyle const** style) const = 0;
  // -1: none. The caller then asks for type 1
  virtual ElementId getGStyleIdOfCategory(ElementId category, int type) const = 0;
  // Adds to ids, and never clears them
  virtual void collectGStyleIdsOfCategory(ElementId category, crs::Set<ElementId>* ids) const = 0;
  // option: the library passes false
  virtual void appendSubcategoryIds(ElementId category, bool option, Arr<ElementId>* ids) const = 0;
  // Calls cache->addCategory for each category of the kinds that are wanted. The option is the caller's own.
  virtual void fillCategoryByNameCache(CategoryByNameCache* cache, bool builtIn, bool notBuiltIn,
                                       bool option) const = 0;
  virtual void setOldObjectStyles(ObjectStyles*) {}  // from an old file. They die afterwards: copy what is needed
};

// Finds categories by their names, as they were when it was built. Case counts.
class CategoryByNameCache {
public:
  void buildCache(CategoryTableInterface const* table, bool allowBuiltIn, bool allowNonBuiltIn, bool option);
  void addCategory(AString const& name, ElementId parentId, ElementId id);
  // parentId: -1 for top-level categories. Answers -1 when there is none
  ElementId findCategoryByName(ElementId parentId, AString const& name) const;
private:
  crs::Map<AString, crs::Map<ElementId, ElementId>> m_ids;  // by name, then by parent
};
