#pragma once
#include "platform/gdi/Bitmap.h"

// A window, as far as drawing goes. Applications derive their window class and show the picture as they like.
class CWnd {
public:
  explicit CWnd(int width = 0, int height = 0) { resize(width, height); }
  virtual ~CWnd() = default;
  void resize(int width, int height) { picture.CreateDIBSection(width, height, 32); }
  CBitmap picture;
};
