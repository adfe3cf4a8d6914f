#pragma once
#include "GNodes/Fillings/GFillingHolder.h"
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"
#include "platform/services/RenderingAsset.h"

class Drawer;
class GFace;
class GFilling;
class GGeomRenderNode;
class GZBufferAttrRenderNode;
class Material;

// Draws one face: its surface, the lines of its fillings, and its silhouettes. What depends on the eye is left to the
// commands. Made on the stack:
//   FaceDrawer faceDrawer(face, &drawer);
//   faceDrawer.setupFillings(true);
//   faceDrawer.drawsFace = faceDrawer.shouldDrawFace();  // and the other two
//   faceDrawer.draw(false);
class FaceDrawer {
public:
  FaceDrawer(GFace const& face, Drawer* drawer) : m_face(face), m_drawer(*drawer) {}
  FaceDrawer(FaceDrawer const&) = delete;

  void setupFillings(bool askProvider);  // whose fillings may replace the face's own
  bool shouldDrawFace() const;
  bool shouldDrawFillings(bool force) const;  // force: whatever the layer
  bool shouldDrawSilhouettes() const;
  bool drawsFace = false, drawsFillings = false, drawsSilhouettes = false;
  void draw(bool styleNodes);  // with the style commands that some contexts want

private:
  struct Filling {
    RefPtr<GFillingHolder> holder;
    FgOrBkg side = FgOrBkg_Foreground;
    COLORREF color = gfx::noColor;  // of the lines
    bool isOverridden = false, hasOwnColor = false;
    GFilling const* get() const { return holder ? holder->getFilling() : nullptr; }
    bool isSolid() const;
    bool isPattern() const;
  };
  struct Surface {
    COLORREF color = gfx::noColor;
    Material const* material = nullptr;
    ElementId materialId;
    RefPtr<RenderingAssetHolder> decal;
    bool hasDecal = false;
    bool isSeeThrough = false;  // so that what is highlighted doesn't hide the rest
    float transparency = 0;     // 0 opaque ... 1
  };

  bool isSkipped(GFilling const* filling) const;
  Filling findFilling(FgOrBkg side, bool askProvider) const;
  bool hasSolidFilling() const { return m_front.isSolid() || m_behind.isSolid(); }
  Filling const& getColorFilling() const { return m_behind.get() ? m_behind : m_front; }  // colours the face
  bool hasTwoPatterns() const { return m_front.isPattern() && m_behind.isPattern(); }
  bool showsPattern() const;
  bool isSurfaceOfItsOwn() const;  // not the skin of a body

  void findLineColors();
  bool takeColorFromFilling();
  void findDecal(bool hasFillingsColor);
  void findTransparency();
  void choosePass();
  void choosePen(Filling& filling) const;

  void drawSurface(bool styleNodes);
  void drawSurfaceZBuffer();
  void drawMaterial(float transparency, bool advanced, RenderingAssetHolder* decal) const;
  void drawWithStencil() const;
  void drawPatternLines(bool styleNodes);
  void drawPickedLines();
  void setupStencilOfLines(GZBufferAttrRenderNode& state) const;
  void drawSilhouettes();
  void drawStyle(bool overFillPenColor) const;

  GFace const& m_face;
  Drawer& m_drawer;
  Filling m_front, m_behind;  // a background without a foreground is in front
  Surface m_surface;
};
