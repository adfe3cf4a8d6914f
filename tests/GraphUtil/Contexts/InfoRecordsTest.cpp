/*
 * Checks the records that carry the state of a drawing, from canvas, viewport and element to
 * sheets and render status. A canvas limits the rectangles of a viewport built on it, and both can
 * give them in page coordinates, where y runs upwards and the top of the canvas is 0. Many checks
 * are about ownership: what a copy shares by reference count, what it clones, what it leaves out
 * and when things are freed. Application supplies the copying and freeing of selections, so it has
 * to exist before a canvas is given one and until that canvas is gone.
 */
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GContextAuxInfoProvider.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextCategoryInfo.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextHyperLinkInfo.h"
#include "GraphUtil/Contexts/GContextPreviewInfo.h"
#include "GraphUtil/Contexts/GContextRenderStatus.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextViewportPassInfo.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "platform/geometry/Outline2d.h"
#include "tests/support/HostTest.h"

namespace {

struct InfoRecordsTest : HostTest {};

// The higher module of an application. Its selections are numbers; freed ones are gone.
class Application : public DLLAccess_HaldorFoundation {
public:
  // An int on the heap poses as a Selection. It must be cast back to int before it is read or
  // deleted.
  static Selection* select(int number) { return reinterpret_cast<Selection*>(new int(number)); }
  static int number(Selection const* selection) { return selection ? *reinterpret_cast<int const*>(selection) : 0; }
  bool isNodeVisible(GNode const&, DBView const*) override { return true; }
  bool polygonsOverlap(Arr<double[2]> const&, Arr<double[2]> const&) override { return false; }
  bool usesStylePenSizing(DBView const*) override { return false; }
  // Only copies made here are counted. What a test gets from select directly is not, and the test
  // has to delete it itself.
  Selection* copySelection(Selection const* selection) override {
    ++alive;
    return select(number(selection));
  }
  void freeSelection(Selection* copy) override {
    --alive;
    delete reinterpret_cast<int*>(copy);
  }
  int alive = 0;
};

TEST_F(InfoRecordsTest, CanvasCutsItsClipRectangleAndShowsItOnThePage) {
  GContextCanvasInfo canvas(nullptr, 800, 600, {0, 0, 800, 600});
  // The rectangle sticks out at the left, top and right and is cut there to the 800 by 600 of the
  // canvas, while the bottom at 300 stays.
  canvas.setViewClipRect({-10, -10, 900, 300});
  EXPECT_EQ(canvas.getViewClipRect(), (CRect{0, 0, 800, 300}));
  CRect page;
  canvas.getPageClipRect(&page);
  // On the page y changes its sign, so the view's top 0 and bottom 300 become yMax 0 and yMin
  // -300.
  EXPECT_EQ(page, (CRect{0, -300, 800, 0}));
  Outline2d outline;
  canvas.getPageViewRect(&outline);
  EXPECT_EQ(outline.yMin, -600);
  EXPECT_EQ(outline.xMax, 800);
  canvas.setTilingZBuffer(true);
  EXPECT_TRUE(canvas.getTiling(API_ZBuffer));
  EXPECT_FALSE(canvas.getTiling(API_Gdi));
  EXPECT_DOUBLE_EQ(GContextCanvasInfo::getPrintTileOverlappedSizeFactor(), 1.2);
}

TEST_F(InfoRecordsTest, CanvasKeepsCopiesOfSelectionsThatOutliveAnyOrder) {
  Application application;
  // These two stay with the test. The canvas keeps copies, which is why the originals are still
  // there to be deleted at the end.
  Selection* const one = Application::select(1);
  Selection* const two = Application::select(2);
  {
    GContextCanvasInfo canvas;
    canvas.setDocName("Tower");
    // The next call passes the canvas its own two copies the other way round. New copies have to
    // be made before the old ones are freed, or it would read freed memory.
    canvas.setSelection(one, two);
    // its own, exchanged
    canvas.setSelection(canvas.getSelection(HiliteType_Prehilite), canvas.getSelection(HiliteType_Hilite));
    EXPECT_EQ(Application::number(canvas.getSelection(HiliteType_Hilite)), 2);
    EXPECT_EQ(Application::number(canvas.getSelection(HiliteType_Prehilite)), 1);
    // A type other than the two known ones gives null.
    EXPECT_EQ(canvas.getSelection(HiliteType(3)), nullptr);

    GContextCanvasInfo copy(canvas);
    EXPECT_NE(copy.getSelection(HiliteType_Hilite), canvas.getSelection(HiliteType_Hilite));
    // The document name isn't copied along with the selections. Assignment leaves it out as well,
    // so the target keeps its own "Bridge" further down.
    EXPECT_EQ(copy.getDocName(), AString());
    copy.setDocName("Bridge");
    auto const& itself = copy;
    // Assigning a canvas to itself must not free the selections it is about to copy.
    copy = itself;
    copy = canvas;
    EXPECT_EQ(Application::number(copy.getSelection(HiliteType_Hilite)), 2);
    EXPECT_EQ(copy.getDocName(), AString("Bridge"));
    // Two canvases with two selections each. More would mean that an assignment leaked the copies
    // it replaced.
    EXPECT_EQ(application.alive, 4);
  }
  // Both canvases are gone by now, while application, declared outside the block, was still there
  // to free their copies.
  EXPECT_EQ(application.alive, 0);
  delete reinterpret_cast<int*>(one);
  delete reinterpret_cast<int*>(two);
}

TEST_F(InfoRecordsTest, WithoutAnApplicationNoSelectionIsKept) {
  GContextCanvasInfo canvas;
  int selection = 1;
  // Nobody can copy the selection here, so the canvas must drop it and not hold on to a pointer it
  // doesn't own. The int is on the stack and must not be freed either.
  canvas.setSelection(reinterpret_cast<Selection*>(&selection), nullptr);
  EXPECT_EQ(canvas.getSelection(HiliteType_Hilite), nullptr);
}

TEST_F(InfoRecordsTest, ViewportIsCutToItsCanvas) {
  GContextCanvasInfo canvas(nullptr, 800, 600, {0, 0, 800, 600});
  // The tile is smaller than the canvas and has a limit of its own: tile rectangles are cut to 400
  // by 300, view rectangles to 800 by 600.
  canvas.setTileRect(400, 300);
  GContextViewportInfo viewport(&canvas, {10, 20, 110, 220}, nullptr);
  Outline2d page;
  viewport.getPageClipRect(&page);
  EXPECT_EQ(page.xMin, 10);
  // The bottom edge 220 turns into yMin -220 and the top edge 20 into yMax -20, so the two swap
  // roles as the sign changes.
  EXPECT_EQ(page.yMin, -220);
  EXPECT_EQ(page.xMax, 110);
  EXPECT_EQ(page.yMax, -20);
  EXPECT_EQ(viewport.getTileMapRect(), (CRect{0, 0, 400, 300}));
  viewport.setViewMapRect({700, 500, 900, 700});
  viewport.setTileClipRect({350, 0, 900, 700});
  viewport.setViewBoundRect({-5, -5, 5000, 5000});
  EXPECT_EQ(viewport.getViewMapRect(), (CRect{700, 500, 800, 600}));
  EXPECT_EQ(viewport.getTileClipRect(), (CRect{350, 0, 400, 300}));
  // The bound rectangle is the exception and keeps what lies outside the canvas.
  EXPECT_EQ(viewport.getViewBoundRect(), (CRect{-5, -5, 5000, 5000}));

  GContextViewportInfo alone;
  alone.setViewClipRect({0, 0, 10, 10});
  // Without a canvas there is nothing to cut to, and the result is empty.
  EXPECT_EQ(alone.getViewClipRect(), CRect());
  EXPECT_TRUE(alone.getUseSizeRejection());
  EXPECT_FALSE(alone.getAnnotationLayer());
  // The annotation flag isn't set by itself but follows from the layer.
  alone.setSiftLayer(SL_ModelAnnotation);
  EXPECT_TRUE(alone.getAnnotationLayer());
}

// Parts of a window are drawn anew, and their lines have to fit to the others. Sheets of paper are far larger than what
// a viewport shows. A canvas may have no size yet.
TEST_F(InfoRecordsTest, LinesAreCutToTheWindowOrToTheViewportOnPaper) {
  GContextCanvasInfo window(nullptr, 800, 600, {}), paper = window, unknown;
  paper.setPrintMode(PrintMode_Print);
  for (GContextCanvasInfo const* canvas : {&window, &paper, &unknown, static_cast<GContextCanvasInfo*>(nullptr)}) {
    Outline2d page;
    GContextViewportInfo(canvas, {10, 20, 110, 220}, nullptr).getPageViewRect(&page);
    // Only the window of known size answers with the whole canvas, 800 by 600. Paper, a canvas
    // without a size and no canvas at all fall back to the viewport's own right edge 110 and
    // bottom -220.
    EXPECT_EQ(page.xMax, canvas == &window ? 800 : 110);
    EXPECT_EQ(page.yMin, canvas == &window ? -600 : -220);
  }
}

TEST_F(InfoRecordsTest, CopiesOfViewportsShareWhatIsSharedAndLeaveOutTheTopology) {
  RefPtr<GContextElementInfo> element(new GContextElementInfo(nullptr, nullptr));
  RefPtr<GDrawProvider> provider(new GDrawProvider(nullptr));
  GContextViewportInfo viewport;
  viewport.setElementInfo(element.get());
  viewport.setDrawProvider(provider.get());
  RenderingAsset const camera("Camera", RenderingAssetType::Exposure);
  viewport.setCameraInfo(&camera);
  // Hands the viewport its own camera back, which must survive being replaced by itself.
  viewport.setCameraInfo(viewport.getCameraInfo());
  viewport.setGroundHeight(3);
  viewport.getModelMatrixFW()->t[0] = 5;
  viewport.setNonRectCropRegion({{0, 0}, {1, 0}, {0, 1}});
  FacetedTopology* const topology = FacetedTopology::createFacetedTopology(0);
  // From here on the viewport owns the topology. Passing the same pointer again would make two
  // owners of it, so that throws.
  viewport.setNonRectCropRegionTopology(topology);
  EXPECT_THROW(viewport.setNonRectCropRegionTopology(topology), DualOwnership);
  // One reference is held by the RefPtr above, the other by the viewport.
  EXPECT_EQ(element->getRefCt().get(), 2);

  GContextViewportInfo copy(viewport);
  // The count belongs to the object and not to its contents, so a copy starts at 0 whatever the
  // original has.
  EXPECT_EQ(copy.getRefCt().get(), 0);
  EXPECT_EQ(element->getRefCt().get(), 3);
  EXPECT_EQ(provider->getRefCt().get(), 3);
  // The camera is cloned, with equal contents at another address, while element and provider are
  // shared and merely counted once more.
  EXPECT_NE(copy.getCameraInfo(), viewport.getCameraInfo());
  EXPECT_EQ(*copy.getCameraInfo(), camera);
  EXPECT_EQ(copy.getGroundHeight(), 3);
  EXPECT_EQ(copy.getModelMatrix().t[0], 5);
  EXPECT_EQ(copy.getNonRectCropRegionVertexCount(), 3);
  EXPECT_EQ(copy.getNonRectCropRegionVertex(2), UV(0, 1));
  EXPECT_FALSE(copy.hasNonRectCropRegionFT());
  // The copy has no topology, yet assigning from it doesn't clear the one already owned here. Only
  // setting a new crop region does.
  viewport = copy;
  EXPECT_EQ(viewport.getNonRectCropRegionFT(), topology);
  viewport.setNonRectCropRegion({});
  EXPECT_FALSE(viewport.hasNonRectCropRegionFT());
  // Assigning an empty viewport releases the shared element, which takes its count from 3 back to
  // 2.
  copy = GContextViewportInfo();
  EXPECT_EQ(copy.getCameraInfo(), nullptr);
  EXPECT_EQ(element->getRefCt().get(), 2);
}

TEST_F(InfoRecordsTest, FrustumHasASecondPairOfDistances) {
  GContextViewportInfo viewport;
  double const lo[2] = {1, 2}, hi[2] = {3, 4};
  double l[2], h[2], n, f, n2, f2;
  // With one pair of distances given, the second pair takes the same values, so n2 is 5 and f2 is
  // 6.
  viewport.setFrustum(lo, hi, 5, 6);
  viewport.getFrustum(l, h, &n, &f, &n2, &f2);
  EXPECT_EQ(l[1], 2);
  EXPECT_EQ(h[0], 3);
  EXPECT_EQ(n, 5);
  EXPECT_EQ(n2, 5);
  EXPECT_EQ(f2, 6);
  viewport.setFrustum(lo, hi, 5, 6, 7, 8);
  // The second pair can be left out when reading, too. Setting it to 7 and 8 must not disturb the
  // first.
  viewport.getFrustum(l, h, &n, &f);
  EXPECT_EQ(n, 5);
  EXPECT_EQ(f, 6);
}

TEST_F(InfoRecordsTest, LastPass) {
  auto const isLast = [](int index, int count) {
    return GContextViewportPassInfo(nullptr, ViewportPass_Default, ElementId(), SL_None, index, count, 0).isLastPass();
  };
  EXPECT_TRUE(isLast(2, 3));
  EXPECT_FALSE(isLast(1, 3));
  // With no passes at all, index 0 isn't the last one.
  EXPECT_FALSE(isLast(0, 0));
  EXPECT_EQ(GContextViewportPassInfo().getViewportPassType(), 401);
}

TEST_F(InfoRecordsTest, OnlySomeElementsHaveABoundary) {
  GContextElementInfo element(nullptr, nullptr);
  Owner<GRep> boundary(new GRep);
  // Passes get and not release, because a refused boundary isn't taken over. The Owner still has
  // it and uses it again below, once the element has a type that accepts it.
  element.setBoundary(boundary.get());
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextDefs: Cannot assign boundary to this element type\n");
  EXPECT_EQ(element.getBoundary(), nullptr);

  element.setElementInfoType(GContextElementInfoType(35));
  element.setElementParameters({{7, {"a", "b"}}});
  boundary->setTag(12);
  element.setBoundary(boundary.release());
  // The element already owns this boundary, so setting it once more would make two owners.
  EXPECT_THROW(element.setBoundary(element.getBoundary()), DualOwnership);
  GContextElementInfo const copy(element);
  // The boundary is cloned with its tag and not shared, so each element can free its own.
  EXPECT_NE(copy.getBoundary(), element.getBoundary());
  EXPECT_EQ(copy.getBoundary()->getTag(), 12);
  EXPECT_EQ(copy.getElementParameters()[0].texts[1], AString("b"));
  element = GContextElementInfo(nullptr, nullptr);
  EXPECT_EQ(element.getBoundary(), nullptr);
}

TEST_F(InfoRecordsTest, FindsSheetsAndViews) {
  struct Provider : GContextAuxInfoProvider {
    Provider() {
      // View 10 lies on both sheets, and the second sheet also has an entry with an empty id.
      // These are the two cases where a search could go wrong.
      m_sheets = {{ElementId(1), {}, {{"A", ElementId(10)}}},
                  {ElementId(2), {}, {{"B", ElementId(11)}, {"C", ElementId(10)}, {"none", ElementId()}}}};
    }
  } const provider;
  int sheet = -7, view = -7;
  EXPECT_TRUE(provider.getSheetAndViewIndex(ElementId(11), sheet, view));
  EXPECT_EQ(sheet, 1);
  EXPECT_EQ(view, 0);
  // Of the two sheets with view 10 the first one wins.
  EXPECT_TRUE(provider.getSheetAndViewIndex(ElementId(10), sheet, view));
  EXPECT_EQ(sheet, 0);
  // An empty id is never found, even though an entry holds one.
  EXPECT_FALSE(provider.getSheetAndViewIndex(ElementId(), sheet, view));
  EXPECT_FALSE(provider.getSheetAndViewIndex(ElementId(99), sheet, view));
  EXPECT_EQ(sheet, 0);
  EXPECT_EQ(view, 0);

  bool isFirst = false;
  // The first id is looked up among the sheets, and the second only when the first isn't there. Id
  // 2 is the sheet at index 1, so isFirst is true. Further down 9 is unknown, and id 1 gives index
  // 0 with isFirst false.
  EXPECT_EQ(provider.getTargetIndex(ElementId(2), ElementId(1), isFirst), 1);
  EXPECT_TRUE(isFirst);
  EXPECT_EQ(provider.getTargetIndex(ElementId(), ElementId(), isFirst), -1);
  EXPECT_TRUE(isFirst);
  EXPECT_EQ(provider.getTargetIndex(ElementId(9), ElementId(1), isFirst), 0);
  EXPECT_FALSE(isFirst);
}

TEST_F(InfoRecordsTest, SmallRecords) {
  // Names are compared with their case, so "Walls" and "walls" differ.
  EXPECT_FALSE(GContextCategoryInfo(ElementId(1), ElementId(2), "Walls", "Hidden")
                   .equals({ElementId(1), ElementId(2), "walls", "Hidden"}));
  EXPECT_FALSE(GContextHyperLinkInfo(nullptr).getOutline().isNonEmpty());
  bool abort = true;
  // The abort flag is read through a pointer, and a null pointer counts as not aborted.
  EXPECT_FALSE(GContextPreviewInfo(nullptr, nullptr, true, {}).getAbort());
  EXPECT_TRUE(GContextPreviewInfo(nullptr, &abort, true, {}).getAbort());
}

TEST_F(InfoRecordsTest, RenderStatusTellsListenersAsOftenAsTheyWereAppended) {
  std::string told;
  struct Listener : GContextRenderStatusListener {
    Listener(char name, std::string* told) : name(name), told(told) {}
    void statusChanged() override { *told += name; }
    char name;
    std::string* told;
  } a('A', &told), b('B', &told);
  GContextRenderStatus status;
  EXPECT_EQ(status, GRR_GoOn);
  // Listener a is in the list twice and gets told twice. The status only points to the listeners,
  // which live on the stack.
  for (Listener* listener : {&a, &b, &a}) status.appendListener(listener);
  status.notifyListeners();
  // Takes out one entry, the first: A, B, A becomes B, A. The copy made in the next line has the
  // same listeners, so "ABA" is followed by "BA".
  status.removeListener(&a);
  GContextRenderStatus(status).notifyListeners();
  EXPECT_EQ(told, "ABABA");
}

TEST_F(InfoRecordsTest, RenderStatusTellsNobodyWhoWasRemovedMeanwhile) {
  struct Listener : GContextRenderStatusListener {
    void statusChanged() override {
      ++numTold;
      // Changes the list while notifyListeners is still going through it. The second listener is
      // later in the list and must no longer be called, since whoever removes a listener may
      // destroy it right away.
      if (status) status->removeListener(other);
    }
    GContextRenderStatus* status = nullptr;
    Listener* other = nullptr;
    int numTold = 0;
  } first, second;
  GContextRenderStatus status;
  first.status = &status;
  first.other = &second;
  status.appendListener(&first);
  status.appendListener(&second);
  status.notifyListeners();
  EXPECT_EQ(first.numTold, 1);
  EXPECT_EQ(second.numTold, 0);
}

}
