#pragma once

// What a rendering context keeps with an imposter's drawing command.
class GImposterData {
public:
  virtual ~GImposterData() = default;
};
