/*
 * Finds graphics that are entered while they are already being walked. Each object links to the
 * one before it on its thread, and a new one searches that chain for the same graphics, walker and
 * startsHere.
 */
#include "GraphUtil/Traversal/WalkedGraphics.h"
#include "platform/diagnostics/Diagnostics.h"

namespace gfx {

static thread_local WalkedGraphics const* innermost = nullptr;

WalkedGraphics::WalkedGraphics(GNode const& graphics, void const* walker, bool startsHere)
  : m_graphics(&graphics), m_walker(walker), m_startsHere(startsHere), m_outer(innermost) {
  for (WalkedGraphics const* outer = m_outer; outer && !m_isInsideItself; outer = outer->m_outer)
    m_isInsideItself =
        outer->m_graphics == m_graphics && outer->m_walker == m_walker && outer->m_startsHere == m_startsHere;
  if (m_isInsideItself) dbgWarn(8, "GraphUtil/GVisitor", "A symbol contains itself.");
  innermost = this;
}
WalkedGraphics::~WalkedGraphics() { innermost = m_outer; }

}
