#pragma once
#include "platform/foundation/Arr.h"
#include <compare>
#include <string>

struct ResourceId;

// Text in UTF-16. Positions and lengths count 16-bit units.
class AString {
public:
  AString() = default;
  AString(char const* utf8);  // broken bytes become U+FFFD. Not null
  AString(char16_t const* text);
  explicit AString(std::u16string text);
  [[gnu::format(printf, 1, 2)]] static AString format(char const* format, ...);  // texts as %s and toUtf8().c_str()

  int size() const;
  bool empty() const;
  char16_t operator[](int i) const;
  char16_t const* c_str() const;
  std::u16string const& text() const;
  std::string toUtf8() const;

  int compare(AString const& other) const;  // 0: equal. By units, so case counts. Also the order of < and of map keys
  int compareNoCase(AString const& other) const;
  friend bool operator==(AString const& a, AString const& b) = default;
  friend std::strong_ordering operator<=>(AString const& a, AString const& b) { return a.compare(b) <=> 0; }

  AString& operator+=(AString const& other);
  friend AString operator+(AString a, AString const& b) { return a += b; }
  AString left(int count) const;
  AString mid(int start, int count) const;  // what there is of it; never fails
  void replace(char16_t from, char16_t to);
  void remove(char16_t unit);  // all of them

  // True when the whole text is a signed number that fits; else *number stays
  bool toInt(int* number, int base = 10) const;
  bool loadString(ResourceId const& id);  // the user's text of that number. False, and unchanged, when there is none
  bool loadStr(ResourceId const& id) { return loadString(id); }
private:
  std::u16string m_text;
};

// Pieces between separators, empty ones too. An empty text has none.
void splitString(AString const& text, char16_t separator, Arr<AString>* parts);
