/*
 * Installs an agent for the length of a run, which turns the drawing of a record into one or
 * several drawings by layer. Records in all layers are drawn once as they are; for the others the
 * display style decides whether they are skipped, drawn once or split into passes for lines and
 * faces. For each such pass drawLayers changes the drawer's layers and puts them back.
 */
#include "GraphUtil/Stages/GStageShowLinesOnly.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/Overriders/GOverriderShowLinesOnly.h"
#include "GraphUtil/Drawer/Drawer.h"

GRenderResults GStageShowLinesOnly::drawGReps(Drawer* drawer, Arr<GRepHolder>& records) {
  setDrawAgent(Owner<GAgent>(new GDrawAgentShowLinesOnly(this)));
  GRenderResults const result = GStageBase::drawGReps(drawer, records);
  restoreOldDrawAgent();
  return result;
}

void GDrawAgentShowLinesOnly::drawLayers(Drawer* drawer, GRepHolder const& record, SiftLayer layer) {
  SiftLayer const former = drawer->getSiftLayer();
  drawer->setSiftLayer(layer);
  getStage()->drawGRep(drawer, record);
  drawer->setSiftLayer(former);
}

GRenderResults GDrawAgentShowLinesOnly::drawGRep(Drawer* drawer, GRepHolder const& record) {
  using enum DisplayStyle::Enum;
  DisplayStyle::Enum const style = drawer->getDisplayStyle();
  SiftLayer const layer = drawer->getSiftLayer();
  bool const isInAllLayers = record.getGRep() && record.getGRep()->getAllLayers();
  if (!isInAllLayers && (style == Shading || style == Realistic || style == Raytrace)) return GRR_GoOn;

  bool const hasEdges = style == HLR || style == ShadingWithEdges || style == FlatColors || style == RealisticWithEdges;
  bool const isRecordedOnly = !(drawer->getDrawMode() & DrawMode_Draw);
  if (isInAllLayers || !hasEdges || drawer->getDrawingAlgorithm() == DA_GroundAndSun || isRecordedOnly) {
    getStage()->drawGRep(drawer, record);
    return GRR_GoOn;
  }

  // From a layer of SL_Meshes alone, lines becomes SL_AllLines and faces SL_Meshes, so both sets
  // exist whatever was asked for.
  SiftLayer const lines = (layer & ~SL_Meshes) | SL_AllLines, faces = (layer & ~SL_AllLines) | SL_Meshes;
  if (!(layer & SL_Meshes)) {
    drawLayers(drawer, record, faces);
    drawLayers(drawer, record, lines);
    return GRR_GoOn;
  }
  bool const preservesLines = drawer->getPreserveLines();
  drawer->setPreserveLines(false);
  // Passes 0, 2, 3 and 4 draw lines and pass 1 draws faces; pass 3 alone moves the depth range,
  // and puts it back before the next.
  for (int pass = 0; pass < 5; ++pass) {
    gfx::LinesOnlyPass const overrider(drawer, pass);
    double nearDepth = 0, farDepth = 1;
    drawer->getDepthRange(&nearDepth, &farDepth);
    if (pass == 3) drawer->setDepthRange(1, 1);  // as far away as can be
    drawLayers(drawer, record, pass == 1 ? faces : lines);
    if (pass == 3) drawer->setDepthRange(nearDepth, farDepth);
  }
  drawer->setPreserveLines(preservesLines);
  return GRR_GoOn;
}
