/*
 * Small implementations of the interfaces through which graphics nodes ask an application about
 * symbols, images, point clouds and viewports. They answer with fixed values or with what the test
 * has set, and clone by plain copying, so a clone points to the same symbol, image or access
 * object as its source. None of them deletes what these pointers lead to.
 */
#pragma once
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Placement/ViewportInfoBase.h"
#include "GNodes/PointClouds/PointCloudInfoBase.h"
#include "platform/foundation/AString.h"
#include "platform/geometry/Outline.h"

// The application's side of instances, links, images, point clouds and viewports.

class TestInstInfo : public InstInfoBase {
public:
  DECLARE_RUNTIME_CLASS(TestInstInfo);
  explicit TestInstInfo(GRep* symbol = nullptr, Trf const& trf = Trf(), int symbolId = -1) : m_symbol(symbol) {
    setTrf(trf);
    setSymbolId(ElementId(symbolId));
  }
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new TestInstInfo(*this)); }
  GRep* getSymbolGRep(DBView const* view) const override {
    // Noted even though the method is const, so that a test can check which view was passed on.
    askedView = view;
    return m_symbol;
  }
  AString getSymbolName() const override { return "Symbol"; }
  mutable DBView const* askedView = nullptr;  // the last time that someone asked for the symbol
private:
  GRep* m_symbol;  // kept by the test, not stored
};

class TestImageInfo : public ImageInfoBase {
public:
  DECLARE_RUNTIME_CLASS(TestImageInfo);
  TestImageInfo() = default;
  TestImageInfo(ARasterImage* pixels, double width, double height) : image(pixels) {  // in feet
    setWidth(width);
    setHeight(height);
  }
  Owner<ImageInfoBase> clone() const override { return Owner<ImageInfoBase>(new TestImageInfo(*this)); }
  void prepareImage(MFCView*) const override {}
  ARasterImage* getRasterImage() const override { return image; }
  ARasterImage* image = nullptr;  // kept by the test, not stored
};

class TestPointCloudInfo : public PointCloudInfoBase {
public:
  DECLARE_RUNTIME_CLASS(TestPointCloudInfo);
  Owner<PointCloudInfoBase> clone() const override { return Owner<PointCloudInfoBase>(new TestPointCloudInfo(*this)); }
  AString getEngineId() const override { return "Engine"; }
  AString getCloudId() const override { return "Cloud"; }
  IPointCloudAccess* getAccess() const override { return access; }
  IPointCloudAccess* access = nullptr;  // kept by the test, not stored
};

// A viewport of 4 x 2 feet of the sheet
class SheetViewport : public ViewportInfoBase {
public:
  DECLARE_RUNTIME_CLASS(SheetViewport);
  Owner<ViewportInfoBase> clone() const override { return Owner<ViewportInfoBase>(new SheetViewport(*this)); }
  bool hasViewport() const override { return exists; }
  // The offset moves the lower left corner and isn't stretched itself: offset (1, 1, 0) and
  // stretch 2 give a box from (1, 1, 0) to (9, 5, 0).
  void computeOutline(double const offset[3], double stretch, Outline* outline) const override {
    *outline = Outline(XYZ(offset), XYZ(offset) + stretch * XYZ(4, 2, 0));
  }
  bool showOutline() const override { return true; }
  bool showLabel() const override { return exists; }
  bool showExtensionLine() const override { return m_rotation == 0; }
  int getLabelRotation() const override { return m_rotation; }
  Owner<GBitmap> createStretchHandle(int corner) const override {
    Owner<GBitmap> handle(new GBitmap(BitmapType::Bitmap_Graphics_2D, 0));
    // The tag lets a test tell which corner a handle was made for.
    handle->setTag(corner);
    return handle;
  }
  // A negative rotation makes this answer false, though the label has its extension line style by
  // then.
  bool initializeLabel(GViewportLabel* label) const override {
    label->setExtensionLineGStyleId(ElementId(9));
    return m_rotation >= 0;
  }
  ElementId getDestinationId() const override { return ElementId(3); }
  // Also steers the label: at 0 the extension line shows, at other values it doesn't, and below 0
  // initializeLabel answers false.
  int m_rotation = 0;
  bool exists = true;  // not stored
};
