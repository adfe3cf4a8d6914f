#pragma once
#include "platform/objects/AObject.h"

// Which of the axes x, y and z a direction has a part in.
class DirFlags {
public:
  DECLARE_VALUE_CLASS(DirFlags);
  DirFlags() = default;
  DirFlags(bool x, bool y, bool z) : m_flags{x, y, z} {}
  explicit DirFlags(double const* dir);
  bool& operator[](int axis) { return m_flags[axis]; }
  bool operator[](int axis) const { return m_flags[axis]; }
private:
  bool m_flags[3] = {false, false, false};
};

// A tag that only means something in some directions.
class GTagDirFlagsPair {
public:
  DECLARE_VALUE_CLASS(GTagDirFlagsPair);
  GTagDirFlagsPair() = default;
  GTagDirFlagsPair(int tag, DirFlags const& flags) : m_tag(tag), m_flags(flags) {}
  int m_tag = -1;
  DirFlags m_flags;
};
