#pragma once

// What the application's drawing back end keeps with the display manager. Owned there, never asked.
class GDriverSpecificData {
public:
  virtual ~GDriverSpecificData() = default;
};
