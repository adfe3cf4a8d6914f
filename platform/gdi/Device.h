#pragma once
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceCallRecord.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"
#include "platform/gdi/Pixels.h"
#include "platform/gdi/Spans.h"
#include <atomic>
#include <charconv>
#include <limits>
#include <span>
#include <string>
#include <type_traits>
#include <utility>

// What is behind a CDC: its state, and the painting of pixels.
namespace gfx {

// From logical coordinates to pixels
struct Map {
  Map() = default;
  Map(XFORM const& transform, CPoint origin);
  Point exact(double x, double y) const { return {x * xx + y * yx + dx, x * xy + y * yy + dy}; }
  CPoint operator()(CPoint p) const {
    if (isWhole) [[likely]]
      return {add(p.x ^ flipX, shiftX), add(p.y ^ flipY, shiftY)};
    Point const point = exact(p.x, p.y);
    return {toNearest(point.x), toNearest(point.y)};
  }
  // What doesn't fit becomes the last number that does.
  static int add(int a, int b) {
    int sum;
    if (__builtin_add_overflow(a, b, &sum)) [[unlikely]]
      return b < 0 ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
    return sum;
  }
  static int toNearest(double value) {
    double shifted = value + 0.5;
    shifted = shifted < 2147483647. ? shifted : 2147483647.;
    shifted = shifted > -2147483648. ? shifted : -2147483648.;
    int const whole = int(shifted);
    return whole - (whole > shifted);
  }

  double xx = 1, xy = 0, yx = 0, yy = 1, dx = 0, dy = 0;

private:
  bool isWhole = true;  // nearly always it only flips, and shifts by whole pixels: nothing needs rounding then
  int flipX = 0, flipY = 0, shiftX = 0, shiftY = 0;  // flip -1 turns x into -x - 1
};

struct Device {
  static Device& of(CDC& dc) { return *dc.m_device; }

  // ---- For those who paint what a CDC has no call for: letters ----

  // No pixel outside can be painted. Empty without a bitmap.
  CRect const& getVisibleBox() {
    if (m_surface != getSurface()) findVisible();
    return m_visible;
  }
  // Mixes a colour into pixels: coverage 0 leaves them, 255 replaces them. What is outside or clipped stays.
  // Rows and columns are pixels of the bitmap, row 0 at the top; those of the shades are added to them.
  struct Shade {  // pixels side by side; right lies outside
    std::int16_t row, left, right;
    std::uint8_t coverage;
  };
  void mix(std::span<Shade const> shades, int column, int row, COLORREF color);

  // ---- Painting. All coordinates are pixels ----

  void paint(Runs const& runs, COLORREF color, RasterOp rasterOperation);
  void paintArea(CPoint const* points, int const* counts, int polygons, PolyFillMode mode, COLORREF color,
                 RasterOp rasterOperation);
  void paintLine(CPoint from, CPoint to);           // with the pen
  void paintLines(std::span<CPoint const> points);  // from point to point; one at least. Dashes begin anew at each
  // Inside with the brush, outline with the pen
  void paintFigures(CPoint const* points, int const* counts, int polygons);
  void paintFrame(CPoint const* corners, COLORREF color);  // one pixel wide, inside the rectangle
  enum class OvalPart { Whole, Arc, Pie };
  void fillOval(Oval const& oval, COLORREF color);
  void paintOval(Oval const& oval, OvalPart part = OvalPart::Whole, CPoint start = {}, CPoint end = {});

  // A picture over the parallelogram of three corners: the top left one, the one to its right, the one below it
  void paintPicture(Point const (&corners)[3], CBitmap const& source, CRect const& part, PictureOp pictureOperation);

  // ---- State ----

  // Keeps a copy of what was selected, and the pointer for the one who selects the next.
  template<class Object> struct Selected {
    Object* select(Object* object) {
      if (!object) return nullptr;
      current = *object;
      return std::exchange(given, object);
    }
    Object own, current = own;
    Object* given = &own;
  };
  Selected<CPen> pen;
  Selected<CBrush> brush;
  Selected<CFont> font;
  CBrush hollowBrush{noColor};
  CBitmap* bitmap = nullptr;

  XFORM transform;
  CPoint viewportOrigin;
  Map map;  // made of the two

  CPoint position;                // logical: the transform may change before the next line
  std::int64_t dashPosition = 0;  // steps since the pattern began

  void setClipRegion(CRgn region);
  CRgn clipRegion;

  RasterOp operation = R2_COPYPEN;
  PolyFillMode fillMode = ALTERNATE;
  BackgroundMode backgroundMode = OPAQUE;
  COLORREF background = 0xFFFFFF, textColor = 0;
  int textAlignment = TA_LEFT;

  struct Path {
    void addLine(CPoint from, CPoint to);
    void addFigure(CPoint const* corners, int count);
    std::vector<CPoint> points;
    std::vector<int> counts;
    bool hasOpenFigure = false;  // the next line goes on with the last figure
  };
  Path path;                                   // keeps its memory for the next one
  bool hasPath = false, isCollecting = false;  // collecting: lines and polygons go into the path

  void mapPoints(CPoint const* points, std::size_t count);
  std::vector<CPoint> mapped;  // the points of the call under way, in pixels

  // ---- The call record ----

  // Writes "name(1, 2)" while somebody records. Points, rectangles and lists stand for their numbers.
  template<class... Arguments> static void record(char const* name, Arguments const&... arguments) {
    if (isRecording()) [[unlikely]]
      writeCall(name, arguments...);
  }
  static bool isRecording() { return callRecords.load(std::memory_order_relaxed) != 0 && callRecord; }
  // The innermost one
  static inline constinit thread_local DeviceCallRecord* callRecord = nullptr;
  static inline constinit std::atomic<int> callRecords = 0;  // on all threads: asked first, because it takes no time

private:
  // Out of line, and with copies: so calls that aren't recorded needn't keep their arguments in memory.
  template<class... Arguments> [[gnu::noinline]] static void writeCall(char const* name, Arguments... arguments) {
    std::string line = std::string(name) + "(";
    (write(line, arguments), ...);
    callRecord->m_calls.push_back(line + ")");
  }
  template<class Value> static void write(std::string& line, Value const& value) {
    if constexpr (std::is_arithmetic_v<Value>) {
      char digits[32];
      write(line, std::string(digits, std::to_chars(digits, std::end(digits), value).ptr));
    } else if constexpr (std::is_enum_v<Value>) write(line, std::underlying_type_t<Value>(value));
    else if constexpr (std::is_same_v<Value, std::string>) line += (line.back() == '(' ? "" : ", ") + value;
    else if constexpr (std::is_same_v<Value, CPoint>) {
      write(line, value.x);
      write(line, value.y);
    } else if constexpr (std::is_same_v<Value, CRect>)
      for (int number : {value.left, value.top, value.right, value.bottom}) write(line, number);
    else
      for (auto const& element : value) write(line, element);
  }

  template<class Use> void withPixels(RasterOp rasterOperation, Use const& use) const;
  template<class Pixel> Pixel* getPixel(std::int64_t x, std::int64_t row) const;
  template<class Use> [[gnu::always_inline]] void withVisible(Run const& run, Use const& use) const;
  template<class ForEachRun> void paintRuns(COLORREF color, RasterOp rasterOperation, ForEachRun const& forEachRun);
  bool paintsLinesDirectly();  // those of one pixel, solid, in a view that is one rectangle: no need for runs
  template<RasterOp known, class Pixel, class Numbers>
  void paintSteps(ThinLine<Numbers> const& line, std::int64_t begin, std::int64_t end, std::uint32_t word) const;
  bool isVisible(CPoint const& p) const {
    return m_visible.left <= p.x && p.x < m_visible.right && m_visible.top <= p.y && p.y < m_visible.bottom;
  }
  template<RasterOp known, class Pixel> void paintThinLine(CPoint from, CPoint to, std::uint32_t word) const;
  template<RasterOp known, class Pixel> void paintLongLine(CPoint from, CPoint to, std::uint32_t word) const;
  void addLine(Runs& runs, CPoint from, CPoint to, bool isSolid);
  void addOutline(Runs& runs, CPoint const* points, int const* counts, int polygons, bool isSolid);
  void paintInsideAndOutline(Runs& dashes);

  // The bitmap's pixels as they were at the last call: they may have been exchanged or resized since.
  struct Surface {
    std::uint8_t* bits = nullptr;
    int width = 0, height = 0, bitsPerPixel = 0, bytesPerRow = 0;
    bool operator==(Surface const&) const = default;
  };
  Surface getSurface() const {
    if (!bitmap) return {};
    return {bitmap->bits.data(), bitmap->width, bitmap->height, bitmap->bitsPerPixel, bitmap->bytesPerRow};
  }
  void findVisible();
  Surface m_surface;
  std::uint8_t* m_topRow = nullptr;
  std::ptrdiff_t m_nextRow = 0;  // from a row to the one below it
  CRect m_visible;
  // Sorted by rows. Empty: all of m_visible
  std::vector<CRect> m_visibleRects;
  std::vector<int> m_firstRects;  // for each row of m_visible: the first rectangle that reaches below its upper edge
  Runs m_inside, m_outline;       // of the figure under way
};

// Calls use(left, right) for each stretch of a run that may be painted
template<class Use> inline void Device::withVisible(Run const& run, Use const& use) const {
  if (run.row < m_visible.top || run.row >= m_visible.bottom) return;
  int const left = std::max(run.left, m_visible.left), right = std::min(run.right, m_visible.right);
  if (left >= right) return;
  if (m_visibleRects.empty()) return use(left, right);
  auto rect = m_visibleRects.begin() + m_firstRects[run.row - m_visible.top];
  for (; rect != m_visibleRects.end() && rect->top <= run.row && rect->left < right; ++rect)
    if (rect->right > left) use(std::max(left, rect->left), std::min(right, rect->right));
}

template<class Pixel> Pixel* Device::getPixel(std::int64_t x, std::int64_t row) const {
  return reinterpret_cast<Pixel*>(m_topRow + row * m_nextRow) + x;
}

// Calls use with the kind of pixels and the raster operation as template arguments, so that nobody asks for them at
// each pixel.
template<class Use> void Device::withPixels(RasterOp rasterOperation, Use const& use) const {
  auto const withOperation = [&]<class Pixel>() {
    if (rasterOperation == R2_MASKPEN) use.template operator()<Pixel, R2_MASKPEN>();
    else if (rasterOperation == R2_NOTXORPEN) use.template operator()<Pixel, R2_NOTXORPEN>();
    else use.template operator()<Pixel, R2_COPYPEN>();
  };
  if (m_surface.bitsPerPixel == 32) withOperation.template operator()<Pixel32>();
  else withOperation.template operator()<Pixel24>();
}

}
