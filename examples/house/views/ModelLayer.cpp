/*
 * Keeps a holder, a measured place and up to two recordings for the elements of a model, so that a
 * picture with the same view can reuse what was recorded before. update refreshes the holder and
 * the place of one element and drops its recordings. drawLayerImpl first brings recordings and
 * pick states into line with the view, then gives the holders to a stage. The overrides for
 * preparing, recording and storing find their slots by the element's tag, which is why update
 * turns away an element whose tag isn't its number.
 */
#include "ModelLayer.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Stages/GStageOcclusion.h"
#include "ViewTraversal.h"
#include "ViewedModel.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Rect.h"
#include <algorithm>
#include <set>

namespace {

struct Stages : GStageFactory {
  Owner<GStage> createStage(GLayerAlgo* layer, Drawer* drawer, SiftLayer sift) override {
    // Id colours give the kind of picture that findNumbers reads; the plain stage leaves the
    // elements their own colours.
    if (drawer->getOcclusionCullingMode()) return Owner<GStage>(new GStageOcclusion(layer, sift, /*useIdColors=*/true));
    return Owner<GStage>(new GStageBase(layer, sift));
  }
};
struct Traversals : GTraversalFactory {
  RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new ViewTraversal); }
};

// From the eye to the middle of the element, along the view
double findDistance(GView const& view, GRep const& element) {
  double const(*const box)[3] = element.findBBox();
  // Ahead of the eye z is negative, so a middle at z = -40 is 40 away. An element without a box
  // counts as 0 and is drawn after those farther off.
  return box ? -view.getGlobalToViewFrameTrf().transformPoint(0.5 * (XYZ(box[0]) + XYZ(box[1]))).z : 0;
}

ModelLayer::Place measure(GRep const& element) {
  Outline box;
  bool isOnScreen = element.ignoreBBoxBecauseOfScreenGraphics();
  if (auto const corners = element.findBBox()) box = {XYZ(corners[0]), XYZ(corners[1])};
  else GOutliner::computeOutline(&element, nullptr, &box, nullptr, &isOnScreen);  // nobody has measured it
  // An empty outline is vague as well: nothing is known of where the element draws, so its place
  // can't be narrowed down.
  return {box, isOnScreen || !box.isNonEmpty(), element.showsTexts()};
}

}

ModelLayer::ModelLayer(GViewportAlgo* viewport, ViewedModel const& model, SiftLayer layer)
  : GLayerAlgo(viewport, layer), m_model(model) {
  setStageFactory(new Stages);
  setTraversalFactory(new Traversals);
  m_records.reserve(model.numElements());
  m_places.reserve(model.numElements());
  // m_recorded is still empty here, so each update also sets m_hasNewPicks, and the first picture
  // sorts out the picks.
  for (int i = 1; i <= model.numElements(); ++i) update(i);
}

void ModelLayer::update(int number) {
  if (number < 1) return;
  // A number beyond the model's count is treated like a missing element, so the same call serves
  // for removal.
  GRep const* element = number <= m_model.numElements() ? m_model.getElement(number) : nullptr;
  if (element && element->getTag() != number) {
    dbgWarn(8, "views/ModelLayer", "Element %d isn't drawn: its tag has to be its number.", number);
    element = nullptr;
  }
  if (!element && number > m_records.size()) return;  // there was none, either
  // Updates may skip numbers: with 5 records and number 8, three places are added, and 6 and 7
  // stay empty until their own update.
  if (number > m_records.size()) m_records.extend(number - m_records.size());
  if (number > m_places.size()) m_places.extend(number - m_places.size());
  m_records[number - 1] = GRepHolder(element, getSiftLayer());
  m_places[number - 1] = element ? measure(*element) : Place();
  // Recordings are indexed by the number itself, slot 0 being spare, while records and places use
  // the number less 1. Both recordings of the element go, the plain and the picked one.
  if (std::size_t(number) < m_recorded.size()) m_recorded[std::size_t(number)] = Recorded();
  else m_hasNewPicks = true;  // it may have been picked before it came
}

Arr<int> ModelLayer::findNumbers(CBitmap const& picture, CRect const& area) {
  CRect seen;
  // The area may reach beyond the picture; what lies outside is cut off, so the loops read no
  // pixel that isn't there.
  if (!seen.IntersectRect(area, {0, 0, picture.width, picture.height})) return {};
  // Keeps each number once, in ascending order. The colours hold red and blue the other way round:
  // element 258 is 0x000102, its pixel reads 0x020100, and the swap gives 258 again.
  std::set<int> numbers;
  std::uint32_t last = 0;  // neighbours mostly show the same
  for (int y = seen.top; y < seen.bottom; ++y)
    for (int x = seen.left; x < seen.right; ++x)
      if (std::uint32_t const color = picture.pixel(x, y) & 0xFFFFFF; color != last)
        numbers.insert(int(gfx::swapRedAndBlue(last = color)));
  numbers.erase(0);  // the background
  Arr<int> found;
  for (int const number : numbers) found.append(number);
  return found;
}

void ModelLayer::setPicks(Arr<Pick*> const& picks) {
  m_picks = picks;
  m_hasNewPicks = true;  // for the next picture: one that is half drawn goes on with the former
}

// Needs m_picked at the size of m_recorded, which drawLayerImpl sees to just before the call.
void ModelLayer::findPicked() {
  // Each picture's drawer wants them sorted.
  std::sort(m_picks.begin(), m_picks.end(), [](Pick const* a, Pick const* b) { return *a < *b; });
  std::vector<Picked> picked(m_recorded.size(), Picked::No);
  for (Pick const* pick : m_picks) {
    std::size_t const number = std::size_t(pick->getElemId().asInteger());
    // Skips picks of elements the model doesn't have. A negative id becomes a huge unsigned number
    // and ends here too.
    if (number >= picked.size()) continue;
    // Only a single pick of the entire element counts as a whole. Any second pick of the same
    // element turns it into InPart, whichever comes first.
    bool const isWhole = pick->isElement() && picked[number] == Picked::No;
    picked[number] = isWhole ? Picked::AsAWhole : Picked::InPart;
  }
  // InPart is dropped even if the state is the same, since other parts may be picked now. Slot 0,
  // without picks, stays good.
  for (std::size_t i = 0; i < picked.size(); ++i)  // what stays picked as a whole looks as before
    if (picked[i] != m_picked[i] || picked[i] == Picked::InPart) m_recorded[i][1] = nullptr;
  m_picked = std::move(picked);
}

bool ModelLayer::prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) {
  if (drawer->getHasDescendedIntoOtherDocument()) return true;  // the link's picks have gone on there
  // createStorage reads this switch back from the drawer to choose the slot, so it must be set
  // before the element is recorded.
  bool const isPicked = m_picked[std::size_t(record.getGRep()->getTag())] != Picked::No;
  drawer->setDrawPicks(isPicked, HiliteType_Hilite);
  return true;
}

GRenderResults ModelLayer::drawLayerImpl(Drawer* drawer, int, SiftLayer layer) {
  std::array<double, 17> view;
  drawer->getGView()->getLocalToPageTrf().getMatrix(view.data());
  // The transform fills the first 16 numbers, the scale takes the last. They are compared exactly:
  // the smallest change of view drops all recordings.
  view.back() = drawer->getGlobalToProjScale();
  if (view != m_recordedFor) m_recorded.clear();  // pens and dashes were those of the other view
  m_recordedFor = view;
  // Has to happen before the stage starts. Threads then write to slots of their own, and the
  // vector doesn't move under them.
  m_recorded.resize(std::size_t(m_model.numElements()) + 1);
  m_picked.resize(m_recorded.size());
  if (std::exchange(m_hasNewPicks, false)) findPicked();

  drawer->setSiftLayer(layer);
  RefPtr<GTraversal> const traversal = createTraversal(drawer, layer);
  drawer->setTraversal(traversal.get());
  drawer->setPicks(m_picks);
  // Transparent elements come from the list the drawer gathered during an earlier pass, not from
  // m_records. As a reference, it is sorted in place: distances 12 and 30 are drawn as 30, 12, so
  // that the nearer one blends over the farther.
  Arr<GRepHolder>& records = layer & SL_ModelTransparent ? drawer->getTransparentGReps() : m_records;
  if (layer & SL_ModelTransparent)  // the farthest first
    std::ranges::stable_sort(records, std::greater(), [&](GRepHolder const& record) {
      return findDistance(*drawer->getGView(), *record.getGRep());
    });
  GRenderResults const result = createStage(drawer, layer)->drawGReps(drawer, records);
  // The traversal is released when this method returns, so the drawer must not keep the pointer.
  drawer->setTraversal(nullptr);
  return result;
}

void ModelLayer::drawElement(Drawer* drawer, GRep const* element) const {
  GStyleColorOverrider const color(m_model.getColor(element));
  // The drawer gets the address of a local object; the pop below has to come before it goes out of
  // scope.
  drawer->pushGStyleOverrider(&color);
  drawer->resetForNewGRep(element, nullptr);
  drawer->getTraversal()->directTraverse(*element);
  drawer->popGStyleOverrider();
}

void ModelLayer::recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) {
  GContext* const picture = drawer->getContext();
  int attributes = drawer->getCacheAttributeType();
  // Flat pictures take no notice of these: without them a recorded line needs two thirds of the room.
  if (drawer->getAPIType() == API_Gdi) attributes &= ~(CacheAttr_ZBuffer | CacheAttr_Material);
  {
    GContextStorage recorder(drawer, storage, GCacheAttributeType(attributes));
    // From here the drawing calls of drawElement go to the storage and not into the picture, until
    // the former context is put back.
    drawer->setContext(&recorder);
    drawElement(drawer, record.getGRep());
  }
  drawer->setContext(picture);
}

GRenderNodeStorageElement const* ModelLayer::getStorage(Drawer*, GRepHolder const& record, SiftLayer, int,
                                                        bool cachePicked) {
  // Null means that nothing is recorded for this state yet. The flag is the index: 0 without
  // picks, 1 with them.
  return m_recorded[std::size_t(record.getGRep()->getTag())][cachePicked].get();
}

GRenderNodeStorageElement* ModelLayer::createStorage(Drawer* drawer, GRepHolder const& record,
                                                     GRenderNodeStorage* storage) {
  Owner<GRenderNodeStorageElement> element(new GRenderNodeStorageElement(
      getSiftLayer(), drawer->getDrawingAlgorithm(), drawer->getAPIType(), getLayerAlgoType(), ViewDetailLevel::Fine,
      /*flag=*/false, drawer->getTransparent(), drawer->getNonInstanceable(), /*notReusable=*/false));
  element->swap(*storage);  // the stage deletes the storage afterwards
  Owner<GRenderNodeStorageElement>& commands =
      m_recorded[std::size_t(record.getGRep()->getTag())][drawer->getDrawPicks()];
  // Replaces a former recording of the same state. The layer stays the owner: the returned pointer
  // holds until update, findPicked or a new view drops the slot.
  commands = std::move(element);
  return commands.get();
}
