#pragma once
#include "GraphUtil/TilePatterns/Rect2DTilePattern.h"
#include "platform/foundation/Arr.h"

// One tile and the way in which it is repeated. Its outline has whole-number corners. Copies lie at the seed and
// wherever steps by the two neighbour shifts lead from there: at the seed nodes. The rotations say which copies those
// are.
class TilePatternMotif {
public:
  DECLARE_VALUE_CLASS(TilePatternMotif);

  enum PatternProblem : int {
    NoProblem,
    NotEnoughBorderVertices,
    BoundaryZeroSegments,
    BoundaryOverlapAdjSegments,
    BoundaryNotCcw,
    ZeroNeighShifts,
    DependentNeigh,
    BoundarySelfInter,
    BoundaryNeighInter,
    AllRotationsOff,
    GeneralProblem  // for the application
  };
  static ResourceId const PatternProblemCodes[GeneralProblem + 1];  // messages for the user

  TilePatternMotif() = default;
  explicit TilePatternMotif(TilePattern::PatternTypes type);
  // The catalogues. The motif is changed, or made when there is none; motifs are replaced by new ones.
  static void getMotifForPattern(Rect2DTilePattern::DevPatternTypes_Single type, Owner<TilePatternMotif>& motif,
                                 AString& name);
  static void getMotifsForPattern(Rect2DTilePattern::DevPatternTypes_Multi type, OwnerArr<TilePatternMotif>& motifs,
                                  AString& name);

  int const (&getSeedCoord() const)[2] { return m_seed; }
  int (&getSeedCoordForWrite())[2] { return m_seed; }
  int const (&getNeighborShift(int i) const)[2] { return m_neighShift[i == 0 ? 0 : 1]; }
  int (&getNeighborShiftForWrite(int i))[2] { return m_neighShift[i == 0 ? 0 : 1]; }
  // Eight of them: whether a copy turned that way lies at each seed node (not 0), and how far from there. 0 isn't
  // turned, each next one by 45 degrees more. Between the right angles only a shear fits the grid, or, for alt45, a
  // turned tile of 1.4 times the size.
  int const (&getRotationInfo(int index) const)[3];
  int (&getRotationInfoFW(int index))[3];
  bool isAlt45() const { return m_alt45; }
  void setAlt45(bool on) { m_alt45 = on; }

  // Corners, counter-clockwise; the first isn't repeated. The setters answer false for a wrong index.
  Arr<int[2]> const& getBoundary() const { return m_boundary; }
  void setBoundary(Arr<int[2]> const& points) { m_boundary = points; }
  void setBoundarySize(int size) { m_boundary.resize(size); }
  bool setBoundaryPoint(int index, int x, int y);
  bool setBoundaryCoord(int index, bool isY, int value);
  void getBouEnvelope(int envelope[2][2]) const;  // lower and upper corner

  bool isEqual(TilePatternMotif const& other) const;
  void synchWith(TilePatternMotif const* other);  // null: as new
  // out becomes the turned tile as a motif of its own.
  void setAsRotated(TilePatternMotif& out, int index) const;

  // The first problem that keeps the motif from being a pattern
  PatternProblem isInternalyConsistent() const;
  // False: the outline crosses itself, or tiles at neighbouring nodes overlap. Both outputs may be null.
  bool checkIntersections(bool* selfIntersects, bool* neighbourOverlap) const;
  // Without the corners where a border runs straight on. False: it has no area, or turns back.
  static bool simplifyBorder(Arr<int[2]> const& in, Arr<int[2]>& out);
  // With a corner at every point of the grid that it touches. False: there was one already.
  static bool extendBoundary(Arr<int[2]> const& in, Arr<int[2]>& out);

  void dump(ADumpContext& out) const;

private:
  std::int32_t m_seed[2] = {0, 0};
  std::int32_t m_neighShift[2][2] = {{1, 0}, {0, 1}};
  std::int32_t m_rotations[8][3] = {};
  bool m_alt45 = false;
  Arr<int[2]> m_boundary;
};
