#pragma once

class GProgressiveData;
class GProgressiveKey;

// Work whose results come in over time, such as the points of a cloud. GProgressiveManager::addTask takes it over.
class GProgressiveTaskBase {
public:
  virtual ~GProgressiveTaskBase() = default;
  virtual GProgressiveKey const& getKey() const = 0;
  virtual GProgressiveData* getData() = 0;
  void endTask();  // deletes it
};
