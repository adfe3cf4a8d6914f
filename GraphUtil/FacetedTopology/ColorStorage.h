#pragma once
#include "GraphUtil/FacetedTopology/FacetedTopology.h"

// The colours of a mesh, in one of two arrays as the flag says. Knows nothing of the mesh: whoever changes it tells how
// many facets and points there are.
class ColorStorage {
public:
  ColorsFlag flag() const { return m_colorsFlag; }
  void changeFlag(ColorsFlag flag, int numFacets, int numPoints);  // drops all colours when it is another one
  bool fits(int numFacets, int numPoints) const;                   // one entry for each that needs one
  int maxFacets() const;
  std::uint32_t memorySize() const;

  // These warn when the flag has another kind of colour.
  void setCorner(int facet, int corner, COLORREF color);
  void setImmediate(int i, COLORREF color);
  void setReference(int i, ColorId color);
  COLORREF getCorner(int facet, int corner) const;  // 0 when there are no such colours
  COLORREF get(int i, COLORREF (*resolve)(ColorId)) const;

  void appendPoints(int count);
  void appendFacets(int count);
  void copyFacet(int from, int to);
  void exchangeFirstCorners();  // the first two of every facet
  void removeLastFacet();
  void pickPoints(Arr<int> const& points);
  void clearColors();
  void swapColors(ColorStorage& other);
  bool hasSameColors(ColorStorage const& other) const;

private:
  template<class Change> void withColors(Change const& change);  // on the array in use
  void append(int count);
  int cornerEntry(int facet, int corner) const;  // -1: there is no such corner
  ColorsFlag m_colorsFlag = CF_ByMaterial;
  Arr<ColorId> m_colorRefs;
  Arr<COLORREF> m_colors;
};
