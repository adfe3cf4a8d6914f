/*
 * Checks that style objects written by older class versions still read back properly, and that
 * damaged data can be used without harm. The helper read() stores a current object, lowers the
 * version of its last stored part, lets a callback drop or set members so that the part looks like
 * an old one, and reads it again. The tests compare the result with an object built by the current
 * setters. An unchanged round trip at the current version usually comes first, so that a later
 * difference must stem from the old form.
 */
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/Styles/GPointCloudOverrider.h"
#include "GraphUtil/Styles/GStyleCategoryOverrider.h"
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"

class OldStyles : public HostTest {
protected:
  // The object as it comes back from a file in which its class had that version, with other members.
  template<class T, class F> static T read(T const& object, int version, F const& change) {
    gfx::StoredData data = gfx::storeObject(object);
    gfx::StoredPart& part = data.objects.at(0).back();
    // A test may only go back to an earlier version or stay at the current one; a higher number
    // would stand for a file from the future.
    EXPECT_LE(version, part.version);
    part.version = version;
    change(part);
    Owner<T> result;
    EXPECT_EQ(gfx::readObject(data, &result), ErrNone);
    // Without a result a default T is returned, so callers can still compare while the expectation
    // above reports the error. T must therefore be copyable and have a default constructor.
    return result ? *result : T();
  }

  // Old files lack the member: the others are read, and it has its default.
  template<class T>
  static void expectDefault(T const& object, int currentVersion, char const* missing, T const& expected) {
    // One test runs this for many classes, so failures carry the class name.
    SCOPED_TRACE(T::s_GetARunTimeClass()->getName());
    // The version is spelled out by the caller: raising it in a class fails here until its old
    // form is looked at too.
    EXPECT_EQ(T::s_GetARunTimeClass()->getVersion(), currentVersion);
    EXPECT_EQ(T::getBaseClass(), nullptr);
    // The unchanged object must survive first, or a member that is never stored would pass for one
    // that fell back to its default.
    EXPECT_TRUE(gfx::sameMembers(read(object, currentVersion, [](gfx::StoredPart&) {}), object));
    // If both were equal, the next check would prove nothing. Pen number 7 against the default
    // shows whether the member was really missing.
    EXPECT_FALSE(gfx::sameMembers(object, expected));
    // remove() has to find the member, so a misspelled or renamed one fails instead of leaving the
    // new value in place.
    EXPECT_TRUE(gfx::sameMembers(
        read(object, currentVersion - 1, [&](gfx::StoredPart& part) { EXPECT_TRUE(part.remove(missing)); }), expected));
  }

  // For classes that store no members. Only a successful read matters, which read() checks itself,
  // so its result is dropped.
  template<class T> static void expectEmpty() {
    EXPECT_EQ(T::s_GetARunTimeClass()->getVersion(), 0);
    EXPECT_EQ(gfx::storeObject(T()).objects.at(0).back().members.size(), 0u);
    read(T(), 0, [](gfx::StoredPart&) {});
  }
};

TEST_F(OldStyles, Overriders) {
  GLinePatternOverrider line;
  line.setDefaultLinePatternId(ElementId(7));
  GMaterialOverrider material;
  material.setDefaultMaterialId(ElementId(7));
  // The two differ only in the foreground flag. With that flag missing, the background overrider
  // must come back equal to front, still with pattern 7.
  GFillPatternOverrider back(false), front(true);
  back.setPatternId(ElementId(7));
  front.setPatternId(ElementId(7));
  expectDefault(GPenNumberOverrider(7), 1, "m_penNumber", GPenNumberOverrider());
  expectDefault(GStyleColorOverrider(7), 1, "m_color", GStyleColorOverrider());
  expectDefault(line, 1, "m_linePatternId", GLinePatternOverrider());
  expectDefault(material, 1, "m_materialId", GMaterialOverrider());
  expectDefault(back, 3, "m_isForeground", front);
  expectDefault(GFillColorOverrider(7, false), 3, "m_isForeground", GFillColorOverrider(7, true));
  expectDefault(GSurfacesTransparencyOverrider(7), 1, "m_transparency", GSurfacesTransparencyOverrider());
  expectDefault(GGhostSurfacesOverrider(true), 1, "m_ghostSurfaces", GGhostSurfacesOverrider());
  expectDefault(GShowLinesOnlyOverrider(true), 1, "m_showLinesOnly", GShowLinesOnlyOverrider());

  GPointCloudOverrider scan, colorless;
  scan.setPointCloudScanOverride("tower", GPointCloudDisplayType(3), 4, 5);
  colorless.setPointCloudScanOverride("tower", GPointCloudDisplayType(3), 4, 0);
  crs::Map<AString, GPointCloudStyle> scans, regions;
  // Version 2 has no second colors: the scan stored as 3, 4, 5 comes back as 3, 4, 0.
  read(scan, 2, [](gfx::StoredPart& part) { part.remove("m_color2Map"); }).getPointCloudOverrides(scans, regions);
  EXPECT_EQ(scans["tower"], (GPointCloudStyle{GPointCloudDisplayType(3), 4, 0}));

  scan.setPointCloudScanOverride("roof", GPointCloudDisplayType(6), 7, 8);
  EXPECT_TRUE(gfx::sameMembers(read(scan, 3, [](gfx::StoredPart&) {}), scan));
  // The counter is set to 0, as if no name had been added, and to the largest int, which can't be
  // raised without overflow.
  for (int nextTag : {0, INT_MAX}) {  // damaged: a new name mustn't change the others
    GPointCloudOverrider damaged = read(scan, 3, [&](gfx::StoredPart& part) { part.set("m_maxTag", nextTag); });
    damaged.setPointCloudScanOverride("stairs", GPointCloudDisplayType(9), 9, 9);
    // Entries of the earlier read or the previous round would otherwise satisfy the checks below.
    scans.clear();
    damaged.getPointCloudOverrides(scans, regions);
    EXPECT_EQ(scans["tower"], (GPointCloudStyle{GPointCloudDisplayType(3), 4, 5}));
    EXPECT_EQ(scans["roof"], (GPointCloudStyle{GPointCloudDisplayType(6), 7, 8}));
  }

  expectEmpty<GStyleStackOverrider>();
  expectEmpty<GStyleCategoryOverrider>();
  expectEmpty<GStyleCutOrProjOverrider>();
}

TEST_F(OldStyles, StylesWithTableNumbers) {
  GStyle const style(3, 0x44, ElementId(5), ElementId(6), true);
  EXPECT_EQ(read(style, 4, [](gfx::StoredPart&) {}), style);
  // Version 3 held plain numbers under other names. Color 0x44 becomes 15, line pattern 5 becomes
  // 16 and material 6 becomes 17, while pen 3 and the flag stay. As the three numbers differ, a
  // mix-up between them would show.
  GStyle const old = read(style, 3, [](gfx::StoredPart& part) {
    for (char const* name : {"m_color", "m_linePatternId", "m_materialElemId"}) EXPECT_TRUE(part.remove(name));
    part.set("m_penColor", 15);
    part.set("m_lineStyleId", 16);
    part.set("m_materialId", 17);
  });
  EXPECT_EQ(old, GStyle(3, 15, ElementId(16), ElementId(17), true));
}

TEST_F(OldStyles, GhostSurfacesAndTransparentCategories) {
  StyleSettings const styles = makeStyleSettings(new CategoryTable);
  GraphicOverrides overrides;
  GStyle const style(3, 0x44, ElementId(5), ElementId(6), true);
  overrides.setGStyle(ElementId(1), &style, GStyleType_Cut);
  overrides.setFillColor(ElementId(1), 0x55, GStyleType_Projection, FgOrBkg_Background);
  overrides.setDetailLevel(ElementId(1), ViewDetailLevel::Medium, styles);
  overrides.setSurfacesTransparency(ElementId(1), 80, styles);
  EXPECT_EQ(read(overrides, 8, [](gfx::StoredPart&) {}), overrides);

  // Expected transparency of a category that is only in the ghost set, only in the transparent
  // set, or in both.
  struct Case {
    int version, ghost, transparent, both;
  };
  // In version 4 ghosts give 30 and transparents 100, and 100 wins for a category in both. Version
  // 5 no longer heeds ghosts, and version 6 neither set.
  for (Case const& c : {Case{4, 30, 100, 100}, Case{5, 0, 100, 100}, Case{6, 0, 0, 0}}) {
    GraphicOverrides const old = read(overrides, c.version, [](gfx::StoredPart& part) {
      crs::Set<ElementId> ghosts, transparents;
      // Category 2 is only a ghost, 3 only transparent, 4 both.
      for (int id : {2, 4}) ghosts.insert(ElementId(id));
      for (int id : {3, 4}) transparents.insert(ElementId(id));
      part.set("m_ghostSurfaces", ghosts);
      part.set("m_transparents", transparents);
    });
    // Starting from a copy also demands that what category 1 was given, such as its transparency
    // of 80, survives the old form.
    GraphicOverrides expected = overrides;
    expected.setSurfacesTransparency(ElementId(2), c.ghost, styles);
    expected.setSurfacesTransparency(ElementId(3), c.transparent, styles);
    expected.setSurfacesTransparency(ElementId(4), c.both, styles);
    EXPECT_EQ(old, expected) << c.version;
  }
}

TEST_F(OldStyles, ThatAreDamagedDoNoHarm) {
  StyleSettings const styles = makeStyleSettings(new CategoryTable);
  GraphicOverrides overrides;
  GStyle const style(3, 0x44, ElementId(5), ElementId(6), true);
  overrides.setGStyle(ElementId(1), &style, GStyleType_Cut);
  overrides.setFillColor(ElementId(1), 0x55, GStyleType_Projection, FgOrBkg_Background);
  EXPECT_GT(useDamaged(overrides,
                       [&](GraphicOverrides const& read) {
                         // The results are dropped, since damaged values have no right answer; the
                         // calls only have to return.
                         crs::Set<ElementId> changed;
                         read.getChangedCategories(overrides, changed, styles.getCategoryTable());
                         read.getCategoryGStyleOverrider(ElementId(1), styles);
                       }),
            0);

  PenWidthTable pens;
  // The divisor must be a double: 1 / 96 in integers would be 0.
  pens.addScale(1 / 96.0);
  EXPECT_GT(useDamaged(pens,
                       [&](PenWidthTable const& read) {
                         read.isEqual(&pens);
                         // Asks for pens from 0 to 17 at 1/48, a scale the table was not given.
                         for (int pen = 0; pen <= 17; ++pen) read.getLineWidth(ObjType_Model, pen, 1 / 48.0, false);
                       }),
            0);
}
