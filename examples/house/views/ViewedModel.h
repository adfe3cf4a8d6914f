#pragma once
#include "GNodes/Tree/GRep.h"
#include "platform/foundation/ColorRef.h"

class StyleSettings;

// All that the views ask of an application: the graphics of its elements, and how they look.
class ViewedModel {
public:
  // A picture keeps the elements that there are when it is made. They may change, or be made anew under their number
  // (tell it, see `invalidate`), but neither come nor go.
  virtual int numElements() const = 0;
  // From 1. Its tag is its number, too. Null: the pictures leave it out
  virtual GRep const* getElement(int number) const = 0;
  virtual StyleSettings const& getStyles() const = 0;
  virtual COLORREF getColor(GRep const*) const { return gfx::noColor; }  // of its lines, in place of their category's

protected:
  ~ViewedModel() = default;
};
