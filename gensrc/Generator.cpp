// Turns interface definitions into C++. The build runs it before it compiles anything else:
//   generator OUTPUT_FOLDER Enumerations.def OTHER_DEFINITION...
// It writes Enumerations.h, a source file for each definition, and ObservedClasses.cpp. A file is only written when its
// content changes.
#include "Definition.h"
#include <algorithm>
#include <fstream>
#include <iostream>
#include <set>
#include <sstream>

namespace {

// Goes on behind what it has inserted, so "to" may contain "from". "from" must not be empty, or
// the search would find it again and again.
std::string replaceAll(std::string text, std::string const& from, std::string const& to) {
  for (std::size_t i = 0; (i = text.find(from, i)) != std::string::npos; i += to.size())
    text.replace(i, from.size(), to);
  return text;
}

// Declarations in the header and definitions in the sources both use this, so they agree. The
// extent stands behind the name, as C++ wants it.
std::string parameterList(Member const& member) {
  std::string list;
  for (Parameter const& parameter : member.parameters)
    list += (list.empty() ? "" : ", ") + parameter.type + " " + parameter.name + parameter.extent;
  return "(" + list + ")";
}

std::string trimmed(std::string const& body) {
  std::size_t start = body.find_first_not_of(" \n");
  // Nothing but space: write then leaves out the line of the body.
  if (start == std::string::npos) return "";
  // The first line loses its whole indentation, the others two spaces. Lines indented by four thus
  // come out with none and two, and write puts two before the first, so that they line up again.
  return replaceAll(body.substr(start, body.find_last_not_of(" \n") + 1 - start), "\n  ", "\n");
}

// "isValid_(red)" -> "!isValid_(red)", "a < b" -> "!(a < b)"
std::string negated(std::string const& condition) {
  // "!" binds more tightly than the operators, so a condition with one of them needs brackets. A
  // space is enough to get them, as in "f(a, b)", where they change nothing.
  return condition.find_first_of(" !<>=&|?+-*/") == std::string::npos ? "!" + condition : "!(" + condition + ")";
}

// Holds references to the stream and the set, so both must outlive it.
class SourceWriter {
public:
  SourceWriter(std::ostream& out, std::set<std::string> const& plainEnumerations)
    : m_out(out), m_plainEnumerations(plainEnumerations) {}

  void write(Class const& cls) {
    // A stored class lists its base before its own rows. One that isn't stored gets a macro only
    // if it has a base, and a class with neither gets just its members. writeSource includes
    // MemberList.h by the same condition.
    if (cls.isStored) {
      m_out << "\nDEFINE_STORED_CLASS(" << cls.name << ") {\n";
      if (!cls.base.empty()) m_out << "  list.base<" << cls.base << ">();\n";
      for (std::string const& row : cls.listRows) m_out << "  list." << row << ";\n";
      m_out << "}\n";
    } else if (!cls.base.empty()) m_out << "\nDEFINE_RUNTIME_CLASS(" << cls.name << ", " << cls.base << ");\n";
    for (Member const& member : cls.members) write(cls.name, member);
  }

  // The checks stand in the order that callers rely on: pointers, enumerations, then what the definition asks for.
  void write(std::string const& cls, Member const& member) {
    m_out << "\n"
          << member.result << (member.result.empty() ? "" : " ") << cls << "::" << member.name << parameterList(member)
          << (member.isConst ? " const" : "") << (member.initializers.empty() ? "" : " : " + member.initializers)
          << " {\n";
    // Arrays count as pointers, since that is how C++ passes them. For "double const* p" this
    // writes: if (!p) throw ArgumentNullException(FUNCTION_ID, "p");
    for (Parameter const& parameter : member.parameters)
      if (parameter.isPointer() && !parameter.mayBeNull)
        check(parameter.name, "ArgumentNullException", '"' + parameter.name + '"');
    // A value without a name gives null, which fails the check. The leading "::" is needed in
    // members of the enumeration structures, where Enum alone would be the enumeration inside.
    for (Parameter const& parameter : member.parameters)
      if (std::string name = enumerationOf(parameter.type); !name.empty())
        check("::Enum::getNameAsConstChar(" + parameter.name + ")", "ArgumentOutOfRangeException",
              '"' + parameter.name + "\", \"Please refer to " + name + ".\"");
    for (Requirement const& requirement : member.requirements) {
      // "$ > 0" on f(a, b) becomes two checks, a > 0 and b > 0, and none on a function without
      // parameters. A "$" in the arguments alone repeats the check as well.
      if ((requirement.condition + requirement.arguments).find('$') == std::string::npos)
        check(requirement.condition, requirement.exception, requirement.arguments);
      else
        for (Parameter const& parameter : member.parameters)
          check(replaceAll(requirement.condition, "$", parameter.name), requirement.exception,
                replaceAll(requirement.arguments, "$", parameter.name));
    }
    // Comes after all checks: a call that they refuse leaves the caller's outputs as they were,
    // and pointers that must not be null aren't by now.
    for (Parameter const& parameter : member.parameters)
      if (parameter.isCleared) clear(parameter);
    std::string body = member.callsImplementation ? implementationCall(cls, member) : trimmed(member.body);
    if (member.isGuarded) {
      // The result is spelled out because a lambda would otherwise deduce it as auto does, and
      // turn a reference into a copy.
      std::string head = member.result.empty() ? "[&]" : "[&]() -> " + member.result;
      // Only the body goes into the lambda. The checks and the clearing stay before it, outside
      // callImplementation.
      body = returning(member) + "gfx::callImplementation(__PRETTY_FUNCTION__, " + head + " { " + body + " });";
    }
    if (!body.empty()) m_out << "  " << body << "\n";
    m_out << "}\n";
  }

private:
  // Takes the condition that must hold, and writes a throw for when it doesn't.
  void check(std::string const& condition, std::string const& exception, std::string const& arguments) {
    m_out << "  if (" << negated(condition) << ") throw " << exception << "(FUNCTION_ID, " << arguments << ");\n";
  }

  void clear(Parameter const& parameter) {
    // Without its "*", "double*" gives "*x = double();". Types with "Arr<" in them are emptied by
    // clear() instead. An optional pointer is tested first, as no check has refused null.
    std::string type = parameter.type.substr(0, parameter.type.size() - 1);
    m_out << "  " << (parameter.mayBeNull ? "if (" + parameter.name + ") " : "")
          << (type.find("Arr<") == std::string::npos ? "*" + parameter.name + " = " + type + "();"
                                                     : parameter.name + "->clear();")
          << "\n";
  }

  static std::string returning(Member const& member) {
    return member.result.empty() || member.result == "void" ? "" : "return ";
  }

  static std::string implementationCall(std::string const& cls, Member const& member) {
    // getLength calls getLength_, a constructor constructor_ and a destructor destructor_, since
    // their own names can't be called like functions.
    std::string call = (member.name == cls ? "constructor" : member.name[0] == '~' ? "destructor" : member.name) + "_(";
    for (Parameter const& parameter : member.parameters) {
      // Strings and templates taken by value are handed on without a copy; the call is the last
      // thing the function does with them. "Arr<int>" is moved, but "Arr<int> const&" doesn't end
      // with ">" and is passed as it is.
      bool isMoved = parameter.type == "AString" ||
                     (parameter.type.ends_with(">") && parameter.type.find('<') != std::string::npos);
      call += (&parameter == &member.parameters.front() ? "" : ", ") +
              (isMoved ? "std::move(" + parameter.name + ")" : parameter.name);
    }
    return returning(member) + call + ");";
  }

  std::string enumerationOf(std::string const& type) const {
    // Six is the length of "::Enum". Plain enumerations look like any other type, so they have to
    // be looked up.
    if (type.ends_with("::Enum")) return type.substr(0, type.size() - 6);
    return m_plainEnumerations.contains(type) ? type : "";
  }

  std::ostream& m_out;
  std::set<std::string> const& m_plainEnumerations;
};

void writeEnumerationHeader(std::ostream& out, std::vector<Enumeration> const& all) {
  // A declaration of AString is enough, as the header only declares functions that return it.
  out << "#pragma once\n\nclass AString;\n\n";
  for (Enumeration const& e : all) {
    // Gives "struct X { enum Enum : int { A = 0, B = 1 }; };", or "enum X : int { A = 0, B = 1 };"
    // for a plain one.
    out << (e.isPlain ? "enum " + e.name : "struct " + e.name + " { enum Enum") << " : int {";
    for (auto const& value : e.values)
      out << (&value == &e.values.front() ? " " : ", ") << value.name << " = " << value.number;
    out << " };";
    for (Member const& member : e.members)
      out << " static " << member.result << " " << member.name << parameterList(member) << ";";
    out << (e.isPlain ? "\n" : " };\n");
  }
  out << "\nnamespace Enum {\n\n"
         "template<class E> char const* getNameAsConstChar(E value);   // \"HLR\". Null for a value without a name: no "
         "argument check accepts it\n"
         "template<class E> AString getText(E value);                  // for the user. Empty for a value without a "
         "name\n\n";
  for (Enumeration const& e : all) {
    out << "template<> char const* getNameAsConstChar(" << e.type() << " value);\n";
    // The first value decides for the whole enumeration whether there are texts. writeNames asks
    // the same question, and the two must agree, or getText would be declared without a
    // definition.
    if (e.values[0].text) out << "template<> AString getText(" << e.type() << " value);\n";
  }
  out << "\n}\n";
}

void writeNames(std::ostream& out, Enumeration const& e) {
  // Two values with the same number would give two equal case labels, which C++ refuses. The name
  // of the enumeration can qualify its values whether it is a structure or plain.
  out << "\ntemplate<> char const* Enum::getNameAsConstChar(" << e.type() << " value) {\n  switch (value) {\n";
  for (auto const& value : e.values)
    out << "    case " << e.name << "::" << value.name << ": return \"" << value.name << "\";\n";
  out << "  }\n  return nullptr;\n}\n";
  if (!e.values[0].text) return;
  out << "\ntemplate<> AString Enum::getText(" << e.type() << " value) {\n  AString text;\n  switch (value) {\n";
  for (auto const& value : e.values)
    out << "    case " << e.name << "::" << value.name << ": text.loadString({\"String_Generated_Enum_" << e.name << "_"
        << value.name << "\", " << value.text << "}); break;\n";
  out << "  }\n  return text;\n}\n";
}

void writeSource(std::ostream& out, Definition const& definition, std::set<std::string> const& plainEnumerations) {
  for (std::string const& directive : definition.directives) out << directive << "\n";
  bool hasRuntimeClass = std::any_of(definition.classes.begin(), definition.classes.end(),
                                     [](Class const& cls) { return cls.isStored || !cls.base.empty(); });
  out << "#include \"gensrc/Enumerations.h\"\n#include \"platform/foundation/AString.h\"\n#include "
         "\"platform/foundation/Exceptions.h\"\n";
  if (hasRuntimeClass) out << "#include \"platform/objects/MemberList.h\"\n";
  if (!definition.enumerations.empty()) out << "#include \"platform/services/Resources.h\"\n";
  SourceWriter writer(out, plainEnumerations);
  for (Enumeration const& enumeration : definition.enumerations) {
    writeNames(out, enumeration);
    for (Member const& member : enumeration.members) writer.write(enumeration.name, member);
  }
  for (Class const& cls : definition.classes) writer.write(cls);
}

// One file for all, because they register in the order of the definitions.
void writeObservedClasses(std::ostream& out, std::vector<Definition> const& definitions) {
  // The set drops repeated directives and sorts them, so an #include must not depend on another
  // that comes later in the alphabet.
  std::set<std::string> directives;
  for (Definition const& definition : definitions)
    if (!definition.observed.empty()) directives.insert(definition.directives.begin(), definition.directives.end());
  for (std::string const& directive : directives) out << directive << "\n";
  out << "#include \"gensrc/ObservedClass.h\"\n\nnamespace {\n\n";
  // Counts on across all definitions, so that each object has a name of its own: observed1,
  // observed2 and so on.
  int number = 0;
  for (Definition const& definition : definitions)
    for (ObservedClass const& observed : definition.observed)
      out << "gfx::ObservedClass<" << observed.name << ", " << (observed.hasLayout ? "true" : "false")
          << "> const observed" << ++number << "(\"" << observed.definition << "\", "
          << (observed.isGenerated ? "true" : "false") << ");\n";
  out << "\n}\n";
}

void writeFile(std::filesystem::path const& file, std::string const& content) {
  std::ostringstream old;
  // A file that doesn't exist reads as empty. One that already has the content isn't touched and
  // keeps its time, by which build tools tell what to compile again.
  if (std::ifstream in{file}) old << in.rdbuf();
  if (old.str() == content) return;
  std::ofstream out(file);
  out << content;
  // Closing writes out what is still buffered, so some errors only show after it.
  out.close();
  if (!out) throw DefinitionError(file.string() + ": can't be written");
}

// The first definition is special: its enumerations alone fill Enumerations.h and the set of plain
// ones. The set must be complete before the first source is written, as parameters in every
// definition are checked against it. The folder must exist, for opening a file doesn't create it.
void generate(std::filesystem::path const& folder, std::vector<Definition> definitions) {
  std::set<std::string> plainEnumerations;
  for (Enumeration const& enumeration : definitions[0].enumerations)
    if (enumeration.isPlain) plainEnumerations.insert(enumeration.name);

  std::ostringstream header;
  writeEnumerationHeader(header, definitions[0].enumerations);
  writeFile(folder / "Enumerations.h", header.str());
  for (Definition const& definition : definitions) {
    std::ostringstream source;
    writeSource(source, definition, plainEnumerations);
    writeFile(folder / (definition.name + ".cpp"), source.str());
  }
  std::ostringstream observed;
  // Only now may the first definition lose its place. Sorted by name, the observed classes don't
  // depend on the order of the command line.
  std::sort(definitions.begin(), definitions.end(),
            [](Definition const& a, Definition const& b) { return a.name < b.name; });
  writeObservedClasses(observed, definitions);
  writeFile(folder / "ObservedClasses.cpp", observed.str());
}

}

int main(int argc, char** argv) {
  // Without a definition, generate would have no first one to take the enumerations from.
  if (argc < 3) {
    std::cerr << "generator OUTPUT_FOLDER Enumerations.def OTHER_DEFINITION...\n";
    return 1;
  }
  try {
    std::vector<Definition> definitions;
    // All definitions are read before anything is written, so an error in one of them leaves the
    // output folder as it was.
    for (int i = 2; i < argc; ++i) definitions.push_back(readDefinition(argv[i]));
    generate(argv[1], definitions);
  } catch (std::exception const& e) {
    std::cerr << e.what() << "\n";
    return 1;
  }
}
