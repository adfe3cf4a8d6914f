/*
 * Paints a bitmap, or a part of it, over a parallelogram on the device, pixel by pixel of the
 * target. StretchBlt turns the logical rectangle into three device corners, and paintPicture
 * inverts that mapping, so each visible pixel looks up its place in the source and none is painted
 * twice or left as a hole. Depending on scale and operation, the colour is one source pixel or the
 * mean of several, and combinePictures then joins it with what the target holds.
 */
#include "platform/gdi/Device.h"
#include <array>
#include <cmath>

namespace gfx {
namespace {

// Mean of several pixels. Mixed pictures count each colour as far as it is opaque, so that clear pixels leave no dark
// edges.
class Mean {
public:
  explicit Mean(bool byOpacity) : m_byOpacity(byOpacity) {}
  void add(std::uint32_t word) {
    std::uint32_t const transparency = word >> 24, weight = m_byOpacity ? 255 - transparency : 1;
    m_transparency += transparency;
    m_weight += weight;
    for (int i = 0; i < 3; ++i) m_colors[i] += std::uint64_t(word >> 8 * i & 0xFF) * weight;
    ++m_count;
  }
  // Sums are divided with rounding to nearest. With byOpacity, opaque red 0x00FF0000 and clear
  // black 0xFF000000 give 0x80FF0000: half transparent, yet full red. If all pixels were clear,
  // the weight is 0; divide then answers 0 for the colours, and the transparency of 255 makes
  // combinePictures keep the target.
  std::uint32_t get() const {
    auto const divide = [](std::uint64_t sum, std::uint64_t by) { return by ? std::uint32_t((sum + by / 2) / by) : 0; };
    return divide(m_transparency, m_count) << 24 | divide(m_colors[2], m_weight) << 16 |
           divide(m_colors[1], m_weight) << 8 | divide(m_colors[0], m_weight);
  }

private:
  bool m_byOpacity;
  std::uint64_t m_colors[3] = {}, m_transparency = 0, m_weight = 0, m_count = 0;
};

std::uint32_t combinePictures(std::uint32_t target, std::uint32_t source, PictureOp operation) {
  switch (operation) {
  case SRCAND: return target & source;
  case SRCPAINT: return target | source;
  case SRCMIX: return source >> 24 == 0xFF ? target : mixColors(target, source, 255 - (source >> 24));
  default: return source;
  }
}

// Rows or columns of the source that fall on a pixel of the target: those whose middles lie in it, or the one under its
// middle
struct Stretch {
  // Shrinking to a third gives half = 1.5: middle 1.5 takes 0 to 2, middle 4.5 takes 3 to 5, so
  // neighbours share nothing. The range can't be empty as long as middle lies between low and
  // high, because the source pixel under it is then always included.
  Stretch(double middle, double half, int low, int high)
    : begin(half <= 0.5 ? int(std::floor(middle)) : std::max(int(std::ceil(middle - half - 0.5)), low)),
      end(half <= 0.5 ? begin + 1 : std::min(int(std::ceil(middle + half - 0.5)), high)) {}
  int begin, end;
};

template<class Pixel> Pixel const* getRow(CBitmap const& source, int row) {
  return reinterpret_cast<Pixel const*>(source.row(row));
}

// Picks the pixel type once for the whole picture, so that the inner loops are compiled for each
// format. With other depths use isn't called and nothing is painted.
template<class Use> void withSource(CBitmap const& source, Use const& use) {
  if (source.bitsPerPixel == 32) use.template operator()<Pixel32>();
  else if (source.bitsPerPixel == 24) use.template operator()<Pixel24>();
  else if (source.bitsPerPixel == 16) use.template operator()<Pixel16>();
}

}

void Device::paintPicture(Point const (&corners)[3], CBitmap const& source, CRect const& part,
                          PictureOp pictureOperation) {
  CRect const visible = getVisibleBox();
  if (visible.IsRectEmpty() || source.width == 0) return;
  // it must not read what it painted
  if (source.bits.data() == m_surface.bits) return paintPicture(corners, CBitmap(source), part, pictureOperation);

  // From the middles of pixels back to the source: column = part.left + dx * columnX + dy * columnY, the same for rows
  Point const origin = corners[0], right = corners[1], below = corners[2];
  // Twice the signed area of the triangle of the corners, the determinant of the mapping. Without
  // rotation the steps shrink to width / ax and height / by: 100 columns on 50 pixels give columnX
  // = 2.
  double const ax = right.x - origin.x, ay = right.y - origin.y, bx = below.x - origin.x, by = below.y - origin.y,
               area = ax * by - ay * bx;
  double const width = double(part.right) - part.left, height = double(part.bottom) - part.top;
  double const columnX = width * by / area, columnY = -width * bx / area, rowX = -height * ay / area,
               rowY = height * ax / area;
  // Corners on one line make the area 0 and the divisions infinite or NaN; such a picture covers
  // nothing.
  if (!std::isfinite(columnX + columnY + rowX + rowY)) return;
  // Only reading is limited to the bitmap. The scale still comes from the whole part, so a part
  // that sticks out leaves its share of the target untouched. A part with left > right is put in
  // order here, while its negative width mirrors the picture.
  CRect used;
  if (!used.IntersectRect({std::min(part.left, part.right), std::min(part.top, part.bottom),
                           std::max(part.left, part.right), std::max(part.top, part.bottom)},
                          {0, 0, source.width, source.height}))
    return;

  // Half the distance in the source between neighbouring target pixels. Above 0.5, single lookups
  // would skip source pixels.
  double const halfColumn = std::max(std::abs(columnX), std::abs(columnY)) / 2,
               halfRow = std::max(std::abs(rowX), std::abs(rowY)) / 2;
  bool const takesMean =
      (halfColumn > 0.5 || halfRow > 0.5) && (pictureOperation == SRCCOPY || pictureOperation == SRCMIX);
  bool const isUnscaled = columnX == 1 && columnY == 0 && rowX == 0 && rowY == 1;

  // Rows and columns of the box around the parallelogram
  auto const toPixel = [](double value, int low, int high) { return int(std::clamp<double>(value, low, high)); };
  // The fourth corner is right + (bx, by); a rotated picture may have its extreme there.
  auto const [left, last] = std::minmax({origin.x, right.x, below.x, right.x + bx});
  auto const [top, bottom] = std::minmax({origin.y, right.y, below.y, right.y + by});
  Run run{0, toPixel(std::floor(left), visible.left, visible.right),
          toPixel(std::ceil(last), visible.left, visible.right)};
  int const firstRow = toPixel(std::floor(top), visible.top, visible.bottom),
            endRow = toPixel(std::ceil(bottom), visible.top, visible.bottom);

  // The raster operation of the context is left out on purpose of the painting: pictureOperation
  // alone decides how colours meet.
  withPixels(R2_COPYPEN, [&]<class Pixel, RasterOp>() {
    withSource(source, [&]<class SourcePixel>() {
      auto const paintRow = [&](int from, int to) {
        Pixel* const pixels = getPixel<Pixel>(0, run.row);
        double const dy = run.row + 0.5 - origin.y;
        // Whole steps of one pixel allow a constant offset for the row. For part.left = 10 and
        // origin.x = 100.25 the shift is floor(-89.75) = -90, so pixel 100 shows column 10, the
        // same one that the general formula finds.
        if (isUnscaled) {
          double const shift = std::floor(part.left + 0.5 - origin.x), row = std::floor(part.top + dy);
          if (row < used.top || row >= used.bottom) return;
          SourcePixel const* const sourceRow = getRow<SourcePixel>(source, int(row));
          int const end = toPixel(used.right - shift, from, to);
          for (int x = toPixel(used.left - shift, from, to); x < end; ++x)
            pixels[x] = combinePictures(pixels[x], sourceRow[x + int(shift)], pictureOperation);
          return;
        }
        for (int x = from; x < to; ++x) {
          double const dx = x + 0.5 - origin.x, column = part.left + dx * columnX + dy * columnY,
                       row = part.top + dx * rowX + dy * rowY;
          // The box also holds pixels outside a rotated parallelogram; they are skipped here. As
          // used starts at 0 or above, the casts to int below round down and stay inside the
          // bitmap.
          if (!(column >= used.left && column < used.right && row >= used.top && row < used.bottom)) continue;
          if (!takesMean) {
            pixels[x] =
                combinePictures(pixels[x], getRow<SourcePixel>(source, int(row))[int(column)], pictureOperation);
            continue;
          }
          Stretch const columns(column, halfColumn, used.left, used.right), rows(row, halfRow, used.top, used.bottom);
          Mean mean(pictureOperation == SRCMIX);
          for (int r = rows.begin; r < rows.end; ++r)
            for (int c = columns.begin; c < columns.end; ++c) mean.add(getRow<SourcePixel>(source, r)[c]);
          pixels[x] = combinePictures(pixels[x], mean.get(), pictureOperation);
        }
      };
      for (run.row = firstRow; run.row < endRow; ++run.row) withVisible(run, paintRow);
    });
  });
}

}

// The far corners are added up as double, because x + cx may exceed an int. Negative cx or cy need
// no special case: the signs go into the inverse mapping.
void CDC::StretchBlt(int x, int y, int cx, int cy, CBitmap const& source, CRect const& part, PictureOp operation) {
  gfx::Device::record("StretchBlt", x, y, cx, cy, part, operation);
  gfx::Map const& map = m_device->map;
  m_device->paintPicture({map.exact(x, y), map.exact(double(x) + cx, y), map.exact(x, double(y) + cy)}, source, part,
                         operation);
}
