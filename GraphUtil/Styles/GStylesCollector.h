#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"

class CategoryTableInterface;
class DBView;
class GRep;
class GStylesCollectorExclusionMgr;

// A bit for each kind of visibility. Nodes that are only hidden for now share that of the ordinary ones.
struct GStylesCollectorVisTypeMask {
  static std::uint32_t convertToMask(VisibleType type);
};

// Which styles and categories an element's graphics use. With a view, only what is visible in it counts. All arguments
// but the sets may be null.
class GStylesCollector {
public:
  // Replace the content of the set. Without graphics or table they answer false and leave the set alone; also when
  // there is a link to another model below, whose styles nobody knows.
  static bool collectGStyles(GRep const* graphics, crs::Set<ElementId>& gStyleIds, DBView const* view,
                             GStylesCollectorExclusionMgr const* exclusions);
  static bool collectCategories(GRep const* graphics, CategoryTableInterface const* table,
                                crs::Set<ElementId>& categoryIds, DBView const* view,
                                GStylesCollectorExclusionMgr const* exclusions);
  // Is any of these used? Links to other models may use anything: true.
  static bool checkGStyles(GRep const* graphics, crs::Set<ElementId> const& gStyleIds, DBView const* view,
                           GStylesCollectorExclusionMgr const* exclusions);
  static bool checkCategories(GRep const* graphics, CategoryTableInterface const* table,
                              crs::Set<ElementId> const& categoryIds, DBView const* view,
                              GStylesCollectorExclusionMgr const* exclusions);
};
