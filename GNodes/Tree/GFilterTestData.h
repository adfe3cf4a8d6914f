#pragma once
#include "GNodes/Tree/GConditionBase.h"
#include "GraphUtil/DrawingEnums.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/FriendOf.h"

class GNode;
class GraphicOverrides;
class GView;
class StyleSettings;

// What filters and their conditions may ask about a draw. Direction and cut plane are in the coordinates of the node
// that is being tested, so they follow every transform on the way down. One draw has one, on one thread.
class GFilterTestData {
public:
  CLASS_ALLOCATION;
  GFilterTestData() = default;
  GFilterTestData(ViewType type, double const* viewDir, double const* cutPlaneOrigin, bool useCutRep,
                  ViewDetailLevel::Enum level, GraphicOverrides const* overrides, StyleSettings const* styles);
  void initWithData(ViewType type, double const* viewDir, double const* cutPlaneOrigin, bool useCutRep,
                    ViewDetailLevel::Enum level,
                    // Leaves highlight, planes, selection and view id alone
                    GraphicOverrides const* overrides, StyleSettings const* styles);
  Owner<GFilterTestData> copy() const { return Owner<GFilterTestData>(new GFilterTestData(*this)); }

  int getValue(GCType param) const;
  bool getViewDirIsGeneric() const { return m_viewType == VT_3d; }
  bool getReflected() const { return m_viewType == VT_RPlan; }
  bool getUseCutRep() const { return m_useCutRep; }  // the view shows elements cut

  // View direction, and a point of the cut plane. False or null: neither is known.
  bool getDirection(double* dir, double* origin) const;  // both may be null
  double const* getViewDir() const { return m_hasDirection ? m_viewDir : nullptr; }
  double const* getCutPlaneOrigin() const { return m_hasDirection ? m_cutPlaneOrigin : nullptr; }
  void setViewDir(double const* dir, double const* origin);  // null: unknown, and the origin zero
  void setCutPlaneOrigin(double const* origin);
  void setCutPlaneOriginBase(double const* origin);  // in model coordinates
  void initCutPlaneOrigin(double const* origin);     // both
  bool cutPlaneModifiedByElement() const { return m_cutPlaneModifiedByElement; }
  void setCutPlaneModifiedByElement(bool on) { m_cutPlaneModifiedByElement = on; }
  void update(GView const& view);  // takes them from the view, in its present local coordinates
  void transform(Trf const& trf);  // into other coordinates

  // The planes that bound the view: a point and the normal into the view, in turn.
  Arr<double[3]> const& getViewBoundaryPlanes() const { return m_viewBoundaryPlanes; }
  void setViewBoundaryPlanes(Arr<double[3]> const& planes) { m_viewBoundaryPlanes = planes; }

  // The detail level for the element being tested: the view's, or what its overrides say for a category.
  ViewDetailLevel::Enum getViewDetailLevel() const { return m_detailLevel; }
  void setViewDetailLevel(ViewDetailLevel::Enum level) { m_detailLevel = m_viewDetailLevel = level; }
  void resetDetailLevel(GNode const* node);  // by its style; null: the view's
  void resetDetailLevel(ElementId categoryId);

  void setHiliteCode(HiliteCode code) { m_hiliteCode = code; }
  bool isElementSelected() const { return m_isElementSelected; }
  void setIsElementSelected(bool on) { m_isElementSelected = on; }
  bool isKnowSelection() const { return m_knowSelection; }  // else isElementSelected means nothing
  void setKnowSelection(bool on) { m_knowSelection = on; }
  ElementId getDBViewId() const { return m_dbViewId; }
  void setDBViewId(FriendOf<DBView>, ElementId id) { m_dbViewId = id; }
  bool isDBViewIdSatisfied(ElementId id) const { return id.isValid() && id == m_dbViewId; }

private:
  ViewType m_viewType = VT_Undefined;
  HiliteCode m_hiliteCode = HiliteCode_Unknown;
  double m_viewDir[3] = {};
  double m_cutPlaneOrigin[3] = {};
  double m_cutPlaneOriginBase[3] = {};  // in model coordinates: update starts from it
  bool m_useCutRep = false;
  bool m_hasDirection = false;
  ViewDetailLevel::Enum m_detailLevel = ViewDetailLevel::Undefined;
  ViewDetailLevel::Enum m_viewDetailLevel = ViewDetailLevel::Undefined;
  GraphicOverrides const* m_overrides = nullptr;
  StyleSettings const* m_styles = nullptr;
  Arr<double[3]> m_viewBoundaryPlanes;
  bool m_isElementSelected = false;
  bool m_knowSelection = false;
  ElementId m_dbViewId;
  bool m_cutPlaneModifiedByElement = false;
};
