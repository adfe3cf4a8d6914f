#pragma once
#include <array>
#include <compare>
#include <cstdint>

// 16 bytes as they are stored: the first field of 32 and the next two of 16 bits little-endian, then eight bytes.
// Ordered byte by byte.
struct GUIDvalue {
  std::array<std::uint8_t, 16> bytes{};  // zeros: the null GUID
  constexpr GUIDvalue() = default;
  constexpr explicit GUIDvalue(char const* text);  // "{EDC9F62D-48E4-4A9E-ABB9-22C8664C012C}", a literal
  constexpr auto operator<=>(GUIDvalue const&) const = default;
};

constexpr GUIDvalue::GUIDvalue(char const* text) {
  constexpr int places[16] = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};
  auto digit = [](char c) {
    return c >= '0' && c <= '9'   ? c - '0'
           : c >= 'A' && c <= 'F' ? c - 'A' + 10
           : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                  : throw "not a GUID";
  };
  for (int place : places) {
    while (*text == '{' || *text == '-') ++text;
    bytes[std::size_t(place)] = std::uint8_t(digit(text[0]) * 16 + digit(text[1]));
    text += 2;
  }
}
