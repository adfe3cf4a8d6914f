#include "GraphUtil/Picking/StableElementIdConverterInterface.h"
#include "platform/foundation/Exceptions.h"
#include "tests/GraphUtil/Picking/Picks.h"
#include "tests/support/HostTest.h"
#include <random>

namespace {

// The elements 1 ... 399 have stable ids: "E5". That of 12 looks like a number.
class Converter : public StableElementIdConverterInterface {
public:
  AString getStableId(ElementId element) const override {
    int const id = element.asInteger();
    return id < 1 || id > 399 ? AString() : id == 12 ? "900" : AString::format("E%d", id);
  }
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
  cases[2].pick.setLinear(2, nullptr);
  cases[3].pick.setSurface(-1, nullptr);
  cases[4].pick.setCutEdge(1, nullptr, 3);
  cases[5].pick.setCutEdge(-1, nullptr, 4);
  cases[6].pick.setSubelement();
  cases[7].pick.setInstance();
  for (int const tag : {12, 3}) cases[7].pick.pushTag(tag);
  cases[8].pick.setKvoLink(ElementId(301));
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
  try {
    parse("x");
  } catch (ArgumentException const& e) { EXPECT_STREQ(e.getParameterName(), "rep"); }

  std::string const notFound = "Reference contained element ids not found in this document.";
  EXPECT_EQ(refusal([&] { stable(Pick(ElementId(400))); }), notFound);
  Pick link(ElementId(300));
  link.setKvoLink(ElementId(400));
  EXPECT_EQ(refusal([&] { stable(link); }), notFound);
  ElemPick strange(ElementId(5));
  strange.setSubPick(ElemPickType(6), nullptr);
  EXPECT_EQ(refusal([&] { stable(Pick(strange)); }), "Invalid pick type.");
  strange.setSubPick(ElemPickType(-7), nullptr);
  EXPECT_EQ(refusal([&] { stable(Pick(strange)); }), "Invalid pick type.");
  EXPECT_EQ(strange.toString(), AString("5"));
}

TEST_F(PickTextTest, SurvivesAnyText) {
  char const* const pieces[] = {"E5", "7",        "-1",       "900",        "LINEAR",      "SURFACE", "KVOLINK", "E301",
                                ":",  "INSTANCE", "CUT_EDGE", "SUBELEMENT", "99999999999", "/",       "x",       ":"};
  std::minstd_rand random(1);
  int numPicks = 0;
  for (int i = 0; i < 20000; ++i) {
    std::string text = "E5";
    for (unsigned k = random() % 8; k > 0; --k) text += (random() % 4 ? ":" : "") + std::string(pieces[random() % 16]);
    refusal([&] {
      Owner<Pick> const pick = parse(text.c_str());
      EXPECT_FALSE(pick->empty()) << text;
      EXPECT_TRUE(parse(stable(*pick).c_str())->equalTo(*pick)) << text;
      ++numPicks;
    });
  }
  EXPECT_GT(numPicks, 1000);
  std::string const reports = host.takeReports();  // of tokens where they can't stand
  EXPECT_EQ(reports.find("Assertion"), std::string::npos);
}
