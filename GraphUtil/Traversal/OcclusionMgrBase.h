#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"

class CBitmap;
struct CRect;
class GRepHolderIdManager;

// Finds out which elements can be seen at all, so that later draws can leave out the rest. GStageOcclusion draws each
// in a colour that is its number; this class reads the picture. The application derives from it to remember what was
// seen, by viewport. One thread at a time.
class OcclusionMgrBase {
public:
  OcclusionMgrBase() = default;
  OcclusionMgrBase(OcclusionMgrBase const&) = default;  // shares the id manager
  OcclusionMgrBase& operator=(OcclusionMgrBase const&) = delete;
  virtual ~OcclusionMgrBase() = default;
  virtual bool recordAllAsVisible(int viewport);  // false: nobody knows how many there are
  // id: 1 ... n, the record's number in its run. May be told twice
  virtual void recordVisibleElement(int viewport, int id) = 0;
  virtual void recordVisibleElements(int viewport, unsigned int* flags,
                                     int count);  // not 0: flag i stands for id i + 1
  virtual void prepareVisibilityStructure(int viewportCount) { m_areViewportsValid.resize(viewportCount); }

  // Reads the part of a 32-bit picture that belongs to a viewport. Numbers that can't be right: all count as visible.
  // False: nothing was recorded
  bool readBitmap(CBitmap* bitmap, CRect const& rect, int viewport);
  bool recordRGB(int viewport, int color);  // black and white are background. False: it can't be a number

  void setGRepHolderIdManager(GRepHolderIdManager* ids) { m_ids = ids; }  // borrowed; the stage sets it
  // Is it known what can be seen? In a viewport only when it is known at all, and the viewport was prepared.
  bool isVisibilityInfoValid() const { return m_isValid; }
  void setVisibilityInfoValid(bool valid) { m_isValid = valid; }
  bool isViewportVisibilityInfoValid(int viewport) const {
    return m_isValid && isPrepared(viewport) && m_areViewportsValid[viewport];
  }
  void setViewportVisibilityInfoValid(int viewport, bool valid) {
    if (isPrepared(viewport)) m_areViewportsValid[viewport] = valid;
  }

  // The switch of the process, for the application
  static bool& getUseOcclusionCulling() { return s_useOcclusionCulling; }
  static void setUseOcclusionCulling(bool on) { s_useOcclusionCulling = on; }

private:
  bool isPrepared(int viewport) const { return viewport >= 0 && viewport < m_areViewportsValid.size(); }
  GRepHolderIdManager* m_ids = nullptr;
  bool m_isValid = false;
  Arr<bool> m_areViewportsValid;
  int m_lastColor = 0;  // neighbours mostly belong together
  static bool s_useOcclusionCulling;
};
