#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"

// Marks the place where outside code draws geometry of its own.
class GDirectContext3D : public GNode {
public:
  DECLARE_GNODE_CLASS(GDirectContext3D);
  GDirectContext3D() = default;
  // trf: null for the identity
  GDirectContext3D(AString const& applicationId, AString const& sourceId, Outline const& outline, Trf const* trf)
    : m_outline(outline), m_trf(trf ? *trf : Trf()), m_applicationId(applicationId), m_sourceId(sourceId) {}
  Owner<GDirectContext3D> copy() const;  // without tag, style and flags
  AString const& getApplicationId() const { return m_applicationId; }
  AString const& getSourceId() const { return m_sourceId; }
  Trf const& getTrf() const { return m_trf; }
  void transform(Trf const& trf) { m_trf = Trf::concatTrf(trf, m_trf); }
  bool getOutline(Outline* out) const;  // in the model. False, and an empty one: there is none
private:
  Outline m_outline;  // before the transform
  Trf m_trf;
  AString m_applicationId;
  AString m_sourceId;
};
