#pragma once
#include "GNodes/Meshes/FacetedTopolSilhouettesCalculator.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "platform/foundation/RecentlyUsed.h"
#include "platform/foundation/RefPtr.h"
#include <array>
#include <optional>

class GPolyMesh;
class GView;

// The lines of a mesh in one view, in the mesh's coordinates. Whoever draws them shares them, and nobody changes them.
class GPolyMeshSilhouetteInfo {
public:
  // Whether the next three are polylines. If not, each is a single list of segments: points 0 and 1, 2 and 3 ...
  bool isConnected = false;
  Arr<Arr<double[3]>> boundary;           // visible edges that only one facet has
  Arr<Arr<double[3]>> silhouettes;        // edges between a facet that faces the viewer and one that doesn't
  Arr<Arr<double[3]>> silhouetteNormals;  // for each segment of these, of one of the two facets
  Arr<double[3]> internalEdges;           // all other visible edges, as segments. Found when somebody asks for them
  int getMemorySize() const;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  friend class GPolyMeshViewSpecificData;
  bool m_hasInternalEdges = false;
  mutable ThreadSafeReferenceCount m_refCount;
};

// The lines of a mesh in the views that were drawn last, and what makes it fast to find those of another one.
class GPolyMeshViewSpecificData : public GNodeViewSpecificData {
public:
  explicit GPolyMeshViewSpecificData(GPolyMesh const& mesh);
  int getMemorySize() const override { return m_memorySize; }
  // linePattern: lengths, or null
  RefPtr<GPolyMeshSilhouetteInfo const> getSilhouetteInfo(GView const& view, Arr<double> const* linePattern,
                                                          bool withInternalEdges);

private:
  struct Lines {
    XYZ eyeOrDirection;
    RefPtr<GPolyMeshSilhouetteInfo> info;
  };
  // In steps of 1/10000: the direction and, for dashed boundaries, the pattern's length and how the mesh is turned in
  // the model. All perspective views share one place: there every move of the eye matters
  using Key = std::array<int, 13>;
  Key findKey(GView const& view, XYZ const& direction, Arr<double> const* linePattern) const;
  bool isConnected() const;
  void lookFrom(ProjectionMethodType projection, XYZ const& eyeOrDirection);
  RefPtr<GPolyMeshSilhouetteInfo> findOutline(GView const& view, Arr<double> const* linePattern) const;
  void findInternalEdges(GPolyMeshSilhouetteInfo& info) const;
  void updateMemorySize();

  RecentlyUsed<Key, Lines> m_lines;
  std::optional<FacetedTopolSilhouettesCalculator> m_calculator;
  std::atomic<int> m_memorySize;
};
