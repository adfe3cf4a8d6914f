// Draws a stand-in for each built-in bitmap that has no picture yet: 16 x 16 pixels, a simple figure or the initials of
// its name.
#include "platform/foundation/AString.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"
#include "platform/gdi/ImageFile.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Files.h"
#include <cctype>
#include <cstdio>
#include <string>
#include <vector>

namespace {

constexpr int size = 16;
// A COLORREF holds blue, green and red from the high byte to the low one, so the key is a teal and
// the ink a dark blue.
constexpr COLORREF keyColor = 0x808000, ink = 0x602000, paper = 0xFFFFFF;  // the key colour isn't drawn

// The list is built from the .def file, each entry giving its name as a string, so a bitmap added
// there is picked up here without a change.
constexpr char const* names[] = {
#define BITMAP_TYPE(name, id) #name,
#include "GNodes/Controls/BitmapTypes.def"
#undef BITMAP_TYPE
};

// With any number of points other than two, they are the corners of a polygon.
struct Figure {
  std::string_view name;
  std::vector<CPoint> points;  // two: the box of an ellipse
  bool filled = false;
};

// Names stand without their Bitmap_Graphics_ prefix and must match in full: DragSmall doesn't fall
// back to Drag. y counts downwards, so Triangle has its tip at y = 2 and TriangleDown at y = 14.
std::vector<Figure> const figures = {
    {"ArrowLR", {{1, 8}, {5, 4}, {5, 7}, {11, 7}, {11, 4}, {15, 8}, {11, 12}, {11, 9}, {5, 9}, {5, 12}}, true},
    {"ArrowUD", {{8, 1}, {12, 5}, {9, 5}, {9, 11}, {12, 11}, {8, 15}, {4, 11}, {7, 11}, {7, 5}, {4, 5}}, true},
    {"Connector", {{3, 3}, {13, 13}}},
    {"Drag", {{3, 3}, {13, 13}}, true},
    {"DragSmall", {{5, 5}, {11, 11}}, true},
    {"DragSquare", {{3, 3}, {13, 3}, {13, 13}, {3, 13}}, true},
    {"FilledSquare", {{4, 4}, {12, 4}, {12, 12}, {4, 12}}, true},
    {"Minus", {{2, 6}, {14, 6}, {14, 9}, {2, 9}}, true},
    {"OpenCircle", {{4, 4}, {12, 12}}},
    {"OpenCircleBig", {{2, 2}, {14, 14}}},
    {"OpenCircleBig2", {{1, 1}, {15, 15}}},
    {"Plus",
     {{6, 2}, {9, 2}, {9, 6}, {13, 6}, {13, 9}, {9, 9}, {9, 13}, {6, 13}, {6, 9}, {2, 9}, {2, 6}, {6, 6}},
     true},
    {"SnapCenter", {{2, 2}, {14, 14}}},
    {"SnapEndpoint", {{3, 3}, {13, 3}, {13, 13}, {3, 13}}},
    {"SnapMidpoint", {{8, 3}, {14, 13}, {2, 13}}},
    {"SnapQuadrant", {{8, 2}, {14, 8}, {8, 14}, {2, 8}}},
    {"Square", {{2, 2}, {14, 2}, {14, 14}, {2, 14}}},
    {"Triangle", {{8, 2}, {14, 13}, {2, 13}}, true},
    {"TriangleDown", {{2, 3}, {14, 3}, {8, 14}}, true},
    {"Warning", {{8, 1}, {15, 14}, {1, 14}}},
};

// These have transparency of their own instead of a key colour.
bool hasAlpha(std::string_view name) { return name == "Connector" || name == "DragSquare" || name == "Warning"; }

// The outline comes from the pen that the caller has selected. Figures that aren't filled get a
// paper inside, which covers the key colour there.
void drawFigure(CDC& dc, Figure const& figure) {
  CBrush brush(figure.filled ? ink : paper);
  dc.SelectObject(&brush);
  if (figure.points.size() == 2)
    dc.Ellipse({figure.points[0].x, figure.points[0].y, figure.points[1].x, figure.points[1].y});
  else dc.Polygon(figure.points.data(), int(figure.points.size()));
}

// The first and the last capital or digit
void drawInitials(CDC& dc, std::string_view name) {
  std::u16string initials;
  // From the third hit on, the second letter is replaced: SnapWorkPlane would give S, SW and then
  // SP. A name with a single capital gives one letter.
  for (char const c : name)
    if (std::isupper(c) || std::isdigit(c))
      (initials.size() < 2 ? initials.append(1, c) : initials.replace(1, 1, 1, c));
  // A filled plate as background for the light letters. It leaves the top and bottom rows in the
  // key colour.
  drawFigure(dc, {"", {{0, 1}, {15, 1}, {15, 14}, {0, 14}}, true});
  LOGFONTW font;
  // A negative height asks for the size of the characters without their internal leading. At a
  // width of about 5, two letters take some 10 of the 16 pixels.
  font.lfHeight = -11;
  font.lfWidth = 5;
  font.lfWeight = 700;
  CFont narrow(font);
  dc.SelectObject(&narrow);
  // Otherwise the text would paint a box in the background colour over the plate.
  dc.SetBkMode(TRANSPARENT);
  dc.SetTextColor(paper);
  // Makes (8, 12) the middle of the baseline, so one letter is centred just as two are.
  dc.SetTextAlign(TA_CENTER | TA_BASELINE);
  dc.ExtTextOutW(8, 12, initials);
}

bool draw(std::string_view name, AString const& path) {
  CBitmap plain;
  ARasterImage withAlpha(size, size);
  plain.CreateDIBSection(size, size, 24);
  withAlpha.clean({0, 0, size, size}, true, 0);
  CDC dc;
  dc.SelectObject(hasAlpha(name) ? withAlpha.getBitmap() : &plain);
  // Whatever the figure leaves uncovered keeps this colour and so isn't drawn later.
  if (!hasAlpha(name)) dc.FillSolidRect({0, 0, size, size}, keyColor);
  CPen pen(1, ink);
  dc.SelectObject(&pen);

  Figure const* figure = nullptr;
  for (Figure const& each : figures)
    if (each.name == name) figure = &each;
  if (figure) drawFigure(dc, *figure);
  else drawInitials(dc, name);
  return hasAlpha(name) ? withAlpha.save(path) : gfx::saveImageFile(plain, path, gfx::ImageFormat::Png);
}

}

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fprintf(stderr, "usage: draw_missing_bitmaps FOLDER\n");
    return 2;
  }
  for (std::string const name : names) {
    AString const path((argv[1] + ("/" + name) + ".png").c_str());
    if (FileUtil::fileExists(path)) continue;
    // The file keeps the full name, while the figure is looked up without the prefix. Only the
    // prefix's length is used, and substr throws for a name shorter than that.
    if (!draw(std::string_view(name).substr(std::string_view("Bitmap_Graphics_").size()), path)) {
      std::fprintf(stderr, "cannot write %s\n", path.toUtf8().c_str());
      return 1;
    }
  }
}
