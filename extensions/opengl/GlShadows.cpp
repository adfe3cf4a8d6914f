#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Lighting/GShadowVolumeDrawer.h"
#include "GraphUtil/Lighting/ShadowVolumeUtil.h"
#include "extensions/opengl/GlContext.h"
#include "extensions/opengl/GlOutput.h"
#include "platform/foundation/Reused.h"
#include <algorithm>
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

void GlOutput::drawShadow(GFacetedTopology const* mesh) {
  ShadowSides sides(*this);
  ShadowVolumeUtil::drawShadowVolume(mesh, m_context, &m_context->getZBufferAttrNode(), &sides);
  if (mesh->getFacetedTopology().getNormalsFlag() == NF_OnePerPoint) addDusk(mesh->getFacetedTopology());
}

namespace {

// A point of a round thing
struct DuskPoint {
  float low = 1, high = -1;  // cosines of the angles between the sun and the facets that meet there
  float dusk = 0;            // its share of the shade
  int numFacets = 0;
  int number = -1;  // among the points that are drawn
};

}

// A round thing turns into its own shadow facet by facet. So that nobody sees these, light ends in dusk there: points
// get a share of the shade, all of it where lit facets meet dark ones.
void GlOutput::addDusk(FacetedTopology const& mesh) {
  if (!readMesh(mesh)) return;
  XYZ const toSun = m_context->findSun();
  gfx::Reused<std::vector<DuskPoint>> room;
  std::vector<DuskPoint>& points = *room;
  points.resize(m_points.size());
  DuskPoint all;
  for (auto const& facet : m_facets) {
    XYZ normal = findFacetNormal(facet);
    if (normal.unit(&normal)) continue;
    float const cosine = float(normal.dot(toSun));
    for (DuskPoint* point : {&points[facet[0]], &points[facet[1]], &points[facet[2]], &all}) {
      point->low = std::min(point->low, cosine);
      point->high = std::max(point->high, cosine);
      ++point->numFacets;
    }
  }

  // It reaches farther on coarse meshes, so that their facets aren't seen in it either. There is none where the mesh is
  // brightest: flat faces may go on there, and low sun throws long shadows on the land.
  for (DuskPoint& point : points) {
    float const brightest = point.low > 0 ? all.high : -all.low;
    float const reach = std::max(1e-6f, std::min(brightest, 0.25f + point.high - point.low));
    float const t = std::max(0.0f, 1 - std::max({0.0f, point.low, -point.high}) / reach);
    point.dusk = t * t * (3 - 2 * t);
  }

  auto& [vertices, corners, clipPlanes] = m_context->m_dusk;
  clipPlanes = m_context->makeState(GlState::Surface, true).clipPlanes;
  for (auto const& facet : m_facets) {
    if (std::none_of(facet, facet + 3, [&](int i) { return points[i].dusk != 0; })) continue;
    for (int const i : facet) {
      DuskPoint& point = points[i];
      if (point.number < 0) {
        point.number = int(vertices.size());
        // Facets of all directions meet at the tip of a cone, more than at any point of a scan, and each goes on there
        // as below it. So the tip hardly counts.
        float const weight = point.numFacets > 11 && point.high - point.low > 0.5f ? 0.001f : 1;
        vertices.push_back(makeVertex(toClip(m_points[i]), 0));
        vertices.back().moved[0] = weight * point.dusk;
        vertices.back().moved[1] = weight;
      }
      corners.push_back(point.number);
    }
  }
}

void GlContext::countShadows() {
  GlState state;
  state.kind = GlState::ShadowSide;
  state.clip = getViewportInfo().getViewClipRect();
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

// shade: its colour. Dusk lies on surfaces that are seen, and not in the shade already. It has exactly their depth, as
// equal triangles have that are cut alike.
void GlContext::drawDusk(std::uint32_t shade) {
  auto& [vertices, corners, clipPlanes] = m_dusk;
  if (corners.empty()) return;
  GlState state = makeState(GlState::Dusk, true);
  state.clipPlanes = clipPlanes;
  state.attributes.setEnableDepthTest(true);
  state.attributes.setEnableDepthMask(false);
  state.attributes.setDepthFunction(Depth_Equal);
  constexpr unsigned once = 0x02;  // thin sheets may be given from both sides
  gfx::StencilSetting{once, 0, 0x1F, Stencil_Equal, StencilOp_Invert}.applyTo(&state.attributes);
  GlFrame::Room const room = m_frame->add(state, int(vertices.size()), int(corners.size() / 3));
  std::transform(vertices.begin(), vertices.end(), room.vertices, [shade](GlVertex vertex) {
    vertex.color = shade;
    return vertex;
  });
  std::transform(corners.begin(), corners.end(), room.corners, [&](int number) { return room.first + number; });
  vertices.clear();
  corners.clear();

  GlState clearing = makeStateForClearing({});
  clearing.attributes.setEnableColorAndAlphaMask(false);
  gfx::StencilSetting{once, 0, 0, Stencil_Always, StencilOp_Zero}.applyTo(&clearing.attributes);
  drawEverywhere(clearing, 0, 0);
}
