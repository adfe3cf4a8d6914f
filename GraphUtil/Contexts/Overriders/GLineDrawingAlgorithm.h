#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

class Drawer;
class GGeomRenderNode;
class GOverriderStructHiddenLines;

// How lines go to the drawer's context: with which attributes, and how many times. The application chooses one for each
// draw. Held by RefPtr.
class GLineDrawingAlgorithm {
public:
  CLASS_ALLOCATION;
  virtual ~GLineDrawingAlgorithm() = default;
  virtual void drawLines(GGeomRenderNode const& node, Drawer* drawer) = 0;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
protected:
  // Sends the node once, after the state of the z-buffer and the colour
  static void drawLinesImpl(GGeomRenderNode const& node, Drawer* drawer);
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// Ordinary lines. In a z-buffer they can be marked, so that fillings drawn later leave them alone.
class GLineDrawingAlgorithmRegular : public GLineDrawingAlgorithm {
public:
  void drawLines(GGeomRenderNode const& node, Drawer* drawer) override;
};

// Lines that belong to a filling
class GLineDrawingAlgorithmRegularFilling : public GLineDrawingAlgorithm {
public:
  void drawLines(GGeomRenderNode const& node, Drawer* drawer) override { drawLinesImpl(node, drawer); }
};

namespace gfx {

struct StructLinePasses;

// Lines of structural elements, of which the hidden parts show too: drawn several times, while the overrider tells the
// z-buffer which parts to let through. The overrider is borrowed. It keeps the setting of the last pass.
class StructInvisibleLines : public GLineDrawingAlgorithm {
public:
  void drawLines(GGeomRenderNode const& node, Drawer* drawer) override;
protected:
  StructInvisibleLines(StructLinePasses const& passes, bool preserveLines, GOverriderStructHiddenLines* overrider)
    : m_passes(&passes), m_overrider(overrider), m_preserveLines(preserveLines) {}
private:
  // What the application asked for. What is drawn follows the drawer's own switch
  bool getPreserveLines() const { return m_preserveLines; }
  StructLinePasses const* m_passes;
  GOverriderStructHiddenLines* m_overrider;
  bool m_preserveLines;
};

}

// Lines that are hidden by anything, ...
class GLineDrawingAlgorithmStructInvisibleLinesAllEdges : public gfx::StructInvisibleLines {
public:
  GLineDrawingAlgorithmStructInvisibleLinesAllEdges(bool preserveLines, GOverriderStructHiddenLines* overrider);
};

// ... by their own element, ...
class GLineDrawingAlgorithmStructInvisibleLinesBySelf : public gfx::StructInvisibleLines {
public:
  GLineDrawingAlgorithmStructInvisibleLinesBySelf(bool preserveLines, GOverriderStructHiddenLines* overrider);
};

// ... or by other elements
class GLineDrawingAlgorithmStructInvisibleLinesByOther : public gfx::StructInvisibleLines {
public:
  GLineDrawingAlgorithmStructInvisibleLinesByOther(bool preserveLines, GOverriderStructHiddenLines* overrider);
};
