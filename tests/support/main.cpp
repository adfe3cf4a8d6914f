#include <gtest/gtest.h>

// fontconfig forgets a little memory when it reads its settings.
extern "C" char const* __lsan_default_suppressions() { return "leak:libfontconfig"; }

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  return RUN_ALL_TESTS();
}
