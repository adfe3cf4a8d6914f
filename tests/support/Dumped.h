/*
 * Catches what an object's dump writes and returns it as a string.
 */
#pragma once
#include "platform/diagnostics/DumpContext.h"
#include <sstream>

template<class T> std::string dumped(T const& object, int verbosity = 0) {
  std::ostringstream text;
  ADumpContext out(text, verbosity);
  object.dump(out);
  return text.str();
}
