/*
 * Checks paths for background images, by existence and by extension.
 */
#include "GraphUtil/RenderSettings/BackgroundSettings.h"
#include "platform/services/Files.h"

bool ImageBackgroundSettings::doesFileExist(AString const& path) { return FileUtil::fileExists(path); }

// The extension is compared with its dot and without case: "Sky.JPG" passes, "Sky.gif" does not.
bool ImageBackgroundSettings::isImageFile(AString const& path) {
  AString extension;
  FileUtil::Split(path, nullptr, nullptr, &extension);
  auto const is = [&](char const* known) { return extension.compareNoCase(known) == 0; };
  return is(".bmp") || is(".jpg") || is(".jpeg") || is(".png") || is(".tif");
}
