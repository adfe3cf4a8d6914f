/*
 * Turns a place, a time zone and a time into the sun's position, the direction of its light, and
 * sunrise and sunset. The calculation checks its input, builds a model of that one day in radians
 * and hours, and finds sunrise and sunset before the position, because the night case compares
 * against them. The model counts solar time from the sun's lowest point; a single offset links it
 * with the clock.
 */
#include "GraphUtil/Lighting/SolarCalculatorImpl.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;
constexpr double hours = 12 / pi;  // in which the sky turns by a radian

// How the sun moves across the sky of a place on one day. Angles in radians, times in hours.
class SunPositionModel {
public:
  SunPositionModel(double latitude, double longitude, double timeZone, int month, int day, bool useDST)
    : m_latitude(std::clamp(latitude, -pi / 2, pi / 2)) {
    int const j = dayOfYear(month, day);
    m_declination = 0.4093 * std::sin(2 * pi * (j - 81) / 368);
    // the earth's path is no circle
    double const correction = 0.17 * std::sin(4 * pi * (j - 80) / 373) - 0.129 * std::sin(2 * pi * (j - 8) / 355);
    // At 7.5 degrees east in zone +1 this is -7.5 degrees: the sun runs half an hour behind the
    // clock. The remainder keeps places near the date line from being off by a whole day, as with
    // -180 degrees in zone +12.
    double const fromMeridian = std::remainder(longitude - timeZone / hours, 2 * pi);
    m_solarMinusClock = correction + fromMeridian * hours - (useDST ? 1 : 0);
    double const tangents =
        std::sin(m_declination) * std::sin(m_latitude) / (std::cos(m_declination) * std::cos(m_latitude));
    // On the equator the quotient is 0 and half the night is pi / 2, or 6 hours. Near the poles it
    // can leave -1 to 1, where acos would give NaN.
    m_halfNight = std::acos(std::clamp(tangents, -1.0, 1.0));  // 0: the sun doesn't set; pi: it doesn't rise
  }
  double sunrise() const { return m_halfNight * hours - m_solarMinusClock; }
  double sunset() const { return (2 * pi - m_halfNight) * hours - m_solarMinusClock; }

  // From south, positive toward west; above the horizon
  void getPosition(double time, double* azimuth, double* altitude) const {
    double const turned = (time + m_solarMinusClock) / hours;
    double const sinD = std::sin(m_declination), cosD = std::cos(m_declination), sinL = std::sin(m_latitude),
                 cosL = std::cos(m_latitude);
    *altitude = std::asin(std::clamp(sinD * sinL - cosD * cosL * std::cos(turned), -1.0, 1.0));
    *azimuth = std::atan2(-cosD * std::sin(turned), -(sinL * cosD * std::cos(turned) + cosL * sinD));
  }

private:
  static int dayOfYear(int month, int day) {  // 1 to 365: a leap day is one with the day before it
    constexpr int daysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};
    // February 29 gives 31 + 29 = 60, cut to 59, the number of February 28.
    return std::min(daysBefore[month - 1] + day, daysBefore[month]);
  }

  double m_latitude, m_declination, m_solarMinusClock, m_halfNight;
};

// The margin admits 90 or 180 degrees with a rounding error from radians. NaN fails the comparison
// and so counts as outside.
bool isWithin(double value, double limit) { return std::abs(value) <= limit * (1 + 1e-9); }

}

void SolarCalculatorImpl::calculate() {
  if (!isWithin(m_longitude, 180)) return dbgWarn(8, "GraphUtil/SolarCalculatorImpl", "m_longitude is Out of Range");
  if (!isWithin(m_latitude, 90)) return dbgWarn(8, "GraphUtil/SolarCalculatorImpl", "m_latitude is Out of Range");
  if (!std::isfinite(m_timeZone)) return dbgWarn(8, "GraphUtil/SolarCalculatorImpl", "m_timeZone is Out of Range");
  std::tm local{};
  if (!localtime_r(&m_time, &local)) return dbgWarn(8, "GraphUtil/SolarCalculatorImpl", "m_time is Out of Range");
  SunPositionModel const path(m_latitude * pi / 180, m_longitude * pi / 180, m_timeZone, local.tm_mon + 1,
                              local.tm_mday, m_useDST);
  m_sunrise = convertToTime(path.sunrise());
  m_sunset = convertToTime(path.sunset());

  constexpr double minute = 1.0 / 60;
  double time = local.tm_hour + local.tm_min * minute;
  path.getPosition(time, &m_azimuth, &m_altitude);
  if (m_altitude <= 0) {  // where the sun sets after midnight, both times lie on the wrong side of the day
    // Moves a minute into the day, so that the sun stands just above the horizon instead of on it.
    if (m_time <= m_sunrise) time = path.sunrise() + minute;
    if (m_time >= m_sunset) time = path.sunset() - minute;
    path.getPosition(time, &m_azimuth, &m_altitude);
  }
  double const direction = m_azimuth + m_northDirection;
  // With a direction of 0 and an altitude of 30 degrees this is about (0, 0.87, -0.5): light from
  // the south travels north and down.
  m_sunDirection = {std::sin(direction) * std::cos(m_altitude), std::cos(direction) * std::cos(m_altitude),
                    -std::sin(m_altitude)};
}

// On the day of m_time
std::time_t SolarCalculatorImpl::convertToTime(double hoursOfDay) const {
  // -0.5 hours gives -1 day and becomes 23:30, still on the date of m_time.
  double const days = std::floor(hoursOfDay / 24);
  if (days != 0) dbgWarn(8, "GraphUtil/SolarCalculatorImpl", "Hour are out of [0-24)");
  int const seconds = int((hoursOfDay - 24 * days) * 3600);
  std::tm local{};
  localtime_r(&m_time, &local);
  local.tm_hour = seconds / 3600;
  local.tm_min = seconds / 60 % 60;
  local.tm_sec = seconds % 60;
  // Lets mktime decide on daylight saving for the new hour, which may differ from that of m_time
  // on the day the clocks change.
  local.tm_isdst = -1;
  return std::mktime(&local);
}

double SolarCalculatorImpl::getCameraLightAltitude() {
  return (DebugModes::GfxUseCameraLight13535.isOn() ? 35 : 10) * DEG_2_RAD;
}
double SolarCalculatorImpl::getCameraLightAzimuth() {
  return (DebugModes::GfxUseCameraLight13535.isOn() ? 135 : 200) * DEG_2_RAD;
}
