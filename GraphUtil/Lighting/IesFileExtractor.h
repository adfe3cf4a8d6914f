#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Owner.h"

class RenderingAsset;

// Renderers read how a lamp spreads its light from a file in the IES format. A light's asset has the text of the file,
// or only its name. This finds or writes the file:
//   IesFileExtractor extractor(light);
//   if (!extractor.extractCachedIesFile(folder)) extractor.extractSysIesFile();
//   Owner<RenderingAsset> const named = extractor.createLightAsset(light);
class IesFileExtractor {
public:
  explicit IesFileExtractor(RenderingAsset const* light);  // must outlive the extractor, unchanged
  // Writes the light's text into the folder, under the name that it has. A file of another light stays.
  bool extractCachedIesFile(AString const& folder);
  bool extractSysIesFile();  // looks for the file in Options::iesFilePath
  // A copy of the asset that names the file; null when none was found or written
  Owner<RenderingAsset> createLightAsset(RenderingAsset const* light) const;

private:
  AString const* m_text;      // null: the light has none
  AString const* m_fileName;  // the same
  AString m_path;
};
