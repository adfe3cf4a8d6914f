#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/objects/AObject.h"

class ADocument;
class Element;
class GView;
class Pick;

class PickFilter : public AObject {  // what may be picked; the library only combines filters
public:
  DECLARE_RUNTIME_CLASS(PickFilter);
  virtual bool allowPick(ADocument* document, Pick const& pick, double const* point, GView const* view) const = 0;
  virtual bool allowElement(Element const* element) const { return true; }
  // Elements that hide nothing; null: none
  virtual crs::Set<ElementId> const* ignoreOcclusionByElems() const { return nullptr; }
};

// Allows what all of its filters allow. They are borrowed, and asked in their order until one refuses.
class LogicalAndPickFilter : public PickFilter {
public:
  DECLARE_RUNTIME_CLASS(LogicalAndPickFilter);
  explicit LogicalAndPickFilter(Arr<PickFilter const*> filters) : m_filters(std::move(filters)) {}
  bool allowPick(ADocument* document, Pick const& pick, double const* point, GView const* view) const override;
  bool allowElement(Element const* element) const override;
  // The elements of all filters. Never null; good until the next call
  crs::Set<ElementId> const* ignoreOcclusionByElems() const override;
private:
  Arr<PickFilter const*> m_filters;
  mutable crs::Set<ElementId> m_ignoreOcclusionSet;
};
