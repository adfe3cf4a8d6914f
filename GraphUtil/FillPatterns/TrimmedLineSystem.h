#pragma once
#include "GraphUtil/FillPatterns/FillGrid.h"
#include "platform/foundation/Reused.h"

// Cuts parallel lines to the inside of a face, all in its (u, v). Line 0 runs through the origin, each next one lies a
// hatch vector further; singleLine: only line 0. Appends pairs of points, line by line, each line to the left of the
// hatch vector.
// clipPoints: null, or points whose box along the lines is all that is needed.
// eps, in feet: lines so near to an edge along them count as lying on it, and are left out there. Edges that are never
// drawn don't count.
// False, with a report, when the lines lie too close; out is then empty.
bool trimLineSystem(double const* origin, double const* hatch, GFace const* face, Arr<double[2]>* out, bool singleLine,
                    Arr<double[2]> const* clipPoints, double eps);

// A pattern's grid on a face, cut to its inside. Model patterns, and drafting ones that are placed like them, come in
// the face's (u, v). Others lie in a frame, and are laid on the face from there.
// The given grid outlives it.
class TrimmedLineSystem {
public:
  // The frame is that of the transform; null: the face's own coordinates
  TrimmedLineSystem(GFace const* face, FillPatternTarget::Enum target, bool placedDraft, FillGrid const& grid,
                    Trf const* trf);
  // The frame is that of the view's page. perspectiveScale: how much smaller the face looks than one in the projection
  // plane; 0: no matter
  TrimmedLineSystem(GFace const* face, FillPatternTarget::Enum target, bool placedDraft, FillGrid const& grid,
                    GView const* view, double perspectiveScale);
  FillGrid const& getFaceGrid() const { return *m_faceGrid; }                // in (u, v)
  bool trim(double eps = 1e-9, Arr<double[2]> const* clipPoints = nullptr);  // false: too dense
  Arr<double[2]> const& getIntervals() const { return m_room->intervals; }   // pairs of points

private:
  void setFaceGrid(FillGrid const& grid, XYZ const& origin, XYZ const& xAxis, XYZ const& yAxis, double scale);
  struct Room {
    FillGrid grid;
    Arr<double[2]> intervals;
    void clear() { intervals.clear(); }
  };
  GFace const* m_face;
  FillGrid const* m_faceGrid;  // the given one, or that in the room
  gfx::Reused<Room> m_room;
};
