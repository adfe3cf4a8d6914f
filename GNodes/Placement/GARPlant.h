/*
 * Carries a plant's name and two heights as plain values beside the node's own state; the setters
 * store what they are given, without comparing the two heights or checking their sign.
 */
#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/AString.h"

// Names a plant for renderers that grow it. Nothing else is drawn.
class GARPlant : public GNode {
public:
  DECLARE_GNODE_CLASS(GARPlant);
  GARPlant() = default;
  GARPlant(AString const& name, double plantHeight, double pruneHeight)
    : m_plantName(name), m_plantHeight(plantHeight), m_pruneHeight(pruneHeight) {}
  AString const& getPlantName() const { return m_plantName; }
  void setPlantName(AString const& name) { m_plantName = name; }
  double getPlantHeight() const { return m_plantHeight; }
  void setPlantHeight(double height) { m_plantHeight = height; }
  double getPruneHeight() const { return m_pruneHeight; }
  void setPruneHeight(double height) { m_pruneHeight = height; }
private:
  AString m_plantName;
  // A default-constructed plant starts with 10 and 0; the other constructor replaces both.
  double m_plantHeight = 10;
  double m_pruneHeight = 0;
};
