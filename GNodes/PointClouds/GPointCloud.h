#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Outline.h"

class IPointCloudAccess;
class MultiPlaneFilter;
class PointCloudInfoBase;

// Stands for a whole point cloud. The points stay where they are and are read while a view is drawn.
class GPointCloud : public GNode {
public:
  DECLARE_GNODE_CLASS(GPointCloud);
  GPointCloud();
  GPointCloud(PointCloudInfoBase const* info, Outline const& outline);  // keeps a clone of the info
  GPointCloud(GPointCloud const& other);                                // without tag, style and flags
  ~GPointCloud() override;
  Owner<GPointCloud> copy() const { return Owner<GPointCloud>(new GPointCloud(*this)); }

  bool getOutline(Outline* out) const;  // in the model. False, and an empty one: there is none
  void setOutline(Outline const& outline) { m_outline = outline; }
  void transform(Trf const& trf) { m_outline.transform(trf); }  // the cloud itself is moved through its info

  // Without an info, which happens when the stored one couldn't be read: null and empty texts.
  IPointCloudAccess* getAccess() const;
  AString getEngineId() const;
  AString getCloudId() const;

  // Null: none. The setters take the filter over, in place of the one before; the same one: DualOwnership.
  MultiPlaneFilter* getClipFilter() const { return m_pClipFilter.get(); }  // shows only the points inside
  void setClipFilter(MultiPlaneFilter* filter);
  MultiPlaneFilter* getHiliteFilter() const { return m_pHiliteFilter.get(); }  // highlights the points inside
  void setHiliteFilter(MultiPlaneFilter* filter);

private:
  Outline m_outline;
  Owner<PointCloudInfoBase> m_pPCInfo;
  Owner<MultiPlaneFilter> m_pClipFilter;
  Owner<MultiPlaneFilter> m_pHiliteFilter;
};
