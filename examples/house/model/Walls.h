#pragma once
#include "examples/house/bodies/Body.h"

// The walls of the house, and what is cut into them, in feet: for the plan and for the bodies.

struct Rect {
  double x0, y0, x1, y1;
  bool contains(double x, double y) const { return x0 < x && x < x1 && y0 < y && y < y1; }
};

inline constexpr Rect walls[] = {
    {0, 0, 46, 1},
    {0, 31, 46, 32},
    {0, 0, 1, 32},
    {45, 0, 46, 32},  // outside
    // Inside
    {22.6, 1, 23, 31},
    {30, 1, 30.4, 31},
    {1, 17, 22.6, 17.4},
    {30.4, 13, 45, 13.4},
    {30.4, 20, 45, 20.4},
    {38.4, 13.4, 38.8, 20},
};

inline constexpr Rect windows[] = {{4, 0, 10, 1},        {13, 0, 19, 1},    {34, 0, 41, 1}, {9, 31, 15, 32},
                                   {34, 31, 41, 32},     {0, 6, 1, 12},     {0, 21, 1, 27}, {45, 4, 46, 9},
                                   {45, 14.4, 46, 17.4}, {45, 23.4, 46, 28}};

// A door hangs at a corner of its gap in the wall. Closed it points to closedAngle, open a quarter turn left or right
// of that.
struct Door {
  Rect gap;
  double x, y, closedAngle, openAngle;
};
inline constexpr Door doors[] = {
    {{25, 0, 28.4, 1}, 25, 1, 0, 90},               // the front door
    {{22.6, 10, 23, 13}, 22.6, 13, 270, 180},       // living room
    {{22.6, 18, 23, 21}, 22.6, 18, 90, 180},        // kitchen
    {{30, 8.6, 30.4, 11.6}, 30.4, 11.6, 270, 360},  // bedroom
    {{30, 14.6, 30.4, 17.2}, 30.4, 14.6, 90, 0},    // bathroom
    {{40.6, 13, 43.4, 13.4}, 43.4, 13, 180, 270},   // dressing room
    {{30, 21, 30.4, 24}, 30.4, 21, 90, 0},          // children
    {{3, 31, 6.2, 32}, 6.2, 31, 180, 270},          // garden
};

// One body, for they were built together. sill and head: of the windows; doors are as high
Owner<Body> makeWalls(double height, double sill, double head);
// What a plan shows of them: as if cut through between sill and head, and very low
inline Owner<Body> makeWallsInPlan() { return makeWalls(0.01, -1, 1); }
