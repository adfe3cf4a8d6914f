#pragma once
#include "GraphUtil/Text/TextAlign.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Outline2d.h"
#include <span>

class GRichText;
class GText;
class GView;
class Outline;
struct CPoint;

// Places the boxes of texts for views, in which they may turn to be read. Points and vectors are three doubles. A box
// is its top left corner, its width x and its height y, both as vectors: it reaches from the origin along x and against
// y.

// The unit directions in which a text reads and stands in a view. billboard: it turns so that it can be read on the
// screen, and up may be null. use3D: in 3D views it keeps its plane. inverted may be null.
void computeNormScreenVecs(GView const* view, double const* baseVec, double const* upVec, double* readingDir,
                           double* upDir, bool billboard, GTextInvertFlags* inverted, bool use3D);
void computeNormScreenVecsNoGView(double const* viewRight, double const* viewUp, double const* viewDir,
                                  double const* baseVec, double const* upVec, double* readingDir, double* upDir,
                                  bool billboard, GTextInvertFlags* inverted);

// The box of a text that lies about its point as align says. justify shifts it back, read with the same bits.
void computeLayout(GView const* view, TextAlign align, TextAlign justify, double const* point, double const* baseVec,
                   double const* upVec, bool billboard, double width, double height, double descent, double* origin,
                   double* x, double* y, bool use3D);

void getTextBoundingPoints(GText const& text, double (*points)[3]);  // the four corners in the model, whatever the view

// The corners of a box on the page, from the origin on along x. The box grows by the margin twice, a part of its size,
// but only away from its origin.
void computeTextBBoxCPoints(GView const* view, double const* origin, double const* x, double const* y, CPoint* points,
                            double margin);
void computeTextPageBBoxPoints(GView const* view, double const* origin, double const* x, double const* y,
                               Arr<double[3]>* points, double margin);
void computeTextPageOutline(GView const* view, double const* origin, double const* x, double const* y,
                            Outline2d* outline, double margin);

// The unit direction of a text on the page. In perspective views it depends on the place: then give a point, which
// comes out on the page. Without one, point is null.
void getTextPageDirection(GView const* view, double const* baseVec, double* direction, double const* point,
                          double* pagePoint);

namespace gfx {
inline constexpr double textBoxMargin = 0.05;  // letters may reach a little beyond their box
// How far texts may reach out of their box in the model. They are drawn at their full size, however they lie: so that
// is as much as the box is deep, seen from here.
double findReachOfTexts(GView const& view, Outline const& box);
// Round a rectangle of the model on the page, as far as it lies before the eye. There is room on all sides: devices
// draw all of it as it is seen in the middle, so the far end comes out larger than it is.
Outline2d findPageBox(GView const& view, std::span<XYZ const, 4> corners);
Outline2d findPageBox(GView const& view, GRichText const& text);  // round its letters
int getEscapement(double x, double y);  // a direction on the page as device fonts want it: tenths of a degree
}

void offsetByHalfDifference(double const* p, double const* a, double const* b, double* out);  // p + (a - b) / 2
bool isTextPlaneParallelToView(GView const* view, double const* x, double const* y);
