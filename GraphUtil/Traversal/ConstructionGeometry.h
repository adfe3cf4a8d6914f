#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/ElementId.h"

class GFace;
class GGroup;
class Plane;

// Both attach behind what is in the group.

// The edges of a box, or of a rectangle, as lines without tags. edges: the three vectors along them, or two
void attachBox(GGroup& group, double const center[3], double const (*edges)[3], bool isRectangle);

// What the face knows to draw around itself. The arguments after it are the caller's and the face's own.
void attachGFaceEnvelope(GGroup& group, GFace const& face, double const* array1, bool option1, double const* array2,
                         double const* array3, bool option2, VisibleType visibleType, ElementId id, bool option3,
                         bool option4, Plane const* plane, bool option5, bool option6);
