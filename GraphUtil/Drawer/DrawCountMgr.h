#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/MapAndSet.h"
#include <cstdint>

class StyleSettings;

// Kinds of drawing work. Those in a row below another one are parts of it.
enum DrawCountType : int {
  DrawCount_Other,  // counted, but in no report
  DrawCount_GRep,
  DrawCount_GFace,
  DrawCount_GFaceTriangle,
  DrawCount_SilhouetteCalc,
  DrawCount_SilhouetteDraw,
  DrawCount_GFilling,
  DrawCount_GCurve,
  DrawCount_GCurvePts,
  DrawCount_GEdge,
  DrawCount_GEdgePts,
  DrawCount_SkippedGFace,
  DrawCount_GPolyLine,
  DrawCount_GPolyLinePts,
  DrawCount_GPolyMesh,
  DrawCount_GPolyMeshTriangle,
  DrawCount_Opaque,
  DrawCount_Transparent,
};

struct DrawCountData {  // by kind of work
  static constexpr int numTypes = DrawCount_Transparent + 1;
  int instances[numTypes] = {};     // how often it was done
  int counts[numTypes] = {};        // how much, as the work itself says
  int milliseconds[numTypes] = {};  // how long it took
};
using DrawCountDataMap = crs::Map<int, DrawCountData>;  // by category

// Finds out for the application where the time of a draw goes. Whoever draws keeps a DrawCountTicket for as long as a
// piece of work takes; at the end there is a report in the journal and the log. For one thread.
class DrawCountMgr {
public:
  void init(AString const& title);  // starts again
  // Writes the report. settings, for the names of categories, may be null
  void dump(StyleSettings const* settings) const;
  void dumpDrawCountData(AString const& label, DrawCountData const& data) const;
  void tail() const;

  AString const& getTitle() const { return m_title; }
  DrawCountData const& getDrawCountData() const { return m_data; }
  DrawCountDataMap const& getDrawCountDataMap() const { return m_byCategory; }
  int getCategoryId() const { return m_categoryId; }
  void setCategoryId(int id) { m_categoryId = id; }  // whose work follows

  static bool getVerbose() { return s_bVerbose; }  // reports are written
  static void setVerbose(bool on) { s_bVerbose = on; }
  static bool getVerboseByCategory() { return s_bVerboseByCategory; }  // each category is also counted by itself
  static void setVerboseByCategory(bool on) { s_bVerboseByCategory = on; }

private:
  friend class DrawCountTicket;
  template<class Book> void book(Book const& book) {
    book(m_data);
    if (s_bVerboseByCategory) book(m_byCategory[m_categoryId]);
  }
  static inline bool s_bVerbose = false, s_bVerboseByCategory = false;
  AString m_title;
  DrawCountData m_data;
  std::uint32_t m_startTime = 0;
  int m_categoryId = 0;
  DrawCountDataMap m_byCategory;
};
extern DrawCountMgr theDrawCountMgr;

// Stands for a piece of work as long as it lives.
class DrawCountTicket {
public:
  DrawCountTicket(DrawCountMgr* mgr, DrawCountType type);
  ~DrawCountTicket();
  void inc(int amount);
private:
  DrawCountMgr* m_mgr;
  DrawCountType m_type;
  std::uint32_t m_startTime;
};
