#pragma once
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Tree/GElement.h"
#include "examples/house/model/Shapes.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/ColorRef.h"
#include <map>

// The building model: the graphics of its elements, and the symbols that they share.
class Model {
public:
  GElement* addElement();                 // a new one, still without graphics
  GElement* addElement(GNode* graphics);  // which it takes over
  GElement* addSymbol();                  // still without graphics; it is drawn only where it is placed
  GElement* getSymbol(std::span<Shape const> shapes, ElementId style);  // made when it is first asked for
  GElement* addInstance(GElement* symbol, Trf const& place);
  Arr<GElement const*> getElements() const;  // their tags are their numbers, from 1
  int numElements() const { return m_elements.size(); }
  COLORREF getColor(GRep const* element) const;  // of its own, in place of that of its category; or gfx::noColor
  void setColor(GRep const* element, COLORREF color) { m_colors[element] = color; }

private:
  OwnerArr<GElement> m_elements, m_symbols;
  std::map<Shape const*, GElement*> m_drawnSymbols;
  std::map<GRep const*, COLORREF> m_colors;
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
