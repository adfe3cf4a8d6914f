/*
 * Draws plain texts, systems and rich texts. drawGText decides whether a text belongs to the
 * current pass and whether it may be hidden by the model; if so, it puts the drawing in a bracket
 * that asks about visibility. drawGTextImpl then sets font, colour and background and sends the
 * text. Rich texts go a shorter way of their own, but share the text colour and the stencil
 * marking. The attribute nodes belong to the drawer, so their changes outlast a text unless they
 * are put back.
 */
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GSystem.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Text/FontTableInterface.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"

using gfx::NodeDrawer;

namespace {

// Texts are marked in the stencil buffer where lines are to stay in front of what is drawn later.
class PreservedInStencil {
public:
  // The flags are saved before the marking is applied, as members are initialised in the order of
  // their declaration: m_state, from which they are read, must stay ahead of m_flags.
  explicit PreservedInStencil(Drawer& drawer) : m_state(*drawer.zBufferAttrNode()), m_flags(m_state.getFlags()) {
    if (drawer.getPreserveLines()) gfx::preservedLines.applyTo(&m_state);
  }
  ~PreservedInStencil() { m_state.setFlags(m_flags); }
  PreservedInStencil(PreservedInStencil const&) = delete;
private:
  GZBufferAttrRenderNode& m_state;
  std::uint32_t m_flags;
};

// Which pass of a z-buffer context asks whether the text is hidden
SiftLayer findVisibilityLayer(SiftLayer passes) {
  // The first match counts: passes with both SL_Detail1 and SL_DefaultAnnotation give the layers
  // for detail.
  if (passes & SL_Detail1) return SL_Detail | SL_OpaquePasses;
  if (passes & SL_DefaultAnnotation) return SL_Detail2 | SL_OpaquePasses;
  if (passes & SL_VariantAnnotation) return SL_Detail2 | SL_OpaqueVariant | SL_Underlay;
  return passes & SL_UnderlayAnnotation ? SL_Detail2 | SL_Underlay : SL_Detail2;
}

}

void GTraversalBase::drawGSystem(GSystem const& system) {
  // A system is entered twice, here as a system and then as a text, so both types must be let
  // through.
  if (enter(GNodeType::GSystem)) drawGText(system);
}

void GTraversalBase::drawGText(GText const& text) {
  if (!enter(GNodeType::GText)) return;
  NodeDrawer drawer(*this, &text);
  bool const isAnnotation = drawer.draw_ModelAnnotation();
  // The setter stands first in the condition because it has to run for VHLR too, where its answer
  // isn't used.
  bool const isInsideAnother = drawer.setDrawModelElementInAnnotationPass(isAnnotation) && !drawer.getIsVHLR();
  if (drawer.skipGNodeByPick()) return;
  // Prehighlighted texts and those in drafting views are drawn at once, without regard to passes
  // or visibility.
  if (drawer.getHiliteCode() == HiliteCode_Prehilite || drawer.getObjectType() == ObjType_Drafting)
    return drawGTextImpl(text);

  bool const isVhlr = drawer.getAPIType() == API_Vhlr;
  // Text in a model belongs to the annotation pass or to a detail GRep. On contexts other than
  // VHLR, the latter is drawn without a visibility test.
  if (!isAnnotation && !drawer.getIsInDetailGRep()) return;
  if (drawer.getIsInDetailGRep() && !isVhlr) return drawGTextImpl(text);
  // The question makes sense only where something can cover the text: not in a wireframe, not
  // while following the mouse, and not within another element that is already in the annotation
  // pass.
  bool const mayBeHidden =
      !isInsideAnother && !drawer.getRbDraw() && drawer.getDisplayStyle() != DisplayStyle::Wireframe &&
      drawer.getDrawingAlgorithm() != DA_OcclusionCulling &&
      (isVhlr || (drawer.getAPIType() == API_ZBuffer && !drawer.getUseDrawOrder() && !drawer.getIsVHLR()));
  if (!mayBeHidden) return drawGTextImpl(text);

  double origin[3], x[3], y[3], middle[3];
  text.computeLayout(getGView(), origin, x, y);
  // One point, the middle, stands for the whole text when visibility is decided.
  offsetByHalfDifference(origin, x, y, middle);
  gfx::Bracket<GTextVisiEndRenderNode> const bracket(
      drawer, GTextVisiRenderNode(&text, middle, findVisibilityLayer(drawer.getSiftLayer())));
  drawGTextImpl(text);
}

void GTraversalBase::drawGTextImpl(GText const& text) {
  if (text.getHeight() < gfx::zeroTol)
    return dbgWarn(8, "GraphUtil/GTraversalBaseText", "Cannot draw GText of zero height");
  Drawer& drawer = getDrawer();
  StyleSettings const* const settings = drawer.getStyleSettings();
  FontTableInterface const* const fonts = settings ? settings->getFontTable() : nullptr;
  // Without settings or a font table the font stays null and is handed on as such.
  Font const* const font = fonts ? fonts->getFont(text.getFontId().asInteger()) : nullptr;
  COLORREF fontColor;
  text.getFontInfo(settings, nullptr, &fontColor);
  // This must come before adjustPen(), as findTextColor() below reads the colour from the pen.
  if (gfx::isColor(fontColor)) drawer.setOverrideColor(fontColor);
  drawer.adjustPen();

  COLORREF color = findTextColor();
  if (drawer.getHiliteCode() == HiliteCode_Prehilite) {
    // Only texts with the lowest flag bit set are drawn prehighlighted, in the colour already on
    // the colour node. The return comes before any attribute is changed.
    bool const isHighlighted = text.getFlags() & 1;
    if (!isHighlighted) return;
    color = drawer.colorNode()->getColor();
  }
  GCommAttrRenderNode& attributes = *drawer.commAttrNode();
  GBackgroundMode const modeBefore = attributes.getBackgroundMode();
  // The background is opaque only if getBackGround() is 0 and more than lines is shown. While
  // following the mouse, the mode stays as it was.
  if (!drawer.getRbDraw())
    attributes.setBackgroundMode(drawer.getShowLinesOnly() || text.getBackGround() != 0 ? BackgroundMode_Transparent
                                                                                        : BackgroundMode_Opaque);
  attributes.setTextColor(color);
  drawer.drawCommAttrNode();
  {
    // The block ends the stencil marking as soon as the text is sent, before the attributes are
    // put back.
    PreservedInStencil const preserved(drawer);
    RefPtr<GTextHolder> const holder = new GTextHolderConst(&text);
    if (text.getGNodeType() == GNodeType::GSystem) drawer.drawTextNode(GSystemRenderNode(holder.get(), font));
    else drawer.drawTextNode(GTextRenderNode(holder.get(), font));
  }
  // Only the background mode is restored, and sent again only if it was changed. The text colour
  // stays until the next text sets its own.
  if (attributes.getBackgroundMode() == modeBefore) return;
  attributes.setBackgroundMode(modeBefore);
  drawer.drawCommAttrNode();
}

void GTraversalBase::drawGRichText(GRichText const& text) {
  if (!enter(GNodeType::GRichText)) return;
  NodeDrawer drawer(*this, &text);
  drawer.adjustPen();
  COLORREF const color = findTextColor();
  drawer.commAttrNode()->setTextColor(color);
  drawer.drawCommAttrNode();
  // The colour is given to both attribute nodes; the transparency on the colour node is kept.
  drawer.colorNode()->setColor(color, drawer.colorNode()->getTransparency());
  PreservedInStencil const preserved(drawer);
  drawer.drawRichTextNode(GRichTextRenderNode(&text, drawer.getHiliteCode()));
}

COLORREF GTraversalBase::findTextColor() const {
  Drawer const& drawer = getDrawer();
  // Inverting the bits gives a contrast to a plain background: white 0xFFFFFF gives black, black
  // gives white.
  COLORREF const background = drawer.getBkColor(), readable = background ^ 0xFFFFFF;
  COLORREF const pen = drawer.getCrPen_PenColor();
  // A pen in the background colour would make the text invisible.
  if (pen == background) return readable;
  if (!drawer.getBlackTextAndLines()) return pen;
  // Black text is really the inverse of the background, dimmed as far as the element is.
  return GContextUtil::makeDimColor(drawer.getElementDimLevel(), drawer.getDimBrightnessPercent(), readable,
                                    background);
}
