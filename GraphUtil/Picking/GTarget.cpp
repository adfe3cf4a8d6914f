/*
 * Writes a set of targets as text, with fixed names for diagnostics in dump() and with loaded
 * resource strings for the user in toString(). Each walks its own table and takes the rows whose
 * kind is in the set. The order of the rows is therefore the order of the output, and a new kind
 * stays invisible until it gets a row.
 */
#include "GraphUtil/Picking/GTarget.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/AString.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Resources.h"

DEFINE_STORED_CLASS(GTarget) {
  list.version(1);
  list.member("m_targets", &GTarget::m_targets);
}

namespace {

using enum GTargetType;

constexpr struct {
  GTargetType type;
  char const* name;
} names[] = {{ELEMENT, "ELEMENT"},   {SUBELEMENT, "SUBELEMENT"},
             {CONTROL, "CONTROL"},   {REFERENCE, "REFERENCE"},
             {HANDLE, "HANDLE"},     {MESH, "MESH"},
             {ANYPOINT, "ANYPOINT"}, {EDGE, "EDGE"},
             {CURVE, "CURVE"},       {SNAPPING_REF, "SNAPPING_REF"},
             {FACE, "FACE"},         {FACE_REGION, "FACE_REGION"},
             {CUT_EDGE, "CUT_EDGE"}, {EMBEDDED_ELEMENT, "EMBEDDED_ELEMENT"},
             {ANY_LEAF, "ANY_LEAF"}};

// ELEMENT, ANYPOINT, EMBEDDED_ELEMENT and ANY_LEAF have no row, so a set of only these gives an
// empty string.
constexpr struct {
  GTargetType type;
  ResourceId text;
} texts[] = {{SUBELEMENT, {"IDS_SUBELEMENT", 10981}},
             {CONTROL, {"IDS_CONTROL", 11032}},
             {HANDLE, {"IDS_SHAPE_HANDLE", 11039}},
             {MESH, {"IDS_MESH", 53549}},
             {REFERENCE, {"IDS_REFERENCE", 10980}},
             {EDGE, {"IDS_EDGE", 39179}},
             {CURVE, {"IDS_CURVE", 39180}},
             {SNAPPING_REF, {"IDS_SNAPPING_REFERENCE", 39181}},
             {FACE, {"IDS_FACE", 400}},
             {FACE_REGION, {"IDS_FACE_REGION", 380}},
             {CUT_EDGE, {"IDS_CUT_EDGE", 381}}};

}

void GTarget::dump(ADumpContext& out) const {
  out.printf("Targets: < ");
  for (auto const& row : names)
    if (contains(row.type)) out.printf("%s ", row.name);
  out.printf(">");
}

AString GTarget::toString() const {
  AString list;
  for (auto const& row : texts) {
    if (!contains(row.type)) continue;
    AString text;
    text.loadString(row.text);
    // Tests the list rather than the row, so skipped kinds leave no stray comma in front.
    if (!list.empty()) list += ", ";
    list += text;
  }
  return list;
}
