#pragma once
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "extensions/opengl/GlDevice.h"
#include "platform/geometry/Trf4.h"
#include <functional>
#include <span>

class GContextBitmapDrawInfo;
class GContextStdGdi;
struct Outline2d;

// Draws into an image through OpenGL. Begins with what the image shows when a viewport begins, and brings it up to date
// when that ends, or when it is to be presented.
class GlContext : public GContextZBuffer {
public:
  explicit GlContext(ARasterImage* image);  // borrowed, 32 bits a pixel
  GraphicsAPIType getAPIType() override { return API_ZBuffer; }
  CDC* getDC() override { return nullptr; }
  int getAuxOperations() const override { return AuxOperation_UnmovedLines; }

  void drawBegin() override;
  void drawEnd() override;
  void reset() override { crInfo()->reset(); }
  bool present(CRect const& rect) override;
  GRenderResults drawViewportNodeBegin(GViewportRenderNode const& node) override;
  GRenderResults drawViewportNodeEnd(GViewportRenderNode const& node) override;

  // The view and what it shows
  GRenderResults drawMatrixNode(GMatrixRenderNode const&) override;
  void updateMatrix3d() override { readView(); }
  void updateMatrix2d() override { readView(); }
  void updateMatrixAnn() override { readView(); }
  void getDepthRange(double* nearDepth, double* farDepth) override;
  void setDepthRange(double nearDepth, double farDepth) override;
  // A point and a normal that shows inwards for each plane, in the coordinates that are drawn in now. Without any,
  // those of the view's model clipper hold. They cut what is drawn under a clipping command.
  void getClipPlanes(Arr<double[3]>& planes) override;
  void setClipPlanes(Arr<double[3]> const& planes) override;

  // The whole picture
  void clearBackground(CRect const& rect, COLORREF color) override;
  void clearDepth(double depth) override;
  void clearStencil(unsigned int value) override;
  void clearColor(COLORREF color) override;
  // Blends the current colour over all that was drawn and passes the test
  void drawStencilBuffer(GStencilData const& data, bool option1, bool option2, bool option3) override;

  // Geometry
  GOutput* output() override;
  GOutput* solidOutput() override;
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override;
  GRenderResults drawVisiNode(GVisiRenderNode const& node) override;  // 1: something stands before the point

  // Texts and images: a GDI context draws their pixels. Those of texts stand at the depth of the node, images lie in
  // the model as other areas do.
  GRenderResults drawTextNode(GTextRenderNode const& node) override;
  GRenderResults drawRichTextNode(GRichTextRenderNode const& node) override;
  GRenderResults drawImageNode(GImageRenderNode const& node) override;
  void drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                      VectorizationType type) override;

  GRenderResults drawDirectContext3DNode(GDirectContext3DRenderNode const& node) override;   // outside code draws there
  GRenderResults drawImposterNode(GImposterRenderNode const&) override { return GRR_GoOn; }  // for photo rendering

private:
  friend class GlDirectContext3D;
  friend class GlOutput;

  void readView();
  // The colour that something is shown in when it has this one. Surfaces keep some of it, and so their lines visible.
  std::uint32_t highlight(std::uint32_t color, bool isSurface) const;
  // The same for lines, points and texts
  std::uint32_t getLineColor() const { return highlight(getColorNode().getColorRGBA(), false); }
  bool isDrawing() const;  // only shadows are drawn while the sun's are counted
  // Each element has the colour that is its number, in all of its pixels: whoever asks what is seen there reads it.
  bool drawsNumbers() const;
  CRect getDrawnRect() const;   // the pixels that the viewport draws on
  CRect getTestedRect() const;  // with those around them
  // Of what is drawn now. Anything but a surface wins where it lies on one.
  GlState makeState(GlState::Kind kind, bool isTransparent);
  GlState makeHidingState();  // of a surface without colour: what lies behind an area is hidden
  static void transformClipPlanes(Arr<double[3]>& planes, Trf const& trf);
  int findClipPlanes();  // the frame's set; -1: none
  XYZ findSun() const;   // the direction to it, in the coordinates that are drawn in now
  void countShadows();
  void markShadows();
  void drawDusk(std::uint32_t shade);
  void drawEverywhere(GlState const& state, double depth, std::uint32_t color);
  static GlState makeStateForClearing(CRect const& rect);  // writes colours, and nothing else

  using DrawPatch = std::function<void(GContextStdGdi&)>;
  // corners: of the rectangle in the model where it lies
  GlFrame::PixelDepth findDepth(std::span<XYZ const, 4> corners) const;
  bool isCutAway(std::span<XYZ const, 4> corners);  // by clip planes
  void drawPatch(Outline2d const& pageBox, GlFrame::PixelDepth const& depth, DrawPatch const& draw);
  void drawImage(ARasterImage& image, CRect const& part, XYZ const (&corners)[4]);
  void drawBitmap(GContextBitmapDrawInfo const& info);
  CBitmap drawOnPapers(CRect const& rect, DrawPatch const& draw);
  enum Paper : std::uint8_t { Black = 0, ClearWhite = 0xFF };  // all bytes of its pixels
  CBitmap drawOnPaper(Paper paper, CRect const& rect, DrawPatch const& draw);

  Owner<GlFrame> m_frame;                  // while a viewport is open
  std::vector<GlVertex> m_shadowSides[2];  // back and front sides that aren't counted yet, three corners each
  struct {
    std::vector<GlVertex> vertices;  // without their colour
    std::vector<int> corners;        // of triangles
    int clipPlanes = -1;             // that cut them: a set of the frame
  } m_dusk;                          // what gets a part of the next shade
  int m_drawDepth = 0;
  Trf4 m_localToClip;
  double m_depthRange[2] = {0, 1};
  Arr<double[3]> m_clipPlanes;  // those that were set, in model coordinates
  int m_clipPlaneSet = unknownSet;
  static constexpr int unknownSet = -2;
};
