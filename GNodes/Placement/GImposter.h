#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Trf.h"

class RenderingAsset;

// Stands for things that a renderer makes itself, by the name and values of a rendering asset: trees, people, cars.
class GImposter : public GNode {
public:
  DECLARE_GNODE_CLASS(GImposter);
  GImposter();
  ~GImposter() override;
  void dump(ADumpContext& out) const override;
  Trf const& getTrf() const { return m_trf; }
  void setTrf(Trf const& trf) { m_trf = trf; }
  void transform(Trf const& trf) { m_trf = Trf::concatTrf(trf, m_trf); }
  Owner<RenderingAsset> const& getAsset() const { return m_oAsset; }  // may be empty
  void setAsset(RenderingAsset const* asset);                         // keeps a copy. Null: none
private:
  Trf m_trf;
  Owner<RenderingAsset> m_oAsset;
};
