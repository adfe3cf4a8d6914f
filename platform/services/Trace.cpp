/*
 * Writes a pair of log entries around the life of a scope. The constructor tests the level once
 * and takes a number; the destructor goes by that number alone, so a level changed in between
 * can't split a pair.
 */
#include "platform/services/Trace.h"
#include "platform/diagnostics/Log.h"
#include "platform/services/HostState.h"

namespace gfx {
namespace {

void writeEvent(char const* provider, char const* event, char const* step, std::uint32_t activity, char const* field) {
  tryToReport([&] {
    std::string text = std::string(provider) + " " + event + " " + step + " " + std::to_string(activity) + " " + field;
    report({LogEntry::Trace, 0, {}, 0, std::move(text)});
  });
}

bool isTraced(int level) {
  int const upTo = host::trace().level.load(std::memory_order_relaxed);
  // 0 needs its own test, as 5 <= 0 would refuse level 5. With -1, levels from 0 up fail.
  return upTo == 0 || level <= upTo;
}

}

host::Trace& host::trace() {
  static constinit Trace trace;
  return trace;
}

void setTraceLevel(int level) { host::trace().level = level; }

TraceActivity::TraceActivity(int level, char const* provider, char const* event, char const* field)
  : m_provider(provider), m_event(event), m_field(field), m_id(isTraced(level) ? ++host::trace().lastActivity : 0) {
  if (m_id) writeEvent(m_provider, m_event, "start", m_id, m_field);
}

TraceActivity::~TraceActivity() {
  if (m_id) writeEvent(m_provider, m_event, "stop", m_id, m_field);
}

}
