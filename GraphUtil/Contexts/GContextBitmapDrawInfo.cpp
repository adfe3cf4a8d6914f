/*
 * Describes a built-in bitmap for drawing: its type gives the resource id, whose pixels are loaded
 * into the object itself, which is an image too. Position, hotspot and size are read just after a
 * successful load; on failure getImage stays null.
 */
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GNodes/Controls/GBitmap.h"
#include "platform/services/Resources.h"

// A new type counts as ordinary until it is listed here.
bool GContextBitmapDrawInfo::isSpecialType(BitmapType::Enum type) {
  switch (type) {
  case BitmapType::Bitmap_Graphics_Drag:
  case BitmapType::Bitmap_Graphics_DragSmall:
  case BitmapType::Bitmap_Graphics_FilledSquare:
  case BitmapType::Bitmap_Graphics_OpenCircle:
  case BitmapType::Bitmap_Graphics_Warning:
  case BitmapType::Bitmap_Graphics_OverridePart:
  case BitmapType::Bitmap_Graphics_FabRotate:
  case BitmapType::Bitmap_Graphics_FabReconnect:
  case BitmapType::Bitmap_Graphics_FabRotateReverse:
  case BitmapType::Bitmap_Graphics_FlipInCanvas:
  case BitmapType::Bitmap_Graphics_FabConnectHost:
  case BitmapType::Bitmap_Graphics_FabDisconnectHost:
  case BitmapType::Bitmap_Graphics_FabExpandRotate:
  case BitmapType::Bitmap_Graphics_FabRoutePrevious:
  case BitmapType::Bitmap_Graphics_FabRouteNext:
  case BitmapType::Bitmap_Graphics_FabRouteFlipEnd:
  case BitmapType::Bitmap_Graphics_FabRouteFinish:
  case BitmapType::Bitmap_Graphics_FabRouteCancel:
  case BitmapType::Bitmap_Graphics_FabReposition:
  case BitmapType::Bitmap_Graphics_Connector: return true;
  default: return false;
  }
}

GContextBitmapDrawInfo::GContextBitmapDrawInfo(GBitmap const& bitmap, ViewportRotation::Enum rotation)
  : m_rotation(rotation), m_specialType(isSpecialType(bitmap.getBitmapType())) {
  ResourceId const id = BitmapType::getIdFromType(bitmap.getBitmapType());
  // Stays 0, and the bitmap so without full alpha, if the query writes nothing.
  int bitsPerPixel = 0;
  ResourceSelector::getOriginalBitmapInfo(id, nullptr, nullptr, &bitsPerPixel);
  m_fullAlpha = bitsPerPixel == 32;
  if (!ResourceSelector::loadImage(id, this) || !getValid()) return;
  // The pointer leads to this very object, so a copy would refer to the pixels of the original;
  // that is why copying is deleted.
  m_image = this;
  bitmap.getCoord(m_position.data());
  bitmap.getHotspot(m_offset.data());
  bitmap.getSize(m_size.data());
}
