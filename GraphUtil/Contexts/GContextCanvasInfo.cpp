/*
 * Converts the canvas's pixel rectangles to page coordinates and manages the copies of the two
 * highlighted selections. The higher module makes and frees these copies, and it is looked up anew
 * each time.
 */
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "Standard/GraphicsHigherDLLAccess.h"

// In percent of a tile: 10 gives an overlap factor of 0.1 and an overlapped size factor of 1 + 2 *
// 0.1 = 1.2.
double GContextCanvasInfo::s_printTileOverlapPercentage = 10;

void GContextCanvasInfo::getPageClipRect(CRect* rect) const { *rect = gfx::toPage(m_viewClipRect); }
void GContextCanvasInfo::getPageClipRect(Outline2d* rect) const { *rect = gfx::toPageOutline(m_viewClipRect); }
void GContextCanvasInfo::getPageViewRect(Outline2d* rect) const { *rect = gfx::toPageOutline(m_viewRect); }

Selection* GContextCanvasInfo::getSelection(HiliteType type) const {
  return type == HiliteType_Hilite ? m_hilited.get() : type == HiliteType_Prehilite ? m_prehilited.get() : nullptr;
}
void GContextCanvasInfo::setSelection(Selection const* hilited, Selection const* prehilited) {
  SelectionCopy newPrehilited(prehilited), newHilited(hilited);  // both may be the record's own
  m_prehilited = std::move(newPrehilited);
  m_hilited = std::move(newHilited);
}

GContextCanvasInfo::SelectionCopy::SelectionCopy(Selection const* selection) {
  auto* const application = DLLAccess_HaldorFoundation::getInstance();
  if (application && selection) m_selection = application->copySelection(selection);
}
// A copy that was moved from holds null, so each selection is freed by its last holder alone.
GContextCanvasInfo::SelectionCopy::~SelectionCopy() {
  auto* const application = DLLAccess_HaldorFoundation::getInstance();
  if (application && m_selection) application->freeSelection(m_selection);
}
