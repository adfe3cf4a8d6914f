/*
 * Checks what generated enumerations say about their values: names, texts for the user, and
 * validity. Values cast from integers show how each lookup treats what the enumeration doesn't
 * list.
 */
#include "gensrc/DebugModes.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Exceptions.h"
#include "tests/support/HostTest.h"

TEST(Enumerations, OnlyListedValuesHaveNames) {
  EXPECT_STREQ(Enum::getNameAsConstChar(RenderingQuality::Draft), "Draft");
  EXPECT_EQ(Enum::getNameAsConstChar(RenderingQuality::Enum(12)), nullptr);
  EXPECT_STREQ(Enum::getNameAsConstChar(ViewDisplayBackgroundImageFlags::FixedAspectRatio), "FixedAspectRatio");
  EXPECT_EQ(Enum::getNameAsConstChar(ViewDisplayBackgroundImageFlags::Enum(3)), nullptr);
  // Here -1 is a listed value, so a negative number alone doesn't mean that there is no name.
  EXPECT_STREQ(Enum::getNameAsConstChar(PlanViewDirection::Enum(-1)), "Undefined");
  EXPECT_STREQ(Enum::getNameAsConstChar(ViewDetailLevel::Enum(4)), "ViewDetailLevel_MAX");
  EXPECT_STREQ(Enum::getNameAsConstChar(mtWood), "mtWood");
  EXPECT_EQ(Enum::getNameAsConstChar(DirectContext3DServerType(4)), nullptr);
}

TEST(Enumerations, HaveTextsForTheUser) {
  EXPECT_EQ(Enum::getText(ShowHiddenLinesValues::ByDiscipline).toUtf8(), "By discipline");
  EXPECT_EQ(Enum::getText(ShowHiddenLinesValues::Enum(3)).toUtf8(), "");
}

class ValidEnumerations : public HostTest {};

TEST_F(ValidEnumerations, LeaveOutSomeNamedValues) {
  EXPECT_TRUE(DisplayStyle::isValidDisplayStyleEnum(DisplayStyle::Undefined));
  EXPECT_FALSE(DisplayStyle::isValidDisplayStyleEnum(DisplayStyle::OutOfRangeValue));
  // A named value can be refused with false, but a number without a name throws.
  EXPECT_THROW(DisplayStyle::isValidDisplayStyleEnum(DisplayStyle::Enum(11)), ArgumentOutOfRangeException);
  // The answer depends on a debug mode, so this line has to run before the mode is set below.
  EXPECT_FALSE(RenderDuration::isValidRenderDurationEnum(RenderDuration::ByNoiseLevel));
  DebugModes::GfxEnableRenderByNoiseLevel.set(true);
  EXPECT_TRUE(RenderDuration::isValidRenderDurationEnum(RenderDuration::ByNoiseLevel));
}
