#pragma once
#include "GraphUtil/Outlines/GOutlinerAccumulator.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include <span>

class GArc;
class GArray;
class GBRep;
class GBiFlipControl;
class GBitmap;
class GComponentRef;
class GCurve;
class GCurveDisplayOffset;
class GCylindricalHelix;
class GDirectContext3D;
class GEdge;
class GFace;
class GFilter;
class GFlipControl;
class GGroup;
class GHermiteSpline;
class GImage;
class GInstance;
class GKvoLink;
class GLine;
class GNurbSpline;
class GPoint;
class GPointCloud;
class GPolyCurve;
class GPolyLine;
class GPolyMesh;
class GRichText;
class GScreenPlacer;
class GText;
class GViewportBox;
class GViewportLabel;
struct Trf;

// Measures trees of nodes: makes the box of all that is visible, in the frame of the node where the walk starts.
// One walk serves up to five accumulators, each with a box, a view and exclusions of its own. One thread at a time may
// use an outliner.
class GOutliner : public GVisitorOf<GOutliner> {
public:
  // The box of a node and all below it, for a view or, with null, for none in particular. False: there is nothing to
  // see, and *out stays as it was. *ignoreBBox: some graphics have a place only on the screen, so the box mustn't be
  // used to leave the node out of a view.
  static bool computeOutline(GNode const* node, DBView const* view, Outline* out,
                             GOutlinerExclusionMgr const* exclusions = nullptr, bool* ignoreBBox = nullptr);
  // Stores the box in the element graphics, and rough boxes in its large nodes, which picking then needn't search.
  static void computeAndSetBBox(GRep* graphics, DBView const* view, GOutlinerExclusionMgr const* exclusions);

  explicit GOutliner(DBView const* view = nullptr, GOutlinerExclusionMgr const* exclusions = nullptr,
                     bool storesBoxes = false);
  explicit GOutliner(GOutlinerAccumulator* accumulator);  // takes it over
  ~GOutliner() override;
  GOutliner(GOutliner const&) = delete;
  GOutliner& operator=(GOutliner const&) = delete;

  // Takes it over and answers its index. -1: there is no room, and it stays the caller's
  int addAccumulator(GOutlinerAccumulator* accumulator);

  // By index. One that doesn't exist is reported, and answered with an empty box or false.
  Outline const& getOutline(int i) const;
  Outline& accruedOutline(int i);
  void resetOutline(Outline const* outline, int i);  // null: empty. Also forgets that there were screen graphics
  void setTraverseVisTypes(std::uint32_t mask, int i);
  // Not owned. Changes during the walk and is as before afterwards
  void setGFilterTestData(GFilterTestData* data, int i);
  bool ignoreBBoxBecauseOfScreenGraphics(int i) const;
  void setIgnoreBBoxBecauseOfScreenGraphics(bool on, int i);
  DBView const* getDBView() const override;  // the first accumulator's

  static GVisitorActionMap const _m_actionMap;

  // What each kind of node contributes
  void addGArc(GArc const& arc);
  void addGCurve(GCurve const& curve);
  void addGCurveDisplayOffset(GCurveDisplayOffset const& offset);
  void addGCylindricalHelix(GCylindricalHelix const& helix);
  void addGHermiteSpline(GHermiteSpline const& spline);
  void addGLine(GLine const& line);
  void addGNurbSpline(GNurbSpline const& spline);
  void addGPoint(GPoint const& point);
  void addGPolyCurve(GPolyCurve const& polyCurve);
  void addGPolyLine(GPolyLine const& polyLine);

  void addGBRep(GBRep const& brep);
  void addGEdge(GEdge const& edge);
  void addGFace(GFace const& face);
  void addGFaceInterior(GFace const& face);  // where it bulges beyond its boundary, and its regions
  void addGPolyMesh(GPolyMesh const& mesh);

  void addGNode(GNode const& node);  // of any other kind: what is below it
  void addGArray(GArray const& array);
  void addGComponentRef(GComponentRef const& ref);
  void addGFilter(GFilter const& filter);
  void addGGroup(GGroup const& group);
  void addGInstance(GInstance const& instance);
  void addGKvoLink(GKvoLink const& link);
  void addGScreenPlacer(GScreenPlacer const& placer);
  void addGViewportLabel(GViewportLabel const& label);

  void addGBiFlipControl(GBiFlipControl const& control);
  void addGBitmap(GBitmap const& bitmap);
  void addGDirectContext3D(GDirectContext3D const& place);
  void addGFlipControl(GFlipControl const& control);
  void addGImage(GImage const& image);
  void addGPointCloud(GPointCloud const& cloud);
  void addGRichText(GRichText const& text);
  void addGText(GText const& text);
  void addGViewportBox(GViewportBox const& box);

protected:
  friend class GVisitorOf<GOutliner>;
  GOutliner(GOutliner const& parent, GNode const& node);  // uses the parent's accumulators
  bool isExcluded(GNode const& node) const override;      // no accumulator takes it

private:
  static constexpr int maxAccumulators = 5;
  class HeldExtents;
  class FilterDataInSymbol;

  std::span<GOutlinerAccumulator* const> accumulators() const {
    return {m_accumulators, std::size_t(m_numAccumulators)};
  }
  GOutlinerAccumulator const* getAccumulator(int i) const;  // null, with a warning: there is none
  GOutlinerAccumulator* getAccumulatorForWrite(int i) { return const_cast<GOutlinerAccumulator*>(getAccumulator(i)); }

  // Large nodes keep a rough copy of the box that the first accumulator finds for them.
  static constexpr int largeSize = 25;  // points, curves or sub-nodes
  void storeBox(GOutlinerAccumulator const& accumulator, GNode const& node, Outline const& box) const;

  // Nodes without contents. With a single accumulator, the walk has already asked whether it takes the node.
  template<class Draw> void forEachTaker(GNode const& node, Draw const& draw) const {
    for (GOutlinerAccumulator* accumulator : accumulators())
      if (m_numAccumulators == 1 || !accumulator->isExcluded(node)) draw(*accumulator);
  }
  void addPoint(GNode const& node, XYZ const& point) const;
  void addBox(GNode const& node, Outline const& box, bool isLarge = false) const;
  void ignoreBoxBecauseOf(GNode const& node) const;  // it has its size or place on the screen

  // Nodes with contents. These are measured on their own between the two calls, and may be adjusted before the second
  // one, which adds them to what the accumulators had before. Accumulators whose bit is set in sitOut, or that don't
  // take the node, are suspended in between.
  struct OutlineStorage {
    Outline outline[maxAccumulators];
    bool wasSuspended[maxAccumulators];
  };
  OutlineStorage preTraverse(GNode const& node, unsigned sitOut = 0);
  void postTraverse(OutlineStorage const& saved, GNode const* largeNode = nullptr);
  void addSurfacePoint(GFace const& face, double const* uv) const;  // between the two
  void addNestedGRep(GNode const& node, GRep const& graphics, GRepTraversalType type, Trf const& trf);

  GOutlinerAccumulator* m_accumulators[maxAccumulators] = {};  // owned by the outliner that starts the walk
  int m_numAccumulators = 0;
  bool m_storesBoxes = false;
};
