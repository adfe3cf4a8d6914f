#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "platform/geometry/Outline.h"
#include <array>
#include <vector>

class ViewedModel;
class Pick;
class CBitmap;
struct CRect;

// The elements of a model, and what was recorded of them. Several threads record at once, each other elements. It
// serves one picture with the same styles, filters and switches each time; another view makes it record everything
// anew.
class ModelLayer : public GLayerAlgo {
public:
  ModelLayer(GViewportAlgo* viewport, ViewedModel const& model, SiftLayer layer = SL_ModelDefault | SL_AllKinds);
  void update(int number);  // the element has changed, come or gone
  struct Place {
    Outline box;
    bool isVague = false;     // nobody can measure it, or parts of it keep their size on the screen
    bool showsTexts = false;  // these may reach out of the box: they are drawn at full size, however they lie
  };
  Arr<Place> const& getPlaces() const { return m_places; }  // by number less 1, as at their last update
  // The elements that are seen in an area of a picture, which shows each in the colour of its number
  static Arr<int> findNumbers(CBitmap const& picture, CRect const& area);
  // What is highlighted from the next picture on: elements, or parts of them. Borrowed until no picture with them is
  // half drawn. In depth, parts need a layer whose getLayerAlgoType is LayerAlgo_WithPicks6: else all of the element
  // lights up.
  void setPicks(Arr<Pick*> const& picks);

  GRenderResults drawLayerImpl(Drawer* drawer, int n, SiftLayer layer) override;
  bool prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) override;
  void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override;
  GRenderNodeStorageElement const* getStorage(Drawer* drawer, GRepHolder const& record, SiftLayer layer, int kind,
                                              bool cachePicked) override;
  GRenderNodeStorageElement* createStorage(Drawer* drawer, GRepHolder const& record,
                                           GRenderNodeStorage* storage) override;
  // Symbols are recorded once for all their instances
  GRenderNodeStorageSymbolMap* getOptimizationData(Drawer*) override { return &m_symbols; }

protected:
  void drawElement(Drawer* drawer, GRep const* element) const;
  Arr<GRepHolder> m_records;  // in the order of their numbers: where an element is missing, its place is empty

private:
  void findPicked();
  enum class Picked : char { No, AsAWhole, InPart };
  using Recorded = std::array<Owner<GRenderNodeStorageElement>, 2>;  // an element as it is, and with its picks
  ViewedModel const& m_model;
  Arr<Pick*> m_picks;
  bool m_hasNewPicks = false;
  Arr<Place> m_places;                     // in the same order as m_records
  std::vector<Picked> m_picked;            // by the elements' numbers, from 1
  GRenderNodeStorageSymbolMap m_symbols;   // outlives the recordings
  std::vector<Recorded> m_recorded;        // by their numbers, too
  std::array<double, 17> m_recordedFor{};  // the view: its transform to the page, and its scale
};
