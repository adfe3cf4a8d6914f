/*
 * Checks GTarget as a set of flags, and the two texts made from it: a dump with the constants'
 * names, and toString with words for a reader.
 */
#include "GraphUtil/Picking/GTarget.h"
#include "platform/foundation/AString.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"

using Target = HostTest;

TEST_F(Target, IsASet) {
  GTarget const none, handles = GTargetType::CONTROL | GTargetType::HANDLE;
  // The empty set is contained in any set but overlaps none, so contains doesn't imply
  // overlapsWith.
  EXPECT_TRUE(handles.contains(none) && !handles.overlapsWith(none) && !none.contains(handles));
  EXPECT_TRUE(handles.overlapsWith(GTargetType::HANDLE | GTargetType::FACE) &&
              !handles.contains(GTargetType::HANDLE | GTargetType::FACE));
  GTarget target = handles;
  target.addTarget(GTargetType::FACE);
  target.removeTarget(handles);
  EXPECT_EQ(target, GTargetType::FACE);
}

TEST_F(Target, NamesItsKinds) {
  // Both texts use a fixed order of their own, whatever the order of the operands. toString leaves
  // out ELEMENT, ANYPOINT, EMBEDDED_ELEMENT and ANY_LEAF, so a target of these alone gives "".
  // Bits without a name are skipped, as all 32 bits give just 15 names.
  struct {
    GTarget target;
    char const* dump;
    char const* text;
  } const cases[] = {
      {GTarget(), "Targets: < >", ""},
      {GTargetType::REFERENCE | GTargetType::HANDLE | GTargetType::MESH, "Targets: < REFERENCE HANDLE MESH >",
       "Shape handle, Mesh, Reference"},
      {GTarget(0xFFFFFFFF),
       "Targets: < ELEMENT SUBELEMENT CONTROL REFERENCE HANDLE MESH ANYPOINT EDGE CURVE SNAPPING_REF FACE FACE_REGION "
       "CUT_EDGE EMBEDDED_ELEMENT ANY_LEAF >",
       "Subelement, Control, Shape handle, Mesh, Reference, Edge, Curve, Snapping reference, Face, Face region, Cut "
       "edge"},
      {GTargetType::ELEMENT | GTargetType::ANYPOINT | GTargetType::EMBEDDED_ELEMENT | GTargetType::ANY_LEAF,
       "Targets: < ELEMENT ANYPOINT EMBEDDED_ELEMENT ANY_LEAF >", ""},
  };
  for (auto const& c : cases) {
    EXPECT_EQ(dumped(c.target), c.dump);
    EXPECT_EQ(c.target.toString().toUtf8(), c.text);
  }
}
