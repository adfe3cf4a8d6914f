/*
 * Registers the control base class, which stores no members of its own, and defines the shared
 * scaling switch, initially off.
 */
#include "GNodes/Controls/GControl.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GControl) { list.base<GNode>(); }

constinit std::atomic<bool> UseOldScalingOfControls{false};
