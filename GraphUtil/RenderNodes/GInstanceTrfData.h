#pragma once
#include "GraphUtil/Contexts/Recording/StorageSiftLayerAndFlags.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/RefPtr.h"

class GInstanceRenderNode;
class GInstanceTrfBuffer;
class GRenderNodeStorageSymbol;
class GRepHolder;
struct Trf;

// What a back end that draws all instances of a symbol at once knows of them. This base draws them one by one: its
// operations do nothing and answer false or null. Held by RefPtr, on the drawing thread only.
class GInstanceTrfData : public StorageSiftLayerAndFlags {
public:
  using StorageSiftLayerAndFlags::StorageSiftLayerAndFlags;
  virtual ~GInstanceTrfData() = default;
  virtual bool isPerFrame() const { return false; }
  virtual void setIsHardwareDevice(bool on) {}
  virtual bool getIsHardwareDevice() const { return false; }

  // Switches that are set for a while
#define SWITCH(Name)                               \
  virtual void push##Name(bool on) {}              \
  virtual bool get##Name() const { return false; } \
  virtual void pop##Name() {}
  SWITCH(CollectInstanceTrfs)
  SWITCH(DrawInstancedGeometry)
  SWITCH(DrawNonInstancedGeometry)
  SWITCH(EmulateInstancedGeometry)
  SWITCH(EmulateInstancedRotations)
  SWITCH(SkipNonInstancedGeometry)
  SWITCH(AfterInstancedDraw)
  SWITCH(InAnInstance)
#undef SWITCH

  // An instance node was copied; was recorded; goes away. The symbol may be null.
  virtual void addInstanceTrf(GRenderNodeStorageSymbol const* symbol, GInstanceRenderNode const* copy,
                              GInstanceRenderNode const* source) {}
  virtual void addInstanceTrf(GRenderNodeStorageSymbol const* symbol, GInstanceRenderNode const* node, Trf const& trf,
                              GRepHolder const& record, bool emulateRotations) {}
  virtual void removeInstanceTrf(GRenderNodeStorageSymbol const* symbol, GInstanceRenderNode const* node) {}
  virtual GInstanceTrfBuffer* getTrfBuffer(GRenderNodeStorageSymbol const* symbol) const { return nullptr; }
  // The records to be drawn by instancing
  virtual Arr<GRepHolder> const* getGReps(Arr<GRepHolder> const& records) const { return nullptr; }
  virtual bool empty() const { return true; }
  virtual void clear() {}
  virtual void clearDrawBuffers() const {}

  virtual void setCurrentGRep(GRepHolder const& record) {}
  virtual GRepHolder const* getCurrentGRep() const { return nullptr; }
  virtual void pushCurrentSymbol(GRenderNodeStorageSymbol const* symbol) {}
  virtual GRenderNodeStorageSymbol const* getCurrentSymbol() const { return nullptr; }
  virtual void popCurrentSymbol() {}
  virtual void pushCurrentTrfBuffer(GInstanceTrfBuffer* buffer) {}
  virtual GInstanceTrfBuffer* getCurrentTrfBuffer() const { return nullptr; }
  virtual void popCurrentTrfBuffer() {}

  GInstanceTrfData* getLink() const { return m_link.get(); }  // another one that belongs to it
  RefPtr<GInstanceTrfData> const& getLinkRefPtr() const { return m_link; }
  void setLink(GInstanceTrfData* link) { m_link = link; }
  PrivateReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable PrivateReferenceCount m_refCount;
  RefPtr<GInstanceTrfData> m_link;
};
