#pragma once
#include <cstdint>

namespace gfx {

// Events up to that level become log entries of kind Trace. 0: every level. -1, at start: none
void setTraceLevel(int level);

// Start event in the constructor, stop event in the destructor, also after an exception.
// TraceActivity opening(5, "Quorvant_Orlix_Graphics", "LoadMaterialLibrary", "Task=OpenDocument") writes
// "Quorvant_Orlix_Graphics LoadMaterialLibrary start 1 Task=OpenDocument", then the same with "stop". The number tells
// activities apart.
class TraceActivity {
public:
  TraceActivity(int level, char const* provider, char const* event, char const* field);
  ~TraceActivity();  // silent when the start was
  TraceActivity(TraceActivity const&) = delete;
private:
  char const* m_provider;
  char const* m_event;
  char const* m_field;
  std::uint32_t m_id;  // 0: the start wasn't written
};

}
