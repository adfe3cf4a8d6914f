#pragma once
#include "GraphUtil/Contexts/RecordField.h"
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/Lighting/SolarCalculatorImpl.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Bits.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Trf4.h"
#include "platform/services/RenderingAsset.h"
#include <optional>

class DBView;
class FacetedTopology;
class GContextCanvasInfo;
class GContextElementInfo;
class GDrawProvider;
class GView;
class LightScheme;
class ViewDisplayMgr;
struct Outline2d;

enum BkColorId : int {};

// One viewport on a canvas: what it shows, through which transforms, and where. Rectangles are in pixels, y down. Held
// by RefPtr. Copies share draw provider and element info, and start without the topology of the crop region; assigned
// records keep theirs.
class GContextViewportInfo {
public:
  CLASS_ALLOCATION;
  GContextViewportInfo() : GContextViewportInfo(nullptr, CRect(), nullptr) {}
  GContextViewportInfo(GContextCanvasInfo const* canvas, CRect const& rect, GView* view);
  GContextViewportInfo(GContextViewportInfo const& other);
  GContextViewportInfo& operator=(GContextViewportInfo const& other);
  virtual ~GContextViewportInfo();
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  // Model to view and view to device: for the model, for flat graphics, for annotation, and for photo rendering
#define TRANSFORM(Type, Name)                        \
  Type const& get##Name() const { return m_##Name; } \
  Type* get##Name##FW() { return &m_##Name; }        \
private:                                             \
  Type m_##Name;                                     \
public:
  TRANSFORM(Trf4, ProjMatrix)
  TRANSFORM(Trf4, ProjMatrix2d)
  TRANSFORM(Trf4, ProjMatrixAnn)
  TRANSFORM(Trf4, ProjMatrixLumeria)
  TRANSFORM(Trf, ModelMatrix)
  TRANSFORM(Trf, ModelMatrix2d)
  TRANSFORM(Trf, ModelMatrixAnn)
#undef TRANSFORM
  RECORD_FIELD(double, GlobalToProjScale, 1)
  RECORD_FIELD(double, LocalToPageScale, 1)

  // Corners (x and y) and distances of what is visible. The second pair of distances is the same unless given.
  void getFrustum(double* lo, double* hi, double* nearDist, double* farDist) const;
  void getFrustum(double* lo, double* hi, double* nearDist, double* farDist, double* nearDist2, double* farDist2) const;
  void setFrustum(double const* lo, double const* hi, double nearDist, double farDist) {
    setFrustum(lo, hi, nearDist, farDist, nearDist, farDist);
  }
  void setFrustum(double const* lo, double const* hi, double nearDist, double farDist, double nearDist2,
                  double farDist2);

  // Where it lies. The first four are cut to the canvas's view or tile.
  // The canvas may be null
  GContextCanvasInfo const* getCanvasInfo() const { return m_canvasInfo; }
  CRect const& getViewRect() const;  // of the canvas; this and the next are empty without one
  CRect const& getTileRect() const;
  CRect const& getViewClipRect() const { return m_viewClipRect; }
  void setViewClipRect(CRect const& rect) { m_viewClipRect = cutToView(rect); }
  CRect const& getViewMapRect() const { return m_viewMapRect; }
  void setViewMapRect(CRect const& rect) { m_viewMapRect = cutToView(rect); }
  CRect const& getTileClipRect() const { return m_tileClipRect; }
  void setTileClipRect(CRect const& rect) { m_tileClipRect = cutToTile(rect); }
  CRect const& getTileMapRect() const { return m_tileMapRect; }
  void setTileMapRect(CRect const& rect) { m_tileMapRect = cutToTile(rect); }
  RECORD_FIELD(CRect, ViewBoundRect, {})
  RECORD_FIELD(CRect, ViewBackgroundRect, {})

  // On the page, where y points up
  void getPageClipRect(CRect* rect) const;
  void getPageClipRect(Outline2d* rect) const;
  void getPageViewBoundRect(Outline2d* rect) const;
  // The whole window, also while only a part of it is drawn anew. Lines are cut to this: their pixels depend on where
  // they end, and cut to the part they wouldn't fit to what is around it. Paper is drawn once, and sheets are large:
  // there it is the clip rectangle, so that small viewports don't hatch all of the sheet.
  void getPageViewRect(Outline2d* rect) const;

  // What it shows, and how
  RECORD_FIELD(AString, ViewportName, {})
  RECORD_FIELD(ElementId, ViewportId, {})
  RECORD_FIELD(int, ViewRegionIdx, 0)
  RECORD_FIELD(GView*, GView, nullptr)  // this and the next three are borrowed, and may be null
  RECORD_FIELD(DBView const*, DBView, nullptr)
  RECORD_FIELD(ViewDisplayMgr const*, ViewDisplayMgr, nullptr)
  RECORD_FIELD(LightScheme const*, LightScheme, nullptr)
  RECORD_FIELD(SiftLayer, SiftLayer, SL_None)
  void setSiftLayer(int layer) { setSiftLayer(SiftLayer(layer)); }
  bool getAnnotationLayer() const { return (getSiftLayer() & SL_ViewportAnnotation) != 0; }
  RECORD_FIELD(DrawingAlgorithm, DrawingAlgorithm, DA_Default)
  RECORD_FIELD(BkColorId, BkColorId, {})
  RECORD_FIELD(ObjectType, ObjectType, ObjType_Model)
  RECORD_FIELD(bool, PhotoRendering, false)
  RECORD_FIELD(double, GroundHeight, 0)
  RECORD_FIELD(double, MinLineWidth, 1)
  RECORD_FIELD(double, LightExtrusionRatio, 1e6)  // length of shadow volumes
  RECORD_FIELD(SolarCalculatorImpl, SolarInformation, {})
#define FLAG(bit, Name) BIT_FLAG(m_flags, bit, Name)
  FLAG(0, SectionBox)  // this and the next: for contexts of the application
  FLAG(1, Fog)
  FLAG(2, Antialiasing)
  FLAG(3, Lighting)  // this and the next: likewise
  FLAG(4, Inside)
  FLAG(5, Shadows)                     // drawn: the stencil then keeps lines in front, also on hardware
  FLAG(6, ClipBackground)              // the background ends with the view's
  FLAG(7, UseSizeRejection)            // very small elements are left out. On at first
  FLAG(8, HasAndDrawArtificialLights)  // for contexts of the application
#undef FLAG

  GDrawProvider* getDrawProvider() const { return m_drawProvider.get(); }  // shared, may be null
  void setDrawProvider(GDrawProvider* provider);
  GContextElementInfo* getElementInfo() const { return m_elementInfo.get(); }  // shared, may be null
  void setElementInfo(GContextElementInfo* info);
  RenderingAsset const* getCameraInfo() const { return m_cameraInfo ? &*m_cameraInfo : nullptr; }
  void setCameraInfo(RenderingAsset const* asset);  // keeps a copy; null: none

  // The region that the viewport is cropped to when that isn't a rectangle: page points, and triangles made from them
  void setNonRectCropRegion(Arr<UV> const& vertices);                   // drops the triangles
  Arr<UV> const& getNonRectCropRegion() const { return m_cropRegion; }  // empty: none
  int getNonRectCropRegionVertexCount() const { return m_cropRegion.size(); }
  UV const& getNonRectCropRegionVertex(int i) const { return m_cropRegion[i]; }
  void setNonRectCropRegionTopology(FacetedTopology* topology);  // takes it over
  FacetedTopology* getNonRectCropRegionFT() const { return m_cropTopology.get(); }
  bool hasNonRectCropRegionFT() const { return m_cropTopology.get(); }

private:
  CRect cutToView(CRect const& rect) const;
  CRect cutToTile(CRect const& rect) const;

  mutable ThreadSafeReferenceCount m_refCount;
  GContextCanvasInfo const* m_canvasInfo;
  CRect m_viewClipRect, m_tileClipRect, m_viewMapRect, m_tileMapRect;
  double m_frustumLo[2] = {0, 0}, m_frustumHi[2] = {0, 0};
  double m_near = 0, m_far = 1, m_near2 = 0, m_far2 = 1;
  RefPtr<GDrawProvider> m_drawProvider;
  RefPtr<GContextElementInfo> m_elementInfo;
  std::optional<RenderingAsset> m_cameraInfo;
  Arr<UV> m_cropRegion;
  gfx::NotCopied<Owner<FacetedTopology>> m_cropTopology;
  std::uint32_t m_flags = 1 << 7;
};
