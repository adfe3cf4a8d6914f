#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/Owner.h"

class GCurve;
class GFace;
class LinearInterpolationOfNormals;
class TrfParam;
struct Trf;

// A curve on a face, drawn slightly off it so that it stays in front. Owns the curve, and the face's normals along it.
class GCurveDisplayOffset : public GNode {
public:
  DECLARE_GNODE_CLASS(GCurveDisplayOffset);

  GCurveDisplayOffset();
  // Takes the curve over. trf: from the face's frame to the curve's
  GCurveDisplayOffset(GCurve* curve, GFace const* face, Trf const* trf);
  GCurveDisplayOffset(GCurveDisplayOffset const& other);
  ~GCurveDisplayOffset() override;
  Owner<GCurveDisplayOffset> copy() const { return Owner(new GCurveDisplayOffset(*this)); }  // with tag -1
  GCurveDisplayOffset& operator=(GCurveDisplayOffset const& other);                          // curve, normals and tag
  GCurveDisplayOffset& assign(GCurveDisplayOffset const& other) { return *this = other; }
  void dump(ADumpContext& out) const override;
  void traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const override;

  // Any of them may be missing. The object that is already held throws DualOwnership.
  void acquireGCurve(GCurve* curve);
  void acquireCurveNormalData(LinearInterpolationOfNormals* normals);
  GCurve const* getGCurve() const { return m_oGCurve.get(); }
  GCurve* getGCurveForWrite() { return m_oGCurve.get(); }
  LinearInterpolationOfNormals const* getCurveNormalData() const { return m_oCurveNormals.get(); }
  LinearInterpolationOfNormals* getCurveNormalDataForWrite() { return m_oCurveNormals.get(); }

  Err transform(Trf const& trf, TrfParam* map);  // the curve's answer; after a failure nothing has changed

private:
  Owner<GCurve> m_oGCurve;
  Owner<LinearInterpolationOfNormals> m_oCurveNormals;
};
