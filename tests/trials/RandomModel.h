#pragma once
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GARPlant.h"
#include "GNodes/Placement/GARRpc.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GNodes/Tree/GConditionCut.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GGTag.h"
#include "GNodes/Tree/GLinkFilter.h"
#include "tests/support/NodeInfos.h"
#include <random>

class Random {
public:
  explicit Random(unsigned seed) : m_engine(seed) {}
  int below(int end) { return int(m_engine() % unsigned(end)); }
  bool oneIn(int n) { return below(n) == 0; }
  double between(double low, double high) { return low + (high - low) * (m_engine() % 65536) / 65536; }
  template<class T, std::size_t N> T anyOf(T const (&values)[N]) { return values[below(int(N))]; }
private:
  std::mt19937 m_engine;
};

// The application's side of instances and linked models. Symbols are known by their numbers, so that stored instances
// find them again.
class NumberedSymbol : public InstInfoBase {
public:
  DECLARE_RUNTIME_CLASS(NumberedSymbol);
  static inline OwnerArr<GElement> const* symbols = nullptr;
  NumberedSymbol() = default;
  NumberedSymbol(int number, Trf const& trf) {
    setSymbolId(ElementId(number));
    setTrf(trf);
  }
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new NumberedSymbol(*this)); }
  GRep* getSymbolGRep(DBView const*) const override;
  AString getSymbolName() const override { return "Symbol"; }
  void drawSource(Drawer& drawer) const override;
  bool computeSourceBBox(Outline* box, ObjectType, ViewModelSortType) const override;
};

// The pixels of all images, and the points of all clouds, which fill a cube of 4 feet at the origin
class TrialImage : public TestImageInfo {
public:
  DECLARE_RUNTIME_CLASS(TrialImage);
  Owner<ImageInfoBase> clone() const override { return Owner<ImageInfoBase>(new TrialImage(*this)); }
  ARasterImage* getRasterImage() const override;
};
class TrialCloud : public TestPointCloudInfo {
public:
  DECLARE_RUNTIME_CLASS(TrialCloud);
  Owner<PointCloudInfoBase> clone() const override { return Owner<PointCloudInfoBase>(new TrialCloud(*this)); }
  IPointCloudAccess* getAccess() const override;
};

// Elements of every kind of node, about the origin and mostly 60 x 40 feet large. Among the usual curves and transforms
// there are tiny, huge, endless and degenerate ones, and nodes that miss what they stand for.
class RandomModel {
public:
  static constexpr int numElements = 50;  // several blocks, so that workers record at the same time
  explicit RandomModel(unsigned seed);
  OwnerArr<GElement> symbols, elements;

private:
  Owner<GElement> element(int tag);
  void fill(GGroup* group, int depth);
  GNode* node(int depth);
  GNode* kindOfNode(int depth);
  GNode* text();
  GCurve* curve();
  GPolyMesh* mesh();
  GNode* body();
  GCurve* spline();
  XYZ point();
  XYZ direction();
  double size();
  Trf trf();
  // -1 and 99: there is none
  int symbolNumber() { return m_random.oneIn(9) ? 99 : m_random.below(symbols.size() + 1) - 1; }
  NumberedSymbol symbol() { return {symbolNumber(), trf()}; }
  Random m_random;
};
