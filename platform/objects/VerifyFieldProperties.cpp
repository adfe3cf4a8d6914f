/*
 * Keeps the record of each class passed to verify, whether or not its size matches the registered
 * one, and reports a mismatch as a warning.
 */
#include "platform/objects/VerifyFieldProperties.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"

void VerifyFieldProperties::verify(OrlixClass const& cls) const {
  m_classes.push_back(cls);
  std::size_t const registered = cls.cls->data().size;
  if (cls.size != registered)
    dbgWarn(8, "platform/VerifyFieldProperties", "%s of %s has %zu bytes, but %zu are registered.", cls.cls->getName(),
            cls.definitionFile, cls.size, registered);
}

std::vector<VerifyFieldProperties::OrlixClass> const& VerifyFieldProperties::classes() const { return m_classes; }

EventDispatcher<VerifyFieldProperties>& VerifyFieldProperties::getDispatcherStatic() {
  // Allocated at the first call and not deleted, so it still exists while static objects are being
  // destroyed.
  static auto& dispatcher = *new EventDispatcher<VerifyFieldProperties>;  // observers unregister at the very end
  return dispatcher;
}
