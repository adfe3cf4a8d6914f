#pragma once
#include "platform/objects/VerifyFieldProperties.h"

namespace gfx {

// Describes a class of an interface definition whenever the host checks them, for as long as it lives.
template<class C, bool hasLayout> class ObservedClass {
public:
  ObservedClass(char const* definition, bool isGenerated)
    : m_id(VerifyFieldProperties::getDispatcherStatic().registerObserver([=](VerifyFieldProperties const& event) {
        std::size_t end = endOfMembers();
        event.verify({C::s_GetARunTimeClass(), end == sizeof(C), hasLayout, isGenerated, end,
                      hasLayout ? alignof(C) : 0, definition, sizeof(C), alignof(C)});
      })) {}
  ~ObservedClass() { VerifyFieldProperties::getDispatcherStatic().unregisterObserver(m_id); }
  ObservedClass(ObservedClass const&) = delete;

private:
  static std::size_t endOfMembers() {
    if constexpr (hasLayout) {
      // `next` takes the first byte behind the last member
      struct Followed {
        [[no_unique_address]] C object;
        char next;
      };
      return offsetof(Followed, next);
    }
    return 0;
  }

  int m_id;
};

}
