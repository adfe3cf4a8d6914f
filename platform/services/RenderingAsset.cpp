/*
 * Keeps the named properties of an asset in one map for each value type and copies, compares,
 * counts, stores and dumps them. forEachType hands out the maps as pointers to members, so one
 * generic lambda serves all types and can pair the same map of two assets. A name stands in one
 * map at most, because set removes it everywhere before it enters the new value.
 */
#include "platform/services/RenderingAsset.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

// The maps of values, one a type, with their stored names.
template<class Visit> void RenderingAsset::forEachType(Visit const& visit) {
  // A new value type needs its line here as well as its branch in valuesOf. Without it,
  // assignment, comparison, storing, removal, size and dump would pass over its map.
  visit("m_bools", &RenderingAsset::m_bools);
  visit("m_ints", &RenderingAsset::m_ints);
  visit("m_floats", &RenderingAsset::m_floats);
  visit("m_doubles", &RenderingAsset::m_doubles);
  visit("m_uvs", &RenderingAsset::m_uvs);
  visit("m_texts", &RenderingAsset::m_texts);
  visit("m_ids", &RenderingAsset::m_ids);
  visit("m_connected", &RenderingAsset::m_connected);
}

DEFINE_STORED_CLASS(RenderingAsset) {
  list.base<AObject>();
  list.member("m_name", &RenderingAsset::m_name);
  list.member("m_type", &RenderingAsset::m_type);
  forEachType([&](char const* name, auto values) { list.member(name, values); });
}

RenderingAsset::RenderingAsset() = default;
RenderingAsset::RenderingAsset(AString const& name, RenderingAssetType type) : m_name(name), m_type(type) {}
RenderingAsset::RenderingAsset(RenderingAsset const& other) = default;
RenderingAsset::~RenderingAsset() = default;

RenderingAsset& RenderingAsset::operator=(RenderingAsset const& other) {
  RenderingAsset copy(other);  // first: the other one may be connected to this
  std::swap(m_name, copy.m_name);
  std::swap(m_type, copy.m_type);
  // The old values move into the copy and die with it at the end. When copying throws, this asset
  // is still unchanged.
  forEachType([&](char const*, auto values) { (this->*values).swap(copy.*values); });
  return *this;
}

Owner<RenderingAsset> RenderingAsset::clone() const { return Owner<RenderingAsset>(new RenderingAsset(*this)); }

AString const& RenderingAsset::getName() const { return m_name; }
RenderingAssetType RenderingAsset::getAssetType() const { return m_type; }

bool RenderingAsset::isEqual(RenderingAsset const& other) const {
  bool equal = m_name == other.m_name && m_type == other.m_type;
  // Once something differs, the remaining maps are still visited but no longer compared.
  forEachType([&](char const*, auto values) { equal = equal && this->*values == other.*values; });
  return equal;
}

bool RenderingAsset::removeByName(AString const& name) {
  int removed = 0;
  // The caller gives no type, so every map is tried.
  forEachType([&](char const*, auto values) { removed += (this->*values).erase(name); });
  return removed > 0;
}

int RenderingAsset::size() const {
  int count = 0;
  // Adding up the maps counts no property twice, as no name is in two of them.
  forEachType([&](char const*, auto values) { count += (this->*values).size(); });
  return count;
}

namespace {

// Also takes bool, which promotes to int and prints as 0 or 1. A float promotes to double in the
// same way and takes the next one.
void dumpValue(ADumpContext& out, int value) { out.printf("%d\n", value); }
void dumpValue(ADumpContext& out, double value) { out.printf("%g\n", value); }
void dumpValue(ADumpContext& out, UV const& value) { out.printf("(%g, %g)\n", value.u, value.v); }
void dumpValue(ADumpContext& out, AString const& value) { out.printf("%s\n", value.toUtf8().c_str()); }
void dumpValue(ADumpContext& out, ElementId value) { out.printf("%d\n", value.asInteger()); }
void dumpValue(ADumpContext& out, Arr<RenderingAsset> const& value) {
  out.printf("%d connected asset(s)\n", value.size());
  auto const indent = out.addIndent(2);
  // Goes back into dump, so connected assets of connected assets are printed too, each level
  // further in.
  for (RenderingAsset const& asset : value) asset.dump(out);
}

}

void RenderingAsset::dump(ADumpContext& out) const {
  out.printf("RenderingAsset %s, type %d\n", m_name.toUtf8().c_str(), int(m_type));
  if (out.getVerbosity() == 0) return;
  auto const indent = out.addIndent(2);
  forEachType([&](char const*, auto values) {
    for (auto const& [name, value] : this->*values) {
      out.printf("%s = ", name.toUtf8().c_str());
      dumpValue(out, value);
    }
  });
}

RenderingAssetHolder::RenderingAssetHolder(Owner<RenderingAsset> asset) : m_asset(std::move(asset)) {}
RenderingAssetHolder::~RenderingAssetHolder() = default;
// Borrowed: the holder owns the asset, so keep a reference to the holder while using the pointer.
RenderingAsset const* RenderingAssetHolder::getAsset() const { return m_asset.get(); }
// The count is mutable so that a const holder can be shared as well.
ThreadSafeReferenceCount& RenderingAssetHolder::getRefCt() const { return m_refCount; }
