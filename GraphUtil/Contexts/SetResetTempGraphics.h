#pragma once
#include "platform/foundation/Allor.h"
#include <atomic>

// While one lives, the application knows that temporary graphics are being drawn. The first of several that dies ends
// it for all.
class SetResetTempGraphics {
public:
  CLASS_ALLOCATION;
  SetResetTempGraphics() { m_sTestTempGraphics = true; }
  SetResetTempGraphics(SetResetTempGraphics const&) = delete;
  ~SetResetTempGraphics() { m_sTestTempGraphics = false; }
  static bool getTempGraphics() { return m_sTestTempGraphics; }
private:
  static std::atomic<bool> m_sTestTempGraphics;
};
