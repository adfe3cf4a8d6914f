/*
 * Defines the private halves of Lamp's methods, whose names end in an underscore, and tests them
 * through the public ones. A public call first checks its arguments, then clears outputs, then
 * runs the private half, and sorts the exceptions that come out of it. The later tests store a
 * Lamp, read it back as if an older version had written it, and ask the classes to describe
 * themselves.
 */
#include "platform/objects/ObjectStore.h"
#include "platform/objects/VerifyFieldProperties.h"
#include "tests/gensrc/Lamp.h"
#include "tests/support/HostTest.h"
#include "tests/support/Thrown.h"

// Runs only after the public method's checks, so bulb can be dereferenced here without a test. The
// last pointer may be null and is left unread.
void Lamp::configure_(Lighting::Enum lighting, Bulb const* bulb, int level, Bulb const*) {
  m_lighting = lighting;
  m_bulb = *bulb;
  m_level = level;
}

void Lamp::failAs_(int kind) {
  if (kind == 0) throw ArgumentException(FUNCTION_ID, "kind", "own");
  if (kind == 1) throw InapplicableDataException(FUNCTION_ID, "own");
  if (kind == 2) setName("");  // another public function's exception
  if (kind == 3) throw DualOwnership();
}

// Only appends, and relies on the caller having emptied watts. The third parameter stays unnamed
// because it may be null and its cleared value is already the answer.
bool Lamp::findWatts_(double const range[2], Arr<double>* watts, bool*) const {
  if (m_bulb.m_watts < range[0] || m_bulb.m_watts > range[1]) return false;
  watts->append(m_bulb.m_watts);
  return true;
}

// A brightness of 0.8 stored by version 1 gives int(8.0) + 1 = 9. The cast drops any fraction.
void Lamp::upgrade_m_brightness_(double const& brightness, ClassUpgradeContext const& context) {
  m_level = int(brightness * 10) + context.getStoredVersion();
  ++m_upgrades;
}

namespace {

class Interface : public HostTest {};

}

// Each call mends only the fault reported before it and keeps the later ones, so the message shows
// which check comes first.
TEST_F(Interface, ChecksPointersThenEnumerationsThenConditions) {
  Lamp lamp;
  Bulb good, broken;
  broken.m_isBroken = true;
  auto const noLighting = Lighting::Enum(27);
  EXPECT_EQ(thrownBy([&] { lamp.configure(noLighting, nullptr, 101, nullptr); }), "null bulb");
  EXPECT_EQ(thrownBy([&] { lamp.configure(noLighting, &broken, 101, nullptr); }),
            "range lighting: Please refer to Lighting.");
  lamp.m_isOn = false;
  EXPECT_EQ(thrownBy([&] { lamp.configure(Lighting::ExteriorSun, &broken, 101, nullptr); }), "state: The lamp is off.");
  lamp.m_isOn = true;
  EXPECT_EQ(thrownBy([&] { lamp.configure(Lighting::ExteriorSun, &broken, 101, nullptr); }),
            "range level: The level is 0 to 100.");
  EXPECT_EQ(thrownBy([&] { lamp.configure(Lighting::ExteriorSun, &broken, 100, nullptr); }),
            "argument bulb: The bulb is broken.");
  // None of the refused calls got as far as configure_(), so the lighting is still the initial
  // one.
  EXPECT_EQ(lamp.m_lighting, Lighting::InteriorSun);
  EXPECT_EQ(thrownBy([&] { lamp.configure(Lighting::ExteriorSun, &good, 100, nullptr); }), "");
  EXPECT_EQ(lamp.getLevel(), 100);
  EXPECT_EQ(thrownBy([&] { lamp.setName(""); }), "argument name: name is an empty string.");
  EXPECT_EQ(thrownBy([&] { Lamp made(noLighting); }), "range lighting: Please refer to Lighting.");
}

TEST_F(Interface, LetsOnlyItsOwnImplementationsExceptionsPass) {
  Lamp lamp;
  EXPECT_EQ(thrownBy([&] { lamp.failAs(0); }), "argument kind: own");
  EXPECT_EQ(thrownBy([&] { lamp.failAs(1); }), "state: own");
  // An exception of setName() means that the implementation called it wrongly, not that the caller
  // of failAs() did, so it arrives as an internal error.
  EXPECT_EQ(thrownBy([&] { lamp.failAs(2); }), "internal: void Lamp::setName(AString)");
  EXPECT_EQ(thrownBy([&] { lamp.failAs(3); }), "dual");
  EXPECT_EQ(thrownBy([&] { lamp.failInBody(2); }), "internal: void Lamp::setName(AString)");
}

TEST_F(Interface, ClearsOutputsOnceTheChecksHavePassed) {
  Lamp const lamp;
  double const reversed[] = {1, 0}, small[] = {0, 10}, all[] = {0, 100};
  Arr<double> watts{7};
  bool isBroken = true;
  EXPECT_EQ(thrownBy([&] { lamp.findWatts(nullptr, &watts, &isBroken); }), "null range");
  EXPECT_EQ(thrownBy([&] { lamp.findWatts(reversed, &watts, &isBroken); }),
            "argument range: The range ends before it starts.");
  // A refused call leaves the outputs as they were, the 7 included.
  EXPECT_EQ(watts, Arr<double>{7});
  EXPECT_TRUE(isBroken);
  // The bulb's 60 watts lie outside 0 to 10, so nothing is appended and the outputs show just the
  // clearing.
  EXPECT_FALSE(lamp.findWatts(small, &watts, &isBroken));
  EXPECT_TRUE(watts.empty());
  EXPECT_FALSE(isBroken);
  EXPECT_TRUE(lamp.findWatts(all, &watts, nullptr));
  EXPECT_EQ(watts, Arr<double>{60});
}

TEST_F(Interface, ReadsWhatOlderVersionsStored) {
  Lamp lamp;
  lamp.m_level = 700;  // an upgrade would cut it to 100
  gfx::StoredData data = gfx::storeObject(lamp);
  gfx::StoredPart& part = data.part("OldLantern");
  EXPECT_EQ(part.version, 3);

  Owner<Lamp> read;
  ASSERT_EQ(gfx::readObject(data, &read), 0);
  EXPECT_EQ(read->m_level, 700);
  EXPECT_EQ(read->m_upgrades, 0);

  // Turns the stored part into one of version 1, with the old fields in place of the level.
  part.version = 1;
  part.remove("m_level");
  part.set("m_brightness", 0.8);
  part.set("m_isDark", true);
  Owner<Bulb> oldBulb(new Bulb);
  oldBulb->m_watts = 25;
  part.set("m_oOldBulb", oldBulb);
  ASSERT_EQ(gfx::readObject(data, &read), 0);
  // The three upgrades of single fields count themselves; upgrade_2_() and upgrade_any_() don't.
  EXPECT_EQ(read->m_upgrades, 3);
  EXPECT_EQ(read->m_level, 90);  // (8 + version 1) * 10
  EXPECT_FALSE(read->m_isOn);
  EXPECT_EQ(read->m_bulb.m_watts, 25);
}

TEST_F(Interface, DescribesItsClassesToTheHost) {
  VerifyFieldProperties event;
  VerifyFieldProperties::getDispatcherStatic().raise(event);
  std::string described;
  for (VerifyFieldProperties::OrlixClass const& c : event.classes())
    if (c.cls == Lamp::s_GetARunTimeClass() || c.cls == Bulb::s_GetARunTimeClass())
      described += AString::format("%s %s %d%d%d %d/%d;", c.cls->getName(), c.definitionFile, c.isPlain, c.hasLayout,
                                   c.isGenerated, int(c.dataSize), int(c.size))
                       .toUtf8();
  // Bulb's data are a double and a bool, 8 + 1 = 9 bytes, padded to 16.
  EXPECT_EQ(described, "Bulb gensrc/lamp 011 9/16;Lamp gensrc/lamp 001 0/" + std::to_string(sizeof(Lamp)) + ";");
}
