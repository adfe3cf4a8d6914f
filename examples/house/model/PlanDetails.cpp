/*
 * Adds to a plan what its lines leave out: patterns on floors and walls, and names for rooms and
 * grid lines. Each pattern needs a face to lie on, so very thin bodies are made for floors and
 * walls and only their upper faces are filled. Tables hold the places of the names, in feet, and
 * each hatch or label becomes an element of its own in the model.
 */
#include "examples/house/model/PlanDetails.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "examples/house/model/Model.h"
#include "examples/house/model/PlanStyles.h"
#include "examples/house/model/Walls.h"

namespace {

constexpr double thickness = 0.01;  // of what only serves to carry a hatch

struct Room {
  char const* name;
  Rect floor;
  double tile;  // feet. 0: none
  double x, y;  // of the name
};
constexpr Room rooms[] = {
    {"LIVING", {1, 1, 22.6, 17}, 0, 6.5, 9},         {"KITCHEN", {1, 17.4, 22.6, 31}, 1, 14.5, 26.5},
    {"HALL", {23, 1, 30, 31}, 2, 27.4, 9},           {"BEDROOM", {30.4, 1, 45, 13}, 0, 37, 10.6},
    {"BATH", {30.4, 13.4, 38.4, 20}, 0.5, 35, 15.9}, {"DRESSING", {38.8, 13.4, 45, 20}, 0, 41.9, 15.4},
    {"CHILDREN", {30.4, 20.4, 45, 31}, 0, 36.6, 27},
};

struct GridHead {
  char const* name;
  double x, y;
} constexpr gridHeads[] = {{"A", 0.5, 38.1},  {"B", 22.8, 38.1}, {"C", 30.2, 38.1}, {"D", 45.5, 38.1},
                           {"1", -7.1, 31.5}, {"2", -7.1, 17.2}, {"3", -7.1, 0.5}};

// Takes the body over and passes it on to the model. Filling and style come first, since
// addElement measures the graphics as soon as it gets them.
void addHatch(Model& model, Owner<Body> body, FillPattern const& pattern, COLORREF color) {
  for (GFaceIter it(body.get(), false, false); !it.isDone(); it.increment()) {
    XYZ normal;
    it.data()->evaluateAtReferencePoint(nullptr, nullptr, normal.data());
    // Upper faces have a normal with z = 1, sides 0 and the underside -1, so one pattern lies on
    // each body.
    if (normal.z > 0.5) it.data()->getForegroundFillingForWrite()->initFaceHatching({}, &pattern, ElementId(1), color);
  }
  body->setGStyleId(styleOf(OST_WallsProjectionOutlines));
  model.addElement(body.release());
}

// The height is given in inches on paper and becomes feet here: 0.12 / 12 = 0.01. A plan at 1:48
// passes 48, and the text gets 1 / 48.
void addLabel(Model& model, char const* name, double x, double y, double height, double scale) {
  GText* const text =
      new GText(name, height / 12, 1 / scale, /*flags=*/0, /*baseVec=*/nullptr, /*upVec=*/nullptr, /*lineWidth=*/0,
                /*bold=*/false, /*italic=*/false, /*underline=*/false, /*background=*/1, /*widthScale=*/1);
  // Place and alignment must be set before addElement, which measures the text.
  text->setCoord(XYZ(x, y, 0).data());
  text->setTextAlign(TextAlign(TextAlign_Center | TextAlign_Middle));
  model.addElement(text)->setObjectType(ObjType_Drafting);  // texts of the model itself show only in annotation layers
}

}

void addHatches(Model& model) {
  for (Room const& room : rooms) {
    // Kitchen, hall and bath get tiles of 1, 2 and 0.5 feet; the other four rooms stay blank.
    if (room.tile == 0) continue;
    auto const& [x0, y0, x1, y1] = room.floor;
    FillPattern const tiles("Tiles", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0, room.tile, -1);
    addHatch(model, extrude({{{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}}}, Trf(), thickness), tiles, 0xD8D8D8);
  }
  FillPattern const masonry("Masonry", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0.785, 0.25);
  addHatch(model, makeWallsInPlan(), masonry, 0x909090);
}

void addLabels(Model& model, double scale) {
  for (Room const& room : rooms) addLabel(model, room.name, room.x, room.y, 0.12, scale);
  for (GridHead const& head : gridHeads) addLabel(model, head.name, head.x, head.y, 0.2, scale);
}
