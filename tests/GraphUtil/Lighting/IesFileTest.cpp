/*
 * Checks how the extractor turns the profile cached in a light asset into a file on disk, or finds
 * an installed one by its name. Each test builds a light with makeLight and, for cached profiles,
 * sends it through extract, which writes the file, asks for the asset that names it and returns
 * the bare file name. A fresh temporary folder per test holds the results, so the tests can count
 * files and compare sizes.
 */
#include "GraphUtil/Lighting/IesFileExtractor.h"
#include "platform/services/Options.h"
#include "platform/services/RenderingAsset.h"
#include "tests/support/HostTest.h"
#include <filesystem>
#include <fstream>

namespace {

class IesFileTest : public HostTest {
protected:
  IesFileTest() {
    std::string name = (std::filesystem::temp_directory_path() / "ies-XXXXXX").string();
    // mkdtemp overwrites the X's in place, so it needs a writable buffer that ends in them. The
    // result points into name and is copied into folder before name goes.
    folder = mkdtemp(name.data());
  }
  ~IesFileTest() override { std::filesystem::remove_all(folder); }

  static RenderingAsset makeLight(char const* text, char const* fileName) {
    RenderingAsset light("Lamp", RenderingAssetType::Light);
    // A null argument leaves the property unset, which the tests keep apart from a property set to
    // empty text.
    if (text) light.set("lightProfileCacheData", AString(text));
    if (fileName) light.set("lightProfileFileName", AString(fileName));
    return light;
  }
  // The file that the light then names: "spot.ies". Empty: none
  std::string extract(RenderingAsset const& light) {
    IesFileExtractor extractor(&light);
    bool const isWritten = extractor.extractCachedIesFile(AString(folder.c_str()));
    Owner<RenderingAsset> const named = extractor.createLightAsset(&light);
    // The two results must agree: an asset is made exactly when a file was written.
    EXPECT_EQ(isWritten, bool(named));
    if (!named) return "";
    std::filesystem::path const path = named->find<AString>("lightProfileFileName")->toUtf8();
    EXPECT_EQ(path.parent_path(), folder);
    EXPECT_TRUE(std::filesystem::exists(path));
    return path.filename();
  }
  std::filesystem::path folder;
};

}

TEST_F(IesFileTest, KeepsTheNameOfTheProfile) {
  EXPECT_EQ(extract(makeLight("IESNA", "C:\\Lights\\spot.txt")), "spot.ies");
  // Two bytes for each character: the 5 of "IESNA" make 10, and the 7 of "Another" below make 14.
  EXPECT_EQ(std::filesystem::file_size(folder / "spot.ies"), 10u);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
  EXPECT_EQ(extract(makeLight("IESNA", "spot")), "spot.ies");  // it is there
  EXPECT_EQ(extract(makeLight("IESNA", "../../escaped.ies")), "escaped.ies");
  // The same name with other text must not overwrite the first file, so the light gets a made-up
  // name and spot.ies keeps its 10 bytes.
  std::filesystem::path const other = extract(makeLight("Another", "spot"));
  EXPECT_TRUE(other.string().starts_with("OrlixIES") && other.extension() == ".ies") << other;
  EXPECT_EQ(std::filesystem::file_size(folder / "spot.ies"), 10u);
  EXPECT_EQ(std::filesystem::file_size(folder / other), 14u);
}

// A link to nowhere looks free, as a name does that another light takes a moment later
TEST_F(IesFileTest, ReplacesNothingThatCameMeanwhile) {
  // exists() follows links and so reports false for this one, though creating a file under that
  // name would meet the link.
  std::filesystem::create_symlink("nowhere", folder / "spot.ies");
  EXPECT_TRUE(extract(makeLight("IESNA", "spot")).starts_with("OrlixIES"));
  EXPECT_TRUE(std::filesystem::is_symlink(folder / "spot.ies"));
}

TEST_F(IesFileTest, MakesUpANameWithoutOne) {
  std::string const first = extract(makeLight("IESNA", nullptr)), second = extract(makeLight("IESNA", ""));
  EXPECT_TRUE(first.starts_with("OrlixIES") && second.starts_with("OrlixIES"));
  // Even equal text gets a new file each time when there is no name to find the earlier one by.
  EXPECT_NE(first, second);
}

TEST_F(IesFileTest, FindsNothing) {
  EXPECT_EQ(extract(makeLight(nullptr, "spot")), "");
  EXPECT_EQ(extract(makeLight("", "spot")), "");
  folder /= "missing";
  EXPECT_EQ(extract(makeLight("IESNA", "spot")), "");
  EXPECT_NE(host.takeReports().find("Failed to create a temp IES file"), std::string::npos);
  // Back to the real folder, or the destructor would remove only the missing one and leave the
  // temporary folder behind.
  folder = folder.parent_path();
}

TEST_F(IesFileTest, FindsInstalledProfiles) {
  RenderingAsset const light = makeLight(nullptr, "Lights/flood.txt");
  IesFileExtractor extractor(&light);
  EXPECT_FALSE(extractor.extractSysIesFile());
  getOptionsForWrite().iesFilePath = AString((folder / "").c_str());  // ends in a separator, or doesn't
  EXPECT_FALSE(extractor.extractSysIesFile());
  EXPECT_FALSE(extractor.createLightAsset(&light));
  // The light asks for Lights/flood.txt, but only the stem counts: the directory is dropped and
  // the extension becomes .ies.
  std::ofstream(folder / "flood.ies") << "IESNA";
  for (std::filesystem::path const& place : {folder / "", folder}) {
    getOptionsForWrite().iesFilePath = AString(place.c_str());
    EXPECT_TRUE(extractor.extractSysIesFile());
    EXPECT_EQ(*extractor.createLightAsset(&light)->find<AString>("lightProfileFileName"),
              AString((folder / "flood.ies").c_str()));
  }
}
