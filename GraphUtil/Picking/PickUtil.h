#pragma once
#include "GraphUtil/Picking/ElemPick.h"

class GNode;

ElemPickType getElemPickTypeFromGNode(GNode const* node);     // by the node's own type, whatever it is derived from
