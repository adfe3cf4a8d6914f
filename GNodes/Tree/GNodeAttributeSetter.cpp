/*
 * Puts style ids on a target face or edge on behalf of three interchangeable setters. The copier
 * reads them from the source and so needs both nodes; the other two ignore the source and need
 * just the target. Pointers are checked before anything is written, so a refused call warns,
 * returns ErrInvalidInput and leaves the target as it was. Faces take a graphics style and a
 * render style, edges the graphics style alone.
 */
#include "GNodes/Tree/GNodeAttributeSetter.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"

static Err refuse(char const* operation) {
  dbgWarn(5, "GraphUtil/GNodeAttributeSetter", "Invalid input for %s.", operation);
  return ErrInvalidInput;
}

static Err setFace(GFace& face, ElementId gStyleId, ElementId renderStyleId) {
  face.setGStyleId(gStyleId);
  face.setRenderStyleId(renderStyleId);
  return ErrNone;
}

static Err setEdge(GEdge& edge, ElementId gStyleId) {
  edge.setGStyleId(gStyleId);
  return ErrNone;
}

Err GNodeAttributeCopier::setFaceAttributes(GFace* target, GFace const* source) const {
  return target && source ? setFace(*target, source->getGStyleId(), source->getRenderStyleId())
                          : refuse("GNodeAttributeCopier::setFaceAttributes");
}
Err GNodeAttributeCopier::setEdgeAttributes(GEdge* target, GEdge const* source) const {
  return target && source ? setEdge(*target, source->getGStyleId()) : refuse("GNodeAttributeCopier::setEdgeAttributes");
}

Err GNodeAttributeSimpleSetter::setFaceAttributes(GFace* target, GFace const*) const {
  return target ? setFace(*target, m_gStyleId, m_renderStyleId)
                : refuse("GNodeAttributeSimpleSetter::setFaceAttributes");
}
Err GNodeAttributeSimpleSetter::setEdgeAttributes(GEdge* target, GEdge const*) const {
  return target ? setEdge(*target, m_gStyleId) : refuse("GNodeAttributeSimpleSetter::setEdgeAttributes");
}

// Writes default ids over whatever the target had, so a rebuilt face doesn't keep its earlier
// styles.
Err GNodeAttributeUnsetSetter::setFaceAttributes(GFace* target, GFace const*) const {
  return target ? setFace(*target, ElementId(), ElementId()) : refuse("GNodeAttributeUnsetSetter::setFaceAttributes");
}
Err GNodeAttributeUnsetSetter::setEdgeAttributes(GEdge* target, GEdge const*) const {
  return target ? setEdge(*target, ElementId()) : refuse("GNodeAttributeUnsetSetter::setEdgeAttributes");
}
