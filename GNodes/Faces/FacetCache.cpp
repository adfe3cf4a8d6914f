/*
 * Keeps the facets of a face under the places they serve, one bit for each level of detail and one
 * for facets with UV coordinates. A request is turned into places, and the first entry with a bit
 * in common answers it. Adding clears those places, tries to share with the nearest level that has
 * facets, and then drops entries from the end. Used entries move forward, so the end holds those
 * that go first.
 */
#include "GNodes/Faces/FacetCache.h"
#include "GraphUtil/Views/LODManager.h"
#include <algorithm>
#include <bit>

static constexpr int numLevels = LODManager::getMaxLod() + 1;
// With three levels the level bits would be 1, 2 and 4, withUVs 8 and allPlaces 15. A value below
// withUVs therefore means levels only.
static constexpr std::uint32_t withUVs = 1u << numLevels, allPlaces = 2 * withUVs - 1;

static std::uint32_t findOwnPlace(FacetValidity validity, int level) {
  return validity == Facets_Lod ? 1u << std::clamp(level, 0, numLevels - 1) : withUVs;
}

std::uint32_t FacetCache::findPlaces(GLod const& request) const {
  if (m_lodDependency != LodDependency_PerLod) return allPlaces;
  return findOwnPlace(request.getFacetValidity(), LODManager::getFaceLod(request));
}

int FacetCache::findEntry(std::uint32_t places) const {
  for (int i = 0; i < m_entries.size(); ++i)
    if (m_entries[i].places & places) return i;
  return -1;
}

void FacetCache::setLodDependency(LodDependency dependency) {
  if (dependency == m_lodDependency) return;
  m_lodDependency = dependency;
  // Places follow from what the facets were made for. When levels stop mattering, several entries
  // may hold all places, and findEntry answers the first.
  for (Entry& entry : m_entries) {
    GLod const& lod = entry.facets->getLod();
    entry.places =
        dependency == LodDependency_PerLod ? findOwnPlace(lod.getFacetValidity(), int(lod.getLod())) : allPlaces;
  }
}

// Facets with UV coordinates are big and seldom drawn again: they go next.
int FacetCache::countAsUsed(int index) {
  // With a limit of 4, a new entry with UV coordinates in fifth place moves to index 3. The one it
  // pushes back is dropped, not the new one.
  int const best = m_entries[index].places == withUVs ? std::max(LODManager::getFacetCacheSize() - 1, 0) : 0;
  if (best >= index) return index;
  // Moves the entry to best and shifts those in between back by one, keeping their order.
  std::rotate(&m_entries[best], &m_entries[index], &m_entries[index] + 1);
  return best;
}

FaceFacets const* FacetCache::find(GLod const& request) {
  int const index = findEntry(findPlaces(request));
  return index < 0 ? nullptr : m_entries[countAsUsed(index)].facets.get();
}

GLod FacetCache::getFacetLod(GLod const& request) const {
  std::uint32_t const places = findPlaces(request);
  int const index = findEntry(places);
  if (index < 0) return GLod::ofFacets(Facets_None);
  GLod result = m_entries[index].facets->getLod();
  // Shared facets may have been made for another level, so the answer names the requested one.
  // This lookup doesn't count as use.
  if (places < withUVs) result.setLod(unsigned(std::countr_zero(places))).setUseLod(true);
  return result;
}

// The nearest level in one direction that has facets: equal ones are kept once, also for the levels in between.
void FacetCache::shareWithNeighbor(Entry& entry, int step) const {
  // Collects the empty levels on the way. If level 2 matches level 5 and nothing is kept for 3 and
  // 4, the entry serves all four.
  std::uint32_t between = entry.places;
  for (int level = std::countr_zero(entry.places) + step; level >= 0 && level < numLevels; level += step) {
    int const index = findEntry(1u << level);
    if (index < 0) {
      between |= 1u << level;
      continue;
    }
    FaceFacets const &own = *entry.facets, &other = *m_entries[index].facets;
    if (own.getLod().getFacetValidity() == other.getLod().getFacetValidity() &&
        own.getLod().getSkipSmallLoops() == other.getLod().getSkipSmallLoops() &&
        own.getFacetedTopology().equals(other.getFacetedTopology())) {
      entry.places = between | m_entries[index].places;
      if (other.getFacetedTopology().canHold(own.getFacetedTopology())) entry.facets = m_entries[index].facets;
    }
    return;
  }
}

void FacetCache::add(GLod const& request, RefPtr<FaceFacets const> facets) {
  Entry entry{std::move(facets), findPlaces(request)};
  auto const giveUp = [this](std::uint32_t places) {
    // Backwards, so that removing an entry doesn't shift those still to be visited.
    for (int i = m_entries.size() - 1; i >= 0; --i)
      if ((m_entries[i].places &= ~places) == 0) m_entries.remove(i);
  };
  giveUp(entry.places);
  if (entry.places < withUVs) {
    std::uint32_t const own = entry.places;
    shareWithNeighbor(entry, -1);
    // Places that haven't grown mean that nothing was shared below, so the levels above are tried.
    if (entry.places == own) shareWithNeighbor(entry, 1);
    // The entry may have taken over a neighbour's places, which the neighbour must lose before the
    // entry is appended.
    giveUp(entry.places);
  }
  m_entries.append(std::move(entry));
  countAsUsed(m_entries.size() - 1);
  int const limit = LODManager::getFacetCacheSize();
  // A limit of 0 or less removes nothing.
  if (limit > 0 && m_entries.size() > limit) m_entries.removeLast(m_entries.size() - limit);
}

void FacetCache::clear() {
  m_entries.clear();
  m_lodDependency = LodDependency_Unknown;
}

int FacetCache::getMemorySize() const {
  std::size_t size = m_entries.memorySize();
  for (Entry const& entry : m_entries)
    size += sizeof(FaceFacets) + std::size_t(entry.facets->getFacetedTopology().getMemorySize(true));
  return int(size);
}
