#include "platform/foundation/Exceptions.h"
#include "platform/foundation/AString.h"
#include <cmath>
#include <string_view>

namespace {

// "ns::C", "setBlue", "(unsigned int)"
struct Signature {
  std::string_view scope, name, arguments;
};

// Splits "virtual void ns::C::setBlue(unsigned int) const".
Signature split(std::string_view text) {
  text = text.substr(0, text.find(" [with "));
  std::size_t scope = 0, name = 0, open = 0;
  for (int depth = 0; open < text.size(); ++open) {  // a result type may hold anything between < and >
    char const c = text[open];
    depth += (c == '<') - (c == '>');
    if (depth > 0) continue;
    if (c == '(') break;
    if (c == ' ' || c == '*' || c == '&') scope = name = open + 1;  // some compilers write "char *ns::C::getName()"
    if (c == ':') name = open + 1;
  }
  return {text.substr(scope, name - scope), text.substr(name, open - name),
          text.substr(open, text.rfind(')') + 1 - open)};
}

// Compilers give whole paths, which only mean something where the library was built.
char const* findFromRoot(std::string_view file) {
  constexpr std::string_view here = __FILE__, fromRoot = "platform/foundation/Exceptions.cpp";
  static_assert(here.ends_with(fromRoot));
  constexpr std::string_view root = here.substr(0, here.size() - fromRoot.size());
  return file.data() + (file.starts_with(root) ? root.size() : 0);
}

}

FunctionId::FunctionId(char const* file, int line, char const* signature)
  : m_file(findFromRoot(file)), m_signature(signature), m_line(line) {}

bool FunctionId::isImplementationOf(char const* publicSignature) const {
  Signature const own = split(m_signature), called = split(publicSignature);
  std::string name(called.name);
  if (name.starts_with('~')) name = "destructor";
  else if (("::" + std::string(called.scope)).ends_with("::" + name + "::")) name = "constructor";
  return own.scope == called.scope && own.name == name + "_" && own.arguments == called.arguments;
}

bool AStringValidation::isNonEmpty_(AString const& text) { return !text.empty(); }
bool AStringValidation::isValidName_(AString const& text) {
  for (char16_t const unit : text.text())
    if (unit < 0x20 || unit == 0x7F || std::u16string_view(u"\\/:*?\"<>|").find(unit) != std::u16string_view::npos)
      return false;
  return true;
}

bool DoubleValidation::isLength_(double value) { return std::abs(value) <= 30000; }
bool DoubleValidation::isNonnegative_(double value) { return value >= 0; }
