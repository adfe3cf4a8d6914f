#pragma once
#include "platform/foundation/RefPtr.h"

class GContextZBuffer;

// The application's navigation widgets, which it shows on top of its views.

// Kept by the overlay manager of the window. Held by RefPtr
class AmbrelInterface {
public:
  virtual ~AmbrelInterface() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

class AmbrelResourceManagerInterface {
public:
  virtual ~AmbrelResourceManagerInterface() = default;
};

// Draws the widgets, for as long as it lives: its context begins and ends drawing with it.
class AmbrelRendererImpl {
public:
  explicit AmbrelRendererImpl(GContextZBuffer* context);  // borrowed, like the next
  AmbrelRendererImpl(AmbrelRendererImpl const&) = delete;
  virtual ~AmbrelRendererImpl();
  void setResourceManager(AmbrelResourceManagerInterface* manager) { m_resourceManager = manager; }
protected:
  AmbrelResourceManagerInterface* getResourceManager() const { return m_resourceManager; }  // null until it is set
  GContextZBuffer* getContext() const { return m_context; }
private:
  GContextZBuffer* m_context;
  AmbrelResourceManagerInterface* m_resourceManager = nullptr;
};
