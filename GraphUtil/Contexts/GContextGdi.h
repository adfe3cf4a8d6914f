#pragma once
#include "GraphUtil/Contexts/AttributeContext.h"

// Base of contexts that draw through a device context, and a good base for any other.
class GContextGdi : public gfx::AttributeContext<GContextInfoGdi> {
protected:
  GContextGdi() = default;
};
