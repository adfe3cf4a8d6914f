#include "examples/house/model/PlanStyles.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/LinePattern.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "GraphUtil/Styles/GStyle.h"
#include <cmath>
#include <map>

static constexpr ElementId dashDotId{1}, dashedId{2}, solidId;

static struct {
  ElementId category;
  char const* name;
  int pen;
  COLORREF color;  // 0xBBGGRR
  ElementId linePattern;
} constexpr categories[] = {
    {OST_Walls, "Walls", 6, 0x202020, solidId},
    {OST_Windows, "Windows", 2, 0x202020, solidId},
    {OST_Doors, "Doors", 2, 0x202020, solidId},
    {OST_Stairs, "Stairs", 2, 0x404040, solidId},
    {OST_Furniture, "Furniture", 1, 0x907060, solidId},
    {OST_PlumbingFixtures, "Plumbing fixtures", 1, 0xA06030, solidId},
    {OST_Planting, "Planting", 1, 0x60A060, solidId},
    {OST_Parking, "Parking", 1, 0x808080, solidId},
    {OST_Site, "Site", 1, 0x909090, dashedId},
    {OST_Topography, "Terrain", 1, 0xB0B0B0, solidId},
    {OST_Grids, "Grids", 1, 0x3030C0, dashDotId},
    {OST_GridHeads, "Grid heads", 1, 0x3030C0, solidId},
    {OST_Ceilings, "Ceilings", 1, 0x0000FF, solidId},
    {OST_WallsProjectionOutlines, "Walls in the distance", 1, 0x303030, solidId},
};

class Categories : public CategoryTableInterface {
public:
  Categories() {
    for (auto const& [category, name, pen, color, linePattern] : categories) {
      m_categories.emplace(category, Category(name, CategoryType::Model, 0));
      m_styles.emplace(styleOf(category),
                       GStyle(pen, color, linePattern, /*materialId=*/ElementId(), /*isScreenSized=*/false));
    }
  }
  Category const* getCategory(ElementId id) const override { return find(m_categories, id); }
  GStyle const* getDefaultGStyle() const override { return &m_defaultStyle; }
  ElementId getCategoryIdOfGStyle(ElementId id, int* type, GStyle const** style) const override {
    GStyle const* const found = find(m_styles, id);
    if (!found) return ElementId();
    if (type) *type = GStyleType_Projection;
    if (style) *style = found;
    return ElementId(id.asInteger() - 2000000);
  }
  ElementId getGStyleIdOfCategory(ElementId category, int) const override { return styleOf(category); }
  void collectGStyleIdsOfCategory(ElementId category, crs::Set<ElementId>* ids) const override {
    ids->insert(styleOf(category));
  }
  void appendSubcategoryIds(ElementId, bool, Arr<ElementId>*) const override {}
  void fillCategoryByNameCache(CategoryByNameCache* cache, bool, bool, bool) const override {
    for (auto const& [id, category] : m_categories) cache->addCategory(category.getName(), ElementId(), id);
  }

private:
  template<class T> static T const* find(std::map<ElementId, T> const& values, ElementId id) {
    auto const found = values.find(id);
    return found == values.end() ? nullptr : &found->second;
  }
  std::map<ElementId, Category> m_categories;
  std::map<ElementId, GStyle> m_styles;
  GStyle m_defaultStyle;
};

class Materials : public MaterialTableInterface {
public:
  Materials() {
    add(Plaster, "Plaster", 0xD8ECF4);
    add(Tiles, "Tiles", 0x4060B0);
    add(Timber, "Timber", 0x6090B8);
    add(Stone, "Stone", 0xC0C8C8);
    add(Glass, "Glass", 0xE0C8A0, 0.6f);
    add(Lawn, "Lawn", 0x80B890);
  }
  Material const* getMaterial(ElementId id) const override {
    auto const found = m_materials.find(id);
    return found == m_materials.end() ? nullptr : found->second.get();
  }
  Material const* getDefaultMaterial() const override { return getMaterial(ElementId(Plaster)); }
  Err getMaterialName(ElementId id, AString* name) const override {
    Material const* const material = getMaterial(id);
    if (!material) return ErrFailed;
    *name = material->getName();
    return ErrNone;
  }
  crs::Set<ElementId> const* getMaterialIds() const override { return &m_ids; }

private:
  void add(HouseMaterial id, char const* name, COLORREF color, float transparency = 0) {
    m_ids.insert(ElementId(id));
    m_materials[ElementId(id)] =
        Owner(new Material(name, color, transparency, /*glow=*/false, /*smoothness=*/0.5f, /*shininess=*/64));
  }
  std::map<ElementId, Owner<Material>> m_materials;
  crs::Set<ElementId> m_ids;
};

class LinePatterns : public LinePatternTableInterface {
public:
  LinePatterns() {
    add(dashDotId, "Dash dot",
        {{LineSegType::Dash, 0.5}, {LineSegType::Space, 0.1}, {LineSegType::Dot, 0}, {LineSegType::Space, 0.1}});
    add(dashedId, "Dashed", {{LineSegType::Dash, 0.15}, {LineSegType::Space, 0.1}});
  }
  LinePattern const* getLinePattern(ElementId id) const override {
    auto const found = m_patterns.find(id);
    return found == m_patterns.end() ? nullptr : &found->second;
  }
  void getAllLinePatternIds(Arr<ElementId>& ids) const override {
    for (auto const& [id, pattern] : m_patterns) ids.append(id);
  }

private:
  // on the sheet
  struct Segment {
    LineSegType::Enum type;
    double inches;
  };
  void add(ElementId id, char const* name, std::initializer_list<Segment> segments) {
    LinePattern& pattern = m_patterns[id];
    pattern.setName(name);
    for (auto const& [type, inches] : segments) pattern.getSegsForWrite().append(LineSeg(type, inches / 12));
  }
  std::map<ElementId, LinePattern> m_patterns;
};

class PenWidths : public PenWidthTableGetterInterface {
public:
  PenWidths() {
    for (int invertedScale : {48, 96, 192, 384}) {
      double const scale = 1.0 / invertedScale;
      m_table.addScale(scale);
      // in feet: pen 1 is a pixel wide at 1:48
      for (int pen = 1; pen <= PenInfoForScale::numPens; ++pen)
        m_table.setModelPen(pen, scale, pen / 1152.0 * std::sqrt(48.0 / invertedScale));
    }
  }
  PenWidthTable const* getPenWidthTable() const override { return &m_table; }
  PenWidthTable* getPenWidthTableForWrite() override { return &m_table; }

private:
  PenWidthTable m_table;
};

StyleSettings makePlanStyles() {
  return StyleSettings(new Categories, new Materials, new PenWidths, new LinePatterns, /*fonts=*/nullptr,
                       /*fillPatterns=*/nullptr, /*tilePatterns=*/nullptr, /*appearanceAssets=*/nullptr,
                       /*structuralPropertySets=*/nullptr);
}
