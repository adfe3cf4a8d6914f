#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

// Whether a view shows its lines as if drawn by hand, and how strongly. Both strengths go from 0 to 10; others throw
// ArgumentOutOfRangeException.
class ViewDisplaySketchyLines {
public:
  DECLARE_VALUE_CLASS(ViewDisplaySketchyLines);
  CLASS_ALLOCATION;
  ViewDisplaySketchyLines() = default;
  ViewDisplaySketchyLines* __cloneForAPIOnly() const { return new ViewDisplaySketchyLines(*this); }
  bool isEqual(ViewDisplaySketchyLines const& other) const { return *this == other; }
  bool operator==(ViewDisplaySketchyLines const& other) const = default;

  bool getEnableSketchyLines() const { return m_enableSketchyLines; }
  void setEnableSketchyLines(bool on) { m_enableSketchyLines = on; }
  int getExtension() const { return m_extension; }  // how far lines reach beyond their ends
  void setExtension(int extension);
  int getJitter() const { return m_jitter; }  // how much they waver, and in how many strokes
  void setJitter(int jitter);

private:
  bool isExtensionValid_(int value) const { return value >= 0 && value <= 10; }
  bool isJitterValid_(int value) const { return isExtensionValid_(value); }
  int m_extension = 0;
  int m_jitter = 0;
  bool m_enableSketchyLines = false;
};
