/*
 * Stores, copies, compares and reads objects and checks what comes back, down to the wording of
 * the reports. storeObject turns a tree of objects into StoredData; a test reads that back as it
 * is, or first alters its parts to play an old or a damaged file, and readObject builds new
 * objects from it. The fixture owns a wall with one door, while fullRoom makes a room with values
 * in nearly all its members. Reports gather in host until takeReports hands them out and empties
 * it, so a test has to fetch them before the next step whose reports it compares.
 */
#include "platform/diagnostics/DumpContext.h"
#include "tests/platform/objects/Building.h"
#include "tests/support/HostTest.h"
#include <numbers>
#include <sstream>

using namespace gfx;

namespace {

class StoreTest : public HostTest {
protected:
  StoreTest() {
    Owner<Door> door(new Door);
    door->m_handle = new Handle;
    // A reference from the owned object to its owner: after reading it must lead to the new wall,
    // after copying the door alone still to this one.
    door->m_wall = &wall;
    wall.m_openings.append(std::move(door));
  }
  // The cast is unchecked, so the wall must have a Door at its first place.
  static Door& door(Wall const& wall) { return static_cast<Door&>(*wall.m_openings[0]); }

  Wall wall;
};

// Gives members values other than their defaults, so that one lost on the way shows up. Stored,
// the room is object 0 and its two handles are objects 1 and 2; several tests rely on these
// numbers.
Owner<Room> fullRoom() {
  Owner<Room> room(new Room);
  room->m_isHeated = false;
  room->m_use = Room::Working;
  // Above 127, so that a byte taken as signed would come back wrong.
  room->m_storey = 200;
  room->m_height = 9.5f;
  // Only the last of the six numbers is set, which shows a mix-up of rows and columns.
  room->m_box[1][2] = 7;
  for (double x : {1., 2., 3.}) (*room->m_corners.extend())[0] = x;
  room->m_doorsOpen = {true, false};
  room->m_numbers.append(5);
  room->m_centre = {1, 2, 3};
  room->m_placement.t[1] = 4;
  room->m_outline = Outline({0, 0, 0}, {1, 1, 1});
  room->m_guid = GUIDvalue("{EDC9F62D-48E4-4A9E-ABB9-22C8664C012C}");
  room->m_level = ElementId(311);
  room->m_name = "Küche";
  room->m_floor.m_name = "Oak";
  room->m_ceiling = new Finish;
  room->m_ceiling->m_colour = 0xFFFFFF;
  room->m_walls.resize(2);
  room->m_walls[1].m_colour = 12;
  room->m_labels[1] = "second";
  room->m_samples.insert(room->m_floor);
  room->m_notes[ElementId(5)] = "five";
  room->m_handles.resize(3);  // the first place stays empty
  room->m_handles[1] = new Handle;
  room->m_handles[2] = new Handle;
  // The reference leads to an object the room itself owns, so a copy or a room read back must have
  // it lead to its own handle.
  room->m_favourites[1] = room->m_handles[2].get();
  // These three members are left out of storing, copying and comparing in turn; without values of
  // their own the tests couldn't tell.
  room->m_cache = 1;
  room->m_number = 2;
  room->m_colour = 3;
  return room;
}

TEST_F(StoreTest, ReadsAnOldDoor) {
  StoredData old = storeObject(wall);
  StoredPart& part = old.part("Door");
  // The version and the members have to be changed together, as the version decides which upgrades
  // run on the part.
  part.version = 2;
  part.remove("m_angle");
  part.set("m_isOpen", true);

  Owner<Wall> read;
  ASSERT_EQ(readObject(old, &read), ErrNone);
  // An open door is at a right angle, 90 degrees, which is pi / 2 in the radians of today.
  EXPECT_NEAR(door(*read).m_angle, std::numbers::pi / 2, 1e-12);
  EXPECT_EQ(door(*read).m_wall, read.get());
  EXPECT_TRUE(door(*read).m_handle);
}

TEST_F(StoreTest, PrintsAndDumps) {
  // Objects are numbered from the root, owners before what they own, and within an object the base
  // class comes before the derived one.
  std::string const lines =
      "#0 Wall v1, m_openings [owns #1]\n"
      "#1 Opening v1, m_width 3; Door v4, m_angle 0, m_handle owns #2, m_wall -> #0\n"
      "#2 Handle v1, m_length 0.4\n";
  std::ostringstream printed, dumped;
  printed << storeObject(wall);
  EXPECT_EQ(printed.str(), lines);
  // Both contexts write to one stream, so the check at the end sees both texts in a row: the plain
  // one gives just the class name, the one of depth 1 the stored lines too.
  ADumpContext brief(dumped), verbose(dumped, 1);
  wall.dump(brief);
  Handle().dump(verbose);
  EXPECT_EQ(dumped.str(), "Wall\nHandle\n  #0 Handle v1, m_length 0.4\n");
}

TEST_F(StoreTest, KeepsEveryKindOfMember) {
  Owner<Room> const room = fullRoom();
  StoredData const stored = storeObject(*room);
  StoredData back;
  Owner<AObject> read;  // a base class will do
  ASSERT_EQ(fromBytes(toBytes(stored), &back), ErrNone);
  // Equality of the stored form is checked before any object is built, which tells a fault in the
  // bytes from one in reading.
  EXPECT_EQ(back, stored);
  ASSERT_EQ(readObject(back, &read), ErrNone);

  Room& same = dynamic_cast<Room&>(*read);
  // m_cache isn't stored, so it has its default here. It is compared, though, and has to be set by
  // hand before sameMembers can hold.
  EXPECT_EQ(same.m_cache, 0);
  same.m_cache = 1;
  // Differs from the 3 in the room, yet must not count.
  same.m_colour = 99;
  EXPECT_TRUE(sameMembers(same, *room));
  EXPECT_EQ(same.m_favourites[0], nullptr);
  EXPECT_EQ(same.m_favourites[1], same.m_handles[2].get());
  EXPECT_EQ(same.m_name, "Küche");
  EXPECT_EQ(same.m_corners[2][0], 3);
  EXPECT_EQ(*same.m_notes.get(ElementId(5)), "five");
  // One number deep in a list is enough to make the rooms differ, so the comparison above wasn't
  // true for lack of looking.
  same.m_walls[1].m_colour = 13;
  EXPECT_FALSE(sameMembers(same, *room));
}

TEST_F(StoreTest, CopiesATree) {
  Owner<Room> const room = fullRoom();
  Handle outside;
  // This handle isn't part of the room's tree. The copy must go on referring to it, while the
  // other favourite moves to the copied handle.
  room->m_favourites[0] = &outside;
  Owner<Room> const copy = copyObject(room.get());
  // Holds although m_number is 2 in the room and 0 in the copy: a member that isn't copied doesn't
  // make the two differ.
  EXPECT_TRUE(sameMembers(*copy, *room));
  // The cache is copied though it isn't stored; the two rules are independent.
  EXPECT_EQ(copy->m_cache, 1);
  EXPECT_EQ(copy->m_number, 0);
  EXPECT_EQ(copy->m_favourites[0], &outside);
  EXPECT_EQ(copy->m_favourites[1], copy->m_handles[2].get());
  EXPECT_NE(copy->m_handles[2].get(), room->m_handles[2].get());

  Owner<Opening> const opening = copyObject<Opening>(wall.m_openings[0].get());  // of the object's own class
  EXPECT_EQ(dynamic_cast<Door&>(*opening).m_wall, &wall);
  EXPECT_EQ(copyObject(room->m_ceiling.get())->m_colour, 0xFFFFFF);
  EXPECT_FALSE(copyObject<Wall>(nullptr));
}

// What an old file may hold in the place of a member.
TEST_F(StoreTest, ConvertsOldValues) {
  Owner<Room> const room = fullRoom();
  StoredData old = storeObject(*room);
  StoredPart& part = old.part("Room");
  // An int may fill a byte as long as it fits; the next test has 256 refused.
  part.set("m_storey", -0);
  // A whole number may become a floating one, but not the other way round: 1.0 for m_storey is
  // refused below.
  part.set("m_height", 12);
  part.set("m_level", std::int64_t(-2000011));
  part.set("m_use", Room::Use(77));                   // enumerations take any number that fits
  // This must come before the next line, which empties m_floor.
  part.setValue("m_ceiling", *part.find("m_floor"));  // an embedded value became an owned one,
  part.setValue("m_floor", {});                       // and an owned one that was null an embedded one
  part.remove("m_name");
  // A member the class doesn't know is passed over without a report.
  part.set("m_madeUp", 5);
  // With m_floor emptied, the parts of class Finish are, from 0 on, the ceiling, the two walls and
  // the sample. So 1 is the first wall and 3 the sample. Both keep their place in the order, as
  // only their members change.
  for (StoredPart* finish : {&old.part("Finish", 1), &old.part("Finish", 3)}) {
    finish->version = 1;
    finish->remove("m_name");
    finish->set("m_number", 12);
    EXPECT_EQ(finish->get<int>("m_number"), 12);
    // A number that isn't there reads as 0 instead of failing.
    EXPECT_EQ(finish->get<int>("m_none"), 0);
  }

  Owner<Room> read;
  ASSERT_EQ(readObject(old, &read), ErrNone);
  EXPECT_EQ(read->m_storey, 0);
  EXPECT_EQ(read->m_height, 12);
  EXPECT_EQ(read->m_level, ElementId(-2000011));
  EXPECT_EQ(int(read->m_use), 77);
  EXPECT_EQ(read->m_ceiling->m_name, "Oak");
  // A null where a value is embedded leaves that value at its default.
  EXPECT_EQ(read->m_floor, Finish());
  EXPECT_EQ(read->m_name, AString());
  // The upgrade from version 1 makes the name out of the old number, here 12.
  EXPECT_EQ(read->m_walls[0].m_name, "Finish 12");
  EXPECT_EQ(read->m_samples.begin()->m_name, "Finish 12");
}

// Each case damages a freshly stored room in one way and names the reason that the report has to
// give. Besides the error, reading must leave the caller's object alone.
TEST_F(StoreTest, RefusesWhatCantBeRight) {
  Owner<Room> const room = fullRoom();
  struct {
    // A plain function pointer, so the lambdas can't capture anything and work on the data alone.
    void (*damage)(StoredData&);
    char const* reason;
  } const cases[] = {
      {[](StoredData& d) { d.objects.clear(); }, "there is no object"},
      {[](StoredData& d) { d.objects[1].clear(); }, "an object has no class"},
      {[](StoredData& d) { d.objects[0] = d.objects[1]; }, "it is a Handle"},
      {[](StoredData& d) { d.part("Handle").version = 2; }, "its Handle is of a newer version"},
      {[](StoredData& d) { d.part("Room").set("m_storey", AString("x")); },
       "Room.m_storey: a number is something else"},
      {[](StoredData& d) { d.part("Room").set("m_storey", 256); }, "Room.m_storey: a number is out of range"},
      {[](StoredData& d) { d.part("Room").set("m_storey", 1.0); }, "Room.m_storey: a number is out of range"},
      {[](StoredData& d) { d.part("Room").set("m_height", 1e300); }, "Room.m_height: a number is out of range"},
      {[](StoredData& d) { d.part("Room").set("m_isHeated", 2); }, "Room.m_isHeated: a bool is neither"},
      {[](StoredData& d) { d.part("Room").set("m_isHeated", char(2)); }, "Room.m_isHeated: a bool is neither"},
      {[](StoredData& d) {
         // A corner takes three numbers, so the fourth begins one that is never finished.
         d.part("Room").set("m_corners", Arr<double>{1, 2, 3, 4});
       },
       "Room.m_corners: an array has a broken item"},
      {[](StoredData& d) {
         // The box needs 2 * 3 = 6 numbers.
         d.part("Room").set("m_box", Arr<double>{1, 2, 3});
       },
       "Room.m_box: there are more or fewer numbers"},
      {[](StoredData& d) { d.part("Room").set("m_labels", Arr<AString>{"a"}); },
       "Room.m_labels: an array has another length"},
      {[](StoredData& d) { d.part("Room").set("m_notes", Arr<AString>{"a"}); },
       "Room.m_notes: a map has a key without a value"},
      {[](StoredData& d) { d.part("Room").set("m_name", 5); }, "Room.m_name: a text is something else"},
      {[](StoredData& d) { d.part("Room").set("m_floor", 5); }, "Room.m_floor: a Finish is something else"},
      {[](StoredData& d) { d.part("Room").set("m_handles", 5); }, "Room.m_handles: a list is something else"},
      {[](StoredData& d) {
         // Object 2 is already owned from the third place, and now from the second as well.
         std::get<StoredList>(d.part("Room").find("m_handles")->content)[1].content = StoredLink{2, true};
       },
       "Room.m_handles: an object has two owners"},
      {[](StoredData& d) {
         // Object 0 is the room itself. As an owned object must have a higher number than its
         // owner, owners can't form a ring.
         std::get<StoredList>(d.part("Room").find("m_handles")->content)[1].content = StoredLink{0, true};
       },
       "Room.m_handles: an owned object doesn't stand after its owner"},
      {[](StoredData& d) {
         // There are only three objects, so 9 is past the end; the report is the same as for a
         // number too low.
         std::get<StoredList>(d.part("Room").find("m_handles")->content)[1].content = StoredLink{9, true};
       },
       "Room.m_handles: an owned object doesn't stand after its owner"},
      {[](StoredData& d) { d.objects[1] = storeObject(Wall()).objects[0]; }, "Room.m_handles: an owner gets a Wall"},
      {[](StoredData& d) { d.objects[1] = storeObject(Finish()).objects[0]; },
       "Room.m_handles: a Finish can't be an object of its own"},
      {[](StoredData& d) {
         // The room exists, but a favourite has to be a Handle.
         std::get<StoredList>(d.part("Room").find("m_favourites")->content)[0].content = StoredLink{0, false};
       },
       "a reference leads to a Room"},
      {[](StoredData& d) {
         // The objects are 0 to 2, so 3 is the first number that leads nowhere.
         std::get<StoredList>(d.part("Room").find("m_favourites")->content)[0].content = StoredLink{3, false};
       },
       "Room.m_favourites: a reference leads to no object"},
  };
  for (auto const& c : cases) {
    // Stored anew for each case, so that no damage carries over to the next.
    StoredData data = storeObject(*room);
    c.damage(data);
    // The owner is filled beforehand to show that a refusal neither empties nor replaces it.
    Owner<Room> read(new Room);
    Room* const before = read.get();
    EXPECT_EQ(readObject(data, &read), ErrInvalidInput) << c.reason;
    EXPECT_EQ(read.get(), before);
    EXPECT_EQ(host.takeReports(), std::string("8 platform/ObjectStore: Stored data refused: ") + c.reason + ".\n");
  }
}

TEST_F(StoreTest, LeavesOutWhatItDoesntKnow) {
  Owner<Room> const room = fullRoom();
  StoredData data = storeObject(*room);
  // The last part of an object names its own class, the ones before it its bases. Object 2 is the
  // handle at the last place, which is also a favourite.
  data.objects[2].back().className = "Knob";
  Owner<Room> read;
  ASSERT_EQ(readObject(data, &read), ErrNone);
  EXPECT_EQ(host.takeReports(), "5 platform/ObjectStore: Objects of class Knob are left out: it is unknown.\n");
  EXPECT_EQ(read->m_handles.size(), 3);  // keeps its empty places
  EXPECT_FALSE(read->m_handles[2]);
  // The reference to the object left out becomes null instead of dangling.
  EXPECT_EQ(read->m_favourites[1], nullptr);

  // The second door remains when the first is left out, so the list goes from two items to one.
  wall.m_openings.append(Owner<Door>(new Door));
  data = storeObject(wall);
  data.objects[1].pop_back();  // an Opening: abstract. Its handle goes with it
  Owner<Wall> other;
  ASSERT_EQ(readObject(data, &other), ErrNone);
  EXPECT_EQ(host.takeReports(), "5 platform/ObjectStore: Objects of class Opening are left out: it is abstract.\n");
  EXPECT_EQ(other->m_openings.size(), 1);  // closes the gap
}

TEST_F(StoreTest, ReadsLongChainsButNoDeepNests) {
  // Builds the chain from its end: each new link takes over what there is so far and becomes the
  // first. The member pointer chooses whether the links hang on m_next or m_inner.
  auto const linked = [](Owner<Link> Link::*member, int count) {
    Owner<Link> first;
    for (int i = 0; i < count; ++i) {
      Owner<Link> link(new Link);
      (*link).*member = std::move(first);
      first = std::move(link);
    }
    return first;
  };
  Owner<Link> read;
  // One call per link could exhaust the stack at this length, so a chain along m_next must be
  // followed in a loop when stored, read, copied and deleted.
  EXPECT_EQ(readObject(storeObject(*linked(&Link::m_next, 200000)), &read), ErrNone);
  EXPECT_EQ(storeObject(*copyObject(read.get())).objects.size(), 200000u);
  // Along m_inner each link counts as a level. The outermost and 1000 within it can be read, one
  // more can't.
  EXPECT_EQ(readObject(storeObject(*linked(&Link::m_inner, 1001)), &read), ErrNone);
  EXPECT_EQ(host.takeReports(), "");

  // Storing comes first and only warns, then reading refuses, hence the two reports in this order.
  EXPECT_EQ(readObject(storeObject(*linked(&Link::m_inner, 1002)), &read), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(),
            "10 platform/ObjectStore: A Link is nested too deeply to be read again.\n"
            "8 platform/ObjectStore: Stored data refused: Link.m_inner: its objects are nested too deeply.\n");
}

TEST_F(StoreTest, WarnsOfWhatIsntStored) {
  Marker const marker(1);
  // A class without a member list gives empty data, and copying gives null. Each attempt reports
  // once, so the warning is expected twice.
  EXPECT_TRUE(storeObject(marker).objects.empty());
  EXPECT_FALSE(copyObject(&marker));
  std::string const warning =
      "8 platform/ObjectStore: A Marker can't be stored or copied: its class has no member list.\n";
  EXPECT_EQ(host.takeReports(), warning + warning);
}

TEST_F(StoreTest, KnowsClasses) {
  ARuntimeClass const* const cls = ARuntimeClass::findByName("Door");
  // There is one class object for each class, so comparing pointers is enough.
  ASSERT_EQ(cls, Door::s_GetARunTimeClass());
  EXPECT_EQ(cls->getVersion(), 4);
  EXPECT_TRUE(wall.m_openings[0]->isKindOf(Opening::s_GetARunTimeClass()));
  EXPECT_FALSE(wall.isKindOf(cls));
  // No class at all counts as a class the object isn't of.
  EXPECT_FALSE(wall.isKindOf(nullptr));
  EXPECT_EQ(Opening::getBaseClass(), AObject::s_GetARunTimeClass());
  // Opening is abstract, so there is nothing to create.
  EXPECT_EQ(Opening::createObject(), nullptr);
  Door::destroyObject(Door::createObject());
  // Destroying null is allowed.
  Door::destroyObject(nullptr);
  EXPECT_EQ(ARuntimeClass::findByName("Doors"), nullptr);
  // A value class is known at run time as well, but has no base.
  EXPECT_EQ(XYZ::s_GetARunTimeClass()->getBaseClass(), nullptr);
}

}
