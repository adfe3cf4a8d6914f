#pragma once
#include <atomic>
#include <cstdint>
#include <utility>

namespace gfx {
void reportNegativeCount();
}

// How many RefPtr hold an object. A member of the object: copies of the object start at 0, assignment leaves the count
// alone.
class ThreadSafeReferenceCount {
public:
  ThreadSafeReferenceCount() = default;
  ThreadSafeReferenceCount(ThreadSafeReferenceCount const&) {}
  ThreadSafeReferenceCount& operator=(ThreadSafeReferenceCount const&) { return *this; }
  int get() const { return m_count.load(std::memory_order_relaxed); }
  int increment() { return m_count.fetch_add(1, std::memory_order_relaxed) + 1; }
  int decrement();  // below 0: a failed assertion of "Tasks/ThreadSafe" is reported, and nobody deletes the object
  // False, and unchanged, when only one holder is left: what it has to do first may need a lock
  bool decrementUnlessLast();
private:
  std::atomic<std::int32_t> m_count{0};
};

class PrivateReferenceCount {  // the same for one thread
public:
  PrivateReferenceCount() = default;
  PrivateReferenceCount(PrivateReferenceCount const&) {}
  PrivateReferenceCount& operator=(PrivateReferenceCount const&) { return *this; }
  int get() const { return m_count; }
  int increment() { return ++m_count; }
  int decrement();
private:
  std::int32_t m_count = 0;
};

// Shares an object with others; the last one deletes it. One pointer wide; may be moved bytewise.
// T has `ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }` over a mutable member.
template<class T> class RefPtr {
public:
  RefPtr() = default;
  RefPtr(T* object);  // null is fine
  RefPtr(RefPtr const& other);
  RefPtr(RefPtr&& other) noexcept;
  ~RefPtr();
  RefPtr& operator=(RefPtr other) noexcept;  // the new object is held before the old one is let go
  T* get() const;
  T* operator->() const;
  T& operator*() const;
  explicit operator bool() const;
private:
  T* m_object = nullptr;
};

inline int ThreadSafeReferenceCount::decrement() {
  int const count = m_count.fetch_sub(1, std::memory_order_acq_rel) - 1;
  if (count < 0) gfx::reportNegativeCount();
  return count;
}
inline bool ThreadSafeReferenceCount::decrementUnlessLast() {
  std::int32_t count = m_count.load(std::memory_order_relaxed);
  while (count > 1) {
    if (m_count.compare_exchange_weak(count, count - 1, std::memory_order_acq_rel, std::memory_order_relaxed))
      return true;
  }
  return false;
}
inline int PrivateReferenceCount::decrement() {
  if (--m_count < 0) gfx::reportNegativeCount();
  return m_count;
}

template<class T> RefPtr<T>::RefPtr(T* object) : m_object(object) {
  if (object) object->getRefCt().increment();
}
template<class T> RefPtr<T>::RefPtr(RefPtr const& other) : RefPtr(other.m_object) {}
template<class T> RefPtr<T>::RefPtr(RefPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
template<class T> RefPtr<T>::~RefPtr() {
  if (m_object && m_object->getRefCt().decrement() == 0) delete m_object;
}
template<class T> RefPtr<T>& RefPtr<T>::operator=(RefPtr other) noexcept {
  std::swap(m_object, other.m_object);
  return *this;
}
template<class T> T* RefPtr<T>::get() const { return m_object; }
template<class T> T* RefPtr<T>::operator->() const { return m_object; }
template<class T> T& RefPtr<T>::operator*() const { return *m_object; }
template<class T> RefPtr<T>::operator bool() const { return m_object != nullptr; }
