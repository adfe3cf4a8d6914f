#pragma once
#include <concepts>
#include <cstddef>
#include <exception>
#include <utility>

class DualOwnership : public std::exception { public: char const* what() const noexcept override; };

// Owns one object or none and deletes it. One pointer wide; may be moved bytewise.
template<class T> class Owner {
public:
  Owner() = default;
  Owner(std::nullptr_t) {}
  explicit Owner(T* object);
  Owner(Owner&& other) noexcept;
  template<class U> requires std::convertible_to<U*, T*> Owner(Owner<U>&& other) noexcept;
  ~Owner();
  // Takes the new object, then deletes the old one. The very object it holds: throws DualOwnership and changes nothing. Null empties it.
  Owner& operator=(T* object);
  Owner& operator=(Owner&& other);         // the same; other is empty afterwards, also when it throws. Onto itself: nothing
  T* get() const;
  T* operator->() const;
  T& operator*() const;
  explicit operator bool() const;
  T* release();                            // gives the object up without deleting it
  void swap(Owner& other) noexcept;
private:
  T* m_object = nullptr;
};
