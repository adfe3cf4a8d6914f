/*
 * Checks which lights a scheme leaves on, how schemes compare, and that schemes and light data
 * survive being stored and read back. A light is on only if its own entry, its group and the root
 * above it are not off, and makeScheme sets up one lamp for each of the two roots. The storage
 * tests go through storeObject and readObject, and look into the stored part or change it in
 * between to check field names and old versions.
 */
#include "GraphUtil/Lighting/LightData.h"
#include "GraphUtil/Lighting/LightScheme.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"

namespace {

class LightsTest : public HostTest {};
enum : int { Lamp = 5, GroupedLamp = 6, Group = 7 };

// Lamp has no group and so hangs under the ungrouped root, while GroupedLamp belongs to Group,
// which has no entry of its own yet. The different dimmers, 0.25 and 0.5, tell whose value came
// back.
LightScheme makeScheme(bool lampOn, bool groupedOn) {
  LightScheme scheme;
  scheme.setLightSchemeEntry(ElementId(Lamp), {LightSchemeEntry_Light, lampOn, 0.25, ElementId()});
  scheme.setLightSchemeEntry(ElementId(GroupedLamp), {LightSchemeEntry_Light, groupedOn, 0.5, ElementId(Group)});
  return scheme;
}

}

TEST_F(LightsTest, ShineWhenNothingAboveThemIsOff) {
  LightScheme scheme = makeScheme(true, true);
  double dimmer = 0;
  auto const isOn = [&](int light) { return scheme.isLightOn(ElementId(light), &dimmer); };
  EXPECT_TRUE(isOn(Lamp));
  EXPECT_EQ(dimmer, 0.25);
  // A light without an entry counts as on at full strength, and the 1 must replace the 0.25 left
  // in dimmer by the call before.
  EXPECT_TRUE(isOn(99));
  EXPECT_EQ(dimmer, 1);

  scheme.getLSEOfUnGroupedRootForWrite()->setOn(false);
  EXPECT_FALSE(isOn(Lamp));
  EXPECT_TRUE(isOn(GroupedLamp));
  scheme.getLSEOfUnGroupedRootForWrite()->setOn(true);
  EXPECT_TRUE(isOn(Lamp));
  scheme.getLSEOfGroupedRootForWrite()->setOn(false);
  EXPECT_FALSE(isOn(GroupedLamp));
  // Without its entry the root no longer holds anything back, so the lamp shines again.
  EXPECT_TRUE(scheme.removeLightSchemeEntry(LightScheme::GROUPED_ROOT_ID));
  EXPECT_TRUE(isOn(GroupedLamp));
  scheme.setLightSchemeEntry(ElementId(Group), {LightSchemeEntry_Group, false, 1, ElementId()});
  EXPECT_FALSE(isOn(GroupedLamp));
  // The lamp's own dimmer value still reads 0.5 while its group is off.
  EXPECT_EQ(dimmer, 0.5);
  scheme = makeScheme(false, true);
  // The dimmer is optional: null asks for the switch alone.
  EXPECT_FALSE(scheme.isLightOn(ElementId(Lamp), nullptr));
}

TEST_F(LightsTest, AreEqualWithEqualEntries) {
  LightScheme scheme;
  EXPECT_FALSE(scheme.removeLightSchemeEntry(ElementId(1)));
  // Asking for a root for writing creates its entry, on and at 1, in a scheme that had none. Hence
  // the removal below, after which the scheme is empty again.
  LightSchemeEntry const* const root = scheme.getLSEOfGroupedRootForWrite();
  EXPECT_TRUE(root->getOn() && root->getDimmer() == 1);
  EXPECT_EQ(scheme.getLightSchemeEntry(ElementId(-2)), root);
  scheme.removeLightSchemeEntry(LightScheme::GROUPED_ROOT_ID);
  EXPECT_TRUE(scheme.isEmpty() && scheme.isEqual(LightScheme()));

  scheme = makeScheme(true, true);
  EXPECT_TRUE(scheme.isEqual(makeScheme(true, true)));
  EXPECT_FALSE(scheme.isEqual(makeScheme(true, false)));
  // Only the group differs now, not the switch or the dimmer, and that alone must make the schemes
  // unequal.
  scheme.getLightSchemeEntryForWrite(ElementId(Lamp))->setGroupId(ElementId(Group));
  EXPECT_FALSE(scheme.isEqual(makeScheme(true, true)));

  Owner<LightScheme> read;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(scheme), &read), ErrNone);
  EXPECT_TRUE(read->isEqual(scheme));
}

TEST_F(LightsTest, KeepTheirDataInModels) {
  LightData light;
  // Each value is a different number, so two fields swapped in storing or reading would show up.
  light.setPosition(XYZ(1, 2, 3).data());
  light.setDirection(XYZ(4, 5, 6).data());
  light.setBeamAngle(7);
  light.setLumens(8);
  light.setFallOffAngle(9);
  light.setLength(10);
  light.setLightType(LightType(11));
  gfx::StoredData data = gfx::storeObject(light);
  gfx::StoredPart const& part = data.part("LightData");
  EXPECT_EQ(part.get<XYZ>("m_position"), XYZ(1, 2, 3));
  EXPECT_EQ(part.get<XYZ>("m_direction"), XYZ(4, 5, 6));
  EXPECT_EQ(part.get<double>("m_angle"), 7);
  EXPECT_EQ(part.get<double>("m_lumens"), 8);
  EXPECT_EQ(part.get<double>("m_fallOffAngle"), 9);
  EXPECT_EQ(part.get<double>("m_length"), 10);
  EXPECT_EQ(part.get<int>("m_lightType"), 11);

  Owner<LightData> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  XYZ position, direction;
  read->getPosition(position.data());
  read->getDirection(direction.data());
  EXPECT_EQ(position, XYZ(1, 2, 3));
  EXPECT_EQ(direction, XYZ(4, 5, 6));
  EXPECT_EQ(read->getBeamAngle(), 7);
  EXPECT_EQ(read->getLumens(), 8);
  EXPECT_EQ(read->getFallOffAngle(), 9);
  EXPECT_EQ(read->getLength(), 10);
  EXPECT_EQ(read->getLightType(), 11);
}

TEST_F(LightsTest, HadSwitchesInOldModels) {
  struct {
    bool infiniteDistance, spotlight;
    // The type expected from the two old switches: a spotlight gives 0 at infinite distance and 1
    // otherwise, and without a spotlight the distance makes no difference and gives 2.
    int type;
  } const cases[] = {{true, true, 0}, {false, true, 1}, {true, false, 2}, {false, false, 2}};
  for (auto const& c : cases) {
    gfx::StoredData data = gfx::storeObject(LightData());
    gfx::StoredPart& part = data.part("LightData");
    // The lower version makes the reader take the type from the two switches set below rather than
    // from m_lightType.
    part.version = 1;
    part.set("m_infiniteDistance", c.infiniteDistance);
    part.set("m_spotlight", c.spotlight);
    Owner<LightData> read;
    ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
    EXPECT_EQ(read->getLightType(), c.type);
  }
}
