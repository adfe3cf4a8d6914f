#pragma once
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Views/ClipInterface.h"

// Cuts what is drawn to the part of the model that a view shows, and hands what is left to its owner output. Belongs to
// the view, which takes the planes along into nested coordinates.
class GViewModelClipper : public GOutput {
public:
  // Takes clip over. Without one, which is reported, nothing is cut
  GViewModelClipper(Arr<double[3]> const& planes, ClipInterface* clip);
  // For a copied view: with a clone of the interface, without owner output
  GViewModelClipper(GViewModelClipper const& other);

  ClipInterface const* getModelClipInterface() const { return m_clip.get(); }
  // The planes of the constructor, in model coordinates
  Arr<double[3]> const& getFrustumPlanes() const { return m_frustumPlanes; }

  // Through the clip interface
  void setClipPlanes(Arr<double[3]> const& planes) { m_clip->setClipPlanes(planes); }
  Arr<double[3]> const& getClipPlanes() const { return m_clip->getClipPlanes(); }
  void pushClipPlanes(Trf const& modelToLocal) { m_clip->pushClipPlanes(modelToLocal); }
  void transformClipPlanes(Trf const& trf) { m_clip->transformClipPlanes(trf); }
  void popClipPlanes() { m_clip->popClipPlanes(); }
  NodeClipStatus checkNodeBox(Outline const& box) const { return m_clip->checkNodeBox(box); }

  void drawPolymesh(GFacetedTopology const* mesh) override;
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const& box) override;  // the stand-in of an element too small to draw: whole or not at all
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override;

private:
  Arr<double[3]> m_frustumPlanes;
  Owner<ClipInterface> m_clip;  // never null
};
