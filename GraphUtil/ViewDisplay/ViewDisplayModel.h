#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/TemporaryValueSetter.h"

// How the model itself is drawn in a view.
class ViewDisplayModel {
public:
  DECLARE_VALUE_CLASS(ViewDisplayModel);
  CLASS_ALLOCATION;
  ViewDisplayModel* __cloneForAPIOnly() const { return new ViewDisplayModel(*this); }
  bool operator==(ViewDisplayModel const& other) const;  // by what is stored
  // Whether graphics that were recorded with one are good for the other
  bool graphicCacheRelatedFieldsAreEqual(ViewDisplayModel const& other) const;

  static bool isPercentageValueValid(int value) { return value >= 0 && value <= 100; }
  static bool fixPercentageValue(int& value);  // moves it into the range. False: it was there

  DisplayStyle::Enum getSurfaces() const { return m_surfaces; }
  void setSurfaces(DisplayStyle::Enum surfaces);
  int getTransparency() const { return m_transparency; }  // in percent
  void setTransparency(int transparency);
  bool getShowSurfacePatterns() const { return m_bShowSurfacePatterns; }
  void setShowSurfacePatterns(bool on) { m_bShowSurfacePatterns = on; }

  ViewDisplayEdges::Enum getEdges() const { return m_edges; }
  void setEdges(ViewDisplayEdges::Enum edges);
  bool getSmoothEdges() const { return m_smoothEdges; }
  void setSmoothEdges(bool on) { m_smoothEdges = on; }
  ShowHiddenLinesValues::Enum getShowHiddenLinesVal() const { return m_showHiddenLinesVal; }
  void setShowHiddenLinesVal(ShowHiddenLinesValues::Enum showHiddenLinesVal);
  bool getEnableSilhouettes() const { return m_enableSilhouettes; }
  void setEnableSilhouettes(bool on) { m_enableSilhouettes = on; }
  ElementId getSilhouetteEdgesGStyleId() const { return m_silhouetteEdgesGStyleId; }
  void setSilhouetteEdgesGStyleId(ElementId id) { m_silhouetteEdgesGStyleId = id; }

  // Until the answer goes out of scope, which must not outlive this object. Undefined: as the view says
  ViewDetailLevel::Enum getTemporaryViewDetailLevel() const { return m_temporaryViewDetailLevel; }
  TemporaryValueSetter<ViewDetailLevel::Enum> setTemporaryViewDetailLevel(
      ViewDetailLevel::Enum temporaryViewDetailLevel);

private:
  friend class ViewDisplayMgr;  // reads the display of older models
  ViewDetailLevel::Enum m_temporaryViewDetailLevel = ViewDetailLevel::Undefined;
  ViewDisplayEdges::Enum m_edges = ViewDisplayEdges::Simple;
  ShowHiddenLinesValues::Enum m_showHiddenLinesVal = ShowHiddenLinesValues::ByDiscipline;
  ElementId m_silhouetteEdgesGStyleId;
  DisplayStyle::Enum m_surfaces = DisplayStyle::Wireframe;
  int m_transparency = 0;
  bool m_enableSilhouettes = false;
  bool m_bShowSurfacePatterns = true;
  bool m_smoothEdges = false;
};
