#pragma once
#include "GraphUtil/Display/GDisplayManager.h"

class ARasterImage;

// The picture of an overlay, kept between two paints of the window. The display manager decides when its memory goes.
class GOverlayImage {
public:
  GOverlayImage(GOverlay* overlay, int width, int height);  // overlay: borrowed, not null
  virtual ~GOverlayImage() = default;
  GOverlayImage(GOverlayImage const&) = delete;

  virtual int getMemorySize() const = 0;  // bytes
  virtual OverlayMemoryType getMemoryType() const = 0;
  virtual bool isAllocated() const = 0;
  // Overrides call these two first: they count the memory. A released image makes its overlay invalid.
  virtual void allocate();
  virtual void release();
  virtual bool onChangeSize(int width, int height) = 0;  // true: the size changed, and the image was released
  // context: null when none could be made
  virtual void clean(GContext* context, CRect const& rect, COLORREF color) = 0;
  virtual void preDrawImageContent(CRect const& rect) = 0;
  virtual void postDrawImageContent(CRect const& rect, GRasterOperation operation) = 0;
  virtual void combineWithScreen(CRect const& rect, GRasterOperation operation) const = 0;
  virtual void combineWithImage(ARasterImage* target, CRect const& rect, GRasterOperation operation) const = 0;
  virtual void dump(AString const& fileName) const = 0;
  virtual ARasterImage* getImage() const = 0;  // null when there is none in memory

  virtual void lockMemory() { m_isLocked = true; }  // in use: it stays
  virtual void unlockMemory() { m_isLocked = false; }
  bool isLocked() const { return m_isLocked; }
  bool isForced() const;  // the overlay is
  std::uint32_t getLastUseTime() const { return m_lastUseTime; }
  void updateLastUseTime();
  int getWidth() const { return m_width; }
  int getHeight() const { return m_height; }
  GDisplayManager* getDisplayManager() const;

protected:
  GOverlayImage() = default;
  GOverlay* getOverlay() const { return m_overlay; }
  void setWidth(int width) { m_width = width; }
  void setHeight(int height) { m_height = height; }

private:
  GOverlay* m_overlay = nullptr;
  std::uint32_t m_lastUseTime = 0;  // milliseconds, see GetTickCount
  int m_width = -1, m_height = -1;
  int m_countedBytes = 0;  // the overlay may become forced, or stop being it, while the image is there
  bool m_isLocked = false;
};

// A picture in ordinary memory
class GOverlayImageGdi : public GOverlayImage {
public:
  GOverlayImageGdi(GOverlay* overlay, int width, int height);
  ~GOverlayImageGdi() override;
  int getMemorySize() const override;
  OverlayMemoryType getMemoryType() const override { return OverlayMemory_Cpu; }
  bool isAllocated() const override { return bool(m_image); }
  void allocate() override;
  void release() override;
  bool onChangeSize(int width, int height) override;
  void clean(GContext* context, CRect const& rect, COLORREF color) override;  // transparent
  void preDrawImageContent(CRect const&) override {}
  void postDrawImageContent(CRect const&, GRasterOperation) override {}
  void combineWithScreen(CRect const& rect, GRasterOperation operation) const override;  // can't: reports it
  void combineWithImage(ARasterImage* target, CRect const& rect, GRasterOperation operation) const override;
  void dump(AString const& fileName) const override;
  ARasterImage* getImage() const override { return m_image.get(); }
private:
  Owner<ARasterImage> m_image;
};
