/*
 * Times two steps on the way to a pen: resolving it for a node, and getting the overrider of a
 * category. Both fill a category table and the overrides of a view before the timed loop.
 * resolvePens() finds a node's style in the cache, then lets the stack change copies of its
 * values; makeCategoryOverrider() asks the view for one overrider in each round.
 */
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleInfoCache.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "tests/support/CategoryTable.h"
#include <benchmark/benchmark.h>

// The pens of 1,000 nodes: the style of each by its id, then colour, line pattern and number through a stack of five
// overriders. The argument is the number of styles that the nodes have in turn; four fit into the cache's ring.
static void resolvePens(benchmark::State& state) {
  int const numStyles = int(state.range(0));
  CategoryTable* const table = new CategoryTable;
  StyleSettings const styles = makeStyleSettings(table);
  GraphicOverrides view;
  // Category id and style 1000 + id belong together; the look-ups below ask for 1000 to 999 +
  // numStyles, so each asks for a style made here.
  for (int id = 0; id < numStyles; ++id) {
    table->addCategory(id);
    table->addStyle(1000 + id, id, GStyleType_Projection, GStyle(1, 0, ElementId(), ElementId(), false));
    GStyle const style(2, COLORREF(id), ElementId(), ElementId(), false);
    view.setGStyle(ElementId(id), &style, GStyleType_Projection);
  }

  GStyleStackOverrider stack;
  GFillColorOverrider const filling(0xFF, true);
  GMaterialOverrider const material;
  GSurfacesTransparencyOverrider const transparency(30);
  GStyleColorOverrider const noColor;
  // The casts give the list one element type, since the pointers are of different classes. The
  // category's overrider goes in first, noColor last.
  for (GStyleOverrider const* overrider :
       {static_cast<GStyleOverrider const*>(view.getCategoryGStyleOverrider(ElementId(0), styles)),
        static_cast<GStyleOverrider const*>(&filling), static_cast<GStyleOverrider const*>(&material),
        static_cast<GStyleOverrider const*>(&transparency), static_cast<GStyleOverrider const*>(&noColor)})
    stack.push(overrider);

  GStyleInfoCache cache(table);
  for (auto _ : state) {
    for (int node = 0; node < 1000; ++node) {
      GStyleInfo const* const info = cache.find(ElementId(1000 + node % numStyles));
      GStyle pen = *info->getGStyle();
      // The three values start as the style's own and go to the stack by address, so that it can
      // replace them in place.
      COLORREF color = pen.getPenColor();
      ElementId linePattern = pen.getLinePatternId();
      int number = pen.getPenNumber();
      stack.getPenColor(nullptr, info, &color);
      stack.getLinePatternId(nullptr, info, &linePattern);
      stack.getPenNumber(nullptr, info, &number);
      // The sum uses all three results, so the compiler cannot drop the work behind any of them.
      benchmark::DoNotOptimize(color + COLORREF(linePattern.asInteger() + number));
    }
  }
  state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(resolvePens)->Arg(1)->Arg(4)->Arg(100);

// What the application does for each element: a category's overrides become an overrider.
static void makeCategoryOverrider(benchmark::State& state) {
  CategoryTable* const table = new CategoryTable;
  StyleSettings const styles = makeStyleSettings(table);
  GraphicOverrides view;
  for (int id = 0; id < 100; ++id) {
    table->addCategory(id);
    GStyle const style(2, COLORREF(id), ElementId(), ElementId(), false);
    view.setGStyle(ElementId(id), &style, GStyleType_Projection);
    view.setFillColor(ElementId(id), 0xFF, GStyleType_Cut, FgOrBkg_Foreground);
    view.setSurfacesTransparency(ElementId(id), 30, styles);
  }
  int id = 0;
  // id goes up before its use, so the categories come in the order 1 to 99, then 0, and round
  // again.
  for (auto _ : state) benchmark::DoNotOptimize(view.getCategoryGStyleOverrider(ElementId(++id % 100), styles));
}
BENCHMARK(makeCategoryOverrider);
