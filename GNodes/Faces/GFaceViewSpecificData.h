#pragma once
#include "GNodes/Faces/FacetCache.h"
#include "GNodes/Faces/GFaceSilhouetteInfo.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "platform/foundation/RecentlyUsed.h"
#include "platform/geometry/Outline.h"
#include <atomic>

class GFace;

// What is dear to find out about a face and wanted again in the next picture: facets, silhouettes, its box.
class GFaceViewSpecificData : public GNodeViewSpecificData {
public:
  explicit GFaceViewSpecificData(GFace const& face);
  int getMemorySize() const override { return m_memorySize; }

  FacetCache const& getFacets() const { return m_facets; }
  FaceFacets const* findFacets(GLod const& request) { return m_facets.find(request); }
  void addFacets(GLod const& request, RefPtr<FaceFacets const> facets);
  void setLodDependency(LodDependency dependency) { m_facets.setLodDependency(dependency); }
  void invalidateFacets();  // silhouettes stay

  RefPtr<GFaceSilhouetteInfo const>* findSilhouettes(GFaceSilhouetteKey const& key) { return m_silhouettes.find(key); }
  void setSilhouettes(GFaceSilhouetteKey const& key, RefPtr<GFaceSilhouetteInfo const> silhouettes);

  Outline const* getOutline() const { return m_outline.get(); }  // null: nobody has set one
  void setOutline(Outline const& outline);

private:
  void updateMemorySize();
  FacetCache m_facets;
  RecentlyUsed<GFaceSilhouetteKey, RefPtr<GFaceSilhouetteInfo const>> m_silhouettes;
  Owner<Outline> m_outline;
  std::atomic<int> m_memorySize;
};
