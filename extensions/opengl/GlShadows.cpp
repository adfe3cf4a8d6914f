#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Lighting/GShadowVolumeDrawer.h"
#include "GraphUtil/Lighting/ShadowVolumeUtil.h"
#include "extensions/opengl/GlContext.h"
#include "extensions/opengl/GlOutput.h"
#include <numeric>

// Shadows of the sun. Each mesh casts a volume; its sides are gathered, and count in the stencil buffer how many
// shadows each pixel lies in. GlContext::drawStencilBuffer then darkens those pixels.

// Those of one mesh
class GlOutput::ShadowSides : public GShadowVolumeDrawer {
public:
  explicit ShadowSides(GlOutput& output) : m_output(output) {}
  void drawBackFacingTriangle(double const* a, double const* b, double const* c,
                              GZBufferAttrRenderNode const*) override {
    add(0, {a, b, c});
  }
  void drawFrontFacingTriangle(double const* a, double const* b, double const* c,
                               GZBufferAttrRenderNode const*) override {
    add(1, {a, b, c});
  }
private:
  void add(int side, std::initializer_list<double const*> corners) {
    for (double const* corner : corners)
      m_output.m_context->m_shadowSides[side].push_back(makeVertex(m_output.toClip(corner), 0));
  }
  GlOutput& m_output;
};

bool GlOutput::isDrawing() const {
  return m_context->m_frame && m_context->getViewportInfo().getDrawingAlgorithm() != DA_GroundAndSun;
}

void GlOutput::drawShadow(GFacetedTopology const* mesh) {
  constexpr std::size_t manyCorners = 3'000'000;
  ShadowSides sides(*this);
  ShadowVolumeUtil::drawShadowVolume(mesh, m_context, &m_context->getZBufferAttrNode(), &sides);
  if (m_context->m_shadowSides[0].size() > manyCorners) m_context->countShadows();
}

void GlContext::countShadows() {
  constexpr unsigned countBits = 0x1F;
  GlState state;
  state.clip = getViewportInfo().getViewClipRect();
  state.offset[1] = 4;  // steps of depth only: more, in slopes, would leave specks
  state.attributes.setEnableDepthMask(false);
  state.attributes.setEnableColorAndAlphaMask(false);
  state.attributes.setDepthFunction(Depth_Less);
  state.attributes.setEnableStencilTest(true);
  state.attributes.setStencilMask(countBits);
  state.attributes.setStencilFunction(Stencil_Always, 0, countBits);
  for (GStencilOperation const count : {StencilOp_Increment, StencilOp_Decrement}) {
    std::vector<GlVertex>& sides = m_shadowSides[count == StencilOp_Decrement];
    int const numCorners = int(sides.size());
    if (numCorners == 0) continue;
    state.attributes.setStencilOperation(StencilOp_Keep, StencilOp_Keep, count);
    GlFrame::Room const room = m_frame->add(state, numCorners, numCorners / 3);
    std::copy(sides.begin(), sides.end(), room.vertices);
    std::iota(room.corners, room.corners + numCorners, room.first);
    sides.clear();
  }
}
