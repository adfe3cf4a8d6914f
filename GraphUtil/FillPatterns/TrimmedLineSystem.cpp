/*
 * Cuts evenly spaced parallel lines to the inside of a face in its (u, v), and first lays a
 * pattern's grid on the face when it comes in the frame of a view or transform. LoopReader turns
 * each edge loop into corners in coordinates where the lines are x = 0, 1, 2 and so on.
 * LineTrimmer collects where the sides meet those lines, sorts this by line and reduces it to
 * entries and exits, which then go back to (u, v). Crossings, corners and values sit in
 * thread-local buffers that are used again, so only one LineTrimmer may be at work in a thread at
 * a time.
 */
#include "GraphUtil/FillPatterns/TrimmedLineSystem.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/FillPatterns/FillPatternPlacer.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

namespace {

// All that follows happens in the lines' own coordinates: line k is x = k, and y runs along it.

constexpr int maxPoints = 100000;  // of all lines
constexpr double maxLine = 1e15;   // line numbers beyond it are no longer exact

// Where a line meets the boundary, or runs along a piece of it
struct Crossing {
  // These are the y of the side's left and right corner, so from may be greater than to. For
  // Across both are the same.
  std::int64_t line;
  double from, to;
  enum Kind : std::int8_t { AlongHiddenEdge = 0, AlongEdge = 1, Across = 2 } kind;
  double middle() const { return (from + to) / 2; }
};

struct Corner {
  double x, y;
  bool isEdge;  // the side that ends here is a drawn edge. Others only close a gap, or are never drawn
};

// Counts by even and odd: along a line, each crossing switches between outside and inside. So
// loops must be closed, and all loops of the face, holes too, must be added before forEachLine.
class LineTrimmer {
public:
  // The lines from low on, below high. maxCrossings: more of them can't be added
  LineTrimmer(double low, double high, int maxCrossings, double tolerance, bool leavesOutEdges)
    : m_low(low), m_high(high), m_tolerance(tolerance), m_maxCrossings(maxCrossings), m_leavesOutEdges(leavesOutEdges) {
  }

  bool addLoop(Arr<Corner> const& corners) {
    // The first side runs from the last corner to corner 0 and closes the loop. Without corners
    // nothing is added.
    for (int i = 0, last = corners.size() - 1; i < corners.size(); last = i++)
      if (!addSide(corners[last], corners[i], corners[i].isEdge)) return false;
    // addSide may return before its own check, after it has added a pair for a side along a line.
    // Those pairs are counted here.
    return m_crossings.size() <= m_maxCrossings;
  }

  // Calls cut(line, values) for each line with the places where it enters and leaves the face, in their order.
  template<class F> void forEachLine(F const& cut) {
    sortByLine();
    static thread_local Arr<double> values;
    for (int first = 0, end; first < m_crossings.size(); first = end) {
      std::int64_t const line = m_crossings[first].line;
      end = first + 1;
      while (end < m_crossings.size() && m_crossings[end].line == line) ++end;
      values.clear();
      findValues(&m_crossings[first], m_crossings.end() - (m_crossings.size() - end), &values);
      cut(double(line), values);
    }
  }

private:
  bool addSide(Corner const& a, Corner const& b, bool isEdge) {
    Corner const &left = a.x > b.x ? b : a, &right = a.x > b.x ? a : b;
    // Put as a negation so that NaN fails too. The limit also keeps the casts to int64 below in
    // range.
    if (!(left.x > -maxLine && right.x < maxLine && std::isfinite(a.y) && std::isfinite(b.y))) return false;
    bool const runsAlong = !(right.x - left.x >= m_tolerance);
    if (runsAlong && m_leavesOutEdges) {
      // The tolerance is at most 0.25 and the side is narrower than that, so this window is less
      // than 0.75 wide and holds one line at most.
      double const first = std::max(std::ceil(left.x - m_tolerance), m_low);
      double const end = std::min(std::ceil(right.x + m_tolerance), m_high);
      if (first < end) {  // one for the line's way into it, one for its way out
        Crossing const along{std::int64_t(first), left.y, right.y,
                             isEdge ? Crossing::AlongEdge : Crossing::AlongHiddenEdge};
        m_crossings.append(along);
        m_crossings.append(along);
      }
    }
    // A corner belongs to the side at its right. So where the boundary only touches a line, it has two crossings or
    // none.
    double const first = std::max(std::ceil(left.x), m_low), end = std::min(std::ceil(right.x), m_high);
    if (!(first < end)) return true;
    // Must come before the buffer grows: one long side can span more lines than the int below
    // could count.
    if (m_crossings.size() + (end - first) > m_maxCrossings) return false;
    // A side along a line may have no width to divide by. If it still crosses the line, the left
    // corner's y is taken.
    double const slope = runsAlong ? 0 : (right.y - left.y) / (right.x - left.x);
    Crossing* crossing = m_crossings.extend(int(end - first));
    for (double line = first; line < end; ++line, ++crossing) {
      double const y = left.y + (line - left.x) * slope;
      *crossing = {std::int64_t(line), y, y, Crossing::Across};
    }
    return true;
  }

  // By line, then along it. Lines are dealt into as many boxes as there are crossings: mostly each has its own.
  void sortByLine() {
    int const count = m_crossings.size();
    if (count == 0) return;
    auto const [lowest, highest] = std::minmax_element(
        m_crossings.begin(), m_crossings.end(), [](Crossing const& a, Crossing const& b) { return a.line < b.line; });
    std::int64_t const first = lowest->line, perBox = (highest->line - first) / count + 1;
    static thread_local Arr<int> starts;
    static thread_local Arr<Crossing> sorted;
    starts.clear();
    starts.resize(count + 2);
    sorted.resize(count);
    auto const box = [&](Crossing const& crossing) { return int((crossing.line - first) / perBox); };
    for (Crossing const& crossing : m_crossings) ++starts[box(crossing) + 2];
    // Now starts[b + 1] is where box b begins. Filling the box moves it on to the box's end, so
    // that afterwards box b spans starts[b] to starts[b + 1].
    for (int i = 2; i < starts.size(); ++i) starts[i] += starts[i - 1];
    for (Crossing const& crossing : m_crossings) sorted[starts[box(crossing) + 1]++] = crossing;
    for (int i = 0; i < count; ++i)
      std::sort(sorted.begin() + starts[i], sorted.begin() + starts[i + 1], [](Crossing const& a, Crossing const& b) {
        // The middle puts both crossings of a side along the line between those at its two ends,
        // whichever way the side runs.
        return a.line != b.line ? a.line < b.line : a.middle() < b.middle();
      });
    m_crossings.swap(sorted);
  }

  void findValues(Crossing const* crossing, Crossing const* end, Arr<double>* values) const {
    // Here only Across crossings exist, and each one is an entry or an exit as it stands.
    if (!m_leavesOutEdges) {
      for (; crossing != end; ++crossing) values->append(crossing->from);
      return;
    }
    // Values closer than 1e-9 cancel each other in pairs. Along an edge both ends are the same, so that the line is
    // left out there; along a hidden one they aren't.
    bool isInside = false, isPaired = true;
    // isPaired says whether the run of close values so far has an even count. It begins as true,
    // so this start value is not written.
    double previous = -gfx::noValue;
    for (; crossing != end; ++crossing, isInside = !isInside) {
      double value = crossing->from;
      if (crossing->kind != Crossing::Across) {
        bool const atUpperEnd = (crossing->kind == Crossing::AlongEdge) != isInside;
        value = std::max(previous,
                         atUpperEnd ? std::max(crossing->from, crossing->to) : std::min(crossing->from, crossing->to));
      }
      if (value - previous < gfx::zeroTol) isPaired = !isPaired;
      else {
        // A run has ended. If its count is odd, one value stays as an entry or exit.
        if (!isPaired) values->append(previous);
        isPaired = false;
      }
      previous = value;
    }
    // The last run has no later value to end it.
    if (!isPaired) values->append(previous);
  }

  double m_low, m_high, m_tolerance;
  int m_maxCrossings;
  bool m_leavesOutEdges;
  // The buffer is shared by all trimmers of the thread, and making a new one empties it.
  Arr<Crossing>& m_crossings = scratch();
  static Arr<Crossing>& scratch() {
    static thread_local Arr<Crossing> crossings;
    crossings.clear();
    return crossings;
  }
};

// The corners of a loop, edge by edge, in the lines' coordinates
class LoopReader {
public:
  LoopReader(GFace const& face, UV const& origin, UV const& hatch)
    : m_face(face), m_origin(origin), m_hatch(hatch), m_squaredLength(vecDot2d(hatch.data(), hatch.data())) {
    face.evaluateAtReferencePoint(nullptr, gfx::toArrays(m_derivatives), nullptr);
    double const vertexEps = TessEpsCntrl().getVertexEps();
    // Turns feet into steps of u and v by the surface's speed at its reference point. The small
    // term avoids a division by zero.
    for (int i = 0; i < 2; ++i) m_vertexEps[i] = vertexEps / (m_derivatives[i].length() + gfx::zeroTol);
  }

  UV toLines(UV const& point) const {
    UV const p = point - m_origin;
    return {(p.u * m_hatch.u + p.v * m_hatch.v) / m_squaredLength,
            (p.v * m_hatch.u - p.u * m_hatch.v) / m_squaredLength};
  }
  UV toFace(double line, double y) const {
    return m_origin + UV{line * m_hatch.u - y * m_hatch.v, line * m_hatch.v + y * m_hatch.u};
  }
  // Divides by the length in feet of one hatch vector on the surface. If that is 0.5, then 0.01
  // feet are 0.02 lines.
  double toLines(double feet) const {
    return feet / ((m_hatch.u * m_derivatives[0] + m_hatch.v * m_derivatives[1]).length() + gfx::zeroTol);
  }

  // The result is overwritten by the next call. An open or empty loop gives no corners, and so no
  // crossings.
  Arr<Corner> const& read(GEdgeLoop const& loop) {
    static thread_local Arr<Corner> corners;
    corners.clear();
    if (loop.isOpen() || loop.isEmpty()) return corners;
    UV start, point;
    for (ConstGEdgeIter it(&loop); !it.isDone(); it.increment()) {
      GEdge const& edge = *it.data();
      int const side = edge.whichFace(&m_face);
      if (side < 0) break;
      VisibleType const type = edge.getVisibleType();
      bool const isDrawn = type != VisType_Never && type != VisType_Cleaned;
      UV const previous = point;
      for (int i = 0; i < edge.numEdgePnts(); ++i) {
        double const* const uv = edge.getEdgePntAlongFaceLoop(&m_face, i).uv[side];
        point = {uv[0], uv[1]};
        if (corners.empty()) start = point;
        else if (i == 0 && isSameVertex(previous, point)) continue;
        UV const corner = toLines(point);
        // The side that ends at an edge's first point comes from the edge before and only bridges
        // a gap, so it isn't drawn.
        corners.append({corner.u, corner.v, isDrawn && i > 0});
      }
    }
    if (corners.size() > 1 && isSameVertex(point, start)) {
      // The last point repeats the first and is dropped. Its side now ends at corner 0, which must
      // take over the flag.
      corners[0].isEdge = corners.back().isEdge;
      corners.removeLast();
    }
    return corners;
  }

private:
  bool isSameVertex(UV const& a, UV const& b) const {
    return std::abs(a.u - b.u) < m_vertexEps[0] && std::abs(a.v - b.v) < m_vertexEps[1];
  }
  GFace const& m_face;
  UV m_origin, m_hatch;
  double m_squaredLength;
  XYZ m_derivatives[2] = {{1, 0, 0}, {0, 1, 0}};
  double m_vertexEps[2];
};

}

// Pairs that out holds already count towards maxPoints, and a refusal clears them too.
bool trimLineSystem(double const* origin, double const* hatch, GFace const* face, Arr<double[2]>* out, bool singleLine,
                    Arr<double[2]> const* clipPoints, double eps) {
  auto const refuse = [&] {
    dbgWarn(8, "GraphUtil/FillPatternCompute", "Pattern is too dense, will be skipped");
    out->clear();
    return false;
  };
  double const spacing = std::hypot(hatch[0], hatch[1]);
  if (!(spacing >= gfx::zeroTol && std::isfinite(spacing))) return refuse();
  if (!face) return true;

  LoopReader loops(*face, {origin[0], origin[1]}, {hatch[0], hatch[1]});
  Outline2d wanted{-INFINITY, -INFINITY, INFINITY, INFINITY};
  if (singleLine) wanted.xMin = 0, wanted.xMax = 1;
  else if (clipPoints && !clipPoints->empty()) {
    Outline2d box;
    for (auto const& point : *clipPoints) box.addPoint(loops.toLines(UV{point[0], point[1]}).data());
    if (box.isNonEmpty()) wanted = box;
  }

  bool const leavesOutEdges = !DebugModes::DontSkipCoincindentWithEdgesFillPatternLines.isOn();
  // Above 0.25, a side along the lines could count as lying on two of them, which addSide doesn't
  // expect.
  double const tolerance =
      leavesOutEdges && eps > gfx::zeroTol ? std::clamp(loops.toLines(eps), gfx::zeroTol, 0.25) : gfx::zeroTol;
  LineTrimmer lines(std::ceil(wanted.xMin), std::ceil(wanted.xMax), maxPoints - out->size(), tolerance, leavesOutEdges);
  for (GEdgeLoop const* loop = face->getFirstLoop(); loop; loop = loop->getNextLoop())
    if (!lines.addLoop(loops.read(*loop))) return refuse();

  lines.forEachLine([&](double line, Arr<double> const& values) {
    auto const add = [&](double y) { std::copy_n(loops.toFace(line, y).data(), 2, *out->extend()); };
    int i = 0;
    while (i < values.size() && values[i] < wanted.yMin) ++i;
    // An odd count of values below yMin means that the line is already inside there. With values 0
    // and 5 and a range from 1 to 3, this adds 1, and the same test at yMax adds 3.
    if (i % 2 == 1) add(wanted.yMin);
    while (i < values.size() && values[i] < wanted.yMax) add(values[i++]);
    if (i % 2 == 1) add(wanted.yMax);
  });
  return true;
}

TrimmedLineSystem::TrimmedLineSystem(GFace const* face, FillPatternTarget::Enum target, bool placedDraft,
                                     FillGrid const& grid, Trf const* trf)
  : m_face(face), m_faceGrid(&grid) {
  if (target == FillPatternTarget::Model || placedDraft) return;
  Trf const frame = trf ? *trf : Trf();
  // The scale is read from the first column alone and stands for all directions.
  double const scale = frame.getColumn(0).length();
  XYZ axes[2], origin = frame.getTranslation();
  for (int i = 0; i < 2; ++i) frame.getColumn(i).unit(&axes[i]);
  if (!DebugModes::OldOriginInTACExtractParametersFromTrf.isOn() && scale > 0) origin = 1 / scale * origin;
  setFaceGrid(grid, origin, axes[0], axes[1], scale);
}

TrimmedLineSystem::TrimmedLineSystem(GFace const* face, FillPatternTarget::Enum target, bool placedDraft,
                                     FillGrid const& grid, GView const* view, double perspectiveScale)
  : m_face(face), m_faceGrid(&grid) {
  if (target == FillPatternTarget::Model || placedDraft) return;
  XYZ origin, xAxis{1, 0, 0}, yAxis{0, 1, 0};
  double scale = 1;
  if (view) {
    view->getLocalEyePos(origin.data());
    view->getViewVectors(xAxis.data(), yAxis.data(), nullptr);
    scale = view->projToPageScale() / view->localToPageScale();
    // A face that looks half as large, with 0.5, gets twice the scale. Values near 0 are passed
    // over, as they can't be divided by.
    if (view->isPerspective() && perspectiveScale > gfx::zeroTol) scale /= perspectiveScale;
  }
  setFaceGrid(grid, origin, xAxis, yAxis, scale);
}

// Lays the grid on the face where the frame's origin projects to, and makes m_faceGrid point to
// the copy in the room. Without a face the given grid stays in use.
void TrimmedLineSystem::setFaceGrid(FillGrid const& grid, XYZ const& origin, XYZ const& xAxis, XYZ const& yAxis,
                                    double scale) {
  if (!m_face) return;
  XYZ const normal = xAxis.cross(yAxis);  // in mirrored instances it points away from the viewer
  double uv[2] = {0, 0};
  XYZ derivatives[2];
  m_face->projectPoint(origin.data(), uv);
  m_face->evaluate(uv, nullptr, gfx::toArrays(derivatives), nullptr);
  double dir[2] = {xAxis.dot(derivatives[0]), xAxis.dot(derivatives[1])};
  // The x axis is at right angles to the surface here and gives no direction in it, so the frame's
  // normal takes its place.
  if (vecIsNull2d(dir))
    for (int i = 0; i < 2; ++i) dir[i] = normal.dot(derivatives[i]);
  bool const isMirrored = normal.dot(derivatives[0].cross(derivatives[1])) < gfx::zeroTol;
  m_room->grid.place(m_face, FillPatternPlacer(uv, dir, scale, isMirrored, false), grid);
  m_faceGrid = &m_room->grid;
}

bool TrimmedLineSystem::trim(double eps, Arr<double[2]> const* clipPoints) {
  // Each call replaces the intervals of the one before.
  m_room->intervals.clear();
  return trimLineSystem(m_faceGrid->getOrigin(), m_faceGrid->getHatchingDirection().data(), m_face, &m_room->intervals,
                        false, clipPoints, eps);
}
