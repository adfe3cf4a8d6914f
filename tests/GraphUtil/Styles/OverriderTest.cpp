/*
 * Checks what style overriders answer when asked for pens, colors, patterns, materials and
 * transparency. The helper answers() puts the same questions to an overrider in a fixed order and
 * joins the replies into one text, so an expected string also proves that nothing else was
 * answered. After the simple overriders come those that pass questions on to others: by stack
 * order, by category, by cut or projection, and by exclusion. Point cloud styles are collected
 * into maps by name instead and have their own test.
 */
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/Styles/ExcludingOverrider.h"
#include "GraphUtil/Styles/GNodeLinePatternOverrider.h"
#include "GraphUtil/Styles/GPointCloudOverrider.h"
#include "GraphUtil/Styles/GStyleCategoryOverrider.h"
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleInfo.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "tests/support/HostTest.h"
#include <sstream>

class StyleOverriders : public HostTest {};

// These overloads bring the three answer types to int, so that one generic lambda can compare and
// print them.
static int number(int value) { return value; }
static int number(COLORREF value) { return int(value); }
static int number(ElementId value) { return value.asInteger(); }

// What an overrider answers to all questions: "pen 3, color 255, ". A value that it writes without answering stands in
// brackets.
static std::string answers(GStyleOverrider const& overrider, GStyleInfo const* info = nullptr,
                           GNode const* node = nullptr, GStyleType type = GStyleType_Projection) {
  std::ostringstream text;
  // The type of the starting value sets T, and with it the type of the out pointer and the
  // number() overload.
  auto const ask = [&]<class T>(char const* name, T const& before, auto const& question) {
    // The start value 999 is used by no overrider here, so a write shows even when the question is
    // answered with false.
    T value = before;
    bool const answered = question(&value);
    // A caller may pass null to learn only whether there is an answer; the reply must be the same
    // as with a place to write to.
    EXPECT_EQ(question(static_cast<T*>(nullptr)), answered) << name;
    if (answered) text << name << " " << number(value) << ", ";
    else if (value != before) text << "(" << name << " " << number(value) << "), ";
  };
  ask("pen", 999, [&](int* out) { return overrider.getPenNumber(node, info, out); });
  ask("color", COLORREF(999), [&](COLORREF* out) { return overrider.getPenColor(node, info, out); });
  ask("line", ElementId(999), [&](ElementId* out) { return overrider.getLinePatternId(node, info, out); });
  ask("material", ElementId(999), [&](ElementId* out) { return overrider.getMaterialId(node, info, out); });
  // Fill questions carry the type themselves and get neither node nor info. The type in info
  // therefore has no effect on them, and a test for cuts has to pass the type twice.
  ask("front", ElementId(999),
      [&](ElementId* out) { return overrider.getFillPatternId(type, FgOrBkg_Foreground, out); });
  ask("back", ElementId(999),
      [&](ElementId* out) { return overrider.getFillPatternId(type, FgOrBkg_Background, out); });
  ask("front color", COLORREF(999),
      [&](COLORREF* out) { return overrider.getFillPenColor(type, FgOrBkg_Foreground, out); });
  ask("back color", COLORREF(999),
      [&](COLORREF* out) { return overrider.getFillPenColor(type, FgOrBkg_Background, out); });
  // Transparency is asked without node, info or type, so an overrider that chooses by one of these
  // has to manage without it.
  ask("transparency", 999, [&](int* out) { return overrider.getSurfacesTransparency(out); });
  if (overrider.getEnforceTransparency()) text << "enforced, ";
  return text.str();
}

// Works on its own copy and returns it, so an overrider can be set up inside a single expression.
template<class T, class F> static T with(T overrider, F const& change) {
  change(overrider);
  return overrider;
}

TEST_F(StyleOverriders, AnswerWithTheirValues) {
  // A default pen overrider does answer, with -1, while the default color and material overriders
  // below stay silent.
  EXPECT_EQ(answers(GPenNumberOverrider()), "pen -1, ");
  EXPECT_EQ(answers(GPenNumberOverrider(3)), "pen 3, ");
  EXPECT_EQ(answers(GStyleColorOverrider()), "");
  // 0x1000001 is 16777217, one bit above the 24 bits of a plain RGB color; it must come through
  // uncut.
  EXPECT_EQ(answers(GStyleColorOverrider(0x1000001)), "color 16777217, ");
  EXPECT_EQ(answers(GLinePatternOverrider()), "line -1, ");
  EXPECT_EQ(answers(GMaterialOverrider()), "");
  EXPECT_EQ(answers(with(GMaterialOverrider(), [](auto& o) { o.setDefaultMaterialId(ElementId(7)); })), "material 7, ");
  // The default pattern -1 is written but not claimed as an answer, hence the brackets. Pattern -2
  // in the next check is a real answer.
  EXPECT_EQ(answers(GFillPatternOverrider()), "(front -1), ");
  EXPECT_EQ(answers(with(GFillPatternOverrider(false), [](auto& o) { o.setPatternId(ElementId(-2)); })), "back -2, ");
  EXPECT_EQ(answers(GFillColorOverrider()), "");
  // Color 0 counts as a color, not as a missing one.
  EXPECT_EQ(answers(GFillColorOverrider(0, false)), "back color 0, ");
  EXPECT_EQ(answers(GSurfacesTransparencyOverrider(40)), "transparency 40, ");
  // These two are switched on, yet what they do isn't covered by any question in answers(), so the
  // text stays empty.
  EXPECT_EQ(answers(GGhostSurfacesOverrider(true)), "");
  EXPECT_EQ(answers(GShowLinesOnlyOverrider(true)), "");
  EXPECT_EQ(answers(ColorFillGStyleOverrider()), "front -1, front color 0, transparency 0, ");
  EXPECT_EQ(answers(with(GMultiStyleOverrider(),
                         [](auto& o) {
                           // A pen of -5 is no answer, whereas pen 0 below is one.
                           o.setPenNumber(-5);
                           o.setEnforceTransparency(true);
                         })),
            "enforced, ");
  EXPECT_EQ(answers(with(GMultiStyleOverrider(),
                         [](auto& o) {
                           o.setPenNumber(0);
                           // One color serves two questions: 8 comes back as pen color and as
                           // foreground fill color, but not for the background.
                           o.setColor(8);
                           o.setLinePatternId(ElementId(9));
                           o.setFillPatternId(ElementId(10));
                           o.setMaterialId(ElementId(11));
                         })),
            "pen 0, color 8, line 9, material 11, front 10, front color 8, ");
}

TEST_F(StyleOverriders, AreAskedFromTheTopOfTheStack) {
  GStyleStackOverrider stack;
  EXPECT_EQ(answers(stack), "");
  GPenNumberOverrider const pen3(3), pen4(4);
  GFillPatternOverrider const noPattern;
  GSurfacesTransparencyOverrider const transparent(50);
  // The casts give the list one element type; a range for can't deduce it from pointers to
  // different classes.
  for (GStyleOverrider const* overrider :
       {static_cast<GStyleOverrider const*>(&pen3), static_cast<GStyleOverrider const*>(&transparent),
        static_cast<GStyleOverrider const*>(&pen4), static_cast<GStyleOverrider const*>(&noPattern)})
    stack.push(overrider);
  // Pen 4 lies above pen 3 and wins. The pattern overrider on top writes -1 but returns false, and
  // the stack passes on both. Transparency comes from further down.
  EXPECT_EQ(answers(stack), "pen 4, (front -1), transparency 50, ");
  // Assigning the stack to itself must keep its contents: after two pops, which take off the
  // pattern and pen 4, pen 3 and the transparency are still there.
  stack.assign(stack);
  stack.pop();
  stack.pop();
  EXPECT_EQ(answers(stack), "pen 3, transparency 50, ");
  EXPECT_EQ(stack.size(), 2);

  // Null is refused with a report and leaves the size at 2, so the stack never holds an entry it
  // can't ask.
  stack.push(nullptr);
  EXPECT_EQ(stack.size(), 2);
  stack.clear();
  // Popping an empty stack only reports; the stack stays usable and empty.
  stack.pop();
  EXPECT_TRUE(stack.isEmpty());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GStyleOverrider: Invalid overrider to push.\n8 GraphUtil/GStyleOverrider: There is no "
            "overriders to pop.\n");
}

static GStyleInfo info(int categoryId, GStyleType type = GStyleType_Projection) {
  return GStyleInfo(ElementId(1), nullptr, ElementId(categoryId), type);
}

TEST_F(StyleOverriders, FollowTheCategory) {
  GraphicOverrides overrides;
  GStyle const projection(2, 20, ElementId(21), ElementId(), false),
      cut(3, 30, gfx::solidLinePatternId, ElementId(), false);
  // The values of a style that overrides nothing: pen -1, noColor and line -2 are all passed over,
  // as the check for category 6 shows. An invalid ElementId() is passed over too, for line and
  // material.
  GStyle const nothing(-1, gfx::noColor, ElementId(-2), ElementId(), false),
      own(1, 10, ElementId(), ElementId(), false);
  overrides.setGStyle(ElementId(5), &projection, GStyleType_Projection);
  overrides.setGStyle(ElementId(5), &cut, GStyleType_Cut);
  overrides.setGStyle(ElementId(6), &nothing, GStyleType_Projection);

  GStyleCategoryOverrider overrider;
  GStyleInfo const five = info(5), fiveCut = info(5, GStyleType_Cut), six = info(6), seven = info(7);
  EXPECT_EQ(answers(overrider, &five), "");
  // Category 7 now gets the style handed over here, the others what the overrides hold for them
  // and the type in the info.
  overrider.setDefaultCategoryAndGStyle(ElementId(7), &own, &overrides);
  // Without an info there is no category to look up, so not even the default style is used.
  EXPECT_EQ(answers(overrider, nullptr), "");
  EXPECT_EQ(answers(overrider, &seven), "pen 1, color 10, ");
  EXPECT_EQ(answers(overrider, &five), "pen 2, color 20, line 21, ");
  EXPECT_EQ(answers(overrider, &fiveCut), "pen 3, color 30, line -3000010, ");
  EXPECT_EQ(answers(overrider, &six), "");
  // Asked again after the cut and after category 6, to show that no answer is left over from the
  // previous info.
  EXPECT_EQ(answers(overrider, &five), "pen 2, color 20, line 21, ");
  // With a null style the default category has nothing to say: pen 2 from the overrides no longer
  // appears for category 5.
  overrider.setDefaultCategoryAndGStyle(ElementId(5), nullptr, &overrides);
  EXPECT_EQ(answers(overrider, &five), "");  // the default comes before the overrides
}

TEST_F(StyleOverriders, ChooseByCutAndProjection) {
  ColorFillGStyleOverrider cut;
  // Differs from the default of 0, so the answer can be traced to this overrider.
  cut.m_transparency = 30;
  GMultiStyleOverrider projection;
  projection.setPenNumber(4);
  projection.setColor(5);
  GStyleInfo const cutInfo = info(1, GStyleType_Cut), projectionInfo = info(1), untyped = info(1, GStyleType());

  GStyleCutOrProjOverrider overrider;
  EXPECT_EQ(answers(overrider, &cutInfo), "");
  overrider.setCutOverrider(&cut);
  // The info asks for a projection, for which there is no overrider yet, so pen and fills are
  // silent. The cut overrider still supplies the transparency.
  EXPECT_EQ(answers(overrider, &projectionInfo), "transparency 30, ");  // has no type
  EXPECT_EQ(answers(overrider, &cutInfo, nullptr, GStyleType_Cut), "front -1, front color 0, transparency 30, ");
  overrider.setProjOverrider(&projection);
  // Once a projection overrider is set, the 30 of the cut overrider is no longer given, although
  // the projection overrider has no transparency itself.
  EXPECT_EQ(answers(overrider, &projectionInfo), "pen 4, color 5, front color 5, ");
  EXPECT_EQ(answers(overrider, &untyped, nullptr, GStyleType()), "");
  // Without an info, pen and color have no type to choose by. The fill questions still carry the
  // projection type, so only the front color remains.
  EXPECT_EQ(answers(overrider, nullptr), "front color 5, ");
}

TEST_F(StyleOverriders, LeaveOutCategoriesAndNodes) {
  // The plain pointer is just for the setters; the owner below deletes the object, after which
  // inner must not be used.
  GMultiStyleOverrider* const inner = new GMultiStyleOverrider;
  inner->setPenNumber(4);
  inner->setColor(5);
  inner->setMaterialId(ElementId(6));
  Owner<GStyleOverrider> owner(inner);
  GStyleInfo const walls = info(1), doors = info(2);
  ExcludingOverrider excluding;
  EXPECT_EQ(answers(excluding, &walls), "");
  excluding.setInnerOverrider(&owner);
  excluding.getExclusionSet().insert(ElementId(1));
  EXPECT_EQ(answers(excluding, &walls), "");
  EXPECT_EQ(answers(excluding, &doors), "pen 4, color 5, material 6, ");  // no fillings
  // Without an info there is no category that could be excluded, so the inner overrider is asked.
  EXPECT_EQ(answers(excluding, nullptr), "pen 4, color 5, material 6, ");
  // The excluding overrider was given the address of the owner, not the object, so it notices that
  // the inner overrider is gone and falls silent.
  owner = nullptr;
  EXPECT_EQ(answers(excluding, &doors), "");

  GNodeLinePatternOverrider line;
  line.setDefaultLinePatternId(ElementId(8));
  // Two empty groups that differ only in their address: the overrider must go by identity.
  GGroup const a, b;
  EXPECT_EQ(answers(line, nullptr, nullptr), "");
  line.addGNode(&a);
  EXPECT_EQ(answers(line, nullptr, &a), "line 8, ");
  EXPECT_EQ(answers(line, nullptr, &b), "");
  line.clear();
  EXPECT_EQ(answers(line, nullptr, &a), "");
}

TEST_F(StyleOverriders, StylePointCloudsByName) {
  GPointCloudOverrider below, above;
  auto const display = [](int type) { return GPointCloudDisplayType(type); };
  below.setPointCloudScanOverride("tower", display(1), 10, 11);
  below.setPointCloudScanOverride("roof", display(2), 20, 21);
  // A second style for the same name replaces the first: "tower" ends up as 3, 30, 31.
  below.setPointCloudScanOverride("tower", display(3), 30, 31);
  // Regions have names of their own, so this leaves the scan "tower" alone.
  below.setPointCloudRegionOverride("tower", display(4), 40, 41);
  above.setPointCloudScanOverride("roof", display(5), 50, 51);
  GStyleStackOverrider stack;
  stack.push(&below);
  stack.push(&above);

  crs::Map<AString, GPointCloudStyle> scans, regions;
  // Both overriders contribute. "roof" is in both and takes 5, 50, 51 from the upper one, while
  // "tower" comes from the lower one.
  stack.getPointCloudOverrides(scans, regions);
  EXPECT_EQ(scans.size(), 2);
  EXPECT_EQ(scans["tower"], (GPointCloudStyle{display(3), 30, 31}));
  EXPECT_EQ(scans["roof"], (GPointCloudStyle{display(5), 50, 51}));
  EXPECT_EQ(regions.size(), 1);
  EXPECT_EQ(regions["tower"], (GPointCloudStyle{display(4), 40, 41}));

  scans.clear();
  below.clear();
  below.getPointCloudOverrides(scans, regions);
  EXPECT_TRUE(scans.empty());
}
