/*
 * Keeps count, for each thread, of how deep a walk is and how much work repeated graphics have
 * caused, and tells when to stop. WalkLevel adds to both on its way in but takes back only the
 * depth and the nesting, so work adds up over an element. ElementWalk starts these counts afresh,
 * except the depth, and later restores the outer ones. WalkedGraphics forms a list on the stack in
 * which a repeat shows up. Objects of these classes must end in the reverse order of their
 * construction.
 */
#include "GraphUtil/Traversal/WalkLevel.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>
#include <climits>
#include <utility>

namespace gfx {

constinit int longestWalk = 50'000'000;

namespace {

constexpr char const* source = "GraphUtil/GVisitor";

// Of one thread
struct Walk {
  int depth = 0;
  int numGraphics = 0;                             // inside each other, in the present element
  int work = 0;                                    // so far, for that element
  bool isTooDeep = false, isInsideItself = false;  // reported
};
// Marks work as spent and reported. It lies above longestWalk, so addWork adds nothing more and
// later levels inside symbols stay too far.
constexpr int reportedWork = INT_MAX;
// Both are read at every node and every recording. With initial-exec that takes no call; these few bytes have room in
// every thread, also when the library is loaded late.
[[gnu::tls_model("initial-exec")]] constinit thread_local Walk walk;
[[gnu::tls_model("initial-exec")]] constinit thread_local WalkedGraphics const* innermost = nullptr;

[[gnu::cold]] void reportDepth() {
  if (!std::exchange(walk.isTooDeep, true))
    dbgWarn(8, source, "Graphics are nested too deeply. What lies deeper is left out.");
}
[[gnu::cold]] void reportWork() {
  if (std::exchange(walk.work, reportedWork) != reportedWork)
    dbgWarn(8, source, "Symbols and arrays repeat more than can be drawn. The rest is left out.");
}

}

WalkLevel::WalkLevel(Of what, int work) : m_isGraphics(what == Graphics || walk.numGraphics == 0) {
  Walk& present = walk;
  // The outermost level of the thread also clears the reported flags, so each new walk can warn
  // again.
  if (present.depth++ == 0) present = {.depth = 1};
  if (m_isGraphics) ++present.numGraphics;
  // Must follow the increment above, or the outermost symbol would cost nothing. One entered with
  // work 1 costs 51.
  addWork(what == Graphics ? workOfRepeating + work : work);
  bool const isTooLong = present.work > longestWalk && present.numGraphics > 1, isTooDeep = present.depth > deepestWalk;
  m_isTooFar = isTooLong || isTooDeep;
  if (isTooDeep) reportDepth();
  if (isTooLong) reportWork();
}
WalkLevel::~WalkLevel() {
  --walk.depth;
  if (m_isGraphics) --walk.numGraphics;
}

void addWork(int work) {
  // The sum can't exceed twice longestWalk, 100,000,000 by default, so it fits an int.
  if (walk.numGraphics > 1 && walk.work <= longestWalk) walk.work += std::min(work, longestWalk);
}

ElementWalk::ElementWalk()
  : m_outerWork(std::exchange(walk.work, 0)), m_outerGraphics(std::exchange(walk.numGraphics, 0)) {}
ElementWalk::~ElementWalk() {
  walk.work = m_outerWork;
  walk.numGraphics = m_outerGraphics;
}

WalkedGraphics::WalkedGraphics(GNode const& graphics, void const* walker, bool startsHere)
  : m_graphics(&graphics), m_walker(walker), m_startsHere(startsHere), m_outer(innermost) {
  for (WalkedGraphics const* outer = m_outer; outer && !m_isInsideItself; outer = outer->m_outer)
    m_isInsideItself =
        outer->m_graphics == m_graphics && outer->m_walker == m_walker && outer->m_startsHere == m_startsHere;
  if (m_isInsideItself && !std::exchange(walk.isInsideItself, true)) dbgWarn(8, source, "A symbol contains itself.");
  innermost = this;
}
WalkedGraphics::~WalkedGraphics() { innermost = m_outer; }

}
