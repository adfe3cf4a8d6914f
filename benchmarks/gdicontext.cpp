/*
 * Measures how fast a GDI context replays stored render nodes into a raster image. Drawing sets up
 * view, canvas, viewport and context, makes the curves from a fixed seed and records their nodes
 * between openSaveStorage and closeSaveStorage. The timed loop then does nothing but pass that
 * storage back to the same context, so making and recording the curves is not measured.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "platform/gdi/RasterImage.h"
#include <benchmark/benchmark.h>
#include <memory>
#include <random>
#include <vector>

// Replays a recorded drawing of 100,000 lines or arcs into a picture, from the commands to the pixels.
namespace {

constexpr int size = 2000, count = 100'000;

class View : public GView {  // a foot is a pixel, (0, 0) the upper left corner
public:
  View() {
    setProjectionMethodType(Projection_Parallel);
    // A foot shrinks to 1/1152 here and grows by 1152 on the way to the page, which makes one page
    // unit. At 96 to the inch that is 25.4 / 96 = 0.26 mm.
    viewParameters().setGlobalToViewFrameParams(Trf(), 1.0 / 1152);
    viewParameters().setProjToPageTrf(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {0, 0, 0}));
    viewParameters().setProjToPageScale(1152);
    setPageToMMScale(25.4 / 96);
    setCombinedTrf();
  }
};

// Elements of 20 curves in one of eight colours, as they stand on a plan
class Drawing {
public:
  enum Kind { Lines, Dashes, Arcs, Mixed };
  explicit Drawing(Kind kind) : m_viewport(new GContextViewportInfo(&m_canvas, {0, 0, size, size}, &m_view)) {
    // Begun before the recording opens, so the viewport is no part of what is replayed: replay()
    // relies on the context still being set up from here.
    m_context.drawBegin();
    m_context.drawRenderNode(GViewportRenderNode(m_viewport.get()));
    std::mt19937 random(1);
    auto const pick = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    m_context.getGeomContext()->openSaveStorage(&m_context);
    for (int i = 0; i < count; ++i) {
      if (i % 20 == 0) {
        // Multiples from 0 to 7 stay within 24 bits: the last is 0xE1C2A0. Curve 60 starts the
        // fourth element, with 0x60C120.
        m_context.drawRenderNode(GColorRenderNode(0x204060u * (i / 20 % 8)));
        if (kind == Dashes) m_context.drawRenderNode(GLinePatternRenderNode(ElementId(7), {12, 4, 2, 4}));
      }
      // y points up and the origin is the upper left corner, so the picture lies at negative y.
      XYZ const place(pick(0, size), -pick(0, size), 0);
      if (kind == Arcs || (kind == Mixed && i % 10 == 0)) {
        // Angles in radians. At most 6 are swept, a little less than a full circle.
        double const start = pick(-3, 3), range[2] = {start, start + pick(0.3, 6)};
        XYZ const directions[2] = {{1, 0, 0}, {0, 1, 0}};
        m_arcs.push_back(std::make_unique<GArc>(place, pick(5, 30), directions, range, -1));
        m_context.drawRenderNode(GArcRenderNode(m_arcs.back().get()));
      } else {
        XYZ const ends[2] = {place, place + XYZ(pick(-50, 50), pick(-50, 50), 0)};
        m_lines.push_back(std::make_unique<GLine>(ends, -1));
        m_context.drawRenderNode(GLineRenderNode(m_lines.back().get()));
      }
    }
    m_recording = m_context.getGeomContext()->closeSaveStorage(&m_context);
  }
  void replay() { m_context.drawStorage(m_recording.get()); }

private:
  View m_view;
  ARasterImage m_image{size, size};
  GContextCanvasInfo m_canvas{nullptr, size, size, {0, 0, size, size}};
  RefPtr<GContextViewportInfo> m_viewport;
  GContextStdGdi m_context{&m_image};
  // Held by pointer, so that the addresses given to the render nodes stay valid while the vectors
  // grow. The recording is declared last and therefore goes first.
  std::vector<std::unique_ptr<GLine>> m_lines;
  std::vector<std::unique_ptr<GArc>> m_arcs;
  Owner<GRenderNodeStorage> m_recording;
};

void replay(benchmark::State& state, Drawing::Kind kind) {
  Drawing drawing(kind);
  for (auto _ : state) drawing.replay();
  state.SetItemsProcessed(state.iterations() * count);
}

BENCHMARK_CAPTURE(replay, lines, Drawing::Lines)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(replay, dashed_lines, Drawing::Dashes)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(replay, arcs, Drawing::Arcs)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(replay, lines_with_a_tenth_of_arcs, Drawing::Mixed)->Unit(benchmark::kMillisecond);

}
