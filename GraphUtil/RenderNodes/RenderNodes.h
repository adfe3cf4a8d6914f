/*
 * Brings together the headers of the drawing commands and checks while compiling that each class
 * fills exactly the 4-byte words its entry in RenderNodes.def states.
 */
#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/CurveRenderNodes.h"
#include "GraphUtil/RenderNodes/FaceRenderNodes.h"
#include "GraphUtil/RenderNodes/GInstanceRenderNode.h"
#include "GraphUtil/RenderNodes/GroupRenderNodes.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"

// All drawing commands.

namespace gfx {

#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) static_assert(sizeof(Class) == (words)*4);
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE

}
