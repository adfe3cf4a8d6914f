/*
 * Asks the predicate about each component reference the walk reaches, and keeps the answer in the
 * visitor that started it.
 */
#include "GNodes/Placement/GComponentFinder.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GKvoLink.h"

constinit GVisitorActionMap const GComponentFinder::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&GComponentFinder::visitGComponentRef>();
  map.add<&GComponentFinder::doNothing>();
});

// Nested visitors share m_first, so a true answer deep inside a symbol makes isExcluded refuse
// whatever follows at the outer levels too.
void GComponentFinder::visitGComponentRef(GComponentRef const& ref) {
  m_first.m_found = m_first.m_predicate(ref.getComponentId());
}
