#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

class AString;
class IPointCloudAccess;

// Which point cloud a node shows, and the way to its points. Applications derive from it; each node owns a copy.
class PointCloudInfoBase : public AObject {
public:
  DECLARE_RUNTIME_CLASS(PointCloudInfoBase);
  CLASS_ALLOCATION;
  PointCloudInfoBase() = default;
  PointCloudInfoBase& operator=(PointCloudInfoBase const&) = default;
  virtual Owner<PointCloudInfoBase> clone() const = 0;
  virtual AString getEngineId() const = 0;
  virtual AString getCloudId() const = 0;
  virtual IPointCloudAccess* getAccess() const = 0;  // null: can't be read, nothing is drawn
  ElementId getSymbolId() const { return m_symbolId; }
  void setSymbolId(ElementId id) { m_symbolId = id; }
protected:
  PointCloudInfoBase(PointCloudInfoBase const&) = default;
private:
  ElementId m_symbolId;
};
