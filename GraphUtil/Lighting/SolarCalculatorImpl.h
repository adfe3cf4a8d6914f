#pragma once
#include "platform/foundation/AString.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/XYZ.h"
#include <ctime>

// Where the sun stands: from a place and a time, or set by hand.
class SolarCalculatorImpl {
public:
  static constexpr double DEG_2_RAD = gfx::degree;
  static constexpr double RAD_2_DEG = 180 / gfx::halfTurn;

  SolarCalculatorImpl() = default;  // now, at 0 degrees north and east
  // longitude and latitude are in radians
  SolarCalculatorImpl(double longitude, double latitude, double timeZone, std::time_t time, double northDirection,
                      bool useDST)
    : m_longitude(longitude * RAD_2_DEG), m_latitude(latitude * RAD_2_DEG), m_timeZone(timeZone),
      m_northDirection(northDirection), m_time(time), m_useDST(useDST) {}

#define VALUE(Type, Name, member)           \
  Type get##Name() const { return member; } \
  void set##Name(Type value) { member = value; }
  VALUE(AString const&, LocationName, m_locationName)
  VALUE(double, Longitude, m_longitude)            // degrees, east positive
  VALUE(double, Latitude, m_latitude)              // degrees, north positive
  VALUE(double, TimeZone, m_timeZone)              // hours from universal time, east positive
  VALUE(double, NorthDirection, m_northDirection)  // radians, added to the azimuth of the sun's direction
  VALUE(std::time_t, Time, m_time)                 // read as what a clock shows here, and taken for one of that place
  VALUE(bool, UseDST, m_useDST)                    // the time is an hour ahead
  VALUE(bool, UseOldCameraLighting, m_useOldCameraLighting)  // this and the next are the application's
  VALUE(bool, UseAngles, m_useAngles)

  // From these values. A place that isn't on earth or a time without a date is reported, and the results stay.
  void calculate();

  VALUE(double, Azimuth, m_azimuth)    // radians from south, positive toward west
  VALUE(double, Altitude, m_altitude)  // radians above the horizon. By night, the sun stands as at its rise or set
  // The direction in which the light travels, of length 1
  VALUE(XYZ const&, SunDirection, m_sunDirection)
#undef VALUE
  // Now, until they are calculated
  std::time_t getSunrise() const { return m_sunrise; }
  std::time_t getSunset() const { return m_sunset; }

  // Radians. The light that goes with the camera instead of the sun.
  static double getCameraLightAltitude();
  static double getCameraLightAzimuth();

private:
  std::time_t convertToTime(double hours) const;

  AString m_locationName;
  double m_longitude = 0, m_latitude = 0, m_timeZone = 0, m_northDirection = 0;
  std::time_t m_time = std::time(nullptr);
  bool m_useOldCameraLighting = false, m_useDST = false, m_useAngles = false;
  double m_azimuth = 0, m_altitude = 0;
  std::time_t m_sunrise = std::time(nullptr), m_sunset = m_sunrise;
  XYZ m_sunDirection;
};
