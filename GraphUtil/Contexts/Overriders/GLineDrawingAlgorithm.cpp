/*
 * Sends line geometry to the drawer's context once or several times, each time with the z-buffer
 * state that the pass needs. drawLinesImpl is the common step: state first, then the node.
 * Ordinary lines change the drawer's own z-buffer node for one such step. Structural lines leave
 * that node alone and switch the overrider instead, which alters the node on its way through, so a
 * new setting takes effect only with the next drawLinesImpl.
 */
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Contexts/Overriders/GOverriderStructHiddenLines.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Stages/GStage.h"
#include "platform/foundation/TemporaryValueSetter.h"

namespace {

// Hardware keeps lines in front by itself, but not where there are shadows, nor in layers that ask for the stencil
bool marksLines(Drawer const& drawer) {
  if (!drawer.getPreserveLines() || drawer.getContext()->getAPIType() != API_ZBuffer) return false;
  if (!drawer.getUseHW() || drawer.getViewportInfo().getShadows()) return true;
  GLayerAlgo const* const layer = drawer.getStage() ? drawer.getStage()->getLayerAlgo() : nullptr;
  return layer && layer->getLayerAlgoType() == LayerAlgo_StencilLines;
}

}

void GLineDrawingAlgorithm::drawLinesImpl(GGeomRenderNode const& node, Drawer* drawer) {
  GContext* const context = drawer->getContext();
  // Sent even when the drawer's node is the same as before, because the overrider may by now turn
  // it into something else.
  if (context->getAPIType() == API_ZBuffer) context->drawRenderNode(*drawer->zBufferAttrNode());
  if (drawer->getDrawingAlgorithm() != DA_GroundAndSun) context->drawRenderNode(*drawer->colorNode());
  context->drawRenderNode(node);
}

void GLineDrawingAlgorithmRegular::drawLines(GGeomRenderNode const& node, Drawer* drawer) {
  if (!marksLines(*drawer)) return drawLinesImpl(node, drawer);
  gfx::StencilSetting setting = gfx::preservedLines;
  // With a colour fill, lines leave out pixels that already have both upper bits: a stencil of
  // 0xE0 gives 0xC0 under the function mask and fails, while 0x20 gives 0, passes and becomes
  // 0xE0.
  if (drawer->getShowColorFill() != ColorFill_None) setting.function = Stencil_NotEqual;
  GZBufferAttrRenderNode marking = *drawer->zBufferAttrNode();
  setting.applyTo(&marking);
  // Only the drawer's node is put back at the end. Nothing is sent, so the context keeps the
  // marking until its next z-buffer node.
  TemporaryValueSetter const onlyForThese(*drawer->zBufferAttrNode(), marking);
  drawLinesImpl(node, drawer);
}

namespace gfx {

// Settings of the overrider: to draw the lines with their pattern; then to mark where they are, as solid lines; and to
// mark them when lines are preserved
struct StructLinePasses {
  GOverriderStructHiddenLines::BufferSetting draw, mark, preserve;
};

void StructInvisibleLines::drawLines(GGeomRenderNode const& node, Drawer* drawer) {
  m_overrider->setBufferSetting(m_passes->draw);
  drawLinesImpl(node, drawer);

  m_overrider->setBufferSetting(m_passes->mark);
  {
    TemporaryValueSetter const solid(*drawer->linePatternNode(), GLinePatternRenderNode());
    drawer->getContext()->drawRenderNode(*drawer->linePatternNode());
    drawLinesImpl(node, drawer);
  }
  // Outside the block the drawer has its own pattern again. The context must be told, or the
  // preserving pass would still draw solid lines.
  drawer->getContext()->drawRenderNode(*drawer->linePatternNode());

  if (!drawer->getPreserveLines()) return;
  m_overrider->setBufferSetting(m_passes->preserve);
  drawLinesImpl(node, drawer);
}

}

namespace {

using Overrider = GOverriderStructHiddenLines;
// The algorithms keep the address of their passes, not a copy, so these must outlive them, as
// constants at namespace scope do.
constexpr gfx::StructLinePasses allEdgesPasses = {Overrider::Buffer_AllEdges, Overrider::Buffer_AllEdgesMark,
                                                  Overrider::Buffer_Preserve};
constexpr gfx::StructLinePasses bySelfPasses = {Overrider::Buffer_BySelf, Overrider::Buffer_BySelfMark,
                                                Overrider::Buffer_PreserveBySelf};
// Drawn where the two lowest stencil bits are 01. Marking makes them 00, and only then does
// Buffer_Preserve accept the pixel and turn 0x00 into 0xC0: the order of the passes matters.
constexpr gfx::StructLinePasses byOtherPasses = {Overrider::Buffer_ByOther, Overrider::Buffer_ByOtherMark,
                                                 Overrider::Buffer_Preserve};

}

GLineDrawingAlgorithmStructInvisibleLinesAllEdges::GLineDrawingAlgorithmStructInvisibleLinesAllEdges(
    bool preserveLines, GOverriderStructHiddenLines* overrider)
  : StructInvisibleLines(allEdgesPasses, preserveLines, overrider) {}
GLineDrawingAlgorithmStructInvisibleLinesBySelf::GLineDrawingAlgorithmStructInvisibleLinesBySelf(
    bool preserveLines, GOverriderStructHiddenLines* overrider)
  : StructInvisibleLines(bySelfPasses, preserveLines, overrider) {}
GLineDrawingAlgorithmStructInvisibleLinesByOther::GLineDrawingAlgorithmStructInvisibleLinesByOther(
    bool preserveLines, GOverriderStructHiddenLines* overrider)
  : StructInvisibleLines(byOtherPasses, preserveLines, overrider) {}
