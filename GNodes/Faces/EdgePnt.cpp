/*
 * Stores edge points and keeps the derivatives in step when a point is set, changes sides or is
 * reversed.
 */
#include "GNodes/Faces/EdgePnt.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(EdgePnt) {
  list.version(1);
  list.member("uv", &EdgePnt::uv);
}

void EdgePntVec::set(EdgePnt const& pnt, double const newDeriv[2][2]) {
  EdgePnt::operator=(pnt);
  // Four values from the first row on: both rows, which lie next to each other.
  std::copy_n(newDeriv[0], 4, deriv[0]);
}

void EdgePntVec::swapSides() {
  EdgePnt::swapSides();
  std::swap(deriv[0], deriv[1]);
}

void EdgePntVec::reverseDir() {
  for (auto& side : deriv)
    for (double& value : side) value = -value;
}
