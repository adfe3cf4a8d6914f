#pragma once
#include <cstddef>
#include <functional>
class AString;

struct AutoName {
  static AString installedDirectory();  // folder of the platform library
  // For logs and dumps: the user's own, in the system's temporary folder. Made when missing
  static AString journalDirectory();
  // Makes a new, empty file: baseName.extension, or baseName-2.extension ... when that exists. The extension may come
  // with its dot. Empty answer: it can't be made. Made exclusively, so two processes never get the same file.
  static AString newFile(AString const& folder, AString const& baseName, AString const& extension);
};

struct FileUtil {
  static bool fileExists(AString const& path);  // a file, not a folder
  // "a/b.ies" -> "a/", "b", ".ies"; any pointer may be null
  static void Split(AString const& path, AString* folder, AString* baseName, AString* extension);
  // Replaces the file by what `write` puts into the one whose path it gets. When that fails, the old file is still
  // there
  static bool replaceFile(AString const& path, std::function<bool(char const* path)> const& write);
  static bool memoryToFile(AString const& path, void const* data, std::size_t bytes);
};
