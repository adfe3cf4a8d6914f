#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

class GNode;

// Decides node by node what is drawn. The drawer keeps a clone of each filter, and worker threads clone again.
class DrawFilter : public AObject {
public:
  DECLARE_RUNTIME_CLASS(DrawFilter);
  // False leaves the node out, and everything below it
  virtual bool allowGNode(GNode const* node, DBView const* view) const = 0;
  virtual Owner<DrawFilter> clone() const = 0;
  // Asked of the view's exclusion filter only
  virtual bool isGStyleExcluded(ElementId gStyle) const { return false; }
  virtual int willParse() const { return 2; }  // filters with a higher status are asked first

  // Asked by the application itself
  virtual bool allowElement(ADocument const* document, ElemRecAccess const& record, DBView const* view,
                            WhyNotVisible* why, Arr<ElementId>* ids) const {
    return true;
  }
  virtual int dimElement(Element const* element, DBView const* view) const { return 0; }
  virtual bool isSyncedBetweenPrimaryAndDependentDBViews() const { return true; }
  virtual void updateCache(ADocument const* document, DBView const* view) const {}
};

void prioritizeDrawFilterArray(Arr<DrawFilter const*>* filters);  // by willParse; equal ones keep their order
