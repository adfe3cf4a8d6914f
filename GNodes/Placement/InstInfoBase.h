#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/AObject.h"

class AString;
class Drawer;
class GDrawProvider;
class GRep;
class GVisitor;
class Outline;

// What stands at an instance, array, component reference or linked model: whose graphics, and where. Applications
// derive from it; each node owns a copy. To be stored with its node, the class needs DECLARE_RUNTIME_CLASS and
// DEFINE_STORED_CLASS, as do those for images and point clouds.
class InstInfoBase : public AObject {
public:
  DECLARE_RUNTIME_CLASS(InstInfoBase);
  CLASS_ALLOCATION;
  InstInfoBase() = default;
  InstInfoBase& operator=(InstInfoBase const&) = default;
  virtual Owner<InstInfoBase> clone() const = 0;
  // The symbol's graphics: shared, and kept by the application. Null: nothing to draw. Several threads ask at once
  virtual GRep* getSymbolGRep(DBView const* view) const = 0;
  virtual AString getSymbolName() const = 0;  // for warnings

  Trf const& getTrf() const { return m_Trf; }
  virtual void setTrf(Trf const& trf);  // assigns only a transform that differs; override it to notice changes
  virtual Trf* getTrfForWrite() { return &m_Trf; }
  ElementId getSymbolId() const { return m_symbolId; }
  void setSymbolId(ElementId id) { m_symbolId = id; }

  // Hands the symbol's graphics to the visitor: those for the visitor's view, or for no particular one.
  virtual void traverseSubnodes(GVisitor const& visitor, bool useVisitorView) const;

  // For linked models. Here they report an assertion and do nothing.
  virtual DBView const* getSourceDBView(bool option) const;
  // Draws the linked model: drawer.getTraversal()->directTraverse(element) for each of its elements
  virtual void drawSource(Drawer& drawer) const;
  // The box of the linked model, in its own frame. False: it has none
  virtual bool computeSourceBBox(Outline* box, ObjectType type, ViewModelSortType sort) const;
  virtual void exportSource(Exporter const& exporter) const;
  virtual AuxDataVHLR* genVHLRGReps(GDrawProvider* provider) const;

protected:
  InstInfoBase(InstInfoBase const&) = default;
private:
  Trf m_Trf;
  ElementId m_symbolId;
};
