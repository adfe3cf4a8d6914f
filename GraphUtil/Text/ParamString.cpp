/*
 * Joins blanks, prefix, value and suffix, and appends the result to a string, to an array of
 * fragments, or to both. The string is built from the plain value only; the fragments prefer
 * valueFragments and so keep their formatting. With two blanks, "(", "5" and ")" the string gets "
 * (5)" and the array "  (", "5" and ")".
 */
#include "GraphUtil/Text/ParamString.h"
#include "GraphUtil/Text/TextWrapping.h"
#include "platform/diagnostics/Diagnostics.h"

static constexpr char const* file = "GraphUtil/ParamString";

void formatParamString(bool newLine, int numLeadingSpaces, AString const* prefix, AString const* value,
                       Arr<UniformTextFragment> const* valueFragments, AString const* suffix, AString* outString,
                       Arr<UniformTextFragment>* outFragments, bool nonBreaking) {
  if (!outString && !outFragments)
    return dbgWarn(8, file, "Caller did not provide a way to return the formatted param value!");
  if (!value && !valueFragments) return dbgWarn(8, file, "Caller did not provide a valid the parameter value.");
  if (valueFragments && !outFragments) return dbgWarn(8, file, "Caller must provide a valid UTF output array.");
  if (numLeadingSpaces < 0) {
    dbgWarn(8, file, "There must be a non-negative number of leading spaces for the ParamString");
    numLeadingSpaces = 0;
  }

  auto const take = [=](AString const* text) {
    AString taken = text ? *text : AString();
    if (nonBreaking) taken.replace(u' ', nonBreakingBlank);
    return taken;
  };
  auto const continueLine = [](AString const& text) {
    UniformTextFragment fragment(text);
    fragment.setNewLine(false);
    return fragment;
  };
  AString const middle = take(value), tail = take(suffix);
  // On a new line the leading blanks are dropped. Otherwise they stay ordinary blanks even with
  // nonBreaking, so a line may still end before the prefix.
  AString const head = AString(std::u16string(newLine ? 0 : numLeadingSpaces, u' ')) + take(prefix);
  if (outString) *outString += (newLine ? AString("\n") : AString()) + head + middle + tail;
  if (!outFragments) return;

  Arr<UniformTextFragment> fragments;
  if (valueFragments) fragments = *valueFragments;
  else fragments.append(continueLine(middle));
  for (UniformTextFragment& fragment : fragments) fragment.setText(take(&fragment.getText()));

  if (!head.empty()) {
    // The head goes in front of the value, so it takes over the line start from the value's first
    // fragment. Otherwise a line would end between prefix and value.
    bool const valueBegins = !fragments.empty() && fragments[0].getNewLine();
    if (valueBegins) fragments[0].setNewLine(false);
    UniformTextFragment first(head);
    first.setNewLine(newLine || valueBegins);
    *fragments.insert(0) = first;
  } else if (!fragments.empty()) {
    fragments[0].setNewLine(newLine);
  }
  if (!tail.empty()) fragments.append(continueLine(tail));
  outFragments->append(fragments);
  // The first fragment of the whole array has to begin a line, even if newLine is false.
  if (!outFragments->empty()) (*outFragments)[0].setNewLine(true);
}
