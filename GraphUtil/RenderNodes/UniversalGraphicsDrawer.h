#pragma once
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FillPatterns/AbstractGraphicsDrawer.h"

// Draws the lines of fill patterns into an output.
class UniversalGraphicsDrawer : public AbstractGraphicsDrawer {
public:
  explicit UniversalGraphicsDrawer(GOutput* output) : m_output(output) {}
  int drawLineSegment(double const* from, double const* to) override {
    m_output->drawLine(from, to, GOutput::getDefParams());
    return 0;
  }
private:
  GOutput* m_output;
};
