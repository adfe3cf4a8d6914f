/*
 * Registers the filter class at run time and puts filters in asking order: willParse 2, 3, 2
 * becomes 3, 2, 2.
 */
#include "GraphUtil/Drawer/DrawFilter.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(DrawFilter, AObject);

void prioritizeDrawFilterArray(Arr<DrawFilter const*>* filters) {
  std::stable_sort(filters->begin(), filters->end(),
                   [](DrawFilter const* a, DrawFilter const* b) { return a->willParse() > b->willParse(); });
}
