#pragma once
#include "GraphUtil/StyleTables/ColorId.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

class TrfUV;
struct Trf;

// What a mesh has room for, joined with |. It always has points, facets and normals.
enum FacetedTopologyOption : int {
  FTO_Big = 1,           // more than 65,534 points
  FTO_OffsetPoints = 2,  // float points about an offset. Without this and the next: float points
  FTO_DoublePoints = 4,  // wins over the one before
  FTO_EdgeVisFlags = 8,
  FTO_FloatUVs = 16,
  FTO_DoubleUVs = 32,  // wins over the one before
  FTO_Colors = 64,     // these and UVs aren't stored: a mesh that is read has none
  FTO_Tiny = 128,      // the first 4 points and 2 facets lie inside the object. Not together with FTO_Big
  FTO_Recreate = 256,  // for upgradeFacetedTopology: a new, empty mesh
};

enum NormalsFlag : std::int32_t { NF_OnePerPoint = 0, NF_OneForAll = 1, NF_OnePerFacet = 2 };

// References are entries of the model's colour table, immediate colours are COLORREFs.
enum ColorsFlag : std::int32_t {
  CF_OneRefPerFacet = 0,
  CF_OneRefPerPoint = 1,
  CF_OneImmPerFacet = 2,
  CF_ThreeImmPerFacet = 3,  // one a corner
  CF_OneImmPerPoint = 4,
  CF_ByMaterial = 5  // no colours of its own
};

// A mesh of triangles. A facet is three point indices, counter-clockwise seen from outside.
//
//   Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(FTO_FloatUVs));
//   mesh->addPoint(point, normal, false, uv, 2);
//   mesh->addFacet(indices, nullptr, nullptr);
//
// Each datum is kept as narrow as the options allow, in arrays: to read all of a mesh, ask for the arrays, not for one
// point after the other. All operations work on every mesh and between any two of them; what a mesh has no room for is
// dropped. A wrong index reads nothing: the caller's buffer stays as it was. One thread at a time may change a mesh.
//
// This class itself is an empty mesh that has room for nothing.
class FacetedTopology : public AObject {
public:
  CLASS_ALLOCATION;
  DECLARE_RUNTIME_CLASS(FacetedTopology);
  using Doubles3 = double const (&)[3];
  using Floats3 = float const (&)[3];
  using Doubles2 = double const (&)[2];
  using Floats2 = float const (&)[2];

  // Never null. The caller owns it.
  static FacetedTopology* createFacetedTopology(int options);
  // Takes over the arrays that it can use as they are. normalsFlag is a NormalsFlag. Flags count when there is one a
  // facet.
  static FacetedTopology* createFromArrays(Arr<int[3]>& facets, Arr<float[3]>& points, int normalsFlag,
                                           float const* commonNormal, Arr<float[3]>& normals, Arr<char>& edgeVisFlags);
  // Afterwards the owner has a mesh with room for these options and for all that it had before.
  static void upgradeFacetedTopology(Owner<FacetedTopology>& owner, int options);
  // Has a mesh with the first options room for the data of one with the second? FTO_Big is no datum.
  static bool canHold(int holder, int held);
  // The unit normal of three points, given by their addresses. A triangle without one: an error and the zero vector
  static Err computeFacetNormal(float const (*const* points)[3], float* normal);
  static Err computeFacetNormal(double const (*const* points)[3], double* normal);

  FacetedTopology(FacetedTopology const&) = default;
  FacetedTopology& operator=(FacetedTopology const&) = default;  // copies nothing; see assign
  ~FacetedTopology() override;

  // The whole mesh
  virtual int getOptions() const { return 0; }
  virtual void clear() {}  // the arrangement of the normals stays
  virtual void assign(FacetedTopology const& other) {}
  virtual void swap(FacetedTopology& other) {}
  virtual bool canHold(FacetedTopology const& other) const { return false; }
  virtual bool equals(FacetedTopology const& other) const { return false; }  // within the tolerance of the storage
  virtual void transform(Trf const& trf) {}  // normals go through the same matrix; UVs stay
  // Of one facet: its indices, and three points, normals and UVs. Each output may be null
  virtual void getFacetData(int facet, int* indices, double (*points)[3], double (*normals)[3], double (*uvs)[2],
                            char* visFlags) const {}
  virtual void getFacetData(int facet, int* indices, float (*points)[3], float (*normals)[3], float (*uvs)[2],
                            char* visFlags) const {}

  // Changing facets. growth is 1 when nothing follows, 2 when more does. Normals are used only when there is one a
  // facet, and computed when they are missing; missing flags are 0.
  virtual int maxNumFacets() const { return 0; }       // 0: no limit
  virtual void extendFacets(int count, int growth) {}  // appends facets, all of point 0, for changeFacet
  virtual void changeFacet(int i, int const* facet, double const* normal, char const* visFlags) {}  // null: stays
  virtual int addFacet(int const* facet, double const* normal, char const* visFlags) { return 0; }  // its index
  virtual void addFacets(Arr<int[3]> const& facets, Arr<double[3]> const* normals, Arr<char> const* visFlags) {}
  virtual void deleteFacet(int i) {}  // the last one takes its place

  // Changing points. Normals are used, and needed, only when there is one a point; UVs when the mesh has them.
  virtual int maxNumPoints() const { return 0; }
  virtual void extendPoints(int count, int growth) {}  // appends points at the origin, for changePoint
  virtual Err changePoint(int i, double const* point, double const* normal, bool unitise, double const* uv) {
    return ErrNone;
  }
  virtual int addPoint(double const (&point)[3], double const* normal, bool unitise, double const* uv, int growth) {
    return 0;
  }
  virtual void addPoints(Arr<double[3]> const& points, Arr<double[3]> const* normals, bool unitise,
                         Arr<double[2]> const* uvs) {}
  virtual void addPoints(Arr<double[3]> const& points, double const (&normal)[3], bool unitise,
                         Arr<double[2]> const* uvs) {}

  // Appends the other mesh. The map tells which of its points are points of this mesh already
  virtual void merge(FacetedTopology const& other, crs::Map<int, int>* pointMap) {}
  virtual int getMemorySize(bool withSelf) const { return withSelf ? int(sizeof(*this)) : 0; }  // in bytes
  virtual void removeUnusedData() {}  // drops points that no facet uses, and numbers the others anew
  virtual Err checkSanity(bool deep) const {
    return ErrNone;
  }  // 0: all fits together. Deep: also every index and normal

  virtual void getFacets(Arr<int[3]>& facets) const {}
  virtual int const* getFacet(int i, int* facet) const { return facet; }
  virtual int numFacets() const { return 0; }

  virtual void getPoints(Arr<double[3]>& points) const {}
  virtual void getPoints(Arr<float[3]>& points) const {}
  virtual Doubles3 getPoint(int i, double (&point)[3]) const { return point; }
  virtual Floats3 getPoint(int i, float (&point)[3]) const { return point; }
  virtual int numPoints() const { return 0; }
  virtual Err setPointOffset(double (&offset)[3]) { return ErrFailed; }  // moves all points along
  virtual double const* getPointOffset() const { return nullptr; }       // null without FTO_OffsetPoints
  virtual bool computeOutline(double (*box)[3]) const { return false; }  // lower and upper corner; false: no points

  // Changes the arrangement, not the normals: set it before there are points and facets. The normal is the common one
  virtual void setNormalsFlag(NormalsFlag flag, double const* normal, bool unitise) {}
  virtual NormalsFlag getNormalsFlag() const { return NF_OnePerPoint; }
  virtual void getNormals(Arr<double[3]>& normals) const {}
  virtual void getNormals(Arr<float[3]>& normals) const {}
  virtual Doubles3 getNormal(int i, double (&normal)[3]) const { return normal; }
  virtual Floats3 getNormal(int i, float (&normal)[3]) const { return normal; }
  virtual Doubles3 getCommonNormal(double (&normal)[3]) const { return normal; }
  virtual Floats3 getCommonNormal(float (&normal)[3]) const { return normal; }
  virtual int numNormals() const { return 0; }  // 0 with a common one
  // From its points. An error and the zero vector when it has none
  virtual Err computeFacetNormal(int const* facet, float* normal) const { return ErrFailed; }
  virtual Err computeFacetNormal(int const* facet, double* normal) const { return ErrFailed; }

  // Which edges of a facet are seen. Bit 0: from its first corner to the second, bit 1: on to the third, bit 2: back.
  // A mesh has flags while there is one a facet. The calls without a "has" warn when there is no room for flags.
  virtual bool hasEdgeVisFlags() const { return false; }
  virtual Arr<char> const* getEdgeVisFlags() const { return nullptr; }  // null: no room for them
  virtual Arr<char>* getEdgeVisFlags() { return nullptr; }              // keep it at one a facet
  virtual char getEdgeVisFlags(int i) const { return 0; }
  virtual int numEdgeVisFlags() const { return 0; }
  virtual bool initEdgeVisFlags(char visFlags) { return false; }  // the same for every facet
  virtual bool clearEdgeVisFlags() { return false; }

  // Surface coordinates, one pair a point. The same rules as for flags.
  virtual bool hasUVs() const { return false; }
  virtual void getUVs(Arr<double[2]>& uvs) const {}
  virtual void getUVs(Arr<float[2]>& uvs) const {}
  virtual Doubles2 getUV(int i, double (&uv)[2]) const { return uv; }
  virtual Floats2 getUV(int i, float (&uv)[2]) const { return uv; }
  virtual int numUVs() const { return 0; }
  virtual bool initUVs() { return false; }  // (0, 0) for every point
  virtual bool clearUVs() { return false; }
  virtual void transformUVs(TrfUV const& trf) {}

  // The flag says which of the others may be called. Changing it drops all colours.
  virtual void setColorsFlag(ColorsFlag flag) {}
  virtual ColorsFlag getColorsFlag() const { return CF_ByMaterial; }
  virtual void setColor(int facet, int corner, COLORREF color) {}
  virtual void setColor(int i, COLORREF color) {}  // of a facet or a point; of all three corners
  virtual void setColor(int i, ColorId color) {}
  virtual COLORREF getColor(int facet, int corner) const { return 0; }
  virtual COLORREF getColor(int i, COLORREF (*resolve)(ColorId)) const { return 0; }  // resolve is asked for references
protected:
  FacetedTopology() = default;
};
