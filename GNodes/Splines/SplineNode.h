#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

struct Trf;

// A point that a Hermite spline passes, with the parameter there and the derivative by it.
struct SplineNode {
  DECLARE_VALUE_CLASS(SplineNode);
  CLASS_ALLOCATION;
  explicit SplineNode(double parameter = 0, double const* point = nullptr, double const* tangent = nullptr);

  double const& getParameter() const { return m_iParametr; }
  double const (&get3dPoint() const)[3] { return m_iPoint; }
  void transform(Trf const& trf);

  double m_iParametr = 0;
  double m_iPoint[3] = {}, m_iTangent[3] = {};
};
