/*
 * Checks what becomes of data stored by older versions of a class: which upgrades run, in which
 * order, and what happens to removed members. The upgrades of three small classes add their names
 * to the shared string steps, so one comparison shows the whole order; the fixture empties it
 * before each test. A test stores a Machine, makes its parts look old and reads them back. One
 * upgrade of Machine throws on purpose, so each successful read also leaves a warning in host.
 */
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include <stdexcept>

using namespace gfx;

namespace {

std::string steps;  // which upgrades ran

class Piece : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Piece);
  int m_number = 0;
};

struct Screw {
  DECLARE_VALUE_CLASS(Screw);
  int size = 0;
  Owner<Piece> nut;  // nothing owns one since version 2
};

class Machine : public Piece {
public:
  DECLARE_RUNTIME_CLASS(Machine);
  Owner<Piece> m_piece;
  Piece* m_chosen = nullptr;
  Screw m_screw;
  bool m_takesSpares = true;
};

DEFINE_STORED_CLASS(Screw) {
  list.version(2);
  list.member("size", &Screw::size);
  list.member("nut", &Screw::nut);
  list.upgrade(1, [](Screw& screw) {
    steps += "screw " + std::to_string(screw.size) + ", ";
    screw.nut = nullptr;
  });
}

DEFINE_STORED_CLASS(Piece) {
  list.base<AObject>();
  list.version(3);
  list.member("m_number", &Piece::m_number);
  // Gets the old value though the class has no such member any more, and runs only when the data
  // still holds one.
  list.removed<int>("m_weight", [](Piece& piece, int weight) { steps += "weight " + std::to_string(weight) + ", "; });
  // Data of version 2 is past this step, so its word must not appear in steps.
  list.upgrade(1, [](Piece&) { steps += "never, "; });
  // The top-level object is the one being read, so a Piece owned by the Machine names the Machine
  // too.
  list.upgrade(2, [](Piece& piece, ClassUpgradeContext const& context) {
    steps += "piece " + std::to_string(piece.m_number) + " v" + std::to_string(context.getStoredVersion()) + " in " +
             context.getTopLevelObject()->debugGetClassName() + ", ";
  });
}

DEFINE_STORED_CLASS(Machine) {
  list.base<Piece>();
  // Parts are found as "Device" in the data, while reports use the name Machine.
  list.storedName("Device");
  list.member("m_piece", &Machine::m_piece);
  list.reference("m_chosen", &Machine::m_chosen);
  list.member("m_screw", &Machine::m_screw);
  list.member("m_takesSpares", &Machine::m_takesSpares);
  // m_takesSpares has been read by now. A spare that isn't moved out doesn't stay.
  list.removed<Owner<Piece>>("m_spare", [](Machine& machine, Owner<Piece>& spare) {
    if (machine.m_takesSpares) machine.m_piece = std::move(spare);
  });
  // The failure costs only a warning: the step after it still runs and the object is still read.
  list.upgrade(anyVersion, [](Machine&) {
    steps += "any, ";
    throw std::runtime_error("broken");
  });
  // The data remembers this step under its identifier. Taking that out of the part makes the step
  // run, and storing again puts it back.
  list.upgradeOnce("{F7E4A9BA-0000}", [](Machine&) { steps += "once"; });
}

class UpgradeTest : public HostTest {
protected:
  UpgradeTest() {
    steps.clear();
    machine.m_number = 1;
    machine.m_piece = new Piece;
    machine.m_piece->m_number = 2;
    machine.m_chosen = machine.m_piece.get();
    machine.m_screw.nut = new Piece;
  }
  static constexpr char const* warning = "8 platform/ObjectStore: An upgrade of Machine failed: broken\n";
  Machine machine;
};

TEST_F(UpgradeTest, RunsInOrder) {
  StoredData data = storeObject(machine);
  // The first Piece part is the machine's own base, the second belongs to m_piece.
  data.part("Piece").version = 2;
  data.part("Piece").set("m_weight", 7);
  data.part("Piece", 1).version = 2;
  data.part("Screw").version = 1;
  EXPECT_TRUE(data.part("Device").remove("{F7E4A9BA-0000}"));
  Owner<Machine> read;
  EXPECT_EQ(readObject(data, &read), ErrNone);
  EXPECT_FALSE(read->m_screw.nut);
  // What the machine owns or embeds is upgraded before the machine itself, whose base class then
  // comes before its own steps.
  EXPECT_EQ(steps, "piece 2 v2 in Machine, screw 0, weight 7, piece 1 v2 in Machine, any, once");
  EXPECT_EQ(host.takeReports(), warning);

  steps.clear();
  EXPECT_EQ(readObject(storeObject(*read), &read), ErrNone);
  // Everything has the current version now and the single step is remembered, so only the step for
  // any version runs again.
  EXPECT_EQ(steps, "any, ");
  EXPECT_EQ(host.takeReports(), warning);
}

// A removed member may own an object that others refer to. It stays when the upgrade takes it out; else nothing refers
// to it any more.
TEST_F(UpgradeTest, MovesRemovedObjects) {
  for (bool const takesSpares : {true, false}) {
    machine.m_takesSpares = takesSpares;
    StoredData data = storeObject(machine);
    // The piece that m_chosen refers to now hangs on the removed member.
    EXPECT_TRUE(data.part("Device").rename("m_piece", "m_spare"));
    Owner<Machine> read;
    EXPECT_EQ(readObject(data, &read), ErrNone);
    EXPECT_EQ(bool(read->m_piece), takesSpares);
    // Both lead to the same piece or both are null.
    EXPECT_EQ(read->m_chosen, read->m_piece.get());
    EXPECT_EQ(host.takeReports(), warning);
  }
}

TEST_F(UpgradeTest, ADamagedRemovedMemberCostsOnlyItsUpgrade) {
  StoredData data = storeObject(machine);
  // A text can't become the int that the removed member asks for. Its upgrade is skipped, but the
  // object is read.
  data.part("Piece").set("m_weight", AString("heavy"));
  Owner<Machine> read;
  EXPECT_EQ(readObject(data, &read), ErrNone);
  EXPECT_EQ(steps, "any, ");
  EXPECT_EQ(
      host.takeReports(),
      std::string("5 platform/ObjectStore: Removed member Piece.m_weight is ignored: a number is something else.\n") +
          warning);
}

// Global, because the callback captures nothing.
int loads = 0;
TEST_F(UpgradeTest, TellsWhenADocumentIsLoaded) {
  RegisterPreDocLoadCallback([] { ++loads; });
  beginDocumentLoad();
  EXPECT_EQ(loads, 1);
}

}
