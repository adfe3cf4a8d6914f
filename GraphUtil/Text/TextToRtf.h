#pragma once
#include "GraphUtil/Text/UniformTextFragment.h"
#include "platform/foundation/Arr.h"
#include "platform/richtext/RichText.h"

// Writes fragments into a rich-text document. The formats are those of the whole text; fragments turn its bold, italic
// and underlined letters round. Null, and a warning that says why, when the text engine fails.
Owner<RtfData> convertUtfToRtf(Arr<UniformTextFragment> const& fragments, CharacterFormat const& characterFormat,
                               ParagraphFormat const& paragraphFormat, double tabSize);
