#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "GraphUtil/Drawer/Drawer.h"

GContextStorage::GContextStorage(Drawer* drawer, GRenderNodeStorage* storage, GCacheAttributeType attributes)
  : GContext(drawer->getContext()), m_storage(storage), m_attributes(attributes) {
  drawer->getAttr(&m_info);
}

GRenderResults GContextStorage::drawRenderNode(GRenderNode const& node) {
  if (node.isAttr()) {
    if (keepAttribute(node) && m_isRecording) m_storage->append(node);
    return GRR_GoOn;
  }
  if (node.isGeom() && m_isStale) writeState();
  m_storage->append(node);
  switch (node.getType()) {
  case RNT_Instance:
  case RNT_InstanceEnd:
  case RNT_Visi:
  case RNT_VisiEnd: writeState(); break;
  case RNT_TextVisiEnd:
  case RNT_ScreenPlacerEnd:
  case RNT_ArrayEnd: m_isStale = true; break;
  default: break;
  }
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
  switch (node.getType()) {
  case RNT_ZBufferAttr: return addZBufferAttr() && keep(m_info.zBufferAttrNode());
  case RNT_Color: return addColor() && keep(m_info.colorNode());
  case RNT_LineWidth: return addLineWidth() && keep(m_info.lineWidthNode());
  case RNT_LinePattern: return addLinePattern() && keep(m_info.linePatternNode());
  case RNT_Material: return addMaterial() && keep(m_info.materialNode());
  case RNT_CommAttr: return addCommAttr() && keep(m_info.commAttrNode());
  case RNT_Clipping: return addClipping() && keep(m_info.clippingNode());
  case RNT_Style: return addStyle() && keep(m_info.styleNode());
  default: return true;  // changed transforms and custom attributes: every time
  }
}

void GContextStorage::addInitialAttr() {
#define CURRENT_ATTRIBUTE(getNode, Node, cacheBit) \
  if (m_attributes & cacheBit) m_storage->appendExactly(m_info.getNode());
#include "GraphUtil/Contexts/OutputOperations.def"
}
void GContextStorage::writeState() {
  if (m_storage->size() == 0) {  // many elements are a single curve: then this is all the room that they need
    int numWords = sizeof(GPolylineRenderNode) / sizeof(int);
#define CURRENT_ATTRIBUTE(getNode, Node, cacheBit) \
  if (m_attributes & cacheBit) numWords += sizeof(Node) / sizeof(int);
#include "GraphUtil/Contexts/OutputOperations.def"
    m_storage->reserve(numWords);
  }
  addInitialAttr();
  m_isRecording = true;
  m_isStale = false;
}
void GContextStorage::reset() {
  m_info.reset();
  m_isStale = true;
}

GRenderResults GContextStorage::refuse(char const* message) {
  dbgWarn(8, "GraphUtil/GContextStorage", "%s", message);
  return GRR_GoOn;
}
