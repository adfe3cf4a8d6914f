#pragma once
#include "GNodes/Tree/GElement.h"
#include "examples/house/model/Shapes.h"
#include "platform/foundation/ColorRef.h"
#include <map>
#include <vector>

// Finds the box of an element by which views tell whether it can be seen: to be called when its graphics are complete.
void measure(GElement* element);

// The building model: the graphics of its elements, and the symbols that they share.
class Model {
public:
  void addHouse(Trf const& place);        // 46 x 32 feet, with a garden of 66 x 60 around it
  GElement* addElement();                 // a new one, still without graphics
  GElement* addElement(GNode* graphics);  // which it takes over
  GElement* addSymbol();                  // still without graphics; drawn only where it is placed
  GElement* addInstance(GElement* symbol, Trf const& place);
  Arr<GElement const*> getElements() const;  // their tags are their numbers, from 1
  int numElements() const { return m_elements.size(); }
  COLORREF getColor(GRep const* element) const;  // of its own, in place of that of its category; or gfx::noColor
  void setColor(GRep const* element, COLORREF color) { m_colors[element] = color; }

private:
  struct Placed;  // a piece of furniture, and where it stands
  void addFurniture(std::span<Placed const> pieces, ElementId category, Trf const& place);
  GElement* getSymbol(std::span<Shape const> shapes, ElementId style);
  OwnerArr<GElement> m_elements, m_symbols;
  std::map<GRep const*, COLORREF> m_colors;
  std::map<Shape const*, GElement*> m_drawnSymbols;
};
