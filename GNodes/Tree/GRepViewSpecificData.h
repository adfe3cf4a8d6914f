#pragma once
#include "GNodes/Tree/GNodeViewSpecificData.h"

class GRep;

// Statistics of an element's tree.
class GRepViewSpecificData : public GNodeViewSpecificData {
public:
  // Counts the nodes, those of groups but not those inside instances and links
  explicit GRepViewSpecificData(GRep const* grep);
  int getMemorySize() const override { return 40; }
  int getNodeCount() const { return m_nodeCount; }
  void setNodeCount(int count) { m_nodeCount = count; }
  int getGRepDepth() const { return m_grepDepth; }
  void setGRepDepth(int depth) { m_grepDepth = depth; }
private:
  int m_nodeCount = 0;
  int m_grepDepth = 0;
};
