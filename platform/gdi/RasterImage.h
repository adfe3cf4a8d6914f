#pragma once
#include "platform/foundation/Owner.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceContext.h"

class AString;
class MFCView;

// An image of 32 bits a pixel with transparency in the top byte. May hold no pixels.
class ARasterImage {
public:
  ARasterImage() = default;
  ARasterImage(int width, int height) { m_bitmap.CreateDIBSection(width, height, 32); }  // black and opaque
  virtual ~ARasterImage() = default;

  bool getValid() const { return m_bitmap.width > 0; }
  int getWidth() const { return m_bitmap.width; }
  int getHeight() const { return m_bitmap.height; }
  CBitmap* getBitmap() { return &m_bitmap; }

  bool load(AString const& path);  // alpha becomes transparency. False, and the image as it was, when it can't be read
  // PNG, transparency as alpha
  bool save(AString const& path) const;

  // Drawing into it: the new object remembers what was selected before and puts it back.
  Owner<ARasterImage> selectToDC(CDC* dc);
  void restoreBitmapInDC(CDC* dc);

  // Rectangles that reach past the image are cut.
  void clean(CRect const& rect, bool transparent, COLORREF color);
  void invertTransparency(CRect const& rect);  // T becomes 255 - T
  // Opaque pixels of the source replace; both in the same place
  void combine(ARasterImage const& source, CRect const& rect);
  bool getTransparent() const;  // some pixel isn't opaque

  bool rotate90(bool clockwise);  // false: no pixels

  // The three answer null without pixels. Together with bitBlit they draw an icon and leave what is around it:
  // pixels of the key colour 0x808000 become the first value, all others are or-ed with the second
  Owner<ARasterImage> createTransparentImage(COLORREF keyReplacement, COLORREF orValue) const;
  Owner<ARasterImage> createMaskImage() const;  // white and clear where transparent, black and opaque elsewhere
  // 0 where transparent, elsewhere the colours * (255 - alpha) / 255, opaque
  Owner<ARasterImage> createTransparentImage2(int alpha) const;
  // The whole image, see CDC::StretchBlt
  void bitBlit(CDC* dc, int x, int y, int cx, int cy, PictureOp operation) const;

  // Draws pixels source.left ... source.right, rows source.bottom ... source.top (counted from the top, all four
  // included) over the logical rectangle, the image's upper edge at its larger y. Transparent pixels leave what is
  // there, half transparent ones mix.
  void draw(CDC* dc, CRect const& destination, CRect const& source) const;

  // Before draw: images that load in steps choose a size here
  virtual void initLODLoader(MFCView* view, bool forCanvas) {
    (void)view;
    (void)forCanvas;
  }

private:
  CBitmap m_bitmap;
  CBitmap* m_selectedBefore = nullptr;
};
