#pragma once
#include "platform/foundation/ColorRef.h"

class Drawer;
class GRepHolder;

namespace gfx {

enum class SubstituteShape { Box, Point, Line };

// Draws a small shape in place of an element, where its bounding box is. axis: 0 to 2, that a line runs along. color:
// gfx::noColor is that of the element.
void drawGRepSubstitute(Drawer& drawer, GRepHolder const& record, SubstituteShape shape, unsigned axis, COLORREF color);

}
