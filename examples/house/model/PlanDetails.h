#pragma once

class Model;

// What a plan shows besides lines: hatched walls and tiled floors, which lie below everything else, ...
void addHatches(Model& model);
// The names of rooms and grid lines. They lie above the hatches.
void addLabels(Model& model, double scale);  // 48 for 1:48
