#pragma once
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"

// The least that a drawing task must have: it draws what `draw` says.
class TestDrawTask : public GIncrementalDrawTask {
public:
  TestDrawTask() { ++numAlive; }
  ~TestDrawTask() override { --numAlive; }
  using GIncrementalDrawTask::abortAllDrawings;
  using GIncrementalDrawTask::abortCurrentDrawing;
  void abortAllDrawings(DBView const*) override {}
  void abortCurrentDrawing(DBView const*) override {}
  void invalidateDrawnCanvases() override { ++numInvalidated; }
  void drawRequest(Canvas* canvas, CRect const& rect, bool) override { draw(canvas, rect); }
  Canvas* findActiveCanvas() override { return activeCanvas; }

  std::function<void(Canvas*, CRect const&)> draw = [](Canvas*, CRect const&) {};
  Canvas* activeCanvas = nullptr;
  int numInvalidated = 0;
  static inline int numAlive = 0;
};

// A canvas is known by its address only.
inline Canvas* const testCanvas = reinterpret_cast<Canvas*>(8);
