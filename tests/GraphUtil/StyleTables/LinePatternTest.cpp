/*
 * Checks how a line pattern, a list of dashes, spaces and dots, is turned into plain lengths,
 * compared with others and found by name. The conversion tests build a pattern with makePattern(),
 * have convertToStyleArr() fill an array of integers or of doubles, and compare the array with
 * what they expect. What the host was told meanwhile is taken right after the step that causes it,
 * so it can't be mixed up with the reports of the next step. The last test puts a small table of
 * its own behind the name cache.
 */
#include "GraphUtil/StyleTables/LinePattern.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "platform/foundation/Exceptions.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include <cmath>
#include <map>

namespace {

LineSeg dash(double length) { return {LineSegType::Dash, length}; }
LineSeg space(double length) { return {LineSegType::Space, length}; }
// The 7 must not show up in a result: a dot gets the dot length that is given to the conversion,
// as in {0.02, 0.1} below.
LineSeg dot() { return {LineSegType::Dot, 7}; }

LinePattern makePattern(std::initializer_list<LineSeg> segments, char const* name = "") {
  LinePattern pattern(name);
  pattern.setSegments(segments);
  return pattern;
}

class LinePatternTest : public HostTest {};

}

TEST_F(LinePatternTest, BecomesLengthsOfWhichNoneIsTooShort) {
  struct Case {
    std::initializer_list<LineSeg> segments;
    double dotLength;
    std::vector<double> expected;
    int badSegments = 0;
  };
  // A segment shorter than the dot length is joined with its neighbours. With 0.04, the dash of
  // 0.01 goes into the gaps around it: 0.05 + 0.01 + 0.05 = 0.11. A short first dash is dropped
  // along with the space behind it. Bad segments are reported but keep their place in the result.
  Case const cases[] = {
      {{}, 0.01, {}},
      {{dash(0.1), space(0.05), dash(0.01), space(0.05)}, 0.04, {0.1, 0.11}},  // two gaps become one
      {{dash(0.2), space(0.001), dash(0.2), space(0.1)}, 0.01, {0.401, 0.1}},  // two dashes become one
      {{dash(0.001), space(0.1), dash(0.2), space(0.1)}, 0.01, {0.2, 0.1}},    // nothing before it to join
      {{dash(0.2), space(0.001)}, 0.01, {0.201}},                              // nothing behind it
      {{dash(0.001)}, 0.01, {}},
      {{dot(), space(0.1)}, 0.02, {0.02, 0.1}},
      {{dot(), space(0)}, 0, {0, 0}},
      {{space(0.1), dash(0.2)}, 0.01, {0.1, 0.2}, 1},
      {{dash(0.1), dash(0.2), space(0.3), space(0.4)}, 0.01, {0.1, 0.2, 0.3, 0.4}, 2},
      {{dash(0.1), LineSeg(), dash(0.2)}, -1, {0.1, 0, 0.2}, 2},  // the dash follows no space
      {{dash(0.1), LineSeg(), space(0.2)}, -1, {0.1, 0, 0.2}, 1},
  };
  for (Case const& c : cases) {
    // The six old values have to be gone afterwards, so the conversion must replace the contents
    // and not append to them.
    Arr<double> lengths{1, 2, 3, 4, 5, 6};
    makePattern(c.segments).convertToStyleArr(c.dotLength, 0, 2, nullptr, &lengths);
    ASSERT_EQ(lengths.size(), int(c.expected.size())) << &c - cases;
    for (int i = 0; i < lengths.size(); ++i)
      EXPECT_NEAR(lengths[i], 2 * c.expected[std::size_t(i)], 1e-15) << &c - cases;
    std::string reports;
    for (int i = 0; i < c.badSegments; ++i) reports += "Invalid pen Font at line 138 of GraphUtil/LinePattern\n";
    EXPECT_EQ(host.takeReports(), reports) << &c - cases;
  }
}

TEST_F(LinePatternTest, BecomesIntegersInRange) {
  Arr<std::uint32_t> lengths;
  // Fractions are cut off, so 7.9 gives 7, and the results are held between 1 and 1000000, with
  // NaN going to 1. The dot length of -10 lies below -3, so no segment counts as too short.
  makePattern({dash(2.5e6), space(0.4), dash(0), space(-3), dash(NAN), space(7.9), dash(1e300)})
      .convertToStyleArr(-10, 1, 1, &lengths, nullptr);
  EXPECT_EQ(lengths, (Arr<std::uint32_t>{1000000, 1, 1, 1, 1, 7, 1000000}));
}

TEST_F(LinePatternTest, WarnsWhenPixelsAreConverted) {
  LinePattern pattern = makePattern({dash(1)});
  pattern.setPixelPattern(0xF0F0);
  Arr<double> lengths;
  pattern.convertToStyleArr(0.1, 1, 1, nullptr, &lengths);
  EXPECT_EQ(lengths, Arr<double>{1});
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/LinePattern: Should not be called on pixel-scale line pattern. This pattern may have become "
            "user visible.\n");
}

TEST_F(LinePatternTest, ComparesNamesExactlyAndLengthsAlmost) {
  LinePattern const pattern = makePattern({dash(1), space(2)}, "Hidden");
  EXPECT_EQ(pattern, makePattern({dash(1 + 1e-12), space(2)}, "Hidden"));
  EXPECT_FALSE(pattern == makePattern({dash(1), space(2)}, "hidden"));
  EXPECT_FALSE(pattern == makePattern({dash(1), space(2.1)}, "Hidden"));
  EXPECT_FALSE(pattern == makePattern({dash(1), dot()}, "Hidden"));
  LinePattern pixels = *pattern.copy();
  EXPECT_EQ(pattern, pixels);
  pixels.setPixelPattern(1);
  EXPECT_FALSE(pattern == pixels);
  // The pattern is given its own segments, which must survive the assignment.
  pixels.setSegments(pixels.getSegmentsByRef());
  EXPECT_EQ(pixels.getSegments().size(), 2);
}

TEST_F(LinePatternTest, RefusesSegmentsOfUnknownType) {
  LineSeg segment(LineSegType::Invalid, 1);
  segment.setType(LineSegType::Dot);
  try {
    segment.setType(LineSegType::Enum(4));
    FAIL();
  } catch (ArgumentOutOfRangeException const& e) {
    EXPECT_STREQ(e.getParameterName(), "type");
    EXPECT_STREQ(e.what(), "Please refer to LineSegType.");
  }
  EXPECT_EQ(segment.getType(), LineSegType::Dot);
  EXPECT_THROW(LineSeg(LineSegType::Enum(4), 1), ArgumentOutOfRangeException);
}

TEST_F(LinePatternTest, IsFoundByName) {
  struct Patterns : LinePatternTableInterface {
    std::map<ElementId, LinePattern> patterns{{ElementId(12), LinePattern("Hidden")},
                                              {ElementId(40), LinePattern("Hidden")},
                                              {ElementId(50), LinePattern("Dash")}};
    LinePattern const* getLinePattern(ElementId id) const override {
      auto found = patterns.find(id);
      return found != patterns.end() ? &found->second : nullptr;
    }
    void getAllLinePatternIds(Arr<ElementId>& ids) const override {
      for (int id : {50, 12, 13, 40}) ids.append(ElementId(id));
    }
  } table;
  // The constructor reads the whole table, so the report about 13 comes now and the lookups below
  // can do without the patterns.
  LinePatternByNameCache cache(&table);
  // 13 has no pattern
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 29 of GraphUtil/LinePatternTableInterface\n");
  table.patterns.clear();  // the cache stays as it was
  AString const names[] = {"Hidden", "Dash", "dash", ""};
  // Of the two patterns named Hidden the one listed later wins, 40 and not 12. Case matters, so
  // dash gives -1.
  int const expected[] = {40, 50, -1, -1};
  ElementId found[4];
  auto const findAll = [&] {
    for (int i = 0; i < 4; ++i) found[i] = cache.findLinePatternByName(names[i]);
  };
  findAll();  // the first look at any map of a kind makes something once
  EXPECT_EQ(gfx::countAllocations(findAll), 0u);
  for (int i = 0; i < 4; ++i) EXPECT_EQ(found[i].asInteger(), expected[i]);
}
