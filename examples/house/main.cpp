#include "GraphUtil/Display/GraphicsLibrary.h"
#include "examples/house/model/House.h"
#include "examples/house/model/HouseBodies.h"
#include "examples/house/model/PlanDetails.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/ModelPicture.h"
#include "examples/house/views/PlanPicture.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/RasterImage.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>

// house           draws a house: its floor plan, with hidden lines, and in the sun
// house 40        draws the plan of a town of 40 houses into town.png
int main(int argc, char** argv) {
  int const numHouses = argc > 1 ? std::atoi(argv[1]) : 1;
  if (numHouses < 1 || argc > 2) {
    std::fprintf(stderr, "usage: %s [number of houses]\n", argv[0]);
    return 2;
  }
  InitGraphicsDLL();

  // Plots of 70 x 62 feet in rows; every second house is mirrored.
  Model model;
  bool const isTown = numHouses > 1;
  if (!isTown) addHatches(model);
  int const columns = int(std::ceil(std::sqrt(numHouses))), rows = (numHouses + columns - 1) / columns;
  for (int i = 0; i < numHouses; ++i) {
    bool const isMirrored = i % columns % 2;
    XYZ const corner(i % columns * 70 + (isMirrored ? 46 : 0), i / columns * -62, 0);
    model.addHouse(Trf({isMirrored ? -1.0 : 1.0, 0, 0}, {0, 1, 0}, {0, 0, 1}, corner));
  }

  double const scale = isTown ? std::max(96.0, columns * 40.0) : 48;
  int const width = int((columns * 70 + 6) * 1152 / scale), height = int((rows * 62 + 6) * 1152 / scale);
  XYZ const center(columns * 35 - 12, 44 - rows * 31, 0);

  if (!isTown) addLabels(model, scale);

  ARasterImage picture(width, height);
  PlanPicture plan(model, width, height, scale, center);
  char const* const file = isTown ? "town.png" : "house.png";
  if (plan.draw(&picture) != GRR_GoOn || !picture.save(file)) {
    std::fprintf(stderr, "%s can't be drawn.\n", file);
    return 1;
  }
  std::printf("%s: %d x %d pixels, %d elements\n", file, width, height, model.getElements().size());
  if (isTown) return 0;

  Model bodies;
  addBodies(bodies);
  constexpr int w = 1600, h = 1000;
  XYZ const eye(-50, -75, 38), target(23, 12, 4);
  struct {
    char const* file;
    ModelPicture::Style style;
    bool isPerspective;
  } const views[] = {{"house-hidden.png", ModelPicture::HiddenLines, false},
                     {"house-shaded.png", ModelPicture::Shaded, true}};
  for (auto const& [name, style, isPerspective] : views) {
    ARasterImage image(w, h);
    Camera const camera(w, h, eye, target, isPerspective ? 18 : 17, isPerspective);
    if (!ModelPicture(bodies, camera, w, h, style).draw(&image) || !image.save(name)) {
      std::fprintf(stderr, "%s can't be drawn.\n", name);
      return 1;
    }
    std::printf("%s: %d x %d pixels, %d elements\n", name, w, h, bodies.getElements().size());
  }
}
