#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/objects/AObject.h"

// A kind of element, such as walls, or a subcategory for parts of such elements. Says what users may see and change of
// it.
class Category : public ReferenceableClass {
public:
  DECLARE_VALUE_CLASS(Category);
  CLASS_ALLOCATION;
  Category() = default;
  Category(AString name, CategoryType::Enum type, int flags) : Category(ElementId(), std::move(name), type, flags) {}
  Category(ElementId parentId, AString name, CategoryType::Enum type, int flags)
    : m_name(std::move(name)), m_parentCategoryId(parentId), m_categoryType(type), m_flags(flags) {}
  void assign(Category const& other) { *this = other; }
  bool operator==(Category const& other) const;

  AString const& getName() const { return m_name; }
  void setName(AString name) { m_name = std::move(name); }
  ElementId getParentCategoryId() const { return m_parentCategoryId; }
  void setParentCategoryId(ElementId id) { m_parentCategoryId = id; }
  bool isCategory() const { return !m_parentCategoryId.isValid(); }
  bool isSubcategory() const { return m_parentCategoryId.isValid(); }
  CategoryType::Enum getCategoryType() const { return m_categoryType; }
  // Throws ArgumentOutOfRangeException for a type without a name
  void setCategoryType(CategoryType::Enum categoryType);
  int getDisciplines() const { return m_disciplines; }  // six bits
  void setDisciplines(int disciplines) { m_disciplines = disciplines & allDisciplines; }

  // Makes allowRename, setAllowRename and so on. Most flags forbid or hide when they are set; the last two don't.
#define CATEGORY_FLAG(query, setter, mask, answerWhenSet)              \
  bool query() const { return bool(m_flags & mask) == answerWhenSet; } \
  void setter(bool on) { m_flags = on == answerWhenSet ? m_flags | mask : m_flags & ~mask; }
  CATEGORY_FLAG(allowRename, setAllowRename, 0x1, false)
  CATEGORY_FLAG(allowDelete, setAllowDelete, 0x2, false)
  CATEGORY_FLAG(visibleToUser, setVisibleToUser, 0x4, false)
  CATEGORY_FLAG(categoryVisible, setCategoryVisible, 0x8, false)
  CATEGORY_FLAG(isGStyle, setIsGStyle, 0x10, false)
  CATEGORY_FLAG(allowHalftone, setAllowHalftone, 0x20, false)
  CATEGORY_FLAG(allowOverride, setAllowOverride, 0x40, false)
  CATEGORY_FLAG(visibleToUserInFam, setVisibleToUserInFam, 0x80, false)
  CATEGORY_FLAG(allowSurfacesOverrides, setAllowSurfacesOverrides, 0x400, false)
  CATEGORY_FLAG(isScreenSize, setIsScreenSize, 0x200, true)
  CATEGORY_FLAG(allowHalftoneMaterial, setAllowHalftoneMaterial, 0x1000, true)
#undef CATEGORY_FLAG
  bool allowProjectionOverride() const { return !(m_flags & 0x800) && (m_flags & 0xE000) != 0xE000; }
  // The other three bits are the application's
  void setAllowProjectionOverride(bool on) { m_flags = on ? m_flags & ~0x800 : m_flags | 0x800; }
  bool visibleToUserInEnv(bool isFamily) const { return visibleToUser() && (!isFamily || visibleToUserInFam()); }
  int getFlags() const { return m_flags; }

private:
  static constexpr int allDisciplines = 0x3F;
  AString m_name;
  ElementId m_parentCategoryId;
  CategoryType::Enum m_categoryType = CategoryType::Model;
  int m_flags = 0;
  int m_disciplines = allDisciplines;
};
