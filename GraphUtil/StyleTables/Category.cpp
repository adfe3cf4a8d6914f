/*
 * Stores a category and compares two of them by value.
 */
#include "GraphUtil/StyleTables/Category.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(Category) {  // the application sets the disciplines anew
  list.version(2);
  list.member("m_name", &Category::m_name);
  list.member("m_parentCategoryId", &Category::m_parentCategoryId);
  list.member("m_categoryType", &Category::m_categoryType);
  list.member("m_flags", &Category::m_flags);
  list.upgrade(1, [](Category& category) { category.m_flags = 0; });
}

// The disciplines count here though they aren't stored, so a category just read can differ from
// the one written until they are set.
bool Category::operator==(Category const& other) const {
  return m_name == other.m_name && m_categoryType == other.m_categoryType &&
         m_parentCategoryId == other.m_parentCategoryId && m_flags == other.m_flags &&
         m_disciplines == other.m_disciplines;
}
