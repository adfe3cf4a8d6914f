#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

// Which shadows a view shows: those where surfaces meet, and those that the sun casts.
class ViewDisplayShadows {
public:
  DECLARE_VALUE_CLASS(ViewDisplayShadows);
  CLASS_ALLOCATION;
  bool operator==(ViewDisplayShadows const& other) const = default;

  bool getAmbientShadows() const { return m_ambientShadows; }
  void setAmbientShadows(bool on) { m_ambientShadows = on; }
  bool getCastShadows() const { return m_castShadows; }
  void setCastShadows(bool on) { m_castShadows = on; }

private:
  friend class ViewDisplayMgr;  // reads shadows of older models
  bool m_ambientShadows = false;
  bool m_castShadows = false;
};
