#include "GNodes/Curves/GLine.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "platform/gdi/RasterImage.h"
#include "platform/objects/ObjectStore.h"
#include "platform/services/Resources.h"

// a foot is a pixel, y is up
struct View : GView {
  View() { setCombinedTrf(); }
};

// Stores and reads a line, draws it, and looks whether its ten pixels are there. The built-in pictures and
// the graphics extension must have come along too.
int main() {
  InitGraphicsDLL();
  XYZ const ends[2] = {{2, -3, 0}, {12, -3, 0}};
  Owner<GCurve> line;
  if (gfx::readObject(gfx::storeObject(GLine(ends, -1)), &line) != ErrNone) return 1;

  if (!GraphicService::getGraphicService()->createDisplayManager(DisplayManager_ZBuffer)) return 1;

  CRect const page{0, 0, 20, 10};
  ARasterImage picture(20, 10);
  View view;
  GContextCanvasInfo canvas(nullptr, 20, 10, page);
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(&canvas, page, &view));
  GContextStdGdi context(&picture);
  context.drawBegin();
  context.clearBackground(page, 0xFFFFFF);
  context.drawRenderNode(GViewportRenderNode(viewport.get()));
  double start[3], end[3];
  context.drawRenderNode(GRawLineRenderNode(line->getEnd(0, start), line->getEnd(1, end)));
  context.drawRenderNode(GViewportEndRenderNode());
  context.drawEnd();

  int black = 0;
  picture.getBitmap()->forEachPixel(page, [&](std::uint32_t pixel) { black += (pixel & 0xFFFFFF) == 0; });
  return black == 10 && ResourceSelector::loadImage({"Bitmap_Graphics_Motor", 1}, &picture) ? 0 : 1;
}
