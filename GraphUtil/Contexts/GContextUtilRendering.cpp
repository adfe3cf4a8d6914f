/*
 * Answers two questions that drawing asks before it shades: whether an artificial light shines,
 * and whether textures are laid on by parameters. Both answers are worked out anew from the
 * settings at each call.
 */
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Display/RenderManager.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "platform/diagnostics/Diagnostics.h"

// Sunlit schemes switch artificial lights off without asking the light scheme, and dimmer is then
// 1. With invalid arguments it is not written at all, so callers should set it beforehand.
bool GContextUtil::artificialLightStatus(GRenderSettings const* settings, LightScheme const& scheme, ElementId light,
                                         double* dimmer) {
  if (!settings || light < ElementId(0)) {
    dbgWarn(8, "GraphUtil/GContextUtil", "GRenderSettings or light id are invalid");
    return false;
  }
  if (dimmer) *dimmer = 1;
  Lighting::Enum const lighting = settings->getLighting();
  return lighting != Lighting::ExteriorSun && lighting != Lighting::InteriorSun && scheme.isLightOn(light, dimmer);
}

// The rendering interface gets parametric textures whatever the style. Elsewhere a realistic
// style, a pass that draws colours and the material library are all needed; without a display the
// style is Undefined and the answer is none.
GTextureWrappingType GContextUtil::calcTextureWrappingType(GContext const* context) {
  // contexts implement getAPIType without const, but it changes nothing
  if (const_cast<GContext*>(context)->getAPIType() == API_Render) return TextureWrapping_Parametric;
  GContextViewportInfo const& viewport = context->getViewportInfo();
  ViewDisplayMgr const* const display = viewport.getViewDisplayMgr();
  DisplayStyle::Enum const style = display ? display->getDisplayStyle() : DisplayStyle::Undefined;
  bool const isRealistic =
      style == DisplayStyle::Realistic || style == DisplayStyle::RealisticWithEdges || style == DisplayStyle::Raytrace;
  DrawingAlgorithm const algorithm = viewport.getDrawingAlgorithm();
  bool const isInColors = algorithm != DA_OcclusionCulling && algorithm != DA_GroundAndSun;
  return isRealistic && isInColors && RenderManager::getRenderManagers()->isMaterialLibraryAvailable()
             ? TextureWrapping_Parametric
             : TextureWrapping_None;
}
