/*
 * Drives checked setters with values at and just beyond their limits and compares the text of what
 * they throw. Two tables of lambdas cover numeric ranges and enumeration values; the later tests
 * cover null pointers, calls that depend on an earlier setting, and image paths. Outcomes pass
 * through thrownBy, which gives an empty string when nothing was thrown and otherwise text that
 * starts with the kind of exception, such as range, null, state or argument. Rows of a table share
 * the fixture's objects, so what one row sets is still there for the next, while gtest builds a
 * new fixture for each test.
 */
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "gensrc/DebugModes.h"
#include "platform/services/Files.h"
#include "tests/support/HostTest.h"
#include "tests/support/Thrown.h"
#include <cmath>
#include <filesystem>

namespace {

class CheckedSettersTest : public HostTest {
protected:
  GRenderSettings render;
  // Custom from the start because setters such as setRenderLevel refuse with a state error under a
  // preset like Draft; the rows on levels and durations would then fail before their limits were
  // looked at.
  RenderingQualitySettings quality{RenderingQuality::Custom};
  RenderingImageExposureSettings image{RenderingAsset()};
  // 99 is beyond the 15 that setHaze allows, so the tests here would already fail while the
  // fixture is built if the constructor made the same check.
  SkyBackgroundSettings sky{99};  // the constructor takes anything
  ImageBackgroundSettings imageBackground{GBackgroundImageRenderSettings()};
  GBackgroundImageRenderSettings placement;
  ViewDisplayMgr view;
  ViewDisplayExposure exposure;
  ViewDisplayFog fog;
  ViewDisplayLighting lights;
  ViewDisplayModel model;
  ViewDisplaySketchyLines lines;
  ViewDisplayDepthCueing cueing;
  ViewDisplayBackground background;
};

// Limits are inclusive: both must pass and one step beyond must throw. For setHaze that means 0
// and 15 pass, while -0.001 and 15.001 are refused.
TEST_F(CheckedSettersTest, AcceptTheirRange) {
  struct Case {
    // Takes a double so that setters of int, float and double fit in one table; the lambda casts
    // to the type its setter needs.
    std::function<void(double)> set;
    double lowest, highest;
    // Compared with the end of the thrown text, since some rows leave out the parameter name that
    // stands before the colon.
    char const* refusal;
    // Setters of int need a step of 1. The cast cuts off the fraction, so 100.001 would arrive as
    // 100 and -0.001 as 0, and both would be accepted.
    double step = 1e-3;  // how far outside it throws
  };
  // Begins at the colon, so one text serves the fog, light and transparency setters whatever
  // parameter name comes before it.
  constexpr char percent[] = ": The value is invalid. The valid range is 0 through 100";
  // The offsets are limited in absolute value, so their rows run from -feet to feet, and 30000.001
  // must already fail.
  double const feet = 30000;
  // Some rows also pin how two values relate. setEnd(0) runs after setStart(100) and must still
  // pass, so the fog setters do not compare start with end. setStartEndPercentages keeps its start
  // at 0, so its lowest case is the pair 0 and 0: equal percentages are accepted.
  Case const cases[] = {
      {[&](double x) { sky.setHaze(float(x)); }, 0, 15, "haze: The haze is not valid. The valid range is 0.0 to 15.0."},
      {[&](double x) { imageBackground.setOffsetWidth(x); }, -feet, feet,
       "width: The given value for width must be no more than 30000 feet in absolute value."},
      {[&](double x) { imageBackground.setOffsetHeight(x); }, -feet, feet,
       "height: The given value for height must be no more than 30000 feet in absolute value."},
      {[&](double x) { quality.setRenderLevel(int(x)); }, 1, 40, "value: The value is not valid for RenderLevel.", 1},
      {[&](double x) { quality.setRenderTime(int(x)); }, 1, 32768, "value: The value is not valid RenderTime.", 1},
      {[&](double x) { quality.setRenderNoiseLevel(float(x)); }, 1, 99,
       "value: The value is not valid for RenderNoiseLevel."},
      {[&](double x) { image.setExposureValue(x); }, 0, 21,
       "exposureValue: The value of rendering image exposure is not valid. The valid range is 0 to 21."},
      {[&](double x) { image.setHighlights(x); }, 0, 1,
       "highlights: The value of highlights is not valid. The valid range is 0 to 1."},
      {[&](double x) { image.setShadows(x); }, 0.1, 4,
       "shadows: The value of shadows is not valid. The valid range is 0.1 to 4."},
      {[&](double x) { image.setWhitePoint(x); }, 1800, 15000,
       "whitePoint: The value of white point is not valid. The valid range is 1800 to 15000."},
      {[&](double x) { image.setSaturation(x); }, 0, 5,
       "saturation: The value of saturation is not valid. The valid range is 0 to 5."},
      {[&](double x) { exposure.setExposure(x); }, 0, 21,
       "exposure: The exposure value is not valid. The valid range is 0 to 21."},
      {[&](double x) { exposure.setBurnHighlights(x); }, 0, 1,
       "burnHighlights: The burn highlights value is not valid. The valid range is 0 to 1."},
      {[&](double x) { exposure.setCrushBlacks(x); }, 0, 4,
       "crushBlacks: The crush blacks value is not valid. The valid range is 0 to 4."},
      {[&](double x) { exposure.setGamma(x); }, 1, 3,
       "gamma: The gamma value is not valid. The valid range is 1 to 3."},
      {[&](double x) { exposure.setPhysicalScale(x); }, 0, INFINITY,
       "physicalScale: The physical scale value is not valid.  The valid range is 0 to max float."},
      {[&](double x) { exposure.setSaturation(x); }, 0, 5,
       "saturation: The saturation value is not valid. The valid range is 0 to 5."},
      {[&](double x) { exposure.setVignetting(x); }, 0, 25,
       "vignetting: The vignetting value is not valid. The valid range is 0 to 25."},
      {[&](double x) { exposure.setWhitePoint(x); }, 100, 100000,
       "whitePoint: The white point value is not valid. The valid range is 100 to 100000."},
      {[&](double x) { fog.setDensity(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { fog.setStart(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { fog.setEnd(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { lights.setAmbientLightIntensity(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { lights.setShadowIntensity(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { lights.setSunlightIntensity(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { model.setTransparency(int(x)); }, 0, 100, percent, 1},
      {[&](double x) { lines.setExtension(int(x)); }, 0, 10,
       "extension: The extension value is not valid. The valid range is 0 to 10.", 1},
      {[&](double x) { lines.setJitter(int(x)); }, 0, 10,
       "jitter: The jitter value is not valid. The valid range is 0 to 10.", 1},
      {[&](double x) { cueing.setFadeTo(int(x)); }, 0, 100,
       "fadeTo: The fade to value is not valid. The valid range is 0 to 100.", 1},
      {[&](double x) { cueing.setStartEndPercentages(0, int(x)); }, 0, 100,
       "endPercentage: The start and end percentages values are not valid. The valid range is 0 to 100 and start is "
       "smaller than end.",
       1},
  };
  for (Case const& c : cases) {
    // A row has no name of its own, so its refusal text tells which one failed.
    SCOPED_TRACE(c.refusal);
    auto const thrown = [&](double x) { return thrownBy([&] { c.set(x); }); };
    EXPECT_EQ(thrown(c.lowest), "");
    EXPECT_EQ(thrown(c.highest), "");
    // Checks the kind of exception at the front and the message at the back, and leaves open what
    // lies between, which for the percent rows is the parameter name.
    auto const expectRefusal = [&](double x) {
      std::string const text = thrown(x);
      EXPECT_TRUE(text.starts_with("range ") && text.ends_with(c.refusal)) << text;
    };
    expectRefusal(c.lowest - c.step);
    // The physical scale has no upper limit to step over: infinity plus a step is still infinity,
    // which was accepted just above.
    if (std::isfinite(c.highest)) expectRefusal(c.highest + c.step);
    // NaN compares false with everything, so a check written as "below the lowest or above the
    // highest" would let it through. Rows with a step of 1 are left out because converting NaN to
    // int is undefined.
    if (c.step < 1) expectRefusal(NAN);
  }
}

// The enumerations have gaps, so rows list values inside the span as well as beyond its ends:
// RenderingQuality takes 11 and 13 through 16 but refuses 12.
TEST_F(CheckedSettersTest, AcceptNamedValues) {
  struct Case {
    std::function<void(int)> set;
    // good may be empty, for a row that is there to check a second message of a setter already
    // covered.
    std::vector<int> good, bad;
    char const* refusal;
  };
  auto const skyStyles = [&](auto value) { render.setBackgroundStyle(BackgroundStyle::Enum(value)); };
  // A setter with two kinds of refusal gets two rows: setSurfaces answers 11 with the "Please
  // refer to" text and 10 with a text of its own. ByNoiseLevel is in neither list of the
  // setRenderDuration row, because its acceptance depends on a debug mode, as NeedTheRightState
  // shows.
  Case const cases[] = {
      {[&](int x) { render.setQuality(RenderingQuality::Enum(x)); },
       {11, 13, 14, 15, 16},
       {10, 12, 17},
       "value: Please refer to RenderingQuality."},
      {[&](int x) { RenderingQualitySettings(RenderingQuality::Enum(x)); },
       {11, 16},
       {12},
       "quality: Please refer to RenderingQuality."},
      {[&](int x) { quality.setRenderingQuality(RenderingQuality::Enum(x)); },
       {11, 16},
       {12},
       "value: Please refer to RenderingQuality."},
      {[&](int x) { quality.setLightAndMaterialAccuracyMode(LightAndMaterialAccuracyMode::Enum(x)); },
       {1, 2},
       {0, 3},
       "value: Please refer to LightAndMaterialAccuracyMode."},
      {[&](int x) { quality.setRenderDuration(RenderDuration::Enum(x)); },
       {0, 1, 2},
       {-1, 4},
       "value: Please refer to RenderDuration."},
      {[&](int x) { render.setLighting(Lighting::Enum(x)); }, {21, 26}, {20, 27}, "value: Please refer to Lighting."},
      {[&](int x) { render.setBackground(Background::Enum(x)); },
       {31, 34},
       {30, 35},
       "value: Please refer to Background."},
      {skyStyles, {0, 7}, {-1, 8}, "background: Please refer to BackgroundStyle."},
      {[&](int x) { render.setResolutionTarget(ResolutionTarget::Enum(x)); },
       {0, 1},
       {-1, 2},
       "value: Please refer to ResolutionTarget."},
      {[&](int x) { render.setPrinterResolution(PrinterResolution::Enum(x)); },
       {0, 3},
       {-1, 4},
       "value: Please refer to PrinterResolution."},
      {[&](int x) { placement.setFitType(BackgroundImageFit::Enum(x)); },
       {0, 41, 43},
       {1, 40},
       "fitType: Please refer to BackgroundImageFit."},
      {[&](int x) { imageBackground.setBackgroundImageFit(BackgroundImageFit::Enum(x)); },
       {0, 43},
       {1},
       "imageFit: Please refer to BackgroundImageFit."},
      {[&](int x) { background.setType(ViewDisplayBackgroundType::Enum(x)); },
       {0, 256, 517},
       {1, 259},
       "type: Please refer to ViewDisplayBackgroundType."},
      {[&](int x) { background.setImageFlags(ViewDisplayBackgroundImageFlags::Enum(x)); },
       {0, 4},
       {3},
       "imageFlags: Please refer to ViewDisplayBackgroundImageFlags."},
      {[&](int x) { exposure.setType(ViewDisplayExposureType::Enum(x)); },
       {0, 2},
       {3},
       "type: Please refer to ViewDisplayExposureType."},
      {[&](int x) { model.setSurfaces(DisplayStyle::Enum(x)); },
       {0, 9},
       {11},
       "surfaces: Please refer to DisplayStyle."},
      {[&](int x) { model.setSurfaces(DisplayStyle::Enum(x)); },
       {},
       {10},
       "surfaces: The enum value is not valid as a DisplayStyle."},
      {[&](int x) { model.setEdges(ViewDisplayEdges::Enum(x)); },
       {0, 3},
       {4},
       "edges: Please refer to ViewDisplayEdges."},
      {[&](int x) { model.setShowHiddenLinesVal(ShowHiddenLinesValues::Enum(x)); },
       {0, 2},
       {3},
       "showHiddenLinesVal: Please refer to ShowHiddenLinesValues."},
      {[&](int x) { auto const setter = model.setTemporaryViewDetailLevel(ViewDetailLevel::Enum(x)); },
       {0, 4},
       {5},
       "temporaryViewDetailLevel: Please refer to ViewDetailLevel."},
      {[&](int x) { view.setBackgroundType(ViewDisplayBackgroundType::Enum(x)); },
       {0},
       {1},
       "type: Please refer to ViewDisplayBackgroundType."},
      {[&](int x) { view.setBkImageFlags(ViewDisplayBackgroundImageFlags::Enum(x)); },
       {4},
       {3},
       "flags: Please refer to ViewDisplayBackgroundImageFlags."},
      {[&](int x) { view.setDisplayStyle(DisplayStyle::Enum(x)); },
       {1, 9},
       {11},
       "vdrt: Please refer to DisplayStyle."},
      {[&](int x) { view.setDisplayStyle(DisplayStyle::Enum(x)); },
       {},
       {10},
       "surfaces: The enum value is not valid as a DisplayStyle."},
      {[&](int x) { view.setExposureSettingsType(ViewDisplayExposureType::Enum(x)); },
       {2},
       {3},
       "exposureSettingsType: Please refer to ViewDisplayExposureType."},
      {[&](int x) { view.setRaytraceLighting(Lighting::Enum(x)); }, {22}, {27}, "value: Please refer to Lighting."},
      {[&](int x) { view.setShowHiddenLines(ShowHiddenLinesValues::Enum(x)); },
       {2},
       {3},
       "showHiddenLines: Please refer to ShowHiddenLinesValues."},
      {[&](int x) { view.setWaterColorType(WaterColorType::Enum(x)); },
       {0},
       {1},
       "waterColorType: Please refer to WaterColorType."},
      {[&](int x) { ViewDisplayExposure::getAutomaticExposure(DisplayStyle::Enum(x), Lighting::ExteriorSun); },
       {0, 9},
       {11},
       "displayStyle: Please refer to DisplayStyle."},
      {[&](int x) { ViewDisplayExposure::getAutomaticExposure(DisplayStyle::Enum(x), Lighting::ExteriorSun); },
       {},
       {10},
       "displayStyle: Must be one of enumeration values in 'DisplayStyle' class"},
      {[&](int x) { ViewDisplayExposure::getAutomaticExposure(DisplayStyle::Wireframe, Lighting::Enum(x)); },
       {21},
       {27},
       "lightingSchemeType: Please refer to Lighting."},
  };
  // The order of rows and of their good values counts. setRenderDuration needs custom quality,
  // which the setRenderingQuality row leaves behind by accepting 16 last; setPrinterResolution
  // needs the printer target, which the setResolutionTarget row leaves behind by accepting 1 last.
  // A refused value must not disturb that state.
  for (Case const& c : cases) {
    SCOPED_TRACE(c.refusal);
    for (int const value : c.good) EXPECT_EQ(thrownBy([&] { c.set(value); }), "") << value;
    // Here the whole text is compared, parameter name included, so renaming a parameter in a
    // message breaks its row.
    for (int const value : c.bad) EXPECT_EQ(thrownBy([&] { c.set(value); }), std::string("range ") + c.refusal);
  }
}

TEST_F(CheckedSettersTest, NeedPointers) {
  // Fills the first output of calculateShutterSpeedAndFNumberFromExposure, so that the missing
  // pointer is the one for fNumber.
  double number = 0;
  EXPECT_EQ(thrownBy([&] { render.setBackgroundSettings(nullptr); }), "null background");
  EXPECT_EQ(thrownBy([&] { image.setValuesFromViewDisplayExposure(nullptr); }), "null exposure");
  // The cast picks the constructor that takes a pointer to settings, next to the one that takes a
  // RenderingQuality.
  EXPECT_EQ(thrownBy([] { RenderingQualitySettings(static_cast<GRenderSettings const*>(nullptr)); }),
            "null renderingSettings");
  EXPECT_EQ(thrownBy([] { ViewDisplayExposure::calculateExposureFromShutterSpeedAndFNumber(1, 1, nullptr); }),
            "null exposure");
  EXPECT_EQ(thrownBy([&] { ViewDisplayExposure::calculateShutterSpeedAndFNumberFromExposure(1, &number, nullptr); }),
            "null fNumber");
}

// Covers refusals that depend on earlier calls, and pins which check comes first when a call is
// wrong in two ways.
TEST_F(CheckedSettersTest, NeedTheRightState) {
  constexpr char notCustom[] =
      "state: The RenderingQualitySettings does not use custom quality currently. To use custom "
      "quality, set RenderingQuality property to RenderingQuality.Custom.";
  quality.setRenderingQuality(RenderingQuality::Draft);
  // 0 is also outside the range of 1 to 40, yet the state is what gets reported: setRenderLevel
  // looks at the quality before the number.
  EXPECT_EQ(thrownBy([&] { quality.setRenderLevel(0); }), notCustom);
  EXPECT_EQ(thrownBy([&] { quality.setRenderDuration(RenderDuration::ByNoiseLevel); }), notCustom);
  // With an unknown enumeration value the order is the other way round: 4 is refused as a range
  // error although the quality is still Draft.
  EXPECT_EQ(thrownBy([&] { quality.setRenderDuration(RenderDuration::Enum(4)); }),
            "range value: Please refer to RenderDuration.");
  quality.setRenderingQuality(RenderingQuality::Custom);
  auto const renderByNoise = [&] { quality.setRenderDuration(RenderDuration::ByNoiseLevel); };
  // ByNoiseLevel is a named value, but it is refused until the debug mode below is on, and with
  // another text than an unknown number gets. The same call is repeated after the switch to show
  // that nothing else stood in its way.
  EXPECT_EQ(thrownBy(renderByNoise), "range value: The value is not valid for RenderDuration.");
  DebugModes::GfxEnableRenderByNoiseLevel.set(true);
  EXPECT_EQ(thrownBy(renderByNoise), "");

  // New settings do not have the printer as their target, so the setter and the getter of the
  // printer resolution both refuse.
  EXPECT_EQ(thrownBy([&] { render.setPrinterResolution(PrinterResolution::Low); }),
            "state: The resolution target is not printer.");
  EXPECT_EQ(thrownBy([&] { render.getPrinterResolution(); }), "state: The resolution target is not printer.");
  EXPECT_EQ(thrownBy([&] { render.getRenderingRegionOutline(); }),
            "state: The RenderingSettings are not currently using region rendering.");
  // Switching region rendering on is enough for the getter to answer. No outline was set, so the
  // result is an empty one and not an error.
  render.setRegionRendering(true);
  EXPECT_FALSE(render.getRenderingRegionOutline().isNonEmpty());
}

// Gives the same paths to setFilePath and createImage, which name their parameter differently but
// follow the same rules: the file must exist and have an image extension.
TEST_F(CheckedSettersTest, TakeOnlyImageFiles) {
  // Starts with a blank because the front of the message differs: "specified by path" in one case,
  // "specified by imagePath" in the other.
  constexpr char formats[] =
      " is not an image file. A valid image file should be in one of the following formats: bmp, jpg, jpeg, png, tif.";
  // The files have to be on disk, since a path that leads nowhere is refused before its extension
  // matters.
  auto const makeFile = [](char const* extension) {
    return AutoName::newFile(AutoName::journalDirectory(), "Sky", extension);
  };
  // PNG in capitals must pass, so the extension is compared without regard to case. The missing
  // file has a wrong extension too, and its refusal shows that existence is checked first.
  AString const image = makeFile("PNG"), animation = makeFile("gif"), missing = "/missing/sky.txt";
  // Joins both outcomes, so an empty result means that both calls accepted the path. When
  // createImage throws, the assignment does not happen and background keeps its former value.
  auto const set = [&](AString const& path) {
    std::string const one = thrownBy([&] { imageBackground.setFilePath(path); });
    std::string const other = thrownBy([&] {
      background = ViewDisplayBackground::createImage(path, ViewDisplayBackgroundImageFlags::UseTiling, {1, 2}, {3, 4});
    });
    return one + other;
  };
  EXPECT_EQ(set(image), "");
  EXPECT_EQ(imageBackground.getFilePath(), image);
  EXPECT_EQ(background.getImagePath(), image);
  // The pairs {1, 2} and {3, 4} hold the horizontal number first: the vertical offset is the
  // second of its pair, the horizontal scale the first. Four different numbers make a mix-up show.
  EXPECT_EQ(background.getVerticalOffset(), 2);
  EXPECT_EQ(background.getHorizontalScale(), 3);
  EXPECT_EQ(set(animation), std::string("argument path: The file specified by path") + formats +
                                "argument imagePath: The file specified by imagePath" + formats);
  EXPECT_EQ(set(missing),
            "argument path: The  file specified by path doesn't exist."
            "argument imagePath: The  file specified by imagePath doesn't exist.");
  // Both the path and the flags are wrong here, and the flags are reported, so they are checked
  // before the file.
  EXPECT_EQ(
      thrownBy([&] { ViewDisplayBackground::createImage(missing, ViewDisplayBackgroundImageFlags::Enum(3), {}, {}); }),
      "range flags: Please refer to ViewDisplayBackgroundImageFlags.");
  // A failed EXPECT does not leave the test, so the two files are removed even after a mismatch.
  for (AString const& path : {image, animation}) std::filesystem::remove(path.text());
}

}
