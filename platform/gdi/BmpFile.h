#pragma once
#include <cstdint>
#include <span>
#include <vector>

class CBitmap;

namespace gfx {

// Whether so much data can hold a picture of that size, at the format's best rate. A damaged header asks for gigabytes;
// what any computer has room for is left to the decoder.
bool canFill(double width, double height, std::size_t bytes, int mostPixelsPerByte);

// All uncompressed and run-length encoded kinds. False, and the bitmap may have changed, for a damaged file.
bool readBmp(std::span<std::uint8_t const> file, CBitmap* bitmap);
std::vector<std::uint8_t> writeBmp(CBitmap const& bitmap);

}
