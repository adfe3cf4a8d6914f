/*
 * Asks the borrowed stage, whose class the header only forward-declares.
 */
#include "GraphUtil/Stages/GStageIterator.h"
#include "GraphUtil/Stages/GStage.h"

GLayerAlgo* GStageIterator::getLayerAlgo() const { return m_stage->getLayerAlgo(); }
