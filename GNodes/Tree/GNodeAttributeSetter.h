#pragma once
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Err.h"

class GEdge;
class GFace;

// Which styles faces and edges get when an application rebuilds them from others. ErrInvalidInput when a node is
// missing.
class GNodeAttributeSetter {
public:
  virtual ~GNodeAttributeSetter() = default;
  virtual Err setFaceAttributes(GFace* target, GFace const* source) const = 0;
  virtual Err setEdgeAttributes(GEdge* target, GEdge const* source) const = 0;
};

// Those of the source
class GNodeAttributeCopier : public GNodeAttributeSetter {
public:
  Err setFaceAttributes(GFace* target, GFace const* source) const override;
  Err setEdgeAttributes(GEdge* target, GEdge const* source) const override;
};

// The same for all. The source may be null.
class GNodeAttributeSimpleSetter : public GNodeAttributeSetter {
public:
  GNodeAttributeSimpleSetter() = default;
  GNodeAttributeSimpleSetter(ElementId gStyleId, ElementId renderStyleId)
    : m_gStyleId(gStyleId), m_renderStyleId(renderStyleId) {}
  Err setFaceAttributes(GFace* target, GFace const* source) const override;
  Err setEdgeAttributes(GEdge* target, GEdge const* source) const override;
private:
  ElementId m_gStyleId;
  ElementId m_renderStyleId;
};

// None. The source may be null.
class GNodeAttributeUnsetSetter : public GNodeAttributeSetter {
public:
  Err setFaceAttributes(GFace* target, GFace const* source) const override;
  Err setEdgeAttributes(GEdge* target, GEdge const* source) const override;
};
