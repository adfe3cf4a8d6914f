/*
 * Turns a set of option bits into the class that stores such a mesh, and gives the storage classes
 * their runtime names and member lists. At compile time the options are reduced to those that
 * count, layers are stacked into one type for them, and a table gets a maker function for every
 * value below 256. At run time the debug modes may change the options before the table is called.
 * Upgrading a mesh or building one from arrays goes through the same call and then moves the data
 * in.
 */
#include "GraphUtil/FacetedTopology/StorageLayers.h"
#include <array>

// Chooses, names and makes the storage of meshes.

// --- The layers that stored meshes know by name. UVs and colours have none: such a mesh is stored as the plainer one.
// So is a tiny mesh: the second name is never written. ---

DEFINE_STORED_CLASS(FacetedTopologyImpl) { list.base<FacetedTopology>(); }

namespace gfx {

constexpr char const* normalsLayers[] = {"FloatNormalsFacetedTopology", "FloatNormalsTinyFacetedTopology"};
// Indexed by the numeric value of PointForm, so the rows must keep the order of its values.
constexpr char const* pointsLayers[][2] = {
    {"FloatFacetedTopology", "FloatTinyFacetedTopology"},
    {"OffsetFloatFacetedTopology", "OffsetFloatTinyFacetedTopology"},
    {"DoubleFacetedTopology", "DoubleTinyFacetedTopology"},
};
// The second name of a row belongs to the tiny twin and is null where just one is given. The empty
// rows 6 and 7 keep the later rows at their index; no registration below asks for them.
constexpr char const* numberedLayers[][2] = {
    // by options
    {"FacetedTopology0", "FacetedTopology0t"},
    {"FacetedTopology1"},
    {"FacetedTopology2", "FacetedTopology2t"},
    {"FacetedTopology3"},
    {"FacetedTopology4", "FacetedTopology4t"},
    {"FacetedTopology5"},
    {},
    {},
    {"FacetedTopology8", "FacetedTopology8t"},
    {"FacetedTopology9"},
    {"FacetedTopology10", "FacetedTopology10t"},
    {"FacetedTopology11"},
    {"FacetedTopology12", "FacetedTopology12t"},
    {"FacetedTopology13"},
};

// Each Layer type has its own static here, built on the first call and kept, so the returned
// pointer stays valid and later calls ignore the names passed.
template<class Layer> ARuntimeClass const* layerClass(char const* const (&names)[2], bool tiny) {
  static ARuntimeClass const cls(MemberList<Layer>::describe(names[tiny]));
  return &cls;
}

template<bool tiny> ARuntimeClass const* NormalsLayer<tiny>::s_GetARunTimeClass() {
  return layerClass<NormalsLayer>(normalsLayers, tiny);
}
template<bool tiny> void NormalsLayer<tiny>::listMembers(MemberList<NormalsLayer>& list) {
  list.template base<FacetedTopologyImpl>();
  list.storedName(normalsLayers[0]);
  list.version(1);
  // The member names are plain strings: renaming a field in C++ does not change them.
  list.member("m_commonNormal", &NormalsLayer::m_commonNormal);
  list.member("m_normalsFlag", &NormalsLayer::m_normalsFlag);
  list.member("m_normalsArr", &NormalsLayer::m_normalsArr);
}

template<PointForm form, bool tiny> ARuntimeClass const* PointsLayer<form, tiny>::s_GetARunTimeClass() {
  return layerClass<PointsLayer>(pointsLayers[int(form)], tiny);
}
template<PointForm form, bool tiny> void PointsLayer<form, tiny>::listMembers(MemberList<PointsLayer>& list) {
  list.template base<Base>();
  list.storedName(pointsLayers[int(form)][0]);
  list.version(1);
  // Without an offset the field must not be named at all, since this code is compiled for the
  // other point forms too.
  if constexpr (hasOffset) list.member("m_offset", &PointsLayer::m_offset);
  list.member("m_pointsArr", &PointsLayer::m_pointsArr);
}

template<PointForm form, bool big, bool tiny> ARuntimeClass const* FacetsLayer<form, big, tiny>::s_GetARunTimeClass() {
  // The tiny bit is masked out so that both twins share a row: options 130 give row 2, and tiny
  // then picks "FacetedTopology2t".
  return layerClass<FacetsLayer>(numberedLayers[options & ~FTO_Tiny], tiny);
}
template<PointForm form, bool big, bool tiny>
void FacetsLayer<form, big, tiny>::listMembers(MemberList<FacetsLayer>& list) {
  list.template base<Base>();
  list.storedName(numberedLayers[options & ~FTO_Tiny][0]);
  list.version(1);
  list.member("m_facetsArr", &FacetsLayer::m_facetsArr);
}

template<class Base, bool tiny> ARuntimeClass const* FlagsLayer<Base, tiny>::s_GetARunTimeClass() {
  // These classes use the upper rows of the same table: options 138 lead to row 10 and the name
  // "FacetedTopology10t".
  return layerClass<FlagsLayer>(numberedLayers[options & ~FTO_Tiny], tiny);
}
template<class Base, bool tiny> void FlagsLayer<Base, tiny>::listMembers(MemberList<FlagsLayer>& list) {
  list.template base<Base>();
  list.storedName(numberedLayers[options & ~FTO_Tiny][0]);
  list.version(1);
  list.member("m_edgeVisFlagsArr", &FlagsLayer::m_edgeVisFlagsArr);
}

}

// --- From options to storage ---

namespace {

using namespace gfx;

// The options that make a difference.
constexpr int canonical(int options) {
  // The wider choice wins: double with offset points, big and tiny together, becomes double points
  // and big.
  if (options & FTO_DoublePoints) options &= ~FTO_OffsetPoints;
  if (options & FTO_DoubleUVs) options &= ~FTO_FloatUVs;
  if (options & FTO_Big) options &= ~FTO_Tiny;
  return options;
}

// Peels off one option per step, so colours end up outermost, then UVs, edge flags, and the facets
// innermost. The other bits, tiny included, are passed down unchanged. The options must be
// canonical: with both UV bits set, two UV layers would be stacked. Nothing is constructed, as
// just the type inside the result is used.
template<int options> auto chooseStorage() {
  constexpr bool tiny = options & FTO_Tiny;
  if constexpr (options & FTO_Colors) {
    using Base = typename decltype(chooseStorage<options - FTO_Colors>())::type;
    return std::type_identity<ColorsLayer<Base>>();
  } else if constexpr (options & FTO_DoubleUVs) {
    using Base = typename decltype(chooseStorage<options - FTO_DoubleUVs>())::type;
    return std::type_identity<UVsLayer<Base, double, tiny>>();
  } else if constexpr (options & FTO_FloatUVs) {
    using Base = typename decltype(chooseStorage<options - FTO_FloatUVs>())::type;
    return std::type_identity<UVsLayer<Base, float, tiny>>();
  } else if constexpr (options & FTO_EdgeVisFlags) {
    using Base = typename decltype(chooseStorage<options - FTO_EdgeVisFlags>())::type;
    return std::type_identity<FlagsLayer<Base, tiny>>();
  } else {
    constexpr PointForm form = options & FTO_DoublePoints   ? PointForm::Double
                               : options & FTO_OffsetPoints ? PointForm::Offset
                                                            : PointForm::Float;
    return std::type_identity<FacetsLayer<form, (options & FTO_Big) != 0, tiny>>();
  }
}
template<int options> using Storage = typename decltype(chooseStorage<options>())::type;

template<int options> FacetedTopology* make() {
  // A mesh must report the very options it was chosen for, because upgradeFacetedTopology relies
  // on getOptions() to see what is missing.
  static_assert(Storage<options>::options == options);
  return new Storage<options>();
}

// Ready before anything is initialised: empty meshes are made while libraries load.
constexpr auto factories = []<std::size_t... options>(std::index_sequence<options...>) {
  // Several entries may hold the same function, since option values that differ in overruled bits
  // reduce to one canonical value.
  return std::array{make<canonical(int(options))>...};
}
(std::make_index_sequence<256>());

// The names of the plain layers come first: stored data means them.
template<int... options> struct Registrations {
  // Elements are initialised from first to last, so the classes register in the order of the
  // template arguments.
  ClassRegistration const all[sizeof...(options)] = {ClassRegistration(&Storage<options>::s_GetARunTimeClass)...};
};
// Defined ahead of plain and tiny, so these base layers register first; variables of one source
// file are initialised in order of definition.
ClassRegistration const bases[] = {
    ClassRegistration(&NormalsLayer<false>::s_GetARunTimeClass),
    ClassRegistration(&PointsLayer<PointForm::Float, false>::s_GetARunTimeClass),
    ClassRegistration(&PointsLayer<PointForm::Offset, false>::s_GetARunTimeClass),
    ClassRegistration(&PointsLayer<PointForm::Double, false>::s_GetARunTimeClass),
    ClassRegistration(&NormalsLayer<true>::s_GetARunTimeClass),
    ClassRegistration(&PointsLayer<PointForm::Float, true>::s_GetARunTimeClass),
    ClassRegistration(&PointsLayer<PointForm::Offset, true>::s_GetARunTimeClass),
    ClassRegistration(&PointsLayer<PointForm::Double, true>::s_GetARunTimeClass),
};
Registrations<0, 1, 2, 3, 4, 5, 8, 9, 10, 11, 12, 13> const plain;
Registrations<128, 130, 132, 136, 138, 140> const tiny;

// Applying this twice gives the same result as once, which matters because upgradeFacetedTopology
// calls it and then createFacetedTopology does so again.
int withDebugModes(int options) {
  if (DebugModes::AlwaysUseBigFacetedTopology.isOn()) options = (options & ~FTO_Tiny) | FTO_Big;
  if (DebugModes::AlwaysUseFacetedTopologyWithOffsetPoints.isOn()) options |= FTO_OffsetPoints;
  if (DebugModes::AlwaysUseFacetedTopologyWithDoublePoints.isOn()) options |= FTO_DoublePoints;
  // Just replaces float UVs by double ones; a mesh asked for without UVs does not gain any.
  if (DebugModes::AlwaysUseFacetedTopologyWithDoubleUVs.isOn() && (options & FTO_FloatUVs))
    options = (options & ~FTO_FloatUVs) | FTO_DoubleUVs;
  if (DebugModes::NeverUseTinyFacetedTopology.isOn()) options &= ~FTO_Tiny;
  return options;
}

}

FacetedTopology* FacetedTopology::createFacetedTopology(int options) {
  // FTO_Recreate is an order to upgradeFacetedTopology and no kind of storage, so it must not
  // reach the table index.
  options = withDebugModes(options) & ~FTO_Recreate;
  // As unsigned, a negative value becomes huge and fails this test as well.
  if (unsigned(options) < factories.size()) return factories[unsigned(options)]();
  dbgWarn(8, "GraphUtil/FacetedTopology", "Invalid options in FacetedTopology::createFacetedTopology.");
  // Bad options still yield a mesh, with big indices and room for flags, UVs and colours, though
  // with float points.
  return make<FTO_Big | FTO_EdgeVisFlags | FTO_DoubleUVs | FTO_Colors>();
}

// An absent mesh, or FTO_Recreate, gives an empty new one and drops the old contents. Otherwise
// the mesh keeps its data and the owner may end up with a different object, so pointers to the old
// one must not be kept.
void FacetedTopology::upgradeFacetedTopology(Owner<FacetedTopology>& owner, int options) {
  options = withDebugModes(options);
  if (!owner || (options & FTO_Recreate)) {
    owner = createFacetedTopology(options);
    return;
  }
  // The union keeps what the mesh already has: edge flags present and float UVs asked for give
  // both. It need not be canonical, as the table takes care of that.
  int const wanted = options | owner->getOptions();
  if (wanted == owner->getOptions()) return;
  Owner<FacetedTopology> wider(createFacetedTopology(wanted));
  owner->swap(*wider);
  owner = std::move(wider);
}

FacetedTopology* FacetedTopology::createFromArrays(Arr<int[3]>& facets, Arr<float[3]>& points, int normalsFlag,
                                                   float const* commonNormal, Arr<float[3]>& normals,
                                                   Arr<char>& edgeVisFlags) {
  // With 65533 points the indices stay small, from 65534 on they are big. Flags count just when
  // there is one per facet; otherwise they are ignored.
  int const options =
      (points.size() >= 65534 ? FTO_Big : 0) | (edgeVisFlags.size() == facets.size() ? FTO_EdgeVisFlags : 0);
  Owner<FacetedTopologyImpl> mesh(static_cast<FacetedTopologyImpl*>(createFacetedTopology(options)));

  // Where the storage has the same element type the arrays change hands without copying, and the
  // caller is left with the mesh's former array. The debug modes can alter the storage, so the
  // mesh is asked instead of the options.
  if (Arr<int[3]>* const own = mesh->internalGetIntFacets()) own->swap(facets);
  else mesh->internalAppendFacets(facets);

  Arr<double[3]> wide;
  if (Arr<float[3]>* const own = mesh->internalGetFloatPoints()) own->swap(points);
  else {
    copyItems(points, wide);
    mesh->internalAppendPoints(wide);
  }
  if (Arr<float[3]>* const own = mesh->internalGetFloatNormals()) own->swap(normals);

  double normal[3] = {};
  // Without a common normal the zero vector is passed on.
  if (commonNormal) std::copy_n(commonNormal, 3, normal);
  mesh->setNormalsFlag(NormalsFlag(normalsFlag), normal, false);
  // The debug modes never take this option away, so the mesh made above has the array.
  if (options & FTO_EdgeVisFlags) mesh->getEdgeVisFlags()->swap(edgeVisFlags);
  return mesh.release();
}
