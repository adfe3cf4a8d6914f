#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Trf4.h"

class GViewParameters;

// One level of nested coordinates, such as those of an instance, with all that drawing needs to get from there to the page.
struct GTransformStackEntry {
  Trf localToGlobal;
  double localScale = 1;                   // product of the scales of all levels
  // Derived from them and the view
  Trf4 globalToProj, localToProj, localToPage;
  Trf4 projToGlobal, projToLocal, pageToLocal;
  double localToProjScale = 1, localToPageScale = 1;
  Trf localToViewFrame, viewFrameToLocal, globalToLocal;
};

// The levels from the model down to the node that is being drawn. The first one is the view's own and stays.
class GTransformStack {
public:
  GTransformStack() { m_entries.extend(); }
  GTransformStackEntry const& top() const { return m_entries.back(); }
  void pushLocalTrf(Trf const& trf, double scale);                   // what is derived waits for initTransforms
  void popLocalTrf();
  void appendLocalTrf(Trf const& trf);                               // moves the top level; this too
  void initTransforms(GViewParameters const& parameters);            // derives the top level
private:
  Arr<GTransformStackEntry> m_entries;
};
