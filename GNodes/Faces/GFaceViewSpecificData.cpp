/*
 * Stores facets, silhouettes and the box of a face for later pictures. Each change made here ends
 * in updateMemorySize, so that getMemorySize can read one atomic number without going through the
 * caches.
 */
#include "GNodes/Faces/GFaceViewSpecificData.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GFace.h"

GFaceViewSpecificData::GFaceViewSpecificData(GFace const& face) : GNodeViewSpecificData(&face) { updateMemorySize(); }

void GFaceViewSpecificData::addFacets(GLod const& request, RefPtr<FaceFacets const> facets) {
  m_facets.add(request, std::move(facets));
  updateMemorySize();
}

void GFaceViewSpecificData::invalidateFacets() {
  m_facets.clear();
  updateMemorySize();
}

void GFaceViewSpecificData::setSilhouettes(GFaceSilhouetteKey const& key,
                                           RefPtr<GFaceSilhouetteInfo const> silhouettes) {
  // Replacing what is there keeps one entry for a key.
  if (auto* const present = m_silhouettes.find(key)) *present = std::move(silhouettes);
  else m_silhouettes.add(key, std::move(silhouettes));
  updateMemorySize();
}

void GFaceViewSpecificData::setOutline(Outline const& outline) {
  m_outline = new Outline(outline);
  updateMemorySize();
}

void GFaceViewSpecificData::updateMemorySize() {
  int size = int(sizeof(*this)) + m_facets.getMemorySize() + (m_outline ? int(sizeof(Outline)) : 0);
  // Entries must not be null. Silhouettes count in full, even if others share them.
  for (auto const& [key, silhouettes] : m_silhouettes) size += int(sizeof(key)) + silhouettes->getMemorySize();
  m_memorySize = size;
}
