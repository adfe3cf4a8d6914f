/*
 * Draws plans of small elements into an 800 by 600 image and compares pixels, counters and
 * reports, so that drawing directly, recording, replaying and recording by workers are held to the
 * same result. The fixture fills `picture` with elements, and a draw passes through the hooks of
 * its layer, which the tests set to change, count, delay or break the work at a chosen element.
 * Recordings outlive a draw, so a test that wants elements recorded again calls forget() first.
 * The usual view has 12 pixels to a unit, and y runs down the image as it falls: the point (20,
 * -10) is pixel (240, 120).
 */
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Text/GText.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GFilter.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Stages/GRepsTraverse.h"
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "gensrc/DebugModes.h"
#include "platform/services/Options.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestPlan.h"
#include <climits>
#include <cmath>
#include <numeric>
#include <random>
#include <set>
#include <thread>

// A town of small houses, drawn by one thread or many
class PictureTest : public HostTest {
protected:
  // 400 houses fill 16 rows and still fit into the picture: the last row begins at y = -45, which
  // is pixel row 540.
  static constexpr int numColumns = 25;

  PictureTest() {
    m_chair.attachSubNode(TestPlan::line({0, 0, 0}, {0.5, 0, 0}, OST_Furniture), -1);
    m_chair.attachSubNode(TestPlan::line({0.5, 0, 0}, {0.5, 1, 0}, OST_Furniture), -1);
    m_chair.setBBox(static_cast<DBView const*>(nullptr));
    // Runs before an element is recorded, on whichever thread records it. The drawing thread may
    // be held back here; a worker is counted and then passed to onWorker, so whatever that throws
    // or waits for comes before the recording.
    picture.layer.beforeRecording = [this](GRepHolder const& record) {
      if (std::this_thread::get_id() == m_mainThread) {
        bool const mayShare = record.getId() > 20;  // it begins alone
        // Polls once a millisecond until a worker has recorded something. After 10001 turns
        // waitsForWorkers becomes false, which also spares the later elements the wait, so a test
        // that gets no workers fails by its own expectation instead of hanging.
        for (int i = 0; waitsForWorkers && mayShare && numRecordedByWorkers == 0; ++i) {
          std::this_thread::sleep_for(std::chrono::milliseconds(1));
          waitsForWorkers = i < 10000;  // none comes
        }
        return;
      }
      EXPECT_TRUE(GRepsTraverse::getUseMultiThreading());  // layers lock by it
      ++numRecordedByWorkers;
      if (onWorker) onWorker(record);
    };
  }

  // Adds one element per house: four sides, the last of them furniture, and a chair placed by an
  // instance. It appends to the records, but a second call starts again at the first corner.
  void build(int numHouses) {
    for (int i = 0; i < numHouses; ++i) {
      // House 27 is in column 2 and row 1, so its corner is (6.2, -5.8).
      XYZ const corner(1 + 2.6 * (i % numColumns), -3 - 2.8 * (i / numColumns), 0);
      auto const at = [&](double x, double y) { return corner + XYZ(x, y, 0); };
      // every second one is mirrored
      Trf const turned(XYZ(0, 1, 0), XYZ(i % 2 ? 1 : -1, 0, 0), XYZ(0, 0, 1), at(1.2, 0.5));
      // The chair's x axis points along y. Its y axis goes to +x for odd i, which makes the
      // determinant -1, and to -x for even i, a plain quarter turn.
      TestInstInfo const chair(&m_chair, turned, 77);
      picture.add({TestPlan::line(at(0, 0), at(2, 0)), TestPlan::line(at(2, 0), at(2, 2)),
                   TestPlan::line(at(2, 2), at(0, 2)), TestPlan::line(at(0, 2), at(0, 0), OST_Furniture),
                   new GInstance(&chair)});
    }
  }
  // Counts the pixels that aren't white. The mask drops the top byte, so its value can't turn a
  // white pixel into ink.
  int countInk() {
    int ink = 0;
    picture.image.getBitmap()->forEachPixel({0, 0, 800, 600},
                                            [&](std::uint32_t pixel) { ink += (pixel & 0xFFFFFF) != 0xFFFFFF; });
    return ink;
  }

  TestPlan picture;
  // Atomic, because several workers may count at once while the drawing thread polls it.
  std::atomic<int> numRecordedByWorkers{0};
  bool waitsForWorkers = false;                     // the drawing thread records nothing before they do
  std::function<void(GRepHolder const&)> onWorker;  // before each element that a worker records
private:
  GElement m_chair;
  std::thread::id const m_mainThread = std::this_thread::get_id();
};

TEST_F(PictureTest, IsTheSameHoweverItIsDrawn) {
  build(400);
  picture.layer.drawsDirectly = true;
  auto const direct = picture.takePixels();
  EXPECT_EQ(picture.layer.numRecorded, 0);
  // The outline of a house alone has four sides of 24 pixels, so 60 for each house leaves some
  // room.
  EXPECT_GT(countInk(), 400 * 60);

  picture.layer.drawsDirectly = false;
  auto const recorded = picture.takePixels();
  EXPECT_EQ(picture.layer.numRecorded, 400);
  EXPECT_EQ(recorded, direct);
  EXPECT_EQ(picture.takePixels(), direct);  // replayed
  EXPECT_EQ(picture.layer.numRecorded, 400);

  // Without this the next draw would replay what it has and leave the workers nothing to record.
  picture.layer.forget();
  waitsForWorkers = true;
  // Cleared so that the check of record 399 below can only be met by flags that the parallel draw
  // sets.
  for (GRepHolder const& record : picture.records) record.clearTraversalFlags();
  EXPECT_EQ(picture.takePixels(true), direct);  // by many threads
  EXPECT_EQ(picture.layer.numRecorded, 800);
  EXPECT_GT(numRecordedByWorkers, 0);
  EXPECT_TRUE(picture.records[399].getTraversed() && picture.records[399].getInside());
  EXPECT_EQ(picture.takePixels(true), direct);
  EXPECT_EQ(picture.layer.numRecorded, 800);
}

// An array's contents are drawn at its end, but their filters are asked before.
TEST_F(PictureTest, FiltersInArraysKnowWhereTheyStand) {
  GElement plate, tilted;
  GFilter* const fromAbove = new GFilter;
  fromAbove->addDirCondition(GCT_Direction, GC_ParOrAnti, XYZ(0, 0, 1).data(), false);
  fromAbove->attachSubNode(TestPlan::line({0, 0, 0}, {5, 0, 0}, OST_Furniture), -1);
  plate.attachSubNode(fromAbove, -1);
  // The first turns z to -y, so the filter must refuse its plate; the second only moves it by (0,
  // 1, 0), so the filter must let it pass.
  TestInstInfo const upright(&plate, Trf({1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {})), level(&plate, Trf(XYZ(0, 1, 0)));
  tilted.attachSubNode(new GInstance(&upright), -1);
  tilted.attachSubNode(new GInstance(&level), -1);
  TestInstInfo const first(&tilted, Trf(XYZ(10, -20, 0)));
  GArray* const array = new GArray(&first);
  array->setNumInstances(2);
  *array->getStepTrfForWrite() = Trf(XYZ(10, 0, 0));
  picture.add({array});
  // The filter's conditions are tested against this data, which has to know the view before the
  // elements are drawn.
  picture.setUp = [](Drawer& drawer, GContextViewportInfo&) {
    drawer.getGFilterTestData()->update(*drawer.getGView());
  };
  for (bool const directly : {true, false}) {
    picture.layer.drawsDirectly = directly;
    picture.draw();
    // Each plate has a line of 5 units, 60 pixels, that would be seen in either position. One
    // level plate at each of two places gives 120; a filter asked without the transformations
    // would let the upright ones add as much again.
    EXPECT_NEAR(countInk(), 2 * 60, 5) << "only the level plates";
  }
}

// Furniture is coarse in this view, and so is the second wall: it is far away. That changes no other element.
TEST_F(PictureTest, DetailsBelongToTheirCategoryOrElement) {
  GraphicOverrides overrides;
  overrides.setDetailLevel(OST_Furniture, ViewDetailLevel::Coarse, picture.model.getStyles());
  for (ElementId const category : {OST_Walls, OST_Furniture, OST_Walls, OST_Walls}) {
    // Taken before the element is added: the first line gets y = -10 and the fourth -40, so line i
    // crosses pixel row 120 * i.
    double const y = -10 * (picture.records.size() + 1);
    GFilter* const details = new GFilter;
    details->addCondition(new GConditionInt(GCT_DetailLevel, GC_Equal, ViewDetailLevel::Fine));
    details->attachSubNode(TestPlan::line({1, y, 0}, {60, y, 0}), -1);
    picture.add({details})->setGStyleId(styleOf(category));
  }
  // Comparing the GRep finds the third element, which is the second wall, and the level is set on
  // its record alone.
  picture.layer.prepare = [&](Drawer*, GRepHolder const& record) {
    if (record.getGRep() == picture.records[2].getGRep()) record.setViewDetailLevel(ViewDetailLevel::Coarse);
  };
  picture.setUp = [&](Drawer& drawer, GContextViewportInfo&) {
    // The view itself is fine, so a line can only vanish through its category's override or its
    // own record.
    drawer.getGFilterTestData()->initWithData(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Fine, &overrides,
                                              &picture.model.getStyles());
  };
  for (bool const directly : {true, false}) {
    picture.layer.drawsDirectly = directly;
    picture.draw();
    // One character for each element from top to bottom. The last one matters most: this wall
    // follows a coarse one and has to be fine again.
    std::string shown;
    for (int i = 1; i <= 4; ++i)
      shown += (picture.image.getBitmap()->pixel(100, 120 * i) & 0xFFFFFF) != 0xFFFFFF ? "x" : "-";
    EXPECT_EQ(shown, "x--x");
  }
}

// A wrong id in a file is enough for a symbol to contain itself.
TEST_F(PictureTest, SurvivesSymbolsThatContainThemselves) {
  GElement symbol;
  symbol.setObjectType(ObjType_Model);
  symbol.attachSubNode(TestPlan::line({1, -1, 0}, {9, -8, 0}), -1);
  TestInstInfo const info(&symbol, Trf(XYZ(10, -5, 0)));
  // Each copy of the symbol holds two more, so a walk without a check would double its work at
  // every level and have no end.
  for (int i = 0; i < 2; ++i) symbol.attachSubNode(new GInstance(&info), -1);
  picture.add({new GInstance(&info)});
  for (bool drawsDirectly : {false, true}) {
    picture.layer.drawsDirectly = drawsDirectly;
    // The cycle cuts the walk short at that place only: the draw as a whole goes on, and the
    // symbol's own line shows.
    EXPECT_EQ(picture.draw(), GRR_GoOn);
    EXPECT_GT(countInk(), 0);
  }
  EXPECT_FALSE(dumped(symbol).empty());
  EXPECT_NE(host.takeReports().find("A symbol contains itself."), std::string::npos);
}

// Wrong ids and counts can ask for more work than anybody waits for, and for more depth than the stack has.
TEST_F(PictureTest, ComesToAnEndWhateverIsRepeated) {
  // A tenth of the usual limit lets the cases reach it sooner. It is global and so is put back at
  // the end; EXPECT checks don't leave the function, so that line is reached even when a case
  // fails.
  int const usualWalk = std::exchange(gfx::longestWalk, gfx::longestWalk / 10);
  OwnerArr<GElement> symbols;
  // The array owns the symbols until the test ends, since the instances refer to them while they
  // are drawn.
  auto const addSymbol = [&]() -> GElement* {
    symbols.append(Owner<GElement>(new GElement));
    symbols.back()->setObjectType(ObjType_Model);
    symbols.back()->attachSubNode(TestPlan::line({0, 0, 0}, {0.1, 0, 0}), -1);
    return symbols.back().get();
  };
  auto const place = [](GElement* symbol) -> GNode* {
    TestInstInfo const info(symbol, Trf(XYZ(0.5, -0.5, 0)));
    return new GInstance(&info);
  };
  auto const repeat = [](GElement* symbol, int count) -> GNode* {
    TestInstInfo const info(symbol);
    GArray* const array = new GArray(&info);
    array->setNumInstances(count);
    *array->getStepTrfForWrite() = Trf(XYZ(0.001, 0, 0));
    return array;
  };
  struct {
    char const* what;
    std::function<GNode*()> make;
    char const* report;
  } const cases[] = {
      {"arrays in an array",
       [&] {
         // INT_MAX times INT_MAX is about 4.6e18 copies, so the limit has to hold for the product
         // and not just for each array.
         GElement* const outer = addSymbol();
         outer->attachSubNode(repeat(addSymbol(), INT_MAX), -1);
         return repeat(outer, INT_MAX);
       },
       "repeat more than can be drawn"},
      {"an array of long polylines: each of their lines counts",
       [&] {
         // Only 600 copies, but each has 99,999 lines: about 60 million in all.
         Arr<XYZ> points;
         for (int i = 0; i < 100'000; ++i) points.append(XYZ(i * 0.0001, -1, 0));
         auto* const line = new GPolyLine;
         line->setCoord(points);
         GElement* const symbol = addSymbol();
         symbol->attachSubNode(line, -1);
         return repeat(symbol, 600);
       },
       "repeat more than can be drawn"},
      {"an array of huge curves, which take as many points",
       [&] {
         GElement* const symbol = addSymbol();
         double const center[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
         symbol->attachSubNode(new GEllipse(center, 1e6, 2e6, x, y, 0, gfx::fullTurn), -1);
         return repeat(symbol, 20'000);
       },
       "repeat more than can be drawn"},
      {"symbols in each other",
       [&] {
         // Each of the five places all five, itself included, so a symbol can return directly or
         // by way of up to four others.
         GElement* const five[] = {addSymbol(), addSymbol(), addSymbol(), addSymbol(), addSymbol()};
         for (GElement* outer : five)
           for (GElement* inner : five) outer->attachSubNode(place(inner), -1);
         return place(five[0]);
       },
       "A symbol contains itself"},
      {"symbols that place the one before twice",
       [&] {
         // 30 levels of two ask for 2^30 copies of the first symbol, about a billion. There is no
         // cycle and little depth, so only the count gives it away.
         GElement* last = addSymbol();
         for (int i = 0; i < 30; ++i) {
           GElement* const next = addSymbol();
           for (int copy : {0, 1}) next->attachSubNode(place(last), copy);
           last = next;
         }
         return place(last);
       },
       "repeat more than can be drawn"},
      {"a chain of symbols",
       [&] {
         // Each symbol is placed once, so the count stays near 20,000; what grows is the depth, by
         // one level for each symbol.
         GElement* last = addSymbol();
         for (int i = 0; i < 20000; ++i) {
           GElement* const next = addSymbol();
           next->attachSubNode(place(last), -1);
           last = next;
         }
         return place(last);
       },
       "nested too deeply"},
      {"groups in groups",
       []() -> GNode* {
         // This depth comes without any symbol, so a guard that looks at symbols alone wouldn't
         // notice it.
         GGroup *const outermost = new GGroup, *group = outermost;
         for (int i = 0; i < 100000; ++i) {
           GGroup* const next = new GGroup;
           group->attachSubNode(next, -1);
           group = next;
         }
         return outermost;
       },
       "nested too deeply"},
  };
  for (auto const& [what, make, report] : cases) {
    SCOPED_TRACE(what);
    picture.records.clear();
    GElement const& element = *picture.add({TestPlan::line({1, -1, 0}, {9, -8, 0}), make()});
    for (bool drawsDirectly : {false, true}) {
      picture.layer.drawsDirectly = drawsDirectly;
      // Empties the host's reports, so that those taken after the draw belong to it alone.
      host.takeReports();
      EXPECT_EQ(picture.draw(), GRR_GoOn);
      EXPECT_GT(countInk(), 300) << "its own line is there";
      std::string const reports = host.takeReports();
      EXPECT_NE(reports.find(report), std::string::npos) << reports;
      // One report for each refused copy would be far longer than this.
      EXPECT_LT(reports.size(), 500u);
    }
    EXPECT_FALSE(dumped(element).empty());
    host.takeReports();
  }
  gfx::longestWalk = usualWalk;
}

// Tiny elements become dots of a few pixels, from sheets of full size to maps of a country.
TEST_F(PictureTest, StandInsAreSmallAtEveryScale) {
  for (double const scale : {1.0, 48.0, 5000.0, 1e6}) {
    picture.records.clear();
    // At scale 96 a unit has 12 pixels, so a pixel is 96 / 1152 = 1/12 of a unit; the other scales
    // follow in proportion.
    double const size = scale / 1152;  // a pixel
    // The center lies in the middle of the image, which puts the corner at pixel (100, 100) for
    // each scale. The line then spans 1.5 by 1 pixels.
    XYZ const corner(100 * size, -100 * size, 0), center(400 * size, -300 * size, 0);
    picture.view = new PlanView(800, 600, scale, center);
    picture.add({TestPlan::line(corner, corner + XYZ(1.5 * size, size, 0))});
    picture.draw();
    EXPECT_GT(countInk(), 0) << scale;
    EXPECT_LE(countInk(), 30) << scale;
  }
}

// How wide a line is depends on what kind of element it belongs to, not on those before.
TEST_F(PictureTest, PensDontDependOnTheOrderOfElements) {
  GElement* const model = picture.add({TestPlan::line({1, -10, 0}, {60, -10, 0})});
  GElement* const drafting = picture.add({TestPlan::line({1, -20, 0}, {60, -20, 0})});
  model->setObjectType(ObjType_Model);
  drafting->setObjectType(ObjType_Drafting);
  auto const pixels = picture.takePixels();
  std::swap(picture.records[0], picture.records[1]);
  // Replayed recordings would keep the pens of the first picture, and the new order would not be
  // tested.
  picture.layer.forget();
  EXPECT_EQ(picture.takePixels(), pixels);
  int const both = countInk();
  // After the swap the drafting line is the one that stays. If it had just half of the ink, both
  // pens would be alike and the comparison above would prove nothing.
  picture.records.resize(1);
  picture.draw();
  EXPECT_NE(2 * countInk(), both) << "they are equally wide";
}

// A coordinate that is nowhere hides nothing but its own node.
TEST_F(PictureTest, ShowsWhatStandsBesideEndlessNodes) {
  double const nowhere = std::numeric_limits<double>::infinity();
  for (XYZ const& end : {XYZ(nowhere, nowhere, 0), XYZ(1e300, 1e300, 0), XYZ(std::nan(""), 0, 0)}) {
    picture.records.clear();
    picture.add({TestPlan::line({1, -10, 0}, {60, -10, 0}), new GPoint(end.data())});
    // 1e300 is finite and so isn't reported, unlike infinity and NaN. Taking the reports also
    // empties them, so the next exact comparison shows that the draw in between reported nothing.
    EXPECT_EQ(host.takeReports(), end.x == 1e300 ? "" : "8 GNodes/GPoint: A point is nowhere.\n");
    picture.draw();
    EXPECT_GT(countInk(), 500);
  }
  GPolyLine* const polygon = new GPolyLine;
  // One bad coordinate in one corner is enough: it is reported before the draw, and then the draw
  // leaves out the whole polygon and reports that too.
  polygon->setCoord(Arr<XYZ>{{30, -20, 0}, {40, std::nan(""), 0}, {40, -30, 0}});
  polygon->setFilled(true);
  picture.records.clear();
  picture.add({polygon});
  EXPECT_EQ(host.takeReports(), "8 GNodes/GPolyLine: A polyline has points that are nowhere.\n");
  picture.draw();
  EXPECT_EQ(countInk(), 0);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GContextStdGdi: A polygon has corners that are nowhere. It isn't drawn.\n");
}

// Whoever records the elements
TEST_F(PictureTest, WhatIsChosenForTheWholeDrawHoldsForAllElements) {
  build(400);
  DebugModes::UseParallelTraverseForAnySize.set(true);  // the drawing thread leaves everything to workers
  GStyleColorOverrider const gray(0x808080);
  // This is set on the drawer before the elements are drawn, so the second picture can only match
  // if what the workers record is gray too. The overrider is passed by address and has to outlive
  // both draws.
  picture.setUp = [&](Drawer& drawer, GContextViewportInfo&) { drawer.pushGStyleOverrider(&gray); };
  auto const expected = picture.takePixels();
  picture.layer.forget();
  EXPECT_EQ(picture.takePixels(true), expected);

  GLine styled;
  styled.setGStyleId(styleOf(OST_Walls));
  picture.records.clear();
  picture.add({TestPlan::line({1, -10, 0}, {60, -10, 0})});
  picture.setUp = nullptr;
  auto const wall = picture.takePixels();
  GNode* const bare = TestPlan::line({1, -10, 0}, {60, -10, 0});
  // Without a style of its own the line depends on the node given to the drawer in setUp, and must
  // come out like the wall drawn before.
  bare->setGStyleId(ElementId());
  picture.records.clear();
  picture.add({bare});
  picture.setUp = [&](Drawer& drawer, GContextViewportInfo&) {
    drawer.setCrNode(&styled);
    drawer.adjustPen();
  };
  EXPECT_EQ(picture.takePixels(), wall);
}

// The recordings with and without picks lie beside each other.
TEST_F(PictureTest, HighlightsWhatIsPicked) {
  build(3);
  auto const plain = picture.takePixels();
  Pick second(ElementId(2));
  picture.layer.setPicks({&second});
  auto const highlighted = picture.takePixels();
  for (std::size_t i = 0; i < plain.size(); ++i) {
    // There are four bytes to a pixel and 800 pixels to a row. The second house begins at x = 3.6,
    // column 43, and its chair reaches x = 5.8, column 70; the range adds a few columns for wider
    // lines.
    std::size_t const column = i / 4 % 800;
    EXPECT_TRUE(highlighted[i] == plain[i] || (column >= 40 && column <= 72));
  }
  EXPECT_NE(highlighted, plain);
  picture.layer.setPicks({});
  EXPECT_EQ(picture.takePixels(), plain);
  // Three houses recorded plain and the second once more with its pick. Going back to no picks
  // replays the plain ones.
  EXPECT_EQ(picture.layer.numRecorded, 4);
}

// What was recorded earlier looks as new, also when the picks change while a picture is half drawn.
TEST_F(PictureTest, HighlightsWhatIsPickedNow) {
  // Each element gives three picks: its own, at 0, 3, 6 and 9, and then one for each of its two
  // lines.
  std::vector<Pick> picks;  // of elements and of single lines
  for (double const x : {5, 20, 35, 50}) {
    GNode* const lines[] = {TestPlan::line({x, -5, 0}, {x, -40, 0}), TestPlan::line({x + 5, -5, 0}, {x + 5, -40, 0})};
    GElement const* const element = picture.add({lines[0], lines[1]});
    picks.emplace_back(ElementId(element->getTag()));
    for (int i : {0, 1}) {
      lines[i]->setTag(i + 1);
      Pick line;
      line.pushGNode(*element, -1, nullptr);
      line.pushGNode(*lines[i], -1, nullptr);
      picks.push_back(line);
    }
  }
  // The seed is fixed and mt19937 gives the same numbers everywhere, so a failure in turn i can be
  // repeated.
  std::mt19937 random(1);
  std::set<std::vector<std::uint8_t>> looks;
  for (int i = 0; i < 50; ++i) {
    Arr<Pick*> some;
    for (Pick& pick : picks)
      if (random() % 4 == 0) some.append(&pick);
    picture.layer.update(1 + int(random() % 4));
    // The picks change when an element is about to be recorded, so those drawn earlier in this
    // picture may have been drawn under the old ones.
    picture.layer.beforeRecording = [&](GRepHolder const&) { picture.layer.setPicks(some); };
    picture.draw();
    // The next pictures must keep the picks as they are, and the hook refers to `some`, which ends
    // with this turn.
    picture.layer.beforeRecording = nullptr;
    auto const picked = picture.takePixels();
    // Everything is now recorded anew with the same picks, so a recording that kept an outdated
    // look would show as a difference.
    picture.layer.forget();
    EXPECT_TRUE(picture.takePixels() == picked) << i;
    looks.insert(picked);
  }
  // Without this the loop could pass because the picks change nothing.
  EXPECT_GT(looks.size(), 40u);

  picture.layer.setPicks({&picks[0], &picks[3]});
  picture.draw();
  picture.layer.numRecorded = 0;
  picture.layer.setPicks({&picks[0], &picks[3], &picks[6]});
  picture.draw();
  EXPECT_EQ(picture.layer.numRecorded, 1) << "the others stay picked";
}

// A linked model that the stage draws: its elements one by one
struct StagedLink : TestInstInfo {
  using TestInstInfo::TestInstInfo;
  // Copies with its own type, so that a copy keeps the two overrides below.
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new StagedLink(*this)); }
  // Draws through the stage that is already at work, so drawGReps runs within drawGReps. The
  // descent into the other document is noted on a Drawer of its own, which ends with this call.
  void drawSource(Drawer& drawer) const override {
    OwnerArr<Pick> picks;
    Drawer linked(drawer, nullptr);
    linked.descendIntoOtherDocument(picks);
    Arr<GRepHolder> records{GRepHolder(getSymbolGRep(nullptr), linked.getSiftLayer())};
    linked.getStage()->drawGReps(&linked, records);
  }
  // The fixed box fits the one line that both tests with such a link put into their source.
  bool computeSourceBBox(Outline* box, ObjectType, ViewModelSortType) const override {
    *box = Outline({10, -10, 0}, {30, -10, 0});
    return true;
  }
};

// A linked model has tags of its own.
TEST_F(PictureTest, HighlightsNothingOfALinkForItsTag) {
  GElement source;
  source.setObjectType(ObjType_Model);
  source.attachSubNode(TestPlan::line({10, -10, 0}, {30, -10, 0}), -1);
  source.setBBox(static_cast<DBView const*>(nullptr));
  StagedLink const link(&source);
  picture.add({new GKvoLink(&link)});
  picture.add({TestPlan::line({10, -20, 0}, {30, -20, 0})});
  picture.layer.drawsDirectly = true;
  Pick first(ElementId(1)), second(ElementId(2));
  auto const look = [&](int y) { return picture.image.getBitmap()->pixel(240, 12 * y) & 0xFFFFFF; };
  picture.draw();
  std::uint32_t const plain = look(10);
  EXPECT_NE(plain, 0xFFFFFFu);
  // Tag 2 is also that of the plain line beside the link, while the other number belongs to no
  // element of the picture. Either way pick 2 must leave the link as it is, and pick 1, of the
  // element that holds the link, must highlight it.
  for (int const tag : {2, 1234567890}) {
    source.setTag(tag);
    picture.layer.setPicks({&second});
    picture.draw();
    EXPECT_EQ(look(10), plain) << tag;
    EXPECT_NE(look(20), plain) << tag;
    picture.layer.setPicks({&first});
    picture.draw();
    EXPECT_NE(look(10), plain) << tag;
    EXPECT_EQ(look(20), plain) << tag;
  }
}

// The first place lies beside the picture, the second in it.
TEST_F(PictureTest, ShowsALinkAtEachPlaceOfAnArray) {
  GElement source, symbol;
  source.attachSubNode(TestPlan::line({10, -10, 0}, {30, -10, 0}), -1);
  source.setBBox(static_cast<DBView const*>(nullptr));
  StagedLink const link(&source);
  symbol.attachSubNode(new GKvoLink(&link), -1);
  symbol.setBBox(static_cast<DBView const*>(nullptr));
  // The first place puts the line at x from -90 to -70, and the step of 100 brings it back to 10
  // to 30. Judging all places by the first would lose the second.
  TestInstInfo const info(&symbol, Trf(XYZ(-100, 0, 0)));
  GArray* const array = new GArray(&info);
  *array->getStepTrfForWrite() = Trf(XYZ(100, 0, 0));
  array->setNumInstances(2);
  picture.add({array});
  picture.layer.drawsDirectly = true;
  picture.draw();
  EXPECT_NE(picture.image.getBitmap()->pixel(240, 120) & 0xFFFFFF, 0xFFFFFFu);
}

// They are drawn at their full size, however they lie, and so they reach out of the boxes of their elements.
TEST_F(PictureTest, ShowsAllThatReachesIntoItOfTexts) {
  std::mt19937 random(1);
  // Gives numbers from -most up to, but not including, most: the generator yields 32 bits, so the
  // division by 2^32 stays below 1.
  auto const any = [&](double most) { return most * (2 * (random() / 4294967296.) - 1); };
  for (int trial = 0; trial < 8; ++trial) {
    picture.records.clear();
    for (int i = 0; i < 40; ++i) {
      // The angle is i radians, so the texts point in many directions. Those with odd i stand
      // upright; for the others `up` is `base` after a quarter turn in the plane.
      XYZ const base(std::cos(i), std::sin(i), 0), up = i % 2 ? XYZ(0, 0, 1) : XYZ(-base.y, base.x, 0);
      GText* const text = new GText("Room 12", 6 + any(5), 1, 0, base.data(), up.data(), 0, false, false, false,
                                    BackgroundMode_Transparent, 1);
      text->setCoord(XYZ(any(50), any(50), any(50)).data());
      GElement* const element = picture.add({text});
      element->setObjectType(trial % 2 ? ObjType_Drafting : ObjType_Model);
      element->setDetail(trial % 2 == 0);
    }
    for (XYZ const& toViewer : {XYZ(0, 0, 1), {0.3, -1, 0.7}, {0, -1, 0}}) {
      // Seen straight from above, z would point at the viewer and can't be the upward direction,
      // so y takes its place.
      picture.view = Owner<GView>(new WindowView(12, toViewer, toViewer.y == 0 ? XYZ(0, 1, 0) : XYZ(0, 0, 1)));
      // The picture without rejection by boxes is the measure: with it, no text that reaches into
      // the view may be missing.
      DebugModes::GfxDisableBBoxRejection.set(true);
      std::vector<std::uint8_t> const expected = picture.takePixels();
      DebugModes::GfxDisableBBoxRejection.set(false);
      EXPECT_TRUE(picture.takePixels() == expected) << trial << " " << toViewer.y;
    }
  }
}

TEST_F(PictureTest, TakesManyThreadsForLargeLayersOnly) {
  build(300);
  picture.draw(true);
  EXPECT_EQ(numRecordedByWorkers, 0);
  // 300 elements are still left to the drawing thread; this one more makes the layer large enough,
  // if threads are allowed.
  build(1);
  picture.layer.forget();
  picture.draw(false);
  EXPECT_EQ(numRecordedByWorkers, 0);
  // Set only now, since the draws above have no workers and would have waited in vain for about
  // ten seconds.
  waitsForWorkers = true;
  picture.layer.forget();
  picture.draw(true);
  EXPECT_GT(numRecordedByWorkers, 0);

  picture.records.resize(1);
  picture.layer.forget();
  numRecordedByWorkers = 0;
  DebugModes::UseParallelTraverseForAnySize.set(true);
  picture.draw(true);
  EXPECT_EQ(numRecordedByWorkers, 1);
}

TEST_F(PictureTest, StopsWhereItIsToldTo) {
  build(400);
  picture.records[7] = GRepHolder();  // an empty place, which keeps its number
  picture.layer.stopsAt = [](int index) { return index == 333; };
  EXPECT_EQ(picture.draw(), GRR_Stopped);
  auto const serial = picture.image.getBitmap()->bits;
  // Indices 0 to 332 come before the stop, and one of those 333 places is empty.
  EXPECT_EQ(picture.layer.numDrawn, 332);

  picture.layer.forget();
  picture.layer.numDrawn = 0;
  EXPECT_EQ(picture.draw(true), GRR_Stopped);
  EXPECT_EQ(picture.image.getBitmap()->bits, serial);
  EXPECT_EQ(picture.layer.numDrawn, 332);
  EXPECT_EQ(picture.layer.numBegun, 2);
  EXPECT_EQ(picture.layer.numEnded, 2);
  EXPECT_FALSE(picture.layer.isStageLeftBound);

  picture.layer.stopsAt = nullptr;
  EXPECT_EQ(picture.draw(true), GRR_GoOn);
}

// Linked documents, one in the other, are drawn by the same stage, in the middle of the run: before workers join it,
// and while they work.
TEST_F(PictureTest, GoesOnAfterLinks) {
  build(400);
  auto const expected = picture.takePixels();
  // Place 4 is among the first 20 elements, which the drawing thread records alone; by place 200
  // workers have joined.
  for (int const place : {4, 200}) {
    picture.layer.forget();
    numRecordedByWorkers = 0;
    waitsForWorkers = false;
    Arr<GRepHolder> linked{picture.records[place]};
    // Draws the record again from within its own preparation. The nested run prepares the same
    // GRep and goes one level deeper, where numLinks is 2 and ends it. Workers turn back at the
    // first condition, before they could touch numLinks.
    picture.layer.prepare = [&, numLinks = 0](Drawer* drawer, GRepHolder const& record) mutable {
      if (drawer->getRunInMultiThreading() || record.getGRep() != linked[0].getGRep() || numLinks == 2) return;
      ++numLinks;
      // Put back to what it was, not just cleared: the inner link has to leave the flag set for
      // the outer one.
      bool const isInLink = drawer->getHasDescendedIntoOtherDocument();
      drawer->setHasDescendedIntoOtherDocument(true);
      drawer->getStage()->drawGReps(drawer, linked);
      drawer->setHasDescendedIntoOtherDocument(isInLink);
    };
    std::vector<int> indices, expectedIndices(400);
    std::iota(expectedIndices.begin(), expectedIndices.end(), 0);
    // For place 4 the indices run from 0 to 4, then 0 and 0 for the two nested runs, then on from
    // 5.
    expectedIndices.insert(expectedIndices.begin() + place + 1, {0, 0});
    picture.layer.stopsAt = [&](int index) {
      // Waiting starts at index 5, when a link at place 4 has already been drawn.
      waitsForWorkers |= index == 5;
      indices.push_back(index);
      return false;
    };
    EXPECT_EQ(picture.takePixels(true), expected);
    EXPECT_EQ(indices, expectedIndices);
    EXPECT_GT(numRecordedByWorkers, 0);
  }
}

TEST_F(PictureTest, NeedsNoWorkers) {
  build(400);
  auto const expected = picture.takePixels();
  picture.layer.forget();
  getOptionsForWrite().poolWorkers = 0;
  EXPECT_EQ(picture.takePixels(true), expected);
  EXPECT_EQ(numRecordedByWorkers, 0);
}

TEST_F(PictureTest, IsCompleteAfterAWorkerFailed) {
  build(400);
  auto const expected = picture.takePixels();
  picture.layer.forget();
  DebugModes::UseParallelTraverseForAnySize.set(true);  // the drawing thread leaves everything to them
  // Throws before element 98 is recorded, and only on a worker, so the drawing thread can still
  // record it afterwards.
  onWorker = [&](GRepHolder const& record) {
    if (record.getId() == 98) throw std::runtime_error("no memory");
  };
  EXPECT_EQ(picture.takePixels(true), expected);
  std::string reports =
      "8 GraphUtil/GRepsTraverse: Parallel traversing thread crashed. Continue traversing the block in serial mode.\n";
  // A block has 20 elements, so 98 belongs to the one from 81 to 100, and its last three were left
  // unrecorded.
  for (int id = 98; id <= 100; ++id) reports += "8 GraphUtil/GRepsTraverse: Drawing an untraversed GRep\n";
  EXPECT_EQ(host.takeReports(), reports);
}

TEST_F(PictureTest, IsCompleteAfterAWorkerTookTooLong) {
  build(400);
  auto const expected = picture.takePixels();
  picture.layer.forget();
  DebugModes::UseParallelTraverseForAnySize.set(true);  // the drawing thread leaves everything to them
  // The expected picture has already counted its 400 elements.
  picture.layer.numDrawn = 0;
  std::string reports;
  // Element 50 is in the third block, 41 to 60. Its worker holds it until 40 elements are drawn,
  // when this block is the next one needed, and then moves the host's clock on until the timeout
  // is reported.
  onWorker = [&](GRepHolder const& record) {
    if (record.getId() != 50) return;
    while (reports.empty()) {  // until the drawing thread has drawn the blocks before and given this one up
      if (picture.layer.numDrawn == 40) host.advanceClock(1000);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      reports = host.takeReports();
    }
  };
  EXPECT_EQ(picture.takePixels(true), expected);
  EXPECT_EQ(reports, "8 GraphUtil/GRepsTraverse: Timeout during parallel traversing.\n");
  std::string const journal = host.takeLog(gfx::LogEntry::Journal);
  // 400 elements in blocks of 20 make 20 blocks. The late one is number 2, counted from zero, and
  // its places start at 40 and end before 60.
  EXPECT_NE(journal.find("m_blockNum: 20\n"), std::string::npos) << journal;
  EXPECT_NE(journal.find("block: 2\n"), std::string::npos) << journal;
  EXPECT_NE(journal.find(" 0(N:2 40 60)"), std::string::npos) << journal;
}

TEST_F(PictureTest, DashesDontDependOnTheElementBefore) {
  constexpr int numLines = 6;
  // The lines join end to end: the first runs from 10 to 11.3, the next from there to 12.6. A dash
  // pattern carried over from one to the other would shift when the order is reversed.
  auto const line = [](int i) { return TestPlan::line({10 + 1.3 * i, -10, 0}, {11.3 + 1.3 * i, -10, 0}, OST_Site); };
  for (bool const isDirect : {false, true}) {
    picture.layer.drawsDirectly = isDirect;
    picture.layer.forget();
    picture.records.clear();
    for (int i = 0; i < numLines; ++i) picture.add({line(i)});
    auto const forward = picture.takePixels();
    std::reverse(picture.records.begin(), picture.records.end());
    EXPECT_EQ(picture.takePixels(), forward);
  }

  getOptionsForWrite().gRepLinePixels = 2;  // thin elements become solid lines
  picture.records.clear();
  // This line has no height and counts as thin, while the slanted one below is 60 pixels high and
  // keeps its dashes. Neither may pass its pen on to the other, whichever comes first.
  picture.add({TestPlan::line({10, -20, 0}, {40, -20, 0})});
  picture.add({TestPlan::line({10, -10, 0}, {40, -15, 0}, OST_Site)});
  auto const forward = picture.takePixels();
  std::reverse(picture.records.begin(), picture.records.end());
  EXPECT_EQ(picture.takePixels(), forward);
}
