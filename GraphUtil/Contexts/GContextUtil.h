#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Owner.h"

class ARasterImage;
class AString;
class CDC;
class DBView;
class GArc;
class GContext;
class GContextImageDrawInfo;
class GContextTextDrawInfo;
class GContextViewportInfo;
class GInstance;
class GOutput;
class GRenderSettings;
class GRep;
class GRepHolder;
class GRichTextRenderNode;
class GView;
class InstInfoBase;
class LightScheme;
class SetResetTempGraphics;
struct CPoint;
struct CRect;
struct Outline2d;
struct XFORM;
enum GTextureWrappingType : std::int32_t;

// What the contexts share in drawing to a page.
class GContextUtil {
public:
  // Clipping keeps devices from receiving coordinates far outside what they can draw. Polygons are closed, their first
  // point isn't repeated.

  // Cuts the segment to the box. A moved end lies at z = 0. False when nothing lies in the box; the ends may have moved
  // all the same.
  static bool clippedLine(Outline2d const& box, double* p0, double* p1);
  // The part inside the rectangle, whose corners come in any order, after it grew by margin on every side. False when
  // nothing is left.
  static bool clipPolygon(CRect const& rect, Arr<CPoint> const& in, Arr<CPoint>* out, int margin);
  // An empty box leaves `out` as it is
  static bool clipPolygonDouble(Outline2d const& box, Arr<double[3]> const& in, Arr<double[3]>* out, double margin);

  // Dashes, in the view's local coordinates. The output gets each one as a line. One thread at a time for each view and
  // output.

  // A pattern has the lengths of dash, gap, dash, gap ... in the model; paperPattern: on the sheet. Shorter ones, and
  // gaps that nobody could see, make the line solid. Lines begin and end with equal dashes, and closed ones stretch the
  // pattern until it fits. Lines shorter than the pattern are solid; but where one meets the last one end to end, as
  // the edges of a bent boundary do, their dashes go on along all of them.
  static void drawDashedPolyLine(GView const* view, Arr<double[3]> const& points, Arr<double> const& pattern,
                                 bool paperPattern, GOutput* out);
  static void drawDashedPolyLine(GView const* view, double const* p0, double const* p1, Arr<double> const& pattern,
                                 bool paperPattern, GOutput* out);
  // The pattern in local lengths. In perspective views they hold near the middle of the points; without points out
  // stays as it is.
  static void setLocalLinePattern(GView const* view, Arr<double> const& pattern, Arr<double>* out, bool paperPattern);
  static void setLocalLinePatternPerspective(GView const* view, Arr<double> const& pattern, Arr<double>* out,
                                             Arr<double[3]> const& points);
  // A pattern with a bit for each pixel of the page, from the highest on. It begins where the line enters the page.
  static void drawLineWithPixelPattern(GView const* view, double const* p0, double const* p1, unsigned short pattern,
                                       GOutput* out);

  // Arcs. Whether a device may draw this one in a single call. *dir: 1 when it turns counter-clockwise on the page, -1
  // clockwise; 0 for a filled arc that has to be drawn from points.
  static bool canUseGdiArc(GArc const& arc, GView const* view, ElementId linePattern, int* dir);
  static int findArcDir(GArc const& arc, GView const* view);  // the same turn; 0 when it isn't seen as a circle
  // From points all along a filled arc to the corners of its area: a sector, or all of the circle from one turn on
  static void toFilledArea(double sweep, double const* center, Arr<double[3]>* points);

  // Texts. The point is that of the page, y upwards; origin and clip rectangle are pixels.
  static void drawText(GContextTextDrawInfo const& info, GView const* view, CDC* dc, double const* position);
  static void drawRichText(GRichTextRenderNode const& node, GContext const& context, GView const* view, CDC* dc,
                           CPoint const& origin, CRect const& clip);

  // Images, with their size on the page in pixels. Contexts that turn an image while they draw it ask for its transform
  // and for what is seen of it; others have it drawn.

  // From the image's own frame, a unit a pixel and the origin in its middle, to the page; combined: on to the device.
  // x0 and y0: where its upper left corner would lie if it stood upright about the local origin.
  static void calculateXFormForImage(GView const* view, GContextImageDrawInfo const& info, CDC* dc,
                                     double const (&size)[2], double x0, double y0, XFORM& xform, XFORM& combined);
  static void calculateDstRect(GView const* view, GContextImageDrawInfo const& info, double (&size)[2],
                               CRect& dst);  // on the page, top the lower edge
  // Its corners through the transform, with the other sign for y. w, h: as calculateRectangles gives them
  static void calculateRectanglePoints(XFORM const& xform, double const (&size)[2], int w, int h, Arr<CPoint>& out);
  static void calculateRectanglePointsDouble(XFORM const& xform, double const (&size)[2], double w, double h,
                                             Arr<double[3]>& out);
  // Rounds the upper left corner and the size, which gets a height below 0, and gives the image's pixels, at least one
  static void calculateRectangles(double const* size, double const* pos, int imageW, int imageH, int& x, int& y, int& w,
                                  int& h, int& srcX, int& srcY, int& srcW, int& srcH);
  static void calculateRectanglesDouble(double const* size, double const* pos, int imageW, int imageH, double& x,
                                        double& y, double& w, double& h, int& srcX, int& srcY, int& srcW, int& srcH);
  // What is seen of the image in a rectangle: dst, the first and last columns and rows of its pixels, is cut to whole
  // pixels, and src becomes the place of those in the image's frame. Both as ARasterImage::draw takes them; empty when
  // nothing is seen. The rectangle lies on the device, with its upper left corner at the origin ...
  static void clipSrcAndDst(XFORM const& xform, CRect const& clipRect, double* size, CRect& src, CRect& dst);
  // ... or on the page.
  static void clipSrcAndDstGDI(XFORM const& xform, CRect const& clipRect, double* size, CRect& src, CRect& dst);
  // The image as the page shows it, clear where it doesn't reach, and the rectangle that it covers there. Half
  // transparent pixels are mixed with the background.
  static Owner<ARasterImage> createImageToDraw(GView const* view, GContextImageDrawInfo const& info, double (&size)[2],
                                               COLORREF background, CRect& dst);

  // Backgrounds

  static void calcUpdateRectAndBackgroundRect(GContextViewportInfo const& viewport,
                                              CRect& out);  // in the tile, y upwards
  // Sky, horizon and ground: the corners of one or two quads, from -1 to 1 over the tile with y upwards, and their
  // colours, between which the device blends. A view that looks nowhere is reported, and both stay as they are.
  static void calcQuadCoordinates(GContextViewportInfo const& viewport, GView const* view, Arr<double[2]>& coords,
                                  Arr<COLORREF>& colors);

  // Elements and symbols

  // Largest on the page first; those in the style `first`, if it is an id, before all others.
  static void sortGRepsByProjectedOutlines(GView const* view, Arr<GRepHolder>& greps, ElementId first);
  static GRep const* getSymbolGRep(DBView const* view, GInstance const& instance);  // null: nothing to draw
  // This and the next: without the object the name stays
  static void makeGKvoLinkName(InstInfoBase const* info, AString* name);
  static void makeSymbolName(GRep const* symbol, AString* name);

  // Renderings

  // Whether an artificial light shines, and how far it is dimmed: dimmer may be null. None does when the settings have
  // only the sun.
  static bool artificialLightStatus(GRenderSettings const* settings, LightScheme const& scheme, ElementId light,
                                    double* dimmer);
  // How textures are laid: parametric ones need a renderer that has the materials
  static GTextureWrappingType calcTextureWrappingType(GContext const* context);

  // Colours and geometry

  static bool isColorDark(COLORREF color);  // to the eye: white is better to be read on it than black
  // The colour closer to the background, by a number of steps: 0 leaves it as it is. brightnessPercent moves the
  // result: 0 gives the background, 50 what the steps make, 100 the colour itself.
  static COLORREF makeDimColor(int dimLevel, int brightnessPercent, COLORREF color, COLORREF background);

  static float toOne(float share) { return share <= 1 ? share : 1; }  // also for what is no number

  // A point of the plane of all p with normal . p + d = 0: on the axis that the normal, of any length, follows most.
  static void getPointOnPlane(double const* normal, double d, double* point);
  static SetResetTempGraphics* newSetResetTempGraphics();  // the caller's, who deletes it
};
