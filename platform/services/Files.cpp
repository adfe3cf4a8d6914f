/*
 * Turns AString paths into UTF-8 with forward slashes, finds the folders for installed and
 * temporary files, and creates, splits and replaces files. Creating a file is the claim on its
 * name: newFile opens exclusively, and replaceFile takes such a file beside the target, has it
 * filled and renames it over the target. memoryToFile is replaceFile with a plain write.
 */
#include "platform/services/Files.h"
#include "platform/foundation/AString.h"
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <fcntl.h>
#include <filesystem>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// Paths come from files of other systems.
std::string toPath(AString const& text) {
  std::string path = text.toUtf8();
  for (char& c : path)
    if (c == '\\') c = '/';
  return path;
}

std::string asFolder(std::string path) {
  // An empty path stays empty; with a slash it would become the root folder.
  if (!path.empty() && path.back() != '/') path += '/';
  return path;
}

// Others may write into the temporary folder, so a folder that is there already may be theirs.
bool isOwnFolder(std::string const& path) {
  struct stat status;
  // lstat doesn't follow links, so a link that somebody else put there isn't taken for a folder.
  // 022 are the write bits of group and others.
  return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid() &&
         !(status.st_mode & 022);
}

std::string makeJournalDirectory() {
  std::error_code error;
  std::filesystem::path const temporary = std::filesystem::temp_directory_path(error);
  std::string path = asFolder(error ? "/tmp" : temporary.string()) + "graphics-" + std::to_string(getuid());
  // The result doesn't matter: the folder usually exists already, and the check below decides
  // whether it can be used.
  mkdir(path.c_str(), 0700);
  if (isOwnFolder(path)) return path;
  path += "-XXXXXX";
  // mkdtemp writes the name it has chosen over the six X in place, so path then holds the real
  // folder.
  return mkdtemp(path.data()) ? path : std::string();
}

}

AString AutoName::installedDirectory() {
  static std::string const folder = [] {
    Dl_info library{};
    static char const here = 0;
    std::error_code error;
    // The address of a variable in this library leads dladdr to the library's own file, wherever
    // it was loaded from.
    if (!dladdr(&here, &library)) return std::string();
    return asFolder(std::filesystem::canonical(library.dli_fname, error).parent_path().string());
  }();
  return AString(folder.c_str());
}

AString AutoName::journalDirectory() {
  static std::mutex lock;
  static std::string path;
  std::lock_guard const guard(lock);
  if (!isOwnFolder(path)) path = makeJournalDirectory();  // the first time, or somebody has tidied up
  return AString(asFolder(path).c_str());
}

AString AutoName::newFile(AString const& folder, AString const& baseName, AString const& extension) {
  std::string const start = asFolder(toPath(folder)) + toPath(baseName);
  std::string end = extension.toUtf8();
  if (!end.empty() && end[0] != '.') end = "." + end;
  for (int number = 1;; ++number) {
    std::string const path = start + (number > 1 ? "-" + std::to_string(number) : "") + end;
    int const file = open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666);
    if (file >= 0) {
      close(file);
      return AString(path.c_str());
    }
    // Only a taken name leads to the next number. Any other error, such as a missing folder, would
    // come back for every number and the loop would never end.
    if (errno != EEXIST) return {};
  }
}

bool FileUtil::fileExists(AString const& path) {
  std::error_code error;
  return std::filesystem::is_regular_file(toPath(path), error);
}

void FileUtil::Split(AString const& path, AString* folder, AString* baseName, AString* extension) {
  std::string const text = toPath(path);
  // rfind answers npos when there is no slash, and npos + 1 wraps around to 0.
  std::size_t const name = text.rfind('/') + 1;  // 0 when there is no folder
  std::size_t const dot = text.rfind('.');
  // A dot in the folder doesn't count: in "a.b/c" the dot is at 1 and the name starts at 4, so the
  // extension is empty.
  std::size_t const end = dot != text.npos && dot >= name ? dot : text.size();
  if (folder) *folder = AString(text.substr(0, name).c_str());
  if (baseName) *baseName = AString(text.substr(name, end - name).c_str());
  if (extension) *extension = AString(text.substr(end).c_str());
}

bool FileUtil::replaceFile(AString const& path, std::function<bool(char const* path)> const& write) {
  namespace fs = std::filesystem;
  std::error_code error;
  fs::path target = fs::canonical(toPath(path), error);  // a link stays, and what it leads to is replaced
  if (error) target = toPath(path);
  fs::file_status const former = fs::status(target, error);
  std::string beside;
  // Renaming needs rights to the folder only, so without the access test a write-protected file
  // would be replaced all the same.
  if (!fs::exists(former) || (fs::is_regular_file(former) && access(target.c_str(), W_OK) == 0))
    beside =
        AutoName::newFile(AString(target.parent_path().c_str()), AString(target.filename().c_str()), "part").toUtf8();
  if (beside.empty()) return write(target.c_str());  // a device, or protected, as the folder may be

  struct Part {
    std::string const& path;
    bool isRenamed = false;
    // Removes the unfinished file on each way out before the rename, also when write throws.
    ~Part() {
      if (!isRenamed) unlink(path.c_str());
    }
  } part{beside};
  if (!write(beside.c_str())) return false;
  // Before the rename, so that the new content doesn't appear under the old name with the
  // permissions of a fresh file.
  if (fs::exists(former)) fs::permissions(beside, former.permissions(), error);
  return part.isRenamed = std::rename(beside.c_str(), target.c_str()) == 0;
}

bool FileUtil::memoryToFile(AString const& path, void const* data, std::size_t bytes) {
  return replaceFile(path, [=](char const* name) {
    std::FILE* const file = std::fopen(name, "wb");
    if (!file) return false;
    bool const written = std::fwrite(data, 1, bytes, file) == bytes;
    // fclose comes first so that the file is closed after a short write too. Buffered data may
    // fail only here.
    return std::fclose(file) == 0 && written;
  });
}
