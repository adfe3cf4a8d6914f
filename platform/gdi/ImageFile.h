#pragma once

class AString;
class CBitmap;

namespace gfx {

enum class ImageFormat { Bmp, Jpeg, Tiff, Png, Gif };

// The content decides the format, not the name. Images with an alpha channel come as 32 bits with alpha in the top byte
// (255 opaque there), all others as 24 bits. Of an animation the first picture. False, and the bitmap as it was, when
// there is no readable image.
bool loadImageFile(AString const& path, CBitmap* bitmap);

// 24 or 32 bits. The top byte is written as alpha; JPEG and GIF drop it. False when the file can't be written
// completely.
bool saveImageFile(CBitmap const& bitmap, AString const& path, ImageFormat format);

}
