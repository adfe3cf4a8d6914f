/*
 * Stacks class templates into mesh classes. Normals lie at the bottom, points and facets upon
 * them, and edge flags, UVs and colours are put on top when wanted. Each layer owns one datum and
 * answers the hooks through which FacetedTopologyImpl edits it, one datum after the other. Between
 * two such calls the arrays may differ in length, but when the mesh ends they must fit the numbers
 * of points and facets, which the destructors check. Mirroring and picking points concern several
 * layers at once, and these have to stay in step.
 */
#pragma once
#include "GraphUtil/FacetedTopology/ColorStorage.h"
#include "GraphUtil/FacetedTopology/FacetedTopologyImpl.h"
#include "GraphUtil/FacetedTopology/MeshArrays.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/TrfUV.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

// The storage of meshes: a layer for each datum, one upon the other. A mesh is the chain of those that its options ask
// for. Two meshes keep a datum in the same storage when both contain the very same layer: that is what the down-casts
// ask. In a tiny mesh the first items of each array lie inside the object.
// Only FacetedTopologyCreation.cpp includes this: it makes all 108 chains.
namespace gfx {

// InlineArr is an Arr too, so the helpers of MeshArrays.h and the hooks that return Arr pointers
// serve both.
template<class T, int n, bool tiny> using MeshArr = std::conditional_t<tiny, InlineArr<T, n>, Arr<T>>;

// The other mesh as this layer; null when it keeps the datum otherwise.
template<class Layer> Layer const* inSameStorage(Layer const*, FacetedTopology const* other, bool* otherStorage) {
  // The unnamed parameter only tells the type; callers pass `this`. A layer includes those beneath
  // it: two meshes that aren't tiny share NormalsLayer<false> even if one has float and the other
  // double points, but their facets, flags and UVs then count as other storage.
  auto const* const same = dynamic_cast<Layer const*>(other);
  if (otherStorage) *otherStorage = !same;
  return same;
}

// A mirrored facet has its first two corners exchanged, so that it still faces outwards.
inline bool isMirror(Trf const& trf) {
  bool mirror = false;
  trf.isConformal(&mirror, nullptr);
  return mirror;
}

// Keeps normals as floats whatever the form of the points. m_normalsFlag says how to read them:
// one array item per point or per facet, or m_commonNormal for the whole mesh with the array left
// empty.
template<bool tiny> class NormalsLayer : public FacetedTopologyImpl {
public:
  DECLARE_RUNTIME_CLASS(NormalsLayer);
  static constexpr int options = tiny ? FTO_Tiny : 0;
  int getOptions() const override { return options; }
  // Only the outermost class adds sizeof(*this), which includes all layers; it asks the one
  // beneath with false, so the object counts once.
  int getMemorySize(bool withSelf) const override {
    return int(bytesOf(m_normalsArr) + (withSelf ? sizeof(*this) : 0));
  }
  int maxNumPoints() const override { return m_normalsFlag == NF_OnePerPoint ? INT_MAX : 0; }
  int maxNumFacets() const override { return m_normalsFlag == NF_OnePerFacet ? INT_MAX : 0; }

  void setNormalsFlag(NormalsFlag flag, double const* normal, bool unitise) override {
    // Changes only how the normals are read; none are made or dropped. For 8 points NF_OnePerPoint
    // needs 8 normals in the array beforehand. A misfit is reported, but the flag is set all the
    // same.
    int const needed = flag == NF_OnePerPoint ? numPoints() : flag == NF_OnePerFacet ? numFacets() : 0;
    bool const fits = flag == NF_OneForAll
                          ? normal != nullptr
                          : (flag == NF_OnePerPoint || flag == NF_OnePerFacet) && m_normalsArr.size() == needed;
    if (!fits) dbgCrash("GraphUtil/FacetedTopology");
    if (flag == NF_OneForAll && normal) narrow(normal, unitise, m_commonNormal);
    m_normalsFlag = flag;
  }
  NormalsFlag getNormalsFlag() const override { return m_normalsFlag; }
  void getNormals(Arr<double[3]>& normals) const override { copyItems(m_normalsArr, normals); }
  void getNormals(Arr<float[3]>& normals) const override { copyItems(m_normalsArr, normals); }
  FacetedTopology::Doubles3 getNormal(int i, double (&normal)[3]) const override { return get(i, normal); }
  FacetedTopology::Floats3 getNormal(int i, float (&normal)[3]) const override { return get(i, normal); }
  FacetedTopology::Doubles3 getCommonNormal(double (&normal)[3]) const override {
    convert(m_commonNormal, normal);
    return normal;
  }
  FacetedTopology::Floats3 getCommonNormal(float (&normal)[3]) const override {
    convert(m_commonNormal, normal);
    return normal;
  }
  int numNormals() const override { return m_normalsFlag == NF_OneForAll ? 0 : m_normalsArr.size(); }

protected:
  Arr<float[3]> const* internalGetFloatNormals() const override {
    return m_normalsFlag == NF_OneForAll ? nullptr : &m_normalsArr;
  }
  Arr<float[3]>* internalGetFloatNormals() override { return m_normalsFlag == NF_OneForAll ? nullptr : &m_normalsArr; }
  void internalExtendNormals(int count, int growth) override { extend(m_normalsArr, count, growth); }
  Err internalSetNormal(int i, double const* normal, bool unitise) override {
    double unit[3];
    // Unitised in double and apart from the array, so that a normal without a direction leaves the
    // stored one untouched.
    if (unitise && vecUnit(normal, unit) != ErrNone) {
      dbgWarn(8, "GraphUtil/FacetedTopology", "Invalid input for FacetedTopology::changePoint");
      return ErrInvalidInput;
    }
    float(*const place)[3] = itemAt(m_normalsArr, i);
    if (!place) return ErrInvalidInput;
    narrow(unitise ? unit : normal, false, *place);
    return ErrNone;
  }
  int internalAppendNormal(double const* normal, int growth) override {
    narrow(normal, false, *extend(m_normalsArr, 1, growth));
    return m_normalsArr.size() - 1;
  }
  void internalAppendNormals(Arr<double[3]> const* normals, bool unitise) override {
    // The pointer must not be null; addFacets and addPoints test that first. Unlike in
    // internalSetNormal, a normal that can't be unitised isn't reported.
    float(*const added)[3] = m_normalsArr.extend(normals->size());
    for (int i = 0; i < normals->size(); ++i) narrow(normals->data()[i], unitise, added[i]);
  }
  void internalAppendCopiesOfNormal(int count, double const* normal, bool unitise) override {
    float one[3];
    narrow(normal, unitise, one);
    float(*const added)[3] = m_normalsArr.extend(count);
    for (int i = 0; i < count; ++i) convert(one, added[i]);
  }
  // Does nothing on an empty array.
  void internalRemoveLastNormal() override { m_normalsArr.removeLast(std::min(1, m_normalsArr.size())); }
  void internalClearNormals() override { m_normalsArr.clear(); }
  bool internalCopyNormals(FacetedTopology const* other) override {
    // Flag, common normal and array belong together, since the flag decides which of the other two
    // is read. When the answer is false this mesh is unchanged.
    auto const* const same = inSameStorage(this, other, nullptr);
    if (!same) return false;
    m_normalsFlag = same->m_normalsFlag;
    convert(same->m_commonNormal, m_commonNormal);
    m_normalsArr = same->m_normalsArr;
    return true;
  }
  bool internalSwapNormals(FacetedTopology* other) override {
    auto* const same = dynamic_cast<NormalsLayer*>(other);
    if (!same) return false;
    std::swap(m_normalsFlag, same->m_normalsFlag);
    std::swap(m_commonNormal, same->m_commonNormal);
    m_normalsArr.swap(same->m_normalsArr);
    return true;
  }
  bool internalEqualNormals(FacetedTopology const* other, bool* otherStorage) const override {
    auto const* const same = inSameStorage(this, other, otherStorage);
    if (!same || m_normalsFlag != same->m_normalsFlag) return false;
    // Written as a negated less-than, so that NaN counts as a difference.
    for (int k = 0; k < 3; ++k)
      if (!(std::abs(m_commonNormal[k] - same->m_commonNormal[k]) < 3e-5f)) return false;
    return equalItems(m_normalsArr, same->m_normalsArr, 3e-5f);
  }
  void internalTransformNormals(Trf const& trf) override {
    auto const turn = [&trf](float(&normal)[3]) {
      double turned[3];
      convert(normal, turned);
      trf.transformVector(turned, turned);
      convert(turned, normal);
    };
    if (m_normalsFlag == NF_OneForAll) turn(m_commonNormal);
    else if (m_normalsFlag == NF_OnePerPoint || m_normalsFlag == NF_OnePerFacet)
      for (auto& normal : m_normalsArr) turn(normal);
  }
  double internalNormalTolerance() const override { return 3e-5f; }
  void internalPickPoints(Arr<int> const& points) override {
    // Normals per facet and a common normal don't depend on the order of the points.
    if (m_normalsFlag == NF_OnePerPoint) pickItems(m_normalsArr, points);
  }

  // For the destructor of the facets' layer: the last that still knows both numbers.
  void checkNormals() const {
    // An unknown flag makes no demand: its need is set to the size that is there.
    int const needed = m_normalsFlag == NF_OnePerPoint   ? numPoints()
                       : m_normalsFlag == NF_OnePerFacet ? numFacets()
                       : m_normalsFlag == NF_OneForAll   ? 0
                                                         : m_normalsArr.size();
    if (m_normalsArr.size() != needed) reportMisusedData("Misused normals in FacetedTopology");
  }

private:
  static void narrow(double const* normal, bool unitise, float (&out)[3]) {
    for (int k = 0; k < 3; ++k) out[k] = float(normal[k]);
    if (unitise) vecUnit(out, out);
  }
  template<class Real> Real const (&get(int i, Real (&normal)[3]) const)[3] {
    // With a common normal the index doesn't matter. Otherwise an index without a normal leaves
    // `normal` as the caller filled it, so a caller who can't be sure of the index should preset
    // it.
    float const(*const stored)[3] = m_normalsFlag == NF_OneForAll ? &m_commonNormal : itemAt(m_normalsArr, i);
    if (stored) convert(*stored, normal);
    return normal;
  }
  // Fits an empty mesh: no points, no normals.
  NormalsFlag m_normalsFlag = NF_OnePerPoint;
  float m_commonNormal[3] = {};
  MeshArr<float[3], 4, tiny> m_normalsArr;
};

// Offset keeps floats relative to a common offset in doubles. With an offset of 1000000 the
// coordinate 1000000.01 is stored as about 0.01; a plain float moves in steps of 0.0625 there and
// would give 1000000.
enum class PointForm { Float, Offset, Double };

template<PointForm form, bool tiny> class PointsLayer : public NormalsLayer<tiny> {
  using Base = NormalsLayer<tiny>;
  using Real = std::conditional_t<form == PointForm::Double, double, float>;
  static constexpr bool hasOffset = form == PointForm::Offset;
  // Largest difference per coordinate at which two points still count as equal.
  static constexpr Real tolerance = form == PointForm::Double ? Real(1e-9) : Real(3e-5f);
public:
  DECLARE_RUNTIME_CLASS(PointsLayer);
  using FacetedTopology::computeFacetNormal;
  static constexpr int options = Base::options | (hasOffset                   ? FTO_OffsetPoints
                                                  : form == PointForm::Double ? FTO_DoublePoints
                                                                              : 0);
  int getOptions() const override { return options; }
  int getMemorySize(bool withSelf) const override {
    return int(std::uint32_t(Base::getMemorySize(false)) + bytesOf(m_pointsArr) + (withSelf ? sizeof(*this) : 0));
  }
  int maxNumPoints() const override { return INT_MAX; }

  void getPoints(Arr<double[3]>& points) const override { getAll(points); }
  void getPoints(Arr<float[3]>& points) const override { getAll(points); }
  FacetedTopology::Doubles3 getPoint(int i, double (&point)[3]) const override { return get(i, point); }
  FacetedTopology::Floats3 getPoint(int i, float (&point)[3]) const override { return get(i, point); }
  int numPoints() const override { return m_pointsArr.size(); }
  Err setPointOffset(double (&offset)[3]) override {
    if constexpr (!hasOffset) return ErrFailed;
    else {
      // The stored floats stay, so points already there move along: 1 stored under offset 0 reads
      // as 11 under offset 10. Set it before adding points.
      m_offset = XYZ(offset);
      return ErrNone;
    }
  }
  double const* getPointOffset() const override {
    if constexpr (hasOffset) return m_offset.data();
    else return nullptr;
  }
  bool computeOutline(double (*box)[3]) const override {
    // Without points `box` isn't written.
    if (m_pointsArr.empty()) return false;
    Real low[3], high[3];
    // Starts from the last point. Comparisons with NaN are false, so a NaN never replaces a
    // number, and the isnan() test below lets a number replace a NaN; a side is NaN only when all
    // points have it there.
    convert(m_pointsArr.back(), low);
    convert(low, high);
    for (auto const& point : m_pointsArr)
      for (int k = 0; k < 3; ++k) {  // any number takes the place of NaN
        if (point[k] < low[k] || std::isnan(low[k])) low[k] = point[k];
        if (point[k] > high[k] || std::isnan(high[k])) high[k] = point[k];
      }
    // The loop ran over stored values; the offset is added here, once for each corner of the box.
    read(low, box[0]);
    read(high, box[1]);
    return true;
  }
  Err computeFacetNormal(int const* facet, float* normal) const override { return computeNormal(facet, normal); }
  Err computeFacetNormal(int const* facet, double* normal) const override { return computeNormal(facet, normal); }

protected:
  // Null in the Offset form too: its floats are no coordinates until the offset is added.
  Arr<float[3]>* internalGetFloatPoints() override {
    if constexpr (form == PointForm::Float) return &m_pointsArr;
    else return nullptr;
  }
  Arr<double[3]>* internalGetDoublePoints() override {
    if constexpr (form == PointForm::Double) return &m_pointsArr;
    else return nullptr;
  }
  // A new point of zeros lies at the offset in the Offset form, not at the origin.
  void internalExtendPoints(int count, int growth) override { extend(m_pointsArr, count, growth); }
  Err internalSetPoint(int i, double const* point) override {
    Real(*const place)[3] = itemAt(m_pointsArr, i);
    if (!place) return ErrInvalidInput;
    write(point, *place);
    return ErrNone;
  }
  int internalAppendPoint(double const* point, int growth) override {
    write(point, *extend(m_pointsArr, 1, growth));
    return m_pointsArr.size() - 1;
  }
  void internalAppendPoints(Arr<double[3]> const& points) override {
    if constexpr (form == PointForm::Double) m_pointsArr.append(points);
    else {
      // appendItems would only cast; write also takes off the offset.
      Real(*const added)[3] = m_pointsArr.extend(points.size());
      for (int i = 0; i < points.size(); ++i) write(points.data()[i], added[i]);
    }
  }
  void internalClearPoints() override { m_pointsArr.clear(); }
  bool internalCopyPoints(FacetedTopology const* other) override {
    auto const* const same = inSameStorage(this, other, nullptr);
    if (!same) return false;
    // The stored points mean nothing without their offset, so both go together, here and in the
    // swap.
    m_offset = same->m_offset;
    m_pointsArr = same->m_pointsArr;
    return true;
  }
  bool internalSwapPoints(FacetedTopology* other) override {
    auto* const same = dynamic_cast<PointsLayer*>(other);
    if (!same) return false;
    std::swap(m_offset, same->m_offset);
    m_pointsArr.swap(same->m_pointsArr);
    return true;
  }
  bool internalEqualPoints(FacetedTopology const* other, bool* otherStorage) const override {
    auto const* const same = inSameStorage(this, other, otherStorage);
    if (!same) return false;
    // Different offsets count as a difference at once, even if the points they yield should
    // coincide.
    if constexpr (hasOffset)
      if (!(m_offset - same->m_offset).isZero()) return false;
    return equalItems(m_pointsArr, same->m_pointsArr, tolerance);
  }
  void internalTransformPoints(Trf const& trf) override {
    // Points are read with the old offset and written with the new. Moved by 100, a stored 2 under
    // offset 1000 is 1002, becomes 1102 and is stored as 2 under 1100, so the floats stay small.
    Offset const oldOffset = m_offset;
    if constexpr (hasOffset) m_offset = trf.transformPoint(m_offset);
    for (auto& stored : m_pointsArr) {
      double point[3];
      read(stored, point, oldOffset);
      trf.transformPoint(point, point);
      write(point, stored);
    }
  }
  double internalPointTolerance() const override { return tolerance; }
  void internalPickPoints(Arr<int> const& points) override {
    // The normals go first, then the points. Facets keep their old indices, as their layer doesn't
    // take part; whoever picks points must renumber them.
    Base::internalPickPoints(points);
    pickItems(m_pointsArr, points);
  }
  void internalAppendFacetNormals(Arr<int[3]> const& facets, Arr<float[3]>& normals) const override {
    // `normals` may be this mesh's own array, as in addFacets. The facets needn't be stored yet,
    // but their points must be: a missing one gives a zero normal.
    float(*const added)[3] = normals.extend(facets.size());
    for (int i = 0; i < facets.size(); ++i) computeNormal(facets.data()[i], added[i]);
  }

private:
  // Empty, and with no_unique_address below it may take no room, so copying, swapping and
  // transforming need no separate code for meshes without an offset.
  struct NoOffset {};
  using Offset = std::conditional_t<hasOffset, XYZ, NoOffset>;

  template<class To> static void read(Real const (&stored)[3], To (&point)[3], Offset const& offset) {
    for (int k = 0; k < 3; ++k)
      if constexpr (hasOffset) point[k] = To(double(stored[k]) + offset[k]);
      else point[k] = To(stored[k]);
  }
  template<class To> void read(Real const (&stored)[3], To (&point)[3]) const { read(stored, point, m_offset); }
  void write(double const* point, Real (&stored)[3]) const {
    // Subtracted in double first: narrowing `point` before would lose the digits that the offset
    // is there to keep.
    for (int k = 0; k < 3; ++k)
      if constexpr (hasOffset) stored[k] = Real(point[k] - m_offset[k]);
      else stored[k] = Real(point[k]);
  }
  template<class To> void getAll(Arr<To[3]>& points) const {
    if constexpr (!hasOffset) copyItems(m_pointsArr, points);
    else {
      points.resize(m_pointsArr.size());
      for (int i = 0; i < points.size(); ++i) read(m_pointsArr.data()[i], points.data()[i]);
    }
  }
  template<class To> To const (&get(int i, To (&point)[3]) const)[3] {
    if (auto const* const stored = itemAt(m_pointsArr, i)) read(*stored, point);
    return point;
  }
  template<class To> Err computeNormal(int const* facet, To* normal) const {
    // Works on stored values without the offset, as moving a triangle doesn't turn its normal. If
    // a corner isn't there the normal is zero and the answer ErrInvalidInput.
    Real const(*corners[3])[3];
    Real exact[3] = {};
    Err result = ErrNone;
    for (int k = 0; k < 3; ++k)
      if (!(corners[k] = itemAt(m_pointsArr, facet[k]))) result = ErrInvalidInput;
    if (result == ErrNone) result = FacetedTopology::computeFacetNormal(corners, exact);
    for (int k = 0; k < 3; ++k) normal[k] = To(exact[k]);
    return result;
  }

  [[no_unique_address]] Offset m_offset;
  MeshArr<Real[3], 4, tiny> m_pointsArr;
};

// Three indices per facet, as ints when big and else as unsigned shorts, which halves their room.
// Each of the two is another storage.
template<PointForm form, bool big, bool tiny> class FacetsLayer : public PointsLayer<form, tiny> {
  using Base = PointsLayer<form, tiny>;
  using Index = std::conditional_t<big, int, unsigned short>;
public:
  DECLARE_RUNTIME_CLASS(FacetsLayer);
  // Here virtual calls still reach both the points and the facets. In the destructor beneath,
  // numFacets() would no longer be answered by this class.
  ~FacetsLayer() override { this->checkNormals(); }
  static constexpr int options = Base::options | (big ? FTO_Big : 0);
  int getOptions() const override { return options; }
  int getMemorySize(bool withSelf) const override {
    return int(std::uint32_t(Base::getMemorySize(false)) + bytesOf(m_facetsArr) + (withSelf ? sizeof(*this) : 0));
  }
  // 65534 points have indices up to 65533, which fit an unsigned short.
  int maxNumPoints() const override { return big ? INT_MAX : 65534; }
  int maxNumFacets() const override { return INT_MAX; }

  void getFacets(Arr<int[3]>& facets) const override { copyItems(m_facetsArr, facets); }
  int const* getFacet(int i, int* facet) const override {
    // A missing facet leaves `facet` unchanged, so a caller who presets -1 can tell.
    if (auto const* const stored = itemAt(m_facetsArr, i)) std::copy_n(*stored, 3, facet);
    return facet;
  }
  int numFacets() const override { return m_facetsArr.size(); }

protected:
  Arr<int[3]>* internalGetIntFacets() override {
    if constexpr (big) return &m_facetsArr;
    else return nullptr;
  }
  Arr<unsigned short[3]>* internalGetShortFacets() override {
    if constexpr (big) return nullptr;
    else return &m_facetsArr;
  }
  void internalExtendFacets(int count, int growth) override { extend(m_facetsArr, count, growth); }
  // Only `i` is checked. The corners are stored as given, even when there are no such points.
  Err internalSetFacet(int i, int const* facet) override {
    Index(*const place)[3] = itemAt(m_facetsArr, i);
    if (!place) return ErrInvalidInput;
    write(facet, *place);
    return ErrNone;
  }
  int internalAppendFacet(int const* facet, int growth) override {
    write(facet, *extend(m_facetsArr, 1, growth));
    return m_facetsArr.size() - 1;
  }
  void internalAppendFacets(Arr<int[3]> const& facets) override { appendItems(facets, m_facetsArr); }
  void internalRemoveLastFacet() override { m_facetsArr.removeLast(std::min(1, m_facetsArr.size())); }
  void internalClearFacets() override { m_facetsArr.clear(); }
  bool internalCopyFacets(FacetedTopology const* other) override {
    auto const* const same = inSameStorage(this, other, nullptr);
    if (same) m_facetsArr = same->m_facetsArr;
    return same;
  }
  bool internalSwapFacets(FacetedTopology* other) override {
    auto* const same = dynamic_cast<FacetsLayer*>(other);
    if (same) m_facetsArr.swap(same->m_facetsArr);
    return same;
  }
  bool internalEqualFacets(FacetedTopology const* other, bool* otherStorage) const override {
    auto const* const same = inSameStorage(this, other, otherStorage);
    return same && m_facetsArr == same->m_facetsArr;
  }
  void internalTransformFacets(Trf const& trf) override {
    // (5, 7, 9) becomes (7, 5, 9). The flags and the colours per corner have to follow, or they
    // would belong to the wrong edges and corners.
    if (isMirror(trf))
      for (auto& facet : m_facetsArr) std::swap(facet[0], facet[1]);
  }

private:
  static void write(int const* facet, Index (&stored)[3]) {
    // In the short form only the low 16 bits stay: 65536 would become 0, so indices must keep
    // within maxNumPoints().
    for (int k = 0; k < 3; ++k) stored[k] = Index(facet[k]);
  }
  // Two facets here and four points in their layer: a tiny quad fits into the object itself.
  MeshArr<Index[3], 2, tiny> m_facetsArr;
};

// One char per facet, of which bits 1, 2 and 4 stand for its three edges in turn.
template<class Base, bool tiny> class FlagsLayer : public Base {
public:
  DECLARE_RUNTIME_CLASS(FlagsLayer);
  ~FlagsLayer() override {
    // The facets beneath still exist here. Flags cleared in a mesh with facets must be filled in
    // again before it ends.
    if (!hasEdgeVisFlags()) reportMisusedData("Misused edge visibility flags in FacetedTopology");
  }
  static constexpr int options = Base::options | FTO_EdgeVisFlags;
  int getOptions() const override { return options; }
  int getMemorySize(bool withSelf) const override {
    return int(std::uint32_t(Base::getMemorySize(false)) + bytesOf(m_edgeVisFlagsArr) + (withSelf ? sizeof(*this) : 0));
  }

  // In a mesh without facets 0 equals 0, so it has flags and the first addFacet appends to them.
  // After clearEdgeVisFlags() with facets present it is false, and adding, changing or deleting a
  // facet passes the flags over.
  bool hasEdgeVisFlags() const override { return m_edgeVisFlagsArr.size() == Base::numFacets(); }
  Arr<char> const* getEdgeVisFlags() const override { return &m_edgeVisFlagsArr; }
  Arr<char>* getEdgeVisFlags() override { return &m_edgeVisFlagsArr; }
  char getEdgeVisFlags(int i) const override {
    char const* const visFlags = itemAt(m_edgeVisFlagsArr, i);
    return visFlags ? *visFlags : 0;
  }
  int numEdgeVisFlags() const override { return m_edgeVisFlagsArr.size(); }
  bool initEdgeVisFlags(char visFlags) override {
    m_edgeVisFlagsArr.resize(Base::numFacets());
    std::fill(m_edgeVisFlagsArr.begin(), m_edgeVisFlagsArr.end(), visFlags);
    return true;
  }
  bool clearEdgeVisFlags() override {
    m_edgeVisFlagsArr.clear();
    return true;
  }

protected:
  void internalExtendEdgeVisFlags(int count, int growth) override { extend(m_edgeVisFlagsArr, count, growth); }
  bool internalSetEdgeVisFlags(int i, char visFlags) override {
    char* const place = itemAt(m_edgeVisFlagsArr, i);
    if (place) *place = visFlags;
    return place;
  }
  int internalAppendEdgeVisFlags(char visFlags, int growth) override {
    *extend(m_edgeVisFlagsArr, 1, growth) = visFlags;
    return m_edgeVisFlagsArr.size() - 1;
  }
  void internalAppendEdgeVisFlagsArr(Arr<char> const& visFlags) override { m_edgeVisFlagsArr.append(visFlags); }
  void internalRemoveLastEdgeVisFlags() override {
    m_edgeVisFlagsArr.removeLast(std::min(1, m_edgeVisFlagsArr.size()));
  }
  void internalClearEdgeVisFlags() override { m_edgeVisFlagsArr.clear(); }
  bool internalCopyEdgeVisFlags(FacetedTopology const* other) override {
    auto const* const same = inSameStorage(this, other, nullptr);
    if (same) m_edgeVisFlagsArr = same->m_edgeVisFlagsArr;
    return same;
  }
  bool internalSwapEdgeVisFlags(FacetedTopology* other) override {
    auto* const same = dynamic_cast<FlagsLayer*>(other);
    if (same) m_edgeVisFlagsArr.swap(same->m_edgeVisFlagsArr);
    return same;
  }
  bool internalEqualEdgeVisFlags(FacetedTopology const* other, bool* otherStorage) const override {
    auto const* const same = inSameStorage(this, other, otherStorage);
    return same && m_edgeVisFlagsArr == same->m_edgeVisFlagsArr;
  }
  // The first edge stays, the other two change places.
  void internalTransformEdgeVisFlags(Trf const& trf) override {
    // Flags 3, the first and second edge, become 5, the first and third: 0 | 4 | 1. A flag of 4
    // moves down to 2. Bits above these three are dropped.
    if (isMirror(trf))
      for (char& flags : m_edgeVisFlagsArr) flags = char(((flags >> 1) & 2) | ((flags & 2) << 1) | (flags & 1));
  }

private:
  MeshArr<char, 8, tiny> m_edgeVisFlagsArr;
};

// One pair per point, in floats or doubles. Since Base is part of the type, two meshes with float
// UVs share this storage only if all beneath is alike too.
template<class Base, class Real, bool tiny> class UVsLayer : public Base {
  static constexpr bool isDouble = std::is_same_v<Real, double>;
  static constexpr Real tolerance = isDouble ? Real(1e-9) : Real(3e-5f);
public:
  ~UVsLayer() override {
    if (!hasUVs()) reportMisusedData("Misused UVs in FacetedTopology");
  }
  static constexpr int options = Base::options | (isDouble ? FTO_DoubleUVs : FTO_FloatUVs);
  int getOptions() const override { return options; }
  int getMemorySize(bool withSelf) const override {
    return int(std::uint32_t(Base::getMemorySize(false)) + bytesOf(m_uvsArr) + (withSelf ? sizeof(*this) : 0));
  }

  // True for a mesh without points, so that the first addPoint starts the array.
  bool hasUVs() const override { return m_uvsArr.size() == Base::numPoints(); }
  void getUVs(Arr<double[2]>& uvs) const override { copyItems(m_uvsArr, uvs); }
  void getUVs(Arr<float[2]>& uvs) const override { copyItems(m_uvsArr, uvs); }
  FacetedTopology::Doubles2 getUV(int i, double (&uv)[2]) const override { return get(i, uv); }
  FacetedTopology::Floats2 getUV(int i, float (&uv)[2]) const override { return get(i, uv); }
  int numUVs() const override { return m_uvsArr.size(); }
  bool initUVs() override {
    // Cleared first so that no old pair survives the resizing.
    m_uvsArr.clear();
    m_uvsArr.resize(Base::numPoints());
    return true;
  }
  bool clearUVs() override {
    m_uvsArr.clear();
    return true;
  }
  void transformUVs(TrfUV const& trf) override {
    for (auto& stored : m_uvsArr) {
      double uv[2];
      convert(stored, uv);
      trf.transformPoint(uv, uv);
      convert(uv, stored);
    }
  }

protected:
  Arr<float[2]>* internalGetFloatUVs() override {
    if constexpr (isDouble) return nullptr;
    else return &m_uvsArr;
  }
  Arr<double[2]>* internalGetDoubleUVs() override {
    if constexpr (isDouble) return &m_uvsArr;
    else return nullptr;
  }
  void internalExtendUVs(int count, int growth) override { extend(m_uvsArr, count, growth); }
  Err internalSetUV(int i, double const* uv) override {
    Real(*const place)[2] = itemAt(m_uvsArr, i);
    if (!place) return ErrInvalidInput;
    write(uv, *place);
    return ErrNone;
  }
  int internalAppendUV(double const* uv, int growth) override {
    write(uv, *extend(m_uvsArr, 1, growth));
    return m_uvsArr.size() - 1;
  }
  void internalAppendUVs(Arr<double[2]> const& uvs) override { appendItems(uvs, m_uvsArr); }
  void internalClearUVs() override { m_uvsArr.clear(); }
  bool internalCopyUVs(FacetedTopology const* other) override {
    auto const* const same = inSameStorage(this, other, nullptr);
    if (same) m_uvsArr = same->m_uvsArr;
    return same;
  }
  bool internalSwapUVs(FacetedTopology* other) override {
    auto* const same = dynamic_cast<UVsLayer*>(other);
    if (same) m_uvsArr.swap(same->m_uvsArr);
    return same;
  }
  bool internalEqualUVs(FacetedTopology const* other, bool* otherStorage) const override {
    auto const* const same = inSameStorage(this, other, otherStorage);
    return same && equalItems(m_uvsArr, same->m_uvsArr, tolerance);
  }
  double internalUVTolerance() const override { return tolerance; }
  void internalPickPoints(Arr<int> const& points) override {
    // Before the base picks, because hasUVs() compares with the number of points: once 8 points
    // are cut to 5, 8 pairs would no longer count as UVs and stay unpicked.
    if (hasUVs()) pickItems(m_uvsArr, points);
    Base::internalPickPoints(points);
  }

private:
  static void write(double const* uv, Real (&stored)[2]) {
    stored[0] = Real(uv[0]);
    stored[1] = Real(uv[1]);
  }
  template<class To> To const (&get(int i, To (&uv)[2]) const)[2] {
    // A missing pair leaves `uv` unchanged.
    if (auto const* const stored = itemAt(m_uvsArr, i)) convert(*stored, uv);
    return uv;
  }
  MeshArr<Real[2], 4, tiny> m_uvsArr;
};

// Joins ColorStorage, which keeps the colours, to the chain. The storage isn't a mesh itself, so
// this layer tells it the numbers of facets and points and how they change.
template<class Base> class ColorsLayer : public Base, public ColorStorage {
public:
  ~ColorsLayer() override {
    if (!fits(Base::numFacets(), Base::numPoints())) reportMisusedData("Misused colors in FacetedTopology");
  }
  static constexpr int options = Base::options | FTO_Colors;
  int getOptions() const override { return options; }
  int getMemorySize(bool withSelf) const override {
    return int(std::uint32_t(Base::getMemorySize(false)) + memorySize() + (withSelf ? sizeof(*this) : 0));
  }
  // The colours set the limit here, in place of the facets' layer.
  int maxNumFacets() const override { return maxFacets(); }

  void setColorsFlag(ColorsFlag flag) override { changeFlag(flag, Base::numFacets(), Base::numPoints()); }
  ColorsFlag getColorsFlag() const override { return flag(); }
  void setColor(int facet, int corner, COLORREF color) override { setCorner(facet, corner, color); }
  void setColor(int i, COLORREF color) override { setImmediate(i, color); }
  void setColor(int i, ColorId color) override { setReference(i, color); }
  COLORREF getColor(int facet, int corner) const override { return getCorner(facet, corner); }
  COLORREF getColor(int i, COLORREF (*resolve)(ColorId)) const override { return get(i, resolve); }

protected:
  void internalAppendPointColor() override { appendPoints(1); }
  void internalExtendPointColors(int count) override { appendPoints(count); }
  void internalAppendFacetColor() override { appendFacets(1); }
  void internalExtendFacetColors(int count) override { appendFacets(count); }
  void internalCopyFacetColor(int from, int to) override { copyFacet(from, to); }
  void internalTransformFacets(Trf const& trf) override {
    // The base exchanges the corners in the facets, then the colours of these corners follow, so
    // that each keeps to its point.
    Base::internalTransformFacets(trf);
    if (isMirror(trf)) exchangeFirstCorners();
  }
  void internalRemoveLastFacetColor() override { removeLastFacet(); }
  void internalClearColors() override { clearColors(); }
  // All meshes keep colours in the same way, so they cross between any two.
  bool internalCopyColors(FacetedTopology const* other) override {
    auto const* const colors = dynamic_cast<ColorStorage const*>(other);
    // The cast keeps the assignment to the colours; facets, points and the rest of this mesh stay.
    if (colors) static_cast<ColorStorage&>(*this) = *colors;
    return colors;
  }
  bool internalSwapColors(FacetedTopology* other) override {
    auto* const colors = dynamic_cast<ColorStorage*>(other);
    if (colors) swapColors(*colors);
    return colors;
  }
  bool internalEqualColors(FacetedTopology const* other, bool* otherStorage) const override {
    // Unlike copying, this asks for the very same layer. Colours of a mesh with, say, another form
    // of points give false with `otherStorage` true, which is no proof of a difference.
    auto const* const same = inSameStorage(this, other, otherStorage);
    return same && hasSameColors(*same);
  }
  void internalPickPoints(Arr<int> const& points) override {
    // From here the list goes down through the UVs, if that layer is there, to the normals and
    // points.
    pickPoints(points);
    Base::internalPickPoints(points);
  }
};

}
