#pragma once
#include "platform/foundation/ColorRef.h"
#include "platform/gdi/Rect.h"
#include <array>
#include <memory>
#include <span>
#include <string_view>

class CBitmap;
class CFont;
class CRgn;
class CWnd;
enum PolyFillMode : int;
struct LOGFONTW;
struct TEXTMETRICW;
namespace gfx {
struct Device;
class FontFace;
}

enum RasterOp : int { R2_MASKPEN = 9, R2_NOTXORPEN = 10, R2_COPYPEN = 13 };
enum BackgroundMode : int { TRANSPARENT = 1, OPAQUE = 2 };
enum PictureOp : std::uint32_t {
  // source; target AND source; target OR source: on all 32 bits
  SRCCOPY = 0xCC0020,
  SRCAND = 0x8800C6,
  SRCPAINT = 0xEE0086,
  SRCMIX = 1  // by the source's transparency; what is painted is opaque
};
enum TextAlignment : int { TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6, TA_BASELINE = 24, TA_RTLREADING = 0x100 };  // bits

struct CPen {
  // Solid. Widths 0 and 1 draw one pixel
  explicit CPen(int width = 0, COLORREF color = 0) : width(width), color(color) {}
  // One pixel wide: dash, gap, dash, gap ... At most 18 lengths, further ones are dropped
  CPen(COLORREF color, std::span<int const> lengths);

  int width;
  COLORREF color;
  int count = 0;  // 0: solid
  std::array<int, 18> lengths{};
};

struct CBrush {
  explicit CBrush(COLORREF color = 0xFFFFFF) : color(color) {}
  COLORREF color;  // gfx::noColor and above: hollow
};

// Draws into a bitmap. Coordinates are logical: the world transform turns them into pixels, the viewport's origin is
// added after it. At start: identity, origin 0, black pen of one pixel, white brush, default font, copy, alternate
// filling, opaque white background, black text, left and top alignment, no clip region, no bitmap. Without a bitmap
// nothing is drawn, and texts can still be measured. One thread at a time; different contexts on different threads.
class CDC {
public:
  CDC();
  virtual ~CDC();
  CDC(CDC const&) = delete;

  int dpi;  // starts as gfx::screen().dpi
  bool m_bPrinting = false;

  // Pens, brushes and fonts are copied when selected; a bitmap must stay where it is while selected. Answers the object
  // that was selected before: the very pointer that was given. Null selects nothing and answers null, but takes a
  // bitmap out. The first time it is an object of the context's own, never null; only for bitmaps null.
  CPen* SelectObject(CPen* pen);
  CPen* GetCurrentPen() const;  // what the next SelectObject will answer
  CBrush* SelectObject(CBrush* brush);
  CFont* SelectObject(CFont* font);
  CBitmap* SelectObject(CBitmap* bitmap);  // 24 or 32 bits
  CBrush* SelectStockObject();             // the hollow brush

  void SetWorldTransform(XFORM const& transform);
  XFORM const& GetWorldTransform() const;
  void SetViewportOrg(CPoint origin);
  CPoint GetViewportOrg() const;
  // Logical to pixels, through transform and origin, to the nearest whole number
  void LPtoDP(CPoint* points, int count) const;
  void LPtoDP(CRect* rect) const;  // each corner by itself: the flip makes top > bottom

  void SetROP2(RasterOp operation);  // for all that pens and brushes paint
  void SetPolyFillMode(PolyFillMode mode);
  virtual void SetBkColor(COLORREF color);  // behind texts
  virtual void SetTextColor(COLORREF color);
  void SetBkMode(BackgroundMode mode);
  void SetTextAlign(int alignment);
  int GetTextAlign() const;

  void SelectClipRgn(CRgn region);  // in pixels. No region: no clipping
  CRgn const& GetClipRgn() const;   // "no region" when there is none

  // Lines run from the position to the point and leave the last pixel out
  void MoveTo(int x, int y);
  void LineTo(int x, int y);
  // The same for each line of a chain, only faster: dashes begin anew at every point
  void DrawLines(CPoint const* points, int count);
  void Polyline(CPoint const* points, int count);  // here they go on. One point at least

  // Inside with the brush, outline with the pen
  void Polygon(CPoint const* points, int count) { PolyPolygon(points, &count, 1); }
  void PolyPolygon(CPoint const* points, int const* counts, int polygons);
  // Corners in any order, all four edges belong to the figure
  void Rectangle(CRect const& box);
  void Ellipse(CRect const& box);
  void FillEllipse(CRect const& box, COLORREF color);  // as with a brush and a thin pen of that color
  // From the ray through start to the ray through end, turning +x towards -y IN LOGICAL NUMBERS. The same ray twice:
  // the whole ellipse.
  void Arc(CRect const& box, CPoint start, CPoint end);  // outline only
  void Pie(CRect const& box, CPoint start, CPoint end);

  // Areas: corners in any order, right and bottom edge outside
  void FillSolidRect(CRect const& rect, COLORREF color);  // ignores the raster operation
  void FrameRect(CRect const& rect, COLORREF color);      // one pixel wide, inside the rectangle
  void FillRgn(CRgn const& region, CBrush const& brush);  // a region in logical coordinates

  // Between the two, MoveTo, LineTo and Polygon collect figures and paint nothing. BeginPath drops what wasn't used.
  void BeginPath();
  void EndPath();
  void StrokeAndFillPath();  // closes every figure; uses the path up
  void SelectClipPath();     // the clip region becomes its common part with the path, or the path when there was none

  // Stretches the part of the picture over the parallelogram of (x, y), (x + cx, y), (x, y + cy). The picture's top
  // left pixel comes to (x, y), so cy < 0 under a flip leaves it upright. Where several source pixels fall on one,
  // SRCCOPY and SRCMIX take their mean.
  void StretchBlt(int x, int y, int cx, int cy, CBitmap const& source, CRect const& part,
                  PictureOp operation = SRCCOPY);

  // Texts. Extents are the sum of the advances, height tmHeight: pieces may be measured one by one.
  LOGFONTW const& getLogFont() const;  // of the selected font
  TEXTMETRICW const& GetTextMetricsW() const;
  CSize GetTextExtentPoint32W(std::u16string_view text) const;
  void GetTextExtentExPointW(std::u16string_view text, int* cumulative) const;  // right edge of each character
  // The point goes through the transform, the letters don't: upright at any flip. One advance for each character, or
  // null.
  void ExtTextOutW(int x, int y, std::u16string_view text, int const* advances = nullptr);

private:
  friend struct gfx::Device;
  std::unique_ptr<gfx::Device> m_device;
};

class CClientDC : public CDC {
public:
  explicit CClientDC(CWnd* window);  // draws into the window's picture. Null: the screen, for measuring only
};

class CPreviewDC : public CDC {  // print preview
public:
  virtual void PrinterDPtoScreenDP(CPoint*) const {}  // here both are the same
};

namespace gfx {

// The screen that size and resolution are asked of. Applications and tests assign it.
struct Screen {
  int width = 1920, height = 1080, bitsPerPixel = 32, dpi = 96;
  bool present = true;
};
Screen& screen();

}
