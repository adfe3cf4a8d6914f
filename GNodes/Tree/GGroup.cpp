/*
 * Keeps the ordered sub-nodes of a group, as one bare owner when there is a single node and
 * otherwise as an array with free places at its front, and builds attaching, searching, detaching,
 * replacing and deleting on that list. m_numFree tells which member of the union is alive, so both
 * must change together. The group runs ModelGNodeSetter after a node has come in, and before one
 * is given up, while the list still owns it.
 */
#include "GNodes/Tree/GGroup.h"
#include "GNodes/Tree/ModelGNodeSetter.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

// Stored like an ordinary array
template<> struct gfx::StoredAs<gfx::SubNodes> {
  using Item = StoredAs<Owner<GNode>>;
  static void store(SubNodes const& nodes, StoredValue* out, Storing& storing, Mark marks) {
    StoredList& list = out->content.emplace<StoredList>(std::size_t(nodes.size()));
    for (int i = 0; i < nodes.size(); ++i) Item::store(nodes[i], &list[std::size_t(i)], storing, marks);
  }
  static void load(SubNodes& nodes, StoredValue const& in, Loading& loading, Mark marks) {
    OwnerArr<GNode> places;
    StoredAs<OwnerArr<GNode>>::load(places, in, loading, marks);
    // Clearing also brings back the array form with no free places. The swap below needs both:
    // m_places must be the live member, and the first loaded node stands at place 0.
    nodes.clear();
    if (places.size() == 1) nodes.append(std::move(places[0]));
    else nodes.m_places.swap(places);
  }
  static void copy(SubNodes const& from, SubNodes& to, Copying& copying, Mark marks) {
    to.clear();
    for (Owner<GNode> const& node : from) {
      Owner<GNode> copied;
      Item::copy(node, copied, copying, marks);
      // Empty places aren't copied, so later nodes can get a lower index than they had in the
      // source.
      if (copied) to.append(std::move(copied));
    }
  }
};

DEFINE_STORED_CLASS(GGroup) {
  list.base<GNode>();
  list.version(1);
  list.member("m_subNodes", &GGroup::m_subNodes);
}

// A union doesn't destroy its members by itself. After clear the array is the live one in either
// case, so it can be destroyed without asking.
gfx::SubNodes::~SubNodes() {
  clear();
  m_places.~OwnerArr<GNode>();
}

// Must only be called in the single form. The node is moved out before its place is destroyed,
// because the array is then built in the same memory.
Owner<GNode> gfx::SubNodes::leaveSingle() {
  Owner<GNode> node = std::move(m_single);
  m_single.~Owner<GNode>();
  new (&m_places) OwnerArr<GNode>;
  m_numFree = 0;
  return node;
}

// Expects 0 <= at <= size().
void gfx::SubNodes::insert(int at, Owner<GNode> node) {
  if (isSingle()) {
    OwnerArr<GNode> places;
    // Two places hold the old node and the new one, also at the front: for one node the room made
    // below is 1 / 2 + 1 = 1, so nothing more is allocated.
    places.reserve(2);  // first: the node may not be lost when there is no memory
    places.append(leaveSingle());
    m_places.swap(places);
  } else if (!m_places.data()) {
    m_places.~OwnerArr<GNode>();
    new (&m_single) Owner<GNode>(std::move(node));
    m_numFree = single;
    return;
  }
  if (at > 0) {
    *m_places.insert(m_numFree + at) = std::move(node);
    return;
  }
  if (m_numFree == 0) {
    // The room grows with the list, so that few inserts have to move the nodes: 10 nodes get 6
    // free places, one for this node and five for the next ones at the front.
    int const room = size() / 2 + 1;
    m_places.insert(0, room);
    m_numFree = room;
  }
  m_places[--m_numFree] = std::move(node);
}

void gfx::SubNodes::remove(int at) {
  if (size() == 1) return clear();
  if (at > 0) return m_places.remove(m_numFree + at);
  // The first node's place just becomes free. Once free places outnumber nodes, they are cut off:
  // 4 nodes without room go to 1 free and 3 nodes, 2 and 2, then 3 and 1, where the array shrinks
  // to one place.
  m_places[m_numFree++] = nullptr;
  if (m_numFree <= size()) return;
  m_places.remove(0, m_numFree);
  m_numFree = 0;
}

void gfx::SubNodes::removeLast(int n) {
  // In the single form n can only be 0 or 1, and neither reaches m_places, which isn't alive then.
  if (n == size()) clear();
  else if (n > 0) m_places.removeLast(n);
}

void gfx::SubNodes::clear() {
  if (isSingle()) {
    leaveSingle();
    return;
  }
  m_places.clear();
  m_numFree = 0;
}

static thread_local bool t_mayAttachGElements = false;
ObsoleteGElementAttaching::ObsoleteGElementAttaching() { t_mayAttachGElements = true; }
ObsoleteGElementAttaching::~ObsoleteGElementAttaching() { t_mayAttachGElements = false; }
bool ObsoleteGElementAttaching::isAllowed() { return t_mayAttachGElements; }

static bool isText(GNode const& node) {
  GNodeType const type = node.getGNodeType();
  return gfx::isOfType(type, GNodeType::GText) || type == GNodeType::GRichText;
}

void GGroup::attachSubNode(GNode* node, int index) {
  if (!node) return;
  Owner<GNode> owned(node);
  int const count = numSubNodes();
  if (index < -1 || index > count) {
    dbgWarn(8, {"GNodes/GNode", 651}, "invalid index in GGroup::attachSubNode");
    index = -1;
  }
  if (index == -1) {
    if (node->isControl()) index = count;
    else if (isText(*node)) {
      // A text goes before the controls at the end: in line, text, control the index drops from 3
      // to 2. An empty place stops the search.
      index = count;
      while (index > 0 && m_subNodes[index - 1] && m_subNodes[index - 1]->isControl()) --index;
    } else {
      if (gfx::isOfType(node->getGNodeType(), GNodeType::GElement) && !ObsoleteGElementAttaching::isAllowed())
        dbgWarn(8, {"GNodes/GNode", 684}, "GElement cannot be a subnode");
      index = 0;
    }
  }
  m_subNodes.insert(index, std::move(owned));
  // The raw pointer is still good, since the list owns the node now.
  ModelGNodeSetter(this).traverse(*node);
}

void GGroup::attachSubNodes(OwnerArr<GNode>& nodes) {
  // The nodes keep the order given, whatever their kind.
  for (Owner<GNode>& node : nodes) m_subNodes.append(std::move(node));
  nodes.clear();
  ModelGNodeSetter().traverse(*this);
}

void GGroup::attachSubNodes(Arr<GNode*> const& nodes) {
  if (nodes.empty()) return;
  for (GNode* node : nodes) m_subNodes.append(Owner<GNode>(node));
  ModelGNodeSetter().traverse(*this);
}

// From both ends: who takes a large group apart begins at one of them.
int GGroup::findSubNode(GNode const* node) const {
  // A null node is never found, even if the list has empty places.
  for (int first = 0, last = m_subNodes.size() - 1; node && first <= last; ++first, --last) {
    if (m_subNodes[first].get() == node) return first;
    if (m_subNodes[last].get() == node) return last;
  }
  return -1;
}

Owner<GNode> GGroup::detachSubNode(GNode* node, int* index) {
  int const found = findSubNode(node);
  // This is the position before the removal.
  if (index) *index = found;
  if (found < 0) return nullptr;
  ModelGNodeSetter(this).traverseToUnset(*node);
  Owner<GNode> detached = std::move(m_subNodes[found]);
  m_subNodes.remove(found);
  return detached;
}

// One pass over both lists. From a, b, c, d with b and d to detach, a stays, c is swapped into b's
// emptied place, and the two empty places at the end are dropped. A node out of order is passed
// over, stays in the group with those listed after it, and causes the warning.
void GGroup::detachSubNodesInOrder(Arr<GNode*> const& nodes) {
  int found = 0, kept = 0;
  for (int i = 0; i < m_subNodes.size(); ++i) {
    GNode* const node = m_subNodes[i].get();
    if (found < nodes.size() && node == nodes[found]) {
      if (node) ModelGNodeSetter(this).traverseToUnset(*node);
      static_cast<void>(m_subNodes[i].release());  // the caller's from now on
      ++found;
    } else {
      if (kept != i) m_subNodes[kept].swap(m_subNodes[i]);
      ++kept;
    }
  }
  m_subNodes.removeLast(m_subNodes.size() - kept);
  if (found < nodes.size()) dbgWarn(8, {"GNodes/GNode", 828}, "Couldn't find all gnodes.");
}

Owner<GNode> GGroup::replaceSubNode(GNode const* old, GNode* replacement) {
  if (!replacement) {
    dbgWarn(8, {"GNodes/GNode", 773}, "Invalid call of replaceSubNode.");
    return nullptr;
  }
  int const found = findSubNode(old);
  // Without the second test, a node put in its own place would be owned by the list and the caller
  // at once.
  if (found < 0 || old == replacement) return nullptr;
  ModelGNodeSetter(this).traverseToUnset(*old);
  Owner<GNode> replaced = std::exchange(m_subNodes[found], Owner<GNode>(replacement));
  ModelGNodeSetter(this).traverse(*replacement);
  return replaced;
}

GGroup::~GGroup() { deleteSubNodes(); }

// Takes over what is in its groups, and in theirs. If each group deleted its own, deep trees would exhaust the stack.
void GGroup::deleteSubNodes() {
  try {
    // The size is read anew each turn, so appended nodes are visited too. If group A holds group B
    // and B holds c, the list becomes A, B, c, and both groups are empty when they are destroyed.
    for (int i = 0; i < m_subNodes.size(); ++i) {
      GGroup* const group = dynamic_cast<GGroup*>(m_subNodes[i].get());
      if (!group) continue;
      gfx::SubNodes& inside = group->m_subNodes;
      for (Owner<GNode>& inner : inside) m_subNodes.append(std::move(inner));
      inside.clear();
    }
  } catch (std::bad_alloc const&) {}  // then the groups that are left do delete their own
  m_subNodes.clear();
}

GNode const* GGroup::findNode(int tag) const { return const_cast<GGroup*>(this)->findNodeForWrite(tag); }

// Goes from the last sub-node to the first and tests a node before what is in it, so a group with
// the tag wins over its own content. Only groups are entered, not other nodes that have sub-nodes.
GNode* GGroup::findNodeForWrite(int tag) {
  gfx::WalkLevel const level(gfx::WalkLevel::Node, numSubNodes());
  if (level.isTooFar()) return nullptr;
  for (int i = m_subNodes.size() - 1; i >= 0; --i) {
    GNode* const node = m_subNodes[i].get();
    if (!node) continue;
    if (node->getTag() == tag) return node;
    if (GGroup* group = dynamic_cast<GGroup*>(node))
      if (GNode* found = group->findNodeForWrite(tag)) return found;
  }
  return nullptr;
}

void GGroup::dump(ADumpContext& out) const {
  GNode::dump(out);
  dumpSubNodes(out);
}

void GGroup::dumpSubNodes(ADumpContext& out) const {
  auto indent = out.addIndent(2);
  for (Owner<GNode> const& node : m_subNodes) {
    gfx::WalkLevel const level;
    if (level.isTooFar()) break;
    if (node) node->dump(out);
  }
}
