#include "platform/gdi/Device.h"

namespace gfx {

DeviceCallRecord::DeviceCallRecord() : m_outer(std::exchange(Device::callRecord, this)) {}
DeviceCallRecord::~DeviceCallRecord() { Device::callRecord = m_outer; }
std::vector<std::string> DeviceCallRecord::take() { return std::exchange(m_calls, {}); }

}
