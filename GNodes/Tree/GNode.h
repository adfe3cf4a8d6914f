#pragma once
#include "GNodes/Tree/GInfo.h"
#include "GNodes/Tree/GNodeType.h"
#include "platform/foundation/FriendOf.h"

class AString;
class GNodeViewSpecificData;
class GVisitor;

// In the public part of each node class that has a type of its own. A class without it counts as its base class.
#define DECLARE_GNODE_CLASS(Class)                                \
  DECLARE_RUNTIME_CLASS(Class);                                   \
  static constexpr GNodeType GNODE_CLASS_TYPE = GNodeType::Class; \
  GNodeType getGNodeType() const override { return GNODE_CLASS_TYPE; }

// Base of all graphic nodes. An element's graphics is a tree of them, owned from the root down.
// Nodes don't draw themselves: visitors (GVisitor) walk the tree and act by the type of each node.
class GNode : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GNode);
  CLASS_ALLOCATION;
  static constexpr GNodeType GNODE_CLASS_TYPE = GNodeType::GNode;

  GNode() = default;
  void dump(ADumpContext& out) const override;
  virtual GNodeType getGNodeType() const;  // every class answers its own; this one warns

  // Sub-nodes, 0 <= index < numSubNodes. Entries may be null.
  virtual int numSubNodes() const { return 0; }
  virtual GNode* getSubNode(int index) { return nullptr; }
  virtual GNode const* getSubNode(int index) const { return nullptr; }

  // Calls visitor.traverse for each sub-node. Nodes that stand for shared graphics (instances, links) hand those over
  // instead.
  virtual void traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const;

  // The node's record
  int getTag() const { return m_GInfo.getTag(); }  // names the node inside its tree; -1: no tag
  void setTag(int tag) { m_GInfo.setTag(tag); }
  bool hasValidTag() const { return getTag() != -1; }
  ElementId getGStyleId() const { return m_GInfo.getGStyleId(); }
  void setGStyleId(ElementId id) { m_GInfo.setGStyleId(id); }

#define FLAG(get, set, bit)                  \
  bool get() const { return m_GInfo.get(); } \
  void set(bool on) { m_GInfo.set(on); }
  GNODE_FLAGS(FLAG)
#undef FLAG

  VisibleType getVisibleType() const { return m_GInfo.getVisibleType(); }
  void setVisibleType(VisibleType type) { m_GInfo.setVisibleType(type); }
  void setSnappingRef(bool on) { m_GInfo.setSnappingRef(on); }
  bool isSnappingRef() const { return m_GInfo.isSnappingRef(); }
  bool isSnappingRefOnly() const { return m_GInfo.isSnappingRefOnly(); }
  CoreId getControlCommand(bool* dblClk = nullptr) const { return m_GInfo.getControlCommand(dblClk); }
  void setControlCommand(CoreId command, bool dblClk) { m_GInfo.setControlCommand(command, dblClk); }
  bool isControl() const { return m_GInfo.isControl(); }
  bool isDblClkControl() const { return m_GInfo.isDblClkControl(); }
  void clearBBoxInControlId() { m_GInfo.clearBBoxInControlId(); }
  void assignGInfo(GNode const& other) { m_GInfo.assign(other.m_GInfo); }  // all but the model flag

  // The box that the kind computes itself, or else the rough one packed into the record. False: none. box may be null.
  bool getBoundingBox(Outline* box) const;
  void setBoundingBoxIfPossible(Outline const& box);  // packs it, unless the kind computes its own

  // Data that depends on the view, such as facets. alloc and update come in pairs around each change of it:
  //   int size;
  //   if (GNodeViewSpecificData* data = node.allocViewSpecificData(&size)) { change it;
  //   node.updateViewSpecificData(size); }
  // Between them it isn't freed when memory runs short; at any other time it may be. Null and size 0: the kind keeps no
  // such data, or hasn't any and isn't to make it. ViewSpecificDataScope does both, also for several threads.
  virtual GNodeViewSpecificData* getViewSpecificData() const { return nullptr; }
  GNodeViewSpecificData* allocViewSpecificData(int* oldSize, bool makesMissing = true) const;
  void updateViewSpecificData(int oldSize) const;
  void freeViewSpecificData() const;

  void notifyWatcherBeforeChange();  // kinds call it before they change their geometry

  // One line about a node, also about a missing one
  static AString getInfoString(GNode const* node, bool detailed);
  AString getInfoString(bool detailed) const;

protected:
  GNode(GNode const&) = default;  // copies the record without the model flag, nothing else
  GNode& operator=(GNode const& other) {
    assignGInfo(other);
    return *this;
  }
  GInfo& getGInfo() { return m_GInfo; }
  GInfo const& getGInfo() const { return m_GInfo; }

  // Make and destroy the view data; getViewSpecificData answers it. Destructors, and whoever replaces the data, call
  // freeViewSpecificData(data) first.
  virtual void internalAllocViewSpecificData() const {}
  virtual void internalFreeViewSpecificData() const {}
  void freeViewSpecificData(GNodeViewSpecificData* data) const;  // takes it off the books; the caller destroys it

  // True: the kind computes its own box. box may be null
  virtual bool getBoundingBoxDirectly(Outline* box) const { return false; }

private:
  friend class GNodeViewSpecificDataManager;  // frees view data when memory runs short
  GInfo m_GInfo;
};
