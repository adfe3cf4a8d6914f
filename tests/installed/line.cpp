/*
 * Draws one slanted line into a white bitmap of 200 by 100 pixels and saves it. The viewport node
 * and its end node enclose the line, so it is placed by the view's transform. The exit code is 0
 * only when the picture could be saved.
 */
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "platform/gdi/RasterImage.h"

struct View : GView {
  View() { setCombinedTrf(); }  // a foot is a pixel, y is up
};

int main() {
  InitGraphicsDLL();
  ARasterImage picture(200, 100);
  CRect const page(0, 0, 200, 100);
  GContextCanvasInfo canvas(/*view=*/nullptr, 200, 100, page);
  canvas.setBkColor(0xFFFFFF);  // behind texts
  View view;
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(&canvas, page, &view));

  GContextStdGdi context(&picture);
  context.drawBegin();
  context.clearBackground(page, 0xFFFFFF);
  context.drawRenderNode(GViewportRenderNode(viewport.get()));
  // With y up and the page's top at 0, y = -20 is row 20 and y = -80 is row 80.
  context.drawRenderNode(GRawLineRenderNode(XYZ(20, -20, 0).data(), XYZ(180, -80, 0).data()));
  context.drawRenderNode(GViewportEndRenderNode());
  context.drawEnd();
  return picture.save("line.png") ? 0 : 1;
}
