/*
 * Builds the one table from which a model takes its looks: line styles by category, then materials
 * by number. Walls stand out with 6 where openings and stairs have 2 and the rest 1.
 */
#include "examples/house/model/PlanStyles.h"

// Material ids must be the values of HouseMaterial, because bodies and terrain refer to them by
// ElementId. A new enumerator needs an entry here as well. Glass alone has a further value after
// its colour.
StyleSettings makePlanStyles() {
  return makeStyles(
      {
          {OST_Walls, "Walls", 6, 0x202020},
          {OST_Windows, "Windows", 2, 0x202020},
          {OST_Doors, "Doors", 2, 0x202020},
          {OST_Stairs, "Stairs", 2, 0x404040},
          {OST_Furniture, "Furniture", 1, 0x907060},
          {OST_PlumbingFixtures, "Plumbing fixtures", 1, 0xA06030},
          {OST_Planting, "Planting", 1, 0x60A060},
          {OST_Parking, "Parking", 1, 0x808080},
          {OST_Site, "Site", 1, 0x909090, dashedLines},
          {OST_Topography, "Terrain", 1, 0xB0B0B0},
          {OST_Grids, "Grids", 1, 0x3030C0, dashDotLines},
          {OST_GridHeads, "Grid heads", 1, 0x3030C0},
          {OST_Ceilings, "Ceilings", 1, 0x0000FF},
          {OST_WallsProjectionOutlines, "Walls in the distance", 1, 0x303030},
      },
      {
          {ElementId(Plaster), "Plaster", 0xD8ECF4},
          {ElementId(Tiles), "Tiles", 0x4060B0},
          {ElementId(Timber), "Timber", 0x6090B8},
          {ElementId(Stone), "Stone", 0xC0C8C8},
          {ElementId(Glass), "Glass", 0xE0C8A0, 0.6f},
          {ElementId(Lawn), "Lawn", 0x80B890},
          {ElementId(CutOpen), "Cut open", 0x484848},
      });
}
