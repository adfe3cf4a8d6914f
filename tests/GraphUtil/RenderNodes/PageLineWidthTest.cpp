/*
 * Checks the page width found for a line width node, once with a viewport and once with the view
 * alone. The view scales by 4, so 0.5 becomes 2, unless the width is meant for the screen.
 */
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"

TEST(PageLineWidth, FollowsViewAndViewport) {
  struct FourTimesView : TestView {
    FourTimesView() { viewParameters().setProjToPageScale(4); }
  } const view;
  enum { Screen = 1, Thick = 2, Thin = 4, GlobalThin = 8, UseGlobalThin = 16 };
  // Thin caps the width at 1, even against a minimum of 2, and is applied before thick: 5 with
  // both gives 3, not more. The global flag on the node counts only together with UseGlobalThin.
  struct {
    float width;
    int flags;
    double minimum;
    float expected, withoutViewport;
  } const cases[] = {
      {0.5f, 0, 1, 2, 2},
      {0.1f, 0, 1, 1, 0.4f},
      {0.5f, Screen, 1, 0.5f, 0.5f},
      {1, Thick, 1, 6, 4},
      {0.125f, Thick, 1, 3, 0.5f},
      {0.5f, Screen | Thick, 1, 3, 0.5f},
      {5, Thick | Thin, 1, 3, 1},
      {5, Thick | GlobalThin | UseGlobalThin, 1, 3, 1},
      {2, Thin, 1, 1, 1},
      {0.1f, Thin, 1, 1, 0.4f},
      {0.1f, Thin, 2, 1, 0.4f},
      {0.1f, Thick, 9, 3, 0.4f},  // thick lines know no minimum
      {0.5f, GlobalThin, 1, 2, 2},
      {0.5f, UseGlobalThin, 1, 2, 2},
      {0.5f, GlobalThin | UseGlobalThin, 1, 1, 1},
  };
  for (auto const& one : cases) {
    GLineWidthRenderNode node(one.width, one.flags & Screen, one.flags & Thick, one.flags & Thin);
    node.setGlobalThin(one.flags & GlobalThin);
    GContextViewportInfo viewport;
    viewport.setMinLineWidth(one.minimum);
    EXPECT_FLOAT_EQ(node.findPageLineWidth(view, viewport, one.flags & UseGlobalThin), one.expected)
        << one.width << " " << one.flags;
    EXPECT_FLOAT_EQ(node.findPageLineWidth(view, one.flags & UseGlobalThin), one.withoutViewport)
        << one.width << " " << one.flags;
  }
}
