/*
 * Keeps the state that a face has whatever its surface is: regions, fillings, flags, render style
 * and the data made for views. It stores and copies that state and answers questions drawn from it
 * or from the neighbouring faces. Regions and fillings belong to the face, but edges are shared
 * with its neighbours, so what is written to an edge through one face also shows on the other.
 */
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceViewSpecificData.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Fillings/GFillingHolder.h"
#include "GNodes/Tree/ModelGNodeSetter.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Materials/Material.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"
#include <map>

DEFINE_STORED_CLASS(GFace) {
  list.base<GNode>();
  list.version(10);
  list.member("m_pFirstLoop", &GFace::m_pFirstLoop);
  list.member("m_faceRegions", &GFace::m_faceRegions);
  list.member("m_pGFilling", &GFace::m_pGFilling);
  list.member("m_oBackgroundFilling", &GFace::m_oBackgroundFilling);
  list.member("m_cutType", &GFace::m_cutType);
  list.member("m_faceFlags_v9", &GFace::m_faceFlags_v9);
  list.member("m_renderStyleId", &GFace::m_renderStyleId);
  list.removed<bool>("m_active", [](GFace& face, bool& active) { face.setInactive(!active); });
  list.removed<bool>("m_shouldDrawBasedOnEnvelope",
                     [](GFace& face, bool& value) { face.setShouldDrawBasedOnEnvelope(value); });
  list.removed<bool>("m_isTwoSided", [](GFace& face, bool& value) { face.setTwoSidedGeometry(value); });
  // Bits 0 to 4 keep their place and bit 5 becomes 0, since five bits are written into a field of
  // six. Old bits 5 to 8 move to 6 to 9: 0x30 becomes 0x10 | 0x40 = 0x50.
  list.removed<std::uint32_t>("m_faceFlags", [](GFace& face, std::uint32_t& flags) {
    // the flags after the first five made room for a second bit of the pick type
    gfx::setBits(face.m_faceFlags_v9, 0, 6, gfx::getBits(flags, 0, 5));
    gfx::setBits(face.m_faceFlags_v9, 6, 4, gfx::getBits(flags, 5, 4));
  });
}

GFace::GFace() { setReference(true); }

static Owner<GFilling> copyFilling(GFilling const* filling, GFace const* face) {
  if (!filling) return nullptr;
  Owner<GFilling> copy(new GFilling(face));
  copy->assign(*filling);
  return copy;
}

// The fillings are made anew with this face as their owner, not shared. View data aren't copied
// either, so the copy starts without facets.
GFace::GFace(GFace const& other)
  : GNode(other), m_pGFilling(copyFilling(other.m_pGFilling.get(), this)),
    m_oBackgroundFilling(copyFilling(other.m_oBackgroundFilling.get(), this)), m_cutType(other.m_cutType),
    m_faceFlags_v9(other.m_faceFlags_v9), m_renderStyleId(other.m_renderStyleId) {}

GFace::~GFace() { internalFreeViewSpecificData(); }

GNodeViewSpecificData* GFace::getViewSpecificData() const { return m_pViewSpecificData.get(); }
void GFace::internalAllocViewSpecificData() const {
  internalFreeViewSpecificData();
  m_pViewSpecificData = new GFaceViewSpecificData(*this);
}
void GFace::internalFreeViewSpecificData() const {
  freeViewSpecificData(m_pViewSpecificData.get());
  m_pViewSpecificData = nullptr;
}

void GFace::createEnvelopeNodes(OwnerArr<GNode>&, double const*, bool, double const*, double const*, bool, VisibleType,
                                ElementId, bool, bool, Plane const*, bool, bool) const {}

int GFace::numLoops() const {
  int count = 0;
  for (GEdgeLoop const* loop = getFirstLoop(); loop; loop = loop->getNextLoop()) ++count;
  return count;
}

// Tags lie on the shared edges, so this also wipes those that a walk over a neighbouring face has
// set.
void GFace::clearEdgeTags() {
  for (GEdgeIter it(this); !it.isDone(); it.increment()) it.data()->setTag(-1);
}

void GFace::setEdgesVisibleType(VisibleType type) {
  for (GEdgeIter it(this); !it.isDone(); it.increment()) it.data()->setVisibleType(type);
}

// The region stops being a reference before it is appended, and the setter then visits it on
// behalf of this face. acquireFaceRegions only swaps the lists and does neither.
void GFace::acquireOneFaceRegion(GFace* region) {
  if (!region) return dbgWarn(8, "GNodes/GFace", "Null input to GFace::acquireOneFaceRegion.");
  region->setReference(false);
  m_faceRegions.append(Owner<GFace>(region));
  ModelGNodeSetter(this).traverse(*region);
}

void GFace::traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const {
  for (Owner<GFace> const& region : m_faceRegions)
    if (region) visitor.traverse(*region);
}

static GFilling* getOrMake(Owner<GFilling>& filling, GFace const* face) {
  if (!filling) filling = new GFilling(face);
  return filling.get();
}
GFilling* GFace::getForegroundFillingForWrite() { return getOrMake(m_pGFilling, this); }
GFilling* GFace::getBackgroundFillingForWrite() { return getOrMake(m_oBackgroundFilling, this); }

RefPtr<GFillingHolder> GFace::getFillingHolder(DBView const* view, ElementId id, GDrawProvider const* provider,
                                               bool background) const {
  // Without a view or provider there is nobody to ask, so the face's own filling is used. The
  // holder is made even if that filling is null; a null holder is a different answer, given for id
  // -2.
  if (id == ElementId() || !provider || !view)
    return new GFillingHolderConst(background ? getBackgroundFilling() : getForegroundFilling());
  if (id == ElementId(-2)) return nullptr;
  return provider->createFillingHolder(view, this, id, background);
}

void GFace::clearForegroundFilling() { m_pGFilling = nullptr; }
void GFace::clearBackgroundFilling() { m_oBackgroundFilling = nullptr; }
void GFace::clearFilling() {
  clearForegroundFilling();
  clearBackgroundFilling();
}

// Flag 19 means active, hence the negation. Regions may have regions of their own:
// setFaceRegionsInactive calls back here for each, so the whole tree is reached.
void GFace::setInactive(bool inactive) {
  getGInfo().setFlag(19, !inactive);
  if (inactive) setFaceRegionsInactive();
}

void GFace::setFaceRegionsInactive() {
  for (Owner<GFace>& region : m_faceRegions)
    if (region) region->setInactive(true);
}

// Only visible type 7 hides a face here. One with another non-zero type still passes, although
// isInvisible is true for it.
bool GFace::isFaceVisible(GFace const* face) { return face && !face->isNoGraphics() && face->isActive(); }

COLORREF GFace::getBGColor(Drawer const& drawer, Material const** material, ElementId* materialId) const {
  if (material) *material = nullptr;
  if (materialId) *materialId = ElementId();
  GraphicsAPIType const api = drawer.getAPIType();
  bool const isShaded = api == API_ZBuffer || api == API_Vhlr || api == API_Export;
  bool const showsMaterial = !isMasking() && ((isShaded && drawer.getLighting()) || drawer.useFlatColors());
  // A shaded view that shows no material, say with lighting off, still goes on if the caller wants
  // to know the material. The colour returned may be the background all the same.
  if (!showsMaterial && !(isShaded && material)) return drawer.getBkColor();

  // Preset, so that the background remains if the lookup leaves the colour alone.
  COLORREF color = drawer.getBkColor();
  Material const* const found = drawer.getMaterial(getRenderStyleId(), drawer.getGStyleId(this), &color, materialId);
  if (material) *material = found;
  if (showsMaterial || api == API_Export || drawer.getHiliteCode() == HiliteCode_Hilite) return color;
  // In hidden line display a datum surface takes its material's colour, although materials aren't
  // shown otherwise.
  bool const isDatum = drawer.getDisplayStyle() == DisplayStyle::HLR && getDatumSurface();
  return isDatum && found ? found->getColor() : drawer.getBkColor();
}

ElementId getFaceRenderStyleIdFromNeighborFaces(GFace const* face, bool skipTwoSided) {
  std::map<ElementId, int> counts;
  // A neighbour has one vote for each edge it shares with the face: one that touches it along two
  // edges counts twice.
  for (ConstGEdgeIter it(face); !it.isDone(); it.increment()) {
    GFace const* const neighbor = it.data()->getOtherFace(face);
    if (neighbor && !(skipTwoSided && neighbor->isTwoSidedGeometry()) && neighbor->getRenderStyleId().isValid())
      ++counts[neighbor->getRenderStyleId()];
  }
  // The map is sorted by id and max_element returns the first of equals. With two votes each for 5
  // and 9, the answer is 5.
  auto const most =
      std::max_element(counts.begin(), counts.end(), [](auto const& a, auto const& b) { return a.second < b.second; });
  return most == counts.end() ? ElementId() : most->first;
}

bool intersectFaceWithLine(GFace const* face, GLine const* line, Arr<double[2]>* uvs, double tol, bool insideOnly,
                           Arr<Edge const*>* edges, Arr<double>* params, Arr<double>* edgeParams, bool* onBoundary) {
  return face->intersectWithLine(line, uvs, tol, insideOnly, edges, params, edgeParams, onBoundary);
}

bool intersectFaceWithLine(GFace const* face, GLine const* line, Arr<double[2]>* uvs, TessEpsCntrl const& eps,
                           bool insideOnly, Arr<Edge const*>* edges, Arr<double>* params, Arr<double>* edgeParams,
                           bool* onBoundary) {
  return intersectFaceWithLine(face, line, uvs, eps.getVertexEps(), insideOnly, edges, params, edgeParams, onBoundary);
}
