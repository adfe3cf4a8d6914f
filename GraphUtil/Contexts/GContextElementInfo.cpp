/*
 * Copies element records and guards their boundary. The boundary is the one object that a copy
 * duplicates; the rep and the view stay shared pointers to borrowed objects.
 */
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GNodes/Tree/GRep.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/ObjectStore.h"

GContextElementInfo::GContextElementInfo(GRep const* rep, DBView const* view) : m_gRep(rep), m_dbView(view) {}
GContextElementInfo::GContextElementInfo(GContextElementInfo const& other) = default;
GContextElementInfo& GContextElementInfo::operator=(GContextElementInfo const& other) = default;
GContextElementInfo::~GContextElementInfo() = default;

// Set the element info type first: the default ElementInfo_None is outside 34 to 36, so the
// boundary would be refused.
void GContextElementInfo::setBoundary(GRep* boundary) {
  if (getElementInfoType() >= ElementInfo_FirstWithBoundary && getElementInfoType() <= ElementInfo_LastWithBoundary)
    m_boundary = boundary;
  else dbgWarn(8, "GraphUtil/GContextDefs", "Cannot assign boundary to this element type");
}
GContextElementInfo::Boundary::Boundary(Boundary const& other) : Owner(copyObject(other.get())) {}
GContextElementInfo::Boundary& GContextElementInfo::Boundary::operator=(Boundary const& other) {
  // Self-assignment keeps the same object, so pointers from getBoundary stay valid.
  if (&other != this) Owner::operator=(copyObject(other.get()));
  return *this;
}
