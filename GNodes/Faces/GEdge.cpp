/*
 * Implements an edge between up to two faces, with its neighbours in the loop on each side and its
 * points in the (u, v) of each face. Side 0 or 1 means the same in the arrays of faces, neighbours
 * and point coordinates, so they have to change sides together. beforeChange tells the watcher and
 * frees the view-specific data, which belongs to the state before the change. Points in space come
 * from evaluating a face, so an edge without faces has none.
 */
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GEdgeViewSpecificData.h"
#include "GNodes/Faces/GFace.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/TrfUV.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_RUNTIME_CLASS(GEdgeBase, GNode);

DEFINE_STORED_CLASS(GEdge) {
  list.base<GEdgeBase>();
  list.version(2);
  list.reference("m_pFace", &GEdge::m_pFace, gfx::Mark::Inside);
  list.reference("m_next", &GEdge::m_next, gfx::Mark::Inside);
  list.reference("m_prev", &GEdge::m_prev, gfx::Mark::Inside);
  list.member("m_interiorEdgePnts", &GEdge::m_interiorEdgePnts);
  list.member("m_firstAndLastEdgePnts", &GEdge::m_firstAndLastEdgePnts);
  list.member("m_flags", &GEdge::m_flags);
  list.removed<Arr<EdgePnt>>("m_edgePnts", &GEdge::upgradePoints);
  list.removed<bool>("m_flipped", [](GEdge& edge, bool& flipped) {
    // flip() toggles, so it is called only when the stored value differs from the flag.
    if (flipped != edge.flipped()) edge.flip();
  });
}

// Splits a single array into ends and interior: of five points, 0 and 4 become the ends and 1 to 3
// the interior. With fewer than two the edge is left without points.
void GEdge::upgradePoints(Arr<EdgePnt>& points) {
  int const n = points.size();
  m_interiorEdgePnts.clear();
  setFirstEdgePntIsSet(false);
  setLastEdgePntIsSet(false);
  if (n == 1) dbgWarn(8, "GNodes/GEdge", "Edge with only one EdgePnt encountered during upgrade.");
  if (n < 2) return;
  setFirstEdgePnt(points[0]);
  setLastEdgePnt(points[n - 1]);
  points.removeLast();
  points.remove(0);
  m_interiorEdgePnts.swap(points);
}

GEdge::GEdge() { setReference(true); }
GEdge::~GEdge() { internalFreeViewSpecificData(); }

GNodeViewSpecificData* GEdge::getViewSpecificData() const { return m_pViewSpecificData.get(); }
void GEdge::internalAllocViewSpecificData() const {
  internalFreeViewSpecificData();
  m_pViewSpecificData = GEdgeViewSpecificData::createGEdgeViewSpecificData(*this);
}
void GEdge::internalFreeViewSpecificData() const {
  // The data is handed over while the owner still holds it; after the reset the pointer would no
  // longer be valid.
  freeViewSpecificData(m_pViewSpecificData.get());
  m_pViewSpecificData = nullptr;
}

void GEdge::beforeChange() {
  notifyWatcherBeforeChange();
  freeViewSpecificData();
}

// Sides and neighbours

void GEdge::setFace(int side, GFace* face) {
  if (side < 0 || side > 1) return dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdge::setFace.");
  beforeChange();
  m_pFace[side] = face;
}

GFace* GEdge::getFace(int side) {
  if (side < 0)
    dbgWarn(8, "GNodes/GEdge", "Invalid GFace index (-1) on GEdge. Most probably GEdge does not have any GFace.");
  return side == 0 || side == 1 ? m_pFace[side] : nullptr;
}

// Null matches a side without a face. If both sides hold the same face, the answer is 0.
int GEdge::whichFace(GFace const* face) const { return face == m_pFace[0] ? 0 : face == m_pFace[1] ? 1 : -1; }

GFace* GEdge::getOtherFace(GFace const* face) {
  int const side = whichFace(face);
  // Null means either that the face isn't on this edge or that the other side is empty.
  return side < 0 ? nullptr : m_pFace[1 - side];
}

static bool isSide(int side) {
  if (side == 0 || side == 1) return true;
  dbgCrash("GNodes/GEdge");
  return false;
}

GEdgeBase* GEdge::nextPtr(int side) { return isSide(side) ? m_next[side] : nullptr; }
GEdgeBase* GEdge::prevPtr(int side) { return isSide(side) ? m_prev[side] : nullptr; }

bool GEdge::previousGEdgeBaseIsLoop(int side, GEdgeLoop const** loop) const {
  GEdgeBase const* const previous = prevPtr(side);
  if (!previous || !previous->isLoop()) return false;
  // loop may be null when only the answer matters, and it isn't written when the answer is false.
  if (loop) *loop = static_cast<GEdgeLoop const*>(previous);
  return true;
}

// The faces stay; everything else that describes the edge's course is reset, including its
// direction.
void GEdge::unsetEdgePntsAndNeighbors() {
  beforeChange();
  for (int side : {0, 1}) m_next[side] = m_prev[side] = nullptr;
  m_interiorEdgePnts.clear();
  setFirstEdgePntIsSet(false);
  setLastEdgePntIsSet(false);
  setIs3DArc(false);
  if (flipped()) flip();
}

template<class Change> void GEdge::changeEdgePnts(Change const& change) {
  for (EdgePnt& point : m_firstAndLastEdgePnts) change(point);
  for (EdgePnt& point : m_interiorEdgePnts) change(point);
}

void GEdge::swapSides() {
  beforeChange();
  std::swap(m_pFace[0], m_pFace[1]);
  std::swap(m_next[0], m_next[1]);
  std::swap(m_prev[0], m_prev[1]);
  // A face's direction depends on the flag and on its side. Both change here, so the edge runs
  // along each face as before.
  flip();
  changeEdgePnts([](EdgePnt& point) { point.swapSides(); });
}

// Edge points

int GEdge::numEdgePnts() const {
  // The first point decides: without it the count is 0, even if the last one is set. Interior
  // points count only when both ends are set.
  return !firstEdgePntIsSet() ? 0 : !lastEdgePntIsSet() ? 1 : m_interiorEdgePnts.size() + 2;
}

EdgePnt const& GEdge::getEdgePnt(int i) const {
  if (i == 0) return m_firstAndLastEdgePnts[0];
  int const n = numEdgePnts();
  if (i < 0 || i >= n) dbgCrash("GNodes/GEdge");
  // Of five points, 1 to 3 are interior points 0 to 2, and 4 is the last one.
  return i > 0 && i < n - 1 ? m_interiorEdgePnts[i - 1] : m_firstAndLastEdgePnts[1];
}

EdgePnt& GEdge::getEdgePntForWrite(int i) {
  // The notice covers writing done right away. A reference that is kept and written to later gives
  // no further notice.
  beforeChange();
  return const_cast<EdgePnt&>(getEdgePnt(i));
}

void GEdge::getEdgePnts(bool append, Arr<EdgePnt>* out) const {
  if (!out) return dbgWarn(8, "GNodes/GEdge", "Invalid input for GEdge::getEdgePnts.");
  if (!append) out->clear();
  out->append(m_firstAndLastEdgePnts[0]);
  out->append(m_interiorEdgePnts);
  out->append(m_firstAndLastEdgePnts[1]);
}

void GEdge::setFirstEdgePnt(EdgePnt const& pnt) {
  beforeChange();
  m_firstAndLastEdgePnts[0] = pnt;
  setFirstEdgePntIsSet(true);
}

void GEdge::setLastEdgePnt(EdgePnt const& pnt) {
  beforeChange();
  m_firstAndLastEdgePnts[1] = pnt;
  setLastEdgePntIsSet(true);
}

void GEdge::clearEdgePnts() {
  beforeChange();
  setFirstEdgePntIsSet(false);
  setLastEdgePntIsSet(false);
  m_interiorEdgePnts.clear();
}

Err GEdge::transformEdgePnts(int side, TrfUV const* trf) {
  beforeChange();
  if (side < 0 || side > 1 || !trf) return ErrInvalidInput;
  // Changes the coordinates of one side only; those on the other side stay.
  changeEdgePnts([&](EdgePnt& point) { trf->transformPoint(point.uv[side], point.uv[side]); });
  return ErrNone;
}

Err GEdge::reverseParametrization() {
  beforeChange();
  std::swap(m_firstAndLastEdgePnts[0], m_firstAndLastEdgePnts[1]);
  std::reverse(m_interiorEdgePnts.begin(), m_interiorEdgePnts.end());
  // Reversed points and a toggled flag cancel out, so walking along a face's loop gives the same
  // order as before and the neighbours remain right.
  flip();
  return ErrNone;
}

EdgePnt const& GEdge::getEdgePntAlongFaceLoop(GFace const* face, int i, double xyz[3]) const {
  int const side = whichFace(face);
  // Where the edge is flipped on the face, the count runs from the other end: of five points, i =
  // 1 gives point 3.
  EdgePnt const& point = getEdgePnt(isFlippedOnFace(side) ? numEdgePnts() - 1 - i : i);
  if (xyz && side >= 0 && face) face->evaluate(point.uv[side], xyz, nullptr, nullptr);
  return point;
}

// Direction

void GEdge::flip() {
  beforeChange();
  setFlag(Flipped, !flipped());
}

// An edge that isn't flipped runs along the loop on side 0 and against it on side 1; the flag
// exchanges the two.
bool GEdge::isFlippedOnFace(int side) const { return isSide(side) && flipped() != (side == 1); }

// By convention the edge runs forward on its only face, or on the one with the lower tag. With
// tags 3 and 7 side 0 decides, so a flipped edge needs reversing; with 7 and 3 side 1 decides, and
// an unflipped one does.
bool GEdge::needReverseToOrientConventionally() const {
  if (!m_pFace[0]) return m_pFace[1] && !flipped();
  if (!m_pFace[1]) return flipped();
  int const tag0 = m_pFace[0]->getTag(), tag1 = m_pFace[1]->getTag();
  if (tag0 != tag1) return flipped() == (tag0 < tag1);
  dbgWarn(5, "GNodes/GEdge", "Edge's faces are identical.");
  return false;
}

// What drawing and picking ask

bool GEdge::isActive() const {
  for (int side : {0, 1})
    if (m_pFace[side] && !(m_pFace[side]->isActive() && m_next[side] && m_prev[side])) return false;
  return m_pFace[0] || m_pFace[1];
}

bool GEdge::isPreferredFace(GFace const* face) const {
  if (!face) {
    dbgWarn(8, "GNodes/GEdge", "NULL pFace passed in");
    return false;
  }
  int const side = whichFace(face);
  if (side < 0) {
    dbgWarn(8, "GNodes/GEdge", "Edge does not belong to this pFace");
    return false;
  }
  // Side 0 is preferred unless its face is missing, or is inactive while the other is active. With
  // two inactive faces it is still side 0, so two different faces never both answer true.
  bool const firstIsPreferred = m_pFace[0] && (m_pFace[0]->isActive() || !m_pFace[1] || !m_pFace[1]->isActive());
  return firstIsPreferred == (side == 0);
}

bool GEdge::getUseFinerTesselation() const {
  return std::any_of(m_pFace, m_pFace + 2, [](GFace const* face) { return face && face->getUseFinerTesselation(); });
}

int GEdge::getCutType() const {
  int result = 0;
  for (GFace const* face : m_pFace)
    if (face) result = std::max<int>(result, face->getCutType());
  return result;
}

// Tells whether the edge may be left out when looking along dir, because a face seen edge-on has
// another edge in the same place.
bool GEdge::isCoveredByFace(double const dir[3], bool* alongDir, bool allowSingleFace, bool strict) const {
  if (alongDir) *alongDir = false;
  double start[3] = {}, chord[3] = {};
  auto const findChord = [&] {
    getEndsXyz(start, chord);
    vecSub(chord, start, chord);
  };

  if (!m_pFace[0] || !m_pFace[1]) {
    GFace const* const face = m_pFace[0] ? m_pFace[0] : m_pFace[1];
    if (!allowSingleFace || !face || !face->isEdgeOn(dir)) return false;
    findChord();
    double across[3];
    // The cross product changes sign with the chord, which tells apart edges running opposite
    // ways. For dir (0, 0, 1) and chord (1, 0, 0) it is (0, 1, 0), and the edge is covered. A
    // chord along dir has no unit vector across and counts as covered, too.
    return vecCrossUnit(dir, chord, across) != ErrNone || across[vecMaxCompIdx(across)] > -gfx::zeroTol;
  }

  bool const isCulled[2] = {m_pFace[0]->isCulledForDirection(dir, strict),
                            m_pFace[1]->isCulledForDirection(dir, strict)};
  bool const isEdgeOn[2] = {m_pFace[0]->isEdgeOn(dir), m_pFace[1]->isEdgeOn(dir)};
  if (isEdgeOn[0] && isEdgeOn[1]) {
    // Only an edge of two points is sure to be described by its chord, so alongDir stays false for
    // longer ones.
    if (alongDir && numEdgePnts() == 2) {
      findChord();
      *alongDir = vecsAreParallel(chord, dir);
    }
    return true;
  }
  // The values can only both be false here: neither face is edge-on, and nothing hides the edge.
  if (isEdgeOn[0] == isEdgeOn[1]) return false;

  // One face is a line from here, the other turns away. Then another edge of the first one is seen in the same place,
  // unless all its neighbours are lines, too.
  int const side = isEdgeOn[0] ? 0 : 1;
  if (!isCulled[1 - side]) return false;
  ConstGEdgeIter it(this, m_pFace[side]);
  // The iterator starts at this edge, so the first increment steps past it.
  for (it.increment(); !it.isDone(); it.increment()) {
    GFace const* const neighbor = it.data()->getOtherFace(m_pFace[side]);
    if (!neighbor) return true;
    // An edge that is never visible and borders a curved face can't stand in for this one, so the
    // search goes on.
    bool const isSmoothSeam = it.data()->getVisibleType() == VisType_Never && !neighbor->isPlanar();
    if (!isSmoothSeam && !neighbor->isEdgeOn(dir)) return true;
  }
  return false;
}

// Points in space

void GEdge::getEdgePntXyz(int i, double xyz[3], int preferredSide) const {
  int side = preferredSide;
  // A side without a face gives way to side 0, or to side 1 if 0 has none. With no face at all xyz
  // stays as it was.
  if (!getFace(side)) side = m_pFace[0] ? 0 : 1;
  if (m_pFace[side]) m_pFace[side]->evaluate(getEdgePnt(i).uv[side], xyz, nullptr, nullptr);
  else dbgWarn(8, "GNodes/GEdge", "Edge has no faces.");
}

void GEdge::getEndsXyz(double start[3], double end[3]) const {
  int const side = m_pFace[0] ? 0 : 1;
  GFace const* const face = m_pFace[side];
  if (!face) return dbgWarn(8, "GNodes/GEdge", "Edge has no faces.");
  // Either output may be null. The ends are read directly, without asking whether they are set.
  if (start) face->evaluate(m_firstAndLastEdgePnts[0].uv[side], start, nullptr, nullptr);
  if (end) face->evaluate(m_firstAndLastEdgePnts[1].uv[side], end, nullptr, nullptr);
}

// Adds up the straight distances between neighbouring points, so exact is set to false even for a
// straight edge. Fewer than two points give 0.
double GEdge::approxLength(bool* exact) const {
  if (exact) *exact = false;
  double length = 0, points[2][3] = {};
  for (int i = 0, n = numEdgePnts(); i < n; ++i) {
    // The two buffers take turns, so each point is evaluated once: point 2 overwrites point 0,
    // which is no longer needed.
    getEdgePntXyz(i, points[i % 2], 0);
    if (i > 0) length += vecDist(points[0], points[1]);
  }
  return length;
}
