/*
 * Carries the ids and names of a category and its subcategory, which are given at construction and
 * have no setters.
 */
#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/RefPtr.h"

// Category and subcategory of what is being drawn, for exports. Held by RefPtr.
class GContextCategoryInfo {
public:
  CLASS_ALLOCATION;
  GContextCategoryInfo() = default;
  GContextCategoryInfo(ElementId category, ElementId subCategory, AString const& categoryName,
                       AString const& subCategoryName)
    : m_categoryId(category), m_subCategoryId(subCategory), m_categoryName(categoryName),
      m_subCategoryName(subCategoryName) {}
  ElementId getCategoryId() const { return m_categoryId; }
  ElementId getSubCategoryId() const { return m_subCategoryId; }
  AString const& getCategoryName() const { return m_categoryName; }
  AString const& getSubCategoryName() const { return m_subCategoryName; }
  // Compares values, not objects: two separate records with the same ids and names are equal, and
  // the reference count plays no part. The names are compared only when both ids match.
  bool equals(GContextCategoryInfo const& other) const {
    return m_categoryId == other.m_categoryId && m_subCategoryId == other.m_subCategoryId &&
           m_categoryName == other.m_categoryName && m_subCategoryName == other.m_subCategoryName;
  }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  // Mutable because getRefCt is const: holders of a const record must be able to count too.
  mutable ThreadSafeReferenceCount m_refCount;
  ElementId m_categoryId, m_subCategoryId;
  AString m_categoryName, m_subCategoryName;
};
