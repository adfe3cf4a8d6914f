/*
 * Checks the text form of picks, which names elements by stable ids so that it can be turned back
 * into a pick. A small converter between ids and stable ids serves all tests. They go through
 * fixed pairs of text and pick, texts that must be refused, and a long run of random texts where
 * whatever parses must survive another round. The last test starts from real nodes instead: it
 * makes a pick of a path through a link and two instances, writes it, parses it and searches the
 * tree for the node.
 */
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GraphUtil/Picking/StableElementIdConverterInterface.h"
#include "GraphUtil/Traversal/PickFinder.h"
#include "platform/foundation/Exceptions.h"
#include "platform/geometry/Trf.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/GraphUtil/Picking/Picks.h"
#include "tests/support/NodeInfos.h"
#include <random>

namespace {

// The elements 1 ... 399 have stable ids: "E5". That of 12 looks like a number.
class Converter : public StableElementIdConverterInterface {
public:
  // An empty string says that the element has no stable id, which makes the conversion of a pick
  // fail.
  AString getStableId(ElementId element) const override {
    int const id = element.asInteger();
    return id < 1 || id > 399 ? AString() : id == 12 ? "900" : AString::format("E%d", id);
  }
  // The id read from the text must itself have a stable id, so E400 gives an invalid one. E12 is
  // accepted although 12 is written as 900.
  ElementId getElementId(AString stableId) const override {
    int id = -1;
    if (stableId == "900") return ElementId(12);
    if (stableId.left(1) != "E" || !stableId.mid(1, stableId.size()).toInt(&id)) return ElementId();
    return getStableId(ElementId(id)).empty() ? ElementId() : ElementId(id);
  }
};

class PickTextTest : public HostTest {
protected:
  std::string stable(Pick const& pick) const { return pick.convertToStableRepresentation(converter).toUtf8(); }
  Owner<Pick> parse(char const* text) const { return Pick::parseFromStableRepresentation(converter, text); }
  // Returns the message of the refusal, or an empty text if the call went through. Exceptions of
  // other kinds are not caught and fail the test.
  template<class F> static std::string refusal(F const& call) {
    try {
      call();
    } catch (ApplicationException const& e) { return e.what(); }
    return "";
  }
  Converter converter;
};

}

TEST_F(PickTextTest, LeadsThereAndBack) {
  struct {
    char const* stable;
    char const* brief;
    Pick pick;
  } cases[] = {
      {"", "EMPTY", Pick()},
      {"E5", "5", pickOf({5})},
      {"E5:7:9:LINEAR/2", "5-7-9-LINE-2", pickOf({5, 7, 9})},
      {"E5:7:SURFACE", "5-7-FACE", pickOf({5, 7})},
      {"E8:6:CUT_EDGE/1/3", "8-6-CUTEDGE#3-1", pickOf({8, 6})},
      {"E8:6:CUT_EDGE/4", "8-6-CUTEDGE#4", pickOf({8, 6})},
      {"E8:6:SUBELEMENT", "8-6-SUBELEM", pickOf({8, 6})},
      // the id of an element that looks like a number, first and after an instance; then a tag that is the same
      {"900:900:INSTANCE:900:3", "12-900-INST=12-3", pickOf({12, 900})},
      // numbers behind a link are ids of the other document
      {"E300:KVOLINK/E301:900:3:INSTANCE:900:4", "300-LINK-301=F900-3-INST=F900-4", Pick(ElementId(300))}};
  // The table holds the beginning of each pick, and the details are added here. The indices must
  // follow the order of the table.
  cases[2].pick.setLinear(2, nullptr);
  cases[3].pick.setSurface(-1, nullptr);
  cases[4].pick.setCutEdge(1, nullptr, 3);
  // Without a sub tag the text has a single number, which is the index: CUT_EDGE/4, as against
  // CUT_EDGE/1/3 for sub tag 1 and index 3.
  cases[5].pick.setCutEdge(-1, nullptr, 4);
  cases[6].pick.setSubelement();
  cases[7].pick.setInstance();
  // After the instance the first number is the element 12, written as 900, and 3 is its tag. The
  // 900 before the instance is a plain tag and is written as it is.
  for (int const tag : {12, 3}) cases[7].pick.pushTag(tag);
  cases[8].pick.setKvoLink(ElementId(301));
  // Behind the link 900 is taken as a number and not looked up as the stable id of 12, which the
  // F900 in the brief text shows.
  for (int const tag : {900, 3}) cases[8].pick.pushTag(tag);
  cases[8].pick.setInstance();
  for (int const tag : {900, 4}) cases[8].pick.pushTag(tag);
  for (auto const& c : cases) {
    EXPECT_EQ(stable(c.pick), c.stable);
    EXPECT_EQ(c.pick.toString().toUtf8(), c.brief);
    EXPECT_EQ(parse(c.stable)->toString().toUtf8(), c.brief) << c.stable;
    EXPECT_TRUE(parse(c.stable)->equalTo(c.pick)) << c.stable;
  }
}

TEST_F(PickTextTest, RefusesWhatNamesNoPick) {
  std::string const start = "Representation could not be successfully parsed";
  struct {
    char const* text;
    char const* why;
  } const cases[] = {{"E5::7", " (empty token)."},
                     {"E5:", " (empty token)."},
                     {":E5", " (empty token)."},
                     {"E5:LINEAR/1/2/3", " (multiple subtags)."},
                     {"E5:LINEAR/x", " (non-numeric subtag)."},
                     {"E5:LINE", "."},
                     {"E5:/2", "."},
                     {"LINEAR", "."},  // of nothing
                     {"E5:KVOLINK/E400", " or referenced element was not found in this document."}};
  for (auto const& c : cases) EXPECT_EQ(refusal([&] { parse(c.text); }), start + c.why) << c.text;
  // The other helper returns just the message, so the name of the parameter needs a handler of its
  // own.
  try {
    parse("x");
  } catch (ArgumentException const& e) { EXPECT_STREQ(e.getParameterName(), "rep"); }

  std::string const notFound = "Reference contained element ids not found in this document.";
  // 400 is the first id beyond the range of the converter. The same must be noticed when it is the
  // target of a link.
  EXPECT_EQ(refusal([&] { stable(Pick(ElementId(400))); }), notFound);
  Pick link(ElementId(300));
  link.setKvoLink(ElementId(400));
  EXPECT_EQ(refusal([&] { stable(link); }), notFound);
  ElemPick strange(ElementId(5));
  // Neither 6 nor -7 is a type that can be written. The brief text does not refuse them but leaves
  // the type out.
  strange.setSubPick(ElemPickType(6), nullptr);
  EXPECT_EQ(refusal([&] { stable(Pick(strange)); }), "Invalid pick type.");
  strange.setSubPick(ElemPickType(-7), nullptr);
  EXPECT_EQ(refusal([&] { stable(Pick(strange)); }), "Invalid pick type.");
  EXPECT_EQ(strange.toString(), AString("5"));
}

TEST_F(PickTextTest, SurvivesAnyText) {
  char const* const pieces[] = {"E5", "7",        "-1",       "900",        "LINEAR",      "SURFACE", "KVOLINK", "E301",
                                ":",  "INSTANCE", "CUT_EDGE", "SUBELEMENT", "99999999999", "/",       "x",       ":"};
  // The fixed seed gives the same random numbers in each run, so a failure can be repeated.
  std::minstd_rand random(1);
  int numPicks = 0;
  for (int i = 0; i < 20000; ++i) {
    std::string text = "E5";
    // Adds up to seven pieces, three out of four with a colon in front. The rest run into the
    // piece before them, which gives broken tokens as well.
    for (unsigned k = random() % 8; k > 0; --k) text += (random() % 4 ? ":" : "") + std::string(pieces[random() % 16]);
    // A refusal is a valid outcome and is swallowed here. A text that parses must give a pick with
    // content, and writing and parsing that pick must give an equal one.
    refusal([&] {
      Owner<Pick> const pick = parse(text.c_str());
      EXPECT_FALSE(pick->empty()) << text;
      EXPECT_TRUE(parse(stable(*pick).c_str())->equalTo(*pick)) << text;
      ++numPicks;
    });
  }
  // Makes sure that the checks above were reached often enough; a parser that refuses everything
  // would pass them.
  EXPECT_GT(numPicks, 1000);
  std::string const reports = host.takeReports();  // of tokens where they can't stand
  EXPECT_EQ(reports.find("Assertion"), std::string::npos);
}

// Element 5 of this document links element 77 of another one. There an instance of symbol 78 holds one of symbol 79,
// which is a body: each moves it by 10 feet.
TEST_F(PickTextTest, LeadsToFacesAndEdgesThroughLinksAndInstances) {
  Owner<Body> const made = extrude({{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}, Trf(), 1);
  // The element named host hides the fixture's member of that name within this test.
  GElement host, linked, outer, inner;
  host.setTag(5);
  linked.setTag(77);
  outer.setTag(78);
  inner.setTag(79);
  GBRep* const body = static_cast<GBRep*>(attach(inner, made->copyBRep().release()));
  GFace* const face = GFaceIter(body, false, false).data();
  face->setTag(30);
  GEdge* const edge = GEdgeIter(face).data();
  edge->setTag(25);

  Trf const step(XYZ(10, 0, 0));
  // Each info names its target, the step and an id. The three steps add up to the 30 expected
  // below. The link carries 301, the id in this document, while its target is element 77 of the
  // other one.
  TestInstInfo const innerInfo(&inner, step, 79), outerInfo(&outer, step, 78), linkInfo(&linked, step, 301);
  GNode* const innerInstance = attach(outer, new GInstance(&innerInfo));
  GNode* const outerInstance = attach(linked, new GInstance(&outerInfo));
  GNode* const link = attach(host, new GKvoLink(&linkInfo));
  innerInstance->setTag(3);
  outerInstance->setTag(2);
  link->setTag(1);

  // The body has no tag and leaves no trace in the text. The edge is named by its own tag 25,
  // without the 30 of the face it was taken from.
  struct {
    GNode* node;
    char const* text;
  } const cases[] = {{face, "E5:1:KVOLINK/E301:77:2:INSTANCE:78:3:INSTANCE:79:30:SURFACE"},
                     {edge, "E5:1:KVOLINK/E301:77:2:INSTANCE:78:3:INSTANCE:79:25:LINEAR"}};
  for (auto const& c : cases) {
    // The nodes are pushed from the top down, each instance or link followed by the element it
    // leads to, since the tag after it is read as that element.
    Pick pick;
    for (GNode const* node : std::initializer_list<GNode const*>{&host, link, &linked, outerInstance, &outer,
                                                                 innerInstance, &inner, body, c.node})
      pick.pushGNode(*node, -1, nullptr);
    EXPECT_EQ(stable(pick), c.text);
    Arr<GNode const*> path;
    bool isInInstance = false;
    Trf trf;
    // The last argument is needed for the edge, which a search by tags would otherwise not find.
    ASSERT_TRUE(findPickInGRep(host, *parse(c.text), path, &isInInstance, &trf, true));
    EXPECT_EQ(path.back(), c.node);
    EXPECT_TRUE(isInInstance);
    EXPECT_EQ(trf.getTranslation(), XYZ(30, 0, 0));
    // The pick already fits the tree, so upgrading succeeds and leaves its text as it was.
    EXPECT_TRUE(pick.upgrade(&host));
    EXPECT_EQ(stable(pick), c.text);
  }
}
