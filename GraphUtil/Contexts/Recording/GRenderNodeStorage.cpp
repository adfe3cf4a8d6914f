/*
 * Keeps drawing commands packed in one array of ints, copies, compares and replays them, and
 * treats the end of the array as a stack of open brackets. Commands are constructed in place at
 * the end, and are ended with _destroy_() before their words go, since removing words alone ends
 * nothing. Walks step from the front by the size of each command.
 */
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/Contexts/ReturnAfterException.h"
#include "GraphUtil/RenderNodes/RenderNodeDrawing.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include <new>

void gfx::reportDamagedStorage() { dbgCrash("GraphUtil/GRenderNodeStorage", "The recording is damaged."); }

GRenderNode* GRenderNodeStorage::append(GRenderNode const& node) {
  return add(node.getSize(), [&](GRenderNode* place) { node._copy_(place); });
}
void GRenderNodeStorage::push(GInstanceRenderNode const& node) {
  add(node.getSize(), [&](GRenderNode* place) { new (place) GInstanceRenderNode(node, false); });
}

void GRenderNodeStorage::shorten(int numWords) {
  if (numWords >= size()) return;
  // numWords must be where a command begins, because the walk starts there. next() has already
  // stepped on when it returns a node, so the node may be ended at once.
  GRenderNodeIterator nodes(*this, numWords);
  while (GRenderNode* node = nodes.next()) node->_destroy_();
  m_words.removeLast(size() - numWords);
}
void GRenderNodeStorage::trim() {
  std::size_t const numBytes = std::size_t(size()) * sizeof(int);
  // 800 words take 3200 bytes, so they are copied into a new array only when the present one holds
  // more than 3616.
  if (m_words.memorySize() > numBytes + numBytes / 8 + 16) m_words = Arr<int>(m_words);
}
void GRenderNodeStorage::assign(GRenderNodeStorage const& other) {
  // The copy is made first, so a throw leaves this storage as it was. After the swap the old
  // commands end with copy.
  GRenderNodeStorage copy(other);
  swap(copy);
}
void GRenderNodeStorage::concat(GRenderNodeStorage const& other) {
  m_words.reserve(size() + other.size());
  ConstGRenderNodeIterator nodes(other);
  while (GRenderNode const* node = nodes.next()) append(*node);
}

bool GRenderNodeStorage::compare(GRenderNodeStorage const& other) const {
  if (size() != other.size()) return false;
  ConstGRenderNodeIterator nodes(*this), others(other);
  while (GRenderNode const* node = nodes.next()) {
    GRenderNode const* const counterpart = others.next();
    if (!counterpart || !node->_compare_(*counterpart)) return false;
  }
  return nodes.getCmdIdx() == size();  // not when it is damaged
}

void GRenderNodeStorage::draw(GRenderOutput* output) const {
  constexpr int usualCommandSize = 10;
  gfx::WalkLevel const level(gfx::WalkLevel::Graphics, size() / usualCommandSize);
  if (level.isTooFar()) return;
  GGeomContext& context = *output->getGeomContext();
  gfx::OutputPlace const place(*output);  // a ReturnAfterException would cost more at each replay
  try {
    ConstGRenderNodeIterator nodes(*this);
    while (GRenderNode const* node = nodes.next()) {
      output->incNumEnt();
      // Asked anew for each command: an array records what is inside it in all layers.
      if (node->getSiftLayerCode() & output->getSiftLayerCode())
        gfx::drawRenderNode[node->getType()](*node, output, context);
    }
  } catch (...) {
    place.comeBack();
    throw;
  }
}
void GRenderNodeStorage::dump(ADumpContext& out) const {
  ConstGRenderNodeIterator nodes(*this);
  while (GRenderNode const* node = nodes.next()) node->_dump_(out);
}

GRenderNode const* GRenderNodeStorage::findOpenNode(GRenderNodeType type) const {
  // Commands can't be walked backwards, so the size of the type tells where the last one would
  // begin: with 40 words and a type of 12, at word 28. A negative begin means that too little is
  // there, as in an empty stack.
  int const begin = size() - gfx::getRenderNodeSize(type);
  if (begin >= 0 && gfx::isRenderNodeHeader(std::uint32_t(m_words[begin]), type))
    return reinterpret_cast<GRenderNode const*>(&m_words[begin]);
  dbgCrash("GraphUtil/GRenderNodeStorage", "A bracket ends that wasn't open.");
  return nullptr;
}
GRenderNode const& GRenderNodeStorage::getOpen(GRenderNodeType type) const {
  static constexpr int nothing[63] = {};
  GRenderNode const* const node = findOpenNode(type);
  return node ? *node : reinterpret_cast<GRenderNode const&>(nothing);
}
void GRenderNodeStorage::closeOpen(GRenderNodeType type) {
  GRenderNode const* const node = findOpenNode(type);
  if (!node) return;
  // Read before _destroy_(), after which the node is not to be asked any more.
  int const numWords = node->getSize();
  const_cast<GRenderNode*>(node)->_destroy_();
  m_words.removeLast(numWords);
}
