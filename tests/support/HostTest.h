#pragma once
#include "platform/services/TestHost.h"
#include <gtest/gtest.h>

// Gives each test a fresh host. A warning that the test neither expected nor took fails it.
class HostTest : public testing::Test {
protected:
  void TearDown() override { EXPECT_EQ(host.takeReports(), ""); }
  gfx::TestHost host;
};
