/*
 * Changes a random model step by step and checks that pictures kept through the changes match, bit
 * for bit, pictures made anew from the same model. The model answers with the number of what it
 * changed, and both kept pictures have to be told that number before they are drawn or picked from
 * again. The new plan is also compared with what can be picked in it, pixel by pixel.
 */
#include "GraphUtil/Picking/Pick.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/ModelPicture.h"
#include "examples/house/views/PlanPicture.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/HostTest.h"
#include "tests/trials/RandomBuilding.h"
#include "tests/trials/Trials.h"

namespace {

constexpr int width = 300, height = 200;
// An element's color is its number times this, so a pixel tells whose it is: element 2 gets
// 0x16120E. White, the background, is no multiple of it.
constexpr COLORREF colorStep = 0x0B0907;

// A building that is changed all the time
class Site : public ViewedModel {
public:
  explicit Site(unsigned seed) : random(seed), m_parts(seed) {}
  int numElements() const override { return int(m_elements.size()); }
  // Numbers start at 1. The answer is null where an element has gone but a later place remains.
  GRep const* getElement(int number) const override { return m_elements[std::size_t(number) - 1].get(); }
  StyleSettings const& getStyles() const override { return m_styles; }
  COLORREF getColor(GRep const* element) const override { return COLORREF(element->getTag()) * colorStep; }

  int pickElement() { return 1 + random.below(numElements() + 1); }  // the last may be a new one
  // One element comes, goes, moves or is made anew. Answers its number
  int change() {
    int const number = pickElement();
    if (number > numElements()) m_elements.emplace_back();
    // Taken only now, because growing the array would leave an earlier reference dangling.
    Owner<GRep>& element = m_elements[std::size_t(number) - 1];
    // An element that goes leaves an empty place, so that the others keep their numbers; only the
    // last place is removed.
    if (element && random.oneIn(3)) {
      element = nullptr;
      if (number == numElements()) m_elements.pop_back();
      return number;
    }
    GElement const* const part = m_parts.getElements()[random.below(RandomBuilding::numElements)];
    // Either a new object or the old one with new content, so the address alone doesn't tell what
    // has changed.
    if (!element || random.oneIn(2)) element = part->copy();
    else element->deleteSubNodes();
    element->setTag(number);
    element->setObjectType(part->getObjectType());
    SymbolInfo const copy(const_cast<GElement*>(part), Trf(XYZ(random.below(20) - 10, random.below(20) - 10, 0)));
    element->attachSubNode(new GInstance(&copy), -1);
    element->setBBox(static_cast<DBView const*>(nullptr));
    return number;
  }

  Random random;

private:
  // Declared before the elements, and so destroyed after them: their instances are made from its
  // parts.
  RandomBuilding const m_parts;
  std::vector<Owner<GRep>> m_elements;
  StyleSettings const m_styles = makePlanStyles();
};

}

class ChangesTest : public HostTest {};

TEST_F(ChangesTest, PicturesLookAsIfTheModelHadAlwaysBeenSo) {
  forEachTrial([](unsigned trial) {
    Site site(trial);
    Camera const camera(width, height, {-30, -50, 30}, {0, 0, 0}, 5, true);
    auto const makePlan = [&] { return PlanPicture(site, width, height, 192, {}); };
    auto const makeBodies = [&] { return ModelPicture(site, camera, width, height, ModelPicture::Shaded); };
    PlanPicture plan = makePlan();
    ModelPicture bodies = makeBodies();
    ARasterImage planPicture(width, height), picture(width, height), fresh(width, height);
    auto const isFresh = [&](ARasterImage& kept) { return kept.getBitmap()->bits == fresh.getBitmap()->bits; };
    Pick selected;
    for (int step = 0; step < 20; ++step) {
      SCOPED_TRACE(step);
      for (int i = site.random.below(4); i > 0; --i) {
        int const changed = site.change();
        plan.invalidate(changed);
        bodies.invalidate(changed);
      }
      PlanPicture freshPlan = makePlan();
      freshPlan.draw(&fresh);
      int numWrong = 0;
      for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
          Arr<int> const found = plan.pick({x, y, x + 1, y + 1});
          COLORREF const color = gfx::swapRedAndBlue(fresh.getBitmap()->pixel(x, y));
          // A pixel is wrong if it is white though something is picked there, or colored though
          // nothing is.
          numWrong += found.empty() != (color == 0xFFFFFF);
          if (color % colorStep == 0 && !found.empty()) numWrong += color != COLORREF(found[0]) * colorStep;
        }
      EXPECT_LT(numWrong, 20) << "what is picked is seen";  // letters have faint edges, also over lines

      if (site.random.oneIn(3)) {
        // The number may belong to no element. The pick stays for the steps that follow until
        // another is chosen.
        selected = Pick(ElementId(site.pickElement()));
        plan.setPicks({&selected});
        bodies.highlight(selected.getElemId().asInteger());
      }
      freshPlan.setPicks({&selected});
      freshPlan.redraw(&fresh);
      plan.redraw(&planPicture);
      ASSERT_TRUE(isFresh(planPicture));

      ModelPicture freshBodies = makeBodies();
      CRect const area(100, 50, 150, 110);
      EXPECT_TRUE(bodies.pick(area) == freshBodies.pick(area));
      freshBodies.highlight(selected.getElemId().asInteger());
      ASSERT_TRUE(bodies.draw(&picture) && freshBodies.draw(&fresh) && isFresh(picture));
    }
  });
}
