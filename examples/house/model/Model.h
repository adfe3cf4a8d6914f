#pragma once
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Tree/GElement.h"
#include "examples/house/model/PlanStyles.h"
#include "examples/house/model/Shapes.h"
#include "examples/house/views/ViewedModel.h"
#include "platform/foundation/AString.h"
#include <map>

// The building model: the graphics of its elements, and the symbols that they share.
class Model final : public ViewedModel {
public:
  GElement* addElement();                 // a new one, still without graphics
  GElement* addElement(GNode* graphics);  // which it takes over
  GElement* addSymbol();                  // still without graphics; it is drawn only where it is placed
  GElement* getSymbol(std::span<Shape const> shapes, ElementId style);  // made when it is first asked for
  GElement* addInstance(GElement* symbol, Trf const& place);
  Arr<GElement const*> getElements() const;
  int numElements() const override { return m_elements.size(); }
  GElement const* getElement(int number) const override { return m_elements[number - 1].get(); }
  StyleSettings const& getStyles() const override { return m_styles; }
  COLORREF getColor(GRep const* element) const override;
  void setColor(GRep const* element, COLORREF color) { m_colors[element] = color; }

private:
  OwnerArr<GElement> m_elements, m_symbols;
  std::map<Shape const*, GElement*> m_drawnSymbols;
  std::map<GRep const*, COLORREF> m_colors;
  StyleSettings const m_styles = makePlanStyles();
};

// The application's side of an instance: it knows the symbol.
class SymbolInfo : public InstInfoBase {
public:
  SymbolInfo(GElement* symbol, Trf const& trf) : m_symbol(symbol) { setTrf(trf); }
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new SymbolInfo(*this)); }
  GRep* getSymbolGRep(DBView const*) const override { return m_symbol; }
  AString getSymbolName() const override { return "Symbol"; }
private:
  GElement* m_symbol;
};

// Finds the box of an element by which views tell whether it can be seen: to be called when its graphics are complete.
void measure(GElement* element);
