/*
 * Measures drawing work and writes the sums as a report. init clears the manager and starts the
 * clock; tickets then book counts and times, in total and, if wanted, by category; dump writes the
 * tables and the time that the parts don't account for. setCategoryId decides where bookings go
 * until it is called again. Without verbose the counting goes on, but nothing is written.
 */
#include "GraphUtil/Drawer/DrawCountMgr.h"
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/threads/MessageLoop.h"
#include <cstdarg>

DrawCountMgr theDrawCountMgr;

namespace {

// In the order of DrawCountType, which is the index. A kind added there without a label here would
// leave a null pointer at the end for %s.
constexpr char const* labels[DrawCountData::numTypes] = {
    "",
    "GRep               ",
    "GFace              ",
    "    GFaceTriangle      ",
    "    Silhouette Calc    ",
    "    Silhouette Draw    ",
    "    GFilling           ",
    "GCurve             ",
    "    GCurvePts          ",
    "GEdge              ",
    "    GEdgePts           ",
    "SkippedGFace       ",
    "GPolyLine          ",
    "    GPolyLinePts       ",
    "GPolyMesh          ",
    "    GPolyMeshTriangle  ",
    "Opaque Items       ",
    "Transparent Items  ",
};

void writeLine(AString const& line) {
  if (!DrawCountMgr::getVerbose()) return;
  // The line goes in as an argument, so a percent sign in a title or category name isn't taken for
  // a format.
  JournalData::fyiComment("%s", line.toUtf8().c_str());
  dbgPrintf("%s\n", line.toUtf8().c_str());
}
void writeBanner() { writeLine("### DrawCountMgr ######################################################"); }

AString nameOfCategory(StyleSettings const* settings, int id) {
  CategoryTableInterface const* const table = settings ? settings->getCategoryTable() : nullptr;
  Category const* const category = table ? table->getCategory(ElementId(id)) : nullptr;
  return category ? category->getName() : AString::format("categoryid = %d", id);
}

}

void DrawCountMgr::init(AString const& title) {
  writeBanner();
  *this = DrawCountMgr();
  // Set after the reset above, which empties all counts but leaves the static verbose switches.
  // Work before the first setCategoryId is booked under -1.
  m_title = title;
  m_startTime = GetTickCount();
  m_categoryId = -1;
}
void DrawCountMgr::tail() const { writeBanner(); }

void DrawCountMgr::dump(StyleSettings const* settings) const {
  dumpDrawCountData(AString::format("::: MAIN ::: %s ", m_title.toUtf8().c_str()), m_data);
  if (s_bVerboseByCategory)
    for (auto const& [id, data] : m_byCategory) dumpDrawCountData(nameOfCategory(settings, id), data);
  tail();
}

void DrawCountMgr::dumpDrawCountData(AString const& label, DrawCountData const& data) const {
  writeLine(AString::format("### DrawCountMgr : %s #############################", label.toUtf8().c_str()));
  for (int type = DrawCount_GRep; type < data.numTypes; ++type)
    writeLine(AString::format("### %s : %d instances : %d counts : %d ms", labels[type], data.instances[type],
                              data.counts[type], data.milliseconds[type]));

  // Unsigned subtraction stays right when the tick counter wraps: from 0xFFFFFFF0 to 0x10 are 32
  // ms. A category's report shows the span since init as well, not one of its own.
  int const span = int(GetTickCount() - m_startTime);
  int const* const ms = data.milliseconds;
  writeLine(AString::format(
      "### DrawCountMgr dump --------------------------------------------------- Total Span = %d ms", span));
  // What each kind of work took beside its parts
  auto const writeRest = [](char const* what, int whole, int parts) {
    writeLine(AString::format("### %s = %d - %d = %d ms", what, whole, parts, whole - parts));
  };
  writeRest("Span - GRep", span, ms[DrawCount_GRep]);
  // With 100 ms for GRep and 40, 10, 20 and 5 for the parts, the line ends in 100 - 75 = 25 ms.
  // Nested tickets of one kind each book their full time, so a rest can be negative.
  writeRest("GRep - (GFace + GCurve + GEdge + GPolyMesh)", ms[DrawCount_GRep],
            ms[DrawCount_GFace] + ms[DrawCount_GCurve] + ms[DrawCount_GEdge] + ms[DrawCount_GPolyMesh]);
  writeRest("GFace - (GFaceTriangle + Silhouette Calc + Silhouette Draw + GFilling)", ms[DrawCount_GFace],
            ms[DrawCount_GFaceTriangle] + ms[DrawCount_SilhouetteCalc] + ms[DrawCount_SilhouetteDraw] +
                ms[DrawCount_GFilling]);
  writeRest("GPolyMesh - (GPolyMeshTriangle)", ms[DrawCount_GPolyMesh], ms[DrawCount_GPolyMeshTriangle]);
}

DrawCountTicket::DrawCountTicket(DrawCountMgr* mgr, DrawCountType type)
  : m_mgr(mgr), m_type(type), m_startTime(GetTickCount()) {}
DrawCountTicket::~DrawCountTicket() {
  int const elapsed = int(GetTickCount() - m_startTime);
  // Books under the category that is set now, which need not be the one at the start. The manager
  // must outlive the ticket.
  m_mgr->book([&](DrawCountData& data) {
    ++data.instances[m_type];
    data.milliseconds[m_type] += elapsed;
  });
}
void DrawCountTicket::inc(int amount) {
  // Adds to the amount alone; the instance is counted when the ticket ends.
  m_mgr->book([&](DrawCountData& data) { data.counts[m_type] += amount; });
}
