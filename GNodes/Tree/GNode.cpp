/*
 * Supplies what node kinds share: storing and describing the record, visiting sub-nodes, choosing
 * a bounding box, and the bookkeeping around view data. The kinds make and destroy that data
 * through virtual functions, while GNodeViewSpecificDataManager keeps the books. A change of the
 * data begins with allocViewSpecificData and ends with updateViewSpecificData, which gets the size
 * that the first one reported.
 */
#include "GNodes/Tree/GNode.h"
#include "GNodes/Tree/GNodeElementContextBase.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/AString.h"
#include "platform/objects/MemberList.h"

// View data isn't stored, just the record.
DEFINE_STORED_CLASS(GNode) {
  list.base<AObject>();
  list.version(2);
  list.member("m_GInfo", &GNode::m_GInfo);
}

void GNode::dump(ADumpContext& out) const {
  // No line break here: the record's text completes the line.
  out.printf("%s ", debugGetClassName());
  m_GInfo.dump(out);
}

GNodeType GNode::getGNodeType() const {
  dbgWarn(8, {"GNodes/GNode", 470}, "GNode does not declare GNodeType.");
  return GNODE_CLASS_TYPE;
}

void GNode::traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const {
  int const count = numSubNodes();
  for (int i = 0; i < count; ++i)
    if (GNode const* node = getSubNode(i)) visitor.traverse(*node);
}

// A box from the kind itself takes precedence; the packed one is only the fallback.
bool GNode::getBoundingBox(Outline* box) const { return getBoundingBoxDirectly(box) || m_GInfo.getBoundingBox(box); }

void GNode::setBoundingBoxIfPossible(Outline const& box) {
  if (!getBoundingBoxDirectly(nullptr)) m_GInfo.setBoundingBoxIfPossible(box);
}

GNodeViewSpecificData* GNode::allocViewSpecificData(int* oldSize, bool makesMissing) const {
  *oldSize = 0;
  // threads that draw the same symbol may come for it at once
  std::scoped_lock lock(GNodeViewSpecificDataManager::s_mutex);
  // Looked up under the lock, so a second thread finds what the first one made instead of making
  // it again.
  GNodeViewSpecificData* data = getViewSpecificData();
  if (!data && makesMissing) {
    internalAllocViewSpecificData();
    data = getViewSpecificData();
    GNodeViewSpecificDataManager::add(this);
  }
  if (!data) return nullptr;
  *oldSize = data->getMemorySize();
  // A count, not a flag, because several changes can be open at once. The mutex is released on
  // return, so the caller's change runs outside it.
  ++data->m_numChanges;
  GNodeViewSpecificDataManager::lock(data);
  return data;
}

void GNode::updateViewSpecificData(int oldSize) const {
  std::scoped_lock lock(GNodeViewSpecificDataManager::s_mutex);
  GNodeViewSpecificDataManager::update(this, oldSize);
  // Without data, or with no change open, the count is left alone and can't fall below 0.
  if (GNodeViewSpecificData* data = getViewSpecificData(); data && data->m_numChanges > 0) --data->m_numChanges;
}

void GNode::freeViewSpecificData() const {
  // The manager must let go of the data before the kind destroys it.
  freeViewSpecificData(getViewSpecificData());
  internalFreeViewSpecificData();
}

void GNode::freeViewSpecificData(GNodeViewSpecificData* data) const {
  if (!data) return;
  GNodeViewSpecificDataManager::remove(data);
  GNodeViewSpecificDataManager::unlock(data);
}

void GNode::notifyWatcherBeforeChange() {
  if (GNodeElementContextImplBase* context = GNodeElementContextImplBase::getContext())
    context->notifyBeforeChange(this);
}

AString GNode::getInfoString(bool detailed) const { return getInfoString(this, detailed); }

// For a null node the text has the name NULL and no tag. The detailed form ends with a line break
// inside the text, the short one doesn't.
AString GNode::getInfoString(GNode const* node, bool detailed) {
  AString extra;
  if (node) {
    extra = AString::format(" [tag %3d]", node->getTag());
    if (detailed)
      extra = AString::format("%s model:%d ctrl:%d hndl:%d ref:%d, Vis.type:%d, GStyle:%d\n", extra.toUtf8().c_str(),
                              node->isModelGNode(), node->isControl(), node->isHandle(), node->isReference(),
                              node->getVisibleType(), node->getGStyleId().asInteger());
  }
  return AString::format("GNode-%s [ptr %p]%s", node ? node->debugGetClassName() : "NULL",
                         static_cast<void const*>(node), extra.toUtf8().c_str());
}
