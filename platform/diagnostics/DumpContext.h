#pragma once
#include <iosfwd>

class ADumpContext {
public:
  // Writes to any stream: a string in tests, a file, the error output. The stream outlives the context, its owner
  // flushes it.
  explicit ADumpContext(std::ostream& out, int verbosity = 0);

  // As printf. A text without "\n" is continued by the next one. Blanks for the indentation come before the first
  // character of a line.
  [[gnu::format(printf, 2, 3)]] void printf(char const* format, ...);

  class Indent {
  public:
    ~Indent();
    Indent(Indent const&) = delete;
  private:
    friend class ADumpContext;
    Indent(ADumpContext& context, int columns);
    ADumpContext& m_context;
    int m_columns;
  };
  [[nodiscard]] Indent addIndent(int columns);  // auto indent = out.addIndent(2); lasts as long as `indent`

  // 0: one line an object. 1: also its values, and the facets of meshes. 2 and more: the points of meshes instead of
  // the facets
  int getVerbosity() const;

private:
  std::ostream& m_out;
  int m_verbosity;
  int m_indent = 0;
  bool m_atLineStart = true;
};
