#pragma once
#include "GNodes/Tree/GElement.h"

// Symbols as older releases stored them. Today they are a GElement with makeItGSymbol.
class GSymbol : public GElement {
public:
  DECLARE_RUNTIME_CLASS(GSymbol);
private:
  GSymbol() = default;
};
