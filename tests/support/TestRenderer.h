#pragma once
#include "GraphUtil/Display/RenderManager.h"
#include "platform/foundation/Arr.h"
#include "platform/services/RenderingAsset.h"

// A renderer with three skies and a library of materials, for RenderManager::setRenderManagers. "Dusk" of old files is
// "Evening" today, and "Lamp" has become something else. isThere: false stands for a machine without any.
class TestRenderer : public IRenderManagersInterface, GRenderManager, RenderingAssetManager {
public:
  explicit TestRenderer(bool isThere = true) : m_isThere(isThere) {}
  static RenderingAsset sky(char const* name) { return RenderingAsset(name, RenderingAssetType::Environment); }

  GRenderManager* getRenderManager() override { return m_isThere ? this : nullptr; }
  bool isMaterialLibraryAvailable() override { return m_isThere; }
  void setMaterialLibraryAvailable(bool) override {}
  void initialise() override {}
  void uninitialise() override {}
  bool initialised() override { return true; }
  RenderingAssetManager const* getRenderingAssetManager() const override { return this; }
  void getAssets(RenderingAssetType type, Arr<RenderingAsset const*>* assets) const override {
    if (type != RenderingAssetType::Environment) return;
    for (RenderingAsset const& asset : m_skies) assets->append(&asset);
  }
  Owner<RenderingAsset> getCurrentAsset(RenderingAsset const& old) const override {
    if (old.getName() == "Dusk") return sky("Evening").clone();
    if (old.getName() == "Lamp") return RenderingAsset("Lamp", RenderingAssetType::Light).clone();
    return nullptr;
  }

private:
  bool const m_isThere;
  RenderingAsset const m_skies[3] = {sky("Clear"), sky("SunAndSky-002"), sky("Cloudy")};
};
