#pragma once
#include "GraphUtil/Display/GDisplayManager.h"
#include "platform/foundation/ElementId.h"
#include "platform/gdi/Region.h"

class ARasterImage;

// Knows what an overlay shows. Implemented by the application
class GOverlayDrawer {
public:
  virtual ~GOverlayDrawer() = default;
  // Called between the context's drawBegin and drawEnd
  virtual void drawOverlayContent(GOverlay* overlay, GContext* context, CRect const& rect, SiftLayer layer) = 0;
  virtual COLORREF getOverlayBackgroundColor() = 0;
};

// One layer of a window's picture: the model, temporary graphics, highlights. It keeps its picture, and knows which
// part of it is still valid. Belongs to an overlay manager, whose rectangle it has.
class GOverlay {
public:
  // useDirectScreen: it draws straight to the screen and keeps no picture
  GOverlay(GOverlayManager* manager, GraphicsAPIType api, bool useBitmap, bool useDirectScreen, ElementId id,
           bool storeZBuffer);
  GOverlay(GOverlay const&) = delete;
  virtual ~GOverlay();

  // Drawing. A context that createContext makes is the caller's; null: it can't be drawn now
  virtual Owner<GContext> createContext(CWnd* window);
  // False: there is no context, and it only was cleaned
  virtual bool draw(GOverlayDrawer* drawer, CRect const& rect, GContext* context, CWnd* window, bool isDynamic);
  virtual void clean(GContext* context, CRect const& rect, COLORREF color);
  virtual void preDrawImageContent(GContext* context, CRect const& rect);
  virtual void postDrawImageContent(GContext* context, CRect const& rect);
  virtual void combineWithScreen(CRect const& rect);
  virtual void combineWithImage(ARasterImage* target, CRect const& rect);
  virtual bool getUseInIncrementalDisplay() { return false; }

  // Its picture. From allocation to release it stays in memory.
  virtual void allocOverlayImage();
  virtual void releaseOverlayImage();
  virtual void updateImageSize();  // takes the manager's, unless the picture is in use
  GOverlayImage* getOverlayImage() const { return m_image.get(); }

  // What is valid of it
  void invalidate() { m_validRegion = CRgn(); }
  void invalidateRect(CRect const& rect);  // an empty one: all
  // With the flag, hardware pictures stay invalid.
  void validateRect(CRect const& rect, bool exceptHardware);

  ElementId getOverlayId() const { return m_overlayId; }
  GraphicsAPIType getAPIType() const { return m_apiType; }
  bool getUseBitmap() const { return m_useBitmap; }
  bool getUseDirectScreen() const { return m_useDirectScreen; }
  bool getStoreZBuffer() const { return m_storeZBuffer; }
  // Its picture counts in no budget, and is given up after each use
  bool getForce() const { return m_force; }
  void setForce(bool on) { m_force = on; }
  bool getDynamic() const { return m_dynamic; }  // drawn anew each time
  void setDynamic(bool on) { m_dynamic = on; }
  GRasterOperation getRasterOperation() const { return m_rasterOperation; }
  void setRasterOperation(GRasterOperation operation) { m_rasterOperation = operation; }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  void setSiftLayer(SiftLayer layer) { m_siftLayer = layer; }
  bool getSaveDepth() const { return m_saveDepth; }
  void setSaveDepth(bool on) { m_saveDepth = on; }
  GOverlay* getUseDepthFromOverlay() const { return m_useDepthFromOverlay; }  // borrowed, may be null
  void setUseDepthFromOverlay(GOverlay* overlay) { m_useDepthFromOverlay = overlay; }

  GOverlayManager* getOverlayManager() const { return m_manager; }
  GDisplayManager* getDisplayManager() const;
  CRect const& getRect() const;
  int getWidth() const { return getRect().Width(); }
  int getHeight() const { return getRect().Height(); }

protected:
  GOverlay() = default;                                         // without manager and picture
  virtual void combineWithScreenUsingDepth(CRect const& rect);  // overrides use the depth of the other overlay

private:
  friend class GOverlayManager;
  bool getInvalidRect(CRect const& rect, CRect* invalid) const;  // false: all of rect is valid
  void combineValidRegion(CRect const& rect, RegionMode mode);
  void dump(int number) const;  // the picture, into the journal's folder. For debuggers

  ElementId m_overlayId;
  bool m_useBitmap = false;
  bool m_force = false;
  bool m_useDirectScreen = false;
  bool m_dynamic = false;
  bool m_storeZBuffer = false;
  GraphicsAPIType m_apiType = API_Gdi;
  GOverlayManager* m_manager = nullptr;
  CRgn m_validRegion;    // none: nothing is valid
  CRect m_changed;       // around the changes since something was drawn
  int m_numChanges = 0;  // of them
  Owner<GOverlayImage> m_image;
  GRasterOperation m_rasterOperation = GRasterOperation_Copy;
  SiftLayer m_siftLayer = SL_All;
  bool m_saveDepth = false;
  GOverlay* m_useDepthFromOverlay = nullptr;
};
