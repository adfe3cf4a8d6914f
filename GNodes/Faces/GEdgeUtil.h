#pragma once
#include "GraphUtil/Picking/GTarget.h"

class GEdge;

GTargetType getEdgeTargetType(GEdge const* edge);  // CUT_EDGE where a view cuts the element, else EDGE
bool isLinearEdge(GEdge const* edge);              // a straight line between plane faces
