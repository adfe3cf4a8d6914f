#include "platform/foundation/AString.h"
#include "platform/diagnostics/Log.h"
#include <charconv>
#include <cstdint>
#include <cwctype>
#include <locale.h>

namespace {

constexpr char32_t broken = 0xFFFD;

// The character at the front of a UTF-8 text, and how many bytes it takes. Anything that isn't one is a broken byte.
char32_t firstCharacter(std::string_view text, std::size_t* length) {
  auto const byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  *length = 1;
  if (byte(0) < 0x80) return byte(0);
  std::size_t const bytes = byte(0) >= 0xF0 ? 4 : byte(0) >= 0xE0 ? 3 : 2;
  if (byte(0) < 0xC2 || byte(0) > 0xF4 || bytes > text.size()) return broken;
  char32_t character = byte(0) & (0x7F >> bytes);
  for (std::size_t i = 1; i < bytes; ++i) {
    if ((byte(i) & 0xC0) != 0x80) return broken;
    character = character << 6 | (byte(i) & 0x3F);
  }
  constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
  if (character < least[bytes] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) return broken;
  *length = bytes;
  return character;
}

char16_t lower(char16_t unit) {
  static locale_t const locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return char16_t(towlower_l(unit, locale));
}

}

AString::AString(char const* utf8) {
  std::string_view rest = utf8;
  m_text.reserve(rest.size());
  for (std::size_t length; !rest.empty(); rest.remove_prefix(length)) {
    char32_t const character = firstCharacter(rest, &length);
    if (character < 0x10000) m_text += char16_t(character);
    else (m_text += char16_t(0xD7C0 + (character >> 10))) += char16_t(0xDC00 + (character & 0x3FF));
  }
}
AString::AString(char16_t const* text) : m_text(text) {}
AString::AString(std::u16string text) : m_text(std::move(text)) {}

AString AString::format(char const* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  std::string const text = gfx::formatText(format, arguments);
  va_end(arguments);
  return AString(text.c_str());
}

int AString::size() const { return int(m_text.size()); }
bool AString::empty() const { return m_text.empty(); }
char16_t AString::operator[](int i) const {
  assert(unsigned(i) < m_text.size());
  return m_text[std::size_t(i)];
}
char16_t const* AString::c_str() const { return m_text.c_str(); }
std::u16string const& AString::text() const { return m_text; }

std::string AString::toUtf8() const {
  std::string utf8;
  utf8.reserve(m_text.size());
  for (std::size_t i = 0; i < m_text.size(); ++i) {
    char32_t character = m_text[i];
    if (character >= 0xD800 && character < 0xE000) {
      bool const isPair = character < 0xDC00 && i + 1 < m_text.size() && (m_text[i + 1] & 0xFC00) == 0xDC00;
      character = isPair ? 0x10000 + ((character - 0xD800) << 10) + (m_text[++i] - 0xDC00u) : broken;
    }
    if (character < 0x80) utf8 += char(character);
    else {
      int const more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;  // bytes after the first
      utf8 += char((0xFF << (7 - more)) | (character >> (6 * more)));
      for (int k = more - 1; k >= 0; --k) utf8 += char(0x80 | ((character >> (6 * k)) & 0x3F));
    }
  }
  return utf8;
}

int AString::compare(AString const& other) const { return m_text.compare(other.m_text); }
int AString::compareNoCase(AString const& other) const {
  std::size_t const common = std::min(m_text.size(), other.m_text.size());
  for (std::size_t i = 0; i < common; ++i)
    if (int const difference = int(lower(m_text[i])) - int(lower(other.m_text[i]))) return difference;
  return size() - other.size();
}

AString& AString::operator+=(AString const& other) {
  m_text += other.m_text;
  return *this;
}
AString AString::left(int count) const { return mid(0, count); }
AString AString::mid(int start, int count) const {
  std::int64_t const from = std::clamp<std::int64_t>(start, 0, size());
  std::int64_t const to = std::clamp<std::int64_t>(std::int64_t(start) + count, from, size());
  return AString(m_text.substr(std::size_t(from), std::size_t(to - from)));
}
void AString::replace(char16_t from, char16_t to) { std::replace(m_text.begin(), m_text.end(), from, to); }
void AString::remove(char16_t unit) { std::erase(m_text, unit); }

bool AString::toInt(int* number, int base) const {
  std::string const digits = toUtf8();
  char const* const end = digits.data() + digits.size();
  int value;
  auto const [rest, error] = std::from_chars(digits.data(), end, value, base);
  if (error != std::errc() || rest != end) return false;
  *number = value;
  return true;
}

void splitString(AString const& text, char16_t separator, Arr<AString>* parts) {
  parts->clear();
  if (text.empty()) return;
  std::u16string_view rest = text.text();
  for (std::size_t end; (end = rest.find(separator)) != rest.npos; rest.remove_prefix(end + 1))
    parts->append(AString(std::u16string(rest.substr(0, end))));
  parts->append(AString(std::u16string(rest)));
}
