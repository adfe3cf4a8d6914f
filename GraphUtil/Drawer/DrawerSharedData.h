#pragma once
#include "GNodes/Faces/LocalSilhouetteManager.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Contexts/GSilhouettesDrawInfo.h"
#include "GraphUtil/Drawer/CanvasPen.h"
#include "GraphUtil/Materials/MaterialCache.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Styles/GStyleInfoCache.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Views/GView.h"
#include "platform/foundation/HostTypes.h"

class AssetPool;
class DrawFilter;
class GDrawProvider;
class GFilterTestData;
class GLineDrawingAlgorithm;
class GStage;
class GTraversal;
class HiddenAVFPickTable;
class OcclusionMgrBase;
class RetouchTable;
class StyleSettings;

// What an application's stage hangs on a draw. Held by RefPtr.
class GStageInfo {
public:
  virtual ~GStageInfo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

namespace gfx {

struct ViewDrawSettings {
  Canvas* canvas = nullptr;
  int currentViewportIdx = 0;
  HiliteType hiliteType = HiliteType_Hilite;
#define VIEW_SWITCH(Name, start) bool m_##Name = start;
#include "GraphUtil/Drawer/DrawerFields.def"
};

}

// Where it is drawn, and what was found out about the elements drawn so far. Shared by the drawers of linked documents.
// Held by RefPtr.
struct GViewDrawInfo : gfx::ViewDrawSettings {
  GViewDrawInfo() = default;
  explicit GViewDrawInfo(ViewDrawSettings const& settings) : ViewDrawSettings(settings) {}  // with empty lists
  ThreadSafeReferenceCount& getRefCt() const { return refCount; }

  Arr<GRepHolder> transparentGReps, pickedGReps;  // for later passes
  // A stack, never empty: what is drawn after the instances
  Arr<Arr<GRepHolder>> afterInstancedDrawGReps{Arr<GRepHolder>()};
  mutable ThreadSafeReferenceCount refCount;
};

// Elements that worker threads drew together, and the silhouettes of their faces. Held by RefPtr.
struct GClusterDrawInfo {
  ThreadSafeReferenceCount& getRefCt() const { return refCount; }
  mutable ThreadSafeReferenceCount refCount;
  Arr<GRepHolder> gReps;
  OwnerArr<GSilhouettesDrawInfo> silhouettes;
};

// Everything that is common to one draw of one view: all drawers of the draw share it. One thread at a time. Its fields
// are rows of DrawerFields.def.
struct DrawerSharedData {
  CLASS_ALLOCATION;
  DrawerSharedData();
  // A private copy shares nothing that drawing changes; it has no traversal yet
  DrawerSharedData(DrawerSharedData* source, bool privateCopy);
  ~DrawerSharedData();
  ThreadSafeReferenceCount& getRefCt() const { return refCount; }

#define DRAW_VALUE(Type, Name, start, copiedBy) Type m_##Name = start;
#define DRAW_SWITCH(Name, start, copiedBy) bool m_##Name = start;
#define DRAW_PART(Type, name, copiedBy) Type name{};
#include "GraphUtil/Drawer/DrawerFields.def"

  Owner<GView> ownedGView;                // of a private copy
  Owner<RetouchTable> ownedRetouchTable;  // of a linked document
  RefPtr<DrawerSharedData> source;  // that this is a copy of: pens and styles which a drawer has inherited stand there
  mutable ThreadSafeReferenceCount refCount;
};
