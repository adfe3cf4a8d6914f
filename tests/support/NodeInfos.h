#pragma once
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/PointClouds/PointCloudInfoBase.h"
#include "platform/foundation/AString.h"

// The application's side of instances, links, images and point clouds.

class TestInstInfo : public InstInfoBase {
public:
  DECLARE_RUNTIME_CLASS(TestInstInfo);
  explicit TestInstInfo(GRep* symbol = nullptr, Trf const& trf = Trf(), int symbolId = -1) : m_symbol(symbol) {
    setTrf(trf);
    setSymbolId(ElementId(symbolId));
  }
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new TestInstInfo(*this)); }
  GRep* getSymbolGRep(DBView const* view) const override { askedView = view; return m_symbol; }
  AString getSymbolName() const override { return "Symbol"; }
  mutable DBView const* askedView = nullptr;                     // the last time that someone asked for the symbol
private:
  GRep* m_symbol;                                                // kept by the test, not stored
};

class TestImageInfo : public ImageInfoBase {
public:
  DECLARE_RUNTIME_CLASS(TestImageInfo);
  Owner<ImageInfoBase> clone() const override { return Owner<ImageInfoBase>(new TestImageInfo(*this)); }
  void prepareImage(MFCView*) const override {}
  ARasterImage* getRasterImage() const override { return image; }
  ARasterImage* image = nullptr;                                 // kept by the test, not stored
};

class TestPointCloudInfo : public PointCloudInfoBase {
public:
  DECLARE_RUNTIME_CLASS(TestPointCloudInfo);
  Owner<PointCloudInfoBase> clone() const override { return Owner<PointCloudInfoBase>(new TestPointCloudInfo(*this)); }
  AString getEngineId() const override { return "Engine"; }
  AString getCloudId() const override { return "Cloud"; }
  IPointCloudAccess* getAccess() const override { return access; }
  IPointCloudAccess* access = nullptr;                           // kept by the test, not stored
};
