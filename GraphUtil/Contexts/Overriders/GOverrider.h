#pragma once
#include "GraphUtil/Contexts/ForwardingContext.h"

class Drawer;

// Changes what a drawer sends, for as long as it lives. It puts itself in front of the drawer's context and passes
// everything on; classes derived from it change a few commands on the way. Of several on one drawer, the last one made
// is the first one destroyed. A layer makes it in drawGRepBegin and destroys it in drawGRepEnd (see GLayerAlgo), not in
// recordGRep: recordings lack what it passes on.
//
// A class that changes an attribute also overrides its getter, and answers what it was sent itself (see
// GOverriderFading::getColorNode): arrays and fillings read the present attributes and send them again. They would be
// changed twice.
class GOverrider : public gfx::ForwardingContext {
public:
  explicit GOverrider(Drawer* drawer);  // which is borrowed, and has a context
  ~GOverrider() override;
  CDC* getDC() override { return nullptr; }
protected:
  Drawer* getDrawer() const { return m_drawer; }
private:
  Drawer* m_drawer;
};
