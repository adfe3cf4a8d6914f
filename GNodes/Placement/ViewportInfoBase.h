#pragma once
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

class GBitmap;
class GViewportLabel;
class Outline;

// What a sheet shows of a viewport. Applications derive from it; each box and each label owns a copy.
class ViewportInfoBase : public AObject {
public:
  DECLARE_RUNTIME_CLASS(ViewportInfoBase);
  virtual Owner<ViewportInfoBase> clone() const = 0;
  virtual bool hasViewport() const = 0;  // false: a warning when the box is measured
  // The viewport's box on the sheet
  virtual void computeOutline(double const offset[3], double stretch, Outline* outline) const = 0;
  virtual bool showOutline() const = 0;
  virtual bool showLabel() const = 0;
  virtual bool showExtensionLine() const = 0;
  // A ViewportRotation::Enum: 0 none, 2 a quarter turn counter-clockwise, else clockwise
  virtual int getLabelRotation() const = 0;
  // corner: 0 ... 3 for (min x, min y), (max x, min y), (min x, max y), (max x, max y)
  virtual Owner<GBitmap> createStretchHandle(int corner) const = 0;
  // Called once, from the label's constructor; false is reported
  virtual bool initializeLabel(GViewportLabel* label) const = 0;
  virtual ElementId getDestinationId() const = 0;  // reported with the box's rectangle as target of links
};
