#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/RenderNodeDrawing.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Vec.h"
#include <cmath>

// Flip controls draw their arrows themselves. Their lines go through one of the outputs here, which moves them to whole
// pixels.

namespace {

// What brings the point onto a whole pixel. Nothing in perspective views.
XYZ findOffsetToPixel(GView const& view, XYZ const& point) {
  if (view.getProjectionMethodType() != Projection_Parallel) return {};
  XYZ place;
  view.localToPage(point.data(), place.data());
  place = {gfx::roundDown(place.x + 0.5), -gfx::roundDown(0.5 - place.y), std::round(place.z)};
  view.pageToLocal(place.data(), place.data());
  return place - point;
}

class GFlipControlDrawingContext : public GOutput {
public:
  GFlipControlDrawingContext(GRenderOutput* output, XYZ const& origin)
    : m_output(output), m_offset(findOffsetToPixel(*output->getGView(), origin)) {}

  void drawLine(double const* p0, double const* p1, double const*) override {
    XYZ const from = XYZ(p0) + m_offset, to = XYZ(p1) + m_offset;
    m_output->output()->drawLine(from.data(), to.data(), getDefParams());
  }
  void drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) override {
    movePoints(points);
    draw(false);
    if (filled) draw(true);
  }

protected:
  void movePoints(Arr<double[3]> const& points) {
    m_points.clear();
    for (double const(&point)[3] : points) vecAdd(point, m_offset.data(), *m_points.extend());
  }
  void draw(bool filled) { m_output->output()->drawPolyline(m_points, getDefParams(), getDefParams(), filled); }

  GRenderOutput* const m_output;
private:
  XYZ const m_offset;
  gfx::InlineArr<double[3], 24> m_points;
};

// Filled shapes are translucent, with a thin black outline.
class GFlipControlDrawingContext2 : public GFlipControlDrawingContext {
public:
  GFlipControlDrawingContext2(GRenderOutput* output, XYZ const& origin)
    : GFlipControlDrawingContext(output, origin), m_transparency(output->getGeomContext()->getPrehilited() ? 0 : 96) {}

  void drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) override {
    GColorRenderNode const color = m_output->getColorNode();
    GLineWidthRenderNode const lineWidth = m_output->getLineWidthNode();
    GZBufferAttrRenderNode const zBuffer = m_output->getZBufferAttrNode();
    movePoints(points);
    if (filled) {
      GZBufferAttrRenderNode ownZBuffer = zBuffer;
      ownZBuffer.setEnableStencilTest(false);
      m_output->drawColorNode(GColorRenderNode(color.getColor(), m_transparency));
      m_output->drawZBufferAttrNode(ownZBuffer);
      draw(true);

      m_output->drawColorNode(color);
      m_output->drawColorNode(GColorRenderNode(0, m_transparency));
      m_output->drawLineWidthNode(GLineWidthRenderNode(1, true, false, false));
      ownZBuffer.setEnableAntialiasing(true);
      m_output->drawZBufferAttrNode(ownZBuffer);
      draw(false);
      m_output->drawZBufferAttrNode(zBuffer);
    } else draw(false);
    m_output->drawZBufferAttrNode(zBuffer);
    m_output->drawColorNode(color);
    m_output->drawLineWidthNode(lineWidth);
  }
private:
  int const m_transparency;
};

}

void gfx::drawFlipControl(GFlipControl const& control, GRenderOutput* output) {
  XYZ origin;
  control.getOrigin(origin.data());
  GFlipControlDrawingContext2 arrow(output, origin);
  control.drawSegs(arrow, *output->getGView());
}

void gfx::drawBiFlipControl(GBiFlipControl const& control, GRenderOutput* output) {
  GView const& view = *output->getGView();
  XYZ origin, base, side, direction;
  control.getOrigin(origin.data());
  control.getBase(base.data());
  double length;
  if (!GFlipControl::computeModelParam(view, origin.data(), base.data(), control.getPixelLength(), 0, side.data(),
                                       direction.data(), &length, nullptr))
    return;
  for (double const sign : {-1, 1}) {
    XYZ const place = origin + sign * length * 0.125 * side, towards = sign * direction;
    GFlipControlDrawingContext arrow(output, place);
    GFlipControl(place.data(), towards.data(), control.getGStyleId(), 0, control.getPixelLength(), false, false)
        .drawSegs(arrow, view);
  }
}
