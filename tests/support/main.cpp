#include <gtest/gtest.h>

// fontconfig forgets a little memory when it reads its settings.
extern "C" char const* __lsan_default_suppressions() { return "leak:libfontconfig"; }

// Else the leak check may crash: it can mistake memory of libraries that were loaded by name for a table of the loader.
extern "C" char const* __asan_default_options() { return "intercept_tls_get_addr=0"; }

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  return RUN_ALL_TESTS();
}
