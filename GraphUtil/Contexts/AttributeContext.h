#pragma once
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextInfoGdi.h"
#include "GraphUtil/Contexts/GOutput.h"

namespace gfx {

// Keeps the attributes that arrive until something is drawn with them. Info: the record that holds them.
template<class Info> class AttributeContext : public GContext {
public:
#define ATTRIBUTE(Name, name, cacheBit)                                                            \
  GRenderResults draw##Name##Node(G##Name##RenderNode const& node) override {                      \
    m_info.set##Name##Node(node);                                                                  \
    return GRR_GoOn;                                                                               \
  }                                                                                                \
  G##Name##RenderNode const& get##Name##Node() const override { return m_info.get##Name##Node(); } \
protected:                                                                                         \
  G##Name##RenderNode* name##Node() { return m_info.name##Node(); }                                \
public:
#define DEPTH_ATTRIBUTE(Name, name, cacheBit)
#include "GraphUtil/Contexts/OutputOperations.def"

  void flush() override {  // comes after every element: the next one's dashes don't go on from there
    if (m_solidOutput) m_solidOutput->getDashedRow() = {};
  }

protected:
  using GContext::GContext;
  Info* crInfo() { return &m_info; }
  Info const* crInfo() const { return &m_info; }
private:
  Info m_info;
};

}
