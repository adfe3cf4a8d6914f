#include "platform/geometry/Outline2d.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"

// A rectangle that faces upwards, or with a tilt to the side
class Rectangle : public TestFace {
public:
  Rectangle(double width, double height, XYZ const& normal = {0, 0, 1}) : m_size{width, height}, m_normal(normal) {}
  Err evaluate(double const* uv, double* point, double (*d1)[3], double*) const override {
    std::copy_n(XYZ(uv[0], uv[1], 0).data(), 3, point);
    d1[0][0] = 1;
    d1[1][1] = 1;
    return ErrNone;
  }
  Err evaluateAtReferencePoint(double* point, double (*)[3], double* normal) const override {
    std::fill_n(point, 3, 0.0);
    std::copy_n(m_normal.data(), 3, normal);
    return ErrNone;
  }
  Err getUVEnvelope(Envelope* envelope) const override {
    double const lower[2] = {0, 0};
    if (m_size[0] < 0) return ErrNotAvailable;
    envelope->set(lower, m_size);
    return ErrNone;
  }
  bool isEdgeOn(double const* dir) const override { return std::abs(m_normal.dot(XYZ(dir))) <= 1e-9; }
  bool isCulledForDirection(double const* dir, bool) const override { return m_normal.dot(XYZ(dir)) < -1e-9; }
  void setTwoSided() { getGInfo().setFlag(21, true); }
private:
  double m_size[2];
  XYZ m_normal;
};

TEST(FaceChecks, SmallAndHiddenFacesAreFound) {
  TestView const above(12), fromBelow(12, {0, 0, -1}), perspective(12, {0, 0, 1}, {0, 1, 0}, 100);
  double const pixel = 1 / 12.0;
  EXPECT_FALSE(GFaceRenderNode::checkFaceSize(Rectangle(0.99 * pixel, 0.99 * pixel), &above));
  EXPECT_TRUE(GFaceRenderNode::checkFaceSize(Rectangle(0.99 * pixel, 1.01 * pixel), &above));
  EXPECT_FALSE(GFaceRenderNode::checkFaceSize(Rectangle(-1, 1), &above));  // it doesn't know its size

  struct {
    GView const& view;
    XYZ normal;
    bool isSeen;
  } const cases[] = {{above, {0, 0, 1}, true},        {above, {1, 0, 0}, false},       {above, {0, 0, -1}, false},
                     {fromBelow, {0, 0, 1}, false},   {fromBelow, {0, 0, -1}, true},   {perspective, {0, 0, 1}, true},
                     {perspective, {1, 0, 0}, false}, {perspective, {0, 0, -1}, false}};
  for (auto const& [view, normal, isSeen] : cases)
    EXPECT_EQ(GFaceRenderNode::checkFaceOrientation(Rectangle(1, 1, normal), &view), isSeen);
  Rectangle twoSided(1, 1, {0, 0, -1});
  twoSided.setTwoSided();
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
  EXPECT_EQ(drawFace(Rectangle(1, 1, {0, 0, -1}), true), opened + silhouettes + closed + face);
  EXPECT_EQ(drawFace(Rectangle(1, 1, {0, 0, -1}), false), opened + face + silhouettes + closed + face);
  EXPECT_EQ(drawFace(Rectangle(0.01, 0.01), false), opened + closed + face);
  geomContext.getLod().setUseSizeRejection(false);
  EXPECT_EQ(drawFace(Rectangle(0.01, 0.01), false), opened + face + silhouettes + closed + face);
}
