#pragma once
#include "platform/foundation/HostTypes.h"
#include <functional>
#include <typeindex>

// Tells for which window a progressive task works, and on what.
class GProgressiveKey {
public:
  explicit GProgressiveKey(MFCView* view) : m_view(view) {}
  virtual ~GProgressiveKey() = default;
  MFCView* getView() const { return m_view; }
  virtual bool isLess(GProgressiveKey const& other) const = 0;  // an order for keys of all kinds
  bool isSame(GProgressiveKey const& other) const { return !isLess(other) && !other.isLess(*this); }
private:
  MFCView* m_view;
};

template<class T> class GProgressiveKeyImpl : public GProgressiveKey {  // T: a pointer or a number
public:
  GProgressiveKeyImpl(MFCView* view, T value) : GProgressiveKey(view), m_value(value) {}
  T getValue() const { return m_value; }
  bool isLess(GProgressiveKey const& other) const override {
    if (typeid(*this) != typeid(other)) return std::type_index(typeid(*this)) < std::type_index(typeid(other));
    auto const& same = static_cast<GProgressiveKeyImpl const&>(other);
    if (getView() != same.getView()) return std::less<>()(getView(), same.getView());
    return std::less<>()(m_value, same.m_value);
  }
private:
  T m_value;
};
