#pragma once
#include "GraphUtil/Styles/GStyle.h"
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/Owner.h"

class CategoryTableInterface;
class GStyleCutOrProjOverrider;
class StyleSettings;

// What a view draws differently, by category and subcategory. Styles and fillings hold for exactly the id that they
// were set for; halftone, transparency and detail level are set for categories and hold for their subcategories too.
class GraphicOverrides {
public:
  DECLARE_VALUE_CLASS(GraphicOverrides);
  CLASS_ALLOCATION;
  void assign(GraphicOverrides const& other) { *this = other; }
  Owner<GraphicOverrides> clone() const { return Owner(new GraphicOverrides(*this)); }
  bool isEqual(GraphicOverrides const& other) const { return *this == other; }
  bool isMatching(GraphicOverrides const& other) const;  // as many overrides of each kind: a quick test before isEqual
  bool operator==(GraphicOverrides const&) const = default;

  StructuralLayerCleanupType::Enum getStructuralLayerCleanupType() const { return m_structuralLayerCleanupType; }
  void setStructuralLayerCleanupType(StructuralLayerCleanupType::Enum type) { m_structuralLayerCleanupType = type; }
  bool hostLayersOverridden() const { return m_bHostLayersOverridden; }
  void setHostLayersOverridden(bool on) { m_bHostLayersOverridden = on; }

  // Without an override: null, -1, gfx::noColor, false, 0, Undefined. Setting that value takes the override away.
  // The style is good until the next change.
  GStyle const* lookupGStyle(ElementId categoryId, GStyleType type) const {
    return (this->*gStyles(type)).get(categoryId);
  }
  void setGStyle(ElementId categoryId, GStyle const* style, GStyleType type);
  ElementId lookupFillPattern(ElementId categoryId, GStyleType type, FgOrBkg side) const;
  void setFillPattern(ElementId categoryId, ElementId fillPatternId, GStyleType type, FgOrBkg side);
  COLORREF lookupFillColor(ElementId categoryId, GStyleType type, FgOrBkg side) const;
  void setFillColor(ElementId categoryId, COLORREF color, GStyleType type, FgOrBkg side);
  bool isFillHidden(ElementId categoryId, GStyleType type, FgOrBkg side) const {
    return (this->*fillHiddens(type, side)).contains(categoryId);
  }
  void setFillHidden(ElementId categoryId, bool on, GStyleType type, FgOrBkg side);

  // These setters do nothing for subcategories.
  bool isHalftone(ElementId categoryId, StyleSettings const& styles) const;
  void setHalftone(ElementId categoryId, bool on, StyleSettings const& styles);
  int getSurfacesTransparency(ElementId categoryId, StyleSettings const& styles) const;  // in percent
  void setSurfacesTransparency(ElementId categoryId, int transparency, StyleSettings const& styles);
  ViewDetailLevel::Enum lookupDetailLevel(ElementId categoryId, StyleSettings const& styles) const;
  // The level of the style's category
  ViewDetailLevel::Enum lookupDetailLevel(StyleSettings const& styles, ElementId gStyleId) const;
  void setDetailLevel(ElementId categoryId, ViewDetailLevel::Enum level, StyleSettings const& styles);

  bool categoryHasOverrides(ElementId categoryId, StyleSettings const& styles) const;  // detail levels don't count
  // Adds the ids that look different with the other overrides. With a table also subcategories that follow their
  // category.
  void getChangedCategories(GraphicOverrides const& other, crs::Set<ElementId>& categoryIds,
                            CategoryTableInterface const* table) const;

  // For drawing graphics of one category. Belongs to the thread, which gets the same object, newly filled, from its
  // next call. Until then these overrides must stay as they are.
  GStyleCutOrProjOverrider const* getCategoryGStyleOverrider(ElementId categoryId, StyleSettings const& styles) const;

  // Elements that are named here: categories, fill patterns, and line patterns and materials of styles
  void addDeletionParents(DeletionParentsArgs const* args, crs::Set<ElementId>* ids) const;
  // Forgets deleted elements. checkOnly: changes nothing, and answers whether there is anything to forget; otherwise
  // the answer is false.
  bool updateForDeletion(UpdateForDeletionArgs const* args, crs::Closure1<ElementId, bool> const& isDeleted,
                         bool checkOnly);
  // Old models may hold halftones, transparencies and detail levels of categories that are gone.
  void upgradeCleanupSubcategories(StyleSettings const& styles);

private:
  template<class V> using ByCategory = crs::Map<ElementId, V>;
  using Categories = crs::Set<ElementId>;

  static ByCategory<GStyle> GraphicOverrides::*gStyles(GStyleType type);
  static ByCategory<ElementId> GraphicOverrides::*fillPatterns(GStyleType type, FgOrBkg side);
  static ByCategory<COLORREF> GraphicOverrides::*fillColors(GStyleType type, FgOrBkg side);
  static Categories GraphicOverrides::*fillHiddens(GStyleType type, FgOrBkg side);
  // Call f(&GraphicOverrides::m_...) for each container until it answers true, and answer whether it did.
  template<class F> static bool anyStyleOrFilling(F const& f);
  template<class F> static bool anyCategorySetting(F const& f);  // those that subcategories follow
  template<class F> static bool anyContainer(F const& f) { return anyStyleOrFilling(f) || anyCategorySetting(f); }

  StructuralLayerCleanupType::Enum m_structuralLayerCleanupType{};
  bool m_bHostLayersOverridden = false;
  ByCategory<GStyle> m_gStylesProj, m_gStylesCut;
  ByCategory<ElementId> m_fillPatternsProj, m_fillPatternsCut;
  ByCategory<COLORREF> m_fillColorsProj, m_fillColorsCut;
  Categories m_fillHiddenProj, m_fillHiddenCut;
  ByCategory<ElementId> m_backgroundFillPatternsProj, m_backgroundFillPatternsCut;
  ByCategory<COLORREF> m_backgroundFillColorsProj, m_backgroundFillColorsCut;
  Categories m_backgroundFillHiddenProj, m_backgroundFillHiddenCut;
  Categories m_halftones;
  ByCategory<int> m_surfacesTransparency;
  ByCategory<ViewDetailLevel::Enum> m_detailLevels;
};
