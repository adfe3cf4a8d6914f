#pragma once
#include "GraphUtil/Contexts/GContextGdi.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "platform/foundation/MapAndSet.h"

class GContextTestData;
class GLine;
class GPolyLine;
class GPolyMesh;
struct Trf;

// Hands the points of all primitives to the context's test.
class GOutputTestData : public GOutput {
public:
  explicit GOutputTestData(GContextTestData* context) : m_context(*context) {}
  void drawPolymesh(GFacetedTopology const*) override {}
  void drawTriangle(double const*, double const*, double const*) override {}
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const&) override {}
  void drawBitmap(GContextBitmapDrawInfo const&) override {}
private:
  GContextTestData& m_context;
};

// Draws nothing: finds elements that are too large, or too far from the origin, for a model to hold. They are reported
// at the end of the second draw, and forgotten; later draws report nothing until clearAll.
//
// Tests answer false for what lies too far away, and remember the element that is being drawn. Null passes.
class GContextTestData : public GContextGdi {
public:
  explicit GContextTestData(CDC* dc) : m_dc(dc) {}  // borrowed
  void clearAll();
  bool testPoint(double const* p);
  bool testPoints(Arr<double[3]> const& points);  // all of them
  bool testLine(GLine const* line);
  bool testPolyline(GPolyLine const* polyline);
  bool testMesh(GPolyMesh const* mesh);
  bool testTrf(Trf4 const& trf);  // where it takes the origin
  bool testTrf(Trf const& trf);
  void reportProblems();

  // The elements and viewports that are being drawn, innermost last
  void pushId(ElementId id) { m_ids.append(id); }
  ElementId popId();  // this and the next: -1, and a warning, when there is none
  ElementId peekId() const;

  GOutput* output() override { return &m_testOutput; }
  GOutput* solidOutput() override { return &m_testOutput; }
  GRenderResults drawMatrixNode(GMatrixRenderNode const& node) override;
  GRenderResults drawViewportNodeBegin(GViewportRenderNode const& node) override;
  GRenderResults drawViewportNodeEnd(GViewportRenderNode const& node) override;
  GRenderResults drawElementNodeBegin(GElementRenderNode const& node) override;
  GRenderResults drawElementNodeEnd(GElementRenderNode const& node) override;
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override;
  GRenderResults drawImageNode(GImageRenderNode const& node) override;
  GRenderResults drawVisiNode(GVisiRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawTextNode(GTextRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawRichTextNode(GRichTextRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawImposterNode(GImposterRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawDirectContext3DNode(GDirectContext3DRenderNode const&) override { return GRR_GoOn; }

  int getAuxOperations() const override { return AuxOperation_Styles | AuxOperation_Categories | AuxOperation_OfTest; }
  GraphicsAPIType getAPIType() override { return API_Gdi; }
  void clearBackground(CRect const&, COLORREF) override {}
  void drawBackground(ARasterImage*, CRect const&, CRect const&, VectorizationType) override {}
  void drawBegin() override { ++m_numDraws; }
  void drawEnd() override;
  void flush() override {}
  void reset() override {}
  CDC* getDC() override { return m_dc; }

private:
  CDC* m_dc;
  int m_numDraws = 0;
  GOutputTestData m_testOutput{this};
  Arr<ElementId> m_ids;
  crs::Set<ElementId> m_farElements, m_largeElements;
};
