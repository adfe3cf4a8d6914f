#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Picking/GTarget.h"
#include "platform/foundation/Owner.h"

class DBView;
class GRep;
class InstInfoBase;
struct Trf;

// Places a symbol: graphics that many elements share and nobody copies. The info object knows the symbol and the
// transform. An instance may also own graphics of its own, made for one view; they take the symbol's place.
class GInstance : public GNode {
public:
  DECLARE_GNODE_CLASS(GInstance);
  explicit GInstance(InstInfoBase const* info);  // keeps a clone
  ~GInstance() override;
  virtual Owner<GInstance> copy() const;  // without the embedded graphics
  void dump(ADumpContext& out) const override;

  // Null when the stored object couldn't be read. The instance then stands at the identity, for no symbol.
  InstInfoBase const* getInstanceInfo() const { return m_instanceInfo.get(); }
  InstInfoBase* getInstanceInfo() { return m_instanceInfo.get(); }
  Trf const& getTrf() const;
  void assignTrf(Trf const& trf);
  void concatTrf(Trf const& trf);  // applied after the present one
  ElementId getSymbolId() const;

  // The embedded graphics, else the symbol's; null: nothing to draw.
  GRep const* getSymbolGRep(DBView const* view) const;
  GRep* getSymbolGRep(DBView const* view);
  // False: the symbol looks the same in all views, and isn't asked for one
  bool resolveSymInView() const { return m_resolveSymbolInView; }
  void setResolveSymInView(bool on) { m_resolveSymbolInView = on; }
  // Takes it over, in place of the one before. The same one: DualOwnership
  void embedViewSpecificSymbolGRep(GRep* grep);
  GRep const* getEmbeddedViewSpecificSymbolGRep() const { return m_embeddedSymbolGRep.get(); }
  GRep* getEmbeddedViewSpecificSymbolGRep() { return m_embeddedSymbolGRep.get(); }
  bool hasEmbeddedViewSpecificSymbolGRep() const { return bool(m_embeddedSymbolGRep); }

  GTarget getForbiddenTarget() const { return m_forbiddenTarget; }  // can't be picked inside the instance
  void setForbiddenTarget(GTarget target) { m_forbiddenTarget = target; }
  bool getHasScale() const { return m_hasScale; }  // found by the constructor; who changes the transform sets it
  void setHasScale(bool on) { m_hasScale = on; }

  int numSubNodes() const override { return 1; }  // the graphics for no particular view, perhaps null
  GNode* getSubNode(int index) override;
  GNode const* getSubNode(int index) const override;
  void traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const override;

protected:
  GInstance();
  GInstance(GInstance const& other);

private:
  Owner<InstInfoBase> m_instanceInfo;
  Owner<GRep> m_embeddedSymbolGRep;
  GTarget m_forbiddenTarget;
  bool m_resolveSymbolInView = false;
  bool m_hasScale = false;
};
