#pragma once

class Model;

// What a plan shows besides lines: hatched walls and tiled floors, which lie below everything else, ...
void addHatches(Model& model);
// ... and the names of rooms and grid lines, which lie above it.
void addLabels(Model& model, double scale);  // 48 for 1:48
