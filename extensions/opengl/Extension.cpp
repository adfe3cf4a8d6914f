/*
 * Connects the OpenGL context to the library's display system. NewExtension makes the Extension,
 * whose DisplayManager creates the overlay managers, images and contexts. A context draws into the
 * image of its overlay, with OpenGL for the Z-buffer and with GDI otherwise, and OverlayManager
 * then puts these images on top of each other in the window's picture. RenderManager stands apart
 * from this and only lists environments for render settings.
 */
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Display/IGraphicExtension.h"
#include "extensions/opengl/GlContext.h"
#include "platform/gdi/RasterImage.h"
#include "platform/gdi/Window.h"
#include "platform/services/RenderingAsset.h"
#include <vector>

namespace {

// Shows the overlays in the window's picture.
class OverlayManager : public GOverlayManager {
public:
  using GOverlayManager::GOverlayManager;

  GOverlay* addModelStaticOverlay(GraphicsAPIType api, ElementId* id) override {
    ElementId const newId(genNewOverlayId());
    // The manager owns the overlay from here on, so the result is looked up by its id again.
    addOverlay(Owner<GOverlay>(new GOverlay(this, api, true, false, newId, false)));
    if (id) *id = newId;
    return getOverlay(newId);
  }

  void presentArea(CRect const& area, GOverlayDrawer*) override {
    CBitmap& picture = getOutputWnd()->picture;
    bool isLowest = true;
    // Goes from the lowest overlay to the highest. Picture and image share their pixel
    // coordinates, so one rectangle serves as source and destination. With a picture and an image
    // of 800 by 600, the area (700, 500, 900, 700) shrinks to (700, 500, 800, 600).
    for (int i = 0; i < getNumOverlays(); ++i) {
      ARasterImage* const image = getOverlayAt(i)->getOverlayImage()->getImage();
      if (!image) continue;
      CRect common;
      if (!common.IntersectRect(area, {0, 0, picture.width, picture.height}) ||
          !common.IntersectRect(common, {0, 0, image->getWidth(), image->getHeight()}))
        continue;
      // The first image with pixels in the area replaces what the picture showed, and later ones
      // are combined with it. Skipped overlays leave isLowest set, so old pixels don't shine
      // through when the bottom one has no image.
      if (isLowest) DisplayUtil::copyBitmap(&picture, common, image->getBitmap(), common);
      else if (image->getWidth() == picture.width && image->getHeight() == picture.height)  // else resized meanwhile
        DisplayUtil::combineBitmaps(&picture, image->getBitmap(), common, GRasterOperation_Copy);
      isLowest = false;
    }
  }

  void incrementalDisplay(GContext* context) override {
    // The context has to bring its image up to date first, as presentArea only copies from the
    // images.
    context->present(m_area);
    presentArea(m_area, getOverlayDrawer());
  }

protected:
  void validateRectScreenCache(GOverlayDrawer* drawer, CRect const& area, bool exceptHardware) override {
    // Set before the base class starts to draw, because incrementalDisplay needs the area while
    // that goes on.
    m_area = area;
    GOverlayManager::validateRectScreenCache(drawer, area, exceptHardware);
  }

private:
  CRect m_area;  // that is being drawn. The rest of the pictures may have been dropped
};

class DisplayManager : public GDisplayManager {
public:
  DisplayManager() : GDisplayManager(DisplayManager_ZBuffer, true) {}
  bool canValidateOverlays() override { return true; }
  bool isHardwareUsable() override { return isGlDeviceUsable(); }

  Owner<GOverlayManager> createOverlayManager(CRect const& rect, CWnd* window) override {
    Owner<GOverlayManager> manager(new OverlayManager(this, rect, window, nullptr));
    // Only a plain pointer is registered. The caller owns the manager.
    registerOverlayManager(manager.get());
    return manager;
  }
  Owner<GOverlayImage> createOverlayImage(GOverlay* overlay, GraphicsAPIType, bool, bool, int width,
                                          int height) override {
    // Both kinds of context draw into an ordinary raster image, so the API makes no difference
    // here.
    return Owner<GOverlayImage>(new GOverlayImageGdi(overlay, width, height));
  }
  Owner<GContext> createOverlayContext(GOverlay* overlay, GraphicsAPIType api, CWnd*) override {
    ARasterImage* const image = overlay->getOverlayImage()->getImage();
    // Null when the overlay has no image yet or OpenGL can't be used. The contexts get the image
    // as a plain pointer, and GlContext only borrows it.
    if (!image || (api == API_ZBuffer && !isGlDeviceUsable())) return nullptr;
    Owner<GContext> context;
    if (api == API_ZBuffer) context = new GlContext(image);
    else context = new GContextStdGdi(image);
    context->setViewRect(image->getWidth(), image->getHeight());
    return context;
  }
};

// Has no renderer, but a sky for each style of render settings. New settings begin with the first.
class RenderManager : public GRenderManager, RenderingAssetManager {
public:
  RenderManager() {
    for (char const* name :
         {"SunAndSky-002", "Sky with very few clouds", "Sky with few clouds", "Cloudy sky", "Very cloudy sky"})
      m_skies.emplace_back(name, RenderingAssetType::Environment);
  }
  // The asset interface is a private base, so other code gets at it only through this method.
  RenderingAssetManager const* getRenderingAssetManager() const override { return this; }
  void getAssets(RenderingAssetType type, Arr<RenderingAsset const*>* assets) const override {
    if (type != RenderingAssetType::Environment) return;
    // These pointers lead into m_skies, which must not grow after the constructor: a vector that
    // grows moves its elements.
    for (RenderingAsset const& sky : m_skies) assets->append(&sky);
  }
  Owner<RenderingAsset> getCurrentAsset(RenderingAsset const&) const override { return nullptr; }
private:
  std::vector<RenderingAsset> m_skies;
};

class Extension : public IGraphicExtension {
public:
  Extension() { m_type = DisplayManager_ZBuffer; }
  Owner<GDisplayManager> createDisplayManager() override { return Owner<GDisplayManager>(new DisplayManager); }
  Owner<GRenderManager> createRenderManager() override { return Owner<GRenderManager>(new RenderManager); }
};

}

// C linkage keeps the name unmangled, so that it can be looked up in the library. Each call makes
// a new object and keeps no hold on it.
extern "C" IExtension* NewExtension() { return new Extension; }
