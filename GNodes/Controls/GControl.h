#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"
#include <atomic>

struct Trf;

// Something on the canvas that runs a command when it is clicked or dragged. The command stands in the node's record.
class GControl : public GNode {
public:
  DECLARE_GNODE_CLASS(GControl);
  GControl(CoreId command, bool dblClk) { setControlCommand(command, dblClk); }
  virtual Owner<GControl> copy() const = 0;
  virtual void transform(Trf const& trf) = 0;
protected:
  GControl() = default;
  GControl(GControl const&) = default;
};

// On while a journal is played that was recorded when symbols had another size. Whoever plays it sets it.
extern std::atomic<bool> UseOldScalingOfControls;
inline bool useOldScalingOfControls() { return UseOldScalingOfControls; }
