#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"

class GContextViewportPassInfo;
class GGeomContext;
class GOutput;
class GRenderNode;
class GRenderNodeStorage;
class GStageIterator;
class GView;
#define DRAW_OPERATION(drawNode, Node) class Node;
#include "GraphUtil/Contexts/OutputOperations.def"

// Where drawing commands go. Each is handed over by drawRenderNode; its kind decides whether it is recorded (see
// GGeomContext), skipped, or drawn by one of the operations below. One thread at a time.
class GRenderOutput {
public:
  CLASS_ALLOCATION;
  GRenderOutput() = default;
  GRenderOutput(GRenderOutput const&) = delete;
  virtual ~GRenderOutput() = default;

  virtual GRenderResults drawRenderNode(GRenderNode const& node);

  // GRenderResults drawColorNode(GColorRenderNode const& node), ... 0: go on
#define DRAW_OPERATION(drawNode, Node) virtual GRenderResults drawNode(Node const& node) = 0;
  // GColorRenderNode const& getColorNode() const, ...: the attributes that the next geometry is drawn with
#define ATTRIBUTE(Name, name, cacheBit) virtual G##Name##RenderNode const& get##Name##Node() const = 0;
#include "GraphUtil/Contexts/OutputOperations.def"

  // Where geometry commands send their lines, triangles and the rest. The output's, valid until the viewport ends.
  virtual GOutput* output() = 0;
  virtual GOutput* solidOutput() = 0;  // for lines that are never dashed, like those of fillings

  virtual int getAuxOperations() const { return 0; }  // bits of GAuxOperation
  virtual GView* getGView() const = 0;
  virtual GGeomContext* getGeomContext() = 0;                               // never null
  virtual GContextViewportPassInfo const* getViewportPassInfo() const = 0;  // null before the first pass

  // Counts the drawn commands
  virtual int getNumEnt() const { return m_numEnt; }
  virtual void incNumEnt() { ++m_numEnt; }
  virtual void setNumEnt(int count) { m_numEnt = count; }

  // Replays a recording. Commands whose layers aren't the output's are only counted, and no result ends the replay.
  void drawStorage(GRenderNodeStorage const* storage);
  // Draws only this layer; afterwards all four are on, whatever was set before
  void drawStorage(GRenderNodeStorage const* storage, SiftLayer layer);

  // Which of the four layers of geometry are drawn: face lines 8, pattern lines 4, curve lines 2, meshes 1. At first
  // all.
  static constexpr int getSiftLayerCode(SiftLayer layer) {
    auto const isIn = [layer](SiftLayer kind) { return (layer & kind) != 0; };
    return isIn(SL_FaceLines) << 3 | isIn(SL_PatternLines) << 2 | isIn(SL_CurveLines) << 1 | isIn(SL_Meshes);
  }
  static constexpr int allLayers = 15;
  int getSiftLayerCode() const { return m_siftLayerCode; }
  void setSiftLayerCode(int code) { m_siftLayerCode = code; }

  // The iterator of the stage that draws now, or null. Borrowed
  GStageIterator* getStageIterator() const { return m_stageIterator; }
  void setStageIterator(GStageIterator* iterator) { m_stageIterator = iterator; }

private:
  GStageIterator* m_stageIterator = nullptr;
  int m_numEnt = 0;
  int m_siftLayerCode = allLayers;
};
