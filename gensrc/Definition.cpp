/*
 * Reads an interface definition by recursive descent. Reader cuts the whole file into tokens when
 * it is made, and the read functions take them from left to right with one token of lookahead,
 * without stepping back. Conditions, bodies and other pieces of C++ aren't parsed but copied from
 * the text between two tokens, so they keep their spacing. Where something doesn't fit, a
 * DefinitionError with file and line ends the reading.
 */
#include "Definition.h"
#include <algorithm>
#include <cctype>
#include <fstream>
#include <sstream>

namespace {

struct Token {
  // a word, a number, a string with its quotes, a line that begins with #, "::", or one other character
  std::string text;
  // Offsets into the text, the end exclusive. textOf needs them to give back what stands between
  // tokens.
  std::size_t begin, end;
  int line;
};

bool isWordCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

class Reader {
public:
  explicit Reader(std::filesystem::path const& file) : m_file(file.string()) {
    std::ifstream in(file);
    if (!in) throw DefinitionError(m_file + ": can't be read");
    std::ostringstream text;
    text << in.rdbuf();
    m_text = text.str();
    split();
  }

  std::string const& next() const { return m_tokens[m_place].text; }  // empty at the end
  std::string take() {
    // The empty token at the end is never taken, so m_place stays inside m_tokens.
    if (next().empty()) fail("the file ends too early");
    return m_tokens[m_place++].text;
  }
  bool accept(std::string_view expected) {
    if (next() != expected) return false;
    ++m_place;
    return true;
  }
  void expect(std::string_view expected) {
    if (!accept(expected)) fail("expected '" + std::string(expected) + "' instead of '" + next() + "'");
  }
  std::string takeName() {
    // At the end of the file next() is empty and its [0] is the null character, so that is refused
    // here too.
    if (!isWordCharacter(next()[0]) || std::isdigit(static_cast<unsigned char>(next()[0])))
      fail("expected a name instead of '" + next() + "'");
    return take();
  }
  int takeNumber() {
    // A minus is a token of its own: "-5" comes as two.
    std::string sign = accept("-") ? "-" : "";
    if (!std::isdigit(static_cast<unsigned char>(next()[0]))) fail("expected a number instead of '" + next() + "'");
    return std::stoi(sign + take());
  }

  // C++ up to one of these words outside all brackets
  std::string takeUntil(std::initializer_list<std::string_view> ends) {
    std::size_t first = m_place;
    // The word that ends the search stays for the caller. It is looked for before brackets are
    // counted, so a closing bracket can be an end itself. Inside brackets it is passed over: "f(a,
    // b), c" up to "," gives "f(a, b)". Angle brackets don't count.
    for (int depth = 0; depth > 0 || std::find(ends.begin(), ends.end(), next()) == ends.end();) {
      std::string word = take();
      if (word == "(" || word == "[" || word == "{") ++depth;
      if ((word == ")" || word == "]" || word == "}") && --depth < 0) fail("unexpected '" + word + "'");
    }
    return textOf(first, m_place);
  }
  // C++ from an opening bracket to its partner
  std::string takeBracketed(std::string_view close) {
    // The result includes both brackets; callers that want what is inside cut off the first and
    // last character.
    std::size_t first = m_place;
    take();
    takeUntil({close});
    take();
    return textOf(first, m_place);
  }

  [[noreturn]] void fail(std::string const& reason) const {
    throw DefinitionError(m_file + ":" + std::to_string(m_tokens[m_place].line) + ": " + reason);
  }

private:
  std::string textOf(std::size_t first, std::size_t last) const {
    // Comments between the tokens come along. An empty range has no last token to take the end
    // from.
    return first == last ? "" : m_text.substr(m_tokens[first].begin, m_tokens[last - 1].end - m_tokens[first].begin);
  }

  void split() {
    int line = 1;
    for (std::size_t i = 0; i < m_text.size();) {
      // Line breaks are spaces, so they pass here one at a time.
      if (m_text[i] == '\n') ++line;
      if (std::isspace(static_cast<unsigned char>(m_text[i]))) {
        ++i;
        continue;
      }
      std::size_t end = i + 1;
      // Both reach to the end of the line, or of the text where the last line has no break.
      if (m_text[i] == '#' || m_text.compare(i, 2, "//") == 0) end = std::min(m_text.find('\n', i), m_text.size());
      else if (m_text[i] == '"') {
        while (end < m_text.size() && m_text[end] != '"') end += m_text[end] == '\\' ? 2 : 1;
        ++end;
      } else if (isWordCharacter(m_text[i]))
        end = std::find_if_not(m_text.begin() + i, m_text.end(), isWordCharacter) - m_text.begin();
      else if (m_text.compare(i, 2, "::") == 0) ++end;
      // Only comments are dropped; a single slash remains a token.
      if (m_text[i] != '/' || m_text[i + 1] != '/') m_tokens.push_back({m_text.substr(i, end - i), i, end, line});
      i = end;
    }
    // Lets next() be asked at the end, and gives fail a line to name there.
    m_tokens.push_back({"", m_text.size(), m_text.size(), line});
  }

  std::string m_file, m_text;
  std::vector<Token> m_tokens;
  std::size_t m_place = 0;
};

// "origin" in "double const* origin", "" in "unsigned long" and "FillPatternTarget::Enum"
std::string nameAtEnd(std::string const& declaration) {
  static std::string const typeWords[] = {"const", "unsigned", "char", "short", "int", "long", "float", "double"};
  std::size_t start = declaration.size();
  while (start > 0 && isWordCharacter(declaration[start - 1])) --start;
  std::string name = declaration.substr(start);
  // A lone word is a type, and so is what follows "::". The list is for types that end in a word
  // after a space, as "unsigned long" does.
  bool isType = start == 0 || declaration[start - 1] == ':' ||
                std::find(std::begin(typeWords), std::end(typeWords), name) != std::end(typeWords);
  return isType ? "" : name;
}

// "double const* origin" up to a comma, the end or a word behind it, with type and name apart
Parameter readDeclaration(Reader& in) {
  std::string text = in.takeUntil({",", ")", ";", "into"});
  // the comma stood inside
  while (std::count(text.begin(), text.end(), '<') > std::count(text.begin(), text.end(), '>')) {
    // takeUntil doesn't count angle brackets: "Map<int, double> m" first stops as "Map<int". While
    // more of them are open than closed, the comma is put back and reading goes on.
    text += in.take() + " ";
    text += in.takeUntil({",", ")", ";", "into"});
  }
  Parameter parameter;
  auto acceptMark = [&](std::string_view mark) {
    if (!text.starts_with(mark)) return false;
    text.erase(0, mark.size());
    return true;
  };
  // Each mark is only looked for at the start of what is left, so "optional" must stand before
  // "cleared".
  parameter.mayBeNull = acceptMark("optional ");
  parameter.isCleared = acceptMark("cleared ");
  // The extent goes first, because nameAtEnd expects the name to be last: "double const p[3]"
  // leaves "double const p".
  if (text.ends_with("]")) {
    parameter.extent = text.substr(text.find('['));
    text.erase(text.find('['));
  }
  parameter.name = nameAtEnd(text);
  text.erase(text.size() - parameter.name.size());
  parameter.type = text.substr(0, text.find_last_not_of(' ') + 1);
  if (parameter.type.empty()) in.fail("expected a type");
  // SourceWriter::clear relies on this when it cuts off the last character of the type.
  if (parameter.isCleared && !parameter.type.ends_with("*")) in.fail("only what a pointer points to can be cleared");
  return parameter;
}

std::vector<Parameter> readParameters(Reader& in) {
  std::vector<Parameter> parameters;
  in.expect("(");
  while (!in.accept(")")) {
    parameters.push_back(readDeclaration(in));
    // The generated checks and calls need a name. It counts from one: the second parameter becomes
    // "argument2".
    if (parameters.back().name.empty()) parameters.back().name = "argument" + std::to_string(parameters.size());
    // Any other end, such as ";", makes the next round fail for want of a type.
    in.accept(",");
  }
  return parameters;
}

// "m_type(type), m_range{start, end}"
std::string readInitializers(Reader& in) {
  std::string initializers;
  do {
    // takeUntil gives the name before the bracket. The commas inside the brackets go with
    // takeBracketed, so only those between initializers continue the loop.
    initializers += (initializers.empty() ? "" : ", ") + in.takeUntil({"(", "{"});
    initializers += in.takeBracketed(in.next() == "(" ? ")" : "}");
  } while (in.accept(","));
  return initializers;
}

Requirement readRequirement(Reader& in) {
  Requirement requirement;
  // "requires a < b else SomeException(a)" gives the condition "a < b", the exception
  // "SomeException" and the arguments "a".
  requirement.condition = in.takeUntil({"else"});
  in.expect("else");
  requirement.exception = in.takeName();
  requirement.arguments = in.takeBracketed(")");
  requirement.arguments = requirement.arguments.substr(1, requirement.arguments.size() - 2);
  return requirement;
}

Member readMember(Reader& in, std::vector<Requirement> const& common) {
  Member member;
  // Those of the enclosing blocks come first, and are checked first.
  member.requirements = common;
  while (in.accept("static") || in.accept("explicit") || in.accept("virtual")) {}  // they stand in the header
  std::string head = in.takeUntil({"("});
  std::size_t nameStart = head.find("operator");
  // The name is the last word of the head, with the "~" of a destructor. An operator's name begins
  // at that word instead, and for the call operator the head ended at the first bracket of its
  // name, so "()" is added.
  if (nameStart == std::string::npos)
    for (nameStart = head.size();
         nameStart > 0 && (isWordCharacter(head[nameStart - 1]) || head[nameStart - 1] == '~');)
      --nameStart;
  else if (head.ends_with("operator")) head += in.takeBracketed(")");
  member.name = head.substr(nameStart);
  // In "double getLength" the name starts at 7 and the last character before it that isn't a space
  // is at 5, so the result is "double".
  member.result = head.substr(0, head.find_last_not_of(' ', nameStart ? nameStart - 1 : 0) + 1);
  // Constructors and destructors have no result, but the search above would have found the first
  // letter of their name.
  if (nameStart == 0) member.result.clear();
  member.parameters = readParameters(in);
  member.isConst = in.accept("const");
  if (in.accept(":")) member.initializers = readInitializers(in);
  while (true) {
    if (in.accept("guarded")) member.isGuarded = true;
    else if (in.accept("requires")) member.requirements.push_back(readRequirement(in));
    else break;
  }
  if (member.isGuarded && member.name[0] == '~') in.fail("nothing may leave a destructor, so it can't be guarded");
  member.callsImplementation = in.next() != "{";
  if (member.callsImplementation) {
    // The implementation is called by the member's name with "_" behind it, which makes no name
    // for an operator.
    if (member.name.starts_with("operator")) in.fail("an operator needs a body");
    in.expect(";");
  } else {
    member.body = in.takeBracketed("}");
    member.body = member.body.substr(1, member.body.size() - 2);
  }
  return member;
}

void readListRows(Reader& in, Class& cls) {
  // The text is a call on "list", which the generator writes into DEFINE_STORED_CLASS. A single
  // row is enough to make the class a stored one.
  auto row = [&](std::string const& text) {
    cls.listRows.push_back(text);
    cls.isStored = true;
  };
  auto pointer = [&](std::string const& name) { return "&" + cls.name + "::" + name; };
  if (in.accept("version")) row("version(" + std::to_string(cls.version = in.takeNumber()) + ")");
  else if (in.accept("storedName")) row("storedName(" + in.take() + ")");
  else if (in.accept("stored")) {
    do {
      std::string name = in.takeName();
      std::string marks;
      // In a class C, "stored x A B;" becomes member("x", &C::x, gfx::Mark::A | gfx::Mark::B).
      while (in.next() != "," && in.next() != ";")
        marks += (marks.empty() ? ", gfx::Mark::" : " | gfx::Mark::") + in.takeName();
      row("member(\"" + name + "\", " + pointer(name) + marks + ")");
    } while (in.accept(","));
  } else if (in.accept("removed")) {
    Parameter removed = readDeclaration(in);
    if (removed.name.empty()) in.fail("expected a type and a name");
    // An old value either moves into a member, as in "removed double a into b;", or goes to a
    // function of the class, here upgrade_a_.
    auto route = [&] {
      std::string const step = in.accept("into")
                                   ? "[](" + cls.name + "& object, " + removed.type + "& value) { object." +
                                         in.takeUntil({",", ";"}) + " = std::move(value); }"
                                   : pointer("upgrade_" + removed.name + "_");
      row("removed<" + removed.type + ">(\"" + removed.name + "\", " + step + ")");
    };
    route();
    // Further names share the type of the first, but each has a route of its own.
    while (in.accept(",")) {
      removed.name = in.takeName();
      route();
    }
  } else if (in.accept("upgrade")) {
    bool isForAll = in.accept("any");
    // Zero means that no version has been read yet. With version 5, "upgrade any" gives upgrade(4,
    // &C::upgrade_any_), while "upgrade 3" gives upgrade(3, &C::upgrade_3_).
    if (isForAll && cls.version == 0) in.fail("the version must stand before 'upgrade any'");
    std::string last = std::to_string(isForAll ? cls.version - 1 : in.takeNumber());
    row("upgrade(" + last + ", " + pointer("upgrade_" + (isForAll ? "any" : last) + "_") + ")");
  }
  in.expect(";");
}

void readClassBody(Reader& in, Class& cls, std::vector<Requirement> const& common) {
  in.expect("{");
  while (!in.accept("}")) {
    static std::string const rows[] = {"version", "storedName", "stored", "removed", "upgrade"};
    // These words are recognized by the first token alone, so no member can begin with one of
    // them.
    if (std::find(std::begin(rows), std::end(rows), in.next()) != std::end(rows)) readListRows(in, cls);
    else if (in.accept("requires")) {
      // A copy, so the requirement ends with its block. Blocks can be nested, and each adds to
      // those around it.
      std::vector<Requirement> all = common;
      all.push_back(readRequirement(in));
      readClassBody(in, cls, all);
    } else cls.members.push_back(readMember(in, common));
  }
}

Enumeration readEnumeration(Reader& in, bool isPlain) {
  Enumeration enumeration{in.takeName(), isPlain, {}, {}};
  in.expect("{");
  // There is at least one value, and the generator relies on it when it looks at the first.
  do {
    std::string name = in.takeName();
    in.expect("=");
    int number = in.takeNumber();
    enumeration.values.push_back({name, number, in.accept("text") ? in.takeNumber() : 0});
  } while (in.accept(","));
  if (in.accept(";"))
    while (in.next() != "}") enumeration.members.push_back(readMember(in, {}));
  in.expect("}");
  return enumeration;
}

// graphutil/LinePattern.def -> "graphutil/linepattern"
std::string observedPath(std::filesystem::path const& file) {
  // Only the last folder counts, whatever path the build passes.
  std::string path = (file.parent_path().filename() / file.stem()).generic_string();
  std::transform(path.begin(), path.end(), path.begin(), [](unsigned char c) { return std::tolower(c); });
  return path;
}

}

Definition readDefinition(std::filesystem::path const& file) {
  Reader in(file);
  Definition definition;
  definition.name = file.stem().string();
  while (!in.next().empty()) {
    if (in.next()[0] == '#') definition.directives.push_back(in.take());
    else if (in.accept("enum")) definition.enumerations.push_back(readEnumeration(in, false));
    else if (in.accept("plain")) {
      in.expect("enum");
      definition.enumerations.push_back(readEnumeration(in, true));
    } else if (in.accept("class")) {
      Class cls;
      cls.name = in.takeName();
      if (in.accept(":")) cls.base = in.takeName();
      readClassBody(in, cls, {});
      definition.classes.push_back(cls);
    } else if (in.accept("observe")) {
      // The path is that of this file, unless "in" names another in quotes, which are cut off.
      ObservedClass observed{in.takeName(), observedPath(file), false, false};
      if (in.accept("in")) {
        observed.definition = in.take();
        observed.definition = observed.definition.substr(1, observed.definition.size() - 2);
      }
      observed.hasLayout = in.accept("layout");
      in.expect(";");
      definition.observed.push_back(observed);
    } else in.fail("expected #include, enum, class or observe instead of '" + in.next() + "'");
  }
  // Only now are all classes known: one may stand behind the line that observes it. Classes that
  // aren't in this definition leave it false.
  for (ObservedClass& observed : definition.observed)
    for (Class const& cls : definition.classes)
      if (cls.name == observed.name) observed.isGenerated = cls.isStored;
  // ObservedClasses.cpp follows this order, so it doesn't matter where the observe lines stand.
  std::sort(definition.observed.begin(), definition.observed.end(),
            [](ObservedClass const& a, ObservedClass const& b) { return a.name < b.name; });
  return definition;
}
