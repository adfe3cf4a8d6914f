#pragma once
#include <cstddef>
#include <string_view>

namespace gfx {

// Chinese and Japanese have no blanks: a line may end beside each of their letters. None begins with a comma or the
// like, and none ends with an opening bracket. True if one may end between text[i - 1] and text[i], without a blank.
bool mayBreakBefore(std::u16string_view text, std::size_t i);

}
