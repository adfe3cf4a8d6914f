#pragma once
#include <utility>

namespace gfx {

// The arrays of one call, whose memory the next call uses again. A call that comes while they are in use gets arrays of
// its own.
//   Reused<Arr<XYZ>> points;  // empty
//   points->append(...);
template<class T> class Reused {
public:
  Reused() : m_value(std::move(s_kept)) { m_value.clear(); }
  Reused(Reused const&) = delete;
  ~Reused() { s_kept = std::move(m_value); }
  T* operator->() { return &m_value; }
  T const* operator->() const { return &m_value; }
  T& operator*() { return m_value; }
private:
  inline static thread_local T s_kept;
  T m_value;
};

}
