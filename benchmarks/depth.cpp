/*
 * Times pictures with a depth buffer. Each benchmark builds its geometry first, then draws at
 * least once untimed, except the bare OpenGL one, and only then enters the timed loop, so that
 * opening the device and recording don't count. Those with a DepthPicture hang their work on its
 * prepare and draw callbacks, which update() runs. The terrain's generators serve both the
 * extension and its OpenGL peer, so that the two draw the same triangles. Some benchmarks finally
 * look at a pixel, lest an empty picture pass for a fast one.
 */
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Stages/GStencilData.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/model/Model.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/ModelPicture.h"
#include "examples/house/views/ViewTraversal.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/TestDrawer.h"
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cmath>
#include <numbers>
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

// Shaded walls with their edges, redrawn: as one recording, and as the example draws elements, without and with their
// shadows. The same walls drawn for the first time, at once and while the window shows how the picture grows. And a
// hilly terrain of a million triangles, shaded, in 2000 x 2000 pixels: through the graphics extension, and with bare
// OpenGL calls as its peer. And a bumpy ball of as many triangles, without and with the shadow that it throws on
// itself, whole and with a hole at its top.

namespace {

// From one wall to the next; a wall is 20 long, which leaves gaps of 10 in a row.
constexpr double spacing = 30;

// A field of walls round the origin, with a door and a window each
std::vector<Owner<Body>> makeWalls(int across) {
  // With 100 across the origins run from -1500 to 1470. The transform turns the outline's second
  // axis to z, so that the walls stand upright.
  double const middle = spacing * across / 2;
  std::vector<Owner<Body>> bodies;
  for (int i = 0; i < across * across; ++i)
    bodies.push_back(extrude(
        {{{0, 0}, {3, 0}, {3, 7}, {6, 7}, {6, 0}, {20, 0}, {20, 9}, {0, 9}}, {{8, 3}, {8, 7}, {11, 7}, {11, 3}}},
        Trf({1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {i % across * spacing - middle, i / across * spacing - middle, 0}), 0.5));
  return bodies;
}

// The first of all: its pictures need the example's drawing thread, and the others put one of their own in its place.
void elements(benchmark::State& state, ModelPicture::Style style) {
  constexpr int across = 100;
  Model model;
  // The model takes over each body, and the vector is left with empty owners.
  for (Owner<Body>& wall : makeWalls(across)) model.addElement(wall.release());
  Camera const camera(1600, 1200, {-spacing * across, -spacing * across, spacing * across}, {}, 0.3, true);
  ModelPicture view(model, camera, 1600, 1200, style);
  ARasterImage picture(1600, 1200);
  // Untimed: what only a first picture has to do is done here. After an error the loop below
  // doesn't run.
  if (!view.draw(&picture)) state.SkipWithError("nothing was drawn");
  for (auto _ : state) view.draw(&picture);
}
// Benchmarks run in the order of their registration, so these two must stay above the others.
BENCHMARK_CAPTURE(elements, hiddenLines, ModelPicture::HiddenLines)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(elements, withShadows, ModelPicture::Shaded)->Unit(benchmark::kMillisecond)->UseRealTime();

void drawWalls(benchmark::State& state, bool isRedrawn, bool isShownGrowing) {
  int const across = int(state.range(0));
  double const middle = spacing * across / 2;
  std::vector<Owner<Body>> const bodies = makeWalls(across);
  // The scale falls as the field grows: 30 * across feet at 30 / across pixels a foot are 900
  // pixels for any number of walls.
  WindowView view(30.0 / across, {1, -1, 1}, {0, 0, 1}, 0, {1600, 1200});
  DepthPicture picture(&view, {1600, 1200});
  picture.prepare = [&](GContextViewportInfo& viewport) {
    double const lo[2] = {-middle, -middle}, hi[2] = {middle, middle};
    viewport.setFrustum(lo, hi, -2 * middle, 2 * middle);
  };
  Owner<GRenderNodeStorage> commands;
  picture.draw = [&](GContextZBuffer& context) {
    // Empty until a first update has recorded the walls. From then on each update only plays the
    // recording; without isRedrawn it stays empty, and every update traverses all bodies again.
    if (commands) return context.drawStorage(commands.get());
    TestDrawer drawer(&view, &context);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    drawer.setDisplayStyle(DisplayStyle::ShadingWithEdges);
    drawer.setHlr(true);
    drawer.setLighting(true);
    drawer.setTraversal(new ViewTraversal);
    // Has to come before the first body, and its counterpart after the last, for the recording to
    // hold all of them.
    if (isRedrawn) context.getGeomContext()->openSaveStorage(&context);
    using Clock = std::chrono::steady_clock;
    std::chrono::milliseconds const slice(GIncrementalDrawTask::getDefaultIncrement());
    Clock::time_point end = Clock::now() + slice;
    for (auto const& body : bodies) {
      drawer.getTraversal()->directTraverse(*body);
      // Looks at the clock after each body, and only when growth is shown, so a slice may last
      // longer by one body.
      if (!isShownGrowing || Clock::now() < end) continue;
      picture.overlays->incrementalDisplay(&context);
      // Counted from after the display, so that the time it took isn't taken from the next slice.
      end = Clock::now() + slice;
    }
    if (isRedrawn) commands = context.getGeomContext()->closeSaveStorage(&context);
  };
  // For walls the first update records and the second already plays the recording, as the timed
  // ones do.
  for (int i = 0; i < 2; ++i) picture.update();
  for (auto _ : state) picture.update();
}
void walls(benchmark::State& state) { drawWalls(state, true, false); }
BENCHMARK(walls)->Arg(32)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();  // 1,000, and 10,000
void newWalls(benchmark::State& state) { drawWalls(state, false, state.range(1)); }
// 200 across are 40,000 walls. The second argument switches the display of growth on.
BENCHMARK(newWalls)
    ->ArgNames({"across", "growing"})
    ->Args({200, 0})
    ->Args({200, 1})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

// 708 * 708 cells of two triangles each are 1,002,528 triangles, on 709 * 709 points.
constexpr int cells = 708, points = cells + 1, pixels = 2000;

// Calls add with a point and its unit normal. The second index runs fastest, so point (i, k) gets
// the number i * points + k, on which forEachFacet relies.
template<class Add> void forEachPoint(Add const& add) {
  for (int i = 0; i < points; ++i)
    for (int k = 0; k < points; ++k) {
      double const x = 80.0 * i / cells - 40, y = 80.0 * k / cells - 40;
      // Minus the slopes of sin(x / 2) + sin(y / 2) in x and y, and 1: this stands upright on the
      // surface before it is brought to unit length.
      XYZ normal(-0.5 * std::cos(x / 2), -0.5 * std::cos(y / 2), 1);
      normal.unit(&normal);
      add(XYZ(x, y, std::sin(x / 2) + std::sin(y / 2)), normal);
    }
}
template<class Add> void forEachFacet(Add const& add) {
  for (int i = 0; i < cells; ++i)
    for (int k = 0; k < cells; ++k) {
      // The two triangles share the diagonal and turn counterclockwise as seen from above. Cell
      // (1, 0) gives 709, 1418, 1419 and 709, 1419, 710.
      int const first = i * points + k;
      add(first, first + points, first + points + 1);
      add(first, first + points + 1, first + 1);
    }
}

void extension(benchmark::State& state) {
  Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(FTO_Big));
  forEachPoint([&](XYZ const& p, XYZ const& n) { mesh->addPoint({p.x, p.y, p.z}, n.data(), false, nullptr, 2); });
  forEachFacet([&](int a, int b, int c) {
    int const facet[3] = {a, b, c};
    mesh->addFacet(facet, nullptr, nullptr);
  });
  // 80 feet at 24 pixels a foot fill 1920 of the 2000 pixels.
  WindowView view(24, {0, 0, 1}, {0, 1, 0}, 0, {pixels, pixels});
  DepthPicture picture(&view, {pixels, pixels});
  picture.draw = [&](GContextZBuffer& context) {
    GZBufferAttrRenderNode attributes;
    attributes.setEnableLighting(true);
    // Attributes and material go first, because they hold for what is drawn after them.
    context.drawRenderNode(attributes);
    context.drawRenderNode(GMaterialRenderNode(nullptr, ElementId(), 0x0064C8, nullptr));
    GFacetedTopologyRaw const drawable(mesh.get(), true, nullptr, nullptr);
    context.output()->drawPolymesh(&drawable);
  };
  picture.update();  // opens the device
  for (auto _ : state) picture.update();
  // The background is white. The mask drops the highest byte, which is no part of the colour.
  if ((picture.pixel(pixels / 2, pixels / 2) & 0xFFFFFF) == 0xFFFFFF) state.SkipWithError("nothing was drawn");
}
BENCHMARK(extension)->Unit(benchmark::kMillisecond)->UseRealTime();

// The whole ball has 998,000 triangles; the hole takes away the 1000 round the upper pole.
void ball(benchmark::State& state) {
  bool const castsShadow = state.range(0), hasHole = state.range(1);
  constexpr int rings = 500, sectors = 1000;
  Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(FTO_Big));
  for (int ring = 0; ring <= rings; ++ring)
    for (int sector = 0; sector < (ring % rings ? sectors : 1); ++sector) {  // the poles are one point each
      double const a = std::numbers::pi * ring / rings, b = 2 * std::numbers::pi * sector / sectors;
      // Between 20 and 30. The factor sin(a) lets the bumps vanish at the poles, and whole periods
      // in b make the last sector meet the first.
      double const radius = 25 * (1 + 0.2 * std::sin(a) * std::sin(9 * a) * std::sin(8 * b));
      XYZ const p = radius * XYZ(std::sin(a) * std::cos(b), std::sin(a) * std::sin(b), std::cos(a));
      mesh->addPoint({p.x, p.y, p.z}, p.data(), false, nullptr, 2);
    }
  // The number that the loop above gave a point: the upper pole is 0, the lower one 499,001.
  // Sector 1000 wraps round to sector 0, so number(2, 1000) is 1001.
  auto const number = [](int ring, int sector) {
    return ring == 0 ? 0 : ring == rings ? 1 + (rings - 1) * sectors : 1 + (ring - 1) * sectors + sector % sectors;
  };
  // Ring 0 is the upper pole, so starting at 1 leaves the hole.
  for (int ring = hasHole; ring < rings; ++ring)
    for (int sector = 0; sector < sectors; ++sector) {
      int const first = number(ring, sector), opposite = number(ring + 1, sector + 1);
      int const lower[3] = {first, number(ring + 1, sector), opposite};
      int const upper[3] = {first, opposite, number(ring, sector + 1)};
      // Next to a pole one of the two triangles would have two corners in the same point, so it is
      // left out.
      if (ring + 1 < rings) mesh->addFacet(lower, nullptr, nullptr);
      if (ring > 0) mesh->addFacet(upper, nullptr, nullptr);
    }

  WindowView view(24, {1, -2, 1}, {0, 0, 1}, 0, {pixels, pixels});
  DepthPicture picture(&view, {pixels, pixels});
  GContextViewportInfo* viewport = nullptr;
  // Has to run before draw, which needs the viewport remembered here to switch the algorithm.
  picture.prepare = [&](GContextViewportInfo& info) {
    SolarCalculatorImpl sun;
    // Of unit length, and slanting down: the shadow moves 0.75 along x for each foot of height.
    sun.setSunDirection(XYZ(0.6, 0, -0.8));
    info.setSolarInformation(sun);
    info.setLightExtrusionRatio(200);
    viewport = &info;
  };
  struct Shadow : GStencilData {
    Shadow() : GStencilData(StencilOp_Replace, StencilOp_Keep, 0x3F, Stencil_NotEqual, 0x20, 0x1F) {}
  };
  picture.draw = [&](GContextZBuffer& context) {
    GZBufferAttrRenderNode attributes;
    // Both sides, because through the hole one sees the inside of the ball.
    attributes.setPolygonMode(PolygonMode_Fill, FaceSide_Both);
    context.drawRenderNode(attributes);
    GFacetedTopologyRaw const drawable(mesh.get(), true, nullptr, nullptr);
    context.output()->drawPolymesh(&drawable);
    if (!castsShadow) return;
    // The same mesh once more, now for its shadow. The ball itself is already in the picture, and
    // the colour is laid over it through the stencil buffer at the end.
    viewport->setDrawingAlgorithm(DA_GroundAndSun);
    context.output()->drawPolymesh(&drawable);
    // Set back before the colour is drawn, and so that the next update begins with the default
    // again.
    viewport->setDrawingAlgorithm(DA_Default);
    context.drawRenderNode(GColorRenderNode(0, 128));
    context.drawStencilBuffer(Shadow(), false, false, false);
  };
  picture.update();
  for (auto _ : state) picture.update();
}
BENCHMARK(ball)
    ->ArgNames({"shadow", "hole"})
    ->Args({0, 0})
    ->Args({1, 0})
    ->Args({1, 1})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

void bareOpenGl(benchmark::State& state) {
  struct Vertex {
    float x, y, z;
    std::uint32_t color;
  };
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> corners;
  forEachPoint([&](XYZ const& p, XYZ const& n) {
    // Brings the points into OpenGL's range of -1 to 1: 1000 pixels at 24 a foot are about 41.7
    // feet, so the size matches the extension's. z is negated because smaller depths are nearer.
    // The light is computed here, as a grey of at most 200 that is repeated in three bytes, so no
    // byte overflows into the next.
    vertices.push_back({float(p.x) / 41.7f, float(p.y) / 41.7f, float(-p.z) / 100, std::uint32_t(n.z * 200) * 0x10101});
  });
  forEachFacet([&](int a, int b, int c) {
    for (int i : {a, b, c}) corners.push_back(i);
  });
  // Needs no window. There is no surface either, so the pictures go to a framebuffer object.
  EGLDisplay const display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  eglInitialize(display, nullptr, nullptr);
  eglBindAPI(EGL_OPENGL_API);
  // Without attributes the context keeps the old fixed functions, which the vertex and colour
  // arrays below use.
  EGLContext const context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, nullptr);
  eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context);
  std::vector<std::uint32_t> picture(pixels * pixels);
  for (auto _ : state) {
    // Made and deleted in each round, so the time includes sending all vertices and corners.
    GLuint framebuffer, buffers[2], arrays[2];
    glGenFramebuffers(1, &framebuffer);
    glGenRenderbuffers(2, buffers);
    glGenBuffers(2, arrays);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    for (int i = 0; i < 2; ++i) {
      glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
      // The first buffer takes the colours, the second depth and stencil together.
      glRenderbufferStorage(GL_RENDERBUFFER, i ? GL_DEPTH24_STENCIL8 : GL_RGBA8, pixels, pixels);
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, i ? GL_DEPTH_STENCIL_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER,
                                buffers[i]);
    }
    glViewport(0, 0, pixels, pixels);
    glClearColor(1, 1, 1, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glBindBuffer(GL_ARRAY_BUFFER, arrays[0]);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(Vertex), vertices.data(), GL_STREAM_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, arrays[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, corners.size() * 4, corners.data(), GL_STREAM_DRAW);
    glEnableClientState(GL_VERTEX_ARRAY);
    glEnableClientState(GL_COLOR_ARRAY);
    glVertexPointer(3, GL_FLOAT, sizeof(Vertex), nullptr);
    // The colour follows three floats of 4 bytes, hence 12.
    glColorPointer(GL_BGRA, GL_UNSIGNED_BYTE, sizeof(Vertex), reinterpret_cast<void*>(12));
    glDrawElements(GL_TRIANGLES, GLsizei(corners.size()), GL_UNSIGNED_INT, nullptr);
    // Returns only when the picture is in memory, so the drawing is finished within the measured
    // time.
    glReadPixels(0, 0, pixels, pixels, GL_BGRA, GL_UNSIGNED_BYTE, picture.data());
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteRenderbuffers(2, buffers);
    glDeleteBuffers(2, arrays);
  }
  // Leaves the thread without a current context for whoever uses EGL in it next.
  eglReleaseThread();
  // The pixel at row 1000, column 1000. It is compared without a mask, because the background was
  // cleared with alpha 0.
  if (picture[pixels * pixels / 2 + pixels / 2] == 0xFFFFFF) state.SkipWithError("nothing was drawn");
}
BENCHMARK(bareOpenGl)->Unit(benchmark::kMillisecond)->UseRealTime();

}
