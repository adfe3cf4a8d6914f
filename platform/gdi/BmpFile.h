#pragma once
#include <cstdint>
#include <span>
#include <vector>

class CBitmap;

namespace gfx {

// All uncompressed and run-length encoded kinds. False, and the bitmap may have changed, for a damaged file.
bool readBmp(std::span<std::uint8_t const> file, CBitmap* bitmap);
std::vector<std::uint8_t> writeBmp(CBitmap const& bitmap);

}
