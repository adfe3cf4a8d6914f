/*
 * Builds the tables in which the library looks up categories, line styles, materials, line
 * patterns and pen widths. makeStyles fills one table from each of its two lists, adds two tables
 * with fixed contents, and passes the four to StyleSettings. A category and its line style come
 * from the same row and are tied together by arithmetic on their ids, through styleOf and
 * categoryOf. Lookups by id return pointers to what the tables hold, or null for an id without an
 * entry.
 */
#include "Styles.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/LinePattern.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "GraphUtil/Styles/GStyle.h"
#include <array>
#include <cmath>
#include <map>

namespace {

class Categories : public CategoryTableInterface {
public:
  explicit Categories(std::vector<CategoryStyle> const& rows) {
    // The first row of a category wins, since emplace leaves an existing entry as it is in both
    // maps. Category 5 has its style under 2000005.
    for (auto const& [category, name, pen, color, linePattern] : rows) {
      m_categories.emplace(category, Category(name, CategoryType::Model, 0));
      m_styles.emplace(styleOf(category),
                       GStyle(pen, color, linePattern, /*materialId=*/ElementId(), /*isScreenSized=*/false));
    }
  }
  Category const* getCategory(ElementId id) const override { return find(m_categories, id); }
  GStyle const* getDefaultGStyle() const override { return &m_defaultStyle; }
  // Goes back from a style to its category. An id that isn't in m_styles gives a default ElementId
  // and leaves both outputs untouched. The keys were made by styleOf, so categoryOf is exact here:
  // 2000005 gives 5. Callers may pass null for what they don't need.
  ElementId getCategoryIdOfGStyle(ElementId id, int* type, GStyle const** style) const override {
    GStyle const* const found = find(m_styles, id);
    if (!found) return ElementId();
    if (type) *type = GStyleType_Projection;
    if (style) *style = found;
    return categoryOf(id);
  }
  // Computed without a look at the maps: a category without a row gets an id as well, but
  // getCategoryIdOfGStyle won't find that one.
  ElementId getGStyleIdOfCategory(ElementId category, int) const override { return styleOf(category); }
  void collectGStyleIdsOfCategory(ElementId category, crs::Set<ElementId>* ids) const override {
    ids->insert(styleOf(category));
  }
  void appendSubcategoryIds(ElementId, bool, Arr<ElementId>*) const override {}
  void fillCategoryByNameCache(CategoryByNameCache* cache, bool, bool, bool) const override {
    for (auto const& [id, category] : m_categories) cache->addCategory(category.getName(), ElementId(), id);
  }

private:
  // Entries of a std::map stay where they are, and the maps are filled only by the constructor, so
  // the returned pointers hold as long as the table does.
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
  explicit Materials(std::vector<MaterialStyle> const& rows) {
    for (auto const& [id, name, color, transparency] : rows) {
      m_ids.insert(id);
      // A later row with the same id replaces the material, while in Categories the first row
      // stays.
      m_materials[id] =
          Owner(new Material(name, color, transparency, /*glow=*/false, /*smoothness=*/0.5f, /*shininess=*/64));
    }
    // Without rows m_default keeps its initial value, and getDefaultMaterial returns null because
    // the map is empty.
    if (rows.size()) m_default = rows.begin()->id;
  }
  Material const* getMaterial(ElementId id) const override {
    auto const found = m_materials.find(id);
    return found == m_materials.end() ? nullptr : found->second.get();
  }
  Material const* getDefaultMaterial() const override { return getMaterial(m_default); }
  Err getMaterialName(ElementId id, AString* name) const override {
    Material const* const material = getMaterial(id);
    if (!material) return ErrFailed;
    *name = material->getName();
    return ErrNone;
  }
  crs::Set<ElementId> const* getMaterialIds() const override { return &m_ids; }

private:
  std::map<ElementId, Owner<Material>> m_materials;
  crs::Set<ElementId> m_ids;
  ElementId m_default;
};

class LinePatterns : public LinePatternTableInterface {
public:
  LinePatterns() {
    // One run of this pattern takes 0.5 + 0.1 + 0 + 0.1 = 0.7 inches.
    add(dashDotLines, "Dash dot",
        {{LineSegType::Dash, 0.5}, {LineSegType::Space, 0.1}, {LineSegType::Dot, 0}, {LineSegType::Space, 0.1}});
    add(dashedLines, "Dashed", {{LineSegType::Dash, 0.15}, {LineSegType::Space, 0.1}});
  }
  // solidLines has no entry, so it gives null as unknown ids do.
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
    // Lengths are stored in feet: a dash of 0.15 inches becomes 0.0125. Segments are appended, so
    // a second call with the same id would lengthen the pattern and not replace it.
    for (auto const& [type, inches] : segments) pattern.getSegsForWrite().append(LineSeg(type, inches / 12));
  }
  std::map<ElementId, LinePattern> m_patterns;
};

class PenWidths : public PenWidthTableGetterInterface {
public:
  PenWidths() {
    std::array const invertedScales{48, 96, 192, 384};
    for (int const invertedScale : invertedScales) m_table.addScale(1.0 / invertedScale);
    for (int pen = 1; pen <= PenInfoForScale::numPens; ++pen) {
      double const width = pen / 1152.0;  // in feet: pen 1 is a pixel wide, in plans at 1:48
      m_table.setDraftPen(pen, width);
      m_table.setPerspectiveModelPen(pen, width);
      // Model pens get thinner at smaller scales, but only with the square root, so that they stay
      // distinct. At 1:192 the factor is sqrt(48 / 192) = 0.5: pen 4 is as wide there as pen 2 at
      // 1:48. The scale is computed just as for addScale, so both calls pass the same double.
      for (int const invertedScale : invertedScales)
        m_table.setModelPen(pen, 1.0 / invertedScale, width * std::sqrt(48.0 / invertedScale));
    }
  }
  PenWidthTable const* getPenWidthTable() const override { return &m_table; }
  PenWidthTable* getPenWidthTableForWrite() override { return &m_table; }

private:
  PenWidthTable m_table;
};

}

StyleSettings makeStyles(std::vector<CategoryStyle> const& categories, std::vector<MaterialStyle> const& materials) {
  return StyleSettings(new Categories(categories), new Materials(materials), new PenWidths, new LinePatterns,
                       /*fonts=*/nullptr, /*fillPatterns=*/nullptr, /*tilePatterns=*/nullptr,
                       /*appearanceAssets=*/nullptr, /*structuralPropertySets=*/nullptr);
}
