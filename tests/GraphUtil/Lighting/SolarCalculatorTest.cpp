/*
 * Checks the sun's altitude, direction, rise and set against known values for places and dates.
 * The suite first fixes the process to UTC, so that at() gives the same times on any machine, and
 * calculated() runs the calculator for a latitude at longitude 0. Results only follow the inputs
 * after calculate(), which reports inputs out of range and then leaves the earlier results as they
 * are. Angles go in and come out in radians, while the tables here are in degrees.
 */
#include "GraphUtil/Lighting/SolarCalculatorImpl.h"
#include "tests/support/HostTest.h"
#include <algorithm>
#include <limits>

namespace {

constexpr double degree = SolarCalculatorImpl::DEG_2_RAD;

struct SolarCalculatorTest : HostTest {
  static void SetUpTestSuite() {
    setenv("TZ", "UTC", 1);
    // Makes the C library take up the changed TZ before mktime uses it.
    tzset();
  }
  static std::time_t at(int month, int day, int hour, int minute = 0) {
    std::tm local{};
    // Years count from 1900, so this is 2024, a leap year, which the cases on February 29 need.
    // Months count from 0, hence the - 1 below.
    local.tm_year = 124;
    local.tm_mon = month - 1;
    local.tm_mday = day;
    local.tm_hour = hour;
    local.tm_min = minute;
    // Lets mktime decide on summer time by itself. In UTC there is none, and the calculator gets
    // it through useDST instead.
    local.tm_isdst = -1;
    return std::mktime(&local);
  }
  static SolarCalculatorImpl calculated(double latitude, std::time_t time, bool useDST = false) {
    SolarCalculatorImpl sun(0, latitude * degree, 0, time, 0, useDST);
    sun.calculate();
    return sun;
  }
};

TEST_F(SolarCalculatorTest, PositionOverTheDay) {
  // Around noon the altitude is 90 minus the distance between the latitude and the sun's
  // declination, about 23.4 degrees in June: 90 - 50 + 23.4 = 63.4, and in December 90 - 50 - 23.4
  // = 16.6.
  struct {
    double latitude;
    std::time_t time;
    double altitude, east;
  } const cases[] = {{0, at(3, 22, 12), 88, 0},  // almost overhead
                     {50, at(6, 21, 12), 63.4, 0}, {50, at(12, 21, 12), 16.6, 0},
                     {50, at(6, 21, 9), 45, 1},  // light comes from the east and travels west
                     {50, at(6, 21, 15), 45, -1},  {50, at(6, 21, 1), 0, 1},  // night: as at sunrise
                     {50, at(6, 21, 23), 0, -1},   {50, at(2, 29, 12), 31.8, 0}};
  for (auto const& c : cases) {
    SolarCalculatorImpl const sun = calculated(c.latitude, c.time);
    EXPECT_NEAR(sun.getAltitude() / degree, c.altitude, 2) << c.latitude << " " << c.time;
    EXPECT_NEAR(sun.getSunDirection().length(), 1, 1e-12);
    // The direction is that of the light, so it points down while the sun is up.
    EXPECT_DOUBLE_EQ(sun.getSunDirection().z, -std::sin(sun.getAltitude()));
    // With x to the east, morning light has a negative x, so the product with 1 is not positive.
    // An east of 0 lets any x pass.
    EXPECT_LE(sun.getSunDirection().x * c.east, 0);
  }
}

// Altitudes from an almanac
TEST_F(SolarCalculatorTest, SunsThatSetAfterMidnightAndFarTimeZones) {
  struct {
    char const* place;
    double latitude, longitude, timeZone;
    std::time_t time;
    bool useDST;
    double altitude;
  } const cases[] = {
      {"Fairbanks", 64.84, -147.72, -9, at(6, 21, 13), true, 47.7},
      {"Tromsoe", 69.65, 18.96, 1, at(6, 21, 12), false, 43.3},
      {"Kiritimati", 1.87, -157.43, 14, at(3, 21, 12, 30), false, 88},
      {"Chatham Islands", -43.95, -176.56, 12.75, at(12, 21, 12, 30), false, 69.5},
      {"Boston on a leap day", 42.36, -71.06, -5, at(2, 29, 12), false, 39.4},
  };
  // Kiritimati's longitude would suit a zone near -10, yet its clock runs at 14, a whole day
  // ahead. The calculator must cope with such a gap between longitude and zone.
  for (auto const& c : cases) {
    SolarCalculatorImpl sun(c.longitude * degree, c.latitude * degree, c.timeZone, c.time, 0, c.useDST);
    sun.calculate();
    EXPECT_NEAR(sun.getAltitude() / degree, c.altitude, 1.5) << c.place;
  }
  std::string const reports = host.takeReports();  // Fairbanks and Tromsoe: the sun sets on another day
  // Each report ends in a line break, so counting these counts the reports.
  EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 2) << reports;
}

TEST_F(SolarCalculatorTest, RiseAndSet) {
  SolarCalculatorImpl const sun = calculated(0, at(6, 21, 12)), summerTime = calculated(0, at(6, 21, 12), true);
  // On the equator the day lasts about twelve hours, from 6 to 18. The tolerance is five minutes,
  // in seconds.
  EXPECT_NEAR(double(sun.getSunrise()), double(at(6, 21, 6)), 300);
  EXPECT_NEAR(double(sun.getSunset()), double(at(6, 21, 18)), 300);
  EXPECT_NEAR(double(summerTime.getSunrise() - sun.getSunrise()), 3600, 1);
  // Read before the calculator is made: without calculate() the rise and set are no earlier than
  // the present, not the June day passed in.
  std::time_t const now = std::time(nullptr);
  SolarCalculatorImpl const notCalculated(0, 0, 0, at(6, 21, 12), 0, false);
  EXPECT_GE(notCalculated.getSunrise(), now);
  EXPECT_GE(notCalculated.getSunset(), now);
  calculated(80, at(6, 21, 12));  // sets at 24 hours and some minutes
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/SolarCalculatorImpl: Hour are out of [0-24)\n");
}

TEST_F(SolarCalculatorTest, PlacesOnEarth) {
  SolarCalculatorImpl sun;
  sun.setTime(at(6, 21, 12));
  // A little beyond 180, as rounding may leave it, is accepted without a report. 181 below is not.
  sun.setLongitude(180.0000000001);
  sun.setTimeZone(12);
  sun.calculate();
  XYZ const direction = sun.getSunDirection();
  EXPECT_EQ(host.takeReports(), "");
  sun.setLongitude(181);
  sun.calculate();
  sun.setLongitude(0);
  sun.setLatitude(-91);
  sun.calculate();
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/SolarCalculatorImpl: m_longitude is Out of Range\n8 GraphUtil/SolarCalculatorImpl: m_latitude "
            "is Out of Range\n");
  // Both refused calculations left the direction of the first one.
  EXPECT_EQ(sun.getSunDirection(), direction);
}

TEST_F(SolarCalculatorTest, ValuesWithoutMeaningLeaveTheResults) {
  constexpr double infinity = std::numeric_limits<double>::infinity();
  SolarCalculatorImpl const good = calculated(50, at(6, 21, 12));
  auto const expectReport = [&](auto set, auto value, std::string const& name) {
    // Starts from a copy of the good calculator each time, so that only one value is wrong and the
    // kept results are known.
    SolarCalculatorImpl sun = good;
    (sun.*set)(value);
    sun.calculate();
    EXPECT_EQ(host.takeReports(), "8 GraphUtil/SolarCalculatorImpl: " + name + " is Out of Range\n");
    EXPECT_EQ(sun.getSunDirection(), good.getSunDirection());
    EXPECT_EQ(sun.getSunrise(), good.getSunrise());
  };
  expectReport(&SolarCalculatorImpl::setLongitude, infinity, "m_longitude");
  expectReport(&SolarCalculatorImpl::setLatitude, -infinity, "m_latitude");
  expectReport(&SolarCalculatorImpl::setTimeZone, infinity, "m_timeZone");
  expectReport(&SolarCalculatorImpl::setTime, std::numeric_limits<std::time_t>::max(), "m_time");
}

TEST_F(SolarCalculatorTest, NoonLightTravelsNorth) {
  SolarCalculatorImpl sun = calculated(50, at(6, 21, 12));
  // Azimuth 0 is light that travels along +y, as it does at noon north of the tropics. Turning
  // north by 90 degrees below moves the same light to +x.
  EXPECT_NEAR(sun.getAzimuth() / degree, 0, 2);
  EXPECT_NEAR(sun.getSunDirection().y, std::cos(sun.getAltitude()), 1e-3);
  sun.setNorthDirection(90 * degree);
  sun.calculate();
  EXPECT_NEAR(sun.getSunDirection().x, std::cos(sun.getAltitude()), 1e-3);
}

TEST_F(SolarCalculatorTest, CameraLight) {
  EXPECT_DOUBLE_EQ(SolarCalculatorImpl::getCameraLightAltitude(), 10 * degree);
  EXPECT_DOUBLE_EQ(SolarCalculatorImpl::getCameraLightAzimuth(), 200 * degree);
}

}
