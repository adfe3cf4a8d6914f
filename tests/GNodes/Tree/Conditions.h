/*
 * Makes test data for a named view or for a view direction, and turns a filter's conditions into
 * text so that whole lists can be compared as strings.
 */
#pragma once
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/geometry/Trf.h"
#include "tests/support/Dumped.h"
#include <algorithm>

// The application's view is the only one that may name itself to the test data.
class DBView {
public:
  static void mark(GFilterTestData& data, ElementId id) { data.setDBViewId(FriendOf<DBView>(), id); }
};

inline GFilterTestData inView(ElementId id) {
  GFilterTestData data;
  DBView::mark(data, id);
  return data;
}

inline GFilterTestData viewing(ViewType type, XYZ const& dir, XYZ const& cutPlaneOrigin = {}, bool useCutRep = true) {
  // The level is Fine, and with neither overrides nor styles nothing can change it.
  return GFilterTestData(type, dir.data(), cutPlaneOrigin.data(), useCutRep, ViewDetailLevel::Fine, nullptr, nullptr);
}

inline Arr<double[3]> points(std::initializer_list<XYZ> list) {
  Arr<double[3]> arr;
  // A point takes three doubles of its own, in the order of the list.
  for (XYZ const& p : list) std::copy_n(p.data(), 3, *arr.extend());
  return arr;
}

inline std::string conditions(GFilter const& filter) {
  std::string text;
  // The dumps follow each other in the filter's order, without a separator, as each ends with a
  // space of its own.
  for (auto const& condition : filter.getConditions()) text += dumped(*condition);
  return text;
}
