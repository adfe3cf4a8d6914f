/*
 * Feeds damaged bytes to the reading side of the object store and checks that they are refused, or
 * at least end in a defined state. Reading takes two steps: fromBytes turns bytes into StoredData,
 * and readObject builds objects from that. The fixture stores a wall with two doors as bytes and
 * fills a room with many kinds of member. One test flips bits and cuts the bytes, one makes random
 * changes and renews the check sum so that they get past it, and one writes bytes by hand whose
 * counts and depths lie.
 */
#include "platform/diagnostics/Log.h"
#include "tests/platform/objects/Building.h"
#include "tests/support/HostTest.h"
#include <chrono>
#include <random>
#include <sys/resource.h>

using namespace gfx;

namespace {

class DamageTest : public testing::Test {
protected:
  DamageTest() {
    setLogHandler([](LogEntry const&) {});  // tens of thousands of warnings are expected
    Owner<Door> door(new Door);
    door->m_handle = new Handle;
    // The door refers back to its owner, so the bytes hold a plain reference besides the owning
    // links.
    door->m_wall = &wall;
    wall.m_openings.append(std::move(door));
    wall.m_openings.append(Owner<Door>(new Door));
    bytes = toBytes(storeObject(wall));

    room.m_handles.append(Owner(new Handle));
    room.m_favourites[0] = room.m_handles[0].get();
    room.m_ceiling = new Finish;
    room.m_walls.resize(2);
    room.m_notes[ElementId(1)] = "note";
    room.m_samples.insert({});
    room.m_corners.resize(2);
  }
  // The silent handler must not outlive the test that set it.
  ~DamageTest() override { setLogHandler({}); }
  Wall wall;
  Room room;
  Arr<unsigned char> bytes;
};

TEST_F(DamageTest, NoticesEveryChangedByteAndEveryCut) {
  StoredData data;
  for (int i = 0; i < bytes.size(); ++i) {
    Arr<unsigned char> damaged = bytes;
    // The remainder is taken before the shift, so the flipped bit moves along with the place: byte
    // 10 gets bit 2, the mask 4.
    damaged[i] ^= 1 << i % 8;
    EXPECT_EQ(fromBytes(damaged, &data), ErrInvalidInput);
    damaged = bytes;
    damaged.resize(i);
    EXPECT_EQ(fromBytes(damaged, &data), ErrInvalidInput);
    // The sum now fits the cut bytes, so this refusal has to come from their content.
    sealBytes(&damaged);
    EXPECT_EQ(fromBytes(damaged, &data), ErrInvalidInput);
  }
  EXPECT_TRUE(data.objects.empty());
}

// With a right check sum anything may come out, but never harm: the sanitizers watch.
TEST_F(DamageTest, SurvivesSealedDamage) {
  // The fixed seed gives the same run of changes each time; only the clock can end it earlier.
  std::minstd_rand random(1);
  // Both inputs share this one deadline.
  auto const end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  int tries = 0, objects = 0, errors = 0;
  for (Arr<unsigned char> const& good : {bytes, toBytes(storeObject(room))})
    for (int i = 0; i < 30000 && std::chrono::steady_clock::now() < end; ++i, ++tries) {
      Arr<unsigned char> damaged = good;
      // The limit is drawn anew each round. The first change is certain, the second has a chance
      // of two in three, and a fourth can't happen, as the remainder is at most 2.
      for (unsigned k = 0; k <= random() % 3; ++k) {
        // The last eight bytes are kept out, since sealBytes would write over them.
        int const place = int(random() % unsigned(damaged.size() - 8));
        // Half of the new values are below 8, where the kinds and small counts lie, so that more
        // of the damage still means something.
        if (random() % 4 > 0) damaged[place] = static_cast<unsigned char>(random() % 2 ? random() : random() % 8);
        else if (random() % 2) damaged.remove(place, std::min(int(random() % 8), damaged.size() - 8 - place));
        else damaged.insert(place, int(random() % 8));
      }
      sealBytes(&damaged);
      StoredData data;
      Owner<AObject> read;
      bool const isRead = fromBytes(damaged, &data) == ErrNone && readObject(data, &read) == ErrNone;
      isRead ? ++objects : ++errors;
      EXPECT_EQ(bool(read), isRead);
      if (isRead) storeObject(*read);  // all of it can be walked
    }
  // Of 60000 tries more than 1200 must end each way; a test where all are refused, or none, would
  // show little.
  EXPECT_GT(objects, tries / 50);
  EXPECT_GT(errors, tries / 50);
}

TEST_F(DamageTest, RefusesLyingCountsAndDeepValues) {
  // Builds whole bytes around the text: the four in front, and eight at the end as room for the
  // check sum.
  auto const read = [](std::string text) {
    Arr<unsigned char> damaged;
    for (char const c : "Gfx\1" + text + "........") damaged.append(static_cast<unsigned char>(c));
    sealBytes(&damaged);
    StoredData data;
    return fromBytes(damaged, &data);
  };
  // an object of class A with a member m
  std::string const huge = "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x7F", start("\1\1\0\1A\0\1\0\1m", 10);
  // The start with a zero value is accepted, so the refusals below are due to what follows it.
  EXPECT_EQ(read(start + std::string("\0", 1)), ErrNone);
  EXPECT_EQ(read(huge), ErrInvalidInput);
  EXPECT_EQ(read("\1" + huge), ErrInvalidInput);
  EXPECT_EQ(read(std::string("\1\1\0", 3) + huge), ErrInvalidInput);
  for (char const* const kind : {"\1\x9", "\2", "\3", "\4", "\5", "\6"})
    EXPECT_EQ(read(start + kind + huge), ErrInvalidInput);
  EXPECT_EQ(read(start + "\7"), ErrInvalidInput);

  // Writes depth - 1 lists of one item around a zero value, so depth counts that value too.
  auto const nested = [&](int depth) {
    std::string lists;
    for (int i = 1; i < depth; ++i) lists += "\3\1";
    return read(start + lists + std::string("\0", 1));
  };
  EXPECT_EQ(nested(64), ErrNone);
  EXPECT_EQ(nested(65), ErrInvalidInput);
  // A reader that went down before it checked the depth would run out of stack here.
  EXPECT_EQ(nested(1000000), ErrInvalidInput);

  auto const named = [&](int length) {
    return read(std::string("\1\1\0", 3) + char(length) + std::string(std::size_t(length), 'A') +
                std::string("\0\0", 2));
  };
  EXPECT_EQ(named(100), ErrNone);
  EXPECT_EQ(named(101), ErrInvalidInput);  // every value could repeat it

  // The peak never falls, so a difference shows only growth beyond all earlier use. Linux counts
  // it in kilobytes.
  auto const peakMegabytes = [] {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
  };
  std::string lists = start;  // each says that it holds the million bytes that follow
  // The count comes in groups of seven bits, lowest first: 64 + 4 * 128 + 61 * 16384 = 1000000.
  // Room reserved for all 63 lists at 16 bytes a value would take about 960 megabytes.
  for (int i = 1; i < 64; ++i) lists += "\3\xC0\x84\x3D";
  long const before = peakMegabytes();
  EXPECT_EQ(read(lists + std::string(1000000, '\7')), ErrInvalidInput);
  EXPECT_LT(peakMegabytes() - before, 500);
}

}
