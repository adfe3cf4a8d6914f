/*
 * Manages an image node's own info object, which holds the placement as well as the image.
 */
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GImage) {
  list.base<GNode>();
  list.version(2);
  list.member("m_imageInfo", &GImage::m_imageInfo);
}

GImage::GImage() = default;
GImage::GImage(ImageInfoBase const* info) : m_imageInfo(info ? info->clone() : nullptr) {}
GImage::~GImage() = default;

// The constructor clones the info, so moving the copy leaves this node where it is.
Owner<GImage> GImage::copy() const { return Owner<GImage>(new GImage(m_imageInfo.get())); }

void GImage::transform(Trf const& trf) {
  if (!m_imageInfo) return;
  // The new transform goes on the left: it acts after the present placement.
  Trf* const placement = m_imageInfo->getTrfForWrite();
  *placement = Trf::concatTrf(trf, *placement);
}
