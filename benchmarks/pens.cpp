// Choosing the pens of nodes that are drawn again and again: nearly always a look-up.
#include "GNodes/Curves/GLine.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

static void chooseAgain(benchmark::State& state) {
  constexpr int numStyles = 100;
  CategoryTable* const categories = new CategoryTable;
  GLine lines[numStyles];
  // Style ids run from 1 to 100, and line i gets style i + 1, so each line has a style and a
  // colour of its own.
  for (int i = 0; i < numStyles; ++i) {
    categories->addStyle(i + 1, 1, 1, GStyle(2, COLORREF(i), ElementId(), ElementId(), false));
    lines[i].setGStyleId(ElementId(i + 1));
  }
  StyleSettings const settings = makeStyleSettings(categories);
  TestView view;
  PlainContext context(&view);
  TestDrawer drawer(&view, &context, &settings);
  int i = 0;
  for (auto _ : state) {
    // i moves before it is used: lines[1] comes first, lines[0] in the hundredth round, then the
    // styles repeat.
    Drawer below(drawer, &lines[i = (i + 1) % numStyles]);
    below.adjustPen();
  }
}
BENCHMARK(chooseAgain);
