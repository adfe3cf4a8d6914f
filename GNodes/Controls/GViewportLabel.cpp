/*
 * Places a viewport's label on its sheet and describes the line under it. The label owns a clone
 * of the viewport info it was made from, and asks that clone for the rotation and for whether
 * label and line are shown. The constructor passes the finished label to the clone for setup.
 * Without an info the label has no rotation and both show queries answer false.
 */
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Placement/ViewportInfoBase.h"
#include "gensrc/Enumerations.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GViewportLabel) {
  list.base<GGroup>();
  list.version(4);
  list.member("m_viewportOffset", &GViewportLabel::m_viewportOffset);
  list.member("m_viewportStretch", &GViewportLabel::m_viewportStretch);
  list.member("m_labelLength", &GViewportLabel::m_labelLength);
  list.member("m_pViewPortInfo", &GViewportLabel::m_pViewPortInfo, gfx::Mark::NotCompared);
}

GViewportLabel::GViewportLabel() = default;
GViewportLabel::~GViewportLabel() = default;

GViewportLabel::GViewportLabel(ViewportInfoBase const& info, double const* viewportOffset, double viewportStretch,
                               double const* labelOrigin, double labelLength)
  : m_viewportStretch(viewportStretch), m_labelLength(labelLength), m_pViewPortInfo(info.clone()) {
  std::copy_n(viewportOffset, 3, m_viewportOffset);
  std::copy_n(labelOrigin, 3, m_labelOrigin);
  // The clone is handed this label, so the call comes after both copies; earlier, the two arrays
  // would still hold zeros.
  if (!m_pViewPortInfo->initializeLabel(this)) dbgCrash({"GNodes/GViewport", 156});
}

GViewportLabel::GViewportLabel(GViewportLabel const& other)
  : GGroup(other), m_viewportStretch(other.m_viewportStretch), m_labelLength(other.m_labelLength),
    m_extensionLineGStyleId(other.m_extensionLineGStyleId) {
  std::copy_n(other.m_viewportOffset, 3, m_viewportOffset);
  std::copy_n(other.m_labelOrigin, 3, m_labelOrigin);
  // Each label owns its own clone, and a null info stays null in the copy.
  if (other.m_pViewPortInfo) m_pViewPortInfo = other.m_pViewPortInfo->clone();
}

void GViewportLabel::computeTrf(Trf* trf) const {
  *trf = Trf();
  int const rotation = m_pViewPortInfo ? m_pViewPortInfo->getLabelRotation() : ViewportRotation::None;
  // The turn is about the sheet's z axis through m_viewportOffset. Counterclockwise gives plus a
  // quarter turn, and another value that isn't None gives minus a quarter turn.
  if (rotation != ViewportRotation::None)
    trf->setToRotationAtPoint({0, 0, 1}, XYZ(m_viewportOffset),
                              rotation == ViewportRotation::Counterclockwise ? gfx::quarterTurn : -gfx::quarterTurn);
  *trf = Trf::concatTrf(*trf, Trf(XYZ(m_labelOrigin)));
}

void GViewportLabel::getExtensionLine(GLine* line) const {
  double const ends[2][3] = {{0, 0, 0}, {m_labelLength, 0, 0}};
  line->setEnds(ends);
  line->setGStyleId(m_extensionLineGStyleId);
}

bool GViewportLabel::showLabel() const { return m_pViewPortInfo && m_pViewPortInfo->showLabel(); }
bool GViewportLabel::showExtensionLine() const { return m_pViewPortInfo && m_pViewPortInfo->showExtensionLine(); }
