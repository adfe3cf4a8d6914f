#pragma once
#include "examples/house/model/Model.h"
#include "tests/trials/RandomModel.h"

// Everyday elements, as applications draw them, scattered over 50 x 30 feet about the origin. Each is of one kind, and
// small, so that few of them show what is wrong.
class RandomBuilding {
public:
  static constexpr int numElements = 12;
  explicit RandomBuilding(unsigned seed);
  Arr<GElement const*> getElements() const { return m_model.getElements(); }
  char const* getKind(int element) const { return m_kinds[std::size_t(element)]; }

private:
  Model m_model;
  std::vector<char const*> m_kinds;
};
