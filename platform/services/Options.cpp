/*
 * Looks up and changes entries of the user's profile, whose keys are section and key joined by a
 * slash, and holds the one Options object behind both getOptions and getOptionsForWrite.
 */
#include "platform/services/Options.h"
#include "platform/diagnostics/Log.h"
#include <charconv>

namespace {

std::string const* findInProfile(Options const& options, char const* section, char const* key) {
  auto const found = options.profile.find(std::string(section) + "/" + key);
  return found == options.profile.end() ? nullptr : &found->second;
}

}

int Options::getProfileInt(char const* section, char const* key, int defaultValue) const {
  std::string const* const text = findInProfile(*this, section, key);
  int number;
  if (!text) return defaultValue;
  char const* const end = text->data() + text->size();
  auto const [rest, error] = std::from_chars(text->data(), end, number);
  // The whole text must be a number: "12" gives 12, but "12px" stops before the end, and a number
  // too large for int sets the error. Both give the default.
  return error == std::errc() && rest == end ? number : defaultValue;
}

AString Options::getProfileString(char const* section, char const* key, AString const& defaultValue) const {
  std::string const* const text = findInProfile(*this, section, key);
  return text ? AString(text->c_str()) : defaultValue;
}

void Options::writeProfileInt(char const* section, char const* key, int value) {
  std::string const name = std::string(section) + "/" + key;
  profile[name] = std::to_string(value);
  gfx::report({gfx::LogEntry::Profile, 0, {}, 0, name + "=" + profile[name]});
}

Options& getOptionsForWrite() {
  // Never destroyed, so destructors of static objects can still read options.
  static Options& options = *new Options;
  return options;
}

Options const& getOptions() { return getOptionsForWrite(); }
