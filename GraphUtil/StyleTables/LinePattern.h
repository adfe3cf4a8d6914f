#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

// A stretch of a line pattern: a dash, a space or a dot.
class LineSeg {
public:
  DECLARE_VALUE_CLASS(LineSeg);
  CLASS_ALLOCATION;
  LineSeg() = default;
  // This and setType throw ArgumentOutOfRangeException for a type without a name
  LineSeg(LineSegType::Enum type, double length);
  Owner<LineSeg> copy() const { return Owner(new LineSeg(*this)); }

  LineSegType::Enum getType() const { return m_type; }
  void setType(LineSegType::Enum type);
  double getData() const { return m_data; }  // the length, in feet. A dot's means nothing
  void setData(double length) { m_data = length; }
  bool operator==(LineSeg const& other) const;  // lengths almost equal

private:
  double m_data = 0;
  LineSegType::Enum m_type = LineSegType::Invalid;
};

// How a line is broken up: by segments, or by a pattern of screen pixels.
// Segments begin with a dash or a dot; after each comes a space and after each space a dash or a dot.
class LinePattern {
public:
  DECLARE_VALUE_CLASS(LinePattern);
  CLASS_ALLOCATION;
  LinePattern() = default;
  explicit LinePattern(AString const& name) : m_name(name) {}
  Owner<LinePattern> copy() const { return Owner(new LinePattern(*this)); }

  AString getName() const { return m_name; }
  void setName(AString name) { m_name = std::move(name); }
  Arr<LineSeg> getSegments() const { return m_segs; }
  Arr<LineSeg> const& getSegmentsByRef() const { return m_segs; }
  Arr<LineSeg>& getSegsForWrite() { return m_segs; }
  void setSegments(Arr<LineSeg> const& segments) { m_segs = segments; }

  // Not 0: 16 pixels, from the highest bit down, a set one is drawn. The segments then don't count.
  unsigned short getPixelPattern() const { return m_pixelPattern; }
  void setPixelPattern(unsigned short pattern) { m_pixelPattern = pattern; }

  bool operator==(LinePattern const& other) const;  // names exactly, lengths almost

  // Lengths drawn and left out in turn, beginning with one that is drawn. What is shorter than half a dot joins its
  // neighbours. Scaled, and as integers from 1 to 1,000,000. Either output may be null; what it held is gone.
  void convertToStyleArr(double dotLength, double integerScale, double realScale, Arr<std::uint32_t>* integers,
                         Arr<double>* reals) const;

private:
  AString m_name;
  Arr<LineSeg> m_segs;
  std::uint16_t m_pixelPattern = 0;
};
