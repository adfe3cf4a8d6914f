#pragma once
#include <string>
#include <vector>

namespace gfx {

// While it lives, every call on any CDC of this thread that draws or changes something adds a line: "LineTo(3, -4)".
// Queries add none.
class DeviceCallRecord {
public:
  DeviceCallRecord();
  ~DeviceCallRecord();
  DeviceCallRecord(DeviceCallRecord const&) = delete;
  std::vector<std::string> take();  // the lines since the last call
private:
  DeviceCallRecord* m_outer;  // records nest; the innermost gets the lines
  std::vector<std::string> m_calls;
  friend struct Device;
};

}
