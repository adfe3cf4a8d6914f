/*
 * Packs what a recording was made for into flag bits, and takes down a chain of recordings without
 * recursion.
 */
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"

GRenderNodeStorageElement::GRenderNodeStorageElement(SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api,
                                                     GLayerAlgoType layerAlgo, ViewDetailLevel::Enum level, bool flag,
                                                     bool transparent, bool nonInstanceable, bool notReusable)
  : StorageSiftLayerAndFlags(layer, algorithm, api, layerAlgo) {
  // The level has bits 16 and 17, so it must be below 4. The getters read the same positions.
  gfx::setBits(m_flags, 16, 2, std::uint32_t(level));
  gfx::setBits(m_flags, 18, 1, flag);
  gfx::setBits(m_flags, 19, 1, transparent);
  gfx::setBits(m_flags, 20, 1, nonInstanceable);
  gfx::setBits(m_flags, 21, 1, notReusable);
}
GRenderNodeStorageElement::~GRenderNodeStorageElement() {
  // The last one ends first. A chain may be long, so it is turned round instead of recursing.
  Owner<GRenderNodeStorageElement> last;
  // With B and C behind this one, B is taken off first, then C is put before it. C is deleted
  // first, with its link already empty.
  while (m_link) {
    Owner<GRenderNodeStorageElement> next = std::move(m_link->m_link);
    m_link->m_link = std::move(last);
    last = std::move(m_link);
    m_link = std::move(next);
  }
  while (last) last = Owner<GRenderNodeStorageElement>(std::move(last->m_link));
}
