#pragma once
#include "GraphUtil/FacetedTopology/FacetedTopology.h"

// What all meshes have in common: each operation, written once over the hooks of the storage below. A storage answers
// the hooks of the data that it keeps. The defaults do nothing, so an operation needn't ask what a mesh has room for.
// Include it only in this folder.
class FacetedTopologyImpl : public FacetedTopology {
public:
  DECLARE_RUNTIME_CLASS(FacetedTopologyImpl);
  using FacetedTopology::canHold;
  using FacetedTopology::computeFacetNormal;

  void dump(ADumpContext& out) const override;
  void clear() override;
  void assign(FacetedTopology const& other) override;
  void swap(FacetedTopology& other) override;
  bool canHold(FacetedTopology const& other) const override;
  bool equals(FacetedTopology const& other) const override;
  void transform(Trf const& trf) override;
  void getFacetData(int facet, int* indices, double (*points)[3], double (*normals)[3], double (*uvs)[2],
                    char* visFlags) const override;
  void getFacetData(int facet, int* indices, float (*points)[3], float (*normals)[3], float (*uvs)[2],
                    char* visFlags) const override;
  void merge(FacetedTopology const& other, crs::Map<int, int>* pointMap) override;
  void removeUnusedData() override;
  Err checkSanity(bool deep) const override;

  void extendFacets(int count, int growth) override;
  void changeFacet(int i, int const* facet, double const* normal, char const* visFlags) override;
  int addFacet(int const* facet, double const* normal, char const* visFlags) override;
  void addFacets(Arr<int[3]> const& facets, Arr<double[3]> const* normals, Arr<char> const* visFlags) override;
  void deleteFacet(int i) override;
  void extendPoints(int count, int growth) override;
  Err changePoint(int i, double const* point, double const* normal, bool unitise, double const* uv) override;
  int addPoint(double const (&point)[3], double const* normal, bool unitise, double const* uv, int growth) override;
  void addPoints(Arr<double[3]> const& points, Arr<double[3]> const* normals, bool unitise,
                 Arr<double[2]> const* uvs) override;
  void addPoints(Arr<double[3]> const& points, double const (&normal)[3], bool unitise,
                 Arr<double[2]> const* uvs) override;

  // These warn: the mesh has no room for what they are about.
  Arr<char> const* getEdgeVisFlags() const override;
  Arr<char>* getEdgeVisFlags() override;
  char getEdgeVisFlags(int i) const override;
  bool initEdgeVisFlags(char visFlags) override;
  bool clearEdgeVisFlags() override;
  void getUVs(Arr<double[2]>& uvs) const override;
  void getUVs(Arr<float[2]>& uvs) const override;
  Doubles2 getUV(int i, double (&uv)[2]) const override;
  Floats2 getUV(int i, float (&uv)[2]) const override;
  bool initUVs() override;
  bool clearUVs() override;
  void transformUVs(TrfUV const& trf) override;
  void setColorsFlag(ColorsFlag flag) override;
  void setColor(int facet, int corner, COLORREF color) override;
  void setColor(int i, COLORREF color) override;
  void setColor(int i, ColorId color) override;
  COLORREF getColor(int facet, int corner) const override;
  COLORREF getColor(int i, COLORREF (*resolve)(ColorId)) const override;

protected:
  friend class FacetedTopology;  // builds meshes from arrays

  // The hooks are alike for every datum. Get: the array itself, null when it is kept in another form. Extend: new
  // items, all zero. Set: an error when there is no such item. Append answers the new item's index.
  // Copy, swap and equal work between meshes that keep the datum in the same storage, and answer false for others;
  // `otherStorage` then becomes true, so that a difference can be told from that. It may be null.
  virtual Arr<int[3]>* internalGetIntFacets() { return nullptr; }
  virtual Arr<unsigned short[3]>* internalGetShortFacets() { return nullptr; }
  virtual void internalExtendFacets(int count, int growth) {}
  virtual Err internalSetFacet(int i, int const* facet) { return ErrFailed; }
  virtual int internalAppendFacet(int const* facet, int growth) { return 0; }
  virtual void internalAppendFacets(Arr<int[3]> const& facets) {}
  virtual void internalRemoveLastFacet() {}
  virtual void internalClearFacets() {}
  virtual bool internalCopyFacets(FacetedTopology const* other) { return false; }
  virtual bool internalSwapFacets(FacetedTopology* other) { return false; }
  virtual bool internalEqualFacets(FacetedTopology const* other, bool* otherStorage) const { return false; }
  virtual void internalTransformFacets(Trf const& trf) {}  // a mirror turns them round

  virtual Arr<float[3]>* internalGetFloatPoints() { return nullptr; }
  virtual Arr<double[3]>* internalGetDoublePoints() { return nullptr; }
  virtual void internalExtendPoints(int count, int growth) {}
  virtual Err internalSetPoint(int i, double const* point) { return ErrFailed; }
  virtual int internalAppendPoint(double const* point, int growth) { return 0; }
  virtual void internalAppendPoints(Arr<double[3]> const& points) {}
  virtual void internalClearPoints() {}
  virtual bool internalCopyPoints(FacetedTopology const* other) { return false; }
  virtual bool internalSwapPoints(FacetedTopology* other) { return false; }
  virtual bool internalEqualPoints(FacetedTopology const* other, bool* otherStorage) const { return false; }
  virtual void internalTransformPoints(Trf const& trf) {}
  virtual double internalPointTolerance() const { return 0; }
  // Keeps only these points, in this order, each with its normal, UV and colour
  virtual void internalPickPoints(Arr<int> const& points) {}
  // Appends the normals of these facets to an array: zero vectors where there is none
  virtual void internalAppendFacetNormals(Arr<int[3]> const& facets, Arr<float[3]>& normals) const {}

  virtual Arr<float[3]> const* internalGetFloatNormals() const { return nullptr; }
  virtual Arr<float[3]>* internalGetFloatNormals() { return nullptr; }
  virtual Arr<double[3]> const* internalGetDoubleNormals() const { return nullptr; }
  virtual void internalExtendNormals(int count, int growth) {}
  virtual Err internalSetNormal(int i, double const* normal, bool unitise) { return ErrFailed; }
  virtual int internalAppendNormal(double const* normal, int growth) { return 0; }
  virtual void internalAppendNormals(Arr<double[3]> const* normals, bool unitise) {}
  virtual void internalAppendCopiesOfNormal(int count, double const* normal, bool unitise) {}
  virtual void internalRemoveLastNormal() {}
  virtual void internalClearNormals() {}
  virtual bool internalCopyNormals(FacetedTopology const* other) { return false; }
  virtual bool internalSwapNormals(FacetedTopology* other) { return false; }
  virtual bool internalEqualNormals(FacetedTopology const* other, bool* otherStorage) const { return false; }
  virtual void internalTransformNormals(Trf const& trf) {}
  virtual double internalNormalTolerance() const { return 0; }

  virtual void internalExtendEdgeVisFlags(int count, int growth) {}
  virtual bool internalSetEdgeVisFlags(int i, char visFlags) { return true; }
  virtual int internalAppendEdgeVisFlags(char visFlags, int growth) { return 0; }
  virtual void internalAppendEdgeVisFlagsArr(Arr<char> const& visFlags) {}
  virtual void internalRemoveLastEdgeVisFlags() {}
  virtual void internalClearEdgeVisFlags() {}
  virtual bool internalCopyEdgeVisFlags(FacetedTopology const* other) { return false; }
  virtual bool internalSwapEdgeVisFlags(FacetedTopology* other) { return false; }
  virtual bool internalEqualEdgeVisFlags(FacetedTopology const* other, bool* otherStorage) const { return false; }
  virtual void internalTransformEdgeVisFlags(Trf const& trf) {}  // follow the turned facets

  virtual Arr<float[2]>* internalGetFloatUVs() { return nullptr; }
  virtual Arr<double[2]>* internalGetDoubleUVs() { return nullptr; }
  virtual void internalExtendUVs(int count, int growth) {}
  virtual Err internalSetUV(int i, double const* uv) { return ErrFailed; }
  virtual int internalAppendUV(double const* uv, int growth) { return 0; }
  virtual void internalAppendUVs(Arr<double[2]> const& uvs) {}
  virtual void internalClearUVs() {}
  virtual bool internalCopyUVs(FacetedTopology const* other) { return false; }
  virtual bool internalSwapUVs(FacetedTopology* other) { return false; }
  virtual bool internalEqualUVs(FacetedTopology const* other, bool* otherStorage) const { return false; }
  virtual double internalUVTolerance() const { return 0; }

  // Called last, when the numbers of points and facets are the new ones.
  virtual void internalAppendPointColor() {}
  virtual void internalExtendPointColors(int count) {}
  virtual void internalAppendFacetColor() {}
  virtual void internalExtendFacetColors(int count) {}
  virtual void internalCopyFacetColor(int from, int to) {}
  virtual void internalRemoveLastFacetColor() {}
  virtual void internalClearColors() {}  // back to CF_ByMaterial
  virtual bool internalCopyColors(FacetedTopology const* other) { return false; }
  virtual bool internalSwapColors(FacetedTopology* other) { return false; }
  virtual bool internalEqualColors(FacetedTopology const* other, bool* otherStorage) const { return false; }

private:
  bool isFacet(int i) const;
  void checkRoomForPoints(int count) const;
  void appendUVsOfPoints(Arr<double[2]> const* uvs, int numPoints);
};

namespace gfx {
void reportUnsupportedData();                 // a call about data that the mesh has no room for
void reportMisusedData(char const* message);  // a mesh whose arrays don't fit together when it ends
}
