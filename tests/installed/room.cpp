#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "platform/gdi/RasterImage.h"
#include "views/Camera.h"
#include "views/Mesh.h"
#include "views/ModelPicture.h"
#include "views/Styles.h"
#include "views/ViewedModel.h"
#include <array>
#include <cstdio>

// A model that changes, and is looked at from above and from within. With an argument: where there is no driver

struct Room : ViewedModel {
  enum Element { Floor = 1, Wall, Sofa };
  Room() {
    put(Floor, {0, 0, -1}, {40, 40, 0});
    put(Wall, {0, 39, 0}, {40, 40, 8});
    put(Sofa, {18, 4, 0}, {25, 7, 3});
  }
  // The element becomes a box. Its graphics are made anew, and the former ones are gone, as in most applications.
  void put(Element number, XYZ const& low, XYZ const& high) {
    XYZ points[8];
    for (int i = 0; i < 8; ++i) points[i] = {(i & 1 ? high : low).x, (i & 2 ? high : low).y, (i & 4 ? high : low).z};
    Triangle const triangles[] = {{0, 2, 1}, {1, 2, 3}, {4, 5, 6}, {5, 7, 6}, {0, 1, 4}, {1, 5, 4},
                                  {1, 3, 5}, {3, 7, 5}, {3, 2, 7}, {2, 6, 7}, {2, 0, 6}, {0, 4, 6}};
    Owner<GElement> element(new GElement);
    element->setTag(number);
    element->setObjectType(ObjType_Model);
    element->attachSubNode(makeMesh(points, triangles), -1);
    element->setBBox(static_cast<DBView const*>(nullptr));
    elements[number - 1] = std::move(element);
  }
  int numElements() const override { return int(elements.size()); }
  GRep const* getElement(int number) const override { return elements[number - 1].get(); }
  StyleSettings const& getStyles() const override { return styles; }

  std::array<Owner<GElement>, 3> elements;
  StyleSettings const styles = makeStyles({}, {{ElementId(1), "Stone", 0x80C0E0}});
};

constexpr int width = 400, height = 300;

int numFailures = 0;
void expect(bool isTrue, char const* what) {
  if (isTrue) return;
  std::printf("Not so: %s\n", what);
  ++numFailures;
}

int main(int argc, char**) {
  InitGraphicsDLL();
  Room room;
  ARasterImage before(width, height), after(width, height), fresh(width, height);
  Camera const fromAbove(width, height, /*eye=*/{20, 10, 30}, /*target=*/{20, 10, 0}, /*pixelsPerFoot=*/10, false);
  ModelPicture plan(room, fromAbove, width, height, ModelPicture::Shaded);
  if (argc > 1) {
    expect(!plan.draw(&before) && plan.pick(0, 0) == 0, "nothing can be drawn");
    return numFailures;
  }

  expect(plan.pick(210, 195) == Room::Sofa && plan.pick(210, 105) == Room::Floor, "y points up when seen from above");

  // From before the sofa the far wall is seen above it. As many applications do, the target is a foot away.
  Camera const fromWithin(width, height, {20, 3, 4}, {20, 4, 4}, 100, true);
  ModelPicture view(room, fromWithin, width, height, ModelPicture::Shaded);
  expect(view.pick(200, 290) == Room::Sofa, "the sofa is close to the eye");
  expect(view.pick(200, 148) == Room::Wall, "the wall is far away");

  expect(plan.draw(&before), "there is a driver");
  room.put(Room::Sofa, {2, 4, 0}, {5, 11, 3});
  plan.invalidate(Room::Sofa);
  expect(plan.draw(&after), "it is drawn again");
  ModelPicture newPlan(room, fromAbove, width, height, ModelPicture::Shaded);
  expect(newPlan.draw(&fresh), "and in another picture");
  expect(after.getBitmap()->bits != before.getBitmap()->bits, "the sofa has moved");
  expect(after.getBitmap()->bits == fresh.getBitmap()->bits, "it looks as if it had always been there");
  return numFailures;
}
