#pragma once
#include "GNodes/Fillings/GFilling.h"

// Draws a grid of lines on a face: cuts them to it, breaks them into dashes and follows the surface.
class FillingGridDrawer {
public:
  // lod and view may be null, the others not. eps: how far the lines may leave the surface, in feet
  FillingGridDrawer(GFace const* face, GLod const* lod, double eps, FillPatternTarget::Enum target, bool placedDraft,
                    GView const* view, GFilling::DrawStyle drawStyle, AbstractGraphicsDrawer* output);
  virtual ~FillingGridDrawer() = default;

  bool isScreenSized() const { return m_isScreenSized; }  // dashes are page lengths
  void setIsScreenSized(bool on) { m_isScreenSized = on; }
  void setDashes(Arr<double> const& dashes) { m_dashes = &dashes; }  // for drawSegment. They outlive the drawer

  // The frame of the grid is that of the view or transform: see TrimmedLineSystem.
  // clipPoints may be null: only the lines near these points of the face's (u, v) are wanted. False: it is too dense,
  // and nothing was drawn.
  bool draw(FillGrid const& grid, GView const* view, Arr<double[2]> const* clipPoints);
  bool draw(FillGrid const& grid, Trf const* trf);
  // One piece of a line of the grid, in the face's (u, v)
  void drawLine(double const* p0, double const* p1, FillGrid const& grid, GView const* view);
  void drawLine(double const* p0, double const* p1, FillGrid const& grid, Trf const* trf);
  // The same with the dashes that were set. phase: how far into them it begins
  virtual void drawSegment(double const* p0, double const* p1, double phase);

  // Lines had too many dashes and were drawn continuous.
  bool hasUncutLines() const { return m_hasUncutLines; }

  // How many points a line needs on the face, for each unit of (u, v) along dir: so many that it stays within eps, and
  // that the surface turns by less than a degree between two of them.
  static double getTessDensity(GFace const* face, double const* dir, double eps);

private:
  void drawPieces(FillGrid const& faceGrid, double const (*points)[2], int numPoints);
  void drawDash(double const* p0, double const* p1);
  double findNormalOffset() const;

  GFace const* m_face;
  GLod const* m_lod;
  double m_eps;
  FillPatternTarget::Enum m_target;
  bool m_placedDraft;
  GView const* m_view;
  double m_perspectiveScale;
  GFilling::DrawStyle m_drawStyle;
  AbstractGraphicsDrawer* m_output;
  bool m_isScreenSized = false;
  bool m_isPlanar;
  double m_tessDensity = 0;
  double m_dashesLeft;
  bool m_hasUncutLines = false;
  Arr<double> const* m_dashes = nullptr;
  double m_normalOffset = -1;  // by which lines are lifted off the surface; below 0: not known yet
};
