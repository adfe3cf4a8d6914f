/*
 * Stores and dumps an imposter, which owns both its transform and its copy of the rendering asset.
 */
#include "GNodes/Placement/GImposter.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"
#include "platform/services/RenderingAsset.h"

DEFINE_STORED_CLASS(GImposter) {
  list.base<GNode>();
  list.version(1);
  list.member("m_trf", &GImposter::m_trf);
  list.member("m_oAsset", &GImposter::m_oAsset);
}

GImposter::GImposter() = default;
GImposter::~GImposter() = default;

// The clone is finished before the old asset is released, so a node may be given its own asset.
void GImposter::setAsset(RenderingAsset const* asset) { m_oAsset = asset ? asset->clone() : nullptr; }

void GImposter::dump(ADumpContext& out) const {
  GNode::dump(out);
  // The transform is printed only at a verbosity above 0, the asset at any.
  if (out.getVerbosity() > 0) {
    out.printf("GImposter Trf: ");
    dumpTrf(out, m_trf);
  }
  if (m_oAsset) m_oAsset->dump(out);
  else out.printf("Asset is NULL");
}
