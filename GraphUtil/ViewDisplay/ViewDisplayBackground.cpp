/*
 * Makes backgrounds of a given kind. Each function starts from a default object and sets the type
 * and only the fields that belong to it. The others keep their defaults, so two backgrounds made
 * from the same arguments compare equal, although the comparison covers all fields.
 */
#include "GraphUtil/ViewDisplay/ViewDisplayBackground.h"

ViewDisplayBackground ViewDisplayBackground::createGradient(COLORREF sky, COLORREF horizon, COLORREF ground) {
  ViewDisplayBackground background;
  background.m_type = ViewDisplayBackgroundType::Gradient;
  background.m_skyColor = sky;
  background.m_backgroundColor = horizon;
  background.m_groundColor = ground;
  return background;
}

ViewDisplayBackground ViewDisplayBackground::createImage_(AString const& path,
                                                          ViewDisplayBackgroundImageFlags::Enum flags, UV offsets,
                                                          UV scales) {
  ViewDisplayBackground background;
  background.m_type = ViewDisplayBackgroundType::Image;
  background.m_imagePath = path;
  background.m_imageFlags = flags;
  background.m_bkImageOffsets = offsets;
  background.m_bkImageScales = scales;
  return background;
}

ViewDisplayBackground ViewDisplayBackground::createSky() {
  ViewDisplayBackground background;
  background.m_type = ViewDisplayBackgroundType::SunAndClouds;
  return background;
}
