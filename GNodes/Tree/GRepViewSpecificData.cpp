/*
 * Counts an element's nodes when its view data is made; all collectors of a walk add to the same
 * m_nodeCount.
 */
#include "GNodes/Tree/GRepViewSpecificData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Traversal/GVisitor.h"

namespace {

class GRepStatisticsCollector : public GVisitorOf<GRepStatisticsCollector> {
public:
  explicit GRepStatisticsCollector(int& count) : m_count(count) {}
  GRepStatisticsCollector(GRepStatisticsCollector const& parent, GNode const& node)
    : GVisitorOf(parent, node), m_count(parent.m_count) {}
  static GVisitorActionMap const _m_actionMap;
private:
  // Doesn't go further down: an instance counts as one, whatever it contains.
  void visitGNode(GNode const&) { ++m_count; }
  void visitGGroup(GGroup const& group) {
    ++m_count;
    traverseSubnodesOf(group);
  }
  int& m_count;
};

constinit GVisitorActionMap const GRepStatisticsCollector::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&GRepStatisticsCollector::visitGNode>();
  map.add<&GRepStatisticsCollector::visitGGroup>();
  // These get the plain node's action by type, so they count as one without their sub-nodes.
  for (GNodeType leaf : {GNodeType::GViewportBox, GNodeType::GViewportLabel})
    map.addAction(leaf, map.getAction(GNodeType::GNode));
});

}

GRepViewSpecificData::GRepViewSpecificData(GRep const* grep) : GNodeViewSpecificData(grep) {
  // Without an element the count stays 0.
  if (grep) GRepStatisticsCollector(m_nodeCount).traverse(*grep);
}
