/*
 * Reads element numbers out of a picture whose colours stand for them, and tells the derived class
 * which ones occur. readBitmap goes over the pixels of one viewport and hands each to recordRGB,
 * which passes over background and repeats and checks the number against the id manager. One
 * number that can't be right makes readBitmap turn to recordAllAsVisible: better to draw too much
 * than to lose an element.
 */
#include "GraphUtil/Traversal/OcclusionMgrBase.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Stages/GRepHolderIdManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include "platform/services/Files.h"
#include <atomic>

static constexpr char sourceFile[] = "GraphUtil/OcclusionMgrBase";

bool OcclusionMgrBase::s_useOcclusionCulling = true;

bool OcclusionMgrBase::recordAllAsVisible(int viewport) {
  if (!m_ids) return false;
  for (int id = 1; id <= m_ids->getLastId(); ++id) recordVisibleElement(viewport, id);
  return true;
}

void OcclusionMgrBase::recordVisibleElements(int viewport, unsigned int* flags, int count) {
  for (int i = 0; i < count; ++i)
    if (flags[i]) recordVisibleElement(viewport, i + 1);
}

bool OcclusionMgrBase::recordRGB(int viewport, int color) {
  if (color == m_lastColor) return true;
  m_lastColor = color;
  // White has to be let through before the range check, which would refuse it in a run of fewer
  // than 0xFFFFFF ids.
  if (color == 0 || color == 0xFFFFFF) return true;
  if (!m_ids) {
    dbgWarn(8, sourceFile, "Cannot use occlusion information!");
    return false;
  }
  if (color < 0 || color > m_ids->getLastId()) {
    dbgWarn(8, sourceFile, "The id color in occlusion bitmap is out of range!");
    return false;
  }
  recordVisibleElement(viewport, color);
  return true;
}

static void dump(CBitmap const& bitmap) {
  // Atomic, so that dumps from several threads get different numbers. The first is 000001.
  static std::atomic<int> numDumps{0};
  Owner<CBitmap> const copy = DisplayUtil::createBitmap(bitmap.width, bitmap.height, 24);
  DisplayUtil::copyBitmap32to24(&bitmap, copy.get(), {0, 0, bitmap.width, bitmap.height});
  DisplayUtil::saveBitmap(copy.get(),
                          AutoName::journalDirectory() + AString::format("occlusion_bitmap_%06d.png", ++numDumps));
}

bool OcclusionMgrBase::readBitmap(CBitmap* bitmap, CRect const& rect, int viewport) {
  m_lastColor = 0;  // in each viewport an element is recorded anew
  if (!bitmap || (bitmap->bitsPerPixel != 0 && bitmap->bitsPerPixel != 32)) {
    dbgCrash(sourceFile);
    return false;
  }
  if (bitmap->bits.empty()) {
    dbgWarn(8, sourceFile, "Invalid 32 bitmap.");
    return false;
  }
  if (DebugModes::GfxDumpOcclusionBitmaps.isOn()) dump(*bitmap);
  CRect common;
  if (!common.IntersectRect(rect, {0, 0, bitmap->width, bitmap->height})) {
    dbgWarn(8, sourceFile, "Invalid rectangle for Occlusion Manager.");
    return false;
  }
  bool isReadable = true;
  bitmap->forEachPixel(common, [&](std::uint32_t word) {
    // The mask drops the top byte: 0xFF000102 after the swap gives id 258. After the first false,
    // recordRGB isn't asked again; it would answer true to a repeat of the refused colour.
    isReadable = isReadable && recordRGB(viewport, int(gfx::swapRedAndBlue(word) & 0xFFFFFF));
  });
  return isReadable || recordAllAsVisible(viewport);
}
