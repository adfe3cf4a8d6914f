/*
 * Numbers the house's materials from 1, as ids for its styles.
 */
#pragma once
#include "examples/house/views/Styles.h"

enum HouseMaterial { Plaster = 1, Tiles, Timber, Stone, Glass, Lawn, CutOpen };

StyleSettings makePlanStyles();  // of the house
