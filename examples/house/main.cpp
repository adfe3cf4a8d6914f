#include "GraphUtil/Display/GraphicsLibrary.h"
#include "examples/house/model/House.h"
#include "examples/house/model/HouseBodies.h"
#include "examples/house/model/PlanDetails.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/ModelPicture.h"
#include "examples/house/views/PlanPicture.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Options.h"
#include <cmath>
#include <cstdio>

static bool save(char const* file, ARasterImage const& picture, Model const& model) {
  if (!picture.save(file)) return false;
  std::printf("%s: %d x %d pixels, %d elements\n", file, picture.getWidth(), picture.getHeight(), model.numElements());
  return true;
}

static bool drawPlan(char const* file, Model const& model, int width, int height, double scale, XYZ const& center) {
  ARasterImage picture(width, height);
  return PlanPicture(model, width, height, scale, center).draw(&picture) == GRR_GoOn && save(file, picture, model);
}

static bool drawHouse() {
  Model plan;
  addHatches(plan);
  addHouse(plan, Trf());
  addLabels(plan, 48);
  if (!drawPlan("house.png", plan, 1824, 1632, 48, XYZ(23, 13, 0))) return false;

  constexpr int width = 1600, height = 900;
  Model bodies;
  addBodies(bodies);
  ARasterImage hidden(width, height), shaded(width, height), section(width, height);
  Camera const fromAbove(width, height, XYZ(-50, -75, 38), XYZ(21, 15.5, 1), 13, false);
  Camera const fromGarden(width, height, XYZ(-21, -29, 13), XYZ(20, 11, 5), 21, true);
  Camera const fromRoof(width, height, XYZ(-8, -26, 40), XYZ(21, 13, 0), 21, true);
  Model open;
  addBodies(open, /*cut=*/4.98);  // in the plane of the section itself, its edges would be dotted
  Arr<double[3]> belowFiveFeet;
  for (XYZ const& p : {XYZ(0, 0, 5), XYZ(0, 0, -1)}) std::copy_n(p.data(), 3, *belowFiveFeet.extend());
  ModelPicture inTheSun(bodies, fromGarden, width, height, ModelPicture::Shaded);
  if (!inTheSun.draw(&shaded) || !save("house-shaded.png", shaded, bodies)) return false;
  inTheSun.highlight(inTheSun.pick(width / 2, height / 3));  // as after a click on the roof
  return inTheSun.draw(&shaded) && save("house-picked.png", shaded, bodies) &&
         ModelPicture(bodies, fromAbove, width, height, ModelPicture::HiddenLines).draw(&hidden) &&
         save("house-hidden.png", hidden, bodies) &&
         ModelPicture(open, fromRoof, width, height, ModelPicture::Shaded, belowFiveFeet).draw(&section) &&
         save("house-section.png", section, open);
}

// Plots of 70 x 62 feet, in rows with lanes between them; every second house is mirrored.
static bool drawTown(int numHouses) {
  constexpr int pitch = 69;  // of the rows
  int const columns = int(std::ceil(std::sqrt(numHouses))), rows = (numHouses + columns - 1) / columns;
  Model town;
  for (int i = 0; i < numHouses; ++i) {
    bool const isMirrored = i % columns % 2;
    XYZ const corner(i % columns * 70 + (isMirrored ? 46 : 0), i / columns * -pitch, 0);
    addHouse(town, Trf({isMirrored ? -1.0 : 1.0, 0, 0}, {0, 1, 0}, {0, 0, 1}, corner));
  }
  double const scale = std::max(96.0, columns * 40.0);
  int const width = 60 + int(columns * 70 * 1152 / scale), height = 60 + int(rows * pitch * 1152 / scale);
  getOptionsForWrite().gRepRejectPixels = 3;  // leaves small furniture out: it would be drawn as boxes and dots
  return drawPlan("town.png", town, width, height, scale, XYZ(columns * 35 - 12, 44 - rows * pitch / 2.0, 0));
}

// house           draws a house: its floor plan, in the sun, with its roof picked, with hidden lines, and cut open
// house 40        draws the plan of a town of 40 houses into town.png
int main(int argc, char** argv) {
  constexpr int most = 10'000;  // they take 0.6 GB and are 20 pixels wide
  int numHouses = 1;
  bool const isNumber = argc < 2 || AString(argv[1]).toInt(&numHouses);
  if (!isNumber || numHouses < 1 || numHouses > most || argc > 2) {
    std::fprintf(stderr, "usage: %s [number of houses, at most %d]\n", argv[0], most);
    return 2;
  }
  InitGraphicsDLL();
  if (numHouses == 1 ? drawHouse() : drawTown(numHouses)) return 0;
  std::fprintf(stderr, "Can't be drawn.\n");
  return 1;
}
