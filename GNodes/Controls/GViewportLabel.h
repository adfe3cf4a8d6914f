#pragma once
#include "GNodes/Tree/GGroup.h"

class GLine;
class ViewportInfoBase;
struct Trf;

// The title of a viewport on a sheet, with a line under it. The sub-nodes lie in the label's own coordinates.
class GViewportLabel : public GGroup {
public:
  DECLARE_GNODE_CLASS(GViewportLabel);
  GViewportLabel(ViewportInfoBase const& info, double const* viewportOffset, double viewportStretch,
                 double const* labelOrigin, double labelLength);
  ~GViewportLabel() override;

  void computeTrf(Trf* trf) const;           // from the label to the sheet
  void getExtensionLine(GLine* line) const;  // in the label's coordinates
  bool showLabel() const;
  bool showExtensionLine() const;
  ElementId getExtensionLineGStyleId() const { return m_extensionLineGStyleId; }
  void setExtensionLineGStyleId(ElementId id) { m_extensionLineGStyleId = id; }
  ViewportInfoBase const* getViewportInfo() const { return m_pViewPortInfo.get(); }  // null: it couldn't be read

protected:
  GViewportLabel();
  GViewportLabel(GViewportLabel const& other);  // copies no sub-nodes
private:
  double m_viewportOffset[3] = {};  // also the centre of the label's rotation
  double m_viewportStretch = 1;
  double m_labelLength = 0;
  double m_labelOrigin[3] = {};  // not stored, nor is the next
  ElementId m_extensionLineGStyleId;
  Owner<ViewportInfoBase> m_pViewPortInfo;
};
