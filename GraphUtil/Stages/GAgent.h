#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/Allor.h"

class Drawer;
class GRepHolder;
class GStage;

// What a stage does with each record of a run. It has two agents, and both can be replaced for a while: one decides
// whether the record is drawn, the other draws it. Worker threads call them too.
class GAgent {
public:
  CLASS_ALLOCATION;
  explicit GAgent(GStage* stage) : m_stage(stage) {}  // borrowed
  virtual ~GAgent() = default;
  virtual GRenderResults drawGRep(Drawer* drawer, GRepHolder const& record) = 0;
  GStage* getStage() const { return m_stage; }
private:
  GStage* m_stage;
};

// Has the record drawn by the stage.
class GDrawAgent : public GAgent {
public:
  using GAgent::GAgent;
  GRenderResults drawGRep(Drawer* drawer, GRepHolder const& record) override;
};

// Decides by the element's bounding box whether it can be seen, and how much of it is worth drawing. Leaves that in the
// record's flags.
class GSkipAgent : public GAgent {
public:
  using GAgent::GAgent;
  // GRR_Stopped: this record isn't drawn; the run goes on
  GRenderResults drawGRep(Drawer* drawer, GRepHolder const& record) override;
protected:
  // Leaves the findings of a derived agent in the record, and answers what drawGRep has to.
  GRenderResults drawGRepEnd(Drawer* drawer, GRepHolder const& record, bool skip, bool inside,
                             ViewDetailLevel::Enum level, bool drawBBox, bool drawPoint, bool dropFaces, bool drawLine,
                             unsigned maxDim);
};
