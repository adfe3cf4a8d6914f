#pragma once
#include "platform/objects/AObject.h"

// The user's settings of the graphics, kept in the profile. Whoever makes one reads them first.
class GraphicOptions : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GraphicOptions);
  void readProfileData() { readProfileData_(); }
  void writeProfileData() const;

  // The user may turn and move a view that is still being drawn. False while progressive display isn't allowed: then
  // setting it does nothing. Both setters write a changed value at once.
  bool getAllowNavigationDuringRedraw() const;
  void setAllowNavigationDuringRedraw(bool on);
  bool getUseGpuOcclusionCulling() const { return m_useGpuOcclusionCulling; }
  void setUseGpuOcclusionCulling(bool on);

protected:
  virtual void readProfileData_();
private:
  bool m_allowNavigationDuringRedraw = true;
  bool m_useGpuOcclusionCulling = true;
};
