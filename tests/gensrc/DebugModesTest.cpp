/*
 * Walks the registry of debug modes and checks that names are unique and modes start off, then
 * looks up a few by name, category and description.
 */
#include "gensrc/DebugModes.h"
#include <gtest/gtest.h>
#include <set>
#include <string>

TEST(DebugModes, AreListedOnceAndOffAtStart) {
  std::set<std::string> names;
  for (DebugModes::DebugMode* mode : gfx::debugModes()) {
    // insert() reports false in second for a name already present, which exposes duplicates.
    EXPECT_TRUE(names.insert(mode->getName()).second) << mode->getName();
    EXPECT_FALSE(mode->isOn()) << mode->getName();
  }
  EXPECT_TRUE(names.contains("GfxDontUseOIT"));
  EXPECT_TRUE(names.contains("StableAllocationSequence"));  // the host's own
  EXPECT_EQ(DebugModes::GfxUseOldColntolBitmapSize.getCategory(), 3);
  EXPECT_STREQ(DebugModes::GfxDumpPreviewImage.getDescription(), "Dump calbrin asset preview image to c:\\temp\\.");
}
