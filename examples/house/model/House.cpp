/*
 * Draws the floor plan of one house into a model, from tables of shapes in the coordinates of the
 * house. Pieces that can be repeated become instances of symbols, each with its own
 * transformation, while walls, openings, site and grid are drawn as elements of their own. The
 * place passed to addHouse is applied last to everything, so a model can take many houses, turned
 * or mirrored. Elements are added from the bottom to the top, and that order matters for what
 * covers what.
 */
#include "examples/house/model/House.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Placement/GArray.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "examples/house/model/PlanStyles.h"
#include "examples/house/model/Walls.h"
#include <algorithm>
#include <numbers>

namespace {

#include "examples/house/model/Furniture.inc"

// A piece of furniture, and where it stands
struct Placed {
  // Only a view: the shapes have to outlast it.
  std::span<Shape const> shapes;
  double x, y;
  double angle = 0;         // degrees
  bool isMirrored = false;  // left becomes right, before it is turned
  double scale = 1;
  // With noColor the piece keeps the color of its style.
  COLORREF color = gfx::noColor;  // of this piece alone
  // Works from the inside out: mirror and scale, turn, then move. For the mirrored sofa at (12,
  // 4.4), turned by 180 degrees, the point (1, 0) goes to (-1, 0), back to (1, 0) and lands on
  // (13, 4.4). Moving first would swing the piece round the origin of the house.
  Trf trf() const {
    Trf turned;
    turned.setToRotation(XYZ(0, 0, 1), angle * std::numbers::pi / 180);
    return Trf::concatTrf(Trf(XYZ(x, y, 0)), Trf::concatTrf(turned, Trf(XYZ(isMirrored ? -scale : scale, 0, 0),
                                                                        XYZ(0, scale, 0), XYZ(0, 0, scale), XYZ())));
  }
};
// The color of the sofa is a COLORREF, with red in the lowest byte: red 0xD0, green 0x60, blue
// 0x20.
constexpr Placed furniture[] = {
    {sofa, 12, 4.4, 180, true, 1, 0x2060D0},
    {armchair, 12.4, 5.6, 90},
    {armchair, 19, 8.6, 270},
    {coffeeTable, 13.7, 6},
    {shelf, 13, 15.8},
    {desk, 3.6, 11.8, 90},
    {diningTable, 5.4, 20.4},
    {chair, 6.2, 19.8, 180, true},
    {chair, 8.2, 19.8, 180, true},
    {chair, 10.2, 19.8, 180, true},
    {chair, 6.2, 24.1},
    {chair, 8.2, 24.1},
    {chair, 10.2, 24.1},
    {chair, 12.4, 21.3, 270, true},
    {bed, 34.8, 7.9, 180, true},
    {nightTable, 33, 1.1},
    {nightTable, 42, 1.1, 0, true},
    {wardrobe, 32.5, 1.1, 90},
    {wardrobe, 38.9, 17.9},
    {singleBed, 41.6, 24},
    {singleBed, 30.6, 27.6, 270, true},
    {desk, 35, 22.9, 180, true},
};
constexpr Placed fixtures[] = {{counter, 22.6, 31, 180}, {sink, 16.4, 29.2}, {stove, 20.6, 24.6},
                               {fridge, 20.4, 21.7},     {tub, 32.6, 17.4},  {toilet, 36.9, 13.5},
                               {basin, 34, 13.5}};
constexpr Placed plants[] = {{tree, -8, 38},
                             {tree, 9, 41, 40, false, 0.8},
                             {tree, 52, 36, 75, true, 1.2},
                             {tree, -8, -11, 20, true},
                             {tree, 16, -11, 110, false, 1.3},
                             {tree, 2, -8, 200, false, 0.7},
                             {tree, 54, 14, 160, false, 0.9}};
constexpr Placed cars[] = {{car, 47, -16.6, 90}};

// As long as the stairs are wide, 26.4 - 23 = 3.4, and drawn from its own origin, since the array
// below places it.
constexpr Shape tread[] = {line(0, 0, 3.4, 0)};
// The outline, and an arrow along the middle, (23 + 26.4) / 2 = 24.7, with a circle where it
// starts.
constexpr Shape stairs[] = {box(23, 21, 26.4, 30.6), line(24.7, 21.4, 24.7, 29.8), line(24.7, 29.8, 24.35, 29),
                            line(24.7, 29.8, 25.05, 29), circle(24.7, 21.4, 0.15)};

constexpr Shape gridLines[] = {line(0.5, -6, 0.5, 37),   line(22.8, -6, 22.8, 37), line(30.2, -6, 30.2, 37),
                               line(45.5, -6, 45.5, 37), line(-6, 0.5, 51, 0.5),   line(-6, 17.2, 51, 17.2),
                               line(-6, 31.5, 51, 31.5)};
// Each centre is one radius beyond the end of its line, as 37 + 1.1 = 38.1 and -6 - 1.1 = -7.1, so
// the circle just touches it. Lines and heads have to be moved together.
constexpr Shape gridHeads[] = {circle(0.5, 38.1, 1.1),  circle(22.8, 38.1, 1.1), circle(30.2, 38.1, 1.1),
                               circle(45.5, 38.1, 1.1), circle(-7.1, 0.5, 1.1),  circle(-7.1, 17.2, 1.1),
                               circle(-7.1, 31.5, 1.1)};

constexpr Shape site[] = {box(-12, -18, 58, 44), line(25, 0, 25, -25),  line(28.4, 0, 28.4, -25),
                          line(38, -1, 38, -25), line(50, -1, 50, -25), line(38, -1, 50, -1)};
constexpr Shape ceiling[] = {line(1, 1, 22.6, 17), line(1, 17, 22.6, 1), line(23, 1, 30, 31), line(30.4, 1, 45, 13),
                             line(30.4, 13, 45, 1)};

// The outline of them all, without the gaps
std::vector<Shape> drawWalls() {
  // Takes the outline from the solid of the walls, so that corners and openings are already worked
  // out there. Only faces that look up are used; the sides would give the same lines again.
  std::vector<Shape> outline;
  Owner<Body> const body = makeWallsInPlan();
  for (GFaceIter face(body.get(), false, false); !face.isDone(); face.increment()) {
    XYZ normal;
    face.data()->evaluateAtReferencePoint(nullptr, nullptr, normal.data());
    // The normal has z = 1 on top, 0 on the sides and -1 below; half way leaves room for rounding.
    if (normal.z < 0.5) continue;
    for (ConstGEdgeIter edge(face.data()); !edge.isDone(); edge.increment()) {
      XYZ from, to;
      // Only the ends are taken, so each edge is drawn as a straight line.
      edge.data()->getEndsXyz(from.data(), to.data());
      outline.push_back(line(from.x, from.y, to.x, to.y));
    }
  }
  return outline;
}

std::vector<Shape> drawWindow(Rect const& gap) {
  auto const& [x0, y0, x1, y1] = gap;
  double const x = (x0 + x1) / 2, y = (y0 + y1) / 2, halfGlass = 0.1;
  // The longer side of the gap tells which way the wall runs, and the glass follows it. The gap
  // (2, 0, 6, 0.5) is level and gets a glass from (2, 0.15) to (6, 0.35).
  bool const isLevel = x1 - x0 > y1 - y0;
  return {box(x0, y0, x1, y1),
          isLevel ? box(x0, y - halfGlass, x1, y + halfGlass) : box(x - halfGlass, y0, x + halfGlass, y1)};
}

// The leaf is as long as the gap and turns about (x, y). For a width of 3 and an open angle of 90
// degrees it ends at (x, y + 3).
std::vector<Shape> drawDoor(Door const& door) {
  double const width = std::max(door.gap.x1 - door.gap.x0, door.gap.y1 - door.gap.y0),
               open = door.openAngle * std::numbers::pi / 180;
  // The arc is given from the smaller angle to the larger, whichever way the door opens.
  return {line(door.x, door.y, door.x + width * std::cos(open), door.y + width * std::sin(open)),
          arc(door.x, door.y, width, std::min(door.closedAngle, door.openAngle),
              std::max(door.closedAngle, door.openAngle))};
}

}

void addHouse(Model& model, Trf const& place) {
  // Measures the element after drawing, when its shapes are there. The place is worked into the
  // shapes here, unlike with instances, which carry it in their transformation.
  auto const add = [&](std::span<Shape const> shapes, ElementId category) {
    GElement* const element = model.addElement();
    draw(*element, shapes, place, styleOf(category));
    measure(element);
    return element;
  };

  auto const addPieces = [&](std::span<Placed const> pieces, ElementId category) {
    for (Placed const& piece : pieces) {
      GElement* const symbol = model.getSymbol(piece.shapes, styleOf(category));
      // The piece is set into the house first, then the house into its place; the other way round,
      // a mirrored house would have its furniture outside.
      GElement* const element = model.addInstance(symbol, Trf::concatTrf(place, piece.trf()));
      if (piece.color != gfx::noColor) model.setColor(element, piece.color);
    }
  };

  add(site, OST_Site);
  addPieces(furniture, OST_Furniture);
  addPieces(fixtures, OST_PlumbingFixtures);
  addPieces(plants, OST_Planting);
  addPieces(cars, OST_Parking);

  GElement* const flight = add(stairs, OST_Stairs);
  SymbolInfo const firstTread(model.getSymbol(tread, styleOf(OST_Stairs)),
                              Trf::concatTrf(place, Trf(XYZ(23, 21.8, 0))));
  GArray* const treads = new GArray(&firstTread);
  *treads->getStepTrfForWrite() = Trf(XYZ(0, 0.8, 0));
  // Steps of 0.8 from 21.8 put the last of the eleven at 21.8 + 10 * 0.8 = 29.8, one step short of
  // the end of the stairs at 30.6.
  treads->setNumInstances(11);
  flight->attachSubNode(treads, -1);
  // The first measuring, in add, came before the treads were attached.
  measure(flight);

  // what is cut through lies above the rest
  static std::vector<Shape> const wallOutline = drawWalls();
  // The outline is static: worked out in the first call, in coordinates of the house, and reused
  // for all later houses. It must therefore not depend on the place.
  add(wallOutline, OST_Walls);
  for (Rect const& window : windows) add(drawWindow(window), OST_Windows);
  for (Door const& door : doors) add(drawDoor(door), OST_Doors);
  add(ceiling, OST_Ceilings);
  add(gridLines, OST_Grids);
  add(gridHeads, OST_GridHeads);
}
