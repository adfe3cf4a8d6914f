#pragma once
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Drawer/GDrawProvider.h"

namespace gfx {

// Asks the draw provider which nodes are never hidden by other elements. Without one none is.
template<class Filter> class GStyleDrawFilter : public DrawFilter {
public:
  explicit GStyleDrawFilter(GDrawProvider* provider = nullptr) : m_provider(provider) {}
  Owner<DrawFilter> clone() const override { return Owner<DrawFilter>(new Filter(m_provider.get())); }
protected:
  bool isAlwaysVisible(GNode const* node, DBView const* view) const {
    return m_provider && m_provider->isAlwaysVisible(view, node);
  }
private:
  RefPtr<GDrawProvider> m_provider;
};

}

// Only those nodes. Elements pass, so that what is inside is looked at.
class AllowGStyleDrawFilter : public gfx::GStyleDrawFilter<AllowGStyleDrawFilter> {
public:
  DECLARE_RUNTIME_CLASS(AllowGStyleDrawFilter);
  using GStyleDrawFilter::GStyleDrawFilter;
  bool allowGNode(GNode const* node, DBView const* view) const override;
};

// All others.
class DontAllowGStyleDrawFilter : public gfx::GStyleDrawFilter<DontAllowGStyleDrawFilter> {
public:
  DECLARE_RUNTIME_CLASS(DontAllowGStyleDrawFilter);
  using GStyleDrawFilter::GStyleDrawFilter;
  bool allowGNode(GNode const* node, DBView const* view) const override { return !isAlwaysVisible(node, view); }
};
