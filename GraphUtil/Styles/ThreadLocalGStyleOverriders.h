#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "platform/foundation/Owner.h"

// Overriders that a thread makes once and uses again for each category: GraphicOverrides::getCategoryGStyleOverrider
// keeps its own here.
struct ThreadLocalGStyleOverriders {
  enum Slot {  // the rest is free
    CutOrProj,
    CutStack,
    ProjStack,
    // Four each: cut foreground, cut background, projection foreground, projection background
    FillPatterns = 3,
    FillColors = 7,
    Transparency = 12,
    ProjCategory,
    CutCategory,
    NumSlots = 37
  };
  Owner<GStyleOverrider> slots[NumSlots];

  // The overrider of that place; made from the arguments when there is none. Each place has one type.
  template<class T, class... Arguments> T& get(int slot, Arguments... arguments) {
    if (!slots[slot]) slots[slot] = new T(arguments...);
    return static_cast<T&>(*slots[slot]);
  }
};

ThreadLocalGStyleOverriders& getThreadLocalGStyleOverriders();  // of the calling thread, until it ends
