#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"

class DBView;
class GRep;
class InstInfoBase;

// Stands in an element's graphics for another element, whose graphics lie in the same frame. They are no sub-nodes.
class GComponentRef : public GNode {
public:
  DECLARE_GNODE_CLASS(GComponentRef);
  explicit GComponentRef(InstInfoBase const* info);  // keeps a clone
  ~GComponentRef() override;
  virtual Owner<GComponentRef> copy() const;
  void dump(ADumpContext& out) const override;
  ElementId getComponentId() const;                  // -1 when the stored info couldn't be read
  GRep* getComponentGRep(DBView const* view) const;  // kept by the application. Null: nothing to draw
protected:
  GComponentRef();
  GComponentRef(GComponentRef const& other);
private:
  Owner<InstInfoBase> m_instanceInfo;
};
