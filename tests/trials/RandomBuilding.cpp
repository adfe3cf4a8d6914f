/*
 * Fills a model with everyday elements, each built by a function that the seed picks from a table.
 * The function gets a place, a transform that turns and moves what is laid out near the origin,
 * and adds nodes to its one element; some also make symbols and add instances or rows of them. An
 * element is measured once its nodes are there. One generator serves the whole building, so a
 * further random number drawn anywhere changes what comes after it.
 */
#include "tests/trials/RandomBuilding.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Tree/GFilter.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/StyleTables/FamElemVisibility.h"
#include "examples/house/bodies/Blocks.h"
#include "examples/house/model/PlanStyles.h"
#include "tests/support/TestMeshes.h"
#include "tests/support/TestTexts.h"
#include <numbers>

namespace {

// Turns about the vertical axis first, by an angle in radians, and then moves to the given origin.
Trf turned(double angle, XYZ const& origin = {}) {
  Trf trf;
  trf.setToRotation(XYZ(0, 0, 1), angle);
  trf.setTranslation(origin);
  return trf;
}

// Where an element is built
struct Site {
  Model& model;
  Random& random;
  GElement& element;
  Trf place;

  // The element takes over the node, so callers release theirs or pass a new one.
  void add(GNode* node, ElementId category) const {
    node->setGStyleId(styleOf(category));
    element.attachSubNode(node, -1);
  }
  // The node is to be built at the origin, for the instance or row brings the place.
  GElement* symbolOf(GNode* node, ElementId category) const {
    GElement* const symbol = model.addSymbol();
    symbol->attachSubNode(node, -1);
    node->setGStyleId(styleOf(category));
    measure(symbol);
    return symbol;
  }
  void addInstance(GElement* symbol, Trf const& trf) const {
    SymbolInfo const info(symbol, Trf::concatTrf(place, trf));
    add(new GInstance(&info), OST_Furniture);
  }
  // Two to seven copies: the first at the place, each further one a step on from the one before.
  void addRow(GElement* symbol, Trf const& step) const {
    SymbolInfo const info(symbol, place);
    GArray* const array = new GArray(&info);
    *array->getStepTrfForWrite() = step;
    array->setNumInstances(2 + random.below(6));
    add(array, OST_Stairs);
  }
};

void addWall(Site const& site) {
  // Even the shortest wall, 6 feet long, reaches past the window, which ends at 4.5.
  double const length = site.random.between(6, 20);
  Block const wall{{0, 0, 0}, {length, 1, 9}}, window{{2, 0, 3}, {4.5, 1, 7}};
  Owner<Body> body = join({&wall, 1}, {&window, 1}, site.place);
  site.add(body.release(), OST_WallsProjectionOutlines);
}
void addSlab(Site const& site) {
  // The second loop is the hole. It runs clockwise, the outline counterclockwise.
  Owner<Body> slab =
      extrude({{{0, 0}, {12, 0}, {12, 8}, {5, 10}, {0, 8}}, {{2, 2}, {2, 5}, {6, 5}, {6, 2}}}, site.place, 0.9);
  FillPattern const hatch("Hatch", FillPatternTarget::Model, FillPatternHostOrientation::ToHost,
                          site.random.between(0, 3), 1);
  for (GFaceIter it(slab.get(), false, false); !it.isDone(); it.increment())
    it.data()->getForegroundFillingForWrite()->initFaceHatching({}, &hatch, ElementId(7), 0x4060A0);
  site.add(slab.release(), OST_WallsProjectionOutlines);
}
void addColumn(Site const& site) {
  Owner<Body> column = cylinder(site.place, site.random.between(0.3, 2), 9, site.random.anyOf({0.0, 0.5}));
  column->hideSeams();
  site.add(column.release(), OST_WallsProjectionOutlines);
}
void addDoor(Site const& site) {
  // The arc ends at 90 degrees in (0, 3), which is the tip of the door's leaf.
  constexpr Shape door[] = {line(0, 0, 0, 3), arc(0, 0, 3, 0, 90)};
  draw(site.element, door, site.place, styleOf(OST_Doors));
}
void addTable(Site const& site) {
  constexpr Shape chair[] = {box(0, 0, 1.5, 1.5), arc(0.75, 1.5, 0.75, 0, 180)}, top[] = {box(0, 0, 5, 3)};
  GElement* const symbol = site.model.addSymbol();
  draw(*symbol, top, {}, styleOf(OST_Furniture));
  // One chair is only moved, one is turned by half a circle and one is mirrored. The seat of the
  // turned one reaches from x = 4.5 back to 3, and from y = -0.3 down to -1.8.
  for (Trf const& seat : {Trf(XYZ(0.5, 3.3, 0)), Trf({-1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {4.5, -0.3, 0}),
                          Trf({1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {0.5, -0.3, 0})})
    Site{site.model, site.random, *symbol, {}}.addInstance(site.model.getSymbol(chair, styleOf(OST_Doors)), seat);
  // Only now, since the box has to hold the chairs, too.
  measure(symbol);
  site.addInstance(symbol, {});
}
void addPosts(Site const& site) {
  site.addRow(
      site.symbolOf(extrude({{{0, 0}, {0.5, 0}, {0.5, 0.5}, {0, 0.5}}}, {}, 4).release(), OST_WallsProjectionOutlines),
      Trf(XYZ(2, 0.3, 0)));
}
void addWindingStair(Site const& site) {
  // A turn of 0.25 radians is 0.5 feet long at radius 2 and 1.5 feet at radius 6. The tread is 0.5
  // and 1.6 feet deep there, so the next one follows without a gap.
  Owner<Body> tread = extrude({{{2, 0}, {6, 0}, {6, 1.6}, {2, 0.5}}}, {}, 0.3);
  site.addRow(site.symbolOf(tread.release(), OST_WallsProjectionOutlines), turned(0.25, {0, 0, 0.6}));
}
// Its posts are left out where views are coarse.
void addRailing(Site const& site) {
  constexpr Shape rail[] = {line(0, 0, 12, 0)}, posts[] = {box(0, -0.5, 0.5, 1), box(5, -0.5, 0.5, 1)};
  draw(site.element, rail, site.place, styleOf(OST_Stairs));
  SymbolInfo const info(site.model.getSymbol(posts, styleOf(OST_Stairs)), site.place);
  Owner<GFilter> filter = FamElemVisibility(0xC000).createDetailLevelOnlyGFilter();
  filter->attachSubNode(new GInstance(&info), -1);
  site.element.attachSubNode(filter.release(), -1);
}
// Each is the mirror image of the one before.
void addFoldingDoors(Site const& site) {
  constexpr Shape wing[] = {line(0, 0, 0, 2), arc(0, 0, 2, 0, 90)};
  // The step takes x to 4 - x: a wing from 0 to 2 gets its image from 2 to 4, and a second step
  // leads back to the first.
  site.addRow(site.model.getSymbol(wing, styleOf(OST_Doors)), {{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {4, 0, 0}});
}
void addHill(Site const& site) {
  GPolyMesh* const mesh = new GPolyMesh;
  std::vector<XYZ> points;
  Facets facets;
  for (int i = 0; i < 25; ++i) {
    points.push_back(site.place.transformPoint({2.0 * (i % 5), 2.0 * (i / 5), site.random.between(0, 2)}));
    // No cell starts at the end of a row or in the last row. That leaves 16 cells of two triangles
    // each; the first cell has 0, 1, 6 and 0, 6, 5.
    if (i % 5 == 4 || i >= 20) continue;
    facets.insert(facets.end(), {{i, i + 1, i + 6}, {i, i + 6, i + 5}});
  }
  addTo(*mesh, points, facets);
  site.add(mesh, OST_Topography);
}
// Turns to be read, on a transparent background
void addNote(Site const& site) {
  constexpr double viewScale = 1. / 96;
  GText* const note =
      new GText("Living room", testTextSize, viewScale, 2, nullptr, nullptr, 0, false, false, false, 1, 1);
  note->transform(site.place);
  site.element.attachSubNode(note, -1);
  site.element.setObjectType(ObjType_Drafting);  // else it shows only in annotation layers
}
void addImage(Site const& site) {
  TrialImage image;
  image.setWidth(6);
  image.setHeight(4);
  *image.getTrfForWrite() = site.place;
  site.add(new GImage(&image), OST_Furniture);
}
void addAxis(Site const& site) {
  // The circle about (-1, 0) with radius 1 just touches the start of the line.
  constexpr Shape axis[] = {line(0, 0, 25, 0), circle(-1, 0, 1)};
  draw(site.element, axis, site.place, styleOf(OST_Grids));
}
void addRegion(Site const& site) {
  GPolyLine* const region = new GPolyLine;
  // The first corner comes again at the end and closes the outline.
  Arr<XYZ> corners{{0, 0, 0}, {5, 0, 0}, {6, 3, 0}, {0, 4, 0}, {0, 0, 0}};
  for (XYZ& corner : corners) corner = site.place.transformPoint(corner);
  region->setCoord(corners);
  region->setFilled(true);
  site.add(region, OST_Site);
}
void addPath(Site const& site) {
  Arr<double[3]> points;
  for (int i = 0; i < 6; ++i)
    std::copy_n(site.place.transformPoint({3.0 * i, site.random.between(0, 5), 0}).data(), 3, *points.extend());
  site.add(new GHermiteSpline(points, nullptr, nullptr, false, nullptr, -1), OST_Site);
}

// The seed chooses by position in this table, so a new or moved entry gives other buildings for
// the same seeds.
constexpr struct {
  char const* name;
  void (*add)(Site const&);
} kinds[] = {{"wall", addWall},
             {"slab", addSlab},
             {"column", addColumn},
             {"door", addDoor},
             {"table", addTable},
             {"posts", addPosts},
             {"winding stair", addWindingStair},
             {"railing", addRailing},
             {"folding doors", addFoldingDoors},
             {"hill", addHill},
             {"note", addNote},
             {"image", addImage},
             {"axis", addAxis},
             {"region", addRegion},
             {"path", addPath}};

}

RandomBuilding::RandomBuilding(unsigned seed) {
  Random random(seed);
  for (int i = 0; i < numElements; ++i) {
    auto const& [name, add] = kinds[random.below(std::size(kinds))];
    GElement* const element = m_model.addElement();
    // From the side, lines of two elements in the same row of pixels would hide each other by chance.
    XYZ const corner(random.between(-25, 15), random.between(-15, 10), 0.2 * i);
    add({m_model, random, *element, turned(random.below(8) * std::numbers::pi / 4, corner)});
    measure(element);
    // In the order of the elements, as getKind() looks the name up by the element's index.
    m_kinds.push_back(name);
  }
}
