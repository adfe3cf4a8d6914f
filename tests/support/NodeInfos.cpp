/*
 * Lists what is stored of each test info: the base class's members, and for SheetViewport its
 * rotation as well.
 */
#include "tests/support/NodeInfos.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(TestInstInfo) { list.base<InstInfoBase>(); }
DEFINE_STORED_CLASS(TestImageInfo) { list.base<ImageInfoBase>(); }
DEFINE_STORED_CLASS(TestPointCloudInfo) { list.base<PointCloudInfoBase>(); }
DEFINE_STORED_CLASS(SheetViewport) {
  list.base<ViewportInfoBase>();
  list.member("m_rotation", &SheetViewport::m_rotation);
}
