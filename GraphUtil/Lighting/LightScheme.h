#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/objects/AObject.h"

enum LightSchemeEntryType : int { LightSchemeEntry_Light = 0, LightSchemeEntry_Group = 1 };

// Whether a light or a group of lights is on, and how far it is dimmed: from 0, dark, to 1. Nothing is checked.
class LightSchemeEntry {
public:
  DECLARE_VALUE_CLASS(LightSchemeEntry);
  CLASS_ALLOCATION;
  LightSchemeEntry() = default;
  LightSchemeEntry(LightSchemeEntryType type, bool on, double dimmer, ElementId groupId)
    : m_dimmer(dimmer), m_groupId(groupId), m_type(type), m_on(on) {}
  bool operator==(LightSchemeEntry const&) const = default;
  bool isEqual(LightSchemeEntry const& other) const { return *this == other; }

  static constexpr double getMinDimmer() { return 0; }
  static constexpr double getMaxDimmer() { return 1; }
  double getDimmer() const { return m_dimmer; }
  void setDimmer(double dimmer) { m_dimmer = dimmer; }
  ElementId getGroupId() const { return m_groupId; }  // -1: in none
  void setGroupId(ElementId id) { m_groupId = id; }
  LightSchemeEntryType getType() const { return m_type; }
  void setType(LightSchemeEntryType type) { m_type = type; }
  bool getOn() const { return m_on; }
  void setOn(bool on) { m_on = on; }

private:
  double m_dimmer = 0;
  ElementId m_groupId;
  LightSchemeEntryType m_type = LightSchemeEntry_Light;
  bool m_on = false;
};

// The artificial lights of a rendered view: entries by the ids of lights and of groups. Two more ids stand above all
// lights that are in a group, and above all others.
class LightScheme {
public:
  DECLARE_VALUE_CLASS(LightScheme);
  CLASS_ALLOCATION;
  static constexpr ElementId GROUPED_ROOT_ID{-2}, UNGROUPED_ROOT_ID{-3};
  using Entries = crs::Map<ElementId, LightSchemeEntry>;

  bool isLightOn(ElementId light, double* dimmer) const;  // an unlisted one is on, with dimmer 1. dimmer may be null

  LightSchemeEntry const* getLightSchemeEntry(ElementId id) const { return m_lightSchemeEntries.get(id); }  // or null
  LightSchemeEntry* getLightSchemeEntryForWrite(ElementId id) { return m_lightSchemeEntries.get(id); }
  void setLightSchemeEntry(ElementId id, LightSchemeEntry const& entry) { m_lightSchemeEntries[id] = entry; }
  bool removeLightSchemeEntry(ElementId id) { return m_lightSchemeEntries.erase(id) > 0; }  // false: there was none
  // These make the entry when it is missing, switched on
  LightSchemeEntry* getLSEOfGroupedRootForWrite() { return getRootForWrite(GROUPED_ROOT_ID); }
  LightSchemeEntry* getLSEOfUnGroupedRootForWrite() { return getRootForWrite(UNGROUPED_ROOT_ID); }
  Entries const& getLightSchemeMap() const { return m_lightSchemeEntries; }
  Entries& getLightSchemeMapForWrite() { return m_lightSchemeEntries; }
  bool isEmpty() const { return m_lightSchemeEntries.empty(); }
  bool isEqual(LightScheme const& other) const { return m_lightSchemeEntries == other.m_lightSchemeEntries; }

private:
  LightSchemeEntry* getRootForWrite(ElementId id);
  Entries m_lightSchemeEntries;
};
