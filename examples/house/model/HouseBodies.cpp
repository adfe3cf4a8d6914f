#include "examples/house/model/HouseBodies.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "examples/house/model/Model.h"
#include "examples/house/model/PlanStyles.h"
#include "examples/house/model/Walls.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double ground = -1, wallHeight = 9, sill = 3, head = 7;  // of windows; doors are as high

// What was cut shows its own dark face; glass stays clear.
GNode* finish(Owner<Body> body, HouseMaterial material, double cut) {
  body->hideSeams();
  body->setGStyleId(styleOf(OST_WallsProjectionOutlines));
  for (GFaceIter it(body.get(), false, false); !it.isDone(); it.increment()) {
    XYZ point;
    it.data()->evaluateAtReferencePoint(point.data(), nullptr, nullptr);
    bool const isCut = point.z > cut - 0.001 && material != Glass;
    it.data()->setRenderStyleId(ElementId(isCut ? CutOpen : material));
  }
  return body.release();
}

Owner<Body> makeBlock(XYZ const& low, XYZ const& high) {
  return extrude({{{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}}}, Trf(XYZ(0, 0, low.z)),
                 high.z - low.z);
}

// What fills a gap in a wall: as thin as a pane, in the middle
Owner<Body> makePane(Rect const& gap, double bottom, double top) {
  constexpr double halfPane = 0.1;
  double const x = (gap.x0 + gap.x1) / 2, y = (gap.y0 + gap.y1) / 2;
  return gap.x1 - gap.x0 > gap.y1 - gap.y0 ? makeBlock({gap.x0, y - halfPane, bottom}, {gap.x1, y + halfPane, top})
                                           : makeBlock({x - halfPane, gap.y0, bottom}, {x + halfPane, gap.y1, top});
}

// Courses all along the wall, and joints, which move by half a brick from each course to the next
FillPattern makeBrickwork() {
  constexpr double length = 4 / 3.0, height = 2 / 3.0, up = std::numbers::pi / 2;
  double const origin[2] = {0, 0}, toNextJoint[2] = {height, length / 2};
  Arr<double> joint{height, height};
  OwnerArr<FillGrid> grids;
  grids.append(Owner(new FillGrid(0, height)));
  grids.append(Owner(new FillGrid(up, origin, toNextJoint, joint)));
  return {"Bricks", FillPatternTarget::Model, 0, grids, 1, FillPatternHostOrientation::ToHost};
}

// Hatches the faces of a body that are wanted, by a point close before them and their normal. Lines run level.
template<class Wanted> void hatch(Body& body, FillPattern const& pattern, Wanted const& isWanted) {
  for (GFaceIter it(&body, false, false); !it.isDone(); it.increment()) {
    XYZ point, normal;
    it.data()->evaluateAtReferencePoint(point.data(), nullptr, normal.data());
    if (!isWanted(point + normal, normal)) continue;
    XYZ const level = XYZ(0, 0, 1).cross(normal);
    it.data()->getForegroundFillingForWrite()->placeFaceHatching(XYZ().data(), level.data(), 1, false, &pattern,
                                                                 ElementId(1), 0xA0A0A0, false);
  }
}

Owner<Body> makeBrickWalls(double top) {
  Owner<Body> body = makeWalls(top, sill, head);
  hatch(*body, makeBrickwork(), [](XYZ const& before, XYZ const& normal) {
    return normal.z == 0 && !Rect{0, 0, 46, 32}.contains(before.x, before.y);  // outside
  });
  return body;
}

// Lies on the walls, and reaches over them. It stands across the y axis and runs along x.
constexpr double ridge = 16, slope = 0.45, ridgeHeight = wallHeight + slope * ridge;
Trf acrossY(double x) { return {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {x, 0, 0}}; }
Owner<Body> makeRoof() {
  constexpr double eaves = 2, low = wallHeight - slope * eaves, thickness = 0.8;
  Owner<Body> body = extrude({{{-eaves, low},
                               {ridge, ridgeHeight},
                               {32 + eaves, low},
                               {32 + eaves, low + thickness},
                               {ridge, ridgeHeight + thickness},
                               {-eaves, low + thickness}}},
                             acrossY(-eaves), 46 + 2 * eaves);
  FillPattern const tiles("Tiles", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0, 1.2);
  hatch(*body, tiles, [](XYZ const&, XYZ const& normal) { return normal.z > 0.1; });
  return body;
}

// Level around the house, and rising on both sides farther away
double getTerrainHeight(double x, double y) {
  double const dx = std::max({-4 - x, 0.0, x - 50}), dy = std::max({-10 - y, 0.0, y - 36});
  double const away = std::min(std::hypot(dx, dy) / 20, 1.0);
  return ground + 1.8 * away * away * (3 - 2 * away) * (1 - std::cos((x - y) / 30));
}

GPolyMesh* makeTerrain() {
  constexpr int numCells = 24;
  constexpr Rect site{-20.5, -26, 63.5, 58};
  GPolyMesh* const terrain = new GPolyMesh;
  FacetedTopology& mesh = terrain->getFacetedTopologyForWrite(FTO_EdgeVisFlags);
  for (int row = 0; row <= numCells; ++row)
    for (int column = 0; column <= numCells; ++column) {
      double const x = std::lerp(site.x0, site.x1, double(column) / numCells),
                   y = std::lerp(site.y0, site.y1, double(row) / numCells);
      double const point[3] = {x, y, getTerrainHeight(x, y)};
      XYZ const normal(getTerrainHeight(x - 1, y) - getTerrainHeight(x + 1, y),
                       getTerrainHeight(x, y - 1) - getTerrainHeight(x, y + 1), 2);
      int const right = mesh.addPoint(point, normal.data(), true, nullptr, 2);
      if (row == 0 || column == 0) continue;
      int const left = right - 1, lowerRight = right - numCells - 1, lowerLeft = lowerRight - 1;
      // A bit for each side of a triangle that is drawn: all but the diagonals
      int const lowerHalf[3] = {lowerLeft, lowerRight, right}, upperHalf[3] = {lowerLeft, right, left};
      char const lowerSides = 0b011, upperSides = 0b110;
      mesh.addFacet(lowerHalf, nullptr, &lowerSides);
      mesh.addFacet(upperHalf, nullptr, &upperSides);
    }
  terrain->setGStyleId(styleOf(OST_Topography));
  terrain->setMaterialID(ElementId(Lawn));
  return terrain;
}

}

void addBodies(Model& model, double cut) {
  auto const add = [&](Owner<Body> body, HouseMaterial material) {
    model.addElement(finish(std::move(body), material, cut));
  };
  bool const hasRoof = cut > ridgeHeight;  // else it would still throw its shadow into the rooms
  double const top = std::min(head, cut);
  model.addElement(makeTerrain());
  add(makeBrickWalls(std::min(wallHeight, cut)), Plaster);
  for (Rect const& window : windows) add(makePane(window, sill, top), Glass);
  for (Door const& door : {doors[0], doors[7]}) add(makePane(door.gap, 0, top), Timber);  // to street and garden
  add(makeBlock({0, 0, ground}, {46, 32, 0}), Stone);

  if (hasRoof) {
    add(extrude({{{0, wallHeight}, {32, wallHeight}, {ridge, ridgeHeight}}}, acrossY(0), 46), Timber);  // the gables
    add(makeRoof(), Tiles);
  }

  // The porch. Its columns are one symbol, placed twice.
  constexpr double porchHeight = 7.3;
  add(makeBlock({22, -7, ground}, {31.4, 0, 0}), Stone);
  if (hasRoof) add(makeBlock({22, -7, porchHeight}, {31.4, 0, porchHeight + 0.5}), Timber);
  GElement* const column = model.addSymbol();
  column->attachSubNode(finish(cylinder(Trf(), 0.4, std::min(porchHeight, cut)), Stone, cut), -1);
  measure(column);
  for (double const x : {23.0, 30.4}) model.addInstance(column, Trf(XYZ(x, -6, 0)));
}
