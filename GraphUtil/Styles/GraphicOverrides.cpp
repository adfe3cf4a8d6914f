/*
 * Keeps what a view changes about the look of categories, in one map or set for each kind of
 * change, and turns it into overriders for drawing. Only real changes are stored: setting a
 * neutral value erases the entry. Styles and fillings belong to exactly the category they were set
 * for, while halftone, transparency and detail level are set for top categories and reach
 * subcategories on look-up. Comparing, drawing, upgrading and handling deleted elements all go
 * through the same helpers, which run a function over pointers to the member containers.
 */
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Styles/GStyleCategoryOverrider.h"
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Styles/ThreadLocalGStyleOverriders.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

using G = GraphicOverrides;

// Overwrites a transparency that the category may already have.
static void setOldTransparency(crs::Map<ElementId, int>& transparencies, crs::Set<ElementId> const& categories,
                               int transparency) {
  for (ElementId const id : categories) transparencies[id] = transparency;
}

DEFINE_STORED_CLASS(GraphicOverrides) {
  list.version(8);
  list.member("m_structuralLayerCleanupType", &G::m_structuralLayerCleanupType);
  list.member("m_bHostLayersOverridden", &G::m_bHostLayersOverridden);
  list.member("m_gStylesProj", &G::m_gStylesProj);
  list.member("m_gStylesCut", &G::m_gStylesCut);
  list.member("m_fillPatternsProj", &G::m_fillPatternsProj);
  list.member("m_fillPatternsCut", &G::m_fillPatternsCut);
  list.member("m_fillColorsProj", &G::m_fillColorsProj);
  list.member("m_fillColorsCut", &G::m_fillColorsCut);
  list.member("m_fillHiddenProj", &G::m_fillHiddenProj);
  list.member("m_fillHiddenCut", &G::m_fillHiddenCut);
  list.member("m_backgroundFillPatternsProj", &G::m_backgroundFillPatternsProj);
  list.member("m_backgroundFillPatternsCut", &G::m_backgroundFillPatternsCut);
  list.member("m_backgroundFillColorsProj", &G::m_backgroundFillColorsProj);
  list.member("m_backgroundFillColorsCut", &G::m_backgroundFillColorsCut);
  list.member("m_backgroundFillHiddenProj", &G::m_backgroundFillHiddenProj);
  list.member("m_backgroundFillHiddenCut", &G::m_backgroundFillHiddenCut);
  list.member("m_halftones", &G::m_halftones);
  list.member("m_detailLevels", &G::m_detailLevels);
  list.member("m_surfacesTransparency", &G::m_surfacesTransparency);
  // The old set had no percentage, so its categories get a fixed one. Both conversions look at the
  // stored version: in data of version 5 this set changes nothing any more, while the one below
  // still gives 100.
  list.removed<Categories>("m_ghostSurfaces", [](G& overrides, Categories& ids, ClassUpgradeContext const& context) {
    if (context.getStoredVersion() < 5) setOldTransparency(overrides.m_surfacesTransparency, ids, 30);
  });
  list.removed<Categories>("m_transparents", [](G& overrides, Categories& ids, ClassUpgradeContext const& context) {
    if (context.getStoredVersion() < 6) setOldTransparency(overrides.m_surfacesTransparency, ids, 100);
  });
}

// --- The containers ---

template<class Container> static Container G::*choose(GStyleType type, FgOrBkg side, Container G::*projForeground,
                                                      Container G::*projBackground, Container G::*cutForeground,
                                                      Container G::*cutBackground) {
  // Whatever isn't projection is treated as cut. For example, cut and background lead fillColors
  // to m_backgroundFillColorsCut.
  if (type == GStyleType_Projection) return side == FgOrBkg_Foreground ? projForeground : projBackground;
  return side == FgOrBkg_Foreground ? cutForeground : cutBackground;
}

// These give pointers to members rather than references, so that one choice serves const and
// changing methods alike, and can be applied to two objects when they are compared.
auto GraphicOverrides::gStyles(GStyleType type) -> ByCategory<GStyle> G::* {
  return type == GStyleType_Projection ? &G::m_gStylesProj : &G::m_gStylesCut;
}
auto GraphicOverrides::fillPatterns(GStyleType type, FgOrBkg side) -> ByCategory<ElementId> G::* {
  return choose(type, side, &G::m_fillPatternsProj, &G::m_backgroundFillPatternsProj, &G::m_fillPatternsCut,
                &G::m_backgroundFillPatternsCut);
}
auto GraphicOverrides::fillColors(GStyleType type, FgOrBkg side) -> ByCategory<COLORREF> G::* {
  return choose(type, side, &G::m_fillColorsProj, &G::m_backgroundFillColorsProj, &G::m_fillColorsCut,
                &G::m_backgroundFillColorsCut);
}
auto GraphicOverrides::fillHiddens(GStyleType type, FgOrBkg side) -> Categories G::* {
  return choose(type, side, &G::m_fillHiddenProj, &G::m_backgroundFillHiddenProj, &G::m_fillHiddenCut,
                &G::m_backgroundFillHiddenCut);
}

// Calls f with the containers in turn and stops at the first true. An f that always gives false
// therefore sees all of them, which is how the loops below use it. The containers have different
// types, so f has to be generic.
template<class F> bool GraphicOverrides::anyStyleOrFilling(F const& f) {
  for (GStyleType const type : {GStyleType_Projection, GStyleType_Cut}) {
    if (f(gStyles(type))) return true;
    for (FgOrBkg const side : {FgOrBkg_Foreground, FgOrBkg_Background})
      if (f(fillPatterns(type, side)) || f(fillColors(type, side)) || f(fillHiddens(type, side))) return true;
  }
  return false;
}
// The settings that subcategories take from their parent. A new container of that sort belongs
// here, so that comparing and upgrading see it.
template<class F> bool GraphicOverrides::anyCategorySetting(F const& f) {
  return f(&G::m_halftones) || f(&G::m_surfacesTransparency) || f(&G::m_detailLevels);
}

// The category of an entry of a set or map
static ElementId keyOf(ElementId id) { return id; }
// With these two, the templates below can treat the entries of sets and maps alike.
template<class V> static ElementId keyOf(std::pair<ElementId const, V> const& entry) { return entry.first; }

// --- Look-ups and changes ---

// -1 for categories, also unknown ones
static ElementId getParentCategoryId(ElementId id, StyleSettings const& styles) {
  // Without a table every category looks like a top one, so the setters below then accept any id.
  CategoryTableInterface const* table = styles.getCategoryTable();
  Category const* category = table ? table->getCategory(id) : nullptr;
  return category ? category->getParentCategoryId() : ElementId();
}

// An own value comes first, as old models may have them for subcategories.
template<class V>
static V getOwnOrParentValue(crs::Map<ElementId, V> const& values, ElementId id, StyleSettings const& styles) {
  // Saves the look-up in the category table in the common case of nothing being overridden.
  if (values.empty()) return V();
  V const* value = values.get(id);
  if (!value) {
    ElementId const parentId = getParentCategoryId(id, styles);
    // Goes up one level only. With 40 for category 10 and nothing for its subcategory 11, both get
    // 40; with an own 20 for 11, that one gets 20.
    if (parentId.isValid()) value = values.get(parentId);
  }
  return value ? *value : V();
}

// Erasing instead of storing a neutral value keeps an entry's presence meaningful:
// categoryHasOverrides relies on it for styles and fillings.
template<class V> static void setOrErase(crs::Map<ElementId, V>& values, ElementId id, V const& value, bool set) {
  if (set) values[id] = value;
  else values.erase(id);
}
static void setOrErase(crs::Set<ElementId>& ids, ElementId id, bool set) {
  if (set) ids.insert(id);
  else ids.erase(id);
}

void GraphicOverrides::setGStyle(ElementId categoryId, GStyle const* style, GStyleType type) {
  // The style that changes nothing. Null is replaced by it, so passing null and passing an equal
  // style both erase the entry.
  static GStyle const empty(-1, gfx::noColor, ElementId(), ElementId(), false);
  if (!style) style = &empty;
  setOrErase(this->*gStyles(type), categoryId, *style, *style != empty);
}

ElementId GraphicOverrides::lookupFillPattern(ElementId categoryId, GStyleType type, FgOrBkg side) const {
  ElementId const* id = (this->*fillPatterns(type, side)).get(categoryId);
  return id ? *id : ElementId();
}
void GraphicOverrides::setFillPattern(ElementId categoryId, ElementId fillPatternId, GStyleType type, FgOrBkg side) {
  // Any negative id erases the entry. That a filling is hidden is kept in the sets of
  // setFillHidden, not as a special id here.
  setOrErase(this->*fillPatterns(type, side), categoryId, fillPatternId, fillPatternId.asInteger() >= 0);
}

COLORREF GraphicOverrides::lookupFillColor(ElementId categoryId, GStyleType type, FgOrBkg side) const {
  COLORREF const* color = (this->*fillColors(type, side)).get(categoryId);
  return color ? *color : gfx::noColor;
}
void GraphicOverrides::setFillColor(ElementId categoryId, COLORREF color, GStyleType type, FgOrBkg side) {
  setOrErase(this->*fillColors(type, side), categoryId, color, color != gfx::noColor);
}
void GraphicOverrides::setFillHidden(ElementId categoryId, bool on, GStyleType type, FgOrBkg side) {
  setOrErase(this->*fillHiddens(type, side), categoryId, on);
}

bool GraphicOverrides::isHalftone(ElementId categoryId, StyleSettings const& styles) const {
  if (m_halftones.empty()) return false;
  ElementId const parentId = getParentCategoryId(categoryId, styles);
  // A subcategory is judged by its parent alone, and an entry of its own is ignored, unlike with
  // transparency and detail level.
  return m_halftones.contains(parentId.isValid() ? parentId : categoryId);
}
void GraphicOverrides::setHalftone(ElementId categoryId, bool on, StyleSettings const& styles) {
  // Calls for subcategories are silently ignored, as in the other two setters that ask for the
  // parent.
  if (!getParentCategoryId(categoryId, styles).isValid()) setOrErase(m_halftones, categoryId, on);
}

int GraphicOverrides::getSurfacesTransparency(ElementId categoryId, StyleSettings const& styles) const {
  return getOwnOrParentValue(m_surfacesTransparency, categoryId, styles);
}
// 0 and less mean no override and erase the entry, so a look-up gives 0 again.
void GraphicOverrides::setSurfacesTransparency(ElementId categoryId, int transparency, StyleSettings const& styles) {
  if (!getParentCategoryId(categoryId, styles).isValid())
    setOrErase(m_surfacesTransparency, categoryId, transparency, transparency > 0);
}

ViewDetailLevel::Enum GraphicOverrides::lookupDetailLevel(ElementId categoryId, StyleSettings const& styles) const {
  return getOwnOrParentValue(m_detailLevels, categoryId, styles);
}
// Finds the category of the style first, then looks up as above. Without a valid style or a table
// the level is undefined.
ViewDetailLevel::Enum GraphicOverrides::lookupDetailLevel(StyleSettings const& styles, ElementId gStyleId) const {
  CategoryTableInterface const* table = styles.getCategoryTable();
  if (!gStyleId.isValid() || !table) return ViewDetailLevel::Undefined;
  return lookupDetailLevel(table->getCategoryIdOfGStyle(gStyleId, nullptr, nullptr), styles);
}
void GraphicOverrides::setDetailLevel(ElementId categoryId, ViewDetailLevel::Enum level, StyleSettings const& styles) {
  if (!getParentCategoryId(categoryId, styles).isValid())
    setOrErase(m_detailLevels, categoryId, level, level != ViewDetailLevel::Undefined);
}

// Styles and fillings count only if set for this very category; transparency and halftone also
// when they come from the parent. Detail levels are not considered.
bool GraphicOverrides::categoryHasOverrides(ElementId categoryId, StyleSettings const& styles) const {
  return anyStyleOrFilling([&](auto container) { return (this->*container).contains(categoryId); }) ||
         getSurfacesTransparency(categoryId, styles) > 0 || isHalftone(categoryId, styles);
}

// --- Comparing ---

bool GraphicOverrides::isMatching(GraphicOverrides const& other) const {
  return !anyContainer([&](auto container) { return (this->*container).size() != (other.*container).size(); }) &&
         m_bHostLayersOverridden == other.m_bHostLayersOverridden &&
         m_structuralLayerCleanupType == other.m_structuralLayerCleanupType;
}

// Walks both containers side by side like a merge, which needs them to iterate by ascending id.
// With ids 1 and 3 in a and 1 and 4 in b, the first step compares the two entries of 1, the second
// finds 3 only in a, the third 4 only in b.
template<class Container> static void addChangedKeys(Container const& a, Container const& b,
                                                     crs::Set<ElementId>& changed,
                                                     CategoryTableInterface const* table) {
  Arr<ElementId> subcategories;
  auto inA = a.begin();
  auto inB = b.begin();
  while (inA != a.end() || inB != b.end()) {
    // At least one of the two is true in each step, so the loop always advances. Both are true
    // only when the ids are equal.
    bool const isInA = inB == b.end() || (inA != a.end() && keyOf(*inA) <= keyOf(*inB));
    bool const isInB = inA == a.end() || (inB != b.end() && keyOf(*inB) <= keyOf(*inA));
    // For equal ids this compares whole entries: in a map the values decide, in a set there is
    // nothing left to differ.
    if (!isInA || !isInB || *inA != *inB) {
      ElementId const id = keyOf(isInA ? *inA : *inB);
      changed.insert(id);
      if (table) table->appendSubcategoryIds(id, false, &subcategories);
    }
    if (isInA) ++inA;
    if (isInB) ++inB;
  }
  for (ElementId const id : subcategories) changed.insert(id);
}

void GraphicOverrides::getChangedCategories(GraphicOverrides const& other, crs::Set<ElementId>& categoryIds,
                                            CategoryTableInterface const* table) const {
  // Adds to categoryIds and never clears it, so the result of several comparisons can be gathered
  // in one set. The inner function returns false to get to every container.
  auto const compareWith = [&](CategoryTableInterface const* subcategories) {
    return [&, subcategories](auto container) {
      addChangedKeys(this->*container, other.*container, categoryIds, subcategories);
      return false;
    };
  };
  // No table, since a changed style or filling doesn't reach the subcategories.
  anyStyleOrFilling(compareWith(nullptr));
  // Here a subcategory may look different although it has no entry itself, so those of each
  // changed category are reported too.
  anyCategorySetting(compareWith(table));
}

// --- Drawing ---

GStyleCutOrProjOverrider const* GraphicOverrides::getCategoryGStyleOverrider(ElementId categoryId,
                                                                             StyleSettings const& styles) const {
  using Slots = ThreadLocalGStyleOverriders;
  // The overriders are reused by every call on the same thread. The result is valid only until the
  // next call there, which refills it, and must not be handed to another thread or deleted.
  Slots& own = getThreadLocalGStyleOverriders();
  int const transparency = getSurfacesTransparency(categoryId, styles);

  auto const fillStack = [&](GStyleType type) {
    bool const isCut = type == GStyleType_Cut;
    auto& stack = own.get<GStyleStackOverrider>(isCut ? Slots::CutStack : Slots::ProjStack);
    // The stack still points to the overriders of the previous call.
    stack.clear();

    auto& category = own.get<GStyleCategoryOverrider>(isCut ? Slots::CutCategory : Slots::ProjCategory);
    category.setDefaultCategoryAndGStyle(categoryId, lookupGStyle(categoryId, type), this);
    // Pushed first and so asked last: the fillings and the transparency above it take precedence.
    stack.push(&category);

    for (FgOrBkg const side : {FgOrBkg_Foreground, FgOrBkg_Background}) {
      bool const isForeground = side == FgOrBkg_Foreground, isHidden = isFillHidden(categoryId, type, side);
      // Gives each combination its own slot: 0 and 1 for the cut's foreground and background, 2
      // and 3 for those of the projection. All of them can be in use at once, so sharing one would
      // overwrite an answer. It also means that a slot is always asked for with the same
      // isForeground.
      int const place = (isCut ? 0 : 2) + side;
      // Hiding wins over a pattern that is set as well: -2 is the answer for no filling.
      ElementId const pattern = isHidden ? ElementId(-2) : lookupFillPattern(categoryId, type, side);
      if (isHidden || pattern.asInteger() >= 0) {
        auto& overrider = own.get<GFillPatternOverrider>(Slots::FillPatterns + place, isForeground);
        overrider.setPatternId(pattern);
        stack.push(&overrider);
      }
      // A hidden filling needs no colour, so its overrider is left out.
      COLORREF const color = isHidden ? gfx::noColor : lookupFillColor(categoryId, type, side);
      if (color != gfx::noColor) {
        auto& overrider = own.get<GFillColorOverrider>(Slots::FillColors + place, isForeground);
        overrider.setColor(color);
        stack.push(&overrider);
      }
    }

    // Both stacks may point to this one slot, because the transparency doesn't depend on cut or
    // projection. At 0 nothing is pushed and the question stays open.
    if (transparency > 0) {
      auto& overrider = own.get<GSurfacesTransparencyOverrider>(Slots::Transparency);
      overrider.setDefaultTransparency(transparency);
      stack.push(&overrider);
    }
    return &stack;
  };

  // Holds both stacks, so the choice between cut and projection is left to the moment of drawing.
  auto& result = own.get<GStyleCutOrProjOverrider>(Slots::CutOrProj);
  result.setProjOverrider(fillStack(GStyleType_Projection));
  result.setCutOverrider(fillStack(GStyleType_Cut));
  return &result;
}

// --- Deleted elements ---

// What an entry names besides its category
template<class V> static void addNamedIds(V const&, crs::Set<ElementId>*) {}
// For these two kinds of entries the plain functions are preferred over the template, which takes
// the rest: hidden fillings, colours, halftones, levels and transparencies name nothing but their
// category.
static void addNamedIds(std::pair<ElementId const, ElementId> const& fillPattern, crs::Set<ElementId>* ids) {
  if (fillPattern.second.isValid()) ids->insert(fillPattern.second);
}
static void addNamedIds(std::pair<ElementId const, GStyle> const& style, crs::Set<ElementId>* ids) {
  for (ElementId const id : {style.second.getLinePatternId(), style.second.getMaterialId()})
    if (id.isValid()) ids->insert(id);
}

// Reports every element that an entry depends on. updateForDeletion looks at the same ids, so a
// new kind of reference has to be added in both places.
void GraphicOverrides::addDeletionParents(DeletionParentsArgs const*, crs::Set<ElementId>* ids) const {
  if (!ids) return;
  anyContainer([&](auto container) {
    for (auto const& entry : this->*container) {
      ids->insert(keyOf(entry));
      addNamedIds(entry, ids);
    }
    return false;
  });
}

template<class Container, class F> static void eraseIf(Container& container, F const& isGone) {
  for (auto entry = container.begin(); entry != container.end();) {
    // Erasing makes the iterator invalid, so the loop goes on from the one that erase returns.
    if (isGone(*entry)) entry = container.erase(entry);
    else ++entry;
  }
}

using IsDeleted = crs::Closure1<ElementId, bool>;
template<class V> static bool isGone(V const& entry, IsDeleted const& isDeleted) { return isDeleted(keyOf(entry)); }
// A filling without its pattern says nothing, so the loss of either element removes the whole
// entry. A style stays when it loses just its line pattern or material.
static bool isGone(std::pair<ElementId const, ElementId> const& fillPattern, IsDeleted const& isDeleted) {
  return isDeleted(fillPattern.first) || isDeleted(fillPattern.second);
}

// With checkOnly nothing is changed and true means that a deletion would affect something.
// Otherwise the entries are cleaned up and the result is always false.
bool GraphicOverrides::updateForDeletion(UpdateForDeletionArgs const*, IsDeleted const& isDeleted, bool checkOnly) {
  bool const hasGone = anyContainer([&](auto container) {
    auto const isEntryGone = [&](auto const& entry) { return isGone(entry, isDeleted); };
    if (checkOnly) return std::any_of((this->*container).begin(), (this->*container).end(), isEntryGone);
    eraseIf(this->*container, isEntryGone);
    return false;
  });
  // Can only happen with checkOnly, as the erasing branch returns false.
  if (hasGone) return true;

  // Comes after the erasing, so only styles of categories that remain are visited. Their other
  // values are kept and just the lost reference is reset.
  for (ByCategory<GStyle>* styles : {&m_gStylesProj, &m_gStylesCut}) {
    for (auto& [id, style] : *styles) {
      bool const losesPattern = isDeleted(style.getLinePatternId()), losesMaterial = isDeleted(style.getMaterialId());
      if (checkOnly && (losesPattern || losesMaterial)) return true;
      if (losesPattern) style.setLinePatternId(ElementId());
      if (losesMaterial) style.setMaterialId(ElementId());
    }
  }
  return false;
}

void GraphicOverrides::upgradeCleanupSubcategories(StyleSettings const& styles) {
  CategoryTableInterface const* table = styles.getCategoryTable();
  if (!table) return;  // nobody knows what is gone
  // Removes the entries of all categories that the table doesn't know, not only of subcategories.
  // Styles and fillings are left as they are.
  anyCategorySetting([&](auto container) {
    eraseIf(this->*container, [&](auto const& entry) { return !table->getCategory(keyOf(entry)); });
    return false;
  });
}
