/*
 * Looks up tessellation tolerances by type and version in one table, and derives the vertex
 * tolerance from the chord found there. TessEpsCntrlVersion replaces a version that doesn't exist
 * before it reaches the lookup. The short curve tolerance depends on neither type nor version.
 */
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"
#include <cmath>

namespace {

struct Tolerances {
  double chord, angle;
};

// By version, by type
constexpr Tolerances tolerances[2][3] = {
    {{0.005208333333333333, 0.5235987755982984},
     {0.00043402777777777775, 0.2617993877991492},
     {0.005208333333333333, 0.5235987755982984}},
    {{0.005233832795, 0.2617993877991492},
     {0.00043615273291666663, 0.2617993877991492},
     {0.005233832795, 0.2617993877991492}},
};

bool exists(int version) { return version >= 0 && version <= TessEpsCntrlVersion::currentVersion; }

// The row is version > 0, so a third version needs a new index as well as a new row.
Tolerances find(int type, int version) {
  if (type >= 0 && type < 3) return tolerances[version > 0][type];
  dbgCrash("GraphUtil/TessEpsCntrl", "Unexpected type for TessEpsCntrl.");
  return {tolerances[version > 0][0].chord, tolerances[0][0].angle};
}

}

DEFINE_STORED_CLASS(TessEpsCntrl) {
  list.version(3);
  list.member("m_type", &TessEpsCntrl::m_type);
  list.member("m_TessEpsCntrlVersion", &TessEpsCntrl::m_version);
}

TessEpsCntrlVersion::TessEpsCntrlVersion(int version) : m_version(exists(version) ? version : currentVersion) {
  if (!exists(version)) dbgWarn(8, "GraphUtil/TessEpsCntrl", "Invalid input for TessEpsCntrlVersion.");
}

TessEpsCntrl::TessEpsCntrl(TessEpsCntrlType type, TessEpsCntrlVersion const* version) : m_type(type) {
  if (version) setVersion(*version);
}

double TessEpsCntrl::getTessTol() const { return find(m_type, m_version).chord; }

double TessEpsCntrl::getTessAngleTol() const { return find(m_type, m_version).angle; }

// In version 1 the standard chord 0.005233832795 gives about 0.000523, and fine vertices give
// about 0.0000262.
double TessEpsCntrl::getVertexEps() const { return getTessTol() / (m_type == TessEps_FineVertices ? 200 : 10); }

double TessEpsCntrl::getShortCurveTol() const { return 0.0025602645572916664; }

// Strict: a value equal to the tolerance isn't within it, and neither is a NaN.
bool TessEpsCntrl::isWithinShortCurveTol(double x) const { return std::abs(x) < getShortCurveTol(); }

bool TessEpsCntrl::isWithinTessAngleTol(double x) const { return std::abs(x) < getTessAngleTol(); }

bool TessEpsCntrl::isWithinVertexEps(double x) const { return std::abs(x) < getVertexEps(); }
