/*
 * Declares two small classes that exercise the features of an interface definition. Lamp pairs
 * public methods with private ones ending in an underscore, which do the work once arguments are
 * checked. The upgrade methods turn fields of older versions into today's: first those for single
 * fields, then the one for a version, then the one for any version.
 */
#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

class ClassUpgradeContext;

// Classes with all that an interface definition can say.
class Bulb {
public:
  DECLARE_VALUE_CLASS(Bulb);
  double m_watts = 60;
  bool m_isBroken = false;
};

class Lamp : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Lamp);
  Lamp() = default;
  explicit Lamp(Lighting::Enum lighting);
  void configure(Lighting::Enum lighting, Bulb const* bulb, int level, Bulb const* spare);
  void setName(AString name);
  int getLevel() const;
  void failAs(int kind);
  void failInBody(int kind);
  bool operator==(Lamp const& other) const;
  bool findWatts(double const range[2], Arr<double>* watts, bool* isBroken) const;

  AString m_name;
  Bulb m_bulb;
  Lighting::Enum m_lighting = Lighting::InteriorSun;
  int m_level = 0;
  bool m_isOn = true;
  int m_upgrades = 0;  // how often an upgrade ran; not stored

private:
  void configure_(Lighting::Enum lighting, Bulb const* bulb, int level, Bulb const* spare);
  void setName_(AString name) { m_name = std::move(name); }
  void failAs_(int kind);
  bool findWatts_(double const range[2], Arr<double>* watts, bool* isBroken) const;
  bool isOn_() const { return m_isOn; }
  void upgrade_m_brightness_(double const& brightness, ClassUpgradeContext const& context);
  void upgrade_m_isDark_(bool const& isDark, ClassUpgradeContext const&) {
    m_isOn = !isDark;
    ++m_upgrades;
  }
  void upgrade_m_oOldBulb_(Owner<Bulb> const& bulb, ClassUpgradeContext const&) {
    // An old lamp may have stored no bulb; the default one then stays.
    if (bulb) m_bulb = *bulb;
    ++m_upgrades;
  }
  // Needs the level that upgrade_m_brightness_() has set: 9 becomes 90.
  void upgrade_2_() { m_level *= 10; }
  void upgrade_any_() {
    // Comes last, so that it also caps what the multiplication yields.
    if (m_level > 100) m_level = 100;
  }
};
