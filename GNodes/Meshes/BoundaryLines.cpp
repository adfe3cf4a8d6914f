#include "GNodes/Meshes/BoundaryLines.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <vector>

using namespace gfx;

// --- Chains

void EdgeChains::add(Edge const& edge) {
  if (edge.ends[0] != edge.ends[1]) m_edges.append(edge);
}

void EdgeChains::findNeighbors() {
  struct End {
    int point, edge, side;
  };
  std::vector<End> ends;
  ends.reserve(2 * std::size_t(m_edges.size()));
  for (int i = 0; i < m_edges.size(); ++i)
    for (int side : {0, 1}) ends.push_back({m_edges[i].ends[side], i, side});
  std::sort(ends.begin(), ends.end(),
            [](End const& a, End const& b) { return std::pair(a.point, a.edge) < std::pair(b.point, b.edge); });
  for (auto first = ends.begin(); first != ends.end();) {
    auto const last = std::find_if(first, ends.end(), [&](End const& end) { return end.point != first->point; });
    if (last - first == 2) {
      m_edges[first[0].edge].neighbors[first[0].side] = first[1].edge;
      m_edges[first[1].edge].neighbors[first[1].side] = first[0].edge;
    }
    first = last;
  }
}

void EdgeChains::join(FacetedTopology const& mesh, Arr<Arr<double[3]>>* lines, Arr<Arr<double[3]>>* normals) {
  findNeighbors();
  for (int const numFreeEnds : {1, 0, 2})
    for (Edge const& start : m_edges) {
      bool const isFree[2] = {start.neighbors[0] < 0, start.neighbors[1] < 0};
      if (start.isUsed || isFree[0] + isFree[1] != numFreeEnds) continue;
      Arr<double[3]>& line = *lines->extend();
      Arr<double[3]>* const lineNormals = normals ? normals->extend() : nullptr;
      int point = start.ends[numFreeEnds == 1 && isFree[1]];
      mesh.getPoint(point, *line.extend());
      for (int i = int(&start - m_edges.begin()); i >= 0 && !m_edges[i].isUsed;) {
        Edge& edge = m_edges[i];
        int const side = edge.ends[0] == point;
        edge.isUsed = true;
        point = edge.ends[side];
        mesh.getPoint(point, *line.extend());
        if (lineNormals) lineNormals->append(edge.normal);
        i = edge.neighbors[side];
      }
    }
}

// --- Line patterns

namespace {

using Polyline = std::vector<XYZ>;  // in the directions of the model, not those of the mesh

// Not so in damaged meshes. Also false for what is no number
bool isSomewhere(XYZ const& point) { return std::abs(point.x) + std::abs(point.y) + std::abs(point.z) < 1e15; }

bool isClosed(Polyline const& line) { return line.size() > 1 && almostEqual(line.front(), line.back()); }

// The order of points does not depend on the view.
bool precedes(XYZ const& a, XYZ const& b) {
  if (!almostEqual(a.x, b.x)) return a.x < b.x;
  if (!almostEqual(a.y, b.y)) return a.y < b.y;
  return !almostEqual(a.z, b.z) && a.z > b.z;
}

void orient(Polyline& line) {
  if (isClosed(line)) {
    line.pop_back();
    std::rotate(line.begin(), std::min_element(line.begin(), line.end(), precedes), line.end());
    line.push_back(line.front());
  } else if (line.size() > 1 && precedes(line.back(), line.front())) std::reverse(line.begin(), line.end());
}

struct Segment {
  XYZ start, end;
  bool overlaps(Segment const& other) const {  // they lie on one line, and more than their ends touch
    XYZ const along = end - start, otherAlong = other.end - other.start;
    if (!vecsAreParallel(along.data(), otherAlong.data()) ||
        linePntDist(start.data(), along.data(), other.start.data()) > zeroTol)
      return false;
    auto const [from, to] = findRange(other);
    return to >= zeroTol && from <= along.length() - zeroTol;
  }
  bool reachesBeyond(Segment const& other) const {  // on both sides; they overlap
    auto const [from, to] = other.findRange(*this);
    return from < 0 && to > (other.end - other.start).length();
  }
private:
  std::pair<double, double> findRange(Segment const& other) const {  // of the other one along this one
    XYZ direction;
    (end - start).unit(&direction);
    return std::minmax({direction.dot(other.start - start), direction.dot(other.end - start)});
  }
};

// Calls visit(i, j) for all pairs i < j of these segments that may overlap, for some of them twice. It answers whether
// there is more to find out about i. Most segments have few neighbours: halves of the view are searched on their own.
template<class Visit>
void forNeighbors(std::vector<Segment> const& segments, std::vector<int> const& which, Visit const& visit) {
  auto const middle = [&](int i, int axis) { return (segments[i].start[axis] + segments[i].end[axis]) / 2; };
  if (which.size() > 16) {
    auto const findSpread = [&](int axis) {
      auto const [low, high] = std::minmax_element(which.begin(), which.end(),
                                                   [&](int i, int j) { return middle(i, axis) < middle(j, axis); });
      return middle(*high, axis) - middle(*low, axis);
    };
    int const axis = findSpread(1) > findSpread(0);
    std::vector<double> middles;
    for (int const i : which) middles.push_back(middle(i, axis));
    std::nth_element(middles.begin(), middles.begin() + middles.size() / 2, middles.end());
    double const border = middles[middles.size() / 2];
    std::vector<int> before, after;
    for (int const i : which) {
      auto const [low, high] = std::minmax({segments[i].start[axis], segments[i].end[axis]});
      if (low <= border + zeroTol) before.push_back(i);
      if (high >= border - zeroTol) after.push_back(i);
    }
    if (before.size() + after.size() < which.size() * 3 / 2) {
      forNeighbors(segments, before, visit);
      return forNeighbors(segments, after, visit);
    }
  }
  for (auto i = which.begin(); i != which.end(); ++i)
    for (auto j = i + 1; j != which.end() && visit(*i, *j);) ++j;
}
template<class Visit> void forNeighbors(std::vector<Segment> const& segments, Visit const& visit) {
  std::vector<int> all(segments.size());
  std::iota(all.begin(), all.end(), 0);
  forNeighbors(segments, all, visit);
}

class PatternArrangement {
public:
  PatternArrangement(GView const& view, double patternLength);
  void arrange(std::vector<Polyline>& lines) const;

private:
  // As the view shows them: x to the right, y up, and no depth
  XYZ flatten(XYZ const& point) const { return {m_right.dot(point), m_up.dot(point), 0}; }
  Polyline flatten(Polyline const& line) const {
    Polyline flat;
    for (XYZ const& point : line) flat.push_back(flatten(point));
    return flat;
  }
  bool liesOnItself(Polyline const& line) const;
  void splitWhereItTurnsBack(Polyline& line, std::vector<Polyline>& pieces) const;
  // In the view, and it never turns back. It may bend away from the viewer
  bool isStraight(Polyline const& line) const;
  double findDepthBeside(XYZ const& point, XYZ const& direction, Polyline const& line) const;
  bool isCovered(Polyline const& line, Polyline const& longer) const;
  void dropCovered(std::vector<Polyline>& lines) const;
  void cutAtCorners(Polyline const& line, std::vector<Polyline>& pieces) const;

  XYZ m_toViewer, m_right, m_up;
  double m_patternLength;
};

PatternArrangement::PatternArrangement(GView const& view, double patternLength) : m_patternLength(patternLength) {
  view.getViewVectors(nullptr, nullptr, m_toViewer.data());
  view.getLocalToGlobalTrf().transformVector(m_toViewer).unit(&m_toViewer);
  if (view.isSeenFromBehind()) m_toViewer = -m_toViewer;
  m_right = getOrientedOrthoVecFrom(m_toViewer);
  m_up = m_toViewer.cross(m_right);
}

void PatternArrangement::arrange(std::vector<Polyline>& lines) const {
  std::vector<Polyline> pieces;
  for (Polyline& line : lines) {
    orient(line);
    if (line.size() > 2 && liesOnItself(line)) splitWhereItTurnsBack(line, pieces);
  }
  std::erase_if(lines, [](Polyline const& line) { return line.empty(); });
  std::move(pieces.begin(), pieces.end(), std::back_inserter(lines));
  dropCovered(lines);
  pieces.clear();
  for (Polyline const& line : lines) cutAtCorners(line, pieces);
  lines.swap(pieces);
}

bool PatternArrangement::liesOnItself(Polyline const& line) const {
  Polyline const flat = flatten(line);
  std::vector<Segment> segments;
  for (std::size_t i = 1; i < flat.size(); ++i) segments.push_back({flat[i - 1], flat[i]});
  bool result = false;
  forNeighbors(segments, [&](int i, int j) { return !(result = result || segments[i].overlaps(segments[j])); });
  return result;
}

// Leaves the line empty when it was split.
void PatternArrangement::splitWhereItTurnsBack(Polyline& line, std::vector<Polyline>& pieces) const {
  Polyline const flat = flatten(line);
  std::size_t const last = line.size() - 1, numBefore = pieces.size();
  Polyline piece = {line[0]};
  XYZ previous = flat[0];
  for (std::size_t k = 0; k < last; ++k) {
    if (k > 0) piece.push_back(line[k]);
    if (k == last - 1 && !isClosed(flat)) break;
    bool const isSeenEndOn = vecsAreParallel((line[k + 1] - line[k]).data(), m_toViewer.data());
    if (!isSeenEndOn && almostEqual(flat[k + 1], flat[k])) continue;
    if (isSeenEndOn || almostEqual(flat[k + 1], previous)) {
      pieces.push_back(std::move(piece));
      piece = {line[k]};
    }
    previous = flat[k];
  }
  if (pieces.size() == numBefore) return;
  piece.push_back(line[last]);
  pieces.push_back(std::move(piece));
  line.clear();
}

bool PatternArrangement::isStraight(Polyline const& line) const {
  if (line.size() < 2) return false;
  XYZ const all = flatten(line.back() - line.front());
  return std::adjacent_find(line.begin(), line.end(), [&](XYZ const& a, XYZ const& b) {
           XYZ const along = flatten(b - a);
           return !along.isZero() && vecsAreParallel(all.data(), along.data()) != 1;
         }) == line.end();
}

// How far a straight line passes in front of a point that the view shows on it; negative: behind. Lines may step up or
// down at the point: what counts is how they go on in the direction, which is that of the line in the view, or the
// opposite one. Without end where the line doesn't reach
double PatternArrangement::findDepthBeside(XYZ const& point, XYZ const& direction, Polyline const& line) const {
  double const sense = direction.dot(line.back() - line.front()) < 0 ? -1 : 1;
  auto const findAlong = [&](XYZ const& p) { return sense * direction.dot(p - point); };
  auto const next =
      std::partition_point(line.begin(), line.end(), [&](XYZ const& p) { return findAlong(p) < sense * zeroTol; });
  if (next == line.begin() || next == line.end()) return -INFINITY;
  double const from = findAlong(next[-1]), to = findAlong(*next), share = std::clamp(-from / (to - from), 0.0, 1.0);
  return std::lerp(m_toViewer.dot(next[-1] - point), m_toViewer.dot(*next - point), share);
}

// Of two straight lines: the longer one runs in front of the other, or at the same depth. Between their points both
// go on evenly, so it is enough to look beside these.
bool PatternArrangement::isCovered(Polyline const& line, Polyline const& longer) const {
  XYZ const all = longer.back() - longer.front();
  XYZ direction;
  (all - m_toViewer.dot(all) * m_toViewer).unit(&direction);
  auto const isCoveredAt = [&](XYZ const& point) {
    return std::ranges::all_of(std::array{direction, -direction}, [&](XYZ const& side) {
      return findDepthBeside(point, side, line) <= findDepthBeside(point, side, longer) + zeroTol;
    });
  };
  return std::all_of(line.begin(), line.end(), isCoveredAt) && std::all_of(longer.begin(), longer.end(), isCoveredAt);
}

// Of lines with the same points the first one stays.
void PatternArrangement::dropCovered(std::vector<Polyline>& lines) const {
  std::vector<Segment> ends;    // a closed line has its first point twice
  std::vector<double> lengths;  // of straight lines
  for (Polyline const& line : lines) {
    ends.push_back(line.empty() ? Segment() : Segment{flatten(line.front()), flatten(line.back())});
    lengths.push_back(isStraight(line) ? (ends.back().end - ends.back().start).length() : NAN);
  }
  forNeighbors(ends, [&](int i, int j) {
    Polyline &a = lines[i], &b = lines[j];
    if (a.empty() || b.empty()) return !a.empty();
    bool const isSame =
        a.size() == b.size() &&
        std::equal(a.begin(), a.end(), b.begin(), [](XYZ const& p, XYZ const& q) { return almostEqual(p, q); });
    if (isSame) b.clear();
    else if ((lengths[i] < lengths[j] || lengths[i] > lengths[j]) && ends[i].overlaps(ends[j])) {
      if (ends[j].reachesBeyond(ends[i]) && isCovered(a, b)) a.clear();
      else if (ends[i].reachesBeyond(ends[j]) && isCovered(b, a)) b.clear();
    }
    return !a.empty();
  });
}

// Also at both ends of long segments: only short ones follow a curve that a pattern can run along.
void PatternArrangement::cutAtCorners(Polyline const& line, std::vector<Polyline>& pieces) const {
  if (line.size() < 2) return;
  Polyline const flat = flatten(line);
  std::vector<bool> isCut(line.size());
  isCut.back() = true;
  for (std::size_t k = 1; k + 1 < line.size(); ++k) {
    XYZ const before = flat[k] - flat[k - 1], across = flat[k + 1] - flat[k - 1];
    double const length = before.length();
    bool const isDot = length <= zeroTol;
    bool const isCorner = !isDot && vecAngle(before.data(), across.data()) > std::numbers::pi / 8;
    if (isDot || (!isCorner && length > 1.5 * m_patternLength)) isCut[k - 1] = isCut[k] = true;
    else if (isCorner) isCut[k] = true;
  }
  Polyline piece = {line[0]};
  for (std::size_t k = 1; k < line.size(); ++k) {
    piece.push_back(line[k]);
    if (!isCut[k]) continue;
    pieces.push_back(std::move(piece));
    piece = {line[k]};
  }
}

}

double gfx::findPatternLength(Arr<double> const* pattern) {
  if (!pattern || pattern->size() < 2) return 0.25;
  double length = 0;
  for (int i = 0; i < pattern->size(); ++i) length += (i % 2 ? 1 : 0.5) * (*pattern)[i];
  return length;
}

void gfx::arrangeForLinePattern(GView const& view, Arr<double> const* pattern, Arr<Arr<double[3]>>& lines) {
  Trf const &toGlobal = view.getLocalToGlobalTrf(), &toLocal = view.getGlobalToLocalTrf();
  std::vector<Polyline> arranged;
  for (auto const& line : lines) {
    Polyline turned;
    for (auto const& point : line) turned.push_back(toGlobal.transformVector(XYZ(point)));
    if (std::all_of(turned.begin(), turned.end(), isSomewhere)) arranged.push_back(std::move(turned));
  }
  PatternArrangement(view, findPatternLength(pattern)).arrange(arranged);
  lines.clear();
  for (Polyline const& line : arranged) {
    auto& turned = *lines.extend();
    for (XYZ const& point : line) std::copy_n(toLocal.transformVector(point).data(), 3, *turned.extend());
  }
}
