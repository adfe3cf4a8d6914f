#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "platform/foundation/RefPtr.h"

// The attributes that the next geometry is drawn with: one command of each kind. Copies share what the commands share.
// May be held by RefPtr.
class GContextInfoGdi {
public:
  CLASS_ALLOCATION;
  virtual ~GContextInfoGdi() = default;
  virtual void reset() { _reset(); }  // new commands, without any flag of the old ones
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  // get: as it is. colorNode() and the like: to change it in place
#define HELD_ATTRIBUTE(Name, name, cacheBit)                                             \
  G##Name##RenderNode const& get##Name##Node() const { return m_##name##Node; }          \
  void set##Name##Node(G##Name##RenderNode const& node) { m_##name##Node.assign(node); } \
  G##Name##RenderNode* name##Node() { return &m_##name##Node; }                          \
private:                                                                                 \
  G##Name##RenderNode m_##name##Node;                                                    \
public:
#define ATTRIBUTE HELD_ATTRIBUTE
#define DEPTH_ATTRIBUTE(Name, name, cacheBit)
#include "GraphUtil/Contexts/OutputOperations.def"
protected:  // for records that add commands of their own
  void _assign(GContextInfoGdi const& other) { *this = other; }
  void _reset() { *this = GContextInfoGdi(); }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// The same with the state of a z-buffer
class GContextInfoZBuffer : public GContextInfoGdi {
public:
  void reset() override { _reset(); }
#define DEPTH_ATTRIBUTE HELD_ATTRIBUTE
#include "GraphUtil/Contexts/OutputOperations.def"
#undef HELD_ATTRIBUTE

  // Hands each command to the visitor, in the order in which recordings begin with them. Silhouettes that are drawn
  // later use the other order.
  template<class Visit> void forEach(Visit const& visit) const {
#define ATTRIBUTE(Name, name, cacheBit) visit(get##Name##Node());
#include "GraphUtil/Contexts/OutputOperations.def"
  }
  template<class Visit> void forEachOfSilhouettes(Visit const& visit) const {
    visit(getColorNode());
    visit(getLineWidthNode());
    visit(getLinePatternNode());
    visit(getCommAttrNode());
    visit(getMaterialNode());
    visit(getClippingNode());
    visit(getZBufferAttrNode());
    visit(getStyleNode());
  }

protected:
  void _assign(GContextInfoZBuffer const& other) { *this = other; }
  void _reset() { *this = GContextInfoZBuffer(); }
};
