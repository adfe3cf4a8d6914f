#pragma once

// Lets a display manager that has lost its device drop the application's caches. Only handed on.
class GCacheCleaner {
public:
  virtual ~GCacheCleaner() = default;
};
