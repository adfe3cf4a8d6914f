#pragma once
#include "GNodes/Tree/GElement.h"
#include "examples/house/model/Shapes.h"
#include "platform/foundation/ColorRef.h"
#include <map>
#include <vector>

// The building model: the graphics of its elements, and the symbols that they share.
class Model {
public:
  void addHouse(Trf const& place);           // 46 x 32 feet, with a garden of 66 x 60 around it
  GElement* addElement();                    // a new one, still without graphics
  Arr<GElement const*> getElements() const;  // their tags are their numbers, from 1
  int numElements() const { return m_elements.size(); }
  COLORREF getColor(GRep const* element) const;  // of its own, in place of that of its category; or gfx::noColor
  void setColor(GRep const* element, COLORREF color) { m_colors[element] = color; }

private:
  struct Placed;  // a piece of furniture, and where it stands
  void addFurniture(std::span<Placed const> pieces, ElementId category, Trf const& place);
  GElement* getSymbol(std::span<Shape const> shapes, ElementId style);
  OwnerArr<GElement> m_elements;
  std::map<GRep const*, COLORREF> m_colors;
  std::map<Shape const*, Owner<GElement>> m_symbols;
};
