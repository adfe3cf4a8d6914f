/*
 * Builds the walls as one body from the tables of walls, windows and doors.
 */
#include "examples/house/model/Walls.h"
#include "examples/house/bodies/Blocks.h"

Owner<Body> makeWalls(double height, double sill, double head) {
  std::vector<Block> blocks, gaps;
  for (Rect const& r : walls) blocks.push_back({{r.x0, r.y0, 0}, {r.x1, r.y1, height}});
  for (Rect const& r : windows) gaps.push_back({{r.x0, r.y0, sill}, {r.x1, r.y1, head}});
  // Doors start at the floor, so sill raises only the windows.
  for (Door const& door : doors) gaps.push_back({{door.gap.x0, door.gap.y0, 0}, {door.gap.x1, door.gap.y1, head}});
  return join(blocks, gaps, Trf());
}
