/*
 * Draws shadow volumes of small meshes and checks them against a plain ray test. makeBox, or a
 * test itself, fills the mesh and keeps the same triangles in a list; draw then runs
 * ShadowVolumeUtil and collects the sides of the volume in a Sides object. Sides::count follows
 * the line from the eye to a point and adds up the sides it crosses, while isShaded looks from the
 * point towards the sun through the triangle list. Both must agree for many random points, and
 * further tests check the number of sides.
 */
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Lighting/GShadowVolumeDrawer.h"
#include "GraphUtil/Lighting/ShadowVolumeUtil.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "gensrc/DebugModes.h"
#include "tests/support/Allocations.h"
#include "tests/support/HardwareContext.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"
#include <random>

namespace {

// Serves both as the extrusion ratio of the volumes and as the length of the rays in isShaded, so
// both look equally far.
constexpr double reach = 200;

struct Triangle {
  XYZ a, b, c;
  bool operator==(Triangle const&) const = default;
  // Solves from + t * along = a + u * ab + v * ac for t, u and v. With a = (0,0,0), b = (1,0,0), c
  // = (0,1,0) and a line from (0.25, 0.25, 1) to (0.25, 0.25, -1), the determinant is 2, u and v
  // are 0.25 and t is 0.5: crossed halfway. Points on the triangle's border count, the ends of the
  // line do not.
  bool isCrossed(XYZ const& from, XYZ const& to) const {
    XYZ const along = to - from, ab = b - a, ac = c - a, cross = along.cross(ac);
    double const determinant = ab.dot(cross);
    // The line runs along the plane, or the triangle has no area. Dividing would give huge or
    // undefined numbers.
    if (std::abs(determinant) < 1e-12) return false;
    XYZ const offset = from - a, turned = offset.cross(ab);
    double const u = offset.dot(cross) / determinant, v = along.dot(turned) / determinant,
                 t = ac.dot(turned) / determinant;
    return u >= 0 && v >= 0 && u + v <= 1 && t > 0 && t < 1;
  }
};

// Stands in for the stencil drawer and keeps the triangles it is handed, copied by value, since
// the pointers are only good for the call.
struct Sides : GShadowVolumeDrawer {
  void drawBackFacingTriangle(double const* a, double const* b, double const* c,
                              GZBufferAttrRenderNode const*) override {
    back.push_back({XYZ(a), XYZ(b), XYZ(c)});
  }
  void drawFrontFacingTriangle(double const* a, double const* b, double const* c,
                               GZBufferAttrRenderNode const*) override {
    front.push_back({XYZ(a), XYZ(b), XYZ(c)});
  }
  // Of the shadows that the point lies in
  int count(XYZ const& eye, XYZ const& point) const {
    int sum = 0;
    // Follows the stencil: a back side crossed on the way to the point adds a shadow, a front side
    // takes one away. A line that crosses two back sides and one front side ends in one shadow.
    for (Triangle const& side : front) sum -= side.isCrossed(eye, point);
    for (Triangle const& side : back) sum += side.isCrossed(eye, point);
    return sum;
  }
  // Compares the lists in order and with exact coordinates, so equal volumes drawn in another
  // order would differ.
  bool operator==(Sides const& other) const { return front == other.front && back == other.back; }
  std::size_t size() const { return front.size() + back.size(); }
  void clear() {
    front.clear();
    back.clear();
  }
  std::vector<Triangle> front, back;
};

// Takes the sides that arrive at its solid output. The stencil operation tells front from back.
class StencilContext : public HardwareContext {
public:
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override {
    // The node is recorded before going on, because the output below reads the stencil operation
    // from it for each triangle.
    zBufferAttrNode()->assign(node);
    return GRR_GoOn;
  }
  GOutput* solidOutput() override { return &m_output; }
  Sides sides;
private:
  struct Output : PrimitiveLog {
    explicit Output(StencilContext& context) : context(context) {}
    void drawTriangle(double const* a, double const* b, double const* c) override {
      GStencilOperation depthFail, depthPass;
      EXPECT_EQ(context.getZBufferAttrNode().getStencilOperation(&depthFail, &depthPass), StencilOp_Keep);
      EXPECT_EQ(depthFail, StencilOp_Keep);
      // A triangle with any other operation goes into neither list, and so shows up as missing
      // when the lists are compared.
      if (depthPass == StencilOp_Decrement) context.sides.drawFrontFacingTriangle(a, b, c, nullptr);
      if (depthPass == StencilOp_Increment) context.sides.drawBackFacingTriangle(a, b, c, nullptr);
    }
    StencilContext& context;
  } m_output{*this};
};

class ShadowVolumeTest : public HostTest {
protected:
  ShadowVolumeTest() : mesh(FacetedTopology::createFacetedTopology(FTO_DoublePoints)) {}

  // A box with corners numbered by their upper coordinates: 4 x, 2 y, 1 z. Without its top: open
  void makeBox(XYZ const& low, XYZ const& high, bool isOpen = false) {
    double const up[3] = {0, 0, 1};
    int points[8];  // boxes share those where they touch
    for (int i = 0; i < 8; ++i) {
      // The bits of i choose the coordinates: i = 5 is 4 + 1, so high x, low y and high z.
      XYZ const corner(i & 4 ? high.x : low.x, i & 2 ? high.y : low.y, i & 1 ? high.z : low.z);
      double p[3];
      // Looks for a point already at this corner. If the search runs to the end, the point is
      // added there, so points[i] is its index either way.
      points[i] = 0;
      while (points[i] < mesh->numPoints() && !(XYZ(mesh->getPoint(points[i], p)) == corner)) ++points[i];
      if (points[i] == mesh->numPoints()) mesh->addPoint({corner.x, corner.y, corner.z}, up, false, nullptr, 2);
    }
    // The corners of each side run counterclockwise seen from outside, which makes the facets face
    // outwards. The top, with its four odd numbers, must stay last, since an open box leaves out
    // the last side.
    constexpr int sides[6][4] = {{0, 1, 3, 2}, {4, 6, 7, 5}, {0, 4, 5, 1}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 5, 7, 3}};
    for (int i = 0; i < 6 - isOpen; ++i)
      for (int half = 0; half < 2; ++half) {
        // Each side is split along the line from its first corner: {0, 1, 3, 2} becomes the
        // triangles 0, 1, 3 and 0, 3, 2.
        int const facet[3] = {points[sides[i][0]], points[sides[i][half + 1]], points[sides[i][half + 2]]};
        mesh->addFacet(facet, nullptr, nullptr);
        double a[3], b[3], c[3];
        // Kept besides the mesh as the reference that isShaded tests against, read back from the
        // mesh so that both hold the same coordinates.
        triangles.push_back(
            {XYZ(mesh->getPoint(facet[0], a)), XYZ(mesh->getPoint(facet[1], b)), XYZ(mesh->getPoint(facet[2], c))});
      }
  }

  // The planes of a view that sees 45 degrees to each side
  static void clip(GView& view, double nearDist) {
    XYZ eye, right, up, back;
    view.getLocalEyePos(eye.data());
    view.getViewVectors(right.data(), up.data(), back.data());
    Arr<double[3]> pairs;
    // Each plane takes two entries in turn, a point on it and its normal. The normals point into
    // the visible space: the near one away from the eye, the far one back towards it.
    auto const add = [&pairs](XYZ const& point, XYZ const& normal) {
      std::copy_n(point.data(), 3, *pairs.extend());
      std::copy_n(normal.data(), 3, *pairs.extend());
    };
    add(eye - nearDist * back, -back);
    add(eye - 100 * back, back);
    // The four side planes pass through the eye. Both -side and -back have length 1 and stand at
    // right angles, so their sum has length sqrt(2) and the factor makes it a unit normal.
    for (XYZ const& side : {right, -right, up, -up}) add(eye, std::sqrt(0.5) * (-side - back));
    view.setModelClipper(new GViewModelClipper(pairs, new ClipPlanes(pairs)));
  }

  void draw(GView& view, GFaceSide side = FaceSide_Front, bool isSeeThrough = true) {
    GContextViewportInfo viewport(nullptr, CRect(), &view);
    SolarCalculatorImpl sun;
    sun.setSunDirection(sunlight);
    viewport.setSolarInformation(sun);
    viewport.setLightExtrusionRatio(reach);
    context.setViewportInfo(viewport);
    GZBufferAttrRenderNode attributes;
    attributes.setPolygonMode(PolygonMode_Fill, side);
    attributes.setDrawSelfForShadowVolume(isSeeThrough);
    context.drawZBufferAttrNode(attributes);

    GFacetedTopologyRaw const drawn(mesh.get(), false, nullptr, nullptr);
    auto const drawAgain = [&] {
      // clear() keeps the capacity of the vectors, so a second run with the same triangles can
      // fill them without allocating.
      sides.clear();
      context.sides.clear();
      ShadowVolumeUtil::drawShadowVolume(&drawn, &context, &context.getZBufferAttrNode(), &sides);
    };
    // The first run lets all buffers grow, and only the second is counted. Everything that adds up
    // over draws, such as reports and the triangle counter, therefore comes twice.
    drawAgain();
    numAllocations = gfx::countAllocations(drawAgain);
    // Drawing changes the stencil settings on the way and must leave the node as it was given.
    EXPECT_TRUE(context.getZBufferAttrNode().equals(attributes));
  }

  // Looks from the point against the light. Point, triangles and sunlight must share one
  // coordinate system, that of the mesh.
  bool isShaded(XYZ const& point) const {
    return std::any_of(triangles.begin(), triangles.end(),
                       [&](Triangle const& t) { return t.isCrossed(point, point - reach * sunlight); });
  }

  // The way the light travels, not the way to the sun: downwards here, with length 1.
  XYZ sunlight{0.48, 0.36, -0.8};
  Owner<FacetedTopology> mesh;
  std::vector<Triangle> triangles;
  // of the last draw
  std::size_t numAllocations = 0;
  Sides sides;  // at the drawer
  StencilContext context;
};

// Points on the ground around the box, seen past it
void expectRightCounts(Sides const& sides, XYZ const& eye, std::function<bool(XYZ const&)> const& isShaded, double low,
                       double high, double ground = -10) {
  // The fixed seed gives the same points in each run, so a failure can be repeated.
  std::mt19937 random(5);
  std::uniform_real_distribution<double> coordinate(low, high);
  int numShaded = 0;
  for (int i = 0; i < 2000; ++i) {
    XYZ const point(coordinate(random), coordinate(random), ground);
    bool const shaded = isShaded(point);
    numShaded += shaded;
    // Only shaded or not is compared, as a body seen through can cast more than one shadow on a
    // point.
    EXPECT_EQ(sides.count(eye, point) > 0, shaded) << point.x << " " << point.y;
    if (testing::Test::HasFailure()) break;
  }
  // Without enough shaded points the loop could pass on a volume that holds nothing.
  EXPECT_GT(numShaded, 50);
}

}

TEST_F(ShadowVolumeTest, HoldsWhatTheSunDoesNotReach) {
  makeBox({-3, -2, -1}, {3, 2, 1});
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  Trf turned;
  turned.setToRotation({0, 0, 1}, 2);
  view.pushLocalTrf(turned, 1, false, ScaleControl_Model);  // an instance
  XYZ eye;
  view.getLocalEyePos(eye.data());
  int const before = GContext::getNumExtrudedTriangles();
  draw(view);
  // Only after drawing: the viewport takes the sun in global coordinates, but isShaded needs it in
  // those of the turned mesh.
  sunlight = view.getGlobalToLocalTrf().transformVector(sunlight);
  EXPECT_EQ(sides.size(), 6 + 12u);  // three lit sides, six edges
  EXPECT_EQ(numAllocations, 0u);
  // Two runs of 18 triangles each: two for each of the 3 lit sides and two for each of the 6
  // edges.
  EXPECT_EQ(GContext::getNumExtrudedTriangles() - before, 2 * 18);
  expectRightCounts(
      sides, eye, [this](XYZ const& p) { return isShaded(p); }, -15, 15);
}

TEST_F(ShadowVolumeTest, CastsTheOutlineOfAnOpenMesh) {
  makeBox({-3, -2, -1}, {3, 2, 1}, true);
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  draw(view, FaceSide_Both);
  // Five sides make 10 triangles. The border has 4 edges, and 4 more lie between lit and dark
  // sides and count twice, which gives 12 extruded edges of two triangles: 34 in all.
  EXPECT_EQ(sides.size(), 10 + 2 * (4 + 2 * 4u));  // the border, and twice where light and shade meet
}

TEST_F(ShadowVolumeTest, CastsOneShadowForAClosedBody) {
  makeBox({-3, -2, -1}, {3, 2, 1});
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  XYZ eye;
  view.getLocalEyePos(eye.data());
  draw(view, FaceSide_Both, false);
  // Just the six outline edges with two triangles each. The lit sides themselves are left out when
  // the mesh doesn't draw its own.
  EXPECT_EQ(sides.size(), 12u);
  makeBox({3, 2, -1}, {5, 4, 1});  // shares an edge: there four facets meet
  draw(view, FaceSide_Both, false);
  EXPECT_EQ(sides.size(), 2 * 12u);

  mesh = FacetedTopology::createFacetedTopology(FTO_DoublePoints);  // as imported: with corners for each triangle
  for (int i = 0; auto const& [a, b, c] : triangles) {
    for (XYZ const& p : {a, b, c}) mesh->addPoint({p.x, p.y, p.z}, XYZ(0, 0, 1).data(), false, nullptr, 2);
    // Braces evaluate from left to right, so the facets get 0, 1, 2, then 3, 4, 5 and so on. No
    // two facets share an index, and neighbours can only be found by position.
    int const facet[3] = {i++, i++, i++};
    mesh->addFacet(facet, nullptr, nullptr);
  }
  draw(view, FaceSide_Both, false);
  EXPECT_EQ(sides.size(), 2 * 12u);
  EXPECT_EQ(numAllocations, 0u);
  draw(view, FaceSide_Both);
  expectRightCounts(
      sides, eye, [this](XYZ const& p) { return isShaded(p); }, -15, 15);
}

TEST_F(ShadowVolumeTest, IsDarkInsideABodyThatIsInsideOut) {  // seen when it is cut open
  // Swapping low and high mirrors the box in all three axes, which turns its facets inwards.
  makeBox({3, 2, 1}, {-3, -2, -1});
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  XYZ eye;
  view.getLocalEyePos(eye.data());
  for (int i = 0; i < 2; ++i) {
    draw(view, FaceSide_Both);
    // The square from -1.9 to 1.9 at height 0 lies wholly inside the box, so each point must count
    // as shaded.
    expectRightCounts(
        sides, eye, [](XYZ const&) { return true; }, -1.9, 1.9, 0);
    makeBox({3, 2, 1}, {18, 17, 19});  // the other way round, larger, and shares a corner
  }
}

TEST_F(ShadowVolumeTest, IsClosedWhereTheEyeStandsInIt) {
  makeBox({-4, -3, 20}, {4, 3, 22});  // above the eye, with the sun above both
  sunlight = {0, 0, -1};
  TestView view(12, {0, 0.1, 1}, {0, 1, 0}, 2);
  XYZ eye;
  view.getLocalEyePos(eye.data());
  // The shade on the ground doesn't depend on the near plane, so the counts must hold wherever it
  // cuts the volume.
  for (double const nearDist : {0.1, 6.0}) {
    clip(view, nearDist);
    draw(view);
    EXPECT_EQ(numAllocations, 0u);
    expectRightCounts(
        sides, eye, [this](XYZ const& p) { return isShaded(p); }, -8, 8, -5);
  }
}

// Facets that cross, meet three at an edge, lie on each other and run in any direction
TEST_F(ShadowVolumeTest, CountsEveryTriangleOfAnyMesh) {
  std::mt19937 random(3);
  std::uniform_real_distribution<double> across(-6, 6), height(20, 30);
  constexpr int numPoints = 7;
  double const up[3] = {0, 0, 1};
  XYZ points[numPoints];
  for (XYZ& point : points) {
    point = {across(random), across(random), height(random)};
    mesh->addPoint({point.x, point.y, point.z}, up, false, nullptr, 2);
  }
  for (int i = 0; i < 60; ++i) {
    int facet[3];
    // Corners may repeat, so some facets have no area. These must cast nothing, and isCrossed
    // skips them as well.
    for (int& corner : facet) corner = int(random() % numPoints);
    mesh->addFacet(facet, nullptr, nullptr);
    triangles.push_back({points[facet[0]], points[facet[1]], points[facet[2]]});
  }
  sunlight = {0.1, 0.2, -0.9};
  TestView beside(12, {1, -2, 1}, {0, 0, 1}, 60), below(12, {0, 0.1, 1}, {0, 1, 0}, 2);
  clip(below, 0.1);
  for (TestView* view : {&beside, &below}) {
    draw(*view, FaceSide_Both);
    XYZ eye;
    view->getLocalEyePos(eye.data());
    int most = 0;
    for (int i = 0; i < 1000; ++i) {
      XYZ const point(across(random), across(random), -5);
      int const numShadows = int(std::count_if(triangles.begin(), triangles.end(), [&](Triangle const& t) {
        return t.isCrossed(point, point - reach * sunlight);
      }));
      most = std::max(most, numShadows);
      // Compares the exact number, not just shaded or not: each triangle between the point and the
      // sun adds one, whichever way it faces.
      ASSERT_EQ(sides.count(eye, point), numShadows) << point.x << " " << point.y;
    }
    EXPECT_GT(most, 10);
  }
}

TEST_F(ShadowVolumeTest, SurvivesDamagedMeshes) {
  makeBox({-3, -2, -1}, {3, 2, 1});
  // The box has 8 points, so 77 is out of range, and the second facet repeats a corner and has no
  // area.
  int const wrong[3] = {0, 77, 1}, flat[3] = {2, 2, 3};
  mesh->addFacet(wrong, nullptr, nullptr);
  mesh->addFacet(flat, nullptr, nullptr);
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  draw(view);
  // The 18 triangles of the intact box must still be there. What the damaged facets add is left
  // open.
  EXPECT_GE(sides.size(), 18u);
  host.takeReports();
}

TEST_F(ShadowVolumeTest, IsClosedWithoutAFrame) {
  makeBox({-3, -2, -1}, {3, 2, 1});
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  XYZ eye, right, up, back;
  view.getLocalEyePos(eye.data());
  view.getViewVectors(right.data(), up.data(), back.data());
  Arr<double[3]> planes;
  // Four planes, one fewer than the frame needs.
  for (int i = 0; i < 4; ++i) {  // far behind the eye
    std::copy_n((eye + 1000 * back).data(), 3, *planes.extend());
    std::copy_n((-back).data(), 3, *planes.extend());
  }
  view.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
  draw(view);
  std::string const warning = "8 GraphUtil/ShadowVolumeUtil: Need at least 5 clipping planes to determine the frame\n";
  // Twice, because draw runs the drawing twice.
  EXPECT_EQ(host.takeReports(), warning + warning);
  EXPECT_EQ(sides.size(), 6 + 12 + 6u);  // the lit sides, six edges, and their far end
  expectRightCounts(
      sides, eye, [this](XYZ const& p) { return isShaded(p); }, -15, 15);
}

TEST_F(ShadowVolumeTest, LeavesOutTheMeshOnRequest) {
  makeBox({-3, -2, -1}, {3, 2, 1});
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  DebugModes::DontDrawSelfForTrasparentShadows.set(true);
  draw(view);
  // The 18 triangles of a box without its 6 for the lit sides.
  EXPECT_EQ(sides.size(), 12u);
}

TEST_F(ShadowVolumeTest, GoesToTheContextWithoutADrawer) {
  makeBox({-3, -2, -1}, {3, 2, 1});
  TestView view(12, {1, -2, 3}, {0, 0, 1}, 60);
  draw(view);
  // Copied first, since the next draw clears both collections.
  Sides const expected = sides;
  EXPECT_EQ(context.sides.size(), 0u);
  DebugModes::DontUseStencilTriangleDrawer.set(true);
  draw(view);
  EXPECT_EQ(sides.size(), 0u);
  EXPECT_EQ(context.sides, expected);
}
