/*
 * Stores and compares line patterns and turns their segments into lengths for drawing.
 * convertToStyleArr checks that drawn segments and spaces alternate while it collects the lengths,
 * then merges the short ones, and only then scales, so dotLength is in the same unit as the
 * segments. Its two outputs come from the same merged list and have equal counts.
 */
#include "GraphUtil/StyleTables/LinePattern.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(LineSeg) {
  list.version(1);
  list.member("m_data", &LineSeg::m_data);
  list.member("m_type", &LineSeg::m_type);
}

DEFINE_STORED_CLASS(LinePattern) {
  list.version(2);
  list.member("m_name", &LinePattern::m_name);
  list.member("m_segs", &LinePattern::m_segs);
  list.member("m_pixelPattern", &LinePattern::m_pixelPattern);
}

bool LineSeg::operator==(LineSeg const& other) const {
  return m_type == other.m_type && almostEqual(m_data, other.m_data);
}

bool LinePattern::operator==(LinePattern const& other) const {
  return m_segs.size() == other.m_segs.size() && m_name == other.m_name && m_pixelPattern == other.m_pixelPattern &&
         m_segs == other.m_segs;
}

void LinePattern::convertToStyleArr(double dotLength, double integerScale, double realScale,
                                    Arr<std::uint32_t>* integers, Arr<double>* reals) const {
  if (m_pixelPattern != 0)
    dbgWarn(8, {"GraphUtil/LinePattern", 112},
            "Should not be called on pixel-scale line pattern. This pattern may have become user visible.");

  static thread_local Arr<double> lengths;
  lengths.clear();
  // Starting as if after a space means that the first segment has to be a dash or a dot.
  LineSegType::Enum previous = LineSegType::Space;
  for (LineSeg const& segment : m_segs) {
    LineSegType::Enum const type = segment.getType();
    bool const isDrawn = type == LineSegType::Dash || type == LineSegType::Dot;
    bool const fits = previous == LineSegType::Space ? isDrawn : type == LineSegType::Space;
    if (!fits) dbgCrash({"GraphUtil/LinePattern", 138}, "Invalid pen Font");
    lengths.append(type == LineSegType::Dot                ? dotLength
                   : isDrawn || type == LineSegType::Space ? segment.getData()
                                                           : 0);
    previous = type;
  }

  // What is too short takes its successor along, so that drawn and left out still take turns. At the beginning there is
  // nothing to join: both go.
  int count = 0;
  // Works in place, as count never passes i. With dotLength 1, lengths 5, 0.2, 3, 2 become 8.2, 2:
  // the short space joins the dash before it and brings the next dash along. 0.2, 3, 5, 2 become
  // 5, 2.
  for (int i = 0; i < lengths.size(); ++i) {
    if (!(lengths[i] < dotLength * 0.5)) {
      lengths[count++] = lengths[i];
      continue;
    }
    if (count > 0) lengths[count - 1] += lengths[i];
    if (++i < lengths.size() && count > 0) lengths[count - 1] += lengths[i];
  }

  if (integers) {
    integers->resize(count);
    // Truncation could give 0, so 0.4 becomes 1. The reals have no such bounds.
    for (int i = 0; i < count; ++i)
      (*integers)[i] = std::uint32_t(std::clamp(gfx::truncToInt(integerScale * lengths[i]), 1, 1000000));
  }
  if (reals) {
    reals->resize(count);
    for (int i = 0; i < count; ++i) (*reals)[i] = realScale * lengths[i];
  }
}
