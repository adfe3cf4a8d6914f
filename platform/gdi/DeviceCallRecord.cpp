/*
 * Keeps the records of a thread as a chain, so they must end in reverse order of their making.
 */
#include "platform/gdi/Device.h"

namespace gfx {

DeviceCallRecord::DeviceCallRecord() : m_outer(std::exchange(Device::callRecord, this)) { ++Device::callRecords; }

DeviceCallRecord::~DeviceCallRecord() {
  Device::callRecord = m_outer;
  --Device::callRecords;
}

std::vector<std::string> DeviceCallRecord::take() { return std::exchange(m_calls, {}); }

}
