#include "platform/geometry/Outline.h"
#include "platform/objects/MemberList.h"

// These consist of numbers and are stored as such (PlainNumbers in StoredAs.h): there is nothing to list.
DEFINE_STORED_CLASS(ElementId) {}
DEFINE_STORED_CLASS(XYZ) {}
DEFINE_STORED_CLASS(Outline) {}
