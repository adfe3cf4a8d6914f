/*
 * Draws images, imposters, bitmaps and flip controls, sending a single command for a node that
 * shows. Images use the drawer of their surroundings; the others open a NodeDrawer, may be skipped
 * by picks, and adjust the pen before the command goes out. A GDirectContext3D is only counted.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GImposter.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include <optional>

using gfx::NodeDrawer;

// Images and stand-ins

void GTraversalBase::drawGImage(GImage const& image) {
  if (!enter(GNodeType::GImage)) return;
  Drawer& drawer = getDrawer();
  if (drawer.getHiliteCode() == HiliteCode_Prehilite || drawer.getRbDraw()) return;
  bool const isFlat = drawer.getAPIType() != API_ZBuffer && drawer.getAPIType() != API_Vhlr;
  // It came with the opaque surfaces. But what is highlighted see-through comes later as a whole, and recordings don't
  // know what will be.
  bool const isTooLate = drawer.draw_Transparent() && !drawer.getSemiTransparent();
  // Contexts other than z-buffer and Vhlr draw at once; those two only within a detail rep. There
  // the transparent pass sends nothing, unless the drawer is semi-transparent.
  if (isFlat || (drawer.getIsInDetailGRep() && !isTooLate)) drawer.drawImageNode(GImageRenderNode(&image));
}

void GTraversalBase::drawGImposter(GImposter const& imposter) {
  if (!enter(GNodeType::GImposter) || !imposter.getAsset()) return;
  NodeDrawer drawer(*this, &imposter);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  // The pick is read only if the drawer keeps picks; otherwise the host stays a default id.
  ElementId const host = drawer.getKeepPicksInfo() ? drawer.getCurrentPick().getElemId() : ElementId();
  drawer.drawRenderNode(GImposterRenderNode(&imposter, nullptr, nullptr, host));
}

void GTraversalBase::drawGDirectContext3D(GDirectContext3D const&) { enter(GNodeType::GDirectContext3D); }

// Controls

void GTraversalBase::drawGBitmap(GBitmap const& bitmap) {
  if (!enter(GNodeType::GBitmap)) return;
  NodeDrawer drawer(*this, &bitmap);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  // Set after adjustPen, so this colour is the last one given before the bitmap is sent.
  if (drawer.getHiliteCode() == HiliteCode_Prehilite && !GContextBitmapDrawInfo::isSpecialType(bitmap.getBitmapType()))
    drawer.colorNode()->setColor(prehiliteColor, 0);
  drawer.drawGeomNode(GBitmapRenderNode(&bitmap));
}

void GTraversalBase::drawGFlipControl(GFlipControl const& control) {
  if (!enter(GNodeType::GFlipControl)) return;
  NodeDrawer drawer(*this, &control);
  if (drawer.skipGNodeByPick()) return;
  // Declared after the drawer, so the override is popped while that drawer still exists. It is
  // pushed before adjustPen, so that it is in force there.
  std::optional<gfx::OverridingColor> color;
  if (control.getHasColorOverride()) color.emplace(drawer, control.getColorOverride());
  bool const isBlue = drawer.getControlsInBlue();
  // Off only while the pen is adjusted; the former setting is back before the control is drawn.
  if (control.useGStyleForColor()) drawer.setControlsInBlue(false);
  drawer.adjustPen();
  drawer.setControlsInBlue(isBlue);
  drawer.drawGeomNode(GFlipControlRenderNode(&control));
}

void GTraversalBase::drawGBiFlipControl(GBiFlipControl const& control) {
  if (!enter(GNodeType::GBiFlipControl)) return;
  NodeDrawer drawer(*this, &control);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  drawer.drawGeomNode(GBiFlipControlRenderNode(&control));
}
