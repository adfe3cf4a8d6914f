#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Lighting/GShadowVolumeDrawer.h"
#include "GraphUtil/Lighting/ShadowVolumeUtil.h"
#include "extensions/opengl/GlContext.h"
#include "extensions/opengl/GlOutput.h"
#include <numeric>

// Shadows of the sun. Each mesh casts a volume; its sides are gathered, and count how many shadows each pixel lies in.
// Where there are any, the lower five bits of the stencil buffer become 1, and GlContext::drawStencilBuffer darkens
// what the application's test of them passes.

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
    constexpr std::size_t manyCorners = 300'000;
    std::vector<GlVertex>& gathered = m_output.m_context->m_shadowSides[side];
    for (double const* corner : corners) gathered.push_back(makeVertex(m_output.toClip(corner), 0));
    if (gathered.size() > manyCorners) m_output.m_context->countShadows();
  }
  GlOutput& m_output;
};

bool GlOutput::isDrawing() const {
  return m_context->m_frame && m_context->getViewportInfo().getDrawingAlgorithm() != DA_GroundAndSun;
}

void GlOutput::drawShadow(GFacetedTopology const* mesh) {
  ShadowSides sides(*this);
  ShadowVolumeUtil::drawShadowVolume(mesh, m_context, &m_context->getZBufferAttrNode(), &sides);
}

void GlContext::countShadows() {
  GlState state;
  state.kind = GlState::ShadowSide;
  state.clip = getViewportInfo().getViewClipRect();
  state.offset = 12;  // behind the surfaces that they lie on: those have 4, and roundings differ
  state.attributes.setEnableDepthMask(false);
  state.attributes.setEnableColorAndAlphaMask(false);
  state.attributes.setDepthFunction(Depth_Less);
  state.attributes.setEnableStencilTest(true);
  state.attributes.setStencilMask(0xFF);
  state.attributes.setStencilFunction(Stencil_Always, 0, 0);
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

void GlContext::markShadows() {
  countShadows();
  GlState state = makeStateForClearing({});
  state.kind = GlState::Shade;
  state.attributes.setEnableColorAndAlphaMask(false);
  gfx::StencilSetting{0x1F, 1, 0, Stencil_Always, StencilOp_Replace}.applyTo(&state.attributes);
  drawEverywhere(state, 0, 0);
}
