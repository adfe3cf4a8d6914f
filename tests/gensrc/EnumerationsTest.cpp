#include "gensrc/Enumerations.h"
#include <gtest/gtest.h>

TEST(Enumerations, onlyListedValuesHaveNames) {
  EXPECT_STREQ(Enum::getNameAsConstChar(RenderingQuality::Draft), "Draft");
  EXPECT_EQ(Enum::getNameAsConstChar(RenderingQuality::Enum(12)), nullptr);
  EXPECT_STREQ(Enum::getNameAsConstChar(ViewDisplayBackgroundImageFlags::FixedAspectRatio), "FixedAspectRatio");
  EXPECT_EQ(Enum::getNameAsConstChar(ViewDisplayBackgroundImageFlags::Enum(3)), nullptr);
  EXPECT_STREQ(Enum::getNameAsConstChar(PlanViewDirection::Enum(-1)), "Undefined");
  EXPECT_STREQ(Enum::getNameAsConstChar(ViewDetailLevel::Enum(4)), "ViewDetailLevel_MAX");
  EXPECT_STREQ(Enum::getNameAsConstChar(mtWood), "mtWood");
  EXPECT_EQ(Enum::getNameAsConstChar(DirectContext3DServerType(4)), nullptr);
}
