#pragma once

class TessEpsCntrl;

// How closely a polyline follows a curve. Tolerances that take part are at least 1e-9; the others read 1e30.
class TessellationTols {
public:
  explicit TessellationTols(TessEpsCntrl const& control);  // its chordal and vertex tolerance; no angle
  TessellationTols(TessEpsCntrl const& control, double angleTol);
  explicit TessellationTols(double tessTol);
  TessellationTols(double tessTol, double vertexTol);
  TessellationTols(double tessTol, double vertexTol, double angleTol);  // vertex and angle: not in use unless above 0

  double getTessTol() const { return m_tessTol; }  // largest distance between curve and polyline
  bool useVertexTol() const { return m_useVertexTol; }
  // Largest distance between the curve and a cubic interpolation through the points
  double getVertexTol() const { return m_useVertexTol ? m_vertexTol : 1e30; }
  bool useAngleTol() const { return m_useAngleTol; }
  // Largest turn of the tangent from point to point
  double getAngleTol() const { return m_useAngleTol ? m_angleTol : 1e30; }

private:
  double m_tessTol;
  bool m_useVertexTol = false;
  double m_vertexTol = 1e30;
  bool m_useAngleTol = false;
  double m_angleTol = 1e30;
};
