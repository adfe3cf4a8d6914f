#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"
#include <cstdint>

enum TessEpsCntrlType : std::int32_t {
  TessEps_Standard = 0,
  TessEps_Fine = 1,          // a twelfth of the chordal tolerance
  TessEps_FineVertices = 2,  // a twentieth of the vertex tolerance
};

class TessEpsCntrlVersion {
public:
  static constexpr int currentVersion = 1;
  explicit TessEpsCntrlVersion(int version);  // one that doesn't exist becomes the current one
  int asInteger() const { return m_version; }
private:
  int m_version;
};

// The tolerances of tessellations and curve algorithms, in feet and radians. Stored data keep the values of the version
// that they were made with.
class TessEpsCntrl {
public:
  DECLARE_VALUE_CLASS(TessEpsCntrl);
  CLASS_ALLOCATION;

  // version: null for the current one
  explicit TessEpsCntrl(TessEpsCntrlType type = TessEps_Standard, TessEpsCntrlVersion const* version = nullptr);
  void setVersion(TessEpsCntrlVersion const& version) { m_version = version.asInteger(); }

  double getTessTol() const;                   // largest distance of a chord from its curve
  double getTessAngleTol() const;              // largest turn from chord to chord
  double getVertexEps() const;                 // points nearer than this are one
  double getShortCurveTol() const;             // the application makes no curves shorter than this
  bool isWithinShortCurveTol(double x) const;  // either way
  bool isWithinTessAngleTol(double x) const;
  bool isWithinVertexEps(double x) const;

private:
  TessEpsCntrlType m_type = TessEps_Standard;
  std::int32_t m_version = TessEpsCntrlVersion::currentVersion;
};
