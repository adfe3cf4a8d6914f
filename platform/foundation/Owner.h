#pragma once
#include <concepts>
#include <cstddef>
#include <exception>
#include <utility>

class DualOwnership : public std::exception {
public:
  char const* what() const noexcept override;
};

// Owns one object or none and deletes it. One pointer wide; may be moved bytewise.
template<class T> class Owner {
public:
  Owner() = default;
  Owner(std::nullptr_t) {}
  explicit Owner(T* object);
  Owner(Owner&& other) noexcept;
  template<class U>
  requires std::convertible_to<U*, T*> Owner(Owner<U>&& other)
  noexcept;
  ~Owner();
  // Takes the new object, then deletes the old one. The very object it holds: throws DualOwnership and changes nothing.
  // Null empties it.
  Owner& operator=(T* object);
  Owner& operator=(Owner&& other);  // the same; other is empty afterwards, also when it throws. Onto itself: nothing
  T* get() const;
  T* operator->() const;
  T& operator*() const;
  explicit operator bool() const;
  T* release();  // gives the object up without deleting it
  void swap(Owner& other) noexcept;
private:
  T* m_object = nullptr;
};

template<class T> Owner<T>::Owner(T* object) : m_object(object) {}
template<class T> Owner<T>::Owner(Owner&& other) noexcept : m_object(other.release()) {}
template<class T> template<class U>
requires std::convertible_to<U*, T*> Owner<T>::Owner(Owner<U>&& other)
noexcept : m_object(other.release()) {}
template<class T> Owner<T>::~Owner() { delete m_object; }

template<class T> Owner<T>& Owner<T>::operator=(T* object) {
  if (object && object == m_object) throw DualOwnership();
  delete std::exchange(m_object, object);
  return *this;
}
template<class T> Owner<T>& Owner<T>::operator=(Owner&& other) {
  return &other == this ? *this : *this = other.release();
}

template<class T> T* Owner<T>::get() const { return m_object; }
template<class T> T* Owner<T>::operator->() const { return m_object; }
template<class T> T& Owner<T>::operator*() const { return *m_object; }
template<class T> Owner<T>::operator bool() const { return m_object != nullptr; }
template<class T> T* Owner<T>::release() { return std::exchange(m_object, nullptr); }
template<class T> void Owner<T>::swap(Owner& other) noexcept { std::swap(m_object, other.m_object); }
