#pragma once
#include "GNodes/Fillings/GFillingHolder.h"
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"

class DBView;
class GFace;
class GNode;
class GRepHolder;
class GStyleStackOverrider;
class TweakTable;

// What only the application knows about elements in a view. Held by RefPtr. Worker threads ask it, so the answers have
// no side effects.
class GDrawProvider {
public:
  CLASS_ALLOCATION;
  explicit GDrawProvider(DBView* view) : m_dbView(view) {}
  virtual ~GDrawProvider() = default;
  virtual DBView* getDBView() const { return m_dbView; }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  // Nodes of the cleaned visible types that are drawn all the same. Asked for every such node. Null: none.
  virtual TweakTable const* getTweakTable(DBView const* view) const { return nullptr; }
  virtual bool isSelfConnected(ElementId element) const { return false; }
  // Hidden analysis picks apply in the view: nodes that the hidden-pick table names are skipped.
  virtual bool usesHiddenAVFPicks(DBView const* view) const { return false; }

  // Fillings of faces. An override id: -1 none (the face's own filling), -2 no filling at all. side 0 foreground, 1
  // background.
  virtual ElementId getFillingOverride(DBView const* view, GRepHolder const& record, GStyleStackOverrider const& styles,
                                       GStyleType type, int side) const {
    return ElementId();
  }
  // Makes the filling for any other override id. Null: no filling
  virtual RefPtr<GFillingHolder> createFillingHolder(DBView const* view, GFace const* face, ElementId overrideId,
                                                     bool background) const {
    return {};
  }

  // Hidden-line views. The stage first draws everything, then goes through the records again:
  // True: it is drawn again as it is, so that others never hide it. node may be null
  virtual bool isAlwaysVisible(DBView const* view, GNode const* node) const { return false; }
  // True: its hidden lines are drawn. Neither of the two: it isn't drawn again
  virtual bool isInHiddenLinePass(DBView const* view, GRepHolder const& record) const { return false; }
  // How they show, ...
  virtual StructHiddenViewDisplayType getHiddenViewDisplayType(DBView const* view, GRepHolder const& record) const {
    return StructHiddenView_None;
  }
  // ... and in which style; -1: none
  virtual ElementId getHiddenGStyleId(DBView const* view, GRepHolder const& record) const { return ElementId(); }
  // True: also lines that the element hides itself
  virtual bool showsLocallyHidden(ElementId element, DBView const* view) const { return false; }

  // True: a stage that draws on hardware puts its stencil overrider in front of the context
  virtual bool needsStenciling(DBView const* view) const { return false; }

  // Asked by the application itself
  virtual bool initializeForGapData(Arr<GRepHolder> const& records) { return false; }
  virtual bool getShowHiddenLinesViewParam() const { return false; }

private:
  mutable ThreadSafeReferenceCount m_refCount;
  DBView* m_dbView;
};
