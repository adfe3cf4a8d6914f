#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/ColorRef.h"

class GFace;

// What a face is filled with.
class GFilling : public GNode {
public:
  DECLARE_GNODE_CLASS(GFilling);
  explicit GFilling(GFace const* face = nullptr) : m_pGFace(face) {}
  GFace const* getGFace() const { return m_pGFace; }     // null: none. It outlives its filling
  COLORREF getFillColor() const { return m_fillColor; }  // gfx::noColor: that of the lines
  void setFillColor(COLORREF color) { m_fillColor = color; }
private:
  GFace const* m_pGFace;
  COLORREF m_fillColor = gfx::noColor;
};
