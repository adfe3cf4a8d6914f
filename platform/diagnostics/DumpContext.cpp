#include "platform/diagnostics/DumpContext.h"
#include "platform/diagnostics/Log.h"
#include <ostream>

ADumpContext::ADumpContext(std::ostream& out, int verbosity) : m_out(out), m_verbosity(verbosity) {}

void ADumpContext::printf(char const* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  std::string const text = gfx::formatText(format, arguments);
  va_end(arguments);

  for (char const c : text) {
    if (m_atLineStart && c != '\n')
      for (int i = 0; i < m_indent; ++i) m_out.put(' ');
    m_out.put(c);
    m_atLineStart = c == '\n';
  }
}

ADumpContext::Indent ADumpContext::addIndent(int columns) { return Indent(*this, columns); }
int ADumpContext::getVerbosity() const { return m_verbosity; }

ADumpContext::Indent::Indent(ADumpContext& context, int columns) : m_context(context), m_columns(columns) {
  m_context.m_indent += m_columns;
}
ADumpContext::Indent::~Indent() { m_context.m_indent -= m_columns; }
