/*
 * Lets outside code draw its own geometry into the picture of a GlContext. For each node a
 * GlDirectContext3D is built, which stands behind the static DirectContext3D calls while the scene
 * is rendered, and puts back the former scope and attributes when it is destroyed. Outside code
 * fills the buffers made here and flushes them. A flush picks the primitives with valid indices,
 * turns their vertices into local positions with finished colours, and hands triangles to the
 * frame's queue, lines and points to the context's output. m_corners and m_vertices carry the data
 * between these steps and are filled anew by each flush that draws.
 */
#include "extensions/opengl/GlDirectContext3D.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/DirectContext3D/DirectContext3DExecuteService.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "extensions/opengl/GlContext.h"
#include "extensions/opengl/GlOutput.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>

GRenderResults GlContext::drawDirectContext3DNode(GDirectContext3DRenderNode const& node) {
  if (!getGView() || !isDrawing()) return GRR_GoOn;
  DBView const* const view = getViewportInfo().getDBView();
  if (!view) {
    dbgWarn(8, "opengl/GlDirectContext3D", "Outside code can't draw: the viewport names no view.");
    return GRR_GoOn;
  }
  GDirectContext3D const& place = node.getDirectContext3D();
  // Has to live until renderScene returns: its constructor installs camera, clip planes and
  // rectangles for outside code, and its destructor takes them back, also when an exception passes
  // through.
  GlDirectContext3D const rendering(this, place.getTrf());
  DirectContext3DExecuteService::renderScene(view, &place.getApplicationId(), &place.getSourceId());
  return GRR_GoOn;
}

// What outside code draws with

namespace {

template<class Base, class Element> class Buffer : public Base {
public:
  bool isValid() const override { return true; }
  void* map(int count) override {
    // Grows but never shrinks, and keeps what was written before. So there may be more elements
    // than the last count, and flushBuffer needs the caller's counts as well. At least one element
    // exists, so there is an address to answer even for a count of 0.
    if (m_elements.size() < std::size_t(std::max(count, 1))) m_elements.resize(std::max(count, 1));
    return m_elements.data();
  }
  void unmap() override {}
  std::vector<Element> const& elements() const { return m_elements; }
private:
  std::vector<Element> m_elements;
};
using VertexBuffer = Buffer<DirectContext3DVertexBufferImpl, float>;
using IndexBuffer = Buffer<DirectContext3DIndexBufferImpl, std::uint16_t>;

struct Format : DirectContext3DVertexFormatImpl {
  explicit Format(int bits) : hasNormal(bits & 2), hasColor(bits & 4) {}
  bool isValid() const override { return true; }
  // A position is always there. The packed colour takes the room of one float, so a vertex with
  // normal and colour has 3 + 3 + 1 = 7.
  int getSizeInFloats() const { return 3 + 3 * hasNormal + hasColor; }
  bool hasNormal, hasColor;
};

// A surface has the colour of its vertices, else its diffuse colour. It is lit when its vertices have normals.
struct Effect : DirectContext3DEffectInstanceImpl {
  explicit Effect(int bits) : format(bits) {}
  bool isValid() const override { return true; }
  bool matchesFormat(DirectContext3DVertexFormatImpl const* other) const override {
    // Null, or a format of another class, becomes null here and doesn't match.
    auto const* const known = dynamic_cast<Format const*>(other);
    return known && known->hasNormal == format.hasNormal && known->hasColor == format.hasColor;
  }
  void setColor(COLORREF value) override { color = value; }
  void setAmbientColor(COLORREF value) override { ambient = value; }
  void setDiffuseColor(COLORREF value) override { diffuse = value; }
  void setEmissiveColor(COLORREF value) override { emissive = value; }
  void setSpecularColor(COLORREF value) override { specular = value; }
  void setGlossiness(double value) override { glossiness = value; }
  void setTransparency(double value) override { transparency = value; }

  Format format;
  COLORREF color = 0xFFFFFF;
  std::optional<COLORREF> ambient, diffuse;  // the colour, unless they are set
  COLORREF emissive = 0, specular = 0;
  double glossiness = 1;
  double transparency = 0;  // 0 to 1
};

// 0 to 255, whatever the value
std::uint32_t toByte(double value) { return value > 0 ? std::uint32_t(std::min(value, 255.0) + 0.5) : 0; }

// Lights a point on the processor, in the view's local coordinates. Positions and normals have to
// be transformed to these before they come to shade.
class Light {
public:
  explicit Light(GContextViewportInfo const& viewport, GView const& view) : m_isPerspective(view.isPerspective()) {
    view.getViewDirOrLocalEyePos(m_eye.data());
    view.getGlobalToLocalTrf().transformVector(-1 * viewport.getSolarInformation().getSunDirection()).unit(&m_toSun);
  }
  // normal: either of the two that the surface has there
  COLORREF shade(Effect const& effect, COLORREF ambient, COLORREF diffuse, XYZ const& point, XYZ normal) const {
    XYZ toEye = m_isPerspective ? m_eye - point : m_eye;
    toEye.unit(&toEye);
    normal.unit(&normal);
    // Turned towards the eye, so a surface is lit on whichever side is seen, whatever the order of
    // its corners.
    if (normal.dot(toEye) < 0) normal = -1 * normal;
    double const toSun = std::max(0.0, normal.dot(m_toSun));
    // The sun's direction mirrored at the normal, compared with the direction to the eye: 1 where
    // the eye looks straight into the reflection.
    double const reflected = std::max(0.0, (2 * normal.dot(m_toSun) * normal - m_toSun).dot(toEye));
    // Without the check for sun, a surface turned away from it could still shine, as the mirrored
    // direction may point to the eye there too.
    double const shine = toSun > 0 ? std::pow(reflected, std::max(1.0, effect.glossiness)) : 0;
    COLORREF shaded = 0;
    for (int bit : {0, 8, 16}) {
      auto const part = [bit](COLORREF color) { return color >> bit & 0xFF; };
      // Ambient and diffuse shares add up to 1: a part of 200 in both gives 120 + 80 = 200 in full
      // sun and 120 without any. Each part is limited by toByte before it is shifted, so that a
      // bright one can't spill over into the next.
      shaded |= toByte(part(effect.emissive) + 0.6 * part(ambient) + 0.4 * toSun * part(diffuse) +
                       shine * part(effect.specular))
                << bit;
    }
    return shaded;
  }
private:
  bool m_isPerspective;
  XYZ m_eye;  // where it is, or the direction to it
  XYZ m_toSun;
};

}

// The size asked for isn't needed, since map makes the room. What matters is the class:
// flushBuffer accepts only objects of the classes that these four methods create.
Owner<DirectContext3DVertexBufferImpl> GlDirectContext3D::createVertexBuffer(int) {
  return Owner<DirectContext3DVertexBufferImpl>(new VertexBuffer);
}
Owner<DirectContext3DIndexBufferImpl> GlDirectContext3D::createIndexBuffer(int) {
  return Owner<DirectContext3DIndexBufferImpl>(new IndexBuffer);
}
Owner<DirectContext3DEffectInstanceImpl> GlDirectContext3D::createEffectInstance(
    DirectContext3DVertexFormatBits::Enum bits) {
  return Owner<DirectContext3DEffectInstanceImpl>(new Effect(bits));
}
Owner<DirectContext3DVertexFormatImpl> GlDirectContext3D::createVertexFormat(
    DirectContext3DVertexFormatBits::Enum bits) {
  return Owner<DirectContext3DVertexFormatImpl>(new Format(bits));
}

// The rendering

GlDirectContext3D::GlDirectContext3D(GlContext* context, Trf const& place)
  : m_context(context), m_attributes(*context->crInfo()), m_place(place), m_worldToLocal(place) {
  // `place` leads from the coordinates of outside code to local ones. Camera and clip planes are
  // known in local ones, so they need the way back.
  Trf toPlace;
  place.invert(&toPlace);
  readCamera(toPlace);
  readClipPlanes(toPlace);
  GContextViewportInfo const& viewport = context->getViewportInfo();
  auto const toScreen = [](CRect const& r) { return ScreenRectangle{r.left, r.top, r.right, r.bottom}; };
  m_viewRectangle = toScreen(viewport.getViewRect());
  m_clipRectangle = toScreen(viewport.getViewClipRect());

  setDirectContext3DImpl(this);
  DirectContext3D::setCamera(&m_camera);
  DirectContext3D::setClipPlanes(&m_clipPlanes);
  DirectContext3D::setViewRectangle(&m_viewRectangle);
  DirectContext3D::setClipRectangle(&m_clipRectangle);
  if (context->getHilited() || context->getPrehilited()) {
    // Prehighlighting wins where both are on.
    m_overrideColor = context->getPrehilited() ? getOptions().preHiliteColor : getOptions().hiliteColor;
    DirectContext3D::setOverrideColor(&m_overrideColor);
  } else if (m_scopeBefore.impl) {
    DirectContext3D::setOverrideColor(nullptr);  // it belongs to the window in the middle of which this one is painted
  }
  startApiRendering(m_clipPlanes);
}

GlDirectContext3D::~GlDirectContext3D() {
  // The reverse of the constructor: rendering ends while this object's scope is still the current
  // one, and only then does the former one return.
  endApiRendering();
  DirectContext3DScope::current = m_scopeBefore;
  *m_context->crInfo() = m_attributes;
}

void GlDirectContext3D::readCamera(Trf const& toPlace) {
  GView const& view = *m_context->getGView();
  Trf const& frame = view.getViewFrameToLocalTrf();  // the eye at its origin, looking along -z
  double lo[2], hi[2], nearDist, farDist;
  m_context->getViewportInfo().getFrustum(lo, hi, &nearDist, &farDist);
  m_camera.setEyePosition(frame.getTranslation());
  m_camera.setViewDirection(-1 * frame.getColumn(2));
  m_camera.setUpDirection(frame.getColumn(1));
  m_camera.setProjectionMethod(view.isPerspective() ? DirectContext3DProjectionMethod::Perspective
                                                    : DirectContext3DProjectionMethod::Orthographic);
  m_camera.setTargetDistance(view.getProjDist());
  // The frustum needn't be symmetric: borders at -1 and 3 give an extent of 4 and an offset of 1.
  m_camera.setHorizontalExtent(hi[0] - lo[0]);
  m_camera.setHorizontalOffset((hi[0] + lo[0]) / 2);
  m_camera.setVerticalExtent(hi[1] - lo[1]);
  m_camera.setVerticalOffset((hi[1] + lo[1]) / 2);
  m_camera.setNearDistance(nearDist);
  m_camera.setFarDistance(farDist);
  // Comes last, because everything set above is in local coordinates and is moved together.
  m_camera.transform(toPlace);
}

void GlDirectContext3D::readClipPlanes(Trf const& toPlace) {
  if (!m_context->getClippingNode().getModelClipping()) return;
  Arr<double[3]> planes;  // a point and a normal each
  m_context->getClipPlanes(planes);
  GlContext::transformClipPlanes(planes, toPlace);
  // Entries are read in pairs; a last one without a partner is left out.
  for (int i = 0; i + 1 < planes.size(); i += 2) m_clipPlanes.append(ClipPlane(XYZ(planes[i]), XYZ(planes[i + 1])));
}

// Starts from m_place each time, so a new transform replaces the one before instead of adding to
// it.
void GlDirectContext3D::setWorldTransform(Trf const& trf) { m_worldToLocal = Trf::concatTrf(m_place, trf); }
bool GlDirectContext3D::isInterrupted() { return GProgressiveDisplay::getDrawInterrupted(); }

// Drawing

void GlDirectContext3D::flushBuffer(DirectContext3DVertexBufferImpl* vertexBuffer, int vertexCount,
                                    DirectContext3DIndexBufferImpl* indexBuffer, int indexCount,
                                    DirectContext3DVertexFormatImpl* vertexFormat,
                                    DirectContext3DEffectInstanceImpl* effectInstance,
                                    DirectContext3DPrimitiveType::Enum primitiveType, int start, int primitiveCount) {
  auto const* const floats = dynamic_cast<VertexBuffer const*>(vertexBuffer);
  auto const* const indices = dynamic_cast<IndexBuffer const*>(indexBuffer);
  auto const* const format = dynamic_cast<Format const*>(vertexFormat);
  auto const* const effect = dynamic_cast<Effect const*>(effectInstance);
  // A negative start would become a huge number when it is converted to std::size_t below.
  if (!floats || !indices || !format || !effect || start < 0) return;

  // Which primitives can be drawn
  int const step = format->getSizeInFloats();
  // The count is only believed as far as the buffer reaches: 20 floats at 7 a vertex hold 2 whole
  // vertices, even if 3 are announced. Negative counts become 0.
  std::size_t const numVertices =
      std::min(std::size_t(std::max(vertexCount, 0)), floats->elements().size() / std::size_t(step));
  std::size_t const numIndices = std::min(std::size_t(std::max(indexCount, 0)), indices->elements().size());
  std::size_t const numCorners = primitiveType == DirectContext3DPrimitiveType::TriangleList ? 3
                                 : primitiveType == DirectContext3DPrimitiveType::LineList   ? 2
                                                                                             : 1;
  m_corners.clear();
  std::size_t numUsed = 0;
  std::size_t place = std::size_t(start);
  // Ends at the first primitive that lacks indices: with 8 of them and start 0, triangles begin at
  // 0 and 3, but 6 + 3 is more than 8.
  for (int i = 0; i < primitiveCount && place + numCorners <= numIndices; ++i, place += numCorners) {
    auto const first = indices->elements().begin() + std::ptrdiff_t(place), last = first + std::ptrdiff_t(numCorners);
    std::size_t const highest = *std::max_element(first, last);
    // One bad index drops its whole primitive, and the others are still drawn.
    if (highest >= numVertices) continue;
    m_corners.insert(m_corners.end(), first, last);
    // Vertices are converted from 0 up to the highest one used, so the indices in m_corners fit
    // m_vertices unchanged. If only 5, 6 and 9 are used, that makes 10 vertices.
    numUsed = std::max(numUsed, highest + 1);
  }
  if (m_corners.empty()) return;

  // How their vertices look
  GView const& view = *m_context->getGView();
  Light const light(m_context->getViewportInfo(), view);
  // In the highest byte, above the colour: 0.5 gives 127.5, rounded to 128, so 0x80000000.
  std::uint32_t const transparency = toByte(255 * effect->transparency) << 24;
  bool areTransparent = transparency != 0;
  m_vertices.resize(numUsed);
  // Walks through the buffer once. Each vertex has to take exactly its `step` floats, in the order
  // position, normal, colour, or all later ones are read from the wrong place.
  float const* next = floats->elements().data();
  for (Vertex& vertex : m_vertices) {
    auto const readPoint = [&next] {
      XYZ const point(next[0], next[1], next[2]);
      next += 3;
      return point;
    };
    vertex.position = m_worldToLocal.transformPoint(readPoint());
    // Its length doesn't matter, since shade makes it a unit vector.
    XYZ const normal = format->hasNormal ? m_worldToLocal.transformVector(readPoint()) : XYZ();
    COLORREF ambient = effect->ambient.value_or(effect->color), diffuse = effect->diffuse.value_or(effect->color);
    std::uint32_t ownTransparency = transparency;
    if (format->hasColor) {
      std::uint32_t pixel;  // 0xAARRGGBB, A: how opaque
      // The float's bits are the colour; converting its value would destroy them.
      std::memcpy(&pixel, next++, sizeof pixel);
      // Takes the place of both colours of the effect, even if they were set.
      ambient = diffuse = gfx::swapRedAndBlue(pixel) & 0xFFFFFF;
      // Inverting turns opacity into transparency: 0x40 becomes 0xBF. The larger of the vertex's
      // and the effect's counts; they aren't multiplied. Both have zeros below the highest byte,
      // so comparing the whole numbers is enough.
      ownTransparency = std::max(transparency, ~pixel & 0xFF000000);
      areTransparent = areTransparent || ownTransparency != 0;
    }
    vertex.color =
        ownTransparency |
        (format->hasNormal ? light.shade(*effect, ambient, diffuse, vertex.position, normal) : diffuse & 0xFFFFFF);
  }

  if (m_context->drawsNumbers()) {
    // The colour that held when this rendering began replaces all shading and vertex colours, and
    // nothing blends.
    for (Vertex& vertex : m_vertices) vertex.color = m_attributes.getColorNode().getColor();
    areTransparent = false;
  }

  // Decided once for the whole flush: a single transparent vertex makes all its triangles blend.
  if (numCorners == 3) drawTriangles(areTransparent);
  else drawLinesOrPoints(numCorners == 2);
}

void GlDirectContext3D::drawTriangles(bool areTransparent) {
  GlState state = m_context->makeState(GlState::Surface, areTransparent);
  if (areTransparent) state.attributes.setEnableDepthMask(false);  // what lies behind may come later
  // The room belongs to the frame's queue, so both its parts are filled before anything else is
  // added.
  GlFrame::Room const room = m_context->m_frame->add(state, int(m_vertices.size()), int(m_corners.size() / 3));
  GlOutput const output(m_context, false);
  std::transform(m_vertices.begin(), m_vertices.end(), room.vertices, [&](Vertex const& vertex) {
    return GlOutput::makeVertex(output.toClip(vertex.position.data()),
                                gfx::swapRedAndBlue(m_context->highlight(vertex.color, true)));
  });
  // Corners count from this flush's first vertex, the queue's from its own: with `first` at 100,
  // corner 2 becomes 102.
  std::transform(m_corners.begin(), m_corners.end(), room.corners,
                 [&](std::uint32_t corner) { return room.first + corner; });
}

// In the colour of their first vertex, one pixel wide
void GlDirectContext3D::drawLinesOrPoints(bool areLines) {
  // This and the colours below change the context's attributes, which the destructor restores.
  m_context->drawLineWidthNode(GLineWidthRenderNode(1, true, false, false));
  GOutput& output = *m_context->solidOutput();
  for (auto corner = m_corners.begin(); corner != m_corners.end(); ++corner) {
    Vertex const& vertex = m_vertices[*corner];
    m_context->drawColorNode(GColorRenderNode(vertex.color & 0xFFFFFF, int(vertex.color >> 24)));
    // Steps on to the second end, and the loop then to the next line. This can't run past the end,
    // because flushBuffer stores whole pairs only.
    if (areLines) output.drawLine(vertex.position.data(), m_vertices[*++corner].position.data(), nullptr);
    else output.drawPoint(vertex.position.data());
  }
}
