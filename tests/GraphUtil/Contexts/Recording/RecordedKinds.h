#pragma once
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include <string>

// What was recorded, as names: "Color Line InstanceEnd"
inline std::string recordedKinds(GRenderNodeStorage const& storage) {
  std::string names;
  ConstGRenderNodeIterator nodes(storage);
  while (GRenderNode const* node = nodes.next())
    names += (names.empty() ? "" : " ") + std::string(gfx::renderNodeKinds[node->getType()].name + 4);
  return names;
}
