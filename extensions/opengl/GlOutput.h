#pragma once
#include "GraphUtil/Contexts/GOutput.h"
#include "extensions/opengl/GlDevice.h"
#include "platform/foundation/ColorRef.h"
#include "platform/geometry/XYZ.h"

class FacetedTopology;
class GlContext;

// Makes triangles of everything: lines are rectangles as wide as the current pen, points are squares.
class GlOutput : public GOutput {
public:
  GlOutput(GlContext* context, bool usesLinePatterns) : m_context(context), m_usesLinePatterns(usesLinePatterns) {}

  void drawPolymesh(GFacetedTopology const* mesh) override;
  void drawTriangle(double const* p0, double const* p1, double const* p2) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const& box) override;  // its edges
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override;  // those of engines of their own: nothing

  void drawTestPoint(double const* p);  // a pixel that leaves no trace

private:
  friend class GlContext;
  friend class GlDirectContext3D;
  class ShadowSides;
  struct Light;
  struct Corner {
    double x, y, z, w;
    double moved[2] = {};  // see GlVertex
    GlVertex::LineDepth lineDepth = {};
  };
  Corner toClip(double const* p) const;
  XYZ toPicture(Corner const& p) const;
  Corner move(Corner const& p, double right, double up) const;
  static GlVertex makeVertex(Corner const& p, std::uint32_t color);
  bool readMesh(FacetedTopology const& mesh);        // false: nothing of it can be seen
  XYZ findFacetNormal(int const (&facet)[3]) const;  // by its winding; as long as the facet is large
  // isSurface: a face. Other areas lie on faces, as lines do
  void fillLoops(Arr<int> const& loopSizes, Arr<double[3]> const& points, bool isSurface);
  void crop(Arr<int>* loopSizes, Arr<double[3]>* points) const;  // to the picture and a margin
  void drawFlat(Arr<double[3]> const& points, Arr<int[3]> const& triangles, XYZ const& normal, bool isSurface);
  void drawRectangle(GlState const& state, Corner const (&corners)[4]);
  static void fillRectangle(GlFrame::Room const& room, int number, Corner const (&corners)[4], std::uint32_t color);
  void drawShadow(GFacetedTopology const* mesh);
  void addDusk(FacetedTopology const& mesh);
  void drawSolidLine(double const* p0, double const* p1);
  bool cut(Corner (&ends)[2], int clipPlanes, double margin) const;
  void drawSquare(GlState const& state, double const* center, double width);
  double findLineWidth() const;  // in pixels

  GlContext* m_context;
  bool m_usesLinePatterns;

  // Room for the primitive that is being drawn
  Arr<double[3]> m_points;
  Arr<float[3]> m_normals;
  Arr<int[3]> m_facets;
  Arr<double[2]> m_flatPoints;
};
