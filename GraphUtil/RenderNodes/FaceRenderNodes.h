#pragma once
#include "GNodes/Fillings/GFillingHolder.h"
#include "GraphUtil/RenderNodes/GRenderNode.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/geometry/XYZ.h"
#include <array>

class EdgePnt;
class Envelope;
class FacetedTopology;
class GEdge;
class GFace;
class GOutput;
class GPolyMesh;
class GView;

enum ElementColorFillType : int { ColorFill_None = 0, ColorFill_10 = 10, ColorFill_11 = 11 };  // the application's
enum ElementColorFillStencilType : int {
  ColorFillStencil_None = 0,
  ColorFillStencil_Foreground = 1,
  ColorFillStencil_Background = 2
};

namespace gfx {

// The given triangles or polygons of a trimmed surface.
struct TrimmedSurface {
  Arr<int> numPoints;   // of each polygon
  Arr<double[3]> xyzs;  // points of all polygons, one after the other
  Arr<double[2]> uvs;   // and where they lie on the surface
  void drawXyzs(GOutput* output) const;
  void drawUvs(GOutput* output) const;  // as points (u, v, 0); nothing when there are none
};

// Widens the envelope by the page's box round the box of an active face.
void getFacePageEnvelope(GFace const& face, GView const& view, Envelope& envelope);

// A copy of a mesh, which many commands share and nobody changes.
class SharedMesh {
public:
  explicit SharedMesh(FacetedTopology const& mesh);
  ~SharedMesh();
  FacetedTopology const& getMesh() const { return *m_mesh; }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  Owner<FacetedTopology> m_mesh;
  mutable ThreadSafeReferenceCount m_refCount;
};

}

// Meshes, faces, edges and fillings.
#pragma pack(push, 4)

//           class                            base                            kind                       about accessor
// clang-format off
NODE_COMMAND(GPolymeshRenderNode,              gfx::Command<GGeomRenderNode>, RNT_Polymesh,              GPolyMesh, getPolyMesh);
NODE_COMMAND(GPolymeshSilhouettesRenderNode,   gfx::Command<GGeomRenderNode>, RNT_PolymeshSilhouettes,   GPolyMesh, getPolyMesh);
NODE_COMMAND(GPolymeshBoundaryRenderNode,      gfx::Command<GGeomRenderNode>, RNT_PolymeshBoundary,      GPolyMesh, getPolyMesh);
NODE_COMMAND(GPolymeshInternalEdgesRenderNode, gfx::Command<GGeomRenderNode>, RNT_PolymeshInternalEdges, GPolyMesh, getPolyMesh);
// clang-format on

// A mesh with polygons of its own.
class GTrimmedPolymeshRenderNode : public GPolymeshRenderNode {
public:
  GTrimmedPolymeshRenderNode(gfx::NodePtr<GPolyMesh> mesh, Arr<int> const& numPoints, Arr<double[3]> const& xyzs)
    : GPolymeshRenderNode(RNT_TrimmedPolymesh, mesh), m_numPoints(numPoints), m_xyzs(xyzs) {}
  GTrimmedPolymeshRenderNode(GPolymeshRenderNode const& whole, Arr<int> const& numPoints, Arr<double[3]> const& xyzs)
    : GTrimmedPolymeshRenderNode(gfx::NodePtr<GPolyMesh>(whole.getGNode()), numPoints, xyzs) {}
  Arr<int> const& getNumPoints() const { return m_numPoints; }
  Arr<double[3]> const& getXyzs() const { return m_xyzs; }
  void getTrimmedXYZ(GOutput* output) const;  // the polygons
private:
  Arr<int> m_numPoints;
  Arr<double[3]> m_xyzs;
};

namespace gfx {

// One segment of a mesh's silhouettes, boundary or inner edges.
template<GRenderNodeType type, class Whole> class MeshSegment : public Whole {
public:
  MeshSegment(NodePtr<GPolyMesh> mesh, double const* point1, double const* point2)
    : Whole(type, mesh), m_point1(point1), m_point2(point2) {}
  MeshSegment(Whole const& whole, double const* point1, double const* point2)
    : MeshSegment(NodePtr<GPolyMesh>(whole.getGNode()), point1, point2) {}
  XYZ getPoint1() const { return m_point1; }
  XYZ getPoint2() const { return m_point2; }
private:
  XYZ m_point1, m_point2;
};

}

class GTrimmedPolymeshSilhouettesRenderNode
  : public gfx::MeshSegment<RNT_TrimmedPolymeshSilhouettes, GPolymeshSilhouettesRenderNode> {
  using MeshSegment::MeshSegment;
};
class GTrimmedPolymeshBoundaryRenderNode
  : public gfx::MeshSegment<RNT_TrimmedPolymeshBoundary, GPolymeshBoundaryRenderNode> {
  using MeshSegment::MeshSegment;
};
class GTrimmedPolymeshInternalEdgesRenderNode
  : public gfx::MeshSegment<RNT_TrimmedPolymeshInternalEdges, GPolymeshInternalEdgesRenderNode> {
  using MeshSegment::MeshSegment;
};

class GFaceRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  explicit GFaceRenderNode(gfx::NodePtr<GFace> face) : GFaceRenderNode(RNT_Face, face) {}
  GFaceRenderNode(gfx::NodePtr<GFace> face, ElementColorFillType fill, ElementColorFillStencilType stencil)
    : GFaceRenderNode(face) {
    setIsColorFill(fill != ColorFill_None);
    if (fill != ColorFill_None) return;  // a colour fill needs no stencil
    setStencilBackground(stencil != ColorFillStencil_None);
    setStencilForeground(stencil == ColorFillStencil_Foreground);
  }
  template<class T = GFace> T const& getFace() const { return nodeAs<T>(); }

  // Is the face worth drawing? False: it turns away from the viewer; it takes up less than a page unit.
  static bool checkFaceOrientation(GFace const& face, GView const* view);
  static bool checkFaceSize(GFace const& face, GView const* view);
protected:
  GFaceRenderNode(GRenderNodeType type, gfx::NodePtr<GFace> face) : Command(type, face) {}
};

// A face with polygons of its own.
class GTrimmedFaceRenderNode : public GFaceRenderNode {
public:
  GTrimmedFaceRenderNode(gfx::NodePtr<GFace> face, Arr<int> const& numPoints, Arr<double[3]> const& xyzs,
                         Arr<double[2]> const& uvs)
    : GFaceRenderNode(RNT_TrimmedFace, face), m_surface{numPoints, xyzs, uvs} {}
  GTrimmedFaceRenderNode(GFaceRenderNode const& whole, Arr<int> const& numPoints, Arr<double[3]> const& xyzs,
                         Arr<double[2]> const& uvs)
    : GTrimmedFaceRenderNode(gfx::NodePtr<GFace>(whole.getGNode()), numPoints, xyzs, uvs) {}
  Arr<int> const& getNumPoints() const { return m_surface.numPoints; }
  Arr<double[3]> const& getXyzs() const { return m_surface.xyzs; }
  Arr<double[2]> const& getUvs() const { return m_surface.uvs; }
  void getTrimmedXYZ(GOutput* output) const { m_surface.drawXyzs(output); }
  void getTrimmedUV(GOutput* output) const { m_surface.drawUvs(output); }
private:
  gfx::TrimmedSurface m_surface;
};

class GFaceSilhouettesRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  GFaceSilhouettesRenderNode(gfx::NodePtr<GFace> face, bool skipLocallyHidden) : Command(RNT_FaceSilhouettes, face) {
    setSkipLocallyHidden(skipLocallyHidden);
  }
  template<class T = GFace> T const& getFace() const { return nodeAs<T>(); }
};

class GFaceEdgeRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  explicit GFaceEdgeRenderNode(gfx::NodePtr<GEdge> edge, bool linear, bool silhPart = false, bool notSilhPart = false)
    : GFaceEdgeRenderNode(RNT_FaceEdge, edge, linear, silhPart, notSilhPart) {}
  template<class T = GEdge> T const& getEdge() const { return nodeAs<T>(); }
  // Called back by GGeomContext::drawEdgeDivision, for the whole edge or each of its pieces
  void drawEdgeImpl(GRenderOutput* output) const;
  void drawEdgeImpl(double const* range, GRenderOutput* output) const;
protected:
  GFaceEdgeRenderNode(GRenderNodeType type, gfx::NodePtr<GEdge> edge, bool linear, bool silhPart, bool notSilhPart)
    : Command(type, edge) {
    setLinear(linear);
    setSilhPart(silhPart);
    setNotSilhPart(notSilhPart);
  }
private:
  bool isSilhPoint(EdgePnt const& point, GView const* view) const;  // one face is seen there, the other one isn't
  bool isLeftOut(EdgePnt const& point, GView const* view) const;
};

// The part of an edge between two parameters.
class GTrimmedFaceEdgeRenderNode : public GFaceEdgeRenderNode {
public:
  GTrimmedFaceEdgeRenderNode(gfx::NodePtr<GEdge> edge, double start, double end, bool linear, bool silhPart = false,
                             bool notSilhPart = false)
    : GFaceEdgeRenderNode(RNT_TrimmedFaceEdge, edge, linear, silhPart, notSilhPart), m_params{start, end} {}
  GTrimmedFaceEdgeRenderNode(gfx::NodePtr<GEdge> edge, double const* params, bool linear, bool silhPart = false,
                             bool notSilhPart = false)
    : GTrimmedFaceEdgeRenderNode(edge, params[0], params[1], linear, silhPart, notSilhPart) {}
  GTrimmedFaceEdgeRenderNode(GFaceEdgeRenderNode const& whole, double start, double end)
    : GTrimmedFaceEdgeRenderNode(gfx::NodePtr<GEdge>(whole.getGNode()), start, end, whole.getLinear()) {}
  GTrimmedFaceEdgeRenderNode(GFaceEdgeRenderNode const& whole, double const* params)
    : GTrimmedFaceEdgeRenderNode(whole, params[0], params[1]) {}
  std::array<double, 2> getParams() const { return m_params; }
private:
  std::array<double, 2> m_params;
};

class GFaceFillingRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  GFaceFillingRenderNode(gfx::NodePtr<GFilling> filling, bool doubleSided, bool isBackground)
    : GFaceFillingRenderNode(RNT_FaceFilling, filling, doubleSided, isBackground) {}
  template<class T = GFilling> T const& getFilling() const { return nodeAs<T>(); }
  template<class T = GFilling> auto getFace() const { return nodeAs<T>().getGFace(); }
  bool getIsBackground() const { return m_isBackground; }
  bool prepareDraw(GRenderOutput* output) const;                  // false: not worth drawing in this view
  bool prepareGetDrawData(GRenderOutput* output) const;           // false: too dense, a colour is drawn instead
  void getLnColor(GRenderOutput* output, COLORREF* color) const;  // of its lines. gfx::noColor: the current one
protected:
  GFaceFillingRenderNode(GRenderNodeType type, gfx::NodePtr<GFilling> filling, bool doubleSided, bool isBackground)
    : Command(type, filling), m_isBackground(isBackground) {
    setDoubleSided(doubleSided);
  }
private:
  std::uint32_t m_isBackground;
  [[maybe_unused]] std::uint32_t m_spare = 0;
};

// A filling on polygons of its own.
class GTrimmedFaceFillingRenderNode : public GFaceFillingRenderNode {
public:
  GTrimmedFaceFillingRenderNode(gfx::NodePtr<GFilling> filling, bool doubleSided, Arr<int> const& numPoints,
                                Arr<double[3]> const& xyzs, Arr<double[2]> const& uvs, bool isBackground)
    : GFaceFillingRenderNode(RNT_TrimmedFaceFilling, filling, doubleSided, isBackground), m_surface{numPoints, xyzs,
                                                                                                    uvs} {}
  GTrimmedFaceFillingRenderNode(GFaceFillingRenderNode const& whole, Arr<int> const& numPoints,
                                Arr<double[3]> const& xyzs, Arr<double[2]> const& uvs)
    : GTrimmedFaceFillingRenderNode(gfx::NodePtr<GFilling>(whole.getGNode()), whole.getDoubleSided(), numPoints, xyzs,
                                    uvs, whole.getIsBackground()) {}
  Arr<int> const& getNumPoints() const { return m_surface.numPoints; }
  Arr<double[3]> const& getXyzs() const { return m_surface.xyzs; }
  Arr<double[2]> const& getUvs() const { return m_surface.uvs; }
  void getTrimmedXYZ(GOutput* output) const { m_surface.drawXyzs(output); }
  void getTrimmedUV(GOutput* output) const { m_surface.drawUvs(output); }
private:
  gfx::TrimmedSurface m_surface;
};

// One hatch line, named by its tag. Shares the filling's holder.
class GFaceFillingLineRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  GFaceFillingLineRenderNode(GFillingHolder* holder, int tag);
  template<class T = GFilling> T const& getFilling() const { return nodeAs<T>(); }
  GFillingHolder const* getFillingHolder() const { return m_holder.get(); }
  int getTag() const { return m_tag; }
private:
  RefPtr<GFillingHolder> m_holder;
  int m_tag;
};

// A mesh that belongs to no graphic node. The command makes a copy, which its own copies share.
class GRawTopolRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  GRawTopolRenderNode(FacetedTopology const& mesh, bool doubleSided)
    : Command(RNT_RawTopol, nullptr), m_mesh(new gfx::SharedMesh(mesh)) {
    setDoubleSided(doubleSided);
  }
  FacetedTopology const& getFacetedTopology() const { return m_mesh->getMesh(); }
private:
  RefPtr<gfx::SharedMesh> m_mesh;
};

#pragma pack(pop)
