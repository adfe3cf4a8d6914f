/*
 * Holds what drawing contexts have in common: the current viewport and pass, neutral answers to
 * commands, the saved mapping of a device context, and the mathematics of a parallel view. A
 * viewport node's begin installs its record, from which getGView, and through it GClippedOutput,
 * gets the view; its end drops the outputs but keeps the record. Matrices from createProjectMatrix
 * can be read back by getFrustumFromProjectMatrix or turned into bounding planes by
 * calculateViewPlanes.
 */
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextAuxInfoProvider.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextViewportPassInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "platform/diagnostics/Journal.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/geometry/Vec.h"

GContext::GContext() : m_geomContext(new GGeomContext(this)), m_dpi(getDefaultDpi()) {}
GContext::GContext(GContext* owner) : m_ownerContext(owner), m_dpi(getDefaultDpi()) {}
// Members end in reverse order of declaration, which lets each clipped output go before its
// target, as in clearOutputs.
GContext::~GContext() = default;

GGeomContext* GContext::getGeomContext() {
  if (!m_geomContext) m_geomContext = new GGeomContext(this);
  return m_geomContext.get();
}

// Replaces the GGeomContext, so don't keep a pointer from getGeomContext across this call. A
// wrapper loses its owner too and needs setOwnerContext again.
void GContext::init() {
  m_contextType = ContextType_None;
  m_canvasAlgoType = CanvasAlgo_None;
  m_dpi = getDefaultDpi();
  m_flags = 0;
  m_ownerContext = nullptr;
  m_topContext = this;
  m_viewRect = {};
  m_geomContext = new GGeomContext(this);
}

// Asked of the screen once and then kept, so a later change of resolution isn't seen. Threads that
// meet at the first call may both ask.
int GContext::getDefaultDpi() {
  static std::atomic<int> defaultDpi = 0;
  if (defaultDpi <= 0) {  // a screen without resolution is asked again
    defaultDpi = CClientDC(nullptr).dpi;
    JournalData::fyiComment("GContext::getDefaultDpi(): s_defaultDpi = %d", defaultDpi.load());
  }
  return defaultDpi;
}

static GContextAuxInfoProvider* auxInfoProvider = nullptr;
// The provider that is replaced isn't told, and keeps the device context it had.
void GContext::setAuxInfoProvider(GContextAuxInfoProvider* provider, CDC* dc) {
  auxInfoProvider = provider;
  if (provider) provider->setDC(dc);
}
GContextAuxInfoProvider* GContext::getAuxInfoProvider() { return auxInfoProvider; }

// Viewport and passes

void GContext::setViewportInfo(GContextViewportInfo const& info) {
  if (m_viewportInfo) *m_viewportInfo = info;
  else m_viewportInfo = new GContextViewportInfo(info);
}
GContextViewportInfo const& GContext::getViewportInfo() const {
  if (m_viewportInfo) return *m_viewportInfo;
  static GContextViewportInfo const none;
  return none;
}
GView* GContext::getGView() const { return getViewportInfo().getGView(); }

GRenderResults GContext::drawViewportNodeBegin(GViewportRenderNode const& node) {
  m_viewportInfo = node.getDrawInfo();
  return GRR_GoOn;
}
// A GClippedOutput keeps the clipper of the view it was made for, so outputs must not live on into
// the next viewport.
GRenderResults GContext::drawViewportNodeEnd(GViewportRenderNode const&) {
  clearOutputs();
  return GRR_GoOn;
}
void GContext::clearOutputs() {
  m_clippedSolidOutput = nullptr;
  m_solidOutput = nullptr;
  m_clippedOutput = nullptr;
  m_output = nullptr;
}
GRenderResults GContext::drawViewportPassNodeBegin(GViewportPassRenderNode const& node) {
  m_viewportPassInfo = node.getDrawInfo();
  return GRR_GoOn;
}

// Commands that most contexts don't care for

GRenderResults GContext::drawZBufferAttrNode(GZBufferAttrRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawStyleNode(GStyleRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawCanvasNodeBegin(GCanvasRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawCanvasNodeEnd(GCanvasRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawViewportPassNodeEnd(GViewportPassRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawElementNodeBegin(GElementRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawElementNodeEnd(GElementRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawGroupNodeBegin(GGroupRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawGroupNodeEnd(GGroupRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawCustomGeomNode(GCustomGeomRenderNode const&) { return GRR_GoOn; }
GRenderResults GContext::drawCustomAttrNode(GCustomAttrRenderNode const&) { return GRR_GoOn; }

GZBufferAttrRenderNode const& GContext::getZBufferAttrNode() const {
  static GZBufferAttrRenderNode const none;
  return none;
}
float GContext::getMaterialTransparency(GMaterialRenderNode const& node) {
  return node.getMaterial() ? node.getMaterial()->getTransparency() : 0;
}
Owner<GContextState> GContext::storeState() { return nullptr; }

void GContext::popCrNode() {
  if (!m_crNodes.empty()) m_crNodes.removeLast();
}

// The device context

void GContext::pushDC() {
  if (CDC* const dc = getDC()) pushDC(dc, &m_dcState);
}
void GContext::popDC() {
  if (CDC* const dc = getDC()) popDC(dc, m_dcState);
}
void GContext::pushDC(CDC* dc, GContextDCState* state) { *state = {dc->GetViewportOrg(), dc->GetWorldTransform()}; }
// Puts back just these two; selected objects, clipping and the window origin stay as the drawing
// left them.
void GContext::popDC(CDC* dc, GContextDCState const& state) {
  dc->SetViewportOrg(state.viewportOrigin);
  dc->SetWorldTransform(state.worldTransform);
}

// Projections

void GContext::createProjectMatrix(double const* lo, double const* hi, double nearDist, double farDist,
                                   Trf4* result) const {
  // Replaces tiny lengths of either sign by +1e-9; longer negative ones keep their sign and mirror
  // the axis.
  auto const divisor = [](double length) { return std::abs(length) < 1e-9 ? 1e-9 : length; };
  double const w = divisor(hi[0] - lo[0]), h = divisor(hi[1] - lo[1]), d = divisor(farDist - nearDist);
  // Maps the box to -1 to 1 on each axis, looking along negative z. Corners (0, 0) and (4, 2) with
  // distances 1 and 3 give x the scale 0.5 and shift -1, so x = 4 lands at 1. Depth gets scale -1
  // and shift -2, so z = -1 lands at -1 and z = -3 at 1.
  double const m[16] = {2 / w, 0, 0,      -(lo[0] + hi[0]) / w,      0, 2 / h, 0, -(lo[1] + hi[1]) / h,
                        0,     0, -2 / d, -(nearDist + farDist) / d, 0, 0,     0, 1};
  result->setMatrix(m);
}

void GContext::getFrustumFromProjectMatrix(Trf4 const* matrix, double* lo, double* hi, double* nearDist,
                                           double* farDist) const {
  // Solves scale * x + shift = -1 for the low corner and = 1 for the high one: scale 0.5 and shift
  // -1 give 0 and 4. No scale may be 0, and a perspective matrix can't be read this way.
  auto const& m = matrix->m;
  if (lo) {
    lo[0] = -(m[0][3] + 1) / m[0][0];
    lo[1] = -(m[1][3] + 1) / m[1][1];
  }
  if (hi) {
    hi[0] = (1 - m[0][3]) / m[0][0];
    hi[1] = (1 - m[1][3]) / m[1][1];
  }
  if (nearDist) *nearDist = (m[2][3] + 1) / m[2][2];
  if (farDist) *farDist = (m[2][3] - 1) / m[2][2];
}

void GContext::calculateViewPlanes(Trf4 const& model, Trf4 const& projection, Arr<double[3]>& planes) const {
  // In order: near, far, right, left, top, bottom. A point is within a side when the fourth row
  // plus sign times the side's row gives 0 or more.
  struct {
    int row, sign, axis;
  } constexpr sides[] = {{2, 1, 2}, {2, -1, 2}, {0, -1, 0}, {0, 1, 0}, {1, -1, 1}, {1, 1, 1}};
  Trf4 const all = Trf4::concatTrf(projection, model);
  planes.resize(12);
  for (int i = 0; i < 6; ++i) {
    double normal[3];
    for (int k = 0; k < 3; ++k) normal[k] = all.m[3][k] + sides[i].sign * all.m[sides[i].row][k];
    double const d = all.m[3][3] + sides[i].sign * all.m[sides[i].row][3];
    double* const point = planes[2 * i];
    // normal and d are passed on unscaled, so they still belong together; the stored normal is the
    // one with unit length.
    if (vecUnit(normal, planes[2 * i + 1]) == ErrNone) GContextUtil::getPointOnPlane(normal, d, point);
    else {
      // A normal without length has no direction: an axis plane through the origin keeps both
      // entries defined.
      std::fill_n(point, 3, 0.0);
      std::copy_n(vecGetBasis(sides[i].axis), 3, planes[2 * i + 1]);
    }
  }
}
