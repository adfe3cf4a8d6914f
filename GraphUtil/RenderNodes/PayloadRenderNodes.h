#pragma once
#include "GNodes/Text/GTextHolder.h"
#include "GraphUtil/RenderNodes/GCustomGeom.h"
#include "GraphUtil/RenderNodes/GImposterData.h"
#include "GraphUtil/RenderNodes/GRenderNode.h"
#include "GraphUtil/Styles/GPointCloudOverrider.h"
#include "platform/foundation/ElementId.h"
#include "platform/geometry/Trf.h"
#include "platform/services/RenderingAsset.h"

class Font;
class GBitmap;
class GDirectContext3D;
class GImage;
class GImposter;
class GPointCloud;
class GRichText;
class GSystem;

// Texts, images, imposters, point clouds, and geometry of others.
#pragma pack(push, 4)

//           class                     base                            kind                about             accessor
// clang-format off
NODE_COMMAND(GBitmapRenderNode,          gfx::Command<GGeomRenderNode>, RNT_Bitmap,          GBitmap,          getBitmap);
NODE_COMMAND(GImageRenderNode,           gfx::Command<GGeomRenderNode>, RNT_Image,           GImage,           getImage);
NODE_COMMAND(GDirectContext3DRenderNode, gfx::Command<GGeomRenderNode>, RNT_DirectContext3D, GDirectContext3D, getDirectContext3D);
// clang-format on

// Shares the text's holder.
class GTextRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  GTextRenderNode(GTextHolder* holder, Font const* font) : GTextRenderNode(RNT_Text, holder, font) {}
  template<class T = GText> T const& getText() const { return nodeAs<T>(); }
  GTextHolder* getTextHolder() const { return m_holder.get(); }
  Font const* getFont() const { return m_font; }  // null: the text's own
  AString const& getFontName(AString* name) const;
protected:
  GTextRenderNode(GRenderNodeType type, GTextHolder* holder, Font const* font);
private:
  RefPtr<GTextHolder> m_holder;
  Font const* m_font;
};

// A text that the system fills in while it draws: date and time, or the path of the document.
class GSystemRenderNode : public GTextRenderNode {
public:
  GSystemRenderNode(GTextHolder* holder, Font const* font) : GTextRenderNode(RNT_System, holder, font) {}
  template<class T = GSystem> T const& getSystem() const { return nodeAs<T>(); }
};

class GRichTextRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  GRichTextRenderNode(GRichText const* text, HiliteCode code);
  template<class T = GRichText> T const& getRichText() const { return nodeAs<T>(); }
  HiliteCode getHiliteCode() const { return m_hiliteCode; }
  bool getDrawPrehiliteBox() const { return m_drawPrehiliteBox; }
private:
  HiliteCode m_hiliteCode;
  std::uint32_t m_drawPrehiliteBox;
};

// A stand-in for a detailed object, for photo rendering. Owns its transform, asset and data.
class GImposterRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  // Takes asset and transform over
  GImposterRenderNode(gfx::NodePtr<GImposter> imposter, RenderingAsset* asset, Trf* trf, ElementId hostId)
    : Command(RNT_Imposter, imposter), m_trf(trf), m_asset(asset), m_hostId(hostId) {}
  GImposterRenderNode(GImposterRenderNode const& other);  // without the data
  GImposterRenderNode& operator=(GImposterRenderNode const& other) {
    assign(other);
    return *this;
  }
  // Keeps its own data, and the asset and transform that the other hasn't got
  void assign(GImposterRenderNode const& other);
  template<class T = GImposter> T const& getImposter() const { return nodeAs<T>(); }
  // This and the next: its own, else the imposter's
  Trf const& getTrf() const;
  RenderingAsset const* getAsset() const;  // may be null, like the next one
  GImposterData* getImposterData() const { return m_data.get(); }
  void setImposterData(GImposterData* data) const { m_data = data; }  // takes it over
  ElementId getHostId() const { return m_hostId; }
private:
  Owner<Trf> m_trf;
  Owner<RenderingAsset> m_asset;
  ElementId m_hostId;
  mutable Owner<GImposterData> m_data;
};

// Has its own copies of the styles.
class GPointCloudRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  using Styles = crs::Map<AString, GPointCloudStyle>;  // by the name of the scan or region
  GPointCloudRenderNode(gfx::NodePtr<GPointCloud> cloud, bool nativeColor) : Command(RNT_PointCloud, cloud) {
    setNativeColor(nativeColor);
  }
  GPointCloudRenderNode(gfx::NodePtr<GPointCloud> cloud, bool nativeColor, bool isPrehighlighting, Styles const& scans,
                        Styles const& regions, bool isProgressive)
    : GPointCloudRenderNode(cloud, nativeColor) {
    setColorDetails(isPrehighlighting, scans, regions, isProgressive);
  }
  template<class T = GPointCloud> T const& getPointCloud() const { return nodeAs<T>(); }
  Styles const& getScanStyleInfo() const { return m_scans; }
  Styles const& getRegionStyleInfo() const { return m_regions; }
  bool getIsPrehighlighting() const { return m_isPrehighlighting; }
  bool getIsProgressive() const { return m_isProgressive; }
  void setColorDetails(bool isPrehighlighting, Styles const& scans, Styles const& regions, bool isProgressive) {
    m_scans = scans;
    m_regions = regions;
    m_isPrehighlighting = isPrehighlighting;
    m_isProgressive = isProgressive;
  }
  void reset() { setColorDetails(false, {}, {}, true); }
  bool equals(GPointCloudRenderNode const& other) const {
    return m_isPrehighlighting == other.m_isPrehighlighting && m_isProgressive == other.m_isProgressive &&
           m_scans == other.m_scans && m_regions == other.m_regions;
  }
private:
  Styles m_scans;
  Styles m_regions;
  bool m_isPrehighlighting = false;
  bool m_isProgressive = true;
  [[maybe_unused]] std::uint16_t m_spare1 = 0;
  [[maybe_unused]] std::uint32_t m_spare2 = 0;
};

// Shares geometry of the application.
class GCustomGeomRenderNode : public gfx::Command<GRenderNode> {
public:
  // Its layers: curve lines, face lines, pattern lines. None of them: meshes.
  GCustomGeomRenderNode(GCustomGeom* geometry, bool curve, bool face, bool pattern, bool isColorFill = false,
                        bool stencilBackground = false, bool stencilForeground = false)
    : Command(RNT_CustomGeom), m_customGeom(geometry) {
    if (curve) setCurveLine();
    if (face) setFaceLine();
    if (pattern) setPatternLine();
    if (!isLine()) setMesh();
    setIsColorFill(isColorFill);
    setStencilBackground(stencilBackground);
    setStencilForeground(stencilForeground);
  }
  GCustomGeom const& getCustomGeom() const { return *m_customGeom; }
  bool hasCustomGeom() const { return bool(m_customGeom); }
private:
  [[maybe_unused]] std::uint32_t m_spare = 0;
  RefPtr<GCustomGeom> m_customGeom;
};

#pragma pack(pop)
