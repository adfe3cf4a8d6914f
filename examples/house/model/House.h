#pragma once
#include "examples/house/model/Model.h"

// What a plan shows of a house: 46 x 32 feet, with a garden of 70 x 62 around it
void addHouse(Model& model, Trf const& place);
