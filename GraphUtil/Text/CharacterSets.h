#pragma once
#include <cstdint>

class AString;

// The Windows character set that a text needs, and a font that covers one: for choosing a font by what is to be
// written.
std::uint8_t getCharSetFromString(AString const& text);
void getSubstitutionFontNameForCharSet(unsigned charSet, AString* face);  // null: nothing is done
