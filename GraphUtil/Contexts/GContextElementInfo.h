#pragma once
#include "GraphUtil/Contexts/GContextElementParameters.h"
#include "GraphUtil/Contexts/RecordField.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/RefPtr.h"

class DBView;
class GRep;

enum GContextElementInfoType : int {
  ElementInfo_None = 0,
  ElementInfo_FirstWithBoundary = 34,
  ElementInfo_LastWithBoundary = 36
};

// The element that is being drawn, for exports. Held by RefPtr.
class GContextElementInfo {
public:
  CLASS_ALLOCATION;
  GContextElementInfo(GRep const* rep, DBView const* view);  // both borrowed, may be null
  GContextElementInfo(GContextElementInfo const& other);
  GContextElementInfo& operator=(GContextElementInfo const& other);
  virtual ~GContextElementInfo();
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  GRep const* getGRep() const { return m_gRep; }
  DBView const* getDBView() const { return m_dbView; }
  RECORD_FIELD(AString, CategoryName, {})
  RECORD_FIELD(AString, FamilyName, {})
  RECORD_FIELD(AString, TypeName, {})
  RECORD_FIELD(AString, ElementName, {})
  RECORD_FIELD(AString, ElementGuid, {})
  RECORD_FIELD(AString, ElementUniqueId, {})
  RECORD_FIELD(ElementId, ElementId, {})
  RECORD_FIELD(ElementId, DbViewId, {})
  RECORD_FIELD(GContextElementInfoType, ElementInfoType, ElementInfo_None)
  RECORD_FIELD(GContextElementParameters, ElementParameters, {})
  RECORD_FIELD(bool, SkipProcessor, false)

  GRep* getBoundary() const { return m_boundary.get(); }  // null: none
  // Takes it over; with a type that has no boundary it reports and leaves it to the caller
  void setBoundary(GRep* boundary);

private:
  struct Boundary : Owner<GRep> {
    Boundary() = default;
    Boundary(Boundary const& other);
    Boundary& operator=(Boundary const& other);
    using Owner::operator=;
  };
  mutable ThreadSafeReferenceCount m_refCount;
  GRep const* m_gRep;
  DBView const* m_dbView;
  Boundary m_boundary;
};
