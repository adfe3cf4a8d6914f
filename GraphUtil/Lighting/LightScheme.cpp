/*
 * Lists the stored members of a light scheme and its entries, and works out whether a light is on
 * from its own entry and those above it.
 */
#include "GraphUtil/Lighting/LightScheme.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(LightSchemeEntry) {
  list.version(2);
  list.member("m_dimmer", &LightSchemeEntry::m_dimmer);
  list.member("m_groupId", &LightSchemeEntry::m_groupId);
  list.member("m_type", &LightSchemeEntry::m_type);
  list.member("m_on", &LightSchemeEntry::m_on);
}

DEFINE_STORED_CLASS(LightScheme) {
  list.version(1);
  list.member("m_lightSchemeEntries", &LightScheme::m_lightSchemeEntries);
}

bool LightScheme::isLightOn(ElementId light, double* dimmer) const {
  LightSchemeEntry const* const entry = getLightSchemeEntry(light);
  // Written before the switches are looked at, so a light that is off reports its dimmer too.
  // Dimmers of groups aren't multiplied in.
  if (dimmer) *dimmer = entry ? entry->getDimmer() : 1;
  if (!entry) return true;
  auto const isOff = [&](ElementId id) {
    LightSchemeEntry const* const above = getLightSchemeEntry(id);
    return above && !above->getOn();
  };
  ElementId const group = entry->getGroupId();
  // A light in group 5 is dark if entry -2 or entry 5 is off; one with group -1 asks entry -3
  // alone.
  bool const isDark = group < ElementId(0) ? isOff(UNGROUPED_ROOT_ID) : isOff(GROUPED_ROOT_ID) || isOff(group);
  return !isDark && entry->getOn();
}

LightSchemeEntry* LightScheme::getRootForWrite(ElementId id) {
  LightSchemeEntry const root(LightSchemeEntry_Group, true, LightSchemeEntry::getMaxDimmer(), ElementId());
  return &m_lightSchemeEntries.insert({id, root}).first->second;  // a present one stays
}
