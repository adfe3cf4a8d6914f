#pragma once
#include "GraphUtil/Picking/ElemPick.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/MapAndSet.h"

class GNode;
class GPick;
class GRep;
class Pick;

ElemPickType getElemPickTypeFromGNode(GNode const* node);  // by the node's own type, whatever it is derived from
// Adds the way to the picked node. False: it isn't there
bool constructGPickFromPickInGRep(Pick const& pick, GRep const& graphics, GPick& result);
bool isFillPatternPick(Pick const& pick);  // a line of the pattern on a face
bool isSymbolPick(Pick const& pick);       // something inside an instance

// The elements of this document that a pick needs: those on the way, the symbol of a link, and the view that owns the
// element
void getAllElementIdsFromPick(Pick const& pick, crs::Set<ElementId>* ids);  // adds them
// True when any of them passes. Asks about -1 too, where there is none
bool pickContainsElementIds(Pick const& pick, crs::Closure1<ElementId, bool> const& test);
