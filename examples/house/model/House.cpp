#include "examples/house/model/House.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "examples/house/model/Openings.h"
#include "examples/house/model/PlanStyles.h"
#include "platform/foundation/AString.h"
#include <algorithm>
#include <numbers>

namespace {

#include "examples/house/model/Furniture.inc"

constexpr Shape tread[] = {line(0, 0, 3.4, 0)};
constexpr Shape stairs[] = {box(23, 19.4, 26.4, 30.6), line(24.7, 19.9, 24.7, 29.8), line(24.7, 29.8, 24.35, 29),
                            line(24.7, 29.8, 25.05, 29), circle(24.7, 19.9, 0.15)};

constexpr Shape gridLines[] = {line(0.5, -6, 0.5, 37),   line(22.8, -6, 22.8, 37), line(30.2, -6, 30.2, 37),
                               line(45.5, -6, 45.5, 37), line(-6, 0.5, 51, 0.5),   line(-6, 17.2, 51, 17.2),
                               line(-6, 31.5, 51, 31.5)};
constexpr Shape gridHeads[] = {circle(0.5, 38.1, 1.1),  circle(22.8, 38.1, 1.1), circle(30.2, 38.1, 1.1),
                               circle(45.5, 38.1, 1.1), circle(-7.1, 0.5, 1.1),  circle(-7.1, 17.2, 1.1),
                               circle(-7.1, 31.5, 1.1)};

constexpr Shape site[] = {box(-12, -18, 58, 44), line(25, 0, 25, -25),  line(28.4, 0, 28.4, -25),
                          line(38, -1, 38, -25), line(50, -1, 50, -25), line(38, -1, 50, -1)};
constexpr Shape ceiling[] = {line(1, 1, 22.6, 17), line(1, 17, 22.6, 1), line(23, 1, 30, 31), line(30.4, 1, 45, 13),
                             line(30.4, 13, 45, 1)};

// The application's side of an instance: it knows the symbol.
class SymbolInfo : public InstInfoBase {
public:
  SymbolInfo(GElement* symbol, Trf const& trf) : m_symbol(symbol) { setTrf(trf); }
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new SymbolInfo(*this)); }
  GRep* getSymbolGRep(DBView const*) const override { return m_symbol; }
  AString getSymbolName() const override { return "Furniture"; }
private:
  GElement* m_symbol;
};

// What an architect draws of walls that were built together: the outline of them all, without the gaps.
std::vector<Shape> outlineOfWalls() {
  std::vector<double> xs, ys;
  auto const addEdges = [&](Rect const& r) {
    xs.insert(xs.end(), {r.x0, r.x1});
    ys.insert(ys.end(), {r.y0, r.y1});
  };
  for (Rect const& wall : walls) addEdges(wall);
  for (Rect const& window : windows) addEdges(window);
  for (Door const& door : doors) addEdges(door.gap);
  for (auto* edges : {&xs, &ys}) {
    std::sort(edges->begin(), edges->end());
    edges->erase(std::unique(edges->begin(), edges->end()), edges->end());
  }

  // Between neighbouring edges everything is either wall or not. Lines stand where the two meet, as long as they run
  // on.
  int const columns = int(xs.size()) - 1, rows = int(ys.size()) - 1;
  auto const isWall = [&](int column, int row) {
    if (column < 0 || row < 0 || column == columns || row == rows) return false;
    double const x = (xs[column] + xs[column + 1]) / 2, y = (ys[row] + ys[row + 1]) / 2;
    auto const covers = [&](Rect const& r) { return r.contains(x, y); };
    return std::ranges::any_of(walls, covers) && std::ranges::none_of(windows, covers) &&
           std::ranges::none_of(doors, covers, &Door::gap);
  };
  std::vector<Shape> outline;
  for (int column = 0; column <= columns; ++column)
    for (int row = 0, start = 0; row <= rows; ++row) {
      auto const side = [&](int r) { return isWall(column, r) - isWall(column - 1, r); };
      if (row > 0 && side(row) == side(row - 1)) continue;
      if (row > 0 && side(row - 1) != 0) outline.push_back(line(xs[column], ys[start], xs[column], ys[row]));
      start = row;
    }
  for (int row = 0; row <= rows; ++row)
    for (int column = 0, start = 0; column <= columns; ++column) {
      auto const side = [&](int c) { return isWall(c, row) - isWall(c, row - 1); };
      if (column > 0 && side(column) == side(column - 1)) continue;
      if (column > 0 && side(column - 1) != 0) outline.push_back(line(xs[start], ys[row], xs[column], ys[row]));
      start = column;
    }
  return outline;
}

std::vector<Shape> drawWindow(Rect const& gap) {
  auto const& [x0, y0, x1, y1] = gap;
  double const x = (x0 + x1) / 2, y = (y0 + y1) / 2, halfGlass = 0.1;
  bool const isLevel = x1 - x0 > y1 - y0;
  return {box(x0, y0, x1, y1),
          isLevel ? box(x0, y - halfGlass, x1, y + halfGlass) : box(x - halfGlass, y0, x + halfGlass, y1)};
}

std::vector<Shape> drawDoor(Door const& door) {
  double const width = std::max(door.gap.x1 - door.gap.x0, door.gap.y1 - door.gap.y0),
               open = door.openAngle * std::numbers::pi / 180;
  return {line(door.x, door.y, door.x + width * std::cos(open), door.y + width * std::sin(open)),
          arc(door.x, door.y, width, std::min(door.closedAngle, door.openAngle),
              std::max(door.closedAngle, door.openAngle))};
}

}

struct Model::Placed {
  std::span<Shape const> shapes;
  double x, y;
  double angle = 0;         // degrees
  bool isMirrored = false;  // left becomes right, before it is turned
  double scale = 1;
  COLORREF color = gfx::noColor;  // of this piece alone
  Trf trf() const {
    Trf turned;
    turned.setToRotation(XYZ(0, 0, 1), angle * std::numbers::pi / 180);
    return Trf::concatTrf(Trf(XYZ(x, y, 0)), Trf::concatTrf(turned, Trf(XYZ(isMirrored ? -scale : scale, 0, 0),
                                                                        XYZ(0, scale, 0), XYZ(0, 0, scale), XYZ())));
  }
};

void measure(GElement* element) { element->setBBox(static_cast<DBView const*>(nullptr)); }

GElement* Model::addElement() {
  GElement* const element = new GElement;
  element->setTag(m_elements.size() + 1);
  element->setObjectType(ObjType_Model);
  m_elements.append(Owner<GElement>(element));
  return element;
}

GElement* Model::addElement(GNode* graphics) {
  GElement* const element = addElement();
  element->attachSubNode(graphics, -1);
  measure(element);
  return element;
}

GElement* Model::addSymbol() {
  GElement* const symbol = new GElement;
  symbol->setObjectType(ObjType_Model);
  m_symbols.append(Owner<GElement>(symbol));
  return symbol;
}

GElement* Model::addInstance(GElement* symbol, Trf const& place) {
  SymbolInfo const info(symbol, place);
  return addElement(new GInstance(&info));
}

GElement* Model::getSymbol(std::span<Shape const> shapes, ElementId style) {
  GElement*& symbol = m_drawnSymbols[shapes.data()];
  if (!symbol) {
    symbol = addSymbol();
    draw(*symbol, shapes, Trf(), style);
    measure(symbol);
  }
  return symbol;
}

void Model::addFurniture(std::span<Placed const> pieces, ElementId category, Trf const& place) {
  for (Placed const& piece : pieces) {
    GElement* const symbol = getSymbol(piece.shapes, styleOf(category));
    GElement* const element = addInstance(symbol, Trf::concatTrf(place, piece.trf()));
    if (piece.color != gfx::noColor) setColor(element, piece.color);
  }
}

void Model::addHouse(Trf const& place) {
  auto const add = [&](std::span<Shape const> shapes, ElementId category) {
    GElement* const element = addElement();
    draw(*element, shapes, place, styleOf(category));
    measure(element);
    return element;
  };

  add(site, OST_Site);
  add(outlineOfWalls(), OST_Walls);
  for (Rect const& window : windows) add(drawWindow(window), OST_Windows);
  for (Door const& door : doors) add(drawDoor(door), OST_Doors);
  add(ceiling, OST_Ceilings);
  add(gridLines, OST_Grids);
  add(gridHeads, OST_GridHeads);

  GElement* const flight = add(stairs, OST_Stairs);
  SymbolInfo const firstTread(getSymbol(tread, styleOf(OST_Stairs)), Trf::concatTrf(place, Trf(XYZ(23, 20.2, 0))));
  GArray* const treads = new GArray(&firstTread);
  *treads->getStepTrfForWrite() = Trf(XYZ(0, 0.8, 0));
  treads->setNumInstances(13);
  flight->attachSubNode(treads, -1);
  measure(flight);

  Placed const furniture[] = {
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
  Placed const fixtures[] = {{counter, 22.6, 31, 180}, {sink, 16.4, 29.2},   {stove, 20.5, 24.6}, {fridge, 20.3, 21.7},
                             {tub, 32.6, 17.4},        {toilet, 36.9, 13.5}, {basin, 34, 13.5}};
  Placed const plants[] = {{tree, -8, 38},
                           {tree, 9, 41, 40, false, 0.8},
                           {tree, 52, 36, 75, true, 1.2},
                           {tree, -8, -11, 20, true},
                           {tree, 16, -11, 110, false, 1.3},
                           {tree, 2, -8, 200, false, 0.7},
                           {tree, 54, 14, 160, false, 0.9}};
  Placed const cars[] = {{car, 47, -16.6, 90}};
  addFurniture(furniture, OST_Furniture, place);
  addFurniture(fixtures, OST_PlumbingFixtures, place);
  addFurniture(plants, OST_Planting, place);
  addFurniture(cars, OST_Parking, place);
}

COLORREF Model::getColor(GRep const* element) const {
  auto const found = m_colors.find(element);
  return found == m_colors.end() ? gfx::noColor : found->second;
}

Arr<GElement const*> Model::getElements() const {
  Arr<GElement const*> elements;
  for (Owner<GElement> const& element : m_elements) elements.append(element.get());
  return elements;
}
