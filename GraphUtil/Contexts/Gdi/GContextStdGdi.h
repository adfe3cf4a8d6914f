#pragma once
#include "GraphUtil/Contexts/GContextGdi.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Region.h"
#include <map>
#include <optional>

class CWnd;
class GArc;
class GContextArcDrawInfo;
class GContextBitmapDrawInfo;
class GContextImageDrawInfo;
class Outline;
struct GContextPointCloudDrawInfo;
struct Outline2d;

// Draws into a window, a bitmap, or a device context that the application has, such as a printer's. Draw between
// drawBegin and drawEnd, and there inside a viewport: without its view there is no way from the model to the page. Page
// coordinates are pixels with y pointing up: what lies at (x, y) comes into column x and row -y, without their
// fractions. A whole y lies between two rows, and comes into the upper one: -20 into row 19.
class GContextStdGdi : public GContextGdi {
public:
  // All three are borrowed. The image's pixels are drawn into between drawBegin and drawEnd only.
  explicit GContextStdGdi(ARasterImage* image);
  explicit GContextStdGdi(CDC* dc);  // not null
  explicit GContextStdGdi(CWnd* window);
  ~GContextStdGdi() override;

  void drawBegin() override;  // both may be nested; only the outermost pair changes the device
  void drawEnd() override;
  void reset() override;                       // attributes back to their start, and no pens
  Owner<GContextState> storeState() override;  // can't: reports it, null
  CDC* getDC() override { return m_dc; }
  GraphicsAPIType getAPIType() override { return API_Gdi; }
  int getAuxOperations() const override { return AuxOperation_RedLowest | AuxOperation_OfGdi; }
  void clearBackground(CRect const& rect, COLORREF color) override;  // rect: in pixels, y down

  // A viewport clips to its rectangle; in wireframe views also to the region that it is cropped to. They don't nest.
  GRenderResults drawViewportNodeBegin(GViewportRenderNode const& node) override;
  GRenderResults drawViewportNodeEnd(GViewportRenderNode const& node) override;

  // Attributes. Only colours and modes of texts and backgrounds reach the device at once; a pen is selected when
  // something is drawn with it.
  GRenderResults drawLineWidthNode(GLineWidthRenderNode const& node) override;
  GRenderResults drawCommAttrNode(GCommAttrRenderNode const& node) override;
  GRenderResults drawMatrixNode(GMatrixRenderNode const&) override { return GRR_GoOn; }

  // Geometry. Surfaces aren't filled here: their lines and regions are drawn.
  GOutput* output() override;
  GOutput* solidOutput() override;
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override;
  GRenderResults drawVisiNode(GVisiRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawImposterNode(GImposterRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawDirectContext3DNode(GDirectContext3DRenderNode const&) override { return GRR_GoOn; }

  GRenderResults drawTextNode(GTextRenderNode const& node) override;
  GRenderResults drawRichTextNode(GRichTextRenderNode const& node) override;

  GRenderResults drawImageNode(GImageRenderNode const& node) override;
  // The opaque pixels of the image. Both rectangles are in pixels, y down; runs that were drawn become transparent.
  void drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                      VectorizationType type) override;

private:
  friend class GOutputGdi;
  friend class GSolidOutputGdi;

  struct PenKey {  // what makes pens differ
    COLORREF color;
    int width;              // in pixels
    std::uint16_t pattern;  // a bit a pixel, 0: solid
    auto operator<=>(PenKey const&) const = default;
  };
  using Pens = std::map<PenKey, CPen>;

  // Pens
  // the latest width command, with the width in pixels
  GLineWidthRenderNode const& getPageLineWidth() const { return m_pageLineWidth; }
  void setPageLineWidth(GLineWidthRenderNode const& node);
  bool selectPen();  // for the current attributes. False: there is nothing to draw into, or no view
  void deselectPen();
  static CPen makePen(PenKey const& key);

  // What the device knows of the attributes
  void updateCommAttrNode();                                 // all of it
  void updateCommAttrNode(GCommAttrRenderNode const& node);  // what is new in the node, which becomes the current one
  void updateRasterOperation(GCommAttrRenderNode const& node);
  void updateBackgroundColor(GCommAttrRenderNode const& node);
  void updateTextColor(GCommAttrRenderNode const& node);
  void updateBackgroundMode(GCommAttrRenderNode const& node);

  void clipToViewport(GContextViewportInfo const& viewport);
  void clipToCropRegion(GContextViewportInfo const& viewport);

  int findLevelOfDetail(GView const& view);

  // Primitives, in the view's local coordinates. Those with an underscore take page points.
  GOutput* _solidOutput();                            // never clipped
  void drawLine(double const* p0, double const* p1);  // with the line pattern
  void drawSolidLine(double const* p0, double const* p1);
  void drawPolyline(Arr<double[3]> const& points, bool filled);
  void drawSolidPolyline(Arr<double[3]> const& points);
  void drawFilledPolygon(Arr<double[3]> const& points);
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points);
  void drawOutline(Outline const& box);
  void drawPoint(double const* p);
  void drawPointCloud(GContextPointCloudDrawInfo const& info);
  void drawBitmap(GContextBitmapDrawInfo const& info);
  void drawImage(GContextImageDrawInfo const& info);
  bool drawArc(GArc const& arc);  // false: not as an arc, it has to be drawn from points
  void drawArc(GContextArcDrawInfo const& info);
  void _moveTo(double const* p);
  void _lineTo(double const* p);
  void _drawLine(double const* p0, double const* p1, Outline2d const& clipBox);

  GLineWidthRenderNode m_pageLineWidth;
  Owner<CDC> m_ownDC;
  CDC* m_dc;  // the own one, or the application's
  ARasterImage* m_image = nullptr;
  Owner<ARasterImage> m_selectedImage;  // remembers which bitmap was selected before
  int m_drawDepth = 0;
  std::optional<CRgn> m_savedClipRegion;      // the device's, perhaps none; kept while a viewport is open
  Pens m_pens;                                // all since the last reset
  Pens::value_type* m_selectedPen = nullptr;  // one of them
  CPen* m_previousPen = nullptr;              // was selected before the first of them
  struct Detail {                             // the latest level of detail, and what it was found for
    double scale = 0;
    int dpi = 0, level = 0;
    bool operator==(Detail const&) const = default;
  } m_detail;

  // Room for the primitive that is being drawn
  Arr<double[3]> m_arcPoints, m_pagePoints, m_clippedPoints;
  Arr<CPoint> m_pixels;
  Arr<int> m_polygonSizes;
};
