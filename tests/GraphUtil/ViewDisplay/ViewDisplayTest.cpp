/*
 * Exercises ViewDisplayMgr, the display settings of one view: styles and the switches they bring,
 * the temporary view mode, render settings, backgrounds, fog, comparison and copying. The later
 * tests store a view, alter the stored data to look like an older file and read it back, so that
 * the upgrade on reading is covered. Some upgraded values go to static maps in
 * ViewDisplayMgrUpgradeCaches, keyed by the view that was read. Most tests share the fixture's
 * view and change it step by step, so the order of statements matters.
 */
#include "GraphUtil/Lighting/ClearLightingCacheEvent.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgrUpgradeCaches.h"
#include "gensrc/DebugModes.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include "tests/support/Thrown.h"

namespace {

using Caches = ViewDisplayMgrUpgradeCaches;

class ViewDisplayTest : public HostTest {
protected:
  // The maps are static and keyed by address. Entries left behind would outlive their views and
  // could be met by a later test.
  ~ViewDisplayTest() override {
    Caches::clearUpgradeUseSunForShadingMap();
    Caches::clearUpgradeLumeriaRenderSettingsMap();
  }
  // "light hlr edges"
  std::string switches() const {
    std::string on;
    if (view.getLighting()) on += "light ";
    if (view.getHLR()) on += "hlr ";
    if (view.getShowEdges()) on += "edges ";
    return on;
  }
  // as a file of that version that begins like a new view
  static Owner<ViewDisplayMgr> readAged(int version, auto const& age) {
    gfx::StoredData data = gfx::storeObject(ViewDisplayMgr());
    // A reference into data, so what age() changes is what gets read.
    gfx::StoredPart& part = data.part("ViewDisplayMgr");
    part.version = version;
    age(part);
    Owner<ViewDisplayMgr> read;
    EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
    return read;
  }
  // Takes all waiting reports, so a second call needs a new report. Only a piece of the text has
  // to match.
  void expectReport(char const* text) {
    std::string const reports = host.takeReports();
    EXPECT_NE(reports.find(text), std::string::npos) << reports;
  }
  ViewDisplayMgr view;
};

TEST_F(ViewDisplayTest, StylesBringTheirSwitches) {
  struct Case {
    DisplayStyle::Enum style;
    char const* switches;
  };
  int numCleared = 0;
  auto& lightingCaches = ClearLightingCacheEvent::getDispatcherStatic();
  int const observer = lightingCaches.registerObserver([&](ClearLightingCacheEvent const&) { ++numCleared; });
  EXPECT_EQ(view.getDisplayStyle(), DisplayStyle::Wireframe);
  EXPECT_EQ(switches(), "hlr edges ");
  // The order counts, since some styles keep switches from the one before. Raytrace turns the
  // light on and leaves the rest: after Shading it gives "light ", after HLR "light hlr edges ".
  for (Case const c : {Case{DisplayStyle::Shading, "light "},
                       {DisplayStyle::Raytrace, "light "},
                       {DisplayStyle::HLR, "hlr edges "},
                       {DisplayStyle::Raytrace, "light hlr edges "},
                       {DisplayStyle::Realistic, "light "},
                       {DisplayStyle::ShadingWithEdges, "light hlr edges "},
                       {DisplayStyle::FlatColors, "hlr edges "},
                       {DisplayStyle::Rendering, "hlr edges "},
                       {DisplayStyle::RealisticWithEdges, "light hlr edges "},
                       {DisplayStyle::Wireframe, "hlr edges "}}) {
    // Set anew each time, so the check below shows that Rendering keeps GDI and the other styles
    // here switch it off.
    view.setUseGDI(true);
    view.setDisplayStyle(c.style);
    EXPECT_EQ(switches(), c.switches);
    EXPECT_EQ(view.getUseGDI(), c.style == DisplayStyle::Rendering);
  }
  // Ten changes of style, but only two of them clear the lighting caches.
  EXPECT_EQ(numCleared, 2);
  // The dispatcher outlives this test, while the observer refers to a local counter.
  lightingCaches.unregisterObserver(observer);
  view.setDisplayStyle(DisplayStyle::Undefined);
  // The odd style is reported but still taken over.
  EXPECT_EQ(view.getDisplayStyle(), DisplayStyle::Undefined);
  expectReport("400");
}

TEST_F(ViewDisplayTest, TemporaryViewModeLeavesTheViewAsItWas) {
  view.setDisplayStyle(DisplayStyle::RealisticWithEdges);
  view.setCastShadows(true);
  // The mode starts with Wireframe and its switches, whatever the view had before.
  view.setUseTempViewModeSettings(true);
  EXPECT_EQ(view.getDisplayStyle(), DisplayStyle::Wireframe);
  EXPECT_EQ(switches(), "hlr edges ");
  view.setDisplayStyle(DisplayStyle::Shading);
  view.setDisplayStyle(DisplayStyle::Realistic);
  EXPECT_EQ(switches(), "light ");
  // The mode has a shadow setting of its own, which starts switched off although the view casts
  // shadows.
  EXPECT_FALSE(view.getCastShadows());
  view.setCastShadows(true);
  EXPECT_TRUE(view.getCastShadows());
  // Styles chosen in the mode do not reach the model, which still holds the view's real style.
  EXPECT_EQ(view.getModel().getSurfaces(), DisplayStyle::RealisticWithEdges);

  // A view stored in the middle of the mode must carry both states: it equals the original, and
  // ending the mode on the copy brings back the real edges.
  Owner<ViewDisplayMgr> saved;  // meanwhile
  ASSERT_EQ(gfx::readObject(gfx::storeObject(view), &saved), ErrNone);
  EXPECT_TRUE(saved->isEqual(view, true));
  saved->setUseTempViewModeSettings(false);
  EXPECT_TRUE(saved->getShowEdges());

  view.setUseTempViewModeSettings(false);
  EXPECT_EQ(view.getDisplayStyle(), DisplayStyle::RealisticWithEdges);
  EXPECT_EQ(switches(), "light hlr edges ");
  EXPECT_TRUE(view.getCastShadows());

  view.setUseTempViewModeSettings(true);
  view.setDisplayStyle(DisplayStyle::Shading);
  // The model is read, changed and set again within the mode. The transparency is meant to last,
  // while the edges switched off by the temporary Shading must not leak into the real view.
  ViewDisplayModel model = view.getModel();
  model.setTransparency(30);
  view.setModel(model);  // says nothing new about edges
  view.setUseTempViewModeSettings(false);
  EXPECT_EQ(view.getModel().getTransparency(), 30);
  EXPECT_TRUE(view.getShowEdges());

  view.setUseTempViewModeSettings(true);
  // A new mode does not go on where the last one stopped: the Shading chosen there is gone.
  EXPECT_EQ(view.getDisplayStyle(), DisplayStyle::Wireframe);
  EXPECT_FALSE(view.getCastShadows());
  // Unlike edges that change along with a style, an explicit call lasts beyond the mode.
  view.setShowEdges(false);  // the user's own wish
  view.setUseTempViewModeSettings(false);
  EXPECT_EQ(switches(), "light hlr ");

  // Going through HLR and Shading turns the edges on and off. Even so the model must come back
  // with exactly the kind it had, including the two that name no definite state.
  for (auto const edges :
       {ViewDisplayEdges::None, ViewDisplayEdges::Simple, ViewDisplayEdges::Unspecified, ViewDisplayEdges::Unchanged}) {
    model.setEdges(edges);
    view.setModel(model);
    view.setUseTempViewModeSettings(true);
    view.setDisplayStyle(DisplayStyle::HLR);
    view.setDisplayStyle(DisplayStyle::Shading);
    view.setUseTempViewModeSettings(false);
    EXPECT_EQ(view.getModel().getEdges(), edges);
  }

  view.setUseTempViewModeSettings(true);
  view.setDisplayStyle(DisplayStyle::OutOfRangeValue);  // only a temporary one may be odd
  expectReport("400");
}

TEST_F(ViewDisplayTest, AnswersDependOnStyleAndLighting) {
  // Counts upwards so that a setting can be added to it: AsSet + 1 reaches Always, while Never + 1
  // = 1 and AsSet + 0 = 1 do not.
  enum { Never, AsSet, Always };
  struct Case {
    DisplayStyle::Enum style;
    Lighting::Enum lighting;
    int shadows, camera;
    bool silhouettes, transparency, partialUpdate;
  };
  // Style and lighting are tested as pairs because one can cancel the other. Artificial light
  // alone rules out shadows for Realistic, but not for HLR.
  Case const cases[] = {
      {DisplayStyle::Wireframe, Lighting::ExteriorSun, Never, Never, false, false, true},
      {DisplayStyle::HLR, Lighting::InteriorArtificial, AsSet, Never, true, true, false},
      {DisplayStyle::Shading, Lighting::ExteriorSun, AsSet, Never, false, true, false},
      {DisplayStyle::Realistic, Lighting::InteriorSun, AsSet, AsSet, false, true, false},
      {DisplayStyle::RealisticWithEdges, Lighting::ExteriorSunAndArtificial, AsSet, Always, true, true, false},
      {DisplayStyle::Realistic, Lighting::ExteriorArtificial, Never, Always, false, true, false},
      {DisplayStyle::Raytrace, Lighting::InteriorArtificial, Always, Always, false, true, true},
  };
  ElementId const thick(7);
  view.setSilhouetteEdgesGStyleId(thick);
  view.setTransparencyIntensity(40);
  view.setAmbientShadows(true);
  for (Case const& c : cases) {
    // Names the row of the table when a check fails.
    SCOPED_TRACE(&c - cases);
    view.setDisplayStyle(c.style);
    view.setRaytraceLighting(c.lighting);
    for (int const isSet : {false, true}) {
      view.setCastShadows(isSet);
      view.setCameraControlActive(isSet);
      // The setter may be called in any style, but the getter answers for the current style and
      // lighting. So true does not always come back after setting true.
      EXPECT_EQ(view.getCastShadows(), c.shadows + isSet >= Always);
      EXPECT_EQ(view.getCameraControlActive(), c.camera + isSet >= Always);
    }
    view.enableSilhouettes(true);
    // An empty id says that no silhouettes are to be drawn, either because the style has none or
    // because they are off. The id for updates is the stored one in both cases.
    EXPECT_EQ(view.getSilhouetteEdgesGStyleId(), c.silhouettes ? thick : ElementId());
    view.enableSilhouettes(false);
    EXPECT_EQ(view.getSilhouetteEdgesGStyleId(), ElementId());
    EXPECT_EQ(view.getSilhouetteEdgesGStyleIdForUpdate(), thick);
    // The stored 40 is hidden by Wireframe and shows again in the next rows, so a getter that
    // answers 0 has not changed it.
    EXPECT_EQ(view.getTransparencyIntensity(), c.transparency ? 40 : 0);
    EXPECT_EQ(view.dontSupportPartialUpdate(), !c.partialUpdate);
  }
  view.setDisplayStyle(DisplayStyle::Shading);
  view.setSunAndShadowSettingsId(ElementId(3));
  EXPECT_TRUE(view.getCastShadows());
  // Handing over an empty id switches shadows off, although the loop above got them from a view
  // that had never been given an id.
  view.setSunAndShadowSettingsId(ElementId());
  EXPECT_FALSE(view.getCastShadows());
}

TEST_F(ViewDisplayTest, OwnsItsRenderSettings) {
  view.setRaytraceLighting(Lighting::InteriorSun);
  GRenderSettings const* const old = view.getRaytraceSettings();
  // The view gets its own settings back. They have to be copied before the old ones are let go, or
  // the lighting would be read from freed memory.
  view.setRaytraceSettings(old);
  EXPECT_EQ(view.getRaytraceLighting(), Lighting::InteriorSun);

  // Null is allowed. Getters then answer with defaults, while setters have nowhere to put the
  // value and report that.
  view.setRaytraceSettings(nullptr);
  EXPECT_EQ(view.getRaytraceLighting(), Lighting::ExteriorSun);
  EXPECT_TRUE(view.getRaytraceBkImageSettings().isEqual({}));
  view.setDisplayStyle(DisplayStyle::Realistic);
  view.setCastShadows(true);
  // Shadows still follow their switch without ray-trace settings, but camera control is off.
  EXPECT_TRUE(view.getCastShadows());
  EXPECT_FALSE(view.getCameraControlActive());
  view.setRaytraceLighting(Lighting::ExteriorSun);
  expectReport("no ray-trace settings");
  // The type comes first, because image settings are refused for other backgrounds with a
  // different report.
  view.setBackgroundType(ViewDisplayBackgroundType::Image);
  view.setRaytraceBkImageSettings({});
  expectReport("no ray-trace settings");
  // A background of type Image is also passed on to the ray-trace settings, which is why this
  // setter complains too.
  view.setBackground(view.getBackground());
  expectReport("no ray-trace settings");

  GRenderSettings const settings;
  EXPECT_TRUE(ViewDisplayMgr::compareRenderingSettings(nullptr, nullptr));
  EXPECT_FALSE(ViewDisplayMgr::compareRenderingSettings(nullptr, &settings));
  // The render settings are separate from the ray-trace ones: they are still there, with default
  // values, after the others were set to null.
  EXPECT_TRUE(ViewDisplayMgr::compareRenderingSettings(view.getRenderSettings(), &settings));
}

TEST_F(ViewDisplayTest, BackgroundImagesAreRenderedToo) {
  ViewDisplayBackground background;
  background.setType(ViewDisplayBackgroundType::Image);
  background.setImagePath("Hills.png");
  background.setImageOffsets({2, 3});
  struct Case {
    ViewDisplayBackgroundImageFlags::Enum flags;
    BackgroundImageFit::Enum fit;
  };
  // Each way of placing the image is translated to a fit for the renderer. Tiling and a fixed
  // aspect ratio both become None, the other two become Stretch.
  for (Case const c : {Case{ViewDisplayBackgroundImageFlags::None, BackgroundImageFit::Stretch},
                       {ViewDisplayBackgroundImageFlags::UseTiling, BackgroundImageFit::None},
                       {ViewDisplayBackgroundImageFlags::FitToScreen, BackgroundImageFit::Stretch},
                       {ViewDisplayBackgroundImageFlags::FixedAspectRatio, BackgroundImageFit::None}}) {
    background.setImageFlags(c.flags);
    view.setBackground(background);
    // setBackground() alone has to bring file, fit and offsets to the ray-trace settings; nothing
    // else is called for them.
    GBackgroundImageRenderSettings const image = view.getRaytraceBkImageSettings();
    EXPECT_EQ(image.getFitType(), c.fit);
    EXPECT_EQ(image.getImageFile(), "Hills.png");
    EXPECT_EQ(image.getOffsetWidth(), 2);
    EXPECT_EQ(image.getOffsetHeight(), 3);
  }
  EXPECT_EQ(view.getBackgroundImage(), "Hills.png");
  GBackgroundImageRenderSettings sea;
  sea.setImageFile("Sea.png");
  // In the Rendering style the image comes from the render settings and no longer from the view's
  // background, so the two files get different names.
  view.getRenderSettings()->setBkImageSettings(sea);
  view.setDisplayStyle(DisplayStyle::Rendering);
  EXPECT_EQ(view.getBackgroundImage(), "Sea.png");

  // The arguments are sky, middle and ground from top to bottom; the middle one becomes the
  // background colour.
  view.setBackground(ViewDisplayBackground::createGradient(1, 2, 3));
  EXPECT_EQ(view.getBackgroundType(), ViewDisplayBackgroundType::Gradient);
  EXPECT_EQ(view.getSkyColor(), 1u);
  EXPECT_EQ(view.getBackgroundColor(), 2u);
  EXPECT_EQ(view.getGroundColor(), 3u);
  view.setRaytraceBkImageSettings(sea);
  expectReport("without the background type set to 'Image'");
  // The refused call leaves the image of the earlier background in place.
  EXPECT_EQ(view.getRaytraceBkImageSettings().getImageFile(), "Hills.png");
  // Passing 0.5 is the same as leaving the argument out.
  EXPECT_EQ(ViewDisplayBackground::createSky(0.5), ViewDisplayBackground::createSky());
}

// Depth cueing has no values of its own but is worked out from the fog. Fading is the reverse of
// density: 70 gives 100 - 70 = 30, and setting 10 gives a density of 90.
TEST_F(ViewDisplayTest, DepthCueingIsItsFog) {
  view.setEnableFog(true);
  view.setFogStart(20);
  view.setFogDensity(70);
  ViewDisplayDepthCueing cueing = view.getDepthCueing();
  EXPECT_TRUE(cueing.getEnableDepthCueing());
  EXPECT_EQ(cueing.getStartPercentage(), 20);
  EXPECT_EQ(cueing.getEndPercentage(), 100);
  EXPECT_EQ(cueing.getFadeTo(), 30);
  // An empty range is allowed: start and end may be equal.
  cueing.setStartEndPercentages(50, 50);
  cueing.setFadeTo(10);
  view.setDepthCueing(cueing);
  EXPECT_EQ(view.getFogEnd(), 50);
  EXPECT_EQ(view.getFogDensity(), 90);
  EXPECT_TRUE(view.getDepthCueing().isEqual(cueing));
  // The setter accepts a start of 60 behind the end at 50. It is the conversion to depth cueing
  // that throws.
  view.setFogStart(60);
  EXPECT_NE(thrownBy([&] { view.getDepthCueing(); }), "");
}

TEST_F(ViewDisplayTest, CopiesAndCompares) {
  // Says which comparisons still hold after the change. Always means both, AsStored means only
  // serializedFieldsAreEqual(), and Never means neither.
  enum { Never, AsStored, Always };
  struct Case {
    std::function<void(ViewDisplayMgr&)> change;
    int isEqual;
  };
  // A new member that matters for equality should get a row here. The first row shows one that
  // neither comparison looks at, the type of exposure settings.
  Case const cases[] = {
      {[](ViewDisplayMgr& v) { v.setExposureSettingsType(ViewDisplayExposureType::Manual); }, Always},
      {[](ViewDisplayMgr& v) { v.setIsRendering(true); }, AsStored},
      {[](ViewDisplayMgr& v) { v.setUseTempViewModeSettings(true); }, AsStored},
      {[](ViewDisplayMgr& v) {
         v.setUseTempViewModeSettings(true);
         v.setDisplayStyle(DisplayStyle::Shading);
       },
       AsStored},
      {[](ViewDisplayMgr& v) {  // looks the same until the mode ends
         v.setShowEdges(false);
         v.setUseTempViewModeSettings(true);
         v.setDisplayStyle(DisplayStyle::HLR);
       },
       Never},
      {[](ViewDisplayMgr& v) { v.setFogColor(1); }, Never},
      {[](ViewDisplayMgr& v) { v.setSkyColor(1); }, Never},
      {[](ViewDisplayMgr& v) { v.setSunIntensity(1); }, Never},
      {[](ViewDisplayMgr& v) { v.setSmoothEdges(true); }, Never},
      {[](ViewDisplayMgr& v) { v.setAmbientShadows(true); }, Never},
      {[](ViewDisplayMgr& v) { v.setDrawPolyNormals(true); }, Never},
      {[](ViewDisplayMgr& v) { v.setCameraControlActive(true); }, Never},
      {[](ViewDisplayMgr& v) { v.setHLR(false); }, Never},
      {[](ViewDisplayMgr& v) { v.setRaytraceLighting(Lighting::InteriorSun); }, Never},
      {[](ViewDisplayMgr& v) { v.setRaytraceSettings(nullptr); }, Never},
      {[](ViewDisplayMgr& v) {
         ViewDisplaySketchyLines lines;
         lines.setJitter(5);
         v.setSketchyLines(lines);
       },
       Never},
      {[](ViewDisplayMgr& v) {
         ViewDisplayExposure exposure;
         exposure.setGamma(3);
         v.setExposure(exposure);
       },
       Never},
  };
  for (Case const& c : cases) {
    SCOPED_TRACE(&c - cases);
    // Each row starts from a fresh copy, so changes do not add up.
    ViewDisplayMgr changed(view);
    EXPECT_TRUE(changed.isEqual(view, true));
    c.change(changed);
    EXPECT_EQ(changed.isEqual(view, true), c.isEqual == Always);
    EXPECT_EQ(changed.serializedFieldsAreEqual(view, true), c.isEqual != Never);
    // The copy has to take over the change even where the comparison of stored fields would not
    // notice that it was lost.
    EXPECT_TRUE(ViewDisplayMgr(changed).isEqual(changed, true));
    Owner<ViewDisplayMgr> read;
    ASSERT_EQ(gfx::readObject(gfx::storeObject(changed), &read), ErrNone);
    // Only the stored fields can be expected to survive, as isRendering and the like belong to the
    // running view.
    EXPECT_TRUE(read->serializedFieldsAreEqual(changed, true));
  }
  ViewDisplayMgr other;
  other.getRenderSettings()->setHaze(3);
  // The second argument says whether the render settings take part. The differing haze is ignored
  // with false and noticed with true.
  EXPECT_TRUE(other.isEqual(view, false));
  view.assign(other, false);
  // With false, assign() leaves the target's own render settings alone. Assigning a view to itself
  // with true must not lose them either.
  EXPECT_EQ(view.getRenderSettings()->getHaze(), 0);
  view.assign(view, true);
  EXPECT_FALSE(other.isEqual(view, true));
  // Haze has no influence on cached graphics, so the caches may stay. A change of style makes them
  // stale.
  EXPECT_TRUE(other.graphicCacheRelatedFieldsAreEqual(view));
  other.setDisplayStyle(DisplayStyle::HLR);
  EXPECT_FALSE(other.graphicCacheRelatedFieldsAreEqual(view));
}

TEST_F(ViewDisplayTest, DetailLevelIsTemporary) {
  {
    // The level lasts as long as the returned object, which therefore needs a name; an unnamed one
    // would end in the same statement.
    auto const fine = view.setTemporaryViewDetailLevel(ViewDetailLevel::Fine);
    EXPECT_EQ(view.getTemporaryViewDetailLevel(), ViewDetailLevel::Fine);
    // A view with a temporary level still equals a new one, so the level takes no part in
    // comparison.
    EXPECT_TRUE(view.isEqual(ViewDisplayMgr(), true));
  }
  EXPECT_EQ(view.getTemporaryViewDetailLevel(), ViewDetailLevel::Undefined);
}

TEST_F(ViewDisplayTest, ComputesExposures) {
  auto const automatic = &ViewDisplayExposure::getAutomaticExposure;
  EXPECT_EQ(automatic(DisplayStyle::Raytrace, Lighting::InteriorSun), 9);
  EXPECT_EQ(automatic(DisplayStyle::Shading, Lighting::InteriorSun), 14);
  EXPECT_EQ(automatic(DisplayStyle::Realistic, Lighting::InteriorArtificial), 8);
  DebugModes::GfxUseCanonToneMapping.set(true);
  EXPECT_EQ(automatic(DisplayStyle::Shading, Lighting::ExteriorSun), 9);

  double exposure = 0, shutterSpeed = 0, fNumber = 0;
  // The exposure value is log2(f-number² / time): 16² * 64 = 16384, which is 2 to the power of 14.
  EXPECT_TRUE(ViewDisplayExposure::calculateExposureFromShutterSpeedAndFNumber(1. / 64, 16, &exposure));
  EXPECT_EQ(exposure, 14);
  EXPECT_TRUE(ViewDisplayExposure::calculateShutterSpeedAndFNumberFromExposure(14, &shutterSpeed, &fNumber));
  // The way back gives the shutter speed as 64, the denominator, although the first function takes
  // 1/64 seconds.
  EXPECT_EQ(shutterSpeed, 64);
  EXPECT_EQ(fNumber, 16);

  ViewDisplayExposure dark, copy;
  dark.setExposure(3);
  dark.setGamma(1);
  dark.setType(ViewDisplayExposureType::Manual);
  // The type is neither copied nor compared: copy stays Automatic, yet isEqual() says yes.
  copy.assign(dark);
  EXPECT_TRUE(copy.isEqual(dark));
  EXPECT_EQ(copy.getType(), ViewDisplayExposureType::Automatic);
}

// --- Older models

TEST_F(ViewDisplayTest, ReadsMembersThatMoved) {
  // Sets members under the names they had in the view itself; today they are reached through parts
  // such as the model. Most values differ from each other, so two members that got mixed up would
  // be noticed.
  auto const read = readAged(31, [](gfx::StoredPart& part) {
    part.set("m_bGhostSurfaces", true);
    part.set("m_bEnableFog", true);
    part.set("m_nFogStart", 5);
    part.set("m_nFogEnd", 6);
    part.set("m_nFogDensity", 0);
    part.set("m_fogColor", COLORREF(1));
    part.set("m_backgroundType", ViewDisplayBackgroundType::Gradient);
    part.set("m_backgroundColor", COLORREF(2));
    part.set("m_groundColor", COLORREF(3));
    part.set("m_skyColor", COLORREF(4));
    part.set("m_exposureSettingsType", ViewDisplayExposureType::Manual);
    part.set("m_bCastShadows", true);
    part.set("m_bUseAmbientLighting", true);
    part.set("m_enableSilhouettes", true);
    part.set("m_silhouetteEdgesGStyleId", ElementId(7));
    part.set("m_viewDisplayRenderType", DisplayStyle::Shading);
    part.set("m_bShowEdges", true);
    part.set("m_bShowSurfacePatterns", false);
    part.set("m_nSunIntensity", 8);
    part.set("m_nAmbientIntensity", 9);
    part.set("m_nShadowIntensity", 10);
    part.set("m_idShadowsSettings", ElementId(11));
  });
  ViewDisplayModel const& model = read->getModel();
  // The old switch for ghost surfaces knew only on and off; on becomes a transparency of 30.
  EXPECT_EQ(model.getTransparency(), 30);
  EXPECT_TRUE(read->getEnableFog());
  EXPECT_EQ(read->getFogStart(), 5);
  EXPECT_EQ(read->getFogEnd(), 6);
  // Zero is a valid density here and must not be taken for a missing value.
  EXPECT_EQ(read->getFogDensity(), 0);
  EXPECT_EQ(read->getFogColor(), 1u);
  EXPECT_EQ(read->getBackgroundType(), ViewDisplayBackgroundType::Gradient);
  EXPECT_EQ(read->getBackgroundColor(), 2u);
  EXPECT_EQ(read->getGroundColor(), 3u);
  EXPECT_EQ(read->getSkyColor(), 4u);
  EXPECT_EQ(read->getExposureSettingsType(), ViewDisplayExposureType::Manual);
  EXPECT_TRUE(read->getCastShadows());
  EXPECT_TRUE(read->getAmbientShadows());
  EXPECT_TRUE(read->getEnableSilhouettes());
  EXPECT_EQ(read->getSilhouetteEdgesGStyleIdForUpdate(), ElementId(7));
  EXPECT_EQ(read->getDisplayStyle(), DisplayStyle::Shading);
  // Choosing Shading switches edges off, but a stored switch has to win when a file is read.
  EXPECT_TRUE(read->getShowEdges());
  EXPECT_FALSE(read->getShowSurfacePatterns());
  EXPECT_EQ(read->getSunIntensity(), 8);
  EXPECT_EQ(read->getAmbientIntensity(), 9);
  EXPECT_EQ(read->getShadowIntensity(), 10);
  EXPECT_EQ(read->getSunAndShadowSettingsId(), ElementId(11));
}

TEST_F(ViewDisplayTest, MovesOddOldValuesIntoRange) {
  auto const read = readAged(31, [](gfx::StoredPart& part) {
    // Out of range on both sides: -20 must go up to 0 and 150 down to 100, so each limit is tested
    // once.
    part.set("m_nFogStart", -20);
    part.set("m_nFogEnd", 150);
    part.set("m_nFogDensity", 101);
    part.set("m_nSunIntensity", 101);
    part.set("m_nAmbientIntensity", 101);
    part.set("m_nShadowIntensity", 101);
    part.set("m_nTransparencyIntensity", 120);
    part.set("m_backgroundType", ViewDisplayBackgroundType::Enum(1));
    part.set("m_exposureSettingsType", ViewDisplayExposureType::Enum(9));
    part.set("m_viewDisplayRenderType", DisplayStyle::OutOfRangeValue);
    part.set("m_bCastShadows", true);
    part.set("m_idShadowsSettings", ElementId());
  });
  // Reading has finished by now, so all the reports are waiting. They are taken once and searched
  // several times, since taking them empties the list.
  std::string const reports = host.takeReports();
  for (char const* what : {"Fog Start out", "Fog End out", "Fog Density out", "Sunlight Intensity out",
                           "Ambient Intensity out", "Shadow Intensity out", "Transparency Intensity out",
                           "Unknown background type 1", "Unknown exposure type 9", "Unknown display style 10"})
    EXPECT_NE(reports.find(what), std::string::npos) << what;
  EXPECT_EQ(read->getFogStart(), 0);
  EXPECT_EQ(read->getFogEnd(), 100);
  EXPECT_EQ(read->getModel().getTransparency(), 100);
  EXPECT_EQ(read->getDisplayStyle(), DisplayStyle::Wireframe);
  // Wireframe never casts shadows, so the style changes to one that follows the switch. What is
  // left to keep shadows off is the empty settings id, although the stored switch was on.
  read->setDisplayStyle(DisplayStyle::HLR);
  EXPECT_FALSE(read->getCastShadows());
}

TEST_F(ViewDisplayTest, RepairsOldVersions) {
  // Stores GDI on and HLR off, whatever the style. This does not fit most styles, so the checks
  // can tell whether reading has put the switches right.
  auto const readStyle = [&](int version, DisplayStyle::Enum style) {
    return readAged(version, [&](gfx::StoredPart& part) {
      ViewDisplayModel model;
      model.setSurfaces(style);
      part.set("m_model", model);
      part.set("m_useGDI", true);
      part.set("m_hlr", false);
    });
  };
  // Version 1 is the last one in which Rendering turns into Shading, with that style's switches;
  // from version 2 on it stays.
  EXPECT_EQ(readStyle(2, DisplayStyle::Rendering)->getDisplayStyle(), DisplayStyle::Rendering);
  Owner<ViewDisplayMgr> read = readStyle(1, DisplayStyle::Rendering);
  EXPECT_EQ(read->getDisplayStyle(), DisplayStyle::Shading);
  EXPECT_TRUE(read->getLighting());
  EXPECT_FALSE(read->getShowEdges());
  read = readStyle(31, DisplayStyle::Wireframe);
  EXPECT_FALSE(read->getUseGDI());
  EXPECT_TRUE(read->getHLR());
  read = readStyle(31, DisplayStyle::Raytrace);
  EXPECT_EQ(read->getDisplayStyle(), DisplayStyle::Raytrace);
  // The style is kept, but an old file with an active ray-trace view is worth a report.
  expectReport("ray-trace view active");
  read = readStyle(32, DisplayStyle::Raytrace);  // today's come back as they were
  EXPECT_TRUE(read->getUseGDI());

  ViewDisplayFog fog;
  fog.setDensity(0);
  gfx::StoredData data = gfx::storeObject(fog);
  // Only the fog's own version decides here. In version 1 a density of 0 is read as 100.
  data.part("ViewDisplayFog").version = 1;
  Owner<ViewDisplayFog> readFog;
  ASSERT_EQ(gfx::readObject(data, &readFog), ErrNone);
  EXPECT_EQ(readFog->getDensity(), 100);

  data = gfx::storeObject(ViewDisplayExposure());
  data.part("ViewDisplayExposure").set("m_exposure", 12);
  Owner<ViewDisplayExposure> exposure;
  ASSERT_EQ(gfx::readObject(data, &exposure), ErrNone);
  EXPECT_EQ(exposure->getExposure(), 12);
}

TEST_F(ViewDisplayTest, KeepsOldValuesForTheApplication) {
  // Writes a view as an old file would hold it: render settings under their former member name,
  // the sun switch added and a haze of 500. The quality is set in each stored GRenderSettings
  // part, because these are objects of their own within the data.
  auto const readOld = [&](int version, int quality) {
    view.getRenderSettings()->setHaze(500);
    gfx::StoredData data = gfx::storeObject(view);
    data.part("ViewDisplayMgr").version = version;
    data.part("ViewDisplayMgr").rename("m_oStaticLumeriaRenderSettings", "m_oRenderSettings");
    data.part("ViewDisplayMgr").set("m_bUseSunForShading", true);
    for (gfx::StoredObject& object : data.objects)
      for (gfx::StoredPart& part : object)
        if (part.className == "GRenderSettings") part.set("m_eQuality", quality);
    Owner<ViewDisplayMgr> read;
    EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
    return read;
  };
  // Both views stay alive to the end, since their addresses are the keys for looking up what was
  // kept.
  Owner<ViewDisplayMgr> const read = readOld(31, 12), custom = readOld(4, RenderingQuality::Custom);
  EXPECT_TRUE(Caches::getUpgradeUseSunForShadingMap()[read.get()]);
  // The same true was stored in both files, but for version 4 it is not passed on.
  EXPECT_FALSE(Caches::getUpgradeUseSunForShadingMap()[custom.get()]);
  // A reference to the static map, so later reads and the clearing below show through it.
  auto& cached = Caches::getUpgradeLumeriaRenderSettingsMap();
  // Stops the test when entries are missing, because the lines below follow the stored pointers.
  ASSERT_EQ(cached.size(), 2);
  // The old quality 12 becomes Draft, and a haze of 500 becomes 15.
  EXPECT_EQ(cached[read.get()]->getQuality(), RenderingQuality::Draft);
  EXPECT_EQ(cached[read.get()]->getHaze(), 15);
  RenderingQualitySettings const quality = cached[custom.get()]->getRenderingQualitySettings();
  // A custom quality keeps no name to go by, so it is checked through the detailed settings that
  // were filled in for it.
  EXPECT_EQ(quality.getRenderLevel(), 10);
  EXPECT_EQ(quality.getLightAndMaterialAccuracyMode(), LightAndMaterialAccuracyMode::Advanced);

  Owner<ViewDisplayMgr> const odd = readOld(31, 99);
  // An unknown quality still gets an entry, with Draft and a report, so the application finds
  // something for each such view.
  EXPECT_EQ(cached[odd.get()]->getQuality(), RenderingQuality::Draft);
  expectReport("Unknown rendering quality 99");

  // The kept values belong to one load. Starting the next must drop them, or keys of views from
  // the last document would remain.
  gfx::beginDocumentLoad();
  EXPECT_TRUE(cached.empty());
  EXPECT_TRUE(Caches::getUpgradeUseSunForShadingMap().empty());
  DebugModes::SkipLumeriaRenderSettingsUpgrade.set(true);
  // The same kind of file that filled the map before now leaves it empty, so the switch alone
  // makes the difference.
  readOld(31, RenderingQuality::Draft);
  EXPECT_TRUE(cached.empty());
}

}
