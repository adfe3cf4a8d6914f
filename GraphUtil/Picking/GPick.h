#pragma once
#include "GraphUtil/Picking/GTarget.h"
#include "GraphUtil/Picking/GeomData.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/TemporaryValueSetter.h"

class GNode;
class GRep;
class Pick;

// What picking has found: the way from an element's root down to the node, and the hit. Lives no longer than the nodes;
// a Pick made from it does. Picking code derives from it to fill it in.
class GPick : public GeomData {
public:
  GPick() = default;
  GPick(GPick const& other) = default;
  GPick& operator=(GPick const& other) = default;
  GPick(GPick const& other, bool onlyPath) { assign(other, onlyPath); }
  GPick& assign(GPick const& other, bool onlyPath);  // onlyPath: and the owner view; the rest as in a new one
  void reset() { *this = GPick(); }

  Arr<GNode const*> const& getPickPath() const { return m_path; }  // from the root to the picked node; borrowed
  GNode const* getGRep() const { return m_path.empty() ? nullptr : m_path[0]; }
  GNode const* getLastNode() const { return m_path.empty() ? nullptr : m_path.back(); }
  ElementId getElemId() const;  // the root's tag
  bool isControl() const;
  // The tag of a part that is no node of its own, such as the end of a line; else -1
  int getSubPartTag() const { return m_subPartTag; }
  bool isSpecPointPick() const { return m_subPartTag != -1; }
  // Whether both name the same, wherever it was hit
  bool isEqual(GPick const& other) const { return m_subPartTag == other.m_subPartTag && m_path == other.m_path; }

  // As what it counts. computeTarget finds out from the last node; extra: one more node below it.
  GTarget getTarget() const { return m_target; }
  void setTarget(GTarget target) { m_target = target; }
  GTarget computeTarget(GNode const* extra = nullptr) const;
  // All that it counts as. When that wasn't set, the node's class and flags decide
  bool isInTargetSet(GTarget const& wanted) const;

  ElementId getOwnerDBView() const { return m_ownerDBView; }  // of elements that one view has for itself; else -1
  void setOwnerDBView(ElementId view) { m_ownerDBView = view; }
  bool isPriorityRef() const { return m_isPriorityRef; }
  void setPriorityRef(bool on) { m_isPriorityRef = on; }
  bool isWholeElementRef() const { return m_isWholeElementRef; }
  void setWholeElementRef(bool on) { m_isWholeElementRef = on; }
  bool containsGGTag() const { return m_containsGGTag; }
  void dump(ADumpContext&) const {}  // nothing

protected:
  void pushGNode(GNode const* node) { m_path.append(node); }
  void popGNode() {
    if (!m_path.empty()) m_path.removeLast();
  }
  void setSubPartTag(int tag) { m_subPartTag = tag; }
  TemporaryValueSetter<bool> setContainsGGTag(bool on) { return {m_containsGGTag, on}; }  // as long as the answer lives

private:
  friend bool constructGPickFromPickInGRep(Pick const& pick, GRep const& graphics, GPick& result);
  Arr<GNode const*> m_path;
  ElementId m_ownerDBView;
  GTarget m_target;
  int m_subPartTag = -1;
  bool m_isPriorityRef = false;
  bool m_isWholeElementRef = false;
  bool m_containsGGTag = false;
};
