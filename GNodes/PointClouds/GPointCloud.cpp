/*
 * Saves, loads and copies the node that stands for a point cloud, and passes questions about the
 * cloud on to the info that it owns. The node itself holds just the box and two filters.
 */
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/PointClouds/PointCloudInfoBase.h"
#include "platform/objects/MemberList.h"
#include "platform/pointclouds/PointClouds.h"

DEFINE_STORED_CLASS(PointCloudInfoBase) {
  list.base<AObject>();
  list.version(1);
  list.member("m_symbolId", &PointCloudInfoBase::m_symbolId);
}

DEFINE_STORED_CLASS(GPointCloud) {
  list.base<GNode>();
  list.version(3);
  list.member("m_outline", &GPointCloud::m_outline);
  list.member("m_pPCInfo", &GPointCloud::m_pPCInfo);
  list.member("m_pClipFilter", &GPointCloud::m_pClipFilter);
  list.member("m_pHiliteFilter", &GPointCloud::m_pHiliteFilter);
}

GPointCloud::GPointCloud() = default;
GPointCloud::GPointCloud(PointCloudInfoBase const* info, Outline const& outline)
  : m_outline(outline), m_pPCInfo(info ? info->clone() : nullptr) {}
GPointCloud::~GPointCloud() = default;

// The other constructor clones the info and copies the outline. The filters are copied one by one,
// since two nodes that owned the same filter would both delete it.
GPointCloud::GPointCloud(GPointCloud const& other) : GPointCloud(other.m_pPCInfo.get(), other.m_outline) {
  if (other.m_pClipFilter) m_pClipFilter = new MultiPlaneFilter(*other.m_pClipFilter);
  if (other.m_pHiliteFilter) m_pHiliteFilter = new MultiPlaneFilter(*other.m_pHiliteFilter);
}

// out is written in either case, so after false it holds the empty outline.
bool GPointCloud::getOutline(Outline* out) const {
  *out = m_outline;
  return m_outline.isNonEmpty();
}

// Both the info and its access may be missing, so callers have to check for null.
IPointCloudAccess* GPointCloud::getAccess() const { return m_pPCInfo ? m_pPCInfo->getAccess() : nullptr; }
AString GPointCloud::getEngineId() const { return m_pPCInfo ? m_pPCInfo->getEngineId() : AString(); }
AString GPointCloud::getCloudId() const { return m_pPCInfo ? m_pPCInfo->getCloudId() : AString(); }

void GPointCloud::setClipFilter(MultiPlaneFilter* filter) { m_pClipFilter = filter; }
void GPointCloud::setHiliteFilter(MultiPlaneFilter* filter) { m_pHiliteFilter = filter; }
