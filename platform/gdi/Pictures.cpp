/*
 * Paints a part of a bitmap into the parallelogram that three corners span on the device.
 * CDC::StretchBlt maps its logical rectangle to these corners, and paintPicture computes for each
 * visible target pixel the place in the source it comes from. When a copied or mixed picture
 * shrinks, Stretch picks the source pixels under a target pixel and Mean averages them.
 * combinePictures then joins the result with what is there.
 */
#include "platform/gdi/Device.h"
#include <array>
#include <cmath>

namespace gfx {
namespace {

// Mean of several pixels. Mixed pictures count each colour as far as it is opaque, so that clear pixels leave no dark edges.
class Mean {
public:
  explicit Mean(bool byOpacity) : m_byOpacity(byOpacity) {}
  void add(std::uint32_t word) {
    std::uint32_t const transparency = word >> 24, weight = m_byOpacity ? 255 - transparency : 1;
    m_transparency += transparency;
    m_weight += weight;
    for (int i = 0; i < 3; ++i) m_colours[i] += std::uint64_t(word >> 8 * i & 0xFF) * weight;
    ++m_count;
  }
  std::uint32_t get() const {
    // Rounded to the nearest, and 0 when the weights add up to 0, as for the colours of clear
    // pixels alone. By opacity, 0x00FF0000 and 0xFF000000 give 0x80FF0000: half transparent, but
    // still full red.
    auto const divide = [](std::uint64_t sum, std::uint64_t by) { return by ? std::uint32_t((sum + by / 2) / by) : 0; };
    return divide(m_transparency, m_count) << 24 | divide(m_colours[2], m_weight) << 16 | divide(m_colours[1], m_weight) << 8 | divide(m_colours[0], m_weight);
  }

private:
  bool m_byOpacity;
  std::uint64_t m_colours[3] = {}, m_transparency = 0, m_weight = 0, m_count = 0;
};

std::uint32_t combinePictures(std::uint32_t target, std::uint32_t source, PictureOp operation) {
  switch (operation) {
    case SRCAND: return target & source;
    case SRCPAINT: return target | source;
    case SRCMIX: return source >> 24 == 0xFF ? target : mixColours(target, source, 255 - (source >> 24));
    default: return source;
  }
}

// Rows or columns of the source that fall on a pixel of the target: those whose middles lie in it, or the one under its middle
struct Stretch {
  // With middle 3 and half 1.5 the pixels 1 to 3 count, as their middles 1.5, 2.5 and 3.5 lie from
  // 1.5 up to, but not including, 4.5. A half of at most 0.5 takes one pixel and ignores low and
  // high, so the middle must already lie between them.
  Stretch(double middle, double half, int low, int high)
    : begin(half <= 0.5 ? int(std::floor(middle)) : std::max(int(std::ceil(middle - half - 0.5)), low)),
      end(half <= 0.5 ? begin + 1 : std::min(int(std::ceil(middle + half - 0.5)), high)) {}
  int begin, end;
};

}

void Device::paintPicture(Point const (&corners)[3], CBitmap const& source, CRect const& part, PictureOp pictureOperation) {
  CRect const visible = getVisibleBox();
  if (visible.IsRectEmpty() || source.width == 0) return;
  if (source.bits.data() == m_surface.bits) return paintPicture(corners, CBitmap(source), part, pictureOperation);   // it must not read what it painted

  // From pixels back to the source: column = columnStart + x * columnX + y * columnY, the same for rows
  Point const origin = corners[0], right{corners[1].x - origin.x, corners[1].y - origin.y}, down{corners[2].x - origin.x, corners[2].y - origin.y};
  // The mapping is inverted by way of the cross product of the two edges. A part of 10 by 10 over
  // the edges (20, 0) and (0, 10) has area 200, columnX 0.5 and rowY 1, so each column fills two
  // pixels. A part with swapped sides gives negative steps and a mirrored picture.
  double const area = right.x * down.y - right.y * down.x, width = double(part.right) - part.left, height = double(part.bottom) - part.top;
  double const columnX = width * down.y / area, columnY = -width * down.x / area, rowX = -height * right.y / area, rowY = height * right.x / area;
  // Edges that enclose no area divide by 0, which shows here as infinity or NaN.
  if (!std::isfinite(columnX + columnY + rowX + rowY)) return;
  double const halfColumn = std::max(std::abs(columnX), std::abs(columnY)) / 2, halfRow = std::max(std::abs(rowX), std::abs(rowY)) / 2;

  // Only the test in the loop uses the cut part. The steps still start at part.left and part.top,
  // so cutting neither shifts nor scales the picture.
  CRect used;
  if (!used.IntersectRect({std::min(part.left, part.right), std::min(part.top, part.bottom), std::max(part.left, part.right), std::max(part.top, part.bottom)},
        {0, 0, source.width, source.height})) return;

  auto const [left, last] = std::minmax({origin.x, corners[1].x, corners[2].x, corners[1].x + down.x});
  auto const [top, bottom] = std::minmax({origin.y, corners[1].y, corners[2].y, corners[1].y + down.y});
  // Clamped while still a double, as converting one beyond the range of int is undefined.
  auto const toPixel = [](double value, int low, int high) { return int(std::clamp<double>(value, low, high)); };
  // SRCAND and SRCPAINT work on single bits, where the mean of a black and a white mask pixel
  // would keep only some of them. They take one source pixel even when shrinking.
  bool const isSingle = halfColumn <= 0.5 && halfRow <= 0.5, takesMean = !isSingle && (pictureOperation == SRCCOPY || pictureOperation == SRCMIX);
  Run run{0, toPixel(std::floor(left), visible.left, visible.right), toPixel(std::ceil(last), visible.left, visible.right)};
  int const end = toPixel(std::ceil(bottom), visible.top, visible.bottom);
  withPixels(R2_COPYPEN, [&]<class Pixel, RasterOp>() {
    for (run.row = toPixel(std::floor(top), visible.top, visible.bottom); run.row < end; ++run.row)
      withVisible(run, [&](int from, int to) {
        Pixel* const pixels = getPixel<Pixel>(0, run.row);
        for (int x = from; x < to; ++x) {
          double const dx = x + 0.5 - origin.x, dy = run.row + 0.5 - origin.y;
          double const column = part.left + dx * columnX + dy * columnY, row = part.top + dx * rowX + dy * rowY;
          if (!(column >= used.left && column < used.right && row >= used.top && row < used.bottom)) continue;
          if (!takesMean) {
            pixels[x] = combinePictures(pixels[x], source.pixel(int(column), int(row)), pictureOperation);
            continue;
          }
          Stretch const columns(column, halfColumn, used.left, used.right), rows(row, halfRow, used.top, used.bottom);
          Mean mean(pictureOperation == SRCMIX);
          for (int r = rows.begin; r < rows.end; ++r)
            for (int c = columns.begin; c < columns.end; ++c) mean.add(source.pixel(c, r));
          pixels[x] = combinePictures(pixels[x], mean.get(), pictureOperation);
        }
      });
  });
}

}

void CDC::StretchBlt(int x, int y, int cx, int cy, CBitmap const& source, CRect const& part, PictureOp operation) {
  gfx::Device::record("StretchBlt", x, y, cx, cy, part, operation);
  gfx::Map const& map = m_device->map;
  // A negative cx or cy mirrors the picture. The sums are made as doubles, since x + cx could
  // overflow an int.
  m_device->paintPicture({map.exact(x, y), map.exact(double(x) + cx, y), map.exact(x, double(y) + cy)}, source, part, operation);
}
