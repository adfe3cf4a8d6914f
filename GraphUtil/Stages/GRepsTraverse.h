#pragma once
#include "GNodes/Tree/GRepHolder.h"

class Drawer;
class GStage;
class GStageIterator;

// A stage's walk over its records. Large layers are drawn by several threads: workers record the elements, each with a
// drawer of its own, and the drawing thread replays them in their order. Where most are recorded already that thread is
// faster alone, so it begins alone.
class GRepsTraverse {
public:
  explicit GRepsTraverse(GStage* stage) : m_stage(stage) {}  // borrowed
  // In this order. From where the work is worth sharing traverse only collects the records, and traverseEnd draws them.
  // GRR_Stopped: the layer is incomplete. The iterator may be null.
  GRenderResults traverseBegin(Drawer* drawer, Arr<GRepHolder> const& records);
  GRenderResults traverse(Drawer* drawer, Arr<GRepHolder> const& records, GStageIterator* iterator);
  // The same for a single record
  GRenderResults traverse(Drawer* drawer, GRepHolder const& record, int index, GStageIterator* iterator = nullptr);
  GRenderResults traverseEnd(Drawer* drawer, Arr<GRepHolder> const& records, GStageIterator* iterator);

  // Draws the silhouettes that were put off until many could be computed at once
  static void drawSilhouettes(Drawer* drawer, GStageIterator* iterator);

  // Decided by traverseBegin, for the thread that draws and for its workers
  static bool getUseMultiThreading() { return s_useMultiThreading; }
  static void setUseMultiThreading(bool on) { s_useMultiThreading = on; }

private:
  GRenderResults drawInstanced(Drawer* drawer, Arr<GRepHolder> const& records, GStageIterator* iterator);

  GRenderResults traverseOne(Drawer* drawer, GRepHolder const& record, int index, GStageIterator* iterator);
  void considerSharing(int numSeen);

  struct Run {  // of the drawing thread. Workers that come to a linked document share nothing
    int numRecords = 0;
    int numRecordedBefore = 0;            // elements, before those that considerSharing looks at
    bool isSharing = false;               // the work, with other threads: records are collected
    Arr<int> indices;                     // of the collected records
    bool outerUseMultiThreading = false;  // of the layer in which a linked document is drawn
  };
  GStage* m_stage;
  Run m_run;
  Arr<Run> m_outerRuns;
  static inline thread_local bool s_useMultiThreading = false;
};
