/*
 * Turns a stream of nodes into a recording that sets its own attributes. Attributes are first
 * compared with m_info, which holds those in force, and dropped if they change nothing. Two flags
 * steer the rest: m_isRecording lets changes be appended, and m_isStale makes the next geometry
 * write the whole state before itself.
 */
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "GraphUtil/Drawer/Drawer.h"

GContextStorage::GContextStorage(Drawer* drawer, GRenderNodeStorage* storage, GCacheAttributeType attributes)
  : GContext(drawer->getContext()), m_storage(storage), m_attributes(attributes),
    m_auxOperations(drawer->getAuxOperations()), m_apiType(drawer->getAPIType()) {
  drawer->getAttr(&m_info);
}

GRenderResults GContextStorage::drawRenderNode(GRenderNode const& node) {
  if (node.isAttr()) {
    // keepAttribute comes first because it must update m_info even while nothing is appended. If
    // red, blue and then a polyline arrive at the start, only blue is written, by writeState.
    if (keepAttribute(node) && m_isRecording) m_storage->append(node);
    return GRR_GoOn;
  }
  if (node.isGeom() && m_isStale) writeState();
  m_storage->append(node);
  gfx::RenderNodeKind const& kind = gfx::renderNodeKinds[node.getType()];
  if (kind.has(gfx::RenderNodeTraits::StateAtOnce)) writeState();
  if (kind.has(gfx::RenderNodeTraits::StateLater)) m_isStale = true;
  return GRR_GoOn;
}

// False: it is of no interest, or changes nothing.
bool GContextStorage::keepAttribute(GRenderNode const& node) {
  auto const keep = [&]<class Node>(Node* current) {
    Node const& next = static_cast<Node const&>(node);
    if (current->equals(next)) return false;
    current->assign(next);
    return true;
  };
// A kind that isn't recorded stops at the first condition, so m_info keeps its former value for
// it.
#define ATTRIBUTE(Name, name, cacheBit) \
  if (node.getType() == RNT_##Name) return add##Name() && keep(m_info.name##Node());
#include "GraphUtil/Contexts/OutputOperations.def"
  return true;  // changed transforms and custom attributes: every time
}

void GContextStorage::addInitialAttr() {
#define ATTRIBUTE(Name, name, cacheBit) \
  if (add##Name()) m_storage->appendExactly(m_info.get##Name##Node());
#include "GraphUtil/Contexts/OutputOperations.def"
}
void GContextStorage::writeState() {
  // Makes room for the attributes and one polyline in a single step, which is worth it only while
  // the storage is empty.
  if (m_storage->size() == 0) {  // many elements are a single curve: then this is all the room that they need
    int numWords = gfx::getRenderNodeSize(RNT_Polyline);
#define ATTRIBUTE(Name, name, cacheBit) \
  if (add##Name()) numWords += gfx::getRenderNodeSize(RNT_##Name);
#include "GraphUtil/Contexts/OutputOperations.def"
    m_storage->reserve(numWords);
  }
  addInitialAttr();
  m_isRecording = true;
  m_isStale = false;
}
void GContextStorage::reset() {
  // Nothing is written here: being stale, the recording gets the restored attributes before its
  // next geometry.
  m_info.reset();
  m_isStale = true;
}

GRenderResults GContextStorage::refuse(char const* message) {
  dbgWarn(8, "GraphUtil/GContextStorage", "%s", message);
  return GRR_GoOn;
}
