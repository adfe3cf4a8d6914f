/*
 * Lists the members of a light that are stored, each under a fixed name, and turns two switches
 * that are no longer members into m_lightType.
 */
#include "GraphUtil/Lighting/LightData.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(LightData) {
  list.base<AObject>();
  list.version(3);
  list.member("m_position", &LightData::m_position);
  list.member("m_direction", &LightData::m_direction);
  list.member("m_angle", &LightData::m_angle);
  list.member("m_lumens", &LightData::m_lumens);
  list.member("m_fallOffAngle", &LightData::m_fallOffAngle);
  list.member("m_length", &LightData::m_length);
  list.member("m_lightType", &LightData::m_lightType);

  // Old switches say what a light is when they are off.
  list.removed<bool>("m_infiniteDistance", [](LightData& light, bool on) {
    // A switch that is on changes nothing, so m_lightType keeps its value.
    if (!on) light.m_lightType = LightType(1);
  });
  list.removed<bool>("m_spotlight", [](LightData& light, bool on) {
    if (!on) light.m_lightType = LightType(2);
  });
}
