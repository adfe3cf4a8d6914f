/*
 * Turns drawing commands into calls on a GDI device context. The outermost drawBegin prepares the
 * device, a viewport then narrows its clip region, and the outermost drawEnd undoes both. Raster
 * operation, colours and modes are sent as they change, whereas pens are made when first needed
 * and kept until the next reset. A geometry command settles the level of detail and then sends its
 * lines and regions to an output, which goes through a clipper while model clipping is on.
 */
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GNodes/Curves/GArc.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Contexts/GClippedOutput.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/Gdi/GOutputGdi.h"
#include "GraphUtil/Contexts/PixelPattern.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Polygon.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>

// Begin and end

GContextStdGdi::GContextStdGdi(ARasterImage* image) : m_ownDC(new CDC), m_dc(m_ownDC.get()), m_image(image) {
  setContextType(ContextType_Image);
  DisplayUtil::prepareOutputDCToDraw(m_dc);
}
GContextStdGdi::GContextStdGdi(CDC* dc) : m_dc(dc) {
  if (!dc) dbgCrash("GraphUtil/GContextStdGdi");
  // Unlike the other two constructors, this one leaves the device as it is; drawBegin prepares it
  // after pushDC.
  setContextType(ContextType_DeviceContext);
}
GContextStdGdi::GContextStdGdi(CWnd* window) : m_ownDC(new CClientDC(window)), m_dc(m_ownDC.get()) {
  setContextType(ContextType_Window);
  DisplayUtil::prepareOutputDCToDraw(m_dc);
}
GContextStdGdi::~GContextStdGdi() {
  // A depth of 3 becomes 1, so that the one drawEnd below closes the outermost draw. A depth of 0
  // stays, and drawEnd does nothing.
  m_drawDepth = std::min(m_drawDepth, 1);  // an exception may have ended the draw too early
  drawEnd();
  // Pens can also be selected outside a draw, and GDI can't delete a pen that is still selected.
  deselectPen();
}

void GContextStdGdi::drawBegin() {
  // First what needs memory: without it, the context stands as before.
  if (m_drawDepth == 0 && m_image) m_selectedImage = m_image->selectToDC(m_dc);
  // The depth rises even without a device, so that nested pairs still match in drawEnd.
  if (++m_drawDepth > 1 || !m_dc) return;
  pushDC();
  DisplayUtil::prepareOutputDCToDraw(m_dc);
  reset();
}

void GContextStdGdi::drawEnd() {
  if (m_drawDepth == 0 || --m_drawDepth > 0 || !m_dc) return;
  if (m_savedClipRegion) drawViewportNodeEnd(GViewportRenderNode(nullptr));  // an exception has skipped it
  reset();
  if (m_selectedImage) m_selectedImage->restoreBitmapInDC(m_dc);
  m_selectedImage = nullptr;
  popDC();
}

void GContextStdGdi::reset() {
  // The device has to let go of the pen before the map that owns it is cleared.
  deselectPen();
  m_pens.clear();
  crInfo()->reset();
  m_pageLineWidth = GLineWidthRenderNode();
  updateCommAttrNode();
}

Owner<GContextState> GContextStdGdi::storeState() {
  dbgWarn(8, "GraphUtil/GContextStdGdi", "storeState in not implemented for this context yet.");
  return nullptr;
}

void GContextStdGdi::clearBackground(CRect const& rect, COLORREF color) {
  // The rectangle counts y downwards and the page upwards, so y changes its sign: 10 to 30 becomes
  // -10 to -30.
  if (m_dc) m_dc->FillSolidRect({rect.left, -rect.top, rect.right, -rect.bottom}, color);
}

// Viewports

GRenderResults GContextStdGdi::drawViewportNodeBegin(GViewportRenderNode const& node) {
  GContextGdi::drawViewportNodeBegin(node);
  if (!m_dc) return GRR_GoOn;
  GContextViewportInfo const& viewport = getViewportInfo();
  if (GContextCanvasInfo const* canvas = viewport.getCanvasInfo())
    commAttrNode()->setBackgroundColor(canvas->getBkColor());
  // Sends everything: the colour above went straight into the current node, where a comparison of
  // old and new would miss it.
  updateCommAttrNode();
  // Has to come before clipToViewport, which intersects with this region and then replaces it on
  // the device.
  m_savedClipRegion = m_dc->GetClipRgn();
  clipToViewport(viewport);
  // Comes after the clipping, because clipToCropRegion leaves the mode at WINDING.
  m_dc->SetPolyFillMode(ALTERNATE);  // loops inside others are holes
  return GRR_GoOn;
}

GRenderResults GContextStdGdi::drawViewportNodeEnd(GViewportRenderNode const& node) {
  GContextGdi::drawViewportNodeEnd(node);
  if (m_dc) m_dc->SelectClipRgn(std::move(m_savedClipRegion).value_or(CRgn()));  // a copy would need memory
  m_savedClipRegion.reset();
  // Neither pens nor attributes of this viewport reach the next one.
  reset();
  return GRR_GoOn;
}

void GContextStdGdi::clipToViewport(GContextViewportInfo const& viewport) {
  CRect rect;
  viewport.getPageClipRect(&rect);
  if (rect.left == rect.right && rect.top == rect.bottom) return;  // a point clips nothing
  if (viewport.getCanvasInfo() && viewport.getCanvasInfo()->getPrintMode() == PrintMode_Preview) {
    if (auto const* preview = dynamic_cast<CPreviewDC const*>(m_dc)) {
      // A preview shows the printer's page on the screen, so both corners are converted from
      // printer to screen pixels.
      CPoint corners[] = {{rect.left, rect.top}, {rect.right, rect.bottom}};
      for (CPoint& corner : corners) preview->PrinterDPtoScreenDP(&corner);
      rect = {corners[0].x, corners[0].y - 1, corners[1].x, corners[1].y - 1};
    } else {
      dbgCrash("GraphUtil/GContextStdGdi");
    }
  }
  // GDI takes clip regions in device units and doesn't map them, so the rectangle is converted
  // first.
  m_dc->LPtoDP(&rect);
  CRgn region(rect);
  // The viewport can only narrow what was visible before: columns 0 to 100 on the device and 50 to
  // 200 here leave 50 to 100.
  if (*m_savedClipRegion) region.CombineRgn(*m_savedClipRegion, RGN_AND);
  m_dc->SelectClipRgn(region);

  ViewDisplayMgr const* const display = viewport.getViewDisplayMgr();
  bool const isWireframe = display && display->getDisplayStyle() == DisplayStyle::Wireframe;
  // Two vertices or fewer enclose no area and are ignored, as is the crop region in other display
  // styles.
  if (viewport.getNonRectCropRegionVertexCount() > 2 && isWireframe && !DebugModes::GfxDontDrawNRCRinStdGdi.isOn())
    clipToCropRegion(viewport);
}

void GContextStdGdi::clipToCropRegion(GContextViewportInfo const& viewport) {
  Arr<UV> region;
  Arr<CPoint> pixels;
  for (int i = 0; i < viewport.getNonRectCropRegionVertexCount(); ++i) {
    UV const vertex = viewport.getNonRectCropRegionVertex(i);
    region.append(vertex);
    // The vertex (10.7, -20) becomes (10, -19), which is column 10 and row 19.
    pixels.append({gfx::truncToInt(vertex.u), -gfx::truncToInt(-vertex.v - 1)});
  }
  // The path runs the same way round, whichever order the vertices came in.
  if (!isPolygonClockwise(region)) std::reverse(pixels.begin(), pixels.end());
  // Between BeginPath and EndPath the polygon is only recorded, not drawn. SelectClipPath turns it
  // into a region by the fill mode that is set at that time.
  m_dc->BeginPath();
  m_dc->SetPolyFillMode(WINDING);
  m_dc->Polygon(pixels.data(), pixels.size());
  m_dc->EndPath();
  m_dc->SelectClipPath();
}

// Attributes

GRenderResults GContextStdGdi::drawCommAttrNode(GCommAttrRenderNode const& node) {
  return updateCommAttrNode(node), GRR_GoOn;
}
inline void GContextStdGdi::setPageLineWidth(GLineWidthRenderNode const& node) {
  m_pageLineWidth = node;
  GContextViewportInfo const& viewport = getViewportInfo();
  // Without a view there is no scale to pixels, and the width stays as the command gave it.
  if (GView const* const view = viewport.getGView())
    m_pageLineWidth.setLineWidth(node.findPageLineWidth(*view, viewport, getThinLines()));
}
GRenderResults GContextStdGdi::drawLineWidthNode(GLineWidthRenderNode const& node) {
  setPageLineWidth(node);
  // The current attribute keeps the command unchanged; only m_pageLineWidth holds the width in
  // pixels.
  lineWidthNode()->assign(node);
  return GRR_GoOn;
}

void GContextStdGdi::updateCommAttrNode() {
  if (!m_dc) return;
  GCommAttrRenderNode const& node = getCommAttrNode();
  updateRasterOperation(node);
  updateBackgroundColor(node);
  updateTextColor(node);
  updateBackgroundMode(node);
}

void GContextStdGdi::updateCommAttrNode(GCommAttrRenderNode const& node) {
  GCommAttrRenderNode const& current = getCommAttrNode();
  if (m_dc) {
    if (node.getRasterOperation() != current.getRasterOperation()) updateRasterOperation(node);
    if (node.getBackgroundColor() != current.getBackgroundColor()) updateBackgroundColor(node);
    if (node.getTextColor() != current.getTextColor()) updateTextColor(node);
    if (node.getBackgroundMode() != current.getBackgroundMode()) updateBackgroundMode(node);
  }
  // Assigned last, since the comparisons above need the old values, and also without a device, so
  // that a later full update finds it.
  commAttrNode()->assign(node);
}

void GContextStdGdi::updateRasterOperation(GCommAttrRenderNode const& node) {
  switch (node.getRasterOperation()) {
  case GRasterOperation_Copy: return m_dc->SetROP2(R2_COPYPEN);
  case GRasterOperation_Mask: return m_dc->SetROP2(R2_MASKPEN);
  // On white this shows the pen's own colour, and drawing the same line twice brings back what was
  // there.
  case GRasterOperation_Xor: return m_dc->SetROP2(R2_NOTXORPEN);
  default: dbgWarn(8, "GraphUtil/GContextStdGdi", "Unsupported raster operation.");
  }
}
void GContextStdGdi::updateBackgroundColor(GCommAttrRenderNode const& node) {
  m_dc->SetBkColor(node.getBackgroundColor());
}
void GContextStdGdi::updateTextColor(GCommAttrRenderNode const& node) { m_dc->SetTextColor(node.getTextColor()); }
void GContextStdGdi::updateBackgroundMode(GCommAttrRenderNode const& node) {
  if (node.getBackgroundMode() == BackgroundMode_Opaque) m_dc->SetBkMode(OPAQUE);
  if (node.getBackgroundMode() == BackgroundMode_Transparent) m_dc->SetBkMode(TRANSPARENT);
}

// Pens

bool GContextStdGdi::selectPen() {
  if (!m_dc || !getGView()) return false;
  std::uint16_t const pattern = linePatternNode()->getPixelLinePattern();
  // Pens with a pattern are one pixel wide whatever the line width, so widths 3 and 5 share one
  // pen per colour and pattern. Solid widths lose their fraction: 2.9 gives 2.
  PenKey const key{colorNode()->getColor(), pattern == 0 ? gfx::truncToInt(m_pageLineWidth.getLineWidth()) : 1,
                   pattern};
  // The application may have selected one of its own in the meantime.
  if (m_selectedPen && m_selectedPen->first == key && m_dc->GetCurrentPen() == &m_selectedPen->second) return true;
  auto const [pen, isNew] = m_pens.try_emplace(key);
  if (isNew) pen->second = makePen(key);
  CPen* const before = m_dc->SelectObject(&pen->second);
  // Only the first selection since deselectPen remembers the device's pen; a later one would find
  // a pen from the map here.
  if (!m_selectedPen) m_previousPen = before;
  // A std::map doesn't move its elements, so this pointer stays valid while more pens are added,
  // until the map is cleared.
  m_selectedPen = &*pen;
  return true;
}

void GContextStdGdi::deselectPen() {
  if (m_selectedPen) m_dc->SelectObject(m_previousPen);
  m_selectedPen = nullptr;
  m_previousPen = nullptr;
}

CPen GContextStdGdi::makePen(PenKey const& key) {
  if (key.pattern == 0) return CPen(key.width, key.color);
  // The one pattern with too many runs for a pen is drawn by its twin: the same dots, a pixel earlier.
  BoundedArr<int, 18> lengths = gfx::getPatternRuns(key.pattern == 0x5555 ? 0xAAAA : key.pattern);
  // The loop below reads dashes and gaps in pairs, so a dash at the end gets a gap of 0.
  if (lengths.size() % 2 != 0) lengths.append(0);
  // dashes of a pen are a pixel longer than they say, and gaps a pixel shorter
  for (int i = 0; i < lengths.size(); i += 2) {
    // A dash of 6 and a gap of 2 become 5 and 3. A pair with a zero is left alone: a dash of 0
    // would become -1, and a gap of 0 would open one that the pattern doesn't have.
    if (lengths[i] == 0 || lengths[i + 1] == 0) continue;
    --lengths[i];
    ++lengths[i + 1];
  }
  return CPen(key.color, {lengths.data(), std::size_t(lengths.size())});
}

// Geometry

GOutput* GContextStdGdi::output() {
  // Made even when clipping is on, because the clipper passes on to it what it lets through. The
  // choice is made anew in each call, as the clipping attribute can change between commands.
  if (!m_output) m_output = new GOutputGdi(this);
  if (!clippingNode()->getModelClipping()) return m_output.get();
  if (!m_clippedOutput) m_clippedOutput = new GClippedOutput(this, m_output.get());
  return m_clippedOutput.get();
}
GOutput* GContextStdGdi::solidOutput() {
  if (!clippingNode()->getModelClipping()) return _solidOutput();
  if (!m_clippedSolidOutput) m_clippedSolidOutput = new GClippedOutput(this, _solidOutput());
  return m_clippedSolidOutput.get();
}
GOutput* GContextStdGdi::_solidOutput() {
  if (!m_solidOutput) m_solidOutput = new GSolidOutputGdi(this);
  return m_solidOutput.get();
}

GRenderResults GContextStdGdi::drawGeomNode(GGeomRenderNode const& node) {
  GView const* const view = getGView();
  if (!m_dc || !view) return GRR_GoOn;
  // An arc that can't be drawn as one falls through and is drawn from points like other geometry.
  if (node.getType() == RNT_Arc && drawArc(static_cast<GArcRenderNode const&>(node).getArc())) return GRR_GoOn;
  GLod lod;
  lod.setDrawType(node.isMesh() ? LodDraw_Region : LodDraw_Lines)
      .setLod(findLevelOfDetail(*view))
      .setUseLod(!DebugModes::DontUseLODInGDI.isOn());
  // The level has to be in place before the node is asked for its geometry in the next line.
  getGeomContext()->setLod(lod);
  node._getDrawData_(this);
  return GRR_GoOn;
}

int GContextStdGdi::findLevelOfDetail(GView const& view) {
  // Takes over the old level, so that the comparison depends on scale and dpi alone. With scale 2,
  // 96 dpi and level 3 kept, the same scale and dpi return 3 at once, while scale 4 asks the
  // LODManager again.
  Detail const wanted{view.getLocalToPixelScale(), getDpi(), m_detail.level};
  if (wanted != m_detail) m_detail = {wanted.scale, wanted.dpi, LODManager::findLod(view, wanted.dpi)};
  return m_detail.level;
}
