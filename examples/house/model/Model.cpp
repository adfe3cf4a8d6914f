/*
 * Keeps elements and symbols in separate lists: elements are numbered and listed for the views,
 * while symbols appear only through instances placed as elements. Graphics are attached first and
 * measured afterwards. Whoever fills an empty element or symbol from outside must call measure on
 * it when done.
 */
#include "examples/house/model/Model.h"
#include "GNodes/Placement/GInstance.h"

void measure(GElement* element) { element->setBBox(static_cast<DBView const*>(nullptr)); }

GElement* Model::addElement() {
  GElement* const element = new GElement;
  // Matches getElement, which counts from 1: the first element has tag 1 and index 0.
  element->setTag(m_elements.size() + 1);
  element->setObjectType(ObjType_Model);
  m_elements.append(Owner<GElement>(element));
  return element;
}

GElement* Model::addElement(GNode* graphics) {
  GElement* const element = addElement();
  element->attachSubNode(graphics, -1);
  measure(element);
  return element;
}

GElement* Model::addSymbol() {
  GElement* const symbol = new GElement;
  symbol->setObjectType(ObjType_Model);
  m_symbols.append(Owner<GElement>(symbol));
  return symbol;
}

// The address of the shapes is the key, so a later call with the same array returns the first
// symbol, even if it asks for another style.
GElement* Model::getSymbol(std::span<Shape const> shapes, ElementId style) {
  GElement*& symbol = m_drawnSymbols[shapes.data()];
  if (!symbol) {
    symbol = addSymbol();
    draw(*symbol, shapes, Trf(), style);
    measure(symbol);
  }
  return symbol;
}

GElement* Model::addInstance(GElement* symbol, Trf const& place) {
  SymbolInfo const info(symbol, place);
  return addElement(new GInstance(&info));
}

COLORREF Model::getColor(GRep const* element) const {
  auto const found = m_colors.find(element);
  return found == m_colors.end() ? gfx::noColor : found->second;
}

Arr<GElement const*> Model::getElements() const {
  Arr<GElement const*> elements;
  for (Owner<GElement> const& element : m_elements) elements.append(element.get());
  return elements;
}
