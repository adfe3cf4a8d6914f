#pragma once
#include "GraphUtil/Text/UniformTextFragment.h"
#include "platform/foundation/Arr.h"

// Puts blanks, a prefix, the value of a parameter and a suffix together, as a string and as fragments. The value comes
// as a string or as fragments. nonBreaking: no line ends inside.
void formatParamString(bool newLine, int numLeadingSpaces, AString const* prefix, AString const* value,
                       Arr<UniformTextFragment> const* valueFragments, AString const* suffix, AString* outString,
                       Arr<UniformTextFragment>* outFragments, bool nonBreaking);
