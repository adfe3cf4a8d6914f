#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "platform/foundation/AString.h"

// An element, then tags
inline Pick pickOf(std::initializer_list<int> tags) {
  Pick pick;
  for (int const tag : tags) pick.pushTag(tag);
  return pick;
}
// Element 300 links element 77 of another document; then tags there
inline Pick linked(std::initializer_list<int> tags) {
  Pick pick(ElementId(300));
  pick.setKvoLink(ElementId(301));
  pick.pushElementId(ElementId(77));
  for (int const tag : tags) pick.pushTag(tag);
  return pick;
}
