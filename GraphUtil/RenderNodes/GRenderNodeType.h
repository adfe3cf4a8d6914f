#pragma once
#include <array>
#include <cstdint>

// The kinds of drawing commands: RNT_Unknown (0, no command), RNT_Curve, ... RNT_DirectContext3D (89).
enum GRenderNodeType : std::uint32_t {
  RNT_Unknown = 0,
#define RENDER_NODE(number, Name, Class, words, bits, role, partner) RNT_##Name = number,
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
};

namespace gfx {

inline constexpr int numRenderNodeTypes = 90;

enum class RenderNodeRole : std::uint8_t { None, Attribute, Geometry, Begin, End, Matrix };

struct RenderNodeKind {
  char const* name;      // "RNT_Curve"
  std::uint32_t header;  // of a new command: kind, size and kind bits; all flags clear
  RenderNodeRole role;
  GRenderNodeType partner;  // the other end of its bracket, or RNT_Unknown
};

inline constexpr std::array<RenderNodeKind, numRenderNodeTypes> renderNodeKinds = [] {
  enum : std::uint32_t {
    Attr = 1 << 14,
    CurveLine = 1 << 15,
    FaceLine = 1 << 16,
    PatternLine = 1 << 17,
    Mesh = 1 << 18,
    Group = 1 << 19,
    Geom = 1 << 20,
    GroupEnd = 1 << 21,
    AllLayers = CurveLine | FaceLine | PatternLine | Mesh
  };
  std::array<RenderNodeKind, numRenderNodeTypes> table{};
  table[0] = {"RNT_Unknown", 0, RenderNodeRole::None, RNT_Unknown};
#define RENDER_NODE(number, Name, Class, words, bits, role, partner) \
  table[number] = {"RNT_" #Name, number | (words) << 8 | (bits), RenderNodeRole::role, RNT_##partner};
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
  return table;
}();

static_assert([] {  // tables made from the list are indexed by number
  std::uint32_t last = 0;
  bool inOrder = true;
#define RENDER_NODE(number, Name, Class, words, bits, role, partner) inOrder = inOrder && ++last == number;
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
  return inOrder && last == numRenderNodeTypes - 1;
}());

// in words
constexpr int getRenderNodeSize(GRenderNodeType type) { return int(renderNodeKinds[type].header >> 8 & 63); }

// Is the word the header of a whole command, of this kind or of any? The first thing to ask of words that may be
// damaged.
constexpr bool isRenderNodeHeader(std::uint32_t word, GRenderNodeType type) {
  return ((word ^ renderNodeKinds[type].header) & 0x3FFF) == 0;
}
constexpr bool isRenderNodeHeader(std::uint32_t word) {
  std::uint32_t const type = word & 0xFF;
  return type - 1 < numRenderNodeTypes - 1 && isRenderNodeHeader(word, GRenderNodeType(type));
}

}
