/*
 * Tests the record that cuts a line into styled segments, and the table that finds such records by
 * a key of pick and part. The record tests build their input with makeRecord, edit it and compare
 * the text that toText makes of it. The table tests fill the fixture's table through set or
 * getOrCreateRec, then look at lookups, drawing passes, storage, and what happens when elements or
 * styles are deleted, remapped or taken from other tables.
 */
#include "GNodes/Curves/GLine.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/Allocations.h"

namespace {

// A default ElementId prints as -1, so -1 in the expected texts means no style.
constexpr ElementId none, A(101), B(102), C(103), invisible(8), notSilhouette(9);

// "-1 0.2:101 0.7:-1": the styles and where they begin
std::string toText(RetouchTableRec const& record) {
  // Segment -1 lies before the first break and has no place of its own, so its style is printed
  // alone. Break i begins segment i, and a record with n breaks has n + 1 segments.
  std::string text = std::to_string(record.getGStyleId(-1).asInteger());
  for (int i = 0; i < record.numBreaks(); ++i) {
    ElementId style;
    double start;
    record.getSegment(i, &style, &start, nullptr);
    char place[40];
    std::snprintf(place, sizeof place, " %g:%d", start, style.asInteger());
    text += place;
  }
  return text;
}

struct Change {
  double at;
  ElementId style;
};
// Changes may come in any order, as breakSegment puts a break where its parameter belongs. Of two
// changes at the same place the later one ends up in front, because a new break goes before an
// equal one.
RetouchTableRec makeRecord(ElementId base, std::initializer_list<Change> changes) {
  RetouchTableRec record;
  record.setGStyleId(-1, base);
  for (Change const& change : changes) {
    record.breakSegment(change.at);
    int ends[2];
    // A parameter that lies on a break counts as the end of the segment before it. ends[0] is
    // therefore the segment that ends at the new break and ends[1] the one that begins there,
    // which gets the style.
    record.whichSegment(change.at, ends);
    record.setGStyleId(ends[1], change.style);
  }
  return record;
}

Pick pick(int element, std::initializer_list<int> tags = {}) {
  Pick result{ElementId(element)};
  for (int tag : tags) result.pushTag(tag);
  return result;
}

// The element of the other document is pushed as a tag behind the link; a key made from this pick
// still reports it as its element.
Pick linked(int link, int symbol, int element) {
  Pick result{ElementId(link)};
  result.setKvoLink(ElementId(symbol));
  result.pushTag(element);
  return result;
}

std::string list(crs::Set<ElementId> const& ids) {
  std::string text;
  for (ElementId const id : ids) text += std::to_string(id.asInteger()) + " ";
  return text;
}

class RetouchRecordTest : public HostTest {};
class RetouchTableTest : public HostTest {
protected:
  void set(Pick const& pick, ElementId style, RetouchTableKey::PickPart part = RetouchTableKey::Whole) {
    table.setGStyleId({pick, part}, style);
  }
  int numRecords() const { return int(std::distance(std::as_const(table).begin(), std::as_const(table).end())); }
  RetouchTable table{invisible, notSilhouette};
};

}

TEST_F(RetouchRecordTest, FindsTheSegmentAtAParameter) {
  // The breaks are given backwards and must come out sorted: none up to 0.3, A up to 0.6, then B.
  RetouchTableRec const record = makeRecord(none, {{0.6, B}, {0.3, A}});
  struct {
    double t;
    ElementId style;
    int segment;
  } const cases[] = {{0, none, -1}, {0.3, none, -1}, {0.31, A, 0}, {0.6, A, 0}, {0.7, B, 1}, {1, B, 1}};
  for (auto const& c : cases) {
    int ends[2];
    record.whichSegment(c.t, ends);
    // With a double getGStyleId takes a parameter, with an int the index of a segment. t has to be
    // a double, or 1 would ask for segment 1 instead of the end of the line.
    EXPECT_EQ(record.getGStyleId(c.t), c.style) << c.t;
    EXPECT_TRUE(ends[0] == c.segment && ends[1] == c.segment + 1) << c.t;
  }
  struct {
    int i;
    ElementId style;
    double start, end;
  } const segments[] = {{-1, none, 0, 0.3}, {0, A, 0.3, 0.6}, {1, B, 0.6, 1}, {2, none, 0, 0}, {-2, none, 0, 0}};
  for (auto const& s : segments) {
    // These start values occur in no expected row, so an index outside the record (2 or -2) passes
    // only if getSegment overwrites them with none, 0 and 0.
    ElementId style = C;
    double start = -5, end = -5;
    record.getSegment(s.i, &style, &start, &end);
    EXPECT_TRUE(style == s.style && start == s.start && end == s.end)
        << s.i << ": " << style.asInteger() << " " << start << " " << end;
  }
}

TEST_F(RetouchRecordTest, EditsSegments) {
  using Edit = void (*)(RetouchTableRec&);
  // As texts, two is "101 0.4:102 0.8:103" and four is "-1 0.2:101 0.4:102 0.6:103 0.8:-1".
  RetouchTableRec const empty, two = makeRecord(A, {{0.4, B}, {0.8, C}}),
                               four = makeRecord(none, {{0.2, A}, {0.4, B}, {0.6, C}, {0.8, none}});
  // updateSegmentEnd may drag a break over its neighbours; the segments it passes vanish, and it
  // returns the index the break has afterwards. Moving break 2 of four from 0.6 to 0.3 passes the
  // one at 0.4, so C now begins at 0.3 and the index is 1. deleteSegmentEnd joins the segments on
  // both sides of a break, and the joined segment has no style: deleting break 0 of two loses both
  // A and B.
  struct {
    char const* what;
    RetouchTableRec start;
    // A plain function pointer, so the lambdas below can capture nothing; what they need has to be
    // a constant of this file or come through the record.
    Edit edit;
    char const* expected;
  } const cases[] = {
      {"new, ends the wrong way round", empty,
       [](RetouchTableRec& r) {
         // The ends are put in order first. The break at 0.7 gets the style that was there before,
         // here none.
         r.newSegment(A, Arr<double>{0.7, 0.2}.data(), nullptr, nullptr);
       },
       "-1 0.2:101 0.7:-1"},
      {"new inside another", makeRecord(none, {{0.2, A}, {0.7, none}}),
       [](RetouchTableRec& r) {
         // A covered 0.2 to 0.7, so it has to go on at 0.5 where the new segment ends.
         r.newSegment(B, Arr<double>{0.4, 0.5}.data(), nullptr, nullptr);
       },
       "-1 0.2:101 0.4:102 0.5:101 0.7:-1"},
      {"new over others", four,
       [](RetouchTableRec& r) {
         // The break at 0.4 lies inside the new segment and goes; the one at 0.6 is its end and
         // keeps C. The neighbours at 0.2 and 0.3 both have A and yet stay apart, since joining
         // them is left to cleanUp.
         r.newSegment(A, Arr<double>{0.3, 0.6}.data(), nullptr, nullptr);
       },
       "-1 0.2:101 0.3:101 0.6:103 0.8:-1"},
      {"break before an equal place", two, [](RetouchTableRec& r) { r.breakSegment(0.4); },
       "101 0.4:-1 0.4:102 0.8:103"},
      {"move a little", makeRecord(none, {{0.2, A}, {0.4, B}}),
       [](RetouchTableRec& r) {
         // The end of segment 0 is also the beginning of segment 1, so B starts at 0.5 instead of
         // 0.4.
         r.moveSegment(0, Arr<double>{0.25, 0.5}.data(), nullptr, nullptr);
       },
       "-1 0.25:101 0.5:102"},
      {"move the last", makeRecord(none, {{0.2, A}}),
       [](RetouchTableRec& r) {
         // The last segment ran to the end of the line without a closing break. Ending it at 0.9
         // needs a new break, with no style behind it.
         r.moveSegment(0, Arr<double>{0.3, 0.9}.data(), nullptr, nullptr);
       },
       "-1 0.3:101 0.9:-1"},
      {"move the first", two,
       [](RetouchTableRec& r) {
         // The first segment has no break in front. Giving it a beginning makes one, even at 0,
         // and what lies before it is left without a style.
         r.moveSegment(-1, Arr<double>{0, 0.5}.data(), nullptr, nullptr);
       },
       "-1 0:101 0.5:102 0.8:103"},
      {"end forwards over the next", four, [](RetouchTableRec& r) { EXPECT_EQ(r.updateSegmentEnd(1, 0.7, 3), 1); },
       "-1 0.2:101 0.7:103 0.8:-1"},
      {"end backwards over one", four, [](RetouchTableRec& r) { EXPECT_EQ(r.updateSegmentEnd(2, 0.3, 3), 1); },
       "-1 0.2:101 0.3:103 0.8:-1"},
      {"end within its segments", four, [](RetouchTableRec& r) { EXPECT_EQ(r.updateSegmentEnd(1, 0.5, 3), 1); },
       "-1 0.2:101 0.5:102 0.6:103 0.8:-1"},
      {"delete the first place", two, [](RetouchTableRec& r) { r.deleteSegmentEnd(0); }, "-1 0.8:103"},
      {"delete the second place", two, [](RetouchTableRec& r) { r.deleteSegmentEnd(1); }, "101 0.4:-1"},
      {"indices outside", two,
       [](RetouchTableRec& r) {
         // The record has breaks 0 and 1, so 2 is outside for every call here. -1 names a segment
         // but no break: it has no end to delete or move, and no other pick or parameter. These
         // calls must leave the record as it was.
         r.deleteSegmentEnd(2);
         r.deleteSegmentEnd(-1);
         r.setGStyleId(2, B);
         r.moveSegment(2, Arr<double>{0, 1}.data(), nullptr, nullptr);
         EXPECT_EQ(r.updateSegmentEnd(-1, 0.5, 0), -1);
         EXPECT_TRUE(!r.getOtherPick(2) && !r.getOtherPick(-1) && r.getOtherParam(-1) == -1 &&
                     r.getGStyleId(2) == none);
       },
       "101 0.4:102 0.8:103"},
      {"clear", two, [](RetouchTableRec& r) { r.clear(); }, "-1"},
  };
  for (auto const& c : cases) {
    RetouchTableRec record = c.start;
    c.edit(record);
    EXPECT_EQ(toText(record), c.expected) << c.what;
  }
}

TEST_F(RetouchRecordTest, SnapsEndsToOtherLines) {
  Owner<Pick const> const picks[2] = {Owner<Pick const>(new Pick(ElementId(7))),
                                      Owner<Pick const>(new Pick(ElementId(8)))};
  RetouchTableRec record;
  // Sorting the ends must take their other parameters and picks along: 0.2 was given second, so
  // break 0 gets 0.9 and element 8.
  record.newSegment(A, Arr<double>{0.7, 0.2}.data(), Arr<double>{0.1, 0.9}.data(), picks);
  EXPECT_TRUE(record.getOtherPick(0)->getElemId() == ElementId(8) && record.getOtherParam(0) == 0.9);
  // Moving a break replaces its other parameter but keeps its pick.
  record.updateSegmentEnd(1, 0.8, 0.5);
  EXPECT_TRUE(record.getOtherPick(1)->getElemId() == ElementId(7) && record.getOtherParam(1) == 0.5);
}

TEST_F(RetouchRecordTest, CleansUp) {
  RetouchTableRec twice = makeRecord(none, {{0, A}, {0.5, B}, {0.5, A}, {1, C}});  // each comes before the equal one
  EXPECT_EQ(toText(twice), "-1 0:101 0.5:101 0.5:102 1:103");
  // Four breaks shrink to one. The break at 0 leaves nothing before it, so A becomes the first
  // style; the piece between the two breaks at 0.5 is empty; and nothing follows the break at 1.
  twice.cleanUp();
  EXPECT_EQ(toText(twice), "101 0.5:102");
  RetouchTableRec nothing = makeRecord(none, {{0.3, none}, {0.6, none}});
  // Neighbours of equal style are joined, here three without any style.
  nothing.cleanUp();
  EXPECT_EQ(toText(nothing), "-1");
  // Places are compared with a tolerance, styles exactly.
  EXPECT_EQ(makeRecord(A, {{0.5, B}}), makeRecord(A, {{0.5 + 1e-12, B}}));
  EXPECT_FALSE(makeRecord(A, {{0.5, B}}) == makeRecord(C, {{0.5, B}}));
}

TEST_F(RetouchTableTest, OrdersKeysByElement) {
  // Element ids decide first, so everything about element 5 stands between 4 and 6. Within it come
  // the whole element, its cut part, what is reached through the link, and then the tags, compared
  // one after the other: 1 before 1-2 before 2.
  RetouchTableKey const ascending[] = {
      RetouchTableKey(pick(4, {9})),      RetouchTableKey(pick(5)),           {pick(5), RetouchTableKey::FirstCutType},
      RetouchTableKey(linked(5, 70, 40)), RetouchTableKey(linked(5, 60, 41)), RetouchTableKey(pick(5, {1})),
      RetouchTableKey(pick(5, {1, 2})),   RetouchTableKey(pick(5, {2})),      RetouchTableKey(pick(6))};
  int const count = int(std::size(ascending));
  // Both directions and each key against itself are tried, so an order that calls a key less than
  // itself fails as well.
  for (int i = 0; i < count; ++i)
    for (int k = 0; k < count; ++k) EXPECT_EQ(ascending[i].isLessThan(ascending[k]), i < k) << i << " " << k;
  // The symbol of a link does not count: keys that differ only in 60 and 70 are neither less nor
  // greater, so a table takes them for the same key. That is also why 70-40 can stand before 60-41
  // above.
  EXPECT_FALSE(RetouchTableKey(linked(5, 70, 40)) < RetouchTableKey(linked(5, 60, 40)) ||
               RetouchTableKey(linked(5, 60, 40)) < RetouchTableKey(linked(5, 70, 40)));
  EXPECT_EQ(ascending[7].getWholeElemKey(), ascending[1]);
}

TEST_F(RetouchTableTest, AnElementReplacesItsParts) {
  set(pick(5, {1}), A);
  set(pick(5, {1}), B, RetouchTableKey::FirstCutType);
  set(pick(6, {1}), A);
  set(pick(5), C);
  // Styling the whole of element 5 has dropped the two records of its part 1, so one record is
  // left for 5 and one for 6.
  EXPECT_EQ(numRecords(), 2);
  RetouchTableRec const* record = nullptr;
  EXPECT_EQ(table.getGStyleId(pick(5), &record), C);
  EXPECT_TRUE(record && record == table.getRec(pick(5)));
  set(pick(5, {1}), A);
  set(pick(5), none);
  // Setting no style on the whole element removes its own record and those of its parts.
  EXPECT_FALSE(table.isElementRetouched(ElementId(5)));
  EXPECT_TRUE(table.isElementRetouched(ElementId(6)));

  // The break leaves A in front of 0.5 and no style behind it, so the record has no single style
  // any more.
  table.getOrCreateRec(pick(6, {1})).breakSegment(0.5);
  EXPECT_EQ(table.getGStyleId(pick(6, {1}), &record), none);  // several styles: look into the record
  EXPECT_EQ(record->numBreaks(), 1);
  EXPECT_EQ(table.getGStyleId(pick(6, {1}), 0.2), A);
  // A failed lookup must also reset the pointer, which still holds the record found before.
  EXPECT_EQ(table.getGStyleId(pick(6, {2}), &record), none);
  EXPECT_EQ(record, nullptr);
}

TEST_F(RetouchTableTest, TakesKeysOfItsOwn) {
  set(pick(5), A);
  set(pick(5, {1}), B);
  set(pick(6), B);
  // The key passed in is the one stored in the table, and the call drops records of that element.
  // An implementation that goes on reading the key after erasing its entry fails here.
  table.setGStyleId(table.begin()->first, C);
  EXPECT_EQ(std::distance(table.begin(), table.end()), 2);
  EXPECT_EQ(table.getGStyleId(pick(5), nullptr), C);
  table.overrideElement(table.begin()->first);
  EXPECT_EQ(table.begin()->first, RetouchTableKey(pick(6)));
}

TEST_F(RetouchTableTest, FindsWhatBelongsTogether) {
  EXPECT_FALSE(table.isElementRetouched(ElementId(5)) || table.isAnyPartRetouched(pick(5)) ||
               table.isOnRetouchedBranch(pick(5)));
  set(pick(5, {1, 2}), A, RetouchTableKey::FirstCutType);
  set(pick(7), A);
  // "element" holds as soon as anything of the element has a record. "anyPart" wants this very
  // pick, with whatever PickPart: 5-1-2 counts though only its cut part is set. "branch" also
  // takes what lies above or below a record, so 5-1 and 5-1-2-3 count, but 5-3 beside it does not.
  struct {
    Pick pick;
    bool element, anyPart, branch;
  } const cases[] = {{pick(5), true, false, true},         {pick(5, {1}), true, false, true},
                     {pick(5, {1, 2}), true, true, true},  {pick(5, {1, 2, 3}), true, false, true},
                     {pick(5, {3}), true, false, false},   {pick(6), false, false, false},
                     {pick(7, {1, 2}), true, false, true}, {pick(7), true, true, true},
                     {pick(8), false, false, false}};
  for (auto const& c : cases) {
    std::string const what =
        std::to_string(c.pick.getElemId().asInteger()) + " with tags: " + std::to_string(c.pick.numTags(0));
    EXPECT_EQ(table.isElementRetouched(c.pick.getElemId()), c.element) << what;
    EXPECT_EQ(table.isAnyPartRetouched(c.pick), c.anyPart) << what;
    EXPECT_EQ(table.isOnRetouchedBranch(c.pick), c.branch) << what;
  }
  // Made outside the lambda so that its own allocations aren't counted; the two lookups must do
  // without any.
  RetouchTableKey const key(pick(5, {1, 2}));
  EXPECT_EQ(gfx::countAllocations([&] {
              table.getRec(key);
              table.getGStyleId(key, nullptr);
            }),
            0u);
}

TEST_F(RetouchTableTest, DividesLinesIntoTwoPasses) {
  // A line goes into the regular pass if some segment has no style or notSilhouette, and into the
  // retouch pass if some segment has a real style. One with both kinds is drawn in both passes,
  // and invisible alone in neither.
  struct {
    RetouchTableRec record;
    bool regular, retouch;
  } const cases[] = {{makeRecord(none, {}), true, false},
                     {makeRecord(notSilhouette, {}), true, false},
                     {makeRecord(invisible, {}), false, false},
                     {makeRecord(A, {}), false, true},
                     {makeRecord(invisible, {{0.5, A}}), false, true},
                     {makeRecord(A, {{0.5, none}}), true, true}};
  for (auto const& c : cases) {
    EXPECT_EQ(table.recDrawnInRegularPass(&c.record), c.regular) << toText(c.record);
    EXPECT_EQ(table.recDrawnInRetouchPass(&c.record), c.retouch) << toText(c.record);
  }
  // A line without a record is an ordinary line.
  EXPECT_TRUE(table.recDrawnInRegularPass(nullptr) && !table.recDrawnInRetouchPass(nullptr));

  set(pick(7), A);
  set(pick(5, {1}), A);
  set(pick(5, {2}), B);
  set(pick(6, {1}), invisible);
  // 7-3 has no record itself but belongs to element 7, which has one.
  EXPECT_TRUE(table.pickOrElemDrawnInRetouchPass(pick(7, {3})) && table.pickOrElemDrawnInRetouchPass(pick(5, {1})));
  // Element 5 has styled parts only, which doesn't make the element as a whole a retouched one.
  EXPECT_FALSE(table.pickOrElemDrawnInRetouchPass(pick(5)) || table.pickOrElemDrawnInRetouchPass(pick(6, {1})));
  Arr<ElementId> elements{ElementId(1)};
  // The ids are added to what the array holds, so 1 stays in front. Element 5 is listed once for
  // its two parts, and 6 is missing because its only style is invisible.
  table.getRetouchPassElementIds(&elements);
  EXPECT_EQ(elements, (Arr<ElementId>{ElementId(1), ElementId(5), ElementId(7)}));
}

TEST_F(RetouchTableTest, CleansUpRecords) {
  table.getOrCreateRec(pick(5)).breakSegment(0.5);
  table.getOrCreateRec(pick(6)).setGStyleId(-1, A);
  // Both halves of the first record have no style, so cleaning leaves nothing of it and the whole
  // entry goes.
  auto const next = table.cleanUpRecAndAdvance(table.begin());
  EXPECT_EQ(next, table.begin());  // the first is gone
  // This record has a style and stays; the pick after it has no record, which must do no harm.
  table.cleanUpRec(pick(6));
  table.cleanUpRec(pick(9));
  EXPECT_EQ(numRecords(), 1);
  // There is nothing to clean at the end, so the call reports it and returns the end again.
  EXPECT_EQ(table.cleanUpRecAndAdvance(table.end()), table.end());
  EXPECT_NE(host.takeReports().find("line 272 of GraphUtil/RetouchTable"), std::string::npos);
}

TEST_F(RetouchTableTest, IsStoredAndCompared) {
  set(pick(5, {1}), A, RetouchTableKey::FirstCutType);
  table.getOrCreateRec(linked(5, 60, 40)).newSegment(B, Arr<double>{0.25, 0.5}.data(), nullptr, nullptr);
  gfx::StoredData const stored = gfx::storeObject(table);
  Owner<RetouchTable> read;
  ASSERT_EQ(gfx::readObject(stored, &read), ErrNone);
  EXPECT_EQ(*read, table);
  // Only the copy is changed, which shows that it shares nothing with the table and that the
  // comparison looks at the records.
  read->setGStyleId(pick(5, {1}), C);
  EXPECT_FALSE(*read == table);

  RetouchTable emptied(table);
  // clear drops the records but keeps the two special styles, so the result equals an empty table
  // made with them and differs from a default one.
  emptied.clear();
  EXPECT_EQ(emptied, RetouchTable(invisible, notSilhouette));
  EXPECT_FALSE(emptied == RetouchTable());
}

TEST_F(RetouchTableTest, OnlyCutEdgesHaveAPart) {
  GLine const line;
  EXPECT_EQ(RetouchTableKey::getPartFromGNode(&line), RetouchTableKey::Whole);
  EXPECT_EQ(RetouchTableKey::getPartFromGNode(nullptr), RetouchTableKey::Whole);
  EXPECT_EQ(RetouchTableKey::getPartFromEdge(nullptr), RetouchTableKey::Whole);
  PlaneFace faces[2];
  BodyEdge edge;
  edge.setFace(1, &faces[1]);
  // Cut types 1 to 4 give the part one higher, as 1 gives 2 and 4 gives 5. 0 and 5 give 0, which
  // is Whole.
  struct {
    int cutType, part;
  } const cases[] = {{0, 0}, {1, 2}, {4, 5}, {5, 0}};
  for (auto const& c : cases) {
    faces[1].setCutType(GFace::CutType(c.cutType));
    EXPECT_EQ(RetouchTableKey::getPartFromGNode(&edge), c.part) << c.cutType;
  }
  // With a cut type on both faces, face 0 decides: its 3 gives part 4, where the 1 of the other
  // face would give 2. Until here the edge had only face 1, and that was enough.
  edge.setFace(0, &faces[0]);
  faces[0].setCutType(GFace::CutType(3));
  faces[1].setCutType(GFace::CutType(1));
  EXPECT_EQ(RetouchTableKey::getPartFromEdge(&edge), 4);
}

// --- When the rest of the model changes

TEST_F(RetouchTableTest, DropsWhatIsDeleted) {
  // The first end is snapped to element 50, the second to an empty pick, which stands for no
  // element.
  Owner<Pick const> const ends[2] = {Owner<Pick const>(new Pick(ElementId(50))), Owner<Pick const>(new Pick)};
  RetouchTableRec& snapped = table.getOrCreateRec(pick(5, {1}));
  snapped.newSegment(A, Arr<double>{0.2, 0.6}.data(), nullptr, ends);
  snapped.setGStyleId(1, B);
  set(pick(6, {1}), C);
  set(linked(7, 60, 50), A);  // element 50 of another document

  crs::Set<ElementId> styles, others, elements;
  table.addDeletionParents(nullptr, &styles, nullptr);
  EXPECT_EQ(list(styles), "8 9 ");
  // Besides the styles in use, the others include the elements that have records, element 50 that
  // an end is snapped to, and 60, the symbol of the link.
  table.addDeletionParents(nullptr, &styles, &others);
  EXPECT_EQ(list(others), "5 6 7 50 60 101 102 103 ");
  table.getAllRetouchedOrSnappedTo(&elements);
  // -1 comes from the empty pick of the second end.
  EXPECT_EQ(list(elements), "-1 5 6 7 50 ");

  auto const isDeleted = [](ElementId id) { return id == ElementId(50) || id == C; };
  // With true the table only tells whether it would change, and all three records are still there.
  EXPECT_TRUE(table.updateForDeletion(nullptr, isDeleted, true));
  EXPECT_EQ(numRecords(), 3);
  // Now it does change. The record of element 6 goes with its style C, and the segment that began
  // at the end snapped to 50 disappears from the line. The linked record stays, because its 50 is
  // an element of another document.
  EXPECT_FALSE(table.updateForDeletion(nullptr, isDeleted, false));
  EXPECT_EQ(numRecords(), 2);
  EXPECT_EQ(toText(*table.getRec(pick(5, {1}))), "-1 0.6:102");
  // B was the last style on the line of element 5, so the record goes too and only the linked one
  // is left.
  EXPECT_FALSE(table.updateForDeletion(
      nullptr, [](ElementId id) { return id == invisible || id == B; }, false));
  EXPECT_EQ(numRecords(), 1) << "nothing was left of the line";
  EXPECT_NE(host.takeReports().find("line 451 of GraphUtil/RetouchTable"), std::string::npos);
  EXPECT_FALSE(RetouchTable().updateForDeletion(nullptr, isDeleted, true));
}

TEST_F(RetouchTableTest, FollowsItsStyles) {
  table.getOrCreateRec(pick(5)) = makeRecord(A, {{0.5, B}});
  crs::Map<ElementId, ElementId> map;
  map[A] = C;
  // A style the map doesn't know becomes none, and the map gets an entry saying so: it is changed
  // by the call as well as read.
  table.remapGStyleIds(map);
  EXPECT_EQ(toText(*table.getRec(pick(5))), "103 0.5:-1");
  EXPECT_TRUE(map.contains(B) && map[B] == none);
  crs::Set<ElementId> styles;
  table.getAllGStyleIds(&styles);
  EXPECT_EQ(list(styles), "-1 103 ");
  // The table's own invisible style isn't in the map either, but it keeps its id.
  EXPECT_TRUE(table.isInvisible(invisible));
}

TEST_F(RetouchTableTest, TakesRecordsOfOtherTables) {
  set(pick(20), C);
  set(linked(20, 60, 40), A, RetouchTableKey::FirstCutType);
  set(linked(21, 60, 40), B);
  RetouchTable inLink;
  // Only what lies behind link 20 is taken over, with its part, and its key then names element 40
  // directly. The record of 20 itself and that of link 21 stay behind.
  table.injectForeignRecs(inLink, ElementId(20));
  ASSERT_EQ(std::distance(inLink.begin(), inLink.end()), 1);
  RetouchTableKey const& key = inLink.begin()->first;
  EXPECT_TRUE(key.getElementId() == ElementId(40) && key.getPart() == RetouchTableKey::FirstCutType);
  EXPECT_EQ(key.getPick().getElemId(), none) << "still of another document";

  RetouchTable other;
  other.setGStyleId(pick(20), A);
  other.setGStyleId(pick(22), A);
  // Where both tables have a key, the one inserted into wins: 20 keeps C, and only 22 is new.
  table.insert(other);
  EXPECT_EQ(numRecords(), 4);
  EXPECT_EQ(table.getGStyleId(pick(20), nullptr), C);
}

// Three former layouts went by picks alone.
TEST_F(RetouchTableTest, ReadsFormerTables) {
  // Turns a freshly stored empty table into a former one: lower the version, take out the present
  // fields, put in the former map. What is read back then replaces the fixture's table.
  auto const read = [this](char const* name, auto const& former) {
    gfx::StoredData data = gfx::storeObject(RetouchTable());
    gfx::StoredPart& part = data.part("RetouchTable");
    part.version = 2;
    part.remove("m_lineworkMap4");
    part.remove("m_bFaceRecsUpgraded");
    part.set(name, former);
    // The map of plain styles holds no records, so looking for their parts throws out_of_range;
    // that is expected and ends nothing.
    for (int i = 0; i < former.size(); ++i) {  // records called their style something else
      try {
        EXPECT_TRUE(data.part("RetouchTableRec", i).rename("m_gStyleId", "gStyleId"));
      } catch (std::out_of_range const&) {}
    }
    Owner<RetouchTable> result;
    EXPECT_EQ(gfx::readObject(data, &result), ErrNone);
    table = *result;
  };
  crs::Map<Pick, ElementId> styles;
  styles[pick(7)] = A;
  // An entry without a style is not worth a record, so three entries become two records.
  styles[pick(7, {1})] = none;
  styles[pick(8, {1})] = B;
  read("m_retouchMap", styles);
  EXPECT_EQ(numRecords(), 2);
  EXPECT_TRUE(table.getGStyleId(pick(7), nullptr) == A && table.getGStyleId(pick(8, {1}), nullptr) == B);
  EXPECT_FALSE(table.areFaceRecsUpgraded());

  crs::Map<Pick, RetouchTableRec> records;
  read("m_lineworkMap", records);
  // With no records there is nothing to upgrade, so an empty former table counts as upgraded at
  // once, while one with records does not.
  EXPECT_TRUE(table.areFaceRecsUpgraded() && numRecords() == 0);
  records[pick(5, {1})] = makeRecord(A, {{0.5, B}});
  records[pick(6)] = makeRecord(C, {});
  for (char const* name : {"m_lineworkMap", "m_lineworkMap3"}) {
    read(name, records);
    ASSERT_EQ(numRecords(), 2) << name;
    EXPECT_EQ(toText(*table.getRec(pick(5, {1}))), "101 0.5:102") << name;
    EXPECT_EQ(toText(*table.getRec(pick(6))), "103") << name;
    EXPECT_FALSE(table.areFaceRecsUpgraded());
  }
}
