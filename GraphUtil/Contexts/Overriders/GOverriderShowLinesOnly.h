#pragma once
#include "GraphUtil/Contexts/Overriders/GOverrider.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"

namespace gfx {

// A view of lines only: faces show no more than that they hide what is behind them. Each element is drawn five times,
// with one of these in front of the context. Afterwards the context has the z-buffer state that it had before.
class LinesOnlyPass : public GOverrider {
public:
  LinesOnlyPass(Drawer* drawer, int pass);  // 0 ... 4
  ~LinesOnlyPass() override;
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override;
private:
  int const m_pass;
  GZBufferAttrRenderNode const m_former;
};

}

// The passes by their names: the second draws the faces, the others the lines.
class GOverriderShowLinesOnly1 : public gfx::LinesOnlyPass {
public:
  explicit GOverriderShowLinesOnly1(Drawer* drawer) : LinesOnlyPass(drawer, 0) {}
};
class GOverriderShowLinesOnly2 : public gfx::LinesOnlyPass {
public:
  explicit GOverriderShowLinesOnly2(Drawer* drawer) : LinesOnlyPass(drawer, 1) {}
};
class GOverriderShowLinesOnly3 : public gfx::LinesOnlyPass {
public:
  explicit GOverriderShowLinesOnly3(Drawer* drawer) : LinesOnlyPass(drawer, 2) {}
};
class GOverriderShowLinesOnly4 : public gfx::LinesOnlyPass {
public:
  explicit GOverriderShowLinesOnly4(Drawer* drawer) : LinesOnlyPass(drawer, 3) {}
};
class GOverriderShowLinesOnly5 : public gfx::LinesOnlyPass {
public:
  explicit GOverriderShowLinesOnly5(Drawer* drawer) : LinesOnlyPass(drawer, 4) {}
};
