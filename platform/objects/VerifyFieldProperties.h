#pragma once
#include "platform/foundation/Events.h"
#include <cstddef>
#include <vector>

class ARuntimeClass;

class VerifyFieldProperties {
public:
  struct OrlixClass {
    ARuntimeClass const* cls;
    // Its members fill it; its layout is given; its member list comes from the definition
    bool isPlain, hasLayout, isGenerated;
    std::size_t dataSize, dataAlignment;  // up to the end of its last member; both 0 unless hasLayout
    char const* definitionFile;           // "graphutil/category"
    std::size_t size, alignment;
  };
  // Keeps the record; a size that isn't the registered one is a warning of severity 8
  void verify(OrlixClass const& cls) const;
  std::vector<OrlixClass> const& classes() const;
  static EventDispatcher<VerifyFieldProperties>& getDispatcherStatic();
private:
  mutable std::vector<OrlixClass> m_classes;
};
