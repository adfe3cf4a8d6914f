#pragma once
#include "examples/house/bodies/Body.h"
#include <span>

struct Block {  // parallel to the axes
  XYZ low, high;
  bool contains(XYZ const& p) const {
    return low.x < p.x && p.x < high.x && low.y < p.y && p.y < high.y && low.z < p.z && p.z < high.z;
  }
};

// One body of all blocks, without what lies in the gaps: walls that were built together, with their doors and windows.
Owner<Body> join(std::span<Block const> blocks, std::span<Block const> gaps, Trf const& place);
