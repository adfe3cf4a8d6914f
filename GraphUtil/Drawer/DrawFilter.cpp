#include "GraphUtil/Drawer/DrawFilter.h"

void prioritizeDrawFilterArray(Arr<DrawFilter const*>* filters) {
  std::stable_sort(filters->begin(), filters->end(), [](DrawFilter const* a, DrawFilter const* b) { return a->willParse() > b->willParse(); });
}
