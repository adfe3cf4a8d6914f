/*
 * Computes the box around a viewport from its own copy of the viewport info and an optional extra
 * outline, and places the stretch handles on the corners. The constructor calls computeOutline
 * itself, so the offset, stretch, info and extra box have to be set before the handles are made.
 */
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Placement/ViewportInfoBase.h"
#include "platform/geometry/Outline.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GViewportBox) {
  list.base<GGroup>();
  list.version(3);
  list.member("m_viewportOffset", &GViewportBox::m_viewportOffset);
  list.member("m_viewportStretch", &GViewportBox::m_viewportStretch);
  list.member("m_showStretchHandles", &GViewportBox::m_showStretchHandles);
  list.member("m_oExtraBox", &GViewportBox::m_oExtraBox);
  list.member("m_pViewPortInfo", &GViewportBox::m_pViewPortInfo, gfx::Mark::NotCompared);
}

// Defined here and not in the header, where the types held by the owners are merely declared and
// couldn't be deleted.
GViewportBox::GViewportBox() = default;
GViewportBox::~GViewportBox() = default;

GViewportBox::GViewportBox(ViewportInfoBase const& info, double const* viewportOffset, bool showStretchHandles,
                           double viewportStretch, Outline const& extraBox)
  : m_viewportStretch(viewportStretch), m_showStretchHandles(showStretchHandles), m_pViewPortInfo(info.clone()) {
  std::copy_n(viewportOffset, 3, m_viewportOffset);
  if (extraBox.isNonEmpty()) m_oExtraBox = new Outline(extraBox);
  setTag(1);
  if (!showStretchHandles) return;
  Outline box;
  computeOutline(&box);
  // The low bit of the corner picks x and the next one y: corner 1 takes box[1].x with box[0].y,
  // corner 2 the reverse.
  for (int corner = 0; corner < 4; ++corner) {
    Owner<GBitmap> handle = info.createStretchHandle(corner);
    // The info may decline a handle, which leaves that corner without one.
    if (!handle) continue;
    handle->setCoord(XYZ(box[corner % 2].x, box[corner / 2].y, box[0].z).data());
    // The group takes over the handle, hence the release.
    attachSubNode(handle.release(), -1);
  }
}

// The extra box and the info are duplicated, so the two boxes share neither and can be destroyed
// independently.
GViewportBox::GViewportBox(GViewportBox const& other)
  : GGroup(other), m_viewportStretch(other.m_viewportStretch), m_showStretchHandles(other.m_showStretchHandles) {
  std::copy_n(other.m_viewportOffset, 3, m_viewportOffset);
  if (other.m_oExtraBox) m_oExtraBox = new Outline(*other.m_oExtraBox);
  if (other.m_pViewPortInfo) m_pViewPortInfo = other.m_pViewPortInfo->clone();
}

void GViewportBox::computeOutline(Outline* outline) const {
  outline->makeEmpty();
  // A box whose info is missing still covers its extra box.
  if (m_pViewPortInfo) m_pViewPortInfo->computeOutline(m_viewportOffset, m_viewportStretch, outline);
  if (m_oExtraBox) outline->addOutline(*m_oExtraBox);
  outline->addMargin(0.01);
}

bool GViewportBox::showOutline() const { return m_pViewPortInfo && m_pViewPortInfo->showOutline(); }
