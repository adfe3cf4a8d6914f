#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"

class AuxDataVHLR;
class GDrawProvider;
class InstInfoBase;
struct Trf;

// Places a linked model. Its graphics are no sub-nodes; visitors reach them all the same, for no particular view.
class GKvoLink : public GNode {
public:
  DECLARE_GNODE_CLASS(GKvoLink);
  explicit GKvoLink(InstInfoBase const* info);  // keeps a clone
  ~GKvoLink() override;

  // Null when the stored object couldn't be read. The link then stands at the identity, for no model.
  InstInfoBase const* getInstanceInfo() const { return m_instanceInfo.get(); }
  InstInfoBase* getInstanceInfo() { return m_instanceInfo.get(); }
  Trf const& getTrf() const;
  ElementId getSymbolId() const;
  AuxDataVHLR* genVHLRGReps(GDrawProvider* provider) const;  // the info's answer
  void traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const override;

protected:
  GKvoLink();
private:
  Owner<InstInfoBase> m_instanceInfo;
};
