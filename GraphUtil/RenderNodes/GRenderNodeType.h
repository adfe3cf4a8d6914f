#pragma once
#include <array>
#include <cstdint>

// The kinds of drawing commands: RNT_Unknown (0, no command), RNT_Curve, ... RNT_DirectContext3D.
enum GRenderNodeType : std::uint32_t {
  RNT_Unknown = 0,
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) RNT_##Name = number,
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
};

namespace gfx {

inline constexpr int numRenderNodeTypes = 1  // RNT_Unknown
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) +1
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
    ;

namespace KindBits {  // of a command's header
enum : std::uint32_t {
  Attr = 1 << 14,
  CurveLine = 1 << 15,
  FaceLine = 1 << 16,
  PatternLine = 1 << 17,
  Mesh = 1 << 18,
  Group = 1 << 19,
  Geom = 1 << 20,
  GroupEnd = 1 << 21,
  AllLines = CurveLine | FaceLine | PatternLine,
  AllLayers = AllLines | Mesh
};
}

// The four layers by the bits from CurveLine on, in the order that outputs use: face lines 8, pattern lines 4, curve
// lines 2, meshes 1
inline constexpr std::array<std::uint8_t, 16> siftLayerCodes = [] {
  std::array<std::uint8_t, 16> codes{};
  for (std::uint32_t i = 0; i < codes.size(); ++i) {
    std::uint32_t const bits = i * KindBits::CurveLine;
    codes[i] = std::uint8_t((bits & KindBits::FaceLine ? 8 : 0) | (bits & KindBits::PatternLine ? 4 : 0) |
                            (bits & KindBits::CurveLine ? 2 : 0) | (bits & KindBits::Mesh ? 1 : 0));
  }
  return codes;
}();

enum class RenderNodeRole : std::uint8_t {
  None,
  Attribute,  // changes the state of the output
  Geometry,   // draws something
  Begin,      // these two: a bracket around other commands
  End,
  Matrix  // a bracket that only moves what is inside; it isn't kept on the stack of open brackets
};

enum class RenderNodeTraits : std::uint8_t {  // bits
  Plain = 0,
  AsksView = 1,  // always asks the view or moves it: left out while there is none
  Silent = 2,    // has no primitives of its own, and may be asked for them
  // A replay may leave out what is inside: recordings go on with all attributes, ...
  StateAtOnce = 4,
  StateLater = 8  // ... or do so before the next geometry
};
constexpr RenderNodeTraits operator|(RenderNodeTraits a, RenderNodeTraits b) {
  return RenderNodeTraits(int(a) | int(b));
}

struct RenderNodeKind {
  char const* name;      // "RNT_Curve"
  std::uint32_t header;  // of a new command: kind, size and kind bits; all flags clear
  RenderNodeRole role;
  GRenderNodeType partner;  // the other end of its bracket, or RNT_Unknown
  RenderNodeTraits traits;
  constexpr bool has(RenderNodeTraits trait) const { return int(traits) & int(trait); }
};

inline constexpr std::array<RenderNodeKind, numRenderNodeTypes> renderNodeKinds = [] {
  using namespace KindBits;
  using enum RenderNodeTraits;
  std::array<RenderNodeKind, numRenderNodeTypes> table{};
  table[0] = {"RNT_Unknown", 0, RenderNodeRole::None, RNT_Unknown, Plain};
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) \
  table[number] = {"RNT_" #Name, number | (words) << 8 | (bits), RenderNodeRole::role, RNT_##partner, traits};
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
  return table;
}();

static_assert([] {  // tables made from the list are indexed by number
  std::uint32_t last = 0;
  bool inOrder = true;
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) inOrder = inOrder && ++last == number;
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
  return inOrder;
}());

static_assert(
    [] {  // else recordings lose colours and pens
      for (RenderNodeKind const& kind : renderNodeKinds) {
        if (kind.role == RenderNodeRole::Geometry && !(kind.header & KindBits::Geom)) return false;
        if (kind.role == RenderNodeRole::Attribute && !(kind.header & KindBits::Attr)) return false;
      }
      return true;
    }(),
    "Geometry needs the bit Geom, and attributes need Attr.");

// The size in words of 32 bits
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
