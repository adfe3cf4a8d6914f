#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/foundation/Bits.h"
#include "platform/foundation/RefPtr.h"

class FacetedTopol;
class GPolyMeshSilhouetteInfo;
class GPolyMeshViewSpecificData;
class GView;

namespace gfx {

struct MeshOwner : Owner<FacetedTopology> {  // copyObject also copies what isn't stored: UVs and colours
  using Owner::operator=;
};

}

// A mesh of triangles, such as a terrain or an imported shape, with the style and material that it is drawn in.
//
// Picks name its parts by one number: first the edges, three for each facet, then the points, then the facets.
class GPolyMesh : public GNode {
public:
  DECLARE_GNODE_CLASS(GPolyMesh);
  GPolyMesh();
  ~GPolyMesh() override;
  Owner<GPolyMesh> copy() const;  // these two leave out the node's record: its tag, its style
  void assign(GPolyMesh const& other);
  void dump(ADumpContext& out) const override;

  FacetedTopology const& getFacetedTopology() const;  // an empty one when there is none
  // With room for these options (FTO_...) and all that it had before. Ask again after the mesh was drawn: lines that
  // were found for a view are forgotten here, and not while you change the triangles.
  FacetedTopology& getFacetedTopologyForWrite(int options);
  void transform(Trf const& trf);

  ElementId getInteriorGStyleID() const { return m_interiorGStyleID; }  // of the edges inside. Invalid: the mesh's own
  void setInteriorGStyleID(ElementId id) { m_interiorGStyleID = id; }
  ElementId getMaterialID() const { return m_materialID; }
  void setMaterialID(ElementId id) { m_materialID = id; }
  // Whether an override that fills surfaces with a colour is for meshes, too
  bool getAllowSolidFillPatternOverride() const { return m_allowSolidFillPatternOverride; }
  void setAllowSolidFillPatternOverride(bool on) { m_allowSolidFillPatternOverride = on; }

  int whatCanBeRef() const;  // the application's: -4 to 3, 2 at first
  void setWhatCanBeRef(int what) { gfx::setBits(m_polyMeshFlags, 0, 3, std::uint32_t(what)); }
  BIT_FLAG(m_polyMeshFlags, 3, DoNotPrehighlight)
  BIT_FLAG(m_polyMeshFlags, 4, UseTransparency)           // drawn with what is transparent, though hardly so
  BIT_FLAG(m_polyMeshFlags, 30, DoUseEdgeVisibilityData)  // draws the edges that the facets' flags name
  BIT_FLAG(m_polyMeshFlags, 31, DoNotDisplayBoundaryAndSilhouets)
  // Whether the lines of its outline are joined, so that line patterns run on along them
  bool getUseConnectedBoundaries() const { return gfx::getBits(m_polyMeshFlags, 29, 1); }
  void setUseConnectedBoundaries(bool on);

  // Parts by their numbers. Another number is reported and leaves the points as they are.
  bool isEdge(int ref) const;  // false also where a damaged mesh lacks one of its points
  bool isVertex(int ref) const;
  bool isTriangle(int ref) const;
  void getEdge(int ref, double* p0, double* p1) const;
  void getVertex(int ref, double* p) const;

  // The lines of the mesh in a view, in local coordinates. They are kept for the next draw. linePattern: the lengths of
  // the pattern that the boundary is drawn with, if it has one.
  RefPtr<GPolyMeshSilhouetteInfo const> getSilhouetteInfo(GView const& view, Arr<double> const* linePattern = nullptr,
                                                          bool withInternalEdges = false) const;
  // Single lists of them. Copies, ...
  void getSilhouettes(GView const* view, Arr<Arr<double[3]>>* lines, Arr<Arr<double[3]>>* normals) const;
  void getBoundary(GView const* view, Arr<Arr<double[3]>>* lines) const;
  void getInternalEdges(GView const* view, Arr<double[3]>* edges) const;
  // The same as lists: they stay only until somebody asks for another view of the mesh
  void getSilhouettes(GView const* view, Arr<Arr<double[3]>> const** lines, Arr<Arr<double[3]>> const** normals) const;
  void getBoundary(GView const* view, Arr<Arr<double[3]>> const** lines) const;
  void getBoundary(GView const* view, Arr<Arr<double[3]>> const** lines, Arr<double> const& linePattern) const;
  void getInternalEdges(GView const* view, Arr<double[3]> const** edges) const;

  GNodeViewSpecificData* getViewSpecificData() const override;

protected:
  void internalAllocViewSpecificData() const override;
  void internalFreeViewSpecificData() const override;
private:
  void takeOldTopology(FacetedTopol& old);
  void takeOldEdgeVisFlags(Arr<char> const& flags);

  gfx::MeshOwner m_pFacetedTopology;
  mutable Owner<GPolyMeshViewSpecificData> m_pViewSpecificData;
  std::uint32_t m_polyMeshFlags = 2;
  ElementId m_interiorGStyleID;
  ElementId m_materialID;
  bool m_allowSolidFillPatternOverride = false;
};
