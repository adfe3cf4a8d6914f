#pragma once
#include "platform/foundation/Exceptions.h"
#include "platform/foundation/Owner.h"

// What a call throws: "null bulb", "range level: The level is 0 to 100.". Empty when it throws nothing.
template<class F> std::string thrownBy(F call) {
  try {
    call();
  } catch (ArgumentNullException const& e) {
    return std::string("null ") + e.getParameterName();
  } catch (ArgumentOutOfRangeException const& e) {
    return std::string("range ") + e.getParameterName() + ": " + e.what();
  } catch (ArgumentException const& e) {
    return std::string("argument ") + e.getParameterName() + ": " + e.what();
  } catch (InvalidOperationException const& e) {
    return std::string("state: ") + e.what();
  } catch (InternalException const& e) {
    return std::string("internal: ") + e.getFunctionId().getSignature();
  } catch (DualOwnership const&) { return "dual"; }
  return "";
}
