// What stands in an interface definition. README.md describes how one is written.
#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

struct DefinitionError : std::runtime_error {
  using runtime_error::runtime_error;
};

// requires condition else exception(arguments): a "$" in it stands for each parameter in turn
struct Requirement {
  std::string condition, exception, arguments;
};

struct Parameter {
  std::string type, name;
  std::string extent;  // "[3]" of an array
  bool mayBeNull = false;
  bool isCleared = false;  // an output that loses what it held before

  bool isPointer() const { return type.ends_with("*") || !extent.empty(); }
};

struct Member {
  std::string result, name;  // the result of a constructor is empty
  std::vector<Parameter> parameters;
  std::string initializers;  // of a constructor: "m_type(type), m_data(data)"
  std::vector<Requirement> requirements;
  std::string body;                 // C++ without its braces
  bool callsImplementation = true;  // instead
  bool isConst = false, isGuarded = false;
};

struct Class {
  std::string name, base;
  std::vector<Member> members;
  std::vector<std::string> listRows;  // what listMembers does
  bool isStored = false;
  int version = 0;
};

struct Enumeration {
  // text: 0 when the value has none
  struct Value {
    std::string name;
    int number;
    int text;
  };
  std::string name;
  bool isPlain;  // a global enumeration, not one inside a structure of its name
  std::vector<Value> values;
  std::vector<Member> members;  // static functions of the structure

  std::string type() const { return isPlain ? name : name + "::Enum"; }
};

struct ObservedClass {
  std::string name, definition;  // "ElementId", "utility/elementid"
  bool hasLayout, isGenerated;
};

struct Definition {
  std::string name;                     // "LinePattern"
  std::vector<std::string> directives;  // "#include ..."
  std::vector<Enumeration> enumerations;
  std::vector<Class> classes;
  std::vector<ObservedClass> observed;
};

Definition readDefinition(std::filesystem::path const& file);
