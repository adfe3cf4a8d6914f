// What picks, retouched linework and the application's marks on single nodes say about a draw.
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GDrawProvider.h"

// The view hides nodes of this type, unless its table lists them.
bool Drawer::isCleaned(GNode const& node, VisibleType type) const {
  return node.getVisibleType() == type;
}

void Drawer::findRetouched(GRep const* rep) {
  setCurrentGRepIsRetouched(false);
  setWholeCurrentGRepIsRetouched(false);
}

void Drawer::filterPicks(GNode const* node, int numTags, int const* tags) {
  m_node.crNode = node;
  m_node.pickDepth = m_node.subTagCount = 0;
}
void Drawer::popPickTag() {}

bool Drawer::skipGNodeByPick() const { return !getDrawNonPicks() && !hasPicks() && !getInPickedSubset(); }
bool Drawer::skipSubNode(GNode const& node) const {
  VisibleType const type = node.getVisibleType();
  return type == VisType_Never || (type == VisType_Secret && !getShowSecretNodes()) || isGNodeCleaned(node);
}
