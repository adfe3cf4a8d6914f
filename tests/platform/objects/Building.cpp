/*
 * Describes to the storage system the members of the classes used by the object tests. Each block
 * fills a list with the base class, a version where there is one, and pairs of a name and a member
 * pointer. Entries for removed members and upgrades carry older data over to the present layout.
 */
#include "tests/platform/objects/Building.h"
#include <numbers>

DEFINE_STORED_CLASS(Handle) {
  list.base<AObject>();
  list.version(1);
  list.member("m_length", &Handle::m_length);
}
DEFINE_STORED_CLASS(Opening) {
  list.base<AObject>();
  list.version(1);
  list.member("m_width", &Opening::m_width);
}
DEFINE_STORED_CLASS(Wall) {
  list.base<AObject>();
  list.version(1);
  list.member("m_openings", &Wall::m_openings);
}

DEFINE_STORED_CLASS(Door) {
  list.base<Opening>();
  list.version(4);
  list.member("m_angle", &Door::m_angle);
  list.member("m_handle", &Door::m_handle);
  list.reference("m_wall", &Door::m_wall);
  // The old flag becomes an angle in degrees, and the upgrade below turns degrees into radians. An
  // open door ends at pi / 2 only if this function runs before the upgrade.
  list.removed<bool>("m_isOpen", [](Door& door, bool isOpen) { door.m_angle = isOpen ? 90 : 0; });
  list.upgrade(3, [](Door& door) { door.m_angle *= std::numbers::pi / 180; });
}

DEFINE_STORED_CLASS(Finish) {
  list.version(2);
  list.member("m_colour", &Finish::m_colour);
  list.member("m_name", &Finish::m_name);
  // No member is left to point to, so the name and type given here are all that identifies the old
  // value. A number 12 becomes the name "Finish 12".
  list.removed<int>("m_number",
                    [](Finish& finish, int number) { finish.m_name = AString::format("Finish %d", number); });
}

DEFINE_STORED_CLASS(Room) {
  using gfx::Mark;
  list.base<AObject>();
  list.member("m_isHeated", &Room::m_isHeated);
  list.member("m_use", &Room::m_use);
  list.member("m_storey", &Room::m_storey);
  list.member("m_height", &Room::m_height);
  list.member("m_box", &Room::m_box);
  list.member("m_corners", &Room::m_corners);
  list.member("m_doorsOpen", &Room::m_doorsOpen);
  list.member("m_numbers", &Room::m_numbers);
  list.member("m_centre", &Room::m_centre);
  list.member("m_placement", &Room::m_placement);
  list.member("m_outline", &Room::m_outline);
  list.member("m_guid", &Room::m_guid);
  list.member("m_level", &Room::m_level);
  list.member("m_name", &Room::m_name);
  list.member("m_floor", &Room::m_floor);
  list.member("m_ceiling", &Room::m_ceiling);
  list.member("m_walls", &Room::m_walls);
  list.member("m_labels", &Room::m_labels);
  list.member("m_samples", &Room::m_samples);
  list.member("m_notes", &Room::m_notes);
  list.member("m_handles", &Room::m_handles, Mark::KeepEmpty);
  list.reference("m_favourites", &Room::m_favourites);
  list.member("m_cache", &Room::m_cache, Mark::NotStored);
  // Marks are flags and can be combined; members listed without one get the default treatment.
  list.member("m_number", &Room::m_number, Mark::NotCopied | Mark::NotCompared);
  list.member("m_colour", &Room::m_colour, Mark::NotCompared);
}

DEFINE_STORED_CLASS(Link) {
  list.base<AObject>();
  list.member("m_next", &Link::m_next, gfx::Mark::NextInChain);
  list.member("m_inner", &Link::m_inner);
}

// Marker is registered without a member list, unlike the classes above.
DEFINE_RUNTIME_CLASS(Marker, AObject);
