#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/geometry/Outline.h"

class DBView;
class GContextBitmapDrawInfo;
class GFacetedTopology;
class GFilterTestData;
class GNode;
class GOutlinerExclusionMgr;
class GRep;
template<class T> class Arr;

// Which node stands for the shared graphics that an outliner has come to.
enum GRepTraversalType : std::int32_t { GRepTraversal_Instance = 0, GRepTraversal_Component = 1 };

// Kinds of visibility as bits, so that an accumulator can take several.
struct GOutlinerVisTypeMask {
  // All but VisType_Never
  static constexpr std::uint32_t allVisible = 0xFFFFFF7F;
  static std::uint32_t convertToMask(VisibleType type);  // VisType_Cleaned and VisType_HiliteCleaned count as ordinary
};

// One box that an outliner makes, with the rules that say what belongs into it.
// The outliner hands it what each node contributes, in the frame where the walk has started or, below a container, in
// the container's own. Derived classes may look at that, or change it. Nothing that is referred to here is owned.
class GOutlinerAccumulator {
public:
  CLASS_ALLOCATION;
  // view: null for no particular one, then all is visible
  explicit GOutlinerAccumulator(DBView const* view = nullptr) : m_view(view) {}
  virtual ~GOutlinerAccumulator() = default;

  void setExclusionMgr(GOutlinerExclusionMgr const* exclusions) { m_exclusions = exclusions; }
  void setTraverseVisTypes(std::uint32_t mask) { m_visTypes = mask; }
  // True: there is something that has a place on the screen only
  bool ignoreBBoxBecauseOfScreenGraphics() const { return m_ignoreBBox; }

  virtual void drawPolyline(Arr<double[3]> const& points, double const* startParams, double const* endParams,
                            bool filled);
  virtual void drawLine(double const* p0, double const* p1, double const* params);
  virtual void drawPoint(double const* p);
  virtual void drawOutline(Outline const& box);  // axis by axis: a box without height widens the others
  virtual void drawPolymesh(GFacetedTopology const* mesh);
  virtual void drawBitmap(GContextBitmapDrawInfo const& info);  // reports a mistake: bitmaps have no size in the model

  // Graphics that many nodes share keep their box. It will do, unless this accumulator takes other nodes than that box
  // does.
  virtual bool needsNestedGRepTraversal(GRep const* graphics, GRepTraversalType type);
  // False when it won't do. Otherwise the box replaces the outline; queryOnly: it stays as it is.
  virtual bool proceessNestedGRepWithoutTraversal(GRep const* graphics, GRepTraversalType type, bool queryOnly);

protected:
  Outline& getOutline() { return m_outline; }
  int getInside() const { return m_inside; }          // how many containers are open around the present node
  bool isSuspended() const { return m_isSuspended; }  // takes nothing at the moment

private:
  friend class GOutliner;
  bool isExcluded(GNode const& node) const;
  DBView const* getDBView() const { return m_view; }
  GFilterTestData* getGFilterTestData() const { return m_filterTestData; }
  void setGFilterTestData(GFilterTestData* data) { m_filterTestData = data; }
  void setIgnoreBBoxBecauseOfScreenGraphics(bool on) { m_ignoreBBox = on; }
  bool setSuspended(bool on);  // answers the state before
  void pushInside() { ++m_inside; }
  void popInside() { --m_inside; }

  Outline m_outline;
  DBView const* m_view;
  Outline* m_extentHolder = nullptr;  // of the innermost open group: see GOutliner::HeldExtents
  int m_inside = 0;
  GFilterTestData* m_filterTestData = nullptr;  // null: whatever lies below filters counts
  bool m_ignoreBBox = false;
  GOutlinerExclusionMgr const* m_exclusions = nullptr;
  std::uint32_t m_visTypes = GOutlinerVisTypeMask::allVisible;
  bool m_isSuspended = false;
};
