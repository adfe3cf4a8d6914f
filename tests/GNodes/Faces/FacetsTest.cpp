/*
 * Checks how faces get their facets, when cached facets serve a later request and when they are
 * made anew. A request is a GLod; updateCachedFacets looks for facets that serve it, makes simple
 * ones itself and otherwise asks the virtual facet() of the face, which the test faces override to
 * count calls or to return a known number of facets. Most expectations are numbers of facetings,
 * read from a global counter. The cache size, the memory limit and the debug switches are global
 * as well, so tests that change them put them back.
 */
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GFaceSilhouetteInfo.h"
#include "GNodes/Faces/TriangleTesterMaxEdgeLength.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "platform/threads/Threads.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestView.h"
#include <thread>

namespace {

// The request goes by its level and keeps small loops; a test that wants them skipped sets that
// afterwards.
GLod request(int level, FacetValidity validity = Facets_Lod) {
  return GLod::ofFacets(validity, unsigned(level), false, true);
}

// How many faces were faceted by call
template<class F> int countFacetings(F const& call) {
  // The counter is shared by all faces, so the difference is right only while no other thread
  // facets.
  int const before = GNodeViewSpecificDataManager::getNumFacetings();
  call();
  return GNodeViewSpecificDataManager::getNumFacetings() - before;
}

class Facets : public HostTest {
protected:
  // Whether there are facets, and how many faces were faceted for it
  static int facet(GFace const& face, GLod const& lod) {
    return countFacetings([&] { EXPECT_TRUE(face.updateCachedFacets(&lod)); });
  }
  void TearDown() override {
    // Runs even when a test ends early at an ASSERT, so a smaller cache does not spill into the
    // next one.
    LODManager::setFacetCacheSize(4);
    HostTest::TearDown();
  }
};

// Counts what the application is asked for.
struct CountedFace : TestFace {
  using TestFace::TestFace;
  mutable int numAsked = 0;
  bool succeeds = false;
  // The count goes up before the result is given, so failures are counted too. On success the mesh
  // stays as it was handed in.
  bool facet(FacetCntrl&, Owner<FacetedTopology>&) const override { return ++numAsked, succeeds; }
};

// Adds the same triangle count times over three shared points. The number of facets then tells
// which loops were drawn, and size makes two meshes differ.
void addFacets(FacetedTopology& mesh, int count, double size) {
  double const points[3][3] = {{0, 0, 0}, {size, 0, 0}, {0, size, 0}}, normal[3] = {0, 0, 1};
  for (auto const& p : points) mesh.addPoint(p, normal, false, nullptr, 1);
  int const corners[3] = {0, 1, 2};
  for (int i = 0; i < count; ++i) mesh.addFacet(corners, nullptr, nullptr);
}

// Two windows and a vent. The application makes a facet for each loop that it draws.
struct Wall : TestFace {
  explicit Wall(bool isVentRound)
    : TestFace({rectangle(0, 0, 40, 10), hole(4, 3, 6, 8), hole(14, 3, 16, 8), hole(30, 8, 30.5, 8.5)}) {
    // Each loop has four edges: 0 to 3 are the wall's outline, 4 to 11 the two windows, so 12 is
    // the first edge of the vent.
    if (isVentRound) bend(12);
  }
  bool facet(FacetCntrl& control, Owner<FacetedTopology>& mesh) const override {
    bool const isVentSmall = control.faceLod < 4;
    // Only the vent counts as small here, and only below level 4: three facets instead of four.
    addFacets(*mesh, control.skipsSmallLoops && isVentSmall ? 3 : 4, 1);
    return true;
  }
};

}

TEST_F(Facets, OfTrianglesAndQuadranglesNeedNoApplication) {
  struct {
    std::vector<UV> corners;
    double area;
    bool isMirrored;
  } const cases[] = {{unitSquare, 1, false},
                     {unitSquare, 1, true},
                     {{{0, 0}, {4, 0}, {0, 2}}, 4, false},
                     {{{0, 0}, {4, 0}, {1, 1}, {0, 4}}, 4, false},   // the third corner points inwards
                     {{{4, 0}, {1, 1}, {0, 4}, {0, 0}}, 4, false}};  // the second one
  for (auto const& c : cases) {
    TestFace::Frame frame;
    if (c.isMirrored) frame.y = -frame.y;
    CountedFace const face({c.corners}, frame);
    auto const facets = face.updateCachedFacets(nullptr);
    EXPECT_EQ(face.numAsked, 1) << "without levels nobody knows what the face is like";
    EXPECT_FALSE(facets);
    // The failure is remembered, so without this the next call would give up at once.
    const_cast<CountedFace&>(face).invalidateFacets();
    GLod const lod = request(5);
    auto const found = face.updateCachedFacets(&lod);
    ASSERT_TRUE(found);
    // Still the one call from before: with a level the face makes these facets without the
    // application.
    EXPECT_EQ(face.numAsked, 1);
    FacetedTopology const& mesh = found->getFacetedTopology();
    // A polygon of n corners gives n - 2 triangles.
    EXPECT_EQ(mesh.numFacets(), int(c.corners.size()) - 2);
    EXPECT_EQ(found->getFacetEps(), 0);
    double area = 0, normal[3];
    mesh.getCommonNormal(normal);
    for (int i = 0; i < mesh.numFacets(); ++i) {
      double p[3][3];
      mesh.getFacetData(i, nullptr, p, nullptr, nullptr, nullptr);
      double const part = (XYZ(p[1]) - XYZ(p[0])).cross(XYZ(p[2]) - XYZ(p[0])).dot(XYZ(normal)) / 2;
      // The sum alone would not show a wrong diagonal. Cutting {0, 0}, {4, 0}, {1, 1}, {0, 4} from
      // {4, 0} to {0, 4} gives 8 and -4, which also makes 4; only the sign of each part tells.
      EXPECT_GT(part, 0);
      area += part;
    }
    EXPECT_NEAR(area, c.area, 1e-6);
  }
}

TEST_F(Facets, OfPlanesServeAllLevelsThoseOfRoundFacesTheirOwn) {
  Owner<Body> const column = cylinder(Trf(), 1, 10),
                    wall = extrude({rectangle(0, 0, 10, 8), hole(4, 3, 6, 6)}, Trf(), 1);
  GFace const &plane = face(*wall, 0), &round = face(*column, 0);
  EXPECT_EQ(facet(plane, request(3)), 1);
  // One faceting at level 3 is enough for all sixteen levels, although the face has a window.
  for (int level = 0; level < 16; ++level) EXPECT_EQ(facet(plane, request(level)), 0);

  // Room for the facets of two levels, so that the third one asked for pushes out another.
  LODManager::setFacetCacheSize(2);
  EXPECT_EQ(facet(round, request(3)), 1);
  EXPECT_EQ(facet(round, request(6)), 1);
  EXPECT_EQ(facet(round, request(3)), 0);
  EXPECT_EQ(facet(round, request(9)), 1);
  EXPECT_EQ(facet(round, request(3)), 0);  // used later than 6, which had to go
  EXPECT_EQ(facet(round, request(6)), 1);
  GLod const lod = request(6);
  EXPECT_GT(round.getFacetEps(&lod), 0);
}

TEST_F(Facets, OfWallsSeenFromAfarLackTheirWindowsOnlyThere) {
  auto const withoutSmall = [](int level) { return request(level).setSkipSmallLoops(true); };
  // The order counts: each request meets the facets that those before it left in the cache.
  // Exports get all loops even if small ones may be skipped, and the following request for level 0
  // must not be given those.
  struct {
    GLod lod;
    int numFacets;
  } const requests[] = {
      {withoutSmall(0), 2},  // the corners of the wall are enough
      {withoutSmall(0).setExport(true), 4},
      {withoutSmall(0), 2},
      {request(0), 4},
      {withoutSmall(1), 3},
      {request(4), 4},
      {withoutSmall(6), 4},  // nothing is small there, but that isn't known of the facets for level 4
      {request(6).setUseVhlr(true), 4},
  };
  for (bool const isVentRound : {true, false}) {
    Wall const wall(isVentRound);
    for (auto const& c : requests) {
      auto const facets = wall.updateCachedFacets(&c.lod);
      ASSERT_TRUE(facets);
      // with straight edges only, the same ones serve all levels
      EXPECT_EQ(facets->getFacetedTopology().numFacets(), isVentRound ? c.numFacets : 4) << &c - requests;
      // Asking the same again must be served from the cache.
      EXPECT_EQ(facet(wall, c.lod), 0) << &c - requests;
    }
  }
}

TEST_F(Facets, OfNeighboringLevelsAreKeptOnceWhenTheyAreTheSame) {
  FacetCache cache;
  cache.setLodDependency(LodDependency_PerLod);
  auto const add = [&](int level, double size) {
    Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(0));
    addFacets(*mesh, 1, size);
    // The facets are recorded with the level they were made for, as find() has to tell which other
    // levels they may serve.
    cache.add(request(level), new FaceFacets(std::move(mesh), GLod::ofFacets(Facets_Lod, unsigned(level)), 0));
  };
  add(3, 1);
  add(7, 1);
  EXPECT_EQ(cache.find(request(3)), cache.find(request(7)));
  // 3 and 7 have the same facets, so a level between them is taken to have these too. Level 8 lies
  // beyond the last known one and finds nothing.
  EXPECT_EQ(cache.find(request(5)), cache.find(request(7)));
  EXPECT_EQ(cache.getFacetLod(request(5)).getLod(), 5u);
  EXPECT_EQ(cache.find(request(8)), nullptr);
  add(5, 2);  // parts them
  EXPECT_NE(cache.find(request(5)), cache.find(request(6)));
  // Only 5 has facets of its own; 3 and 7 go on sharing theirs on both sides of it.
  EXPECT_EQ(cache.find(request(4)), cache.find(request(7)));
  add(9, 1);  // no neighbour of 5 but of 7
  // 9 equals its neighbor 7, so 8 between them is served, and by the very facets that 3 has.
  EXPECT_EQ(cache.find(request(8)), cache.find(request(3)));
}

TEST_F(Facets, WithMoreThanIsNeededAreUsedAsTheyAre) {
  Owner<Body> const column = cylinder(Trf(), 1, 10);
  // Once for a round face and once for the flat top.
  for (int i : {0, 2}) {
    GFace const& face = ::face(*column, i);
    GLod const exact = request(9).setUseVhlr(true);
    EXPECT_EQ(facet(face, request(9)), 1);
    // Facets made without setUseVhlr do not serve a request with it. Both kinds are then kept side
    // by side, as the next two lines show.
    EXPECT_EQ(facet(face, exact), 1);
    EXPECT_EQ(facet(face, request(9)), 0);
    EXPECT_EQ(facet(face, exact), 0);
    EXPECT_EQ(facet(face, request(9, Facets_UV)), 1);
    // The facets with UVs must not take the place of those made for the exact request.
    EXPECT_EQ(face.updateCachedFacets(&exact)->getFacetedTopology().hasUVs(), false);
    g_dbgAlwaysRetesselate = 1;
    // With the switch on, even a request that was just served is faceted again.
    for (int k = 0; k < 2; ++k) EXPECT_EQ(facet(face, request(9)), 1);
    g_dbgAlwaysRetesselate = 0;
  }
}

TEST_F(Facets, ThatFailAreNotTriedAgain) {
  CountedFace face({rectangle(0, 0, 9, 9), hole(2, 2, 3, 3)});
  // The hole keeps the face from being one of the simple shapes, and the missing envelope stops a
  // request with a level before the application is asked.
  face.getFirstLoop()->unsetEnvelope();
  GLod const lod = request(5);
  for (int i = 0; i < 3; ++i) {
    GFacetedTopologyFace const mesh(&face, lod, nullptr, nullptr);
    EXPECT_FALSE(mesh.isValid());
    // A mesh that is not valid can still be asked for its size.
    EXPECT_EQ(mesh.numFacets(), 0);
  }
  EXPECT_EQ(face.numAsked, 0) << "a loop has no envelope";
  face.invalidateFacets();
  GLod const plain = GLod::ofFacets();
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(face.updateCachedFacets(&plain));
  // Without a level the envelope is not needed, so the application is asked, but only once for
  // three requests as its failure is remembered.
  EXPECT_EQ(face.numAsked, 1);
  // Forgets the failure; otherwise the success set up below would never be seen.
  face.invalidateFacets();
  face.succeeds = true;
  EXPECT_TRUE(face.updateCachedFacets(&plain));
}

TEST_F(Facets, OfDamagedFacesAreLeftToTheApplication) {
  CountedFace face({rectangle(3, 3, 4, 4)});
  // This rectangle would need no application if its ring of edges were whole.
  face.edge(3).setFace(0, nullptr);
  GLod const lod = request(5);
  EXPECT_FALSE(face.updateCachedFacets(&lod));
  EXPECT_EQ(face.numAsked, 1);
}

// Whoever facets a face along its silhouettes asks it for them, and the other way round.
TEST_F(Facets, CanBeMadeFromWhatTheFaceKnowsAlready) {
  struct Face : CountedFace {
    using CountedFace::CountedFace;
    bool facet(FacetCntrl& control, Owner<FacetedTopology>& mesh) const override {
      // Leads to computeSilhouettes below while the face is still being faceted.
      getSilhouetteEdges(TestView(), GLod(), false);
      return CountedFace::facet(control, mesh);
    }
    void computeSilhouettes(SilhouetteViewInfo const&, OwnerArr<GPolyLine>*, Arr<GEdge*>*, Arr<double>*,
                            Arr<Arr<double[2]>>*, OwnerArr<GPolyLine>*) const override {
      // In the midst of the faceting the face must answer that it has no facets yet, not begin
      // another one, which would never end. The tolerance is then the standard one.
      EXPECT_FALSE(getFacetedTopology(nullptr));
      EXPECT_EQ(estimateFacetEps(nullptr), FacetCntrl::standardChordalEps);
    }
  } face({unitSquare});
  face.succeeds = true;
  std::int64_t const before = GNodeViewSpecificDataManager::s_totalMemorySize;
  EXPECT_TRUE(face.updateCachedFacets(nullptr));
  EXPECT_EQ(face.numAsked, 1);
  // The total must grow by just what the face holds, although its data was also used from within
  // the faceting.
  EXPECT_EQ(GNodeViewSpecificDataManager::s_totalMemorySize - before, face.getViewSpecificData()->getMemorySize());
}

TEST_F(Facets, AreLookedForWithoutMakingRoomForThem) {
  TestFace face({unitSquare});
  EXPECT_FALSE(face.getFacetedTopology(nullptr));
  EXPECT_EQ(face.getFacetEps(nullptr), 0);
  face.invalidateFacets();
  // Neither of the questions nor the invalidation may create view-specific data for a face that
  // had none.
  EXPECT_EQ(face.getViewSpecificData(), nullptr);
}

TEST_F(Facets, StayWithThoseWhoDrawThem) {
  Owner<Body> const column = cylinder(Trf(), 1, 10);
  GFace& round = face(*column, 0);
  // Both objects hold on to the same facets, so these must outlive what the face and the manager
  // let go below.
  GFacetedTopologyFace const mesh(&round, request(9), nullptr, nullptr), copy(mesh);
  int const numFacets = mesh.numFacets();
  EXPECT_GT(numFacets, 4);
  round.invalidateFacets();
  GNodeViewSpecificDataManager::clear();
  EXPECT_EQ(round.getViewSpecificData(), nullptr);
  EXPECT_EQ(copy.numFacets(), numFacets);
  EXPECT_EQ(mesh.getFacetedTopology().checkSanity(true), ErrNone);
  EXPECT_GT(mesh.getFacetEps(), 0);
}

// Instances of one body, each at a level of its own, with too little memory for all
TEST_F(Facets, AreSharedByThreads) {
  Owner<Body> const column = cylinder(Trf(), 1, 10, 0.5);
  // Low enough that the threads push out each other's facets while they are in use.
  std::int64_t const limit = std::exchange(GNodeViewSpecificDataManager::s_totalMemoryLimit, 20'000);
  {
    MultiThreadedScope const severalThreads;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
      threads.emplace_back([&, i] {
        // Neighboring threads are one level apart at the same k, so they share some facets and
        // compete for room with others.
        for (int k = 0; k < 60; ++k)
          for (ConstGFaceIter it(column.get(), true, false); !it.isDone(); it.increment()) {
            GFacetedTopologyFace const mesh(it.data(), request((i + k) % 12), nullptr, nullptr);
            EXPECT_TRUE(mesh.isValid());
            // Checked while the mesh holds the facets, which other threads may have dropped from
            // the cache by now.
            EXPECT_EQ(mesh.getFacetedTopology().checkSanity(false), ErrNone);
          }
      });
    for (std::thread& thread : threads) thread.join();
  }
  // What could not be freed while the threads ran is freed here; only then does the total have to
  // be within the limit.
  GNodeViewSpecificDataManager::freePostponed();
  EXPECT_LE(GNodeViewSpecificDataManager::s_totalMemorySize, 20'000);
  GNodeViewSpecificDataManager::s_totalMemoryLimit = limit;
}

TEST_F(Facets, AreAsFineAsTheRequestSays) {
  Owner<Body> const column = cylinder(Trf(), 1, 10);
  auto const control = [&](int i, GLod const& lod) {
    FacetCntrl result;
    face(*column, i).getTessInfo(lod, result);
    return result;
  };
  GLod const plain = GLod::ofFacets(), rendering = GLod::ofFacets(Facets_UV);
  EXPECT_EQ(control(2, plain).chordalEps, FacetCntrl::standardChordalEps);
  // Facets with UVs for a round face are made with a quarter of the standard tolerance, and the
  // angle is limited too.
  EXPECT_EQ(control(0, rendering).chordalEps, FacetCntrl::standardChordalEps / 4);
  EXPECT_EQ(control(0, plain).minAngle, -1);
  EXPECT_EQ(control(0, rendering).minAngle, FacetCntrl::standardMinAngle);
  EXPECT_EQ(control(0, GLod::ofFacets(Facets_UVAllBoundaryPoints)).bndPtIncr, 1);
  // A lower level allows a larger deviation from the true surface.
  EXPECT_GT(control(0, request(2)).chordalEps, control(0, request(12)).chordalEps);
  EXPECT_TRUE(control(0, request(12)).usesLod && control(0, request(12)).faceLod == 12);
  face(*column, 2).setUseFinerTesselation(true);
  // Finer tessellation divides the tolerance by 32 even for the flat top and a plain request.
  EXPECT_EQ(control(2, plain).chordalEps, FacetCntrl::standardChordalEps / 32);
}

TEST_F(Facets, CanBeRefusedForTheirSize) {
  TestFace const face({unitSquare});
  TriangleTesterMaxEdgeLength const tester(&face, 0.5);
  UV small[3] = {{0, 0}, {0.5, 0}, {0.1, 0.1}}, large[3] = {{0, 0}, {0.6, 0}, {0.1, 0.1}};
  // An edge as long as the limit of 0.5 is still accepted; one of 0.6 is not.
  EXPECT_TRUE(tester.triangleIsAcceptable(small));
  EXPECT_FALSE(tester.copy()->triangleIsAcceptable(large));
  TriangleTesterMaxEdgeLength const invalid;
  // Without a face the tester refuses nothing but reports it, and copying it gives null and a
  // second report.
  EXPECT_TRUE(invalid.triangleIsAcceptable(large));
  EXPECT_FALSE(invalid.copy());
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GFace: Invalid TriangleTesterMaxEdgeLength: m_pDomainMap is null.\n"
            "8 GNodes/GFace: Invalid TriangleTesterMaxEdgeLength: m_pDomainMap or m_pTester is null.\n");
}
