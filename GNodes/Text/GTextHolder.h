#pragma once
#include "GNodes/Tree/NodeHolder.h"

class GText;

class GTextHolder : public gfx::NodeHolder<GText> {
public:
  GText const* getText() const { return getNode(); }
};
using GTextHolderConst = gfx::NodeHolderConst<GTextHolder, GText>;
using GTextHolderOwner = gfx::NodeHolderOwner<GTextHolder, GText>;
