#pragma once
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/foundation/RefPtr.h"

// The triangles of a face, as they were made for one request. Whoever draws them shares them, and nobody changes them:
// so they stay as long as they are in use, whatever becomes of the cache.
class FaceFacets {
public:
  // madeFor: as GLod::ofFacets answers
  FaceFacets(Owner<FacetedTopology> topology, GLod const& madeFor, double eps)
    : m_topology(std::move(topology)), m_madeFor(madeFor), m_eps(eps) {}
  FacetedTopology const& getFacetedTopology() const { return *m_topology; }
  GLod const& getLod() const { return m_madeFor; }
  double getFacetEps() const { return m_eps; }  // how far they may lie from the surface
  bool hasFailed() const { return m_madeFor.getFacetValidity() == Facets_Failed; }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  Owner<FacetedTopology> m_topology;  // never null
  GLod m_madeFor;
  double m_eps;
  mutable ThreadSafeReferenceCount m_refCount;
};

// The facets that a face keeps. A plane needs one mesh for all levels of detail. A curved face has one for each level
// that was drawn lately, and one with UV coordinates; levels next to each other share one when theirs are the same.
class FacetCache {
public:
  LodDependency getLodDependency() const { return m_lodDependency; }
  void setLodDependency(LodDependency dependency);

  // Those that are kept for such a request; null: none. They count as used.
  FaceFacets const* find(GLod const& request);
  // What they were made for, with the level that is asked for
  GLod getFacetLod(GLod const& request) const;
  void add(GLod const& request, RefPtr<FaceFacets const> facets);
  void clear();  // also forgets whether the face depends on levels
  int getMemorySize() const;

private:
  struct Entry {
    RefPtr<FaceFacets const> facets;
    std::uint32_t places = 0;  // a bit for each level that they serve, and one for facets with UV coordinates
  };
  std::uint32_t findPlaces(GLod const& request) const;
  int findEntry(std::uint32_t places) const;
  void shareWithNeighbor(Entry& entry, int step) const;
  int countAsUsed(int index);  // answers where it is now
  Arr<Entry> m_entries;        // the last used first
  LodDependency m_lodDependency = LodDependency_Unknown;
};
