#pragma once

class Drawer;
class GLayerAlgo;
class GStage;

// Watches one run of a stage, and may end it. Called on the thread that draws, never by workers. This one lets every
// run go on.
class GStageIterator {
public:
  explicit GStageIterator(GStage* stage) : m_stage(stage) {}  // borrowed
  virtual ~GStageIterator() = default;
  virtual void beginRun(Drawer* drawer, int count) {}
  // True ends the run before that record. The point-cloud loader asks with (null, 0) while it waits
  virtual bool stopAtGRep(Drawer* drawer, int index) { return false; }
  virtual bool isAborted() { return false; }  // true ends the run; also asked before silhouettes and instanced passes
  virtual void endRun(Drawer* drawer) {}      // in every case
  GStage* getStage() const { return m_stage; }
  GLayerAlgo* getLayerAlgo() const;  // the stage's
private:
  GStage* m_stage;
};
