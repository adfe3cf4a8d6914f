#include "GraphUtil/Lighting/IesFileExtractor.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Files.h"
#include "platform/services/Options.h"
#include "platform/services/RenderingAsset.h"
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

constexpr char const* source = "GraphUtil/IesFileExtractor";

// Where a profile of that name lies in the folder, whatever folder the name itself speaks of. Empty without either
std::string pathIn(AString folder, AString const* fileName) {
  AString name;
  if (fileName) FileUtil::Split(*fileName, nullptr, &name, nullptr);
  if (folder.empty() || name.empty()) return "";
  folder.replace(u'\\', u'/');
  return std::filesystem::path(folder.toUtf8()) / (name.toUtf8() + ".ies");
}

// As renderers expect it: 16-bit units, without a mark before them
std::string_view bytesOf(AString const& text) {
  return {reinterpret_cast<char const*>(text.c_str()), std::size_t(text.size()) * sizeof(char16_t)};
}

bool holds(std::string const& path, std::string_view bytes) {
  std::ifstream file(path, std::ios::binary);
  std::ostringstream content;
  return file && content << file.rdbuf() && content.view() == bytes;
}

}

IesFileExtractor::IesFileExtractor(RenderingAsset const* light)
  : m_text(light->find<AString>("lightProfileCacheData")), m_fileName(light->find<AString>("lightProfileFileName")) {}

bool IesFileExtractor::extractCachedIesFile(AString const& folder) {
  m_path = {};
  if (!m_text || m_text->empty()) return false;
  std::string_view const bytes = bytesOf(*m_text);
  std::string const wanted = pathIn(folder, m_fileName);
  std::error_code error;
  bool const isTaken = wanted.empty() || std::filesystem::exists(wanted, error);
  if (isTaken && holds(wanted, bytes)) {
    m_path = AString(wanted.c_str());
    return true;
  }

  // Written under a name of its own, so that nobody finds half a file
  AString const written = AutoName::newFile(folder, "OrlixIES", ".ies");
  if (written.empty()) {
    dbgWarn(8, source, "Failed to create a temp IES file");
    return false;
  }
  std::filesystem::path const file = written.toUtf8();
  if (!FileUtil::memoryToFile(written, bytes.data(), bytes.size())) {
    dbgWarn(8, source, "Failed to save IES data");
    std::filesystem::remove(file, error);
    return false;
  }
  m_path = written;
  if (isTaken) return true;
  // A link, as renaming would replace what another light has put there meanwhile
  std::filesystem::create_hard_link(file, wanted, error);
  if (error) return true;
  m_path = AString(wanted.c_str());
  std::filesystem::remove(file, error);
  return true;
}

bool IesFileExtractor::extractSysIesFile() {
  std::string const path = pathIn(getOptions().iesFilePath, m_fileName);
  m_path = FileUtil::fileExists(AString(path.c_str())) ? AString(path.c_str()) : AString();
  return !m_path.empty();
}

Owner<RenderingAsset> IesFileExtractor::createLightAsset(RenderingAsset const* light) const {
  if (m_path.empty()) return nullptr;
  Owner<RenderingAsset> copy = light->clone();
  copy->set("lightProfileFileName", m_path);
  return copy;
}
