/*
 * Holds the settings of one light source behind plain getters and setters, and names an array type
 * for many of them. Setters store what they get with no check or conversion, so units and ranges
 * are up to the caller.
 */
#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/XYZ.h"

enum LightType : int {};  // the application's numbers. Old models have 0, 1 and 2

// A light source as models store it. The library only keeps it for the application.
class LightData : public AObject {
public:
  DECLARE_RUNTIME_CLASS(LightData);
  CLASS_ALLOCATION;
  // The caller's array needs room for three doubles; just the numbers are copied.
  void getPosition(double* position) const { std::copy_n(m_position.data(), 3, position); }
  void setPosition(double const* position) { m_position = XYZ(position); }
  void getDirection(double* direction) const { std::copy_n(m_direction.data(), 3, direction); }
  void setDirection(double const* direction) { m_direction = XYZ(direction); }
  double getBeamAngle() const { return m_angle; }  // degrees
  void setBeamAngle(double angle) { m_angle = angle; }
  double getFallOffAngle() const { return m_fallOffAngle; }  // degrees
  void setFallOffAngle(double angle) { m_fallOffAngle = angle; }
  double getLumens() const { return m_lumens; }
  void setLumens(double lumens) { m_lumens = lumens; }
  double getLength() const { return m_length; }
  void setLength(double length) { m_length = length; }
  LightType getLightType() const { return m_lightType; }
  void setLightType(LightType type) { m_lightType = type; }

private:
  XYZ m_position, m_direction;
  // By default the beam, 30 degrees, is narrower than the fall-off, 40. Nothing keeps that order
  // once a setter changes one of them.
  double m_angle = 30;
  double m_lumens = 1700;
  double m_fallOffAngle = 40;
  double m_length = 0;
  LightType m_lightType{};
};

class LightDataSet : public Arr<LightData> {};
