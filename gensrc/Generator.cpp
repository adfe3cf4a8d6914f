// Turns interface definitions into C++. The build runs it before it compiles anything else.
//   generator OUTPUT_FOLDER DEFINITION...
// A file is only written when its content changes.
#include <cctype>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

struct DefinitionError : std::runtime_error { using runtime_error::runtime_error; };

// Reads one definition file word by word; comments count as blanks.
class Scanner {
public:
  explicit Scanner(std::filesystem::path const& file) : m_file(file.string()) {
    std::ifstream in(file);
    if (!in) throw DefinitionError(m_file + ": can't be read");
    std::ostringstream text;
    text << in.rdbuf();
    m_text = text.str();
    next();
  }

  bool atEnd() const { return m_word.empty(); }
  std::string const& word() const { return m_word; }   // a name, a number, or one other character

  std::string take() {
    std::string taken = m_word;
    next();
    return taken;
  }
  bool accept(std::string_view expected) {
    if (m_word != expected) return false;
    next();
    return true;
  }
  void expect(std::string_view expected) {
    if (!accept(expected)) fail("expected '" + std::string(expected) + "' instead of '" + m_word + "'");
  }
  std::string takeName() {
    if (atEnd() || !(std::isalpha(static_cast<unsigned char>(m_word[0])) || m_word[0] == '_')) fail("expected a name instead of '" + m_word + "'");
    return take();
  }
  int takeNumber() {
    std::string digits = accept("-") ? "-" : "";
    if (atEnd() || !std::isdigit(static_cast<unsigned char>(m_word[0]))) fail("expected a number instead of '" + m_word + "'");
    return std::stoi(digits + take());
  }
  [[noreturn]] void fail(std::string const& reason) const { throw DefinitionError(m_file + ":" + std::to_string(m_line) + ": " + reason); }

private:
  static bool isWordCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

  void next() {
    m_word.clear();
    for (; m_place < m_text.size(); ++m_place) {
      if (m_text.compare(m_place, 2, "//") == 0) m_place = std::min(m_text.find('\n', m_place), m_text.size() - 1);
      if (m_text[m_place] == '\n') ++m_line;
      if (!std::isspace(static_cast<unsigned char>(m_text[m_place]))) break;
    }
    while (m_place < m_text.size() && isWordCharacter(m_text[m_place])) m_word += m_text[m_place++];
    if (m_word.empty() && m_place < m_text.size()) m_word = m_text[m_place++];
  }

  std::string m_file, m_text, m_word;
  std::size_t m_place = 0;
  int m_line = 1;
};

struct Enumeration {
  struct Value { std::string name; int number; int text; };   // text: 0 when the value has none
  std::string name;
  bool isPlain;
  std::vector<Value> values;

  std::string type() const { return isPlain ? name : name + "::Enum"; }
  std::string scope() const { return name + "::"; }
  bool hasTexts() const { return values[0].text != 0; }
};

std::vector<Enumeration> readEnumerations(Scanner& in) {
  std::vector<Enumeration> all;
  while (!in.atEnd()) {
    bool isPlain = in.accept("plain");
    in.expect("enum");
    Enumeration read{in.takeName(), isPlain, {}};
    in.expect("{");
    do {
      std::string name = in.takeName();
      in.expect("=");
      int number = in.takeNumber();
      read.values.push_back({name, number, in.accept("text") ? in.takeNumber() : 0});
    } while (in.accept(","));
    in.expect("}");
    all.push_back(read);
  }
  return all;
}

void writeEnumerationHeader(std::ostream& out, std::vector<Enumeration> const& all) {
  out << "#pragma once\n\nclass AString;\n\n";
  for (Enumeration const& e : all) {
    out << (e.isPlain ? "enum " + e.name : "struct " + e.name + " { enum Enum") << " : int {";
    char const* separator = " ";
    for (auto const& value : e.values) {
      out << separator << value.name << " = " << value.number;
      separator = ", ";
    }
    out << (e.isPlain ? " };\n" : " }; };\n");
  }
  out << "\nnamespace Enum {\n\n"
         "template<class E> char const* getNameAsConstChar(E value);   // \"HLR\". Null for a value without a name: no argument check accepts it\n"
         "template<class E> AString getText(E value);                  // for the user. Empty for a value without a name\n\n";
  for (Enumeration const& e : all) {
    out << "template<> char const* getNameAsConstChar(" << e.type() << " value);\n";
    if (e.hasTexts()) out << "template<> AString getText(" << e.type() << " value);\n";
  }
  out << "\n}\n";
}

void writeEnumerationSource(std::ostream& out, std::vector<Enumeration> const& all) {
  out << "#include \"gensrc/Enumerations.h\"\n#include \"platform/foundation/AString.h\"\n#include \"platform/foundation/Resources.h\"\n";
  for (Enumeration const& e : all) {
    out << "\ntemplate<> char const* Enum::getNameAsConstChar(" << e.type() << " value) {\n  switch (value) {\n";
    for (auto const& value : e.values) out << "    case " << e.scope() << value.name << ": return \"" << value.name << "\";\n";
    out << "  }\n  return nullptr;\n}\n";
    if (!e.hasTexts()) continue;
    out << "\ntemplate<> AString Enum::getText(" << e.type() << " value) {\n  AString text;\n  switch (value) {\n";
    for (auto const& value : e.values)
      out << "    case " << e.scope() << value.name << ": text.loadString(ResourceId{\"String_Generated_Enum_" << e.name << "_" << value.name << "\", "
          << value.text << "}); break;\n";
    out << "  }\n  return text;\n}\n";
  }
}

void writeFile(std::filesystem::path const& file, std::string const& content) {
  std::ostringstream old;
  if (std::ifstream in{file}) old << in.rdbuf();
  if (old.str() == content) return;
  std::ofstream out(file);
  out << content;
  out.close();
  if (!out) throw DefinitionError(file.string() + ": can't be written");
}

void generate(std::filesystem::path const& folder, std::filesystem::path const& definition) {
  Scanner in(definition);
  std::ostringstream header, source;
  std::vector<Enumeration> enumerations = readEnumerations(in);
  writeEnumerationHeader(header, enumerations);
  writeEnumerationSource(source, enumerations);
  std::filesystem::path file = folder / definition.stem();
  writeFile(file.replace_extension(".h"), header.str());
  writeFile(file.replace_extension(".cpp"), source.str());
}

}

int main(int argc, char** argv) {
  try {
    for (int i = 2; i < argc; ++i) generate(argv[1], argv[i]);
  } catch (std::exception const& e) {
    std::cerr << e.what() << "\n";
    return 1;
  }
}
