#pragma once

class Model;

// The house as it stands on its lawn: walls with windows and doors, floor, roof, and a porch with two columns.
void addBodies(Model& model);
