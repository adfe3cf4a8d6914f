/*
 * Checks path and file helpers, profile and resource lookups, and the registries of listeners,
 * memory hooks, extensions, services and modules. The file tests work on real files in a folder
 * that the fixture creates and removes, while two tests put a file beside the installed library
 * and delete it again. Many service tests let a scope end and then look at the registry once more,
 * because the lifetime of a registering object decides what can still be found.
 */
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "platform/foundation/Events.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Extensions.h"
#include "platform/services/Files.h"
#include "platform/services/MemoryPressure.h"
#include "platform/services/Options.h"
#include "platform/services/Resources.h"
#include "platform/services/Services.h"
#include "tests/support/HostTest.h"
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace {

class Files : public HostTest {
protected:
  // The folder's initialiser runs before this body, so the path is ready here. The process id in
  // it keeps test runs at the same time apart.
  Files() { std::filesystem::create_directories(folder.toUtf8()); }
  ~Files() override { std::filesystem::remove_all(folder.toUtf8()); }
  AString const folder = AutoName::journalDirectory() + AString::format("test-%d/", int(getpid()));
};

TEST_F(Files, SplitsPaths) {
  // Backslashes come out as slashes, and only the last dot behind the last slash begins an
  // extension. So C:\a.b\c has none, b.tar.gz splits into b.tar and .gz, and a/.ies has an empty
  // name.
  struct {
    char const *path, *folder, *name, *extension;
  } const cases[] = {{"a/b.ies", "a/", "b", ".ies"},
                     {"C:\\a.b\\c", "C:/a.b/", "c", ""},
                     {"b.tar.gz", "", "b.tar", ".gz"},
                     {"a/", "a/", "", ""},
                     {"", "", "", ""},
                     {"a/.ies", "a/", "", ".ies"},
                     {"ü/é.ß", "ü/", "é", ".ß"}};
  for (auto const& c : cases) {
    AString folder, name, extension;
    FileUtil::Split(c.path, &folder, &name, &extension);
    EXPECT_EQ(folder.toUtf8(), c.folder) << c.path;
    EXPECT_EQ(name.toUtf8(), c.name) << c.path;
    EXPECT_EQ(extension.toUtf8(), c.extension) << c.path;
  }
  AString path("a/b.ies");
  // The result may go into the very string that is being split, and parts nobody wants are passed
  // as null.
  FileUtil::Split(path, nullptr, &path, nullptr);
  EXPECT_EQ(path.toUtf8(), "b");
}

TEST_F(Files, MakesNewFilesAndNeverTakesAnOldOne) {
  // expected[5] is the character after "light": a dot in the first round, a hyphen in the others.
  // So the extension is given once without and twice with its dot, and both forms must give the
  // same kind of name. Each call must leave a file behind, or the next one would get the same name
  // again.
  for (char const* expected : {"light.ies", "light-2.ies", "light-3.ies"})
    EXPECT_EQ(AutoName::newFile(folder, "light", expected[5] == '.' ? "ies" : ".ies").toUtf8(),
              folder.toUtf8() + expected);
  EXPECT_TRUE(AutoName::newFile(folder + AString("missing"), "light", "ies").empty());
  EXPECT_FALSE(FileUtil::fileExists(folder));

  AString const file = folder + AString("data");
  EXPECT_TRUE(FileUtil::memoryToFile(file, "longer", 6));
  // The shorter text must replace the longer one entirely. Without truncation the file would read
  // "newger".
  EXPECT_TRUE(FileUtil::memoryToFile(file, "new", 3));
  std::string text;
  std::ifstream(file.toUtf8()) >> text;
  EXPECT_EQ(text, "new");
  auto const rights = std::filesystem::perms(0604);  // it keeps them
  std::filesystem::permissions(file.toUtf8(), rights);
  EXPECT_TRUE(FileUtil::memoryToFile(file, "new", 3));
  EXPECT_EQ(std::filesystem::status(file.toUtf8()).permissions(), rights);
  std::filesystem::permissions(file.toUtf8(), std::filesystem::perms::owner_read);
  EXPECT_EQ(FileUtil::memoryToFile(file, "new", 3), getuid() == 0);  // protected, but not from root
  EXPECT_FALSE(FileUtil::memoryToFile(folder, "new", 3));
  // Linux lets this device be opened but fails each write with "no space left", so an error that
  // comes after opening must be reported too.
  EXPECT_FALSE(FileUtil::memoryToFile("/dev/full", "new", 3));
}

TEST_F(Files, LogsGoIntoAFolderOfTheUsersOwn) {
  struct stat status;
  ASSERT_EQ(stat(AutoName::journalDirectory().toUtf8().c_str(), &status), 0);
  // The mask drops the file type bits. What remains must grant everything to the owner and nothing
  // to others.
  EXPECT_TRUE(status.st_uid == getuid() && (status.st_mode & 0777) == 0700);
  EXPECT_TRUE(FileUtil::fileExists(AutoName::installedDirectory() + AString("libplatform.so")));
}

TEST_F(Files, ProfileTexts) {
  // A profile key is the section and the name joined by a slash.
  getOptionsForWrite().profile["Graphics/Folder"] = "ü";
  EXPECT_EQ(getOptions().getProfileString("Graphics", "Folder", "x"), AString("ü"));
  EXPECT_EQ(getOptions().getProfileString("Graphics", "Other", "x"), AString("x"));
}

TEST_F(Files, TextsAreFoundByNumber) {
  EXPECT_STREQ(gfx::findResourceText(53564), "Third step");
  EXPECT_EQ(gfx::findResourceText(0xFFFFFFFF), nullptr);
}

TEST_F(Files, BuiltInImagesLieBesideTheLibrary) {
  AString const bitmaps = AutoName::installedDirectory() + AString("bitmaps/");
  AString const file = bitmaps + AString::format("Test-%d.png", int(getpid()));
  std::string const name = "Test-" + std::to_string(getpid());
  // The string has a variable of its own so that the pointer given to the id stays valid to the
  // end of the test.
  ResourceId const id{name.c_str(), 1};
  int width = -1, height = -1, depth = -1;
  ARasterImage image(2, 2);
  // An empty id fails and overwrites the -1 in all three results with zeros.
  EXPECT_FALSE(ResourceSelector::getOriginalBitmapInfo({}, &width, &height, &depth));
  EXPECT_TRUE(width == 0 && height == 0 && depth == 0);
  // The image file doesn't exist yet. The info call still succeeds with 16 pixels and 32 bits,
  // whereas loading fails and leaves the image invalid.
  EXPECT_TRUE(ResourceSelector::getOriginalBitmapInfo(id, &width, nullptr, &depth));
  EXPECT_TRUE(width == 16 && depth == 32);
  EXPECT_FALSE(ResourceSelector::loadImage(id, &image));
  EXPECT_FALSE(image.getValid());

  // This is true only if the folder wasn't there before, so the cleanup below leaves an existing
  // one alone.
  bool const isNewFolder = std::filesystem::create_directory(bitmaps.toUtf8());
  EXPECT_TRUE(ARasterImage(5, 7).save(file));
  EXPECT_TRUE(ResourceSelector::getOriginalBitmapInfo(id, &width, &height));
  EXPECT_TRUE(width == 5 && height == 7);
  EXPECT_TRUE(ResourceSelector::loadImage(id, &image));
  EXPECT_EQ(image.getHeight(), 7);
  std::filesystem::remove(file.toUtf8());
  if (isNewFolder) std::filesystem::remove(bitmaps.toUtf8());
}

class Services : public HostTest {};

TEST_F(Services, TheLibraryStandsInItsHostsListOnceItIsInitialised) {
  auto const count = [] {
    auto const names = DllStatics::linkLibraries();
    return std::count(names.begin(), names.end(), AString("Graphics"));
  };
  // Initialising twice must not add a second entry. Only this name is counted, as other libraries
  // may stand in the list.
  InitGraphicsDLL();
  InitGraphicsDLL();
  EXPECT_EQ(count(), 1);
}

TEST_F(Services, ListenersMayChangeTheListWhileTheyAreCalled) {
  EventDispatcher<int> dispatcher;
  std::string heard;
  int second = 0;
  // raise(1) calls this listener first: it writes "a", removes the second listener, adds an "n"
  // listener and raises 2. The inner round writes "a" again, adds another "n" listener, and goes
  // on with "2" and the first "n". The listener added during a round isn't called in that round,
  // so the outer one only adds "1", which makes "aa2n1".
  int const first = dispatcher.registerObserver([&](int event) {
    heard += "a";
    dispatcher.unregisterObserver(second);
    dispatcher.registerObserver([&](int) { heard += "n"; });
    if (event == 1) dispatcher.raise(2);
  });
  // The first listener captured this variable by reference, so it sees the number assigned here
  // when it is called later.
  second = dispatcher.registerObserver([&](int) { heard += "b"; });
  dispatcher.registerObserver([&](int event) { heard += std::to_string(event); });
  dispatcher.raise(1);
  EXPECT_EQ(heard, "aa2n1");  // the inner event reaches the listener that the outer one brought
  dispatcher.unregisterObserver(first);
  dispatcher.unregisterObserver(999);
  heard.clear();
  dispatcher.raise(3);
  EXPECT_EQ(heard, "3nn");
}

TEST_F(Services, MemoryPressureAsksEverybody) {
  // A hook needs no registration call besides its construction. raiseMemoryPressure() is true only
  // if all hooks agree: at 3 the big cache refuses, at 4 both consent. Both counts must reach 2,
  // so one refusal may not keep the other hook from being asked.
  struct Cache : Hook {
    explicit Cache(int lastCode) : m_lastCode(lastCode) {}
    bool handleMemoryPressure(int code) override { return ++asked, code >= m_lastCode; }
    int m_lastCode, asked = 0;
  };
  Cache small(3);
  {
    Cache big(4);
    EXPECT_FALSE(Hook::raiseMemoryPressure(3));
    EXPECT_TRUE(Hook::raiseMemoryPressure(4));
    EXPECT_EQ(big.asked, 2);
  }
  EXPECT_EQ(small.asked, 2);
}

struct Extension : IExtension {};

TEST_F(Services, ExtensionsAreFoundByName) {
  ExtensionManager manager;
  int created = 0;
  auto const create = [&] {
    ++created;
    return Owner<IExtension>(new Extension);
  };
  EXPECT_EQ(manager.loadExtension("Hardware"), ExtensionManager::NotFound);
  {
    gfx::ExtensionRegistration const registration("Hardware", create);
    EXPECT_TRUE(ExtensionManager::extensionExists("Hardware"));
    // Looking up an extension doesn't load it. The factory runs at the first loadExtension() and
    // not again at the second.
    EXPECT_EQ(manager.getExtension("Hardware"), nullptr);
    EXPECT_EQ(created, 0);
    EXPECT_EQ(manager.loadExtension("Hardware"), ExtensionManager::Loaded);
    EXPECT_EQ(manager.loadExtension("Hardware"), ExtensionManager::AlreadyLoaded);
    EXPECT_EQ(created, 1);
  }
  // The end of the registration takes the name away, but the manager keeps the extension it has
  // already loaded.
  EXPECT_FALSE(ExtensionManager::extensionExists("Hardware"));
  EXPECT_NE(manager.getExtension("Hardware"), nullptr);

  // A factory that returns nothing and one that throws give the same result. The thrown int shows
  // that the manager can't rely on std::exception.
  gfx::ExtensionRegistration const null("Null", [] { return Owner<IExtension>(); });
  gfx::ExtensionRegistration const failing("Failing", []() -> Owner<IExtension> { throw 1; });
  EXPECT_EQ(manager.loadExtension("Null"), ExtensionManager::NoFactory);
  EXPECT_EQ(manager.loadExtension("Failing"), ExtensionManager::NoFactory);

  EXPECT_TRUE(ExtensionManager::extensionExists("platform"));  // a library without a factory
  EXPECT_EQ(manager.loadExtension("platform"), ExtensionManager::NoFactory);
  // A name stands for a library in the installed folder and isn't a path, so separators and an
  // empty name find nothing.
  for (char const* name : {"../lib/libplatform", "..\\platform", ""})
    EXPECT_EQ(manager.loadExtension(name), ExtensionManager::NotFound) << name;
}

TEST_F(Services, TellWhyALibraryCannotBeLoaded) {
  // The name Damaged leads to the file libDamaged.so. As its content is no library, the result is
  // the same as for a missing file, and only the report tells the difference.
  std::string const path = AutoName::installedDirectory().toUtf8() + "libDamaged.so";
  std::ofstream(path) << "no library";
  EXPECT_EQ(ExtensionManager().loadExtension("Damaged"), ExtensionManager::NotFound);
  std::filesystem::remove(path);
  std::string const report = host.takeReports();
  EXPECT_TRUE(report.starts_with("5 platform/Extensions: " + path)) << report;
}

using namespace Quorvant::Platform::Core;

TEST_F(Services, ServicesAreFoundByNameWhileTheyLive) {
  ServiceProvider& provider = ServiceProvider::defaultProvider();
  bool deleted = false;
  struct Service : ServiceBase {
    Service(char const* name, bool* flag) : ServiceBase(name), m_flag(flag) {}
    ~Service() override { *m_flag = true; }
    bool* m_flag;
  };
  auto* const service = new Service("Test", &deleted);
  EXPECT_EQ(provider.getService("Test"), service);
  {
    // The destructor of the second service writes here, so the flag is declared first and outlives
    // it. A second service of the same name neither replaces the first nor takes its entry away
    // when it ends.
    bool ignored;
    Service const second("Test", &ignored);
    EXPECT_EQ(provider.getService("Test"), service);
  }
  EXPECT_EQ(provider.getService("Test"), service);

  auto& names = OptionalFunctionalityManager::getOptionalFunctionalityManager()->serviceNames();
  names.push_back("Test");
  // This deletes the service made with new above and takes its name off the list, from which the
  // argument itself comes. The later call with the same name finds nothing left to delete.
  OptionalFunctionalityManager::deleteService(names.back());
  EXPECT_TRUE(deleted);
  EXPECT_TRUE(names.empty());
  EXPECT_EQ(provider.getService("Test"), nullptr);
  OptionalFunctionalityManager::deleteService("Test");
}

TEST_F(Services, ModulesStandInTheListOnceTheyAreInitialised) {
  std::vector<AString> const before = DllStatics::linkLibraries();
  {
    DllStatics first("First"), second("Second"), third("Third");
    // The order of the first makeNewLinkLibrary() calls counts, not that of construction: Second,
    // then First. The repeated call adds nothing, and Third never appears. The destructors remove
    // the entries again.
    second.makeNewLinkLibrary();
    first.makeNewLinkLibrary();
    second.makeNewLinkLibrary();
    std::vector<AString> expected = before;
    expected.insert(expected.end(), {AString("Second"), AString("First")});
    EXPECT_EQ(DllStatics::linkLibraries(), expected);
  }
  EXPECT_EQ(DllStatics::linkLibraries(), before);
}

}
