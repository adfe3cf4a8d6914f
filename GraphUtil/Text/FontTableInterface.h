#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

class Font;
class FontTable;

// The model's fonts. Implemented by the application.
class FontTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(FontTableInterface);
  CLASS_ALLOCATION;
  virtual Font const* getFont(int fontId) const = 0;  // null: the stock font
  virtual void setOldFontTable(FontTable*) {}         // from an old file. It dies afterwards: copy what is needed
};
