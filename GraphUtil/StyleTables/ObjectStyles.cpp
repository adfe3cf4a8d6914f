/*
 * Stores the object styles of old models and brings older ones up to date in several steps. The
 * steps correct the type, flags and pen number of a style, and tell internal styles by the
 * category name in their key rather than by their type. The pen rule used in the last step is also
 * offered to other code.
 */
#include "GraphUtil/StyleTables/ObjectStyles.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

namespace {

constexpr ElementId zeroPenCategories[] = {
    OST_IOS,
    OST_IOSAligningLine,
    OST_IOSDatumPlane,
    OST_IOSSketchGrid,
    OST_IOSFlipControl,
    OST_IOSThinPixel,
    OST_IOSThinPixel_Dot,
    OST_IOSThinPixel_Dash,
    OST_IOSThinPixel_DashDot,
    OST_IOSGhost,
    OST_IOSGroups,
    OST_IOSCrashGraphics,
    OST_IOSArrays,
    OST_IOSModelGroups,
    OST_IOSDetailGroups,
    OST_IOSAttachedDetailGroups,
    OST_IOSSlabShapeEditorAutoCrease,
    OST_GuideGrid,
    OST_MultistoryStairs,
};

bool isInternal(ObjectStyle const& style) {
  return style.m_key.m_category.compareNoCase("Internal Object Styles") == 0;
}

}

DEFINE_STORED_CLASS(ObjectStyleKey) {
  list.version(1);
  list.member("m_category", &ObjectStyleKey::m_category);
  list.member("m_subcategory", &ObjectStyleKey::m_subcategory);
}

DEFINE_STORED_CLASS(ObjectStyle) {
  list.version(5);
  list.member("m_key", &ObjectStyle::m_key);
  list.member("m_idx", &ObjectStyle::m_idx);
  list.member("m_penNumber", &ObjectStyle::m_penNumber);
  list.member("m_penColor", &ObjectStyle::m_penColor);
  list.member("m_lineStyleId", &ObjectStyle::m_lineStyleId);
  list.member("m_materialId", &ObjectStyle::m_materialId);
  list.member("m_objectStyleType", &ObjectStyle::m_objectStyleType);
  list.member("m_flags", &ObjectStyle::m_flags);
  list.upgrade(1, [](ObjectStyle& style) {
    if (!isInternal(style)) style.m_objectStyleType = CategoryType::Model;
  });
  list.upgrade(2, [](ObjectStyle& style) {
    // The name decides first, so an internal style of type 3 becomes Internal, not Model.
    if (isInternal(style)) style.m_objectStyleType = CategoryType::Internal;
    else if (style.m_objectStyleType == 3) style.m_objectStyleType = CategoryType::Model;
  });
  list.upgrade(3, [](ObjectStyle& style) {
    // One bit above the lowest four discards all flags: 0x13 becomes 0, not 3.
    if (style.m_flags & ~0xF) style.m_flags = 0;
  });
  list.upgrade(4, [](ObjectStyle& style) {
    // The category follows from the style's number: -5 belongs to category -2000005. Pen 0 becomes
    // 1 unless that category is in the list above.
    if (style.m_penNumber == 0 && !isZeroPenAllowedInCategory(categoryIdFromObjectStyleId(style.m_idx)))
      style.m_penNumber = 1;
  });
}

DEFINE_STORED_CLASS(ObjectStyles) {
  list.version(1);
  list.member("m_objectStylesSet", &ObjectStyles::m_objectStylesSet);
}

bool isZeroPenAllowedInCategory(ElementId category) {
  return std::find(std::begin(zeroPenCategories), std::end(zeroPenCategories), category) != std::end(zeroPenCategories);
}
