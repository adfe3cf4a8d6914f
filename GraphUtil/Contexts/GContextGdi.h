#pragma once
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextInfoGdi.h"

// Base of contexts that draw through a device context, and a good base for any other: it holds the attributes. Derived
// classes put them in.
class GContextGdi : public GContext {
public:
  GColorRenderNode const& getColorNode() const override { return m_info.getColorNode(); }
  GLineWidthRenderNode const& getLineWidthNode() const override { return m_info.getLineWidthNode(); }
  GLinePatternRenderNode const& getLinePatternNode() const override { return m_info.getLinePatternNode(); }
  GCommAttrRenderNode const& getCommAttrNode() const override { return m_info.getCommAttrNode(); }
  GMaterialRenderNode const& getMaterialNode() const override { return m_info.getMaterialNode(); }
  GClippingRenderNode const& getClippingNode() const override { return m_info.getClippingNode(); }
  GStyleRenderNode const& getStyleNode() const override { return m_info.getStyleNode(); }

protected:
  GContextGdi() = default;
  GContextInfoGdi* crInfo() { return &m_info; }
  GContextInfoGdi const* crInfo() const { return &m_info; }
  GColorRenderNode* colorNode() { return m_info.colorNode(); }
  GLineWidthRenderNode* lineWidthNode() { return m_info.lineWidthNode(); }
  GLinePatternRenderNode* linePatternNode() { return m_info.linePatternNode(); }
  GCommAttrRenderNode* commAttrNode() { return m_info.commAttrNode(); }
  GMaterialRenderNode* materialNode() { return m_info.materialNode(); }
  GClippingRenderNode* clippingNode() { return m_info.clippingNode(); }
  GStyleRenderNode* styleNode() { return m_info.styleNode(); }
private:
  GContextInfoGdi m_info;
};
