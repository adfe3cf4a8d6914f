/*
 * Holds kinds of pick targets as bits of one 32-bit number, so that sets are cheap to copy,
 * combine and test. A single kind converts to a set by itself, which lets the same operators and
 * tests take either.
 */
#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"
#include <cstdint>

class ADumpContext;
class AString;

// The kinds of things that can be picked or drawn.
enum class GTargetType : std::uint32_t {
  // Each kind has a bit of its own. GTarget stores the raw number, so changing a value here would
  // change what stored sets mean.
  ELEMENT = 0x1,
  CONTROL = 0x2,
  REFERENCE = 0x4,
  HANDLE = 0x8,
  MESH = 0x10,
  ANYPOINT = 0x20,
  EDGE = 0x40,
  CURVE = 0x80,
  SNAPPING_REF = 0x100,
  FACE = 0x200,
  FACE_REGION = 0x400,
  CUT_EDGE = 0x800,
  EMBEDDED_ELEMENT = 0x1000,
  ANY_LEAF = 0x2000,
  SUBELEMENT = 0x4000
};

// A set of them.
class GTarget {
public:
  DECLARE_VALUE_CLASS(GTarget);
  CLASS_ALLOCATION;
  constexpr GTarget() = default;
  constexpr GTarget(GTargetType type) : m_targets(std::uint32_t(type)) {}
  constexpr explicit GTarget(std::uint32_t targets) : m_targets(targets) {}

  friend constexpr bool operator==(GTarget, GTarget) = default;
  friend constexpr GTarget operator&(GTarget a, GTarget b) { return GTarget(a.m_targets & b.m_targets); }
  friend constexpr GTarget operator|(GTarget a, GTarget b) { return GTarget(a.m_targets | b.m_targets); }
  constexpr void setTarget(GTarget target) { *this = target; }
  constexpr void addTarget(GTarget target) { m_targets |= target.m_targets; }
  constexpr void removeTarget(GTarget target) { m_targets &= ~target.m_targets; }
  // Needs every bit of target, while overlapsWith needs one. EDGE alone (0x40) doesn't contain
  // EDGE | CURVE (0xC0) but overlaps it. An empty target is contained in any set and overlaps
  // none.
  constexpr bool contains(GTarget target) const { return (*this & target) == target; }
  constexpr bool overlapsWith(GTarget target) const { return !(*this & target).empty(); }
  constexpr bool empty() const { return m_targets == 0; }

  void dump(ADumpContext& out) const;
  AString toString() const;  // the user's names, separated by commas. Some kinds have none

private:
  std::uint32_t m_targets = 0;
};
// Needed for two plain kinds: an enum class has no | of its own, and the friend operator is found
// only when an operand is already a GTarget.
constexpr GTarget operator|(GTargetType a, GTargetType b) { return GTarget(a) | b; }
