#pragma once
#include "GNodes/Controls/BitmapType.h"
#include "GNodes/Tree/GNode.h"

// Shows a built-in bitmap at a point of the model, always at the same size on the screen.
class GBitmap : public GNode {
public:
  DECLARE_GNODE_CLASS(GBitmap);
  // The alignment tells which point of the bitmap lies at the coordinates. 1 left, 2 right, neither: centre; 4 top, 8
  // bottom, neither: middle.
  GBitmap(BitmapType::Enum type, unsigned int alignment);

  void getCoord(double* out) const;
  void setCoord(double const* point);
  BitmapType::Enum getBitmapType() const { return m_bitmapType; }
  unsigned int getAlignment() const { return m_alignment; }
  bool getAllowFade() const { return m_allowFade; }  // may be drawn faded; isn't stored
  void setAllowFade(bool on) { m_allowFade = on; }
  void getSize(double* size) const;        // width and height in pixels, at today's display scaling
  void getHotspot(double* hotspot) const;  // the aligned point, in pixels from the upper left corner

protected:
  GBitmap() = default;
private:
  double m_point[3] = {};
  int m_size[2] = {};  // at 100 % display scaling
  BitmapType::Enum m_bitmapType = BitmapType::None;
  unsigned int m_alignment = 0;
  bool m_allowFade = true;
};
