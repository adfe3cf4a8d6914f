#pragma once
#include "GraphUtil/RenderNodes/GRenderNode.h"

class GBiFlipControl;
class GFlipControl;
class GGeomContext;

namespace gfx {

// The same as g_GRenderNode_draw, for who has the output's context at hand: a replay asks for it once, not for each
// command.
extern GRenderResults (*const drawRenderNode[numRenderNodeTypes])(GRenderNode const& node, GRenderOutput* output,
                                                                  GGeomContext& context);

void drawFlipControl(GFlipControl const& control, GRenderOutput* output);
void drawBiFlipControl(GBiFlipControl const& control, GRenderOutput* output);

}
