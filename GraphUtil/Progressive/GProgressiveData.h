#pragma once

class ZUVQuery;

// What a progressive task offers to code that finds it by its key.
class GProgressiveData {
public:
  virtual ~GProgressiveData() = default;
};

class GPointCloudProgressiveData : public GProgressiveData {
public:
  ZUVQuery* query = nullptr;  // borrowed
};
