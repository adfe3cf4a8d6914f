#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/objects/AObject.h"

class PenInfo;

// The widths of pens 1 to 16 at one scale. Any other pen is reported; it has width 0 and can't be set.
class PenInfoForScale {
public:
  DECLARE_VALUE_CLASS(PenInfoForScale);
  CLASS_ALLOCATION;
  static constexpr int numPens = 16;
  PenInfoForScale() : PenInfoForScale(-1) {}
  explicit PenInfoForScale(int invertedScale) : m_invertedScale(invertedScale) { m_pens.resize(numPens); }

  int getInvertedScale() const { return m_invertedScale; }  // 96 for 1:96. -1: for all scales
  double getPen(int pen) const;
  void setPen(int pen, double width);
  bool isEqual(PenInfoForScale const* other) const;
  bool operator<(PenInfoForScale const& other) const { return m_invertedScale < other.m_invertedScale; }

private:
  int m_invertedScale;
  Arr<double> m_pens;
};

// How thick the model's pens draw: for model objects at each of some scales and in perspective views, and for drafting
// objects. Pens that weren't set have width 0, and draw lines of one pixel: set those of perspective views, too. A
// scale is the ratio of paper to model, 1.0 / 96. Scales whose inverse rounds to the same whole number are the same.
class PenWidthTable {
public:
  DECLARE_VALUE_CLASS(PenWidthTable);
  CLASS_ALLOCATION;
  void assign(PenWidthTable const& other) { *this = other; }
  bool isEqual(PenWidthTable const* other) const;  // perspective pens don't count

  // The width to draw with: model objects take that of the nearest scale. 0 for pen 0 and for other types than drafting
  // and model.
  double getLineWidth(ObjectType type, int pen, double scale, bool perspective) const;
  double getClosestModelScale(double scale) const;  // whose widths getLineWidth takes; 1 when there are none

  void addScale(double scale);  // with widths of 0. Does nothing when it is there
  void clearModelPens() { m_modelPenInfo.clear(); }
  void getPenScales(Arr<double>* scales) const;     // from the largest to the smallest
  double getModelPen(int pen, double scale) const;  // this and setModelPen: of a scale that was added
  void setModelPen(int pen, double scale, double width);
  double getPerspectiveModelPen(int pen) const { return m_perspectiveModelPenInfo.getPen(pen); }
  void setPerspectiveModelPen(int pen, double width) { m_perspectiveModelPenInfo.setPen(pen, width); }
  double getDraftPen(int pen) const { return m_draftPenInfo.getPen(pen); }
  void setDraftPen(int pen, double width) { m_draftPenInfo.setPen(pen, width); }

protected:
  PenInfoForScale const* getPenInfoForScale(int invertedScale) const;  // null when there is none
  PenInfoForScale* getPenInfoForScale(int invertedScale);

private:
  void takeOver(Arr<PenInfo> const& pens);  // of an old model, pen 1 first
  PenInfoForScale const* findClosest(double scale) const;
  crs::Set<PenInfoForScale> m_modelPenInfo;
  PenInfoForScale m_perspectiveModelPenInfo;
  PenInfoForScale m_draftPenInfo;
};
