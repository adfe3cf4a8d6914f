#pragma once
#include "platform/foundation/Arr.h"

class DBView;
class GNode;
class GRep;
class GView;
class Pick;
struct Trf;

// Looks for what a pick names in the graphics of its first element. path then leads from there to the node. Outputs may
// be null:
//   inInstance   it lies inside an instance
//   trf          from the node's frame to the model
// findEdges: tags may name edges of faces too. view: which graphics symbols have. gView: for what is placed on the
// screen; without one it isn't moved.
bool findPickInGRep(GRep const& graphics, Pick const& pick, Arr<GNode const*>& path, bool* inInstance = nullptr,
                    Trf* trf = nullptr, bool findEdges = false, DBView const* view = nullptr,
                    GView const* gView = nullptr);
