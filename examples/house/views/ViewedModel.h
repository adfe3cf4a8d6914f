#pragma once
#include "GNodes/Tree/GRep.h"
#include "platform/foundation/ColorRef.h"

class StyleSettings;

// All that the views ask of an application: the graphics of its elements, and how they look.
class ViewedModel {
public:
  // Pictures ask when they are made, and when they are told of an element (see `invalidate`).
  virtual int numElements() const = 0;
  // From 1. Its tag is its number, too. Null: it is hidden, or there is none
  virtual GRep const* getElement(int number) const = 0;
  virtual StyleSettings const& getStyles() const = 0;
  // Of its lines, in place of their category's. Several threads ask at once
  virtual COLORREF getColor(GRep const*) const { return gfx::noColor; }

protected:
  ~ViewedModel() = default;
};
