// Which pen a node is drawn with. Its style says it, or one that takes the style's place; highlighting, controls,
// dimming and black-and-white output then change the colour. A pen is made once for a style and kept for the whole
// draw, so most nodes only look it up.
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Drawer/OrlixIni.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/ColorUtil.h"
#include "GraphUtil/StyleTables/DotLength.h"
#include "GraphUtil/StyleTables/LinePattern.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Styles/GStyle.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include <atomic>

namespace {

// Turns the current node's style into a pen and puts its values into the render nodes. adjustPen()
// settles which style counts; selectPenWrapper() picks a colour case and finds an equal pen in the
// set or completes a new one; selectCrPen() makes it current. A style that lacks a colour or width
// takes it from the pen current before, so outer nodes come before inner ones. Pens are handed on
// as pointers into the sets, so entries must stay in place while in use. The switches at the end
// belong to the process, not to one drawer.
constexpr char const* source = "GraphUtil/Drawer";
constexpr COLORREF black = 0x000000, white = 0xFFFFFF;

// The rule that gives a pen its colour
enum ColorCase : int {
  ColorCase_Invalid = -1,
  ColorCase_BlackAndWhite = 1,
  ColorCase_Control = 3,
  ColorCase_Style = 4,
  ColorCase_Prehilite = 5,
  ColorCase_Hilite = 6,
  ColorCase_Alarm = 7
};

bool isPerspective(Drawer const& drawer) { return drawer.getGView()->isPerspective(); }
CategoryTableInterface const* getCategoryTable(Drawer const& drawer) {
  return drawer.getStyleSettings() ? drawer.getStyleSettings()->getCategoryTable() : nullptr;
}

}

// --- The style

void Drawer::adjustPen() {
  GStyleInfo const* info = findGStyleInfo(getGStyleId(getCrNode()));
  ElementId overrideId;
  GStyle const* style = nullptr;
  getOverrideGStyleIdXorGStyle(info, &overrideId, &style);
  if (style && overrideId.isValid()) dbgWarn(8, {source, 1930}, "Override gstyleId OR gstyle, not both.");
  // An overriding id replaces the info too, so that category and native style follow it. An
  // overriding style object leaves the node's own info in place.
  if (!style && overrideId.isValid()) info = findGStyleInfo(overrideId);
  // The style may be null here; colour, width and pattern then fall back on the pen around or on
  // defaults.
  selectPenWrapper(style ? style : info->getGStyle(), info);
}

void Drawer::getOverrideGStyleIdXorGStyle(GStyleInfo const* info, ElementId* id, GStyle const** style) const {
  *id = ElementId();
  *style = getOverrideGStyle();
  // From here on the first rule that yields a style wins: retouching, hidden lines if all are
  // shown, the override category, the hidden style, and last the silhouette style.
  if (*style) return;

  bool isSilhouette = getNodeIsLocalSilhouette();
  if (RetouchTable const* const table = getRetouchTable()) {
    ElementId retouched = getLineworkGStyleIdOverride();
    // A linework override stands in for the table's entry, which is then not looked up.
    if (!retouched.isValid())
      retouched =
          getGStyleIdAndRetouchTableRec(nullptr, isSilhouette ? RetouchTableKey::Silhouette : RetouchTableKey::Whole);
    // A retouch back to the category's style settles nothing yet, so the rules below go on to find
    // that style.
    if (!table->isByCategory(retouched)) {
      *id = retouched;
      return;
    }
    if (retouched.isValid()) isSilhouette = false;  // retouched to look like no silhouette
  }

  // While all hidden lines are shown, the hidden style beats the override category. Otherwise it
  // is only tried further down, when the category gave no style.
  if (getShowAllHiddenLines() && getHiddenGStyleId().isValid()) {
    *id = getHiddenGStyleId();
    return;
  }
  CategoryTableInterface const* const categories = getCategoryTable(*this);
  if (getOvrCategoryId().isValid() && categories) {
    *id = categories->getGStyleIdOfCategory(getOvrCategoryId(), info->getGStyleType());
    // A category may have no style of the wanted type, such as cut; its projection style then
    // stands in. If projection was asked for in the first place, a second look would find nothing
    // new.
    if (!id->isValid() && info->getGStyleType() != GStyleType_Projection)
      *id = categories->getGStyleIdOfCategory(getOvrCategoryId(), GStyleType_Projection);
  }
  if (!id->isValid()) *id = getHiddenGStyleId();
  if (!id->isValid() && isSilhouette) *id = getSilhouetteGStyleId();
}

ElementId Drawer::getGStyleIdAndRetouchTableRec(RetouchTableRec const** record, int part) const {
  RetouchTable const* const table = getRetouchTable();
  if (!getCurrentGRepIsRetouched() || !table) return ElementId();
  // A retouch of the whole element beats one of the picked part. An invalid id means that nothing
  // is retouched; record is passed on for the table to fill.
  ElementId const ofElement = table->getGStyleId(RetouchTableKey(getCurrentPick().getElemId()), record);
  return ofElement.isValid() ? ofElement
                             : table->getGStyleId({getCurrentPick(), RetouchTableKey::PickPart(part)}, record);
}

GStyle const* Drawer::getGStyleFromGStyleId(ElementId id) const {
  // Static because its address is handed out and must stay valid after the return.
  static GStyle const plain;
  if (GStyle const* const style = findGStyleInfo(id)->getGStyle()) return style;
  // An invalid id is an ordinary case and gets the default style silently; only an id that should
  // have led to a style is warned about.
  if (id.isValid()) {
    dbgWarn(8, {source, 985}, "Missing gstyle (id = %d) in Drawer::getGStyle while drawing element %d.", id.asInteger(),
            getCurrentElementId().asInteger());
  }
  CategoryTableInterface const* const categories = getCategoryTable(*this);
  return categories ? categories->getDefaultGStyle() : &plain;
}

// --- The colour

int Drawer::findColorCaseIndex(COLORREF* hiliteColor) const {
  // Tested before black-and-white output, so controls keep their own rule there. A control under
  // prehighlighting leaves this case, unless the rb draw is on.
  if (getInControl() && (getHiliteCode() != HiliteCode_Prehilite || getRbDraw())) return ColorCase_Control;
  if (getBlackTextAndLines()) return ColorCase_BlackAndWhite;
  switch (getHiliteCode()) {
  case HiliteCode_None: return ColorCase_Style;
  case HiliteCode_Prehilite: return ColorCase_Prehilite;
  // Only here is hiliteColor written, so the caller can tell by it whether a highlight colour
  // applies.
  case HiliteCode_Hilite:
    *hiliteColor = getAlarmHilited() ? crsGetAlarmHiliteColor() : crsGetHiliteColor();
    return getAlarmHilited() ? ColorCase_Alarm : ColorCase_Hilite;
  default: dbgWarn(8, {source, 1735}, "Invalid color index."); return ColorCase_Invalid;
  }
}

COLORREF Drawer::rbShift(COLORREF color, COLORREF) const {
  if (!getRbDraw() || getChangingHilite()) return color;
  COLORREF result = 0;
  // Moves each channel a third of the way to 255: 0 becomes 85, 128 becomes 170 and 255 stays, so
  // black turns into 0x555555.
  for (int bit : {0, 8, 16}) result |= (2 * (color >> bit & 0xFF) + 255) / 3 << bit;
  return result;
}

COLORREF Drawer::getColor(GStyle const* style, bool* inherited) const {
  *inherited = false;
  if (style) {
    // An override colour beats the style and the overrider. It is also how the highlight colour
    // gets here, since selectPenWrapper() stores that as the override colour.
    if (gfx::isColor(getOverrideColor())) return getOverrideColor();
    COLORREF color = style->getPenColor();
    if (useGStyleOverrider()) getGStyleOverrider().getPenColor(getCrNode(), getDefaultNativeGStyleInfo(), &color);
    if (gfx::isColor(color)) return color;
  }
  *inherited = getOcclusionCullingMode() || getCrPen();
  // Reached without a style or when the style has no colour of its own; the current pen's colour
  // is then used.
  return getCrPen_PenColor();
}

COLORREF Drawer::findPenColor(GStyle const* style, int caseIndex, COLORREF* realColor) {
  // what white and black in styles stand for
  COLORREF const paper = GContextUtil::isColorDark(getBkColor()) ? black : white, ink = paper ^ 0xFFFFFF;
  bool inherited = false;
  auto const visibleColor = [&] {
    COLORREF const color = getColor(style, &inherited);
    // An inherited colour has been through this swap already. On a dark background a black style
    // gives a white pen; swapping that white again for a node inside would make it black, and so
    // invisible.
    return inherited ? color : color == white ? paper : color == black ? ink : color;
  };
  switch (caseIndex) {
  case ColorCase_BlackAndWhite: {
    // The colour before the change is kept as the real one, which getFillingPenColor() prefers for
    // fillings. It is set in this case only.
    COLORREF const color = *realColor = getColor(style, &inherited);
    // Whatever isn't white becomes ink: a grey 0x808080 comes out as black on a light background.
    return rbShift(inherited ? color : color == white ? paper : ink, 0);
  }
  case ColorCase_Control:
    // The order matters: the colour from the ini comes first, then the style's own if controls
    // aren't to be blue, and only then the special control colours.
    if (useColorsFromOrlixIni()) return getGridControlsColorFromOrlixIni();
    if (!getControlsInBlue()) return visibleColor();
    if (getBlackTextAndLines()) return crsGetControlColor(true);
    return getHiliteCode() == HiliteCode_Prehilite ? crsGetControlHiliteColor() : crsGetControlColor(false);
  case ColorCase_Style:
  case ColorCase_Prehilite:
    // DA_StyledPrehilite keeps the style's colour under prehighlighting and so goes on to the line
    // below.
    if (getHiliteCode() == HiliteCode_Prehilite && getDrawingAlgorithm() != DA_StyledPrehilite)
      return crsGetPreHiliteColor();
    return rbShift(visibleColor(), 0);
  case ColorCase_Hilite:
    // A colour from the ini is used as it is, without the shift.
    return useColorsFromOrlixIni() ? getLinesHiliteColorFromOrlixIni() : rbShift(crsGetHiliteColor(), 0);
  case ColorCase_Alarm: return rbShift(crsGetAlarmHiliteColor(), 0);
  default: return black;
  }
}

COLORREF Drawer::getFillingPenColor(GFilling const& filling, FgOrBkg side, bool* overridden, bool* hasOwnColor) const {
  // Highlighting comes before all else. After it the order is the overrider, the filling's own
  // colour, and at last the current pen.
  if (getHiliteCode() == HiliteCode_Hilite) {
    *overridden = *hasOwnColor = true;
    return crsGetHiliteColor();
  }
  // A filling without a face counts as projection.
  GStyleType const type = filling.getGFace() && filling.getGFace()->isCut() ? GStyleType_Cut : GStyleType_Projection;
  COLORREF color = gfx::noColor;
  *overridden = getGStyleOverrider().getFillPenColor(type, side, &color) && gfx::isColor(color);
  *hasOwnColor = !*overridden && gfx::isColor(filling.getFillColor());
  if (*overridden) return color;
  if (*hasOwnColor) return filling.getFillColor();
  // The real pen colour is set only in black-and-white output. There it gives the filling the
  // colour from before the change to ink.
  return gfx::isColor(getCrPen_RealPenColor()) ? getCrPen_RealPenColor() : getCrPen_PenColor();
}

// --- Size, width and line pattern of a new pen

namespace {

bool isScreenSized(Drawer const& drawer, GStyle const* style) {
  // On paper and in API_Vhlr widths belong to the model or page, so no pen is sized by the screen
  // there.
  if (!style || drawer.getPrintMode() != PrintMode_Screen || drawer.getAPIType() == API_Vhlr) return false;
  DLLAccess_HaldorFoundation* const application =
      isPerspective(drawer) ? DLLAccess_HaldorFoundation::getInstance() : nullptr;
  // In perspective views the application can make pens screen-sized regardless of their style.
  // Without it, or in other views, the style's default decides.
  return (application && !application->usesStylePenSizing(drawer.getDBView())) || style->isDefaultScreenSized();
}

bool isThick(Drawer const& drawer) {
  switch (drawer.getHiliteCode()) {
  case HiliteCode_Hilite:
    // The ini thickens highlighted lines even with overlays in use, where the thicken selection
    // setting alone does not.
    return (drawer.getThickenSelection() && !drawer.getUseOverlays()) || getUseThickHilitingFromOrlixIni();
  case HiliteCode_Prehilite: return !Drawer::getThinPrehighlighting();
  default: return false;
  }
}

// Whatever style takes the place of its own
bool isDisplacementPath(Drawer const& drawer) {
  return drawer.getCategoryIdFromGStyleId(drawer.getGStyleId(drawer.getCrNode())) == OST_DisplacementPath;
}

// Perspective views draw solid lines, but for these
bool mayBeDashed(Drawer const& drawer, CanvasPen const& pen, ElementId pattern) {
  constexpr ElementId alwaysDashed(-3000020);  // a built-in pattern
  GContextCanvasInfo const* const canvas = drawer.getViewportInfo().getCanvasInfo();
  return !isPerspective(drawer) || pattern == alwaysDashed || (canvas && canvas->getTemporary()) ||
         pen.getDisplacementPath();
}

void setLinePattern(Drawer const& drawer, CanvasPen* pen) {
  // With neither an override nor a style the id stays invalid, and the pen keeps no pattern, as
  // for a solid line.
  ElementId const id = pen->getOverLinePatternId() ? pen->getLinePatternIdOverride()
                       : pen->getGStyle()          ? pen->getGStyle()->getLinePatternId()
                                                   : ElementId();
  if (!id.isValid() || id == gfx::solidLinePatternId) return;
  LinePatternTableInterface const* const table =
      drawer.getStyleSettings() ? drawer.getStyleSettings()->getLinePatternTable() : nullptr;
  LinePattern const* const pattern = table ? table->getLinePattern(id) : nullptr;
  if (!pattern) return;
  pen->setPixelPattern(pattern->getPixelPattern());
  // A pixel pattern is enough by itself, and fewer than two segments can't make a dash and a gap.
  if (pen->getPixelPattern() != 0 || pattern->getSegmentsByRef().size() < 2) return;
  // Tested after the pixel pattern has been set, so these switches hold back only the dashes made
  // of segments.
  if (drawer.getDontUseLinePatterns() || DebugModes::GfxDisableDashedLinesInPerspectiveViews.isOn() ||
      !mayBeDashed(drawer, *pen, id))
    return;

  // Perspective has no single scale, so both factors are 1 there. Otherwise a global to projection
  // scale of 0.01 gives a factor of 100 for the way back.
  double const projToPage = isPerspective(drawer) ? 1 : drawer.getProjToPageScale(),
               projToGlobal = isPerspective(drawer) ? 1 : 1 / drawer.getGlobalToProjScale();
  pattern->convertToStyleArr(getDotLength(drawer.getAUnits()), projToPage, projToGlobal, nullptr,
                             &pen->getLinePatternSegmentLengths());
  // Set last, so that only a pen that got its segments carries the id.
  pen->setLinePatternId(id);
}

// -1: as wide as the pen around
int findPenNumber(CanvasPen const& pen) {
  // Without a style an override of the number doesn't count either, and the width comes from the
  // pen around. findOwnColor() treats the colour in the same way.
  if (!pen.getGStyle()) return -1;
  return pen.getOverPenNumber() ? pen.getPenNumberOverride() : pen.getGStyle()->getPenNumber();
}
COLORREF findOwnColor(CanvasPen const& pen) {
  if (!pen.getGStyle()) return gfx::noColor;
  return pen.getOverPenColor() ? pen.getColorOverride() : pen.getGStyle()->getPenColor();
}

void setWidth(Drawer const& drawer, CanvasPen* pen) {
  if (int const number = findPenNumber(*pen); number != -1) {
    PenWidthTable const* const table =
        drawer.getStyleSettings() ? drawer.getStyleSettings()->getPenWidthTable() : nullptr;
    // Without a table the width is 0.
    double const width = table ? table->getLineWidth(drawer.getObjectType(), number, drawer.getGlobalToProjScale(),
                                                     isPerspective(drawer))
                               : 0;
    // Reads the screen sizing, so that must be set on the pen before this runs.
    pen->setPenWidth(float(pen->getScreenSized() ? width * drawer.getGView()->screenFtToPageScale() : width));
  } else if (drawer.getCrPen()) {  // the pen of the node around this one
    pen->setPenWidth(drawer.getCrPen()->getPenWidth());
    // Width and sizing are taken over together, since the one has no meaning without the other.
    pen->setScreenSized(drawer.getCrPen()->getScreenSized());
  } else {
    // With no pen around, the width is 1 once scaled to the page: a scale of 0.02 gives 50, and 50
    // * 0.02 = 1.
    pen->setPenWidth(float(1 / drawer.getProjToPageScale()));
    pen->setScreenSized(false);
    pen->setThin(true);
  }
}

// Answers the pen of the set that was made from the same things. Without one, finish completes this one, and the set
// keeps it.
template<class Finish> CanvasPen const* findOrAdd(CanvasPenSet& pens, CanvasPen& pen, Finish const& finish) {
  auto const found = pens.find(pen);
  if (found != pens.end()) return &*found;
  // What finish sets must follow from what the search compared. Otherwise the kept pen would be
  // wrong for the next node that finds it.
  finish(pen);
  return &*pens.insert(std::move(pen)).first;
}

}

// --- Choosing the pen

void Drawer::selectPenWrapper(GStyle const* style, GStyleInfo const* info) {
  // Only ever switched on here, so whatever is drawn inside a control counts as part of it until
  // the state is reset elsewhere.
  setInControl(getInControl() || (getCrNode() && getCrNode()->isControl() && !getIgnoreControls()));
  // Must come before the colour is sought: getColor() hands this info to the overrider.
  setDefaultNativeGStyleInfo(info);
  COLORREF hiliteColor = gfx::noColor;
  int const caseIndex = findColorCaseIndex(&hiliteColor);
  // From here on the highlight colour acts as an override, for the search below as well as for
  // getColor().
  if (gfx::isColor(hiliteColor)) setOverrideColor(hiliteColor);

  CanvasPen asked(getCrNode(), style, info, caseIndex, getElementDimLevel(),
                  useGStyleOverrider() ? &getGStyleOverrider() : nullptr);
  // These are set before the search because the finished pen depends on them: the width on the
  // object type, for instance, and the colour on the highlighting.
  asked.setObjectType(getObjectType());
  asked.setHiliteCode(getHiliteCode());
  asked.setInBlue(getControlsInBlue());
  asked.setThick(isThick(*this));
  // Only perspective asks for this when it decides on dashes. Elsewhere it stays false, so that
  // pens don't differ by it needlessly.
  asked.setDisplacementPath(isPerspective(*this) && isDisplacementPath(*this));
  if (gfx::isColor(getOverrideColor())) asked.setColorOverride(getOverrideColor());  // it comes first
  // A pen that inherits colour or width must be told apart by the pen it inherits from. Otherwise
  // the same style under a red and under a blue parent would share the pen made first.
  if (!gfx::isColor(findOwnColor(asked)) || findPenNumber(asked) == -1) asked.setPenAround(getCrPen());
  CanvasPen const* chosen = findOrAdd(getCanvasPenSet(), asked, [&](CanvasPen& pen) {
    COLORREF realColor = gfx::noColor;
    pen.setPenColor(findPenColor(style, caseIndex, &realColor));
    pen.setRealPenColor(realColor);
    // Must come before setWidth(), which scales the width by it.
    pen.setScreenSized(isScreenSized(*this, style));
    setLinePattern(*this, &pen);
    if (getReplaceHalftoneWithThinLinesOnPrint() && getPrintMode() != PrintMode_Screen && getElementDimLevel() >= 1) {
      // Dimmed elements are printed with thinner lines in place of a paler colour: a minimum width
      // of 6 gives 3, while 1 or less is kept. This branch leaves the colour undimmed.
      double const width = getMinLineWidth() > 1 ? getMinLineWidth() / 2 : getMinLineWidth();
      pen.setPenWidth(float(width / getProjToPageScale()));
    } else {
      setWidth(*this, &pen);
      // Dims the colour found above, so it must come after it has been set.
      pen.setPenColor(
          GContextUtil::makeDimColor(getElementDimLevel(), getDimBrightnessPercent(), pen.getPenColor(), getBkColor()));
    }
  });
  if (getOcclusionCullingMode()) {
    // A copy, because the chosen pen belongs to the set and other elements use it. The numbered
    // pens have a set of their own, and their colour skips dimming and shifting, which would
    // falsify the number.
    CanvasPen numbered(*chosen);
    numbered.setColorOverride(getRGBOcclusionCull());  // one for each element: its colour is its number
    chosen = findOrAdd(getOcclusionCanvasPenSet(), numbered,
                       [&](CanvasPen& pen) { pen.setPenColor(getRGBOcclusionCull()); });
  }
  selectCrPen(chosen);
}

void Drawer::selectCrPen(CanvasPen const* pen) {
  if (needGStyles()) updateStyleForPen(pen);
  setCrPen(pen);
  // goes out with the geometry
  colorNode()->setColor(pen->getPenColor(), getHiliteCode() == HiliteCode_Prehilite ? 127 : 0);
  // Width and pattern are sent at once, while the colour is so far only placed in its node.
  drawLineWidthNode(pen->getPenWidth(), pen->getScreenSized(), pen->getThick(), pen->getThin());
  drawLinePatternNode(pen->getLinePatternId(), pen->getLinePatternSegmentLengths(), pen->getPixelPattern(),
                      pen->getScreenSized());
}

// --- What contexts are told that want more than pens

namespace {

// id: of a category or subcategory. What the table doesn't know is told as none.
void setCategoryInfo(Drawer const& drawer, ElementId id, GStyleRenderNode* node) {
  static AString const noName;
  CategoryTableInterface const* const table = getCategoryTable(drawer);
  Category const *category = table ? table->getCategory(id) : nullptr, *subcategory = nullptr;
  ElementId subId;
  // For a subcategory, id moves up to the parent and subId keeps the subcategory: given S under C,
  // the result is id C with subId S.
  if (category && category->isSubcategory()) {
    subcategory = category;
    subId = id;
    id = category->getParentCategoryId();
    category = table->getCategory(id);
  }
  // Also met when a subcategory's parent is unknown; then the subcategory is dropped as well.
  if (!category) {
    id = subId = ElementId();
    subcategory = nullptr;
  }
  // This category has no info of its own to tell and takes that of its parent.
  if (id == OST_IOS) return node->setDrawInfo(drawer.getParentCategoryInfo());

  AString const &name = category ? category->getName() : noName,
                &subName = subcategory ? subcategory->getName() : noName;
  GContextCategoryInfo const* const latest = node->getDrawInfo();  // mostly the same as for the node before
  // Names are compared as well as ids, since a category can be renamed and keep its id.
  bool const isSame = latest && latest->getCategoryId() == id && latest->getSubCategoryId() == subId &&
                      latest->getCategoryName() == name && latest->getSubCategoryName() == subName;
  if (!isSame) node->setDrawInfo(new GContextCategoryInfo(id, subId, name, subName));
}

}

void Drawer::updateStyleForPen(CanvasPen const* pen) {
  GStyleRenderNode& node = *styleNode();
  // Set by selectPenWrapper() before it gets here; an empty info stands in if there was none.
  GStyleInfo const info = getDefaultNativeGStyleInfo() ? *getDefaultNativeGStyleInfo() : GStyleInfo();
  node.setAlwaysVisible(askDrawProvider().isAlwaysVisible(getDBView(), getCrNode()));
  node.setNativeGStyleInfo(info);
  node.setHiddenViewDisplayType(getHiddenViewDisplayType());
  node.setOverPenColor(pen->getOverPenColor());
  node.setOverPenNumber(pen->getOverPenNumber());
  node.setOverLinePatternId(pen->getOverLinePatternId());
  node.setOverMaterialId(pen->getOverMaterialId());
  // Looking up categories costs time and is done only if they are wanted. It must come before the
  // node is sent.
  if (needCategories()) setCategoryInfo(*this, info.getCategoryId(), &node);
  drawStyleNode();
}

// --- Switches of the process

namespace {

// Shared by all drawers of the process and atomic, so that threads can read them while one is set.
std::atomic<bool> thinLines{false}, thinPrehighlighting{false};
std::atomic<bool> oldJournalWasSeen{false};  // it was recorded without thin lines
crs::Map<AString, AString> stringsToDisplay;

}

bool Drawer::getThinLines(PrintMode mode) {
  // Switches thin lines off once, when an older journal is first seen playing. After that
  // setThinLines() has its effect again, since the flag stops a second reset.
  if (!oldJournalWasSeen && JournalData::filePlayingIsOlderThan("2.148")) {
    oldJournalWasSeen = true;
    thinLines = false;
  }
  // In printing modes the switch counts only with the debug mode on; its value isn't changed by
  // that.
  return thinLines && (mode < PrintMode_Print || DebugModes::AllowThinLinesInPrinting.isOn());
}
void Drawer::setThinLines(bool on) { thinLines = on; }
bool Drawer::getThinPrehighlighting() { return thinPrehighlighting; }
void Drawer::setThinPrehighlighting(bool on) { thinPrehighlighting = on; }

bool Drawer::setStringToDisplay(AString const& key, AString const& text) {
  auto const [place, isNew] = stringsToDisplay.insert({key, text});
  // An insert leaves an existing entry alone, so its text is replaced here. The answer is true if
  // there was one.
  if (!isNew) place->second = text;
  return !isNew;
}
bool Drawer::clearStringToDisplay(AString const& key) { return stringsToDisplay.erase(key) != 0; }
int Drawer::getStringsToDisplay(Arr<AString>& texts) {
  // With nothing stored, texts keeps what it held and the answer is 0, so callers must go by the
  // count.
  if (!stringsToDisplay.empty()) texts.clear();
  for (auto const& [key, text] : stringsToDisplay) texts.append(text);
  return stringsToDisplay.size();
}
