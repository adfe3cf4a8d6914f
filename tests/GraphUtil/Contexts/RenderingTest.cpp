/*
 * These tests check two answers of GContextUtil: whether an artificial light is on and how far it
 * is dimmed, and how textures wrap in a given view. The first depends on the render settings and a
 * light scheme, the second on the context's viewport info and API type and on the render manager.
 * That manager is set globally, so the fixture takes it away after each test.
 */
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestRenderer.h"

namespace {

class RenderingTest : public HostTest {
protected:
  ~RenderingTest() override { RenderManager::setRenderManagers(nullptr); }
};

TEST_F(RenderingTest, ArtificialLightsNeedArtificialLighting) {
  GRenderSettings settings;
  LightScheme scheme;
  ElementId const lamp(5);
  scheme.setLightSchemeEntry(lamp, {LightSchemeEntry_Light, true, 0.25, ElementId()});
  // Starts at 0 so that the 1 expected below must have been written by the call, even though it
  // returns false.
  double dimmer = 0;
  EXPECT_FALSE(GContextUtil::artificialLightStatus(&settings, scheme, lamp, &dimmer));
  EXPECT_EQ(dimmer, 1);
  settings.setLighting(Lighting::InteriorSunAndArtificial);
  EXPECT_TRUE(GContextUtil::artificialLightStatus(&settings, scheme, lamp, &dimmer));
  EXPECT_EQ(dimmer, 0.25);
  // A light without an entry in the scheme counts as on, and the dimmer may be left out.
  EXPECT_TRUE(GContextUtil::artificialLightStatus(&settings, scheme, ElementId(6), nullptr));

  EXPECT_FALSE(GContextUtil::artificialLightStatus(nullptr, scheme, lamp, &dimmer));
  EXPECT_FALSE(GContextUtil::artificialLightStatus(&settings, scheme, ElementId(), &dimmer));
  std::string const reports = host.takeReports();
  // Only the calls with missing settings and with an invalid id report something, one line each.
  // Lighting without artificial lights is an ordinary answer.
  EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 2) << reports;
}

TEST_F(RenderingTest, RealisticViewsHaveParametricTextures) {
  // Differs from a plain context only in its API type.
  struct RenderContext : PlainContext {
    GraphicsAPIType getAPIType() override { return API_Render; }
  };
  ViewDisplayMgr display;
  PlainContext context;
  // The viewport info refers to the display by pointer, so display is declared outside and
  // outlives each call.
  auto const wrapping = [&](DisplayStyle::Enum style, DrawingAlgorithm algorithm) {
    display.setDisplayStyle(style);
    GContextViewportInfo viewport;
    viewport.setViewDisplayMgr(&display);
    viewport.setDrawingAlgorithm(algorithm);
    context.setViewportInfo(viewport);
    return GContextUtil::calcTextureWrappingType(&context);
  };
  EXPECT_EQ(GContextUtil::calcTextureWrappingType(&context), TextureWrapping_None);  // no display
  RenderManager::setRenderManagers(new TestRenderer(false));
  // The same style gives None here and Parametric below, so the render manager has a say as well.
  EXPECT_EQ(wrapping(DisplayStyle::Realistic, DA_Default), TextureWrapping_None);
  RenderManager::setRenderManagers(new TestRenderer);
  EXPECT_EQ(wrapping(DisplayStyle::Realistic, DA_Default), TextureWrapping_Parametric);
  EXPECT_EQ(wrapping(DisplayStyle::Raytrace, DA_Default), TextureWrapping_Parametric);
  EXPECT_EQ(wrapping(DisplayStyle::Shading, DA_Default), TextureWrapping_None);
  EXPECT_EQ(wrapping(DisplayStyle::Realistic, DA_GroundAndSun), TextureWrapping_None);
  EXPECT_EQ(wrapping(DisplayStyle::Realistic, DA_OcclusionCulling), TextureWrapping_None);
  // This context gets no viewport info, yet its wrapping is parametric, unlike the plain one
  // without a display above.
  RenderContext renderer;
  EXPECT_EQ(GContextUtil::calcTextureWrappingType(&renderer), TextureWrapping_Parametric);
}

}
