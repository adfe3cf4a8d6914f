#pragma once
#include <cmath>

class Model;

// The house as it stands on its lawn: walls with windows and doors, floor, roof, and a porch with two columns.
// cut: the height where a section opens the house. Its bodies end there, closed as by a modeller, and the roof is gone
void addBodies(Model& model, double cut = INFINITY);
