// A town of 10,000 bodies, walls with openings and columns, as triangles: the first picture, in which all faces are
// faceted, and the next one, from another side.
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Views/LODManager.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/views/ViewTraversal.h"
#include "tests/support/Allocations.cpp"  // counts those of this program
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

namespace {

// Takes meshes as contexts with a depth buffer do, and counts their triangles.
class MeshContext : public PlainContext {
public:
  using PlainContext::PlainContext;
  // Adds up over the meshes of a picture. Whoever draws sets it back to 0 first.
  std::int64_t numTriangles = 0;
  GOutput* output() override { return &m_output; }
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override {
    // Set again ahead of each node, before the base class draws it, so that the node is drawn as a
    // mesh at the level of detail that fits this view.
    getGeomContext()->setLod(
        GLod().setDrawType(LodDraw_Mesh).setLod(unsigned(LODManager::findLod(*getGView(), 96))).setUseLod(true));
    return PlainContext::drawGeomNode(node);
  }
private:
  // Refers back to the context that holds it, so a copied MeshContext would count into the one it
  // was copied from.
  struct Output : GOutput {
    explicit Output(MeshContext& context) : m_context(context) {}
    void drawPolymesh(GFacetedTopology const* mesh) override { m_context.numTriangles += mesh->numFacets(); }
    MeshContext& m_context;
  } m_output{*this};
};

// Records the commands of all bodies once, for every run to replay. The bodies are kept too, and
// being declared first they outlive the commands.
struct Town {
  Town() {
    TestView view;
    PlainContext context(&view);
    TestDrawer drawer(&view, &context);
    drawer.setSiftLayer(SL_ModelDefault | SL_Meshes);
    drawer.setDisplayStyle(DisplayStyle::Shading);
    drawer.setTraversal(new ViewTraversal);
    // What the traversal draws from here to closeSaveStorage goes into the commands.
    context.getGeomContext()->openSaveStorage(&context);
    for (int i = 0; i < 10'000; ++i) {
      // Stands the profile upright, its y pointing up, on a grid of 100 by 100 places: body 205
      // goes to x = 150, y = 60. Every fourth body is a column.
      Trf const place({1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {i % 100 * 30.0, i / 100 * 30.0, 0});
      bodies.push_back(i % 4 ? extrude({{{0, 0}, {3, 0}, {3, 7}, {6, 7}, {6, 0}, {20, 0}, {20, 9}, {0, 9}},
                                        {{8, 3}, {8, 7}, {11, 7}, {11, 3}}},
                                       place, 0.5)
                             : cylinder(place, 1, 9));
      drawer.getTraversal()->directTraverse(*bodies.back());
    }
    commands = context.getGeomContext()->closeSaveStorage(&context);
  }
  std::vector<Owner<Body>> bodies;
  Owner<GRenderNodeStorage> commands;
};

void drawTown(benchmark::State& state) {
  static Town const town;
  bool const isFirst = state.range(0) == 0;
  TestView sides[2] = {TestView(0.5, {1, -1, 1}, {0, 0, 1}), TestView(0.5, {-1, 1, 1}, {0, 0, 1})};
  MeshContext contexts[2] = {MeshContext(&sides[0]), MeshContext(&sides[1])};
  // Both sides are drawn once before anything is counted, so that the run from another side does
  // not pay for the first faceting.
  for (MeshContext& context : contexts) context.drawStorage(town.commands.get());
  int const facetings = GNodeViewSpecificDataManager::getNumFacetings();
  std::size_t const allocations = gfx::numAllocations();
  int side = 0;
  for (auto _ : state) {
    if (isFirst) {
      state.PauseTiming();
      // Clearing stays out of the time, but allocations made by it would be counted, as that
      // number is read before and after the whole loop.
      GNodeViewSpecificDataManager::clear();
      state.ResumeTiming();
    }
    contexts[side].numTriangles = 0;
    contexts[side].drawStorage(town.commands.get());
    side = 1 - side;
  }
  // Read before the counters are filled in, since adding a counter allocates too.
  std::size_t const numAllocations = gfx::numAllocations() - allocations;
  using benchmark::Counter;
  // Of a single picture, as the number starts from 0 at each draw. The next two are averages over
  // the iterations.
  state.counters["triangles"] = double(contexts[0].numTriangles);
  state.counters["faceted"] =
      Counter(GNodeViewSpecificDataManager::getNumFacetings() - facetings, Counter::kAvgIterations);
  state.counters["allocations"] = Counter(double(numAllocations), Counter::kAvgIterations);
  state.SetLabel(isFirst ? "first" : "from another side");
}
BENCHMARK(drawTown)->DenseRange(0, 1)->Unit(benchmark::kMillisecond);

}
