#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/XYZ.h"
#include <memory>

class ARasterImage;
class ViewedModel;
class Pick;
struct CRect;

// Draws a model as a floor plan. It keeps what it recorded of the elements, so that the next picture costs only what
// has changed.
class PlanPicture {
public:
  // scale: 48 for 1:48. center: the point of the model in the middle of the picture. dpi: pixels an inch; on paper 300
  PlanPicture(ViewedModel const& model, int width, int height, double scale, XYZ const& center, double dpi = 96);
  PlanPicture(PlanPicture&&) noexcept;
  ~PlanPicture();
  GRenderResults draw(ARasterImage* picture);  // GRR_GoOn: it is complete
  // The same in a picture drawn before: only the area of what was invalidated since
  GRenderResults redraw(ARasterImage* picture);
  void invalidate(int element);  // it has changed, come or gone since the last picture
  // Elements, or parts of them, that are highlighted from the next picture on. Borrowed
  void setPicks(Arr<Pick*> const& picks);
  // The numbers of all elements that are seen in an area of the picture, where y points down: each once, the one on top
  // last. Ask as often as the mouse moves: only what was invalidated since the last question is drawn for it.
  Arr<int> pick(CRect const& area);
  void setParallel(bool on);  // many threads record large models. On at first

private:
  struct Parts;
  std::unique_ptr<Parts> m_parts;
};
