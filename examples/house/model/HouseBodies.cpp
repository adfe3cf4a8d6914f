#include "examples/house/model/HouseBodies.h"
#include "GNodes/Faces/GFaceIter.h"
#include "examples/house/bodies/Blocks.h"
#include "examples/house/model/House.h"
#include "examples/house/model/Openings.h"
#include "examples/house/model/PlanStyles.h"

static constexpr double wallHeight = 9, sill = 3, head = 7;  // of windows; doors are as high

static void add(Model& model, Owner<Body> body, HouseMaterial material) {
  body->setGStyleId(styleOf(OST_WallsProjectionOutlines));
  for (GFaceIter it(body.get(), false, false); !it.isDone(); it.increment())
    it.data()->setRenderStyleId(ElementId(material));
  GElement* const element = model.addElement();
  element->attachSubNode(body.release(), -1);
  element->setBBox(static_cast<DBView const*>(nullptr));
}

static void addBlock(Model& model, XYZ const& low, XYZ const& high, HouseMaterial material) {
  add(model,
      extrude({{{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}}}, Trf(XYZ(0, 0, low.z)),
              high.z - low.z),
      material);
}

// What fills a gap in a wall: as thin as a pane, in the middle
static void addPane(Model& model, Rect const& gap, double bottom, HouseMaterial material) {
  constexpr double halfPane = 0.1;
  double const x = (gap.x0 + gap.x1) / 2, y = (gap.y0 + gap.y1) / 2;
  if (gap.x1 - gap.x0 > gap.y1 - gap.y0)
    addBlock(model, {gap.x0, y - halfPane, bottom}, {gap.x1, y + halfPane, head}, material);
  else addBlock(model, {x - halfPane, gap.y0, bottom}, {x + halfPane, gap.y1, head}, material);
}

void addBodies(Model& model) {
  std::vector<Block> blocks, gaps;
  for (Rect const& r : walls) blocks.push_back({{r.x0, r.y0, 0}, {r.x1, r.y1, wallHeight}});
  for (Rect const& r : windows) gaps.push_back({{r.x0, r.y0, sill}, {r.x1, r.y1, head}});
  for (Door const& door : doors) gaps.push_back({{door.gap.x0, door.gap.y0, 0}, {door.gap.x1, door.gap.y1, head}});
  add(model, join(blocks, gaps, Trf()), Plaster);
  for (Rect const& window : windows) addPane(model, window, sill, Glass);
  for (Door const& door : {doors[0], doors[7]}) addPane(model, door.gap, 0, Timber);  // to the street, to the garden

  addBlock(model, {-12, -18, -1.5}, {58, 44, -1}, Lawn);
  addBlock(model, {0, 0, -1}, {46, 32, 0}, Stone);
  // The gable stands across the y axis; the roof runs along x.
  Trf const across({0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {-2, 0, 0});
  add(model, extrude({{{-2, wallHeight}, {34, wallHeight}, {34, 9.6}, {16, 18}, {-2, 9.6}}}, across, 50), Tiles);

  addBlock(model, {22, -7, -1}, {31.4, 0, 0}, Stone);
  addBlock(model, {22, -7, 8.2}, {31.4, 0, 8.8}, Timber);
  for (double const x : {23.0, 30.4}) add(model, cylinder(Trf(XYZ(x, -6, 0)), 0.4, 8.2), Stone);
}
