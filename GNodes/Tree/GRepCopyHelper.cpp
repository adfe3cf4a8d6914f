/*
 * Keeps bodies out of a tree while the caller copies it. A body's index in m_held is its key: the
 * placeholder carries it through the copy, and the copied body lies at the same index in m_copies.
 * At the end the keys lead the bodies back into the source and their copies into the new tree.
 */
#include "GNodes/Tree/GRepCopyHelper.h"
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Tree/GFakeBRep.h"
#include "GNodes/Tree/ModelGNodeSetter.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GFakeBRep) {
  list.base<GNode>();
  list.version(1);
  list.member("m_recoveryKey", &GFakeBRep::m_recoveryKey);
}

GRepCopyHelper::~GRepCopyHelper() {
  // Looks at the arrays' length, not at their entries: bodies that were moved out leave nulls, and
  // only restoreAndAttachCopies with both trees clears them.
  if (!m_held.empty() || !m_copies.empty())
    dbgWarn(8, {"GNodes/GRep", 484}, "GRepCopyHelper needs restoreAndAttachCopies method executed");
}

void GRepCopyHelper::temporaryDetach(GGroup* group) {
  if (!group) return;
  for (Owner<GNode>& place : group->m_subNodes) {
    if (!place) continue;
    if (place->getGNodeType() == GNodeType::GBRep) {
      // The size before the append is the index the body is about to get: 0 for the first, 1 for
      // the second.
      Owner<GFakeBRep> placeholder(new GFakeBRep(m_held.size()));
      placeholder->setTag(place->getTag());
      m_held.append(std::move(place));
      place = std::move(placeholder);
    } else temporaryDetach(dynamic_cast<GGroup*>(place.get()));
  }
}

void GRepCopyHelper::copyGeometries() {
  // Full length at once, so that a body that can't be copied leaves a null at its key and the
  // later ones keep theirs.
  m_copies.resize(m_held.size());
  for (int key = 0; key < m_held.size(); ++key) {
    if (!m_held[key] || m_held[key]->getGNodeType() != GNodeType::GBRep) {
      dbgWarn(8, {"GNodes/GRep", 526}, "could not copy GNode via GRepCopyHelper, proceeding without");
      continue;
    }
    m_copies[key] = static_cast<GBRep const&>(*m_held[key]).copyBRep();
    if (!m_copies[key]) continue;
    // The top node's flag comes first, because the setter takes its value from there and spreads
    // it below.
    m_copies[key]->setModelGNode(m_held[key]->isModelGNode());
    ModelGNodeSetter().traverse(*m_copies[key]);
  }
}

void GRepCopyHelper::restoreOrAttachGroup(GGroup* group, bool fromHeld) {
  OwnerArr<GNode>& bodies = fromHeld ? m_held : m_copies;
  for (Owner<GNode>& place : group->m_subNodes) {
    if (!place) continue;
    if (place->getGNodeType() == GNodeType::GFakeBRep) {
      int const key = static_cast<GFakeBRep const&>(*place).getRecoveryKey();
      // Moving leaves a null in the array, by which holdsAny knows that the body was placed. A
      // null copy empties the place.
      if (key >= 0 && key < bodies.size()) place = std::move(bodies[key]);
      else dbgWarn(8, {"GNodes/GRep", 545}, "wrong recovery key in GRepCopyHelper::restoreAndAttachCopies");
    } else if (GGroup* subGroup = dynamic_cast<GGroup*>(place.get())) restoreOrAttachGroup(subGroup, fromHeld);
  }
}

void GRepCopyHelper::restoreAndAttachCopies(GGroup* sourceGroup, GGroup* copyGroup) {
  if (sourceGroup) restoreOrAttachGroup(sourceGroup, true);
  if (copyGroup) restoreOrAttachGroup(copyGroup, false);
  if (!sourceGroup || !copyGroup) return;
  auto holdsAny = [](OwnerArr<GNode> const& bodies) {
    return std::any_of(bodies.begin(), bodies.end(), [](Owner<GNode> const& body) { return bool(body); });
  };
  if (holdsAny(m_copies))
    dbgWarn(8, {"GNodes/GRep", 577}, "could not attach some GBreps using GRepCopyHelper, proceeding without");
  m_copies.clear();
  if (holdsAny(m_held))
    dbgWarn(8, {"GNodes/GRep", 586}, "could not restore some GBreps using GRepCopyHelper, proceeding without");
  m_held.clear();
}
