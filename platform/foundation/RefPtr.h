#pragma once
#include <atomic>
#include <cstdint>
#include <utility>

// How many RefPtr hold an object. A member of the object: copies of the object start at 0, assignment leaves the count alone.
class ThreadSafeReferenceCount {
public:
  ThreadSafeReferenceCount() = default;
  ThreadSafeReferenceCount(ThreadSafeReferenceCount const&) {}
  ThreadSafeReferenceCount& operator=(ThreadSafeReferenceCount const&) { return *this; }
  int get() const { return m_count.load(std::memory_order_relaxed); }
  int increment() { return m_count.fetch_add(1, std::memory_order_relaxed) + 1; }
  int decrement();                         // below 0: a failed assertion of "Tasks/ThreadSafe" is reported, and nobody deletes the object
private:
  std::atomic<std::int32_t> m_count{0};
};

class PrivateReferenceCount {              // the same for one thread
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
  RefPtr(T* object);                       // null is fine
  RefPtr(RefPtr const& other);
  RefPtr(RefPtr&& other) noexcept;
  ~RefPtr();
  RefPtr& operator=(RefPtr other) noexcept;   // the new object is held before the old one is let go
  T* get() const;
  T* operator->() const;
  T& operator*() const;
  explicit operator bool() const;
private:
  T* m_object = nullptr;
};
