/*
 * Gathers the raster, placement and size of an image in the model. A failed check leaves the
 * constructor early with a warning, the pointers null and the sizes 0.
 */
#include "GraphUtil/Contexts/GContextImageDrawInfo.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/RasterImage.h"

GContextImageDrawInfo::GContextImageDrawInfo(GImage const& image, MFCView* view, ObjectType type,
                                             ViewportRotation::Enum rotation)
  : m_objectType(type), m_rotation(rotation) {
  if (!image.hasImageInfo()) {
    dbgWarn(8, "GraphUtil/GContextDefs", "Lost information for raster image.  Image will not display");
    return;
  }
  ImageInfoBase const& info = image.getImageInfo();
  // Preparation for this view comes before the raster is asked for and checked.
  info.prepareImage(view);
  ARasterImage* const raster = info.getRasterImage();
  if (!raster || raster->getWidth() == 0 || raster->getHeight() == 0) {
    dbgWarn(8, "GraphUtil/GContextDefs", "Can not access image.  Image will not display");
    return;
  }
  // Set only after all checks, so a non-null image comes with its transform, vectors and size.
  m_image = raster;
  m_trf = &info.getTrf();
  info.getOrient(m_baseVector.data(), m_upVector.data());
  m_width = info.getWidth();
  m_height = info.getHeight();
}
