#pragma once
#include "platform/foundation/Err.h"
#include "platform/objects/AObject.h"
#include <cmath>

struct XYZ {  // a point, a vector, or any three numbers; zero at first
  DECLARE_VALUE_CLASS(XYZ);
  double x = 0, y = 0, z = 0;
  constexpr XYZ() = default;
  constexpr XYZ(double x_, double y_, double z_) : x(x_), y(y_), z(z_) {}
  explicit constexpr XYZ(double const* p) : x(p[0]), y(p[1]), z(p[2]) {}
  double* data() { return reinterpret_cast<double*>(this); }  // for functions that take three doubles
  double const* data() const { return reinterpret_cast<double const*>(this); }
  constexpr double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
  constexpr double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
  bool operator==(XYZ const&) const = default;  // exact; within a tolerance: almostEqual

  double dot(XYZ const& o) const { return x * o.x + y * o.y + z * o.z; }
  XYZ cross(XYZ const& o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
  double length() const;
  Err unit(XYZ* out) const;  // as vecUnit; out may be this
  bool isZero() const;       // length at most 1e-9
};
constexpr XYZ operator+(XYZ const& a, XYZ const& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr XYZ operator-(XYZ const& a, XYZ const& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr XYZ operator-(XYZ const& a) { return {-a.x, -a.y, -a.z}; }
constexpr XYZ operator*(double s, XYZ const& v) { return {s * v.x, s * v.y, s * v.z}; }

inline double XYZ::length() const { return std::sqrt(dot(*this)); }
inline bool XYZ::isZero() const { return length() <= 1e-9; }
inline Err XYZ::unit(XYZ* out) const {
  double const l = length();
  bool const ok = l > 1e-9 && std::isfinite(l);
  *out = ok ? XYZ(x / l, y / l, z / l) : XYZ();
  return ok ? ErrNone : ErrDegenerate;
}

// The same points for functions that take arrays of three doubles
namespace gfx {
inline auto toArrays(XYZ* points) { return reinterpret_cast<double(*)[3]>(points); }
inline auto toArrays(XYZ const* points) { return reinterpret_cast<double const(*)[3]>(points); }
}

struct UV {  // surface parameters, or a point of a page or polygon
  double u = 0, v = 0;
  constexpr UV() = default;
  constexpr UV(double u_, double v_) : u(u_), v(v_) {}
  double* data() { return reinterpret_cast<double*>(this); }
  double const* data() const { return reinterpret_cast<double const*>(this); }
  constexpr double& operator[](int i) { return i == 0 ? u : v; }
  constexpr double operator[](int i) const { return i == 0 ? u : v; }
  bool operator==(UV const&) const = default;
};
constexpr UV operator+(UV const& a, UV const& b) { return {a.u + b.u, a.v + b.v}; }
constexpr UV operator-(UV const& a, UV const& b) { return {a.u - b.u, a.v - b.v}; }
constexpr UV operator*(double s, UV const& a) { return {s * a.u, s * a.v}; }
static_assert(sizeof(XYZ) == 24 && sizeof(UV) == 16);
