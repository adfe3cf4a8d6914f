/*
 * Checks when a face is worth drawing: by its size in pixels and by the side it turns to the eye.
 * The first test asks the static checks of the face command directly. The second replays a group
 * with a face and its silhouettes inside and one more face behind the group's end, then compares
 * the log of what arrived.
 */
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"

// A rectangle that faces upwards, or in another direction
class Rectangle : public PlaneFace {
public:
  Rectangle(double width, double height, XYZ const& normal = {0, 0, 1})
    : PlaneFace({}, getOrientedOrthoVecFrom(normal), normal.cross(getOrientedOrthoVecFrom(normal))), m_size{width,
                                                                                                            height} {}
  // A negative width makes the size unavailable, which lets a test see what the size check does
  // when this call fails.
  Err getUVEnvelope(Envelope* envelope) const override {
    double const lower[2] = {0, 0};
    if (m_size[0] < 0) return ErrNotAvailable;
    envelope->set(lower, m_size);
    return ErrNone;
  }
private:
  double m_size[2];
};

TEST(FaceChecks, SmallAndHiddenFacesAreFound) {
  TestView const above(12), fromBelow(12, {0, 0, -1}), perspective(12, {0, 0, 1}, {0, 1, 0}, 100);
  TestView beside = perspective;
  beside.pushLocalTrf(Trf(XYZ(50, 0, 0)), 1, false, ScaleControl_Model);  // where faces are seen at a slant
  double const pixel = 1 / 12.0;
  EXPECT_FALSE(GFaceRenderNode::checkFaceSize(Rectangle(0.99 * pixel, 0.99 * pixel), &above));
  // One side longer than a pixel is enough to keep a face; it is dropped when both are shorter.
  EXPECT_TRUE(GFaceRenderNode::checkFaceSize(Rectangle(0.99 * pixel, 1.01 * pixel), &above));
  EXPECT_FALSE(GFaceRenderNode::checkFaceSize(Rectangle(-1, 1), &above));  // it doesn't know its size

  // For the slanted cases the eye is 100 above the origin and the face at x = 50, so the way to
  // the eye is (-50, 0, 100). With the normal (1, 0, 0.2) the product is -50 + 20 = -30, hence
  // unseen, although the normal points upwards.
  struct {
    GView const& view;
    XYZ normal;
    bool isSeen;
  } const cases[] = {{above, {0, 0, 1}, true},        {above, {1, 0, 0}, false},        {above, {0, 0, -1}, false},
                     {fromBelow, {0, 0, 1}, false},   {fromBelow, {0, 0, -1}, true},    {perspective, {0, 0, 1}, true},
                     {perspective, {1, 0, 0}, false}, {perspective, {0, 0, -1}, false}, {beside, {1, 0, 0.2}, false},
                     {beside, {-1, 0, -0.2}, true}};
  for (auto const& [view, normal, isSeen] : cases)
    EXPECT_EQ(GFaceRenderNode::checkFaceOrientation(Rectangle(1, 1, normal), &view), isSeen);
  Rectangle twoSided(1, 1, {0, 0, -1});
  twoSided.setTwoSidedGeometry(true);
  EXPECT_TRUE(GFaceRenderNode::checkFaceOrientation(twoSided, &perspective));
}

class FaceGroupTest : public ReplayTest {};

TEST_F(FaceGroupTest, ChecksTheFaceForAllThatIsInside) {
  auto const drawFace = [&](Rectangle const& face, bool checkOrientation) {
    return draw(GFaceGroupRenderNode(&face, checkOrientation), GFaceRenderNode(&face),
                GFaceSilhouettesRenderNode(&face, false), GFaceGroupEndRenderNode(), GFaceRenderNode(&face));
  };
  std::string const opened = "drawGroupNodeBegin FaceGroup\n", closed = "drawGroupNodeEnd FaceGroup\n",
                    face = "drawGeomNode Face at 0 0 0\n", silhouettes = "drawGeomNode FaceSilhouettes at 0 0 0\n";
  EXPECT_EQ(drawFace(Rectangle(1, 1), true), opened + face + silhouettes + closed + face);
  // Facing away costs the group its face but not the silhouettes. The last face is drawn in each
  // case, because the rejection ends with the group.
  EXPECT_EQ(drawFace(Rectangle(1, 1, {0, 0, -1}), true), opened + silhouettes + closed + face);
  EXPECT_EQ(drawFace(Rectangle(1, 1, {0, 0, -1}), false), opened + face + silhouettes + closed + face);
  EXPECT_EQ(drawFace(Rectangle(0.01, 0.01), false), opened + closed + face);
  geomContext.getLod().setUseSizeRejection(false);
  EXPECT_EQ(drawFace(Rectangle(0.01, 0.01), false), opened + face + silhouettes + closed + face);
}
