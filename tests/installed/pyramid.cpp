/*
 * Builds a model of a single mesh element, looks at it through a perspective camera and saves the
 * shaded picture. The exit code is 0 only if both drawing and saving succeed.
 */
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/RasterImage.h"
#include "views/Camera.h"
#include "views/Mesh.h"
#include "views/ModelPicture.h"
#include "views/Styles.h"
#include "views/ViewedModel.h"

struct Pyramid : ViewedModel {
  Pyramid() {
    XYZ const points[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {5, 5, 8}};
    // Corners run counterclockwise as seen from outside: 0, 1, 4 faces towards -y, and 0, 2, 1
    // faces down. The first four triangles are the sides, the last two the square base.
    Triangle const triangles[] = {{0, 1, 4}, {1, 2, 4}, {2, 3, 4}, {3, 0, 4}, {0, 2, 1}, {0, 3, 2}};
    element.setTag(1);
    element.attachSubNode(makeMesh(points, triangles), -1);
    element.setBBox(static_cast<DBView const*>(nullptr));
  }
  int numElements() const override { return 1; }
  GRep const* getElement(int) const override { return &element; }
  StyleSettings const& getStyles() const override { return styles; }

  GElement element;
  StyleSettings const styles = makeStyles({}, {{ElementId(1), "Stone", 0x80C0E0}});
};

int main() {
  InitGraphicsDLL();
  Pyramid const pyramid;
  Camera const camera(400, 300, /*eye=*/{-12, -25, 12}, /*target=*/{5, 5, 3}, /*pixelsPerFoot=*/20,
                      /*isPerspective=*/true);
  ARasterImage picture(400, 300);
  ModelPicture shaded(pyramid, camera, 400, 300, ModelPicture::Shaded);
  return shaded.draw(&picture) && picture.save("pyramid.png") ? 0 : 1;
}
