#pragma once
#include <string>

// How often the word stands in the text
inline int count(std::string const& text, std::string const& word) {
  int found = 0;
  for (std::size_t i = 0; (i = text.find(word, i)) != std::string::npos; ++i) ++found;
  return found;
}
