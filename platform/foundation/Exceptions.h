#pragma once
#include <exception>
#include <string>

class AString;

// The function that threw. FUNCTION_ID makes one for the place where it stands.
class FunctionId {
public:
  FunctionId(char const* file, int line, char const* signature);
  char const* getFile() const { return m_file; }  // from the root of the project: "GNodes/Curves/GLine.cpp"
  int getLine() const { return m_line; }
  char const* getSignature() const { return m_signature; }  // "void ColorWithTransparency::setBlue(unsigned int)"
  // "void C::setBlue_(unsigned int)" implements "void C::setBlue(unsigned int)", C::constructor_ implements C::C,
  // C::destructor_ C::~C. Class, name and arguments count; the result type doesn't.
  bool isImplementationOf(char const* publicSignature) const;
private:
  char const* m_file;
  char const* m_signature;
  int m_line;
};
#define FUNCTION_ID FunctionId(__FILE__, __LINE__, __PRETTY_FUNCTION__)

class ApplicationException : public std::exception {
public:
  ApplicationException(FunctionId function, std::string message)
    : m_function(function), m_message(std::move(message)) {}
  char const* what() const noexcept override { return m_message.c_str(); }  // the message, UTF-8
  FunctionId getFunctionId() const { return m_function; }
private:
  FunctionId m_function;
  std::string m_message;
};

class ArgumentException : public ApplicationException {
public:
  ArgumentException(FunctionId function, char const* parameter, std::string message)
    : ApplicationException(function, std::move(message)), m_parameter(parameter) {}
  char const* getParameterName() const { return m_parameter; }  // a literal: "blue"
private:
  char const* m_parameter;
};
struct ArgumentNullException : ArgumentException {
  ArgumentNullException(FunctionId function, char const* parameter)
    : ArgumentException(function, parameter, std::string(parameter) + " is null.") {}
};
struct ArgumentOutOfRangeException : ArgumentException {
  using ArgumentException::ArgumentException;
};
struct FileArgumentNotFoundException : ArgumentException {
  using ArgumentException::ArgumentException;
};
struct InvalidOperationException : ApplicationException {
  using ApplicationException::ApplicationException;
};
struct InapplicableDataException : InvalidOperationException {
  using InvalidOperationException::InvalidOperationException;
};
struct InvalidObjectException : ApplicationException {
  using ApplicationException::ApplicationException;
};
struct InternalException : ApplicationException {
  using ApplicationException::ApplicationException;
};

namespace gfx {

// Runs the implementation of a public function: return callImplementation(__PRETTY_FUNCTION__, [&] { return
// setBlue_(blue); }); An argument or operation exception of that implementation passes. One of any other function comes
// out as an InternalException with that function's id. Everything else passes: DualOwnership, InternalException,
// standard exceptions.
template<class F> decltype(auto) callImplementation(char const* signature, F&& call) {
  auto check = [&](ApplicationException const& e) {
    if (!e.getFunctionId().isImplementationOf(signature)) throw InternalException(e.getFunctionId(), e.what());
  };
  try {
    return call();
  } catch (ArgumentException const& e) {
    check(e);
    throw;
  } catch (InvalidOperationException const& e) {
    check(e);
    throw;
  }
}

}

struct AStringValidation {
  static bool isNonEmpty_(AString const& text);
  static bool isValidName_(AString const& text);  // no control characters and none of \ / : * ? " < > |
};
struct DoubleValidation {
  static bool isLength_(double value);       // at most 30,000 feet either way. Not for NaN
  static bool isNonnegative_(double value);  // not for NaN
};
