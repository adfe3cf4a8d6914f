#pragma once
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"

// Stored classes for the tests of the object store: first a small building, then one class with every kind of member.

class Handle : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Handle);
  double m_length = 0.4;
};

class Wall;

class Opening : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Opening);
  virtual double area() const = 0;
protected:
  double m_width = 3;
};

class Door : public Opening {
public:
  DECLARE_RUNTIME_CLASS(Door);
  double area() const override { return m_width * 7; }
  double m_angle = 0;  // radians. Degrees up to version 3; up to version 2 only "m_isOpen"
  Owner<Handle> m_handle;
  Wall const* m_wall = nullptr;
};

class Wall : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Wall);
  OwnerArr<Opening> m_openings;
};

class Finish {  // a value with a version of its own
public:
  DECLARE_VALUE_CLASS(Finish);
  auto operator<=>(Finish const&) const = default;
  int m_colour = 0;
  AString m_name;  // up to version 1 "m_number"
};

class Room : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Room);
  enum Use : short { Living, Working };
  bool m_isHeated = true;
  Use m_use = Living;
  std::uint8_t m_storey = 0;
  float m_height = 8;
  double m_box[2][3] = {};
  Arr<double[3]> m_corners;
  Arr<bool> m_doorsOpen;
  gfx::InlineArr<int, 2> m_numbers;
  XYZ m_centre;
  Trf m_placement;
  Outline m_outline;
  GUIDvalue m_guid;
  ElementId m_level;
  AString m_name;
  Finish m_floor;
  Owner<Finish> m_ceiling;
  Arr<Finish> m_walls;
  AString m_labels[2];
  crs::Set<Finish> m_samples;
  crs::Map<ElementId, AString> m_notes;
  OwnerArr<Handle> m_handles;  // its positions mean something
  Handle* m_favourites[2] = {};
  int m_cache = 0;   // not stored
  int m_number = 0;  // not copied
  int m_colour = 0;  // not compared
};

class Link : public AObject {  // deletes its chain in a loop
public:
  DECLARE_RUNTIME_CLASS(Link);
  ~Link() override {
    while (m_next) m_next = Owner<Link>(m_next->m_next.release());
  }
  Owner<Link> m_next;
  Owner<Link> m_inner;
};

// only has a name
class Marker : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Marker);
  explicit Marker(int) {}
};
