/*
 * Checks render settings as a whole: what a setter changes besides its own value, what counts as
 * equal, what survives a copy and how stored data of earlier versions is upgraded when read. Old
 * data is imitated by storing new settings, changing the version and some members, and reading the
 * result back. Many outcomes depend on global state, namely the installed render manager and the
 * debug modes, which tests switch as they go. Problems that are reported instead of thrown are
 * fetched from the host with takeReports and searched or counted by line.
 */
#include "GraphUtil/RenderSettings/GRenderSettings.h"
#include "GraphUtil/ViewDisplay/ViewDisplayExposure.h"
#include "gensrc/DebugModes.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestRenderer.h"
#include "tests/support/Thrown.h"

namespace {

RenderingAsset sky(char const* name) { return TestRenderer::sky(name); }

class RenderSettingsTest : public HostTest {
protected:
  // The render manager is global, so one that a test installed would otherwise still be there for
  // the next test, and some tests count on starting without it.
  ~RenderSettingsTest() override { RenderManager::setRenderManagers(nullptr); }
  static double exposureOf(GRenderSettings const& settings) {
    return settings.getRenderingImageExposureSettings().getExposureValue();
  }
  // as a file of that version that begins like new settings
  static Owner<GRenderSettings> readAged(int version, auto const& age) {
    // Members that age leaves alone keep the values of new settings, so a difference after reading
    // comes from the version or from what age did.
    gfx::StoredData data = gfx::storeObject(GRenderSettings());
    gfx::StoredPart& part = data.part("GRenderSettings");
    part.version = version;
    age(part);
    Owner<GRenderSettings> read;
    // The upgrade happens inside this call, steered by the version set above.
    EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
    return read;
  }
  // Puts the scheme in through stored data. Lights 5 and 6 refer to elements 7 and 8; 7 is itself
  // a group entry of the scheme and 8 is not, so deleting group 7 concerns light 5 but not light
  // 6.
  static Owner<GRenderSettings> makeWithLights() {
    LightScheme scheme;
    scheme.setLightSchemeEntry(ElementId(5), {LightSchemeEntry_Light, true, 1, ElementId(7)});
    scheme.setLightSchemeEntry(ElementId(6), {LightSchemeEntry_Light, true, 1, ElementId(8)});
    scheme.setLightSchemeEntry(ElementId(7), {LightSchemeEntry_Group, true, 1, ElementId()});
    return readAged(11, [&](gfx::StoredPart& part) { part.set("m_oLightScheme", scheme); });
  }
  GRenderSettings settings;
};

TEST_F(RenderSettingsTest, ResolutionFollowsItsTarget) {
  EXPECT_EQ(settings.getResolution(), 96);
  EXPECT_EQ(settings.getFPResolution(), 96);
  // On the screen target the whole-number and the floating-point resolution are separate: 72.5
  // changes the second, while the first stays at 96.
  settings.setFPResolution(72.5);
  EXPECT_EQ(settings.getResolution(), 96);
  EXPECT_EQ(settings.getFPResolution(), 72.5);
  // With this mode on, the whole-number resolution is 150 although the target is still the screen.
  DebugModes::DontUseLODInCalbrin.set(true);
  EXPECT_EQ(settings.getResolution(), 150);
  // Has to be off again, or the 150 expected below would not show that the printer target brings
  // it.
  DebugModes::DontUseLODInCalbrin.set(false);

  settings.setResolutionTarget(ResolutionTarget::Printer);
  EXPECT_EQ(settings.getResolution(), 150);
  // The named resolution is a way to write the number: High becomes 300, and 300 is read back as
  // High.
  settings.setPrinterResolution(PrinterResolution::High);
  EXPECT_EQ(settings.getFPResolution(), 300);
  EXPECT_EQ(settings.getPrinterResolution(), PrinterResolution::High);
  // 200 belongs to none of the named printer resolutions, so there is no name to return and the
  // getter throws.
  settings.setResolution(200);
  EXPECT_THROW(settings.getPrinterResolution(), InternalException);
}

// setLighting also replaces the exposure value, so an exposure set earlier does not outlive a
// change of lighting: ExteriorSun gives 14, InteriorSun 9.
TEST_F(RenderSettingsTest, LightingBringsItsExposure) {
  struct Case {
    Lighting::Enum lighting;
    double exposure;
    // The words in the order of the checks below, each with a blank after it, so one comparison
    // covers five predicates.
    char const* is;
  };
  Case const cases[] = {
      {Lighting::ExteriorSun, 14, "exterior "},
      {Lighting::ExteriorSunAndArtificial, 14, "exterior artificial "},
      {Lighting::ExteriorArtificial, 8, "exterior artificial only "},
      {Lighting::InteriorSun, 9, "interior environment "},
      {Lighting::InteriorSunAndArtificial, 9, "interior artificial environment "},
      {Lighting::InteriorArtificial, 8, "interior artificial only "},
  };
  EXPECT_EQ(exposureOf(settings), 14);
  for (Case const& c : cases) {
    settings.setLighting(c.lighting);
    EXPECT_EQ(exposureOf(settings), c.exposure);
    std::string is;
    if (settings.isExteriorLighting()) is += "exterior ";
    if (settings.isInteriorLighting()) is += "interior ";
    if (settings.isArtificialLighting()) is += "artificial ";
    if (settings.isArtificialOnlyLighting()) is += "only ";
    // True for the two interior schemes with sun; exterior schemes and purely artificial light do
    // not count.
    if (settings.isEnvironmentLighting()) is += "environment ";
    EXPECT_EQ(is, c.is);
  }
}

// Settings accept a background object that fits their current kind of background and refuse others
// with a state error.
TEST_F(RenderSettingsTest, BackgroundSettingsAreThoseOfItsKind) {
  // Compared exactly, including the blank between "back" and "ground" where the two literals meet.
  constexpr char refusal[] =
      "state: The setting is not applicable for current background style, please change the back "
      "ground style to ";
  ColorBackgroundSettings const color(0x123456);
  SkyBackgroundSettings const haze(3);
  GBackgroundImageRenderSettings placement;
  placement.setImageFile("Hills.png");
  ImageBackgroundSettings const image(placement);
  auto const set = [&](BackgroundSettings const& background) {
    return thrownBy([&] { settings.setBackgroundSettings(&background); });
  };

  // New settings have a sky. The end of the refusal goes by the background the settings have at
  // the moment: sky here, color and image further down.
  EXPECT_EQ(set(color), std::string(refusal) + "sky styles firstly.");
  EXPECT_EQ(set(haze), "");
  EXPECT_EQ(settings.getHaze(), 3);
  EXPECT_STREQ(settings.getBackgroundSettings()->debugGetClassName(), "SkyBackgroundSettings");
  settings.setBackground(Background::Color);
  // The exposure asset carries a flag that follows the background: setBackground turns it on for
  // Color and off for Image.
  EXPECT_TRUE(*settings.getExposureAsset().find<bool>("CompositedBackground"));
  EXPECT_EQ(set(haze), std::string(refusal) + "color style firstly.");
  EXPECT_EQ(set(color), "");
  EXPECT_EQ(settings.getColorBackgroundSettings()->getColor(), 0x123456u);
  settings.setBackground(Background::Image);
  EXPECT_FALSE(*settings.getExposureAsset().find<bool>("CompositedBackground"));
  EXPECT_EQ(set(color), std::string(refusal) + "image style firstly.");
  EXPECT_EQ(set(image), "");
  EXPECT_TRUE(settings.getImageBackgroundSettings()->Equals(placement));
  settings.setBackground(Background::Transparent);
  // A transparent background has no settings class of its own: it takes a color object without
  // complaint, and what it hands out is the plain base class.
  EXPECT_EQ(set(color), "");
  EXPECT_STREQ(settings.getBackgroundSettings()->debugGetClassName(), "BackgroundSettings");
  EXPECT_EQ(settings.getBackgroundStyle(), BackgroundStyle::Transparent);

  EXPECT_TRUE(ImageBackgroundSettings::isImageFile("a/b.JPEG"));
  // The extension must be a listed one, behind a dot, in the last part of the path. "png" has no
  // dot, the dot in "a.png/b" belongs to a directory, and "tiff" is not listed although "tif" is.
  for (char const* other : {"a.tiff", "a", "png", "a.png/b"}) EXPECT_FALSE(ImageBackgroundSettings::isImageFile(other));
}

// A sky style is not stored as such. It is worked out from the environment asset and the skies of
// the installed renderer, so the same settings can give another style once the renderer changes.
TEST_F(RenderSettingsTest, SkyStylesAreTheSkiesOfTheRenderer) {
  EXPECT_EQ(settings.getBackgroundStyle(), BackgroundStyle::SkyNoClouds);  // of the OpenGL extension
  RenderManager::setRenderManagers(new TestRenderer(false));
  // This renderer gives no asset for the style, so the sky stays as it was and the failure is
  // reported, not thrown.
  settings.setBackgroundStyle(BackgroundStyle::SkyFewClouds);
  EXPECT_EQ(settings.getEnvironmentAsset().getName(), "SunAndSky-002");
  EXPECT_EQ(settings.getBackgroundStyle(), BackgroundStyle::SkyNoClouds);
  EXPECT_NE(host.takeReports().find("Environment asset is empty"), std::string::npos);

  RenderManager::setRenderManagers(new TestRenderer);
  // Nothing was set since the last answer, SkyNoClouds; the new renderer alone changes what
  // SunAndSky-002 stands for.
  EXPECT_EQ(settings.getBackgroundStyle(), BackgroundStyle::SkyVeryFewClouds);
  settings.setBackgroundStyle(BackgroundStyle::SkyFewClouds);
  EXPECT_EQ(settings.getEnvironmentAsset().getName(), "Cloudy");
  settings.setBackgroundStyle(BackgroundStyle::SkyVeryCloudy);  // there are fewer
  EXPECT_EQ(settings.getEnvironmentAsset().getName(), "Cloudy");
  settings.setEnvironmentAsset(sky("CLEAR"));
  EXPECT_EQ(settings.getActiveEnvironmentAssetIndex(), 0);
  // Image is no sky, so this style switches the kind of background.
  settings.setBackgroundStyle(BackgroundStyle::Image);
  EXPECT_EQ(settings.getBackground(), Background::Image);
}

// An asset of another type is reported and dropped: three setters give three report lines, and the
// settings still equal new ones.
TEST_F(RenderSettingsTest, TakesAssetsOfTheRightType) {
  RenderingAsset const light("Lamp", RenderingAssetType::Light);
  settings.setEnvironmentAsset(light);
  settings.setCustomSettingsAsset(light);
  settings.setExposureAsset(light);
  std::string const reports = host.takeReports();
  EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 3) << reports;
  EXPECT_TRUE(settings.isEqual(GRenderSettings()));
}

TEST_F(RenderSettingsTest, IsEqual) {
  // Says which comparison still holds after a change: Always means both, WithoutExposure means
  // isEqualNoExposure but not isEqual, and Never means neither.
  enum { Never, WithoutExposure, Always };
  struct Case {
    std::function<void(GRenderSettings&)> change;
    int isEqual;
  };
  // Haze is compared with a tolerance: next to 10, the table expects 10.0002 to be equal and
  // 10.001 to differ.
  settings.setHaze(10);
  GBackgroundImageRenderSettings hills;
  hills.setImageFile("Hills.png");
  settings.setBkImageSettings(hills);
  auto const setImage = [&](auto const& change) {
    // change is captured by value because the lambda passed to setImage is a temporary that is
    // gone by the time the table runs.
    return [&, change](GRenderSettings& s) {
      GBackgroundImageRenderSettings image = s.getBkImageSettings();
      change(image);
      s.setBkImageSettings(image);
    };
  };
  // The first rows show what equality ignores: the floating-point resolution, the case of an image
  // file name and the render area. Setting ExteriorSun again also changes nothing, as new settings
  // have its exposure already. Replacing the environment asset by one whose name differs in case
  // alone is noticed by isEqual but not by isEqualNoExposure.
  Case const cases[] = {
      {[](GRenderSettings& s) { s.setHaze(10.0002f); }, Always},
      {[](GRenderSettings& s) { s.setFPResolution(7); }, Always},
      {setImage([](auto& image) { image.setImageFile("HILLS.png"); }), Always},
      {setImage([](auto& image) {
         image.setRenderArea({0, 0, 5, 5});
       }),
       Always},
      {[](GRenderSettings& s) { s.setLighting(Lighting::ExteriorSun); }, Always},
      {[](GRenderSettings& s) { s.setEnvironmentAsset(sky("sunandsky-002")); }, WithoutExposure},
      {[](GRenderSettings& s) { s.setExposureAsset(RenderingAsset("Dark", RenderingAssetType::Exposure)); },
       WithoutExposure},
      {[](GRenderSettings& s) { s.setEnvironmentAsset(sky("Rain")); }, Never},
      {[](GRenderSettings& s) { s.setHaze(10.001f); }, Never},
      {[](GRenderSettings& s) { s.setQuality(RenderingQuality::High); }, Never},
      {[](GRenderSettings& s) { s.setLighting(Lighting::InteriorSun); }, Never},
      {[](GRenderSettings& s) { s.setBackground(Background::Color); }, Never},
      {[](GRenderSettings& s) { s.setBackgroundColor(1); }, Never},
      {[](GRenderSettings& s) { s.setRegionRendering(true); }, Never},
      {[](GRenderSettings& s) {
         s.setRenderRegionOutline({XYZ(), XYZ(1, 1, 1)});
       },
       Never},
      {[](GRenderSettings& s) { s.setScreenResolution(false); }, Never},
      {[](GRenderSettings& s) { s.setResolution(75); }, Never},
      {[](GRenderSettings& s) { s.setPrintPageWidth(7); }, Never},
      {[](GRenderSettings& s) { s.setCustomSettingsAsset(RenderingAsset("Best", RenderingAssetType::RenderQuality)); },
       Never},
      {setImage([](auto& image) { image.setOffsetHeight(1); }), Never},
      {setImage([](auto& image) { image.setFitType(BackgroundImageFit::None); }), Never},
  };
  for (Case const& c : cases) {
    SCOPED_TRACE(&c - cases);
    // A new clone for each row keeps changes from adding up, and the check before the change shows
    // that a later difference comes from the row itself.
    Owner<GRenderSettings> const changed = settings.clone();
    EXPECT_TRUE(changed->isEqual(settings));
    c.change(*changed);
    EXPECT_EQ(changed->isEqual(settings), c.isEqual == Always);
    EXPECT_EQ(changed->isEqualNoExposure(settings), c.isEqual != Never);
    // This copy must carry over even what equality ignores. The floating-point resolution is
    // therefore compared on its own, since isEqual would not notice its loss.
    Owner<GRenderSettings> const copy(changed->__cloneForAPIOnly());
    EXPECT_TRUE(gfx::sameMembers(*copy, *changed));
    EXPECT_EQ(copy->getFPResolution(), changed->getFPResolution());
  }
}

TEST_F(RenderSettingsTest, LightSchemesStayWithTheirSettings) {
  Owner<GRenderSettings> lit = makeWithLights(), otherLit = makeWithLights();
  EXPECT_FALSE(lit->isEqual(settings));
  // A clone comes without the light scheme, whereas the assignment further down brings it along.
  EXPECT_EQ(lit->clone()->getLightSchemePtr(), nullptr);
  // Both still have a scheme, so the inequality shows that the entries themselves are compared.
  otherLit->getLightSchemePtr()->removeLightSchemeEntry(ElementId(5));
  EXPECT_FALSE(lit->isEqual(*otherLit));
  *otherLit = *lit;
  EXPECT_TRUE(lit->isEqual(*otherLit));

  auto const isGroupDeleted = [](ElementId id) { return id == ElementId(7); };
  // Counts the entries removed: group 7 and light 5, which refers to it. Light 6 refers to element
  // 8 and stays.
  EXPECT_EQ(lit->cleanupLightSchemeDuringUpgrade(nullptr, isGroupDeleted), 2);
  EXPECT_TRUE(lit->getLightSchemePtr()->getLightSchemeEntry(ElementId(6)));
  // A second run finds nothing left to remove, and settings without a scheme also give 0.
  EXPECT_EQ(lit->cleanupLightSchemeDuringUpgrade(nullptr, isGroupDeleted), 0);
  EXPECT_EQ(settings.cleanupLightSchemeDuringUpgrade(nullptr, isGroupDeleted), 0);
  // Takes out the last entry. A scheme without entries counts as equal to having none.
  lit->getLightSchemePtr()->removeLightSchemeEntry(ElementId(6));
  EXPECT_TRUE(lit->isEqual(settings));
  // Takes away the scheme as a whole, so that the pointer itself becomes null.
  LightSchemeCleaner::perform(otherLit.get());
  EXPECT_EQ(otherLit->getLightSchemePtr(), nullptr);
}

TEST_F(RenderSettingsTest, ReadsOlderVersions) {
  RenderManager::setRenderManagers(new TestRenderer);
  auto const nothing = [](gfx::StoredPart&) {};
  // A control: data of version 11 with nothing changed reads as new settings, so the differences
  // below come from the changes made to it.
  EXPECT_TRUE(readAged(11, nothing)->isEqual(settings));

  // the resolution stood in the quality
  auto read = readAged(1, [](gfx::StoredPart& part) { part.set("m_iResolution", 40); });
  // Away from the screen target the resolution is the 150 known from new settings, so the 40
  // stored under m_iResolution was not taken over.
  read->setScreenResolution(false);
  EXPECT_EQ(read->getResolution(), 150);
  // The resolution that does count in such data is the one inside the custom quality asset: 300 is
  // carried over.
  read = readAged(1, [](gfx::StoredPart& part) {
    RenderingAsset quality("Old", RenderingAssetType::RenderQuality);
    quality.set("kvo_Resolution", 300);
    part.set("m_customQualityAsset", quality);
  });
  EXPECT_EQ(read->getFPResolution(), 300);

  // skies
  auto const readSky = [&](int version, RenderingAsset const& old) {
    return readAged(version, [&](gfx::StoredPart& part) { part.set("m_oEnvironmentAssets", old); })
        ->getEnvironmentAsset()
        .getName();
  };
  // Version 7 data has its skies replaced: Dusk becomes Evening, and names without a match fall
  // back to SunAndSky-002. An asset of another type, such as Bulb, is kept, and from version 8 on
  // Dusk stays Dusk.
  EXPECT_EQ(readSky(7, sky("SunAndSky")), "SunAndSky-002");
  EXPECT_EQ(readSky(7, sky("Dusk")), "Evening");
  EXPECT_EQ(readSky(7, sky("Lamp")), "SunAndSky-002");
  EXPECT_EQ(readSky(7, sky("Unknown")), "SunAndSky-002");
  EXPECT_EQ(readSky(7, RenderingAsset("Bulb", RenderingAssetType::Light)), "Bulb");
  EXPECT_EQ(readSky(8, sky("Dusk")), "Dusk");
  // Without usable skies there is nothing to translate to, so the old name is kept and the failure
  // is reported.
  RenderManager::setRenderManagers(new TestRenderer(false));
  EXPECT_EQ(readSky(7, sky("Dusk")), "Dusk");
  EXPECT_NE(host.takeReports().find("Failed to get RenderingAssetManager"), std::string::npos);
}

// Stored exposure values are pulled into the range 0 to 21, so 25 becomes 21, -3 becomes 0 and 7
// stays. Both ways to the repair are tried, the direct call and the reading of stored data, and
// the direct one must also drop the Midtones property.
TEST_F(RenderSettingsTest, RepairsExposures) {
  struct Case {
    double stored, repaired;
  };
  for (Case const c : {Case{25, 21}, {-3, 0}, {7, 7}}) {
    RenderingAsset asset = settings.getExposureAsset();
    asset.set("ExposureValue", c.stored);
    asset.set("Midtones", 1.0);
    settings.setExposureAsset(asset);
    settings.upgradeExposureSettings();
    EXPECT_EQ(exposureOf(settings), c.repaired);
    EXPECT_FALSE(settings.getExposureAsset().find<double>("Midtones"));

    auto const read = readAged(11, [&](gfx::StoredPart& part) {
      part.set("m_oExposureAssets", asset);
      // While the mark is there the repair would not run. Checking the result of remove makes sure
      // that new data does carry it under this name.
      EXPECT_TRUE(part.remove("{F7E4A9BA-1B41-4720-9CB3-294D861330DD}"));  // the mark of files that are repaired
    });
    EXPECT_EQ(exposureOf(*read), c.repaired);
  }
  settings.setExposureAsset(RenderingAsset("", RenderingAssetType::Exposure));
  // An asset without an exposure value cannot be pulled into range, so this is reported.
  settings.upgradeExposureSettings();
  EXPECT_NE(host.takeReports().find("Invaid exposure value."), std::string::npos);
}

TEST_F(RenderSettingsTest, QualityHasPresetsAndOneCustomLevel) {
  struct Case {
    RenderingQuality::Enum quality;
    int accuracy, level;
    float noise;
  };
  for (Case const c : {Case{RenderingQuality::Draft, 1, 1, 20},
                       {RenderingQuality::Medium, 1, 5, 28},
                       {RenderingQuality::High, 2, 10, 33},
                       {RenderingQuality::VeryHigh, 2, 20, 37},
                       {RenderingQuality::Custom, 1, 1, 1}}) {
    RenderingQualitySettings const quality(c.quality);
    EXPECT_EQ(quality.getLightAndMaterialAccuracyMode(), c.accuracy);
    // By level is the rule even for presets that have a noise level. High switches to ByNoiseLevel
    // once the debug mode below is on.
    EXPECT_EQ(quality.getRenderDuration(), RenderDuration::ByLevel);
    EXPECT_EQ(quality.getRenderLevel(), c.level);
    EXPECT_EQ(quality.getActualRenderLevel(), c.level);
    EXPECT_EQ(quality.getRenderNoiseLevel(), c.noise);
    EXPECT_EQ(quality.getRenderTime(), 1);
  }
  DebugModes::GfxEnableRenderByNoiseLevel.set(true);
  EXPECT_EQ(RenderingQualitySettings(RenderingQuality::High).getRenderDuration(), RenderDuration::ByNoiseLevel);
  DebugModes::GfxEnableRenderByNoiseLevel.set(false);

  RenderingQualitySettings quality(RenderingQuality::Custom);
  // The custom level outlives a visit to a preset: Medium shows its own 5, and going back to
  // Custom brings the 7 again.
  quality.setRenderLevel(7);
  quality.setRenderingQuality(RenderingQuality::Medium);
  EXPECT_EQ(quality.getRenderLevel(), 5);
  quality.setRenderingQuality(RenderingQuality::Custom);
  EXPECT_EQ(quality.getRenderLevel(), 7);
  quality.setRenderDuration(RenderDuration::ByTime);
  // With a duration by time the level has no effect, so the actual level is 0, while
  // getRenderLevel still knows the 7.
  EXPECT_EQ(quality.getActualRenderLevel(), 0);
  settings.setRenderingQualitySettings(quality);
  EXPECT_EQ(settings.getRenderingQualitySettings().getRenderLevel(), 7);
  quality.setRenderingQuality(RenderingQuality::Medium);
  // Writes the values of the current preset over the custom ones, so the 7 is replaced by the 5 of
  // Medium.
  quality.copyToCustom();
  quality.setRenderingQuality(RenderingQuality::Custom);
  EXPECT_EQ(quality.getRenderLevel(), 5);

  settings.setCustomSettingsAsset(RenderingAsset("Empty", RenderingAssetType::RenderQuality));
  quality = settings.getRenderingQualitySettings();
  // The settings are still custom, and their asset has no property to hold the time. Nothing is
  // thrown: the value is lost, 0 is read back and two report lines remain.
  quality.setRenderTime(3);
  EXPECT_EQ(quality.getRenderTime(), 0);
  std::string const reports = host.takeReports();
  EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 2) << reports;

  // 12 is not a RenderingQuality. Reading lets it pass without an error, and it is refused when
  // the quality settings are asked for.
  auto const old = readAged(11, [](gfx::StoredPart& part) { part.set("m_eQuality", 12); });
  EXPECT_THROW(old->getRenderingQualitySettings(), InternalException);
}

TEST_F(RenderSettingsTest, ExposuresOfImagesAndViewsAreExchanged) {
  RenderingAsset asset;
  asset.set("ExposureValue", 12.5);
  RenderingImageExposureSettings image(asset);
  EXPECT_EQ(image.getExposureValue(), 12.5);
  // The asset holds nothing but the exposure value, so this 0.25 is a default. The comparison
  // below shows that the defaults agree with those of a new ViewDisplayExposure.
  EXPECT_EQ(image.getHighlights(), 0.25);
  Owner<ViewDisplayExposure> const view = image.toViewDisplayExposure();
  ViewDisplayExposure expected;
  expected.setExposure(12.5);
  EXPECT_TRUE(view->isEqual(expected));

  // Views allow more than images: their white point may reach 100000 and crushBlacks may be 0,
  // whereas images stop at 15000 and need shadows of at least 0.1.
  view->setWhitePoint(20000);
  view->setCrushBlacks(0);
  view->setBurnHighlights(0.5);
  // Values that do not fit are pulled to the nearest limit and reported, unlike in the setters,
  // which throw: 20000 becomes 15000 and 0 becomes 0.1. The 0.5 fits and goes over unchanged.
  image.setValuesFromViewDisplayExposure(view.get());
  EXPECT_EQ(image.getWhitePoint(), 15000);
  EXPECT_EQ(image.getShadows(), 0.1);
  EXPECT_EQ(image.getHighlights(), 0.5);
  std::string const reports = host.takeReports();
  EXPECT_NE(reports.find("Invalid white point value."), std::string::npos) << reports;
  EXPECT_NE(reports.find("Invalid shadows value."), std::string::npos) << reports;
}

}
