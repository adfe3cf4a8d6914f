#pragma once
#include <cstdint>

class TilePatternMotif;

// Finds the nodes of a motif that matter for a part of the grid, without looking at the others:
//   TilePatternMotifIter nodes;
//   for (nodes.init(motif, region, TilePatternMotifIter::TilesTouching); nodes.getSeed(x, y); nodes.increment()) ...
class TilePatternMotifIter {
public:
  enum IterationPurpose : int {
    SeedOnly,       // only the seed, wherever it lies
    TilesInside,    // nodes whose tile lies in the region
    TilesTouching,  // nodes whose tile meets it
    NodesInside     // nodes that lie in it themselves
  };
  // region: lower and upper corner, both inside. False: it has no area, or no node.
  bool init(TilePatternMotif const& motif, int const region[2][2], IterationPurpose purpose);
  bool isDone() const { return m_done || m_state != Running; }
  bool getSeed(int& x, int& y) const;  // false: done
  void increment();
  void reset();  // to the first node

private:
  enum State : int { Unset, Running, NoNodes };
  bool startRun(std::int64_t const (&step)[2]);
  bool findLine();
  State m_state = Unset;
  bool m_done = false;
  std::int64_t m_seed[2] = {0, 0}, m_low[2] = {0, 0}, m_high[2] = {0, 0}, m_current[2] = {0, 0}, m_start[2] = {0, 0};
  // Mostly the nodes lie on parallel lines that follow each other along one axis, m_across.
  int m_across = 0;
  std::int64_t m_step[2] = {1, 1};  // along both axes: from line to line, and from node to node
  std::int64_t m_skew = 0;          // by which a line's nodes are moved against those of the line before
  bool m_isRun = false;             // but they may also lie in one row, m_step apart
};
