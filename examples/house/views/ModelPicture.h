#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Arr.h"
#include <memory>

class ARasterImage;
class Camera;
class ViewedModel;
struct CRect;

// Draws the bodies of a model in depth, on the drawing thread, through the graphics extension. As windows are, these
// pictures are for the main thread alone.
class ModelPicture {
public:
  enum Style { HiddenLines, Shaded };  // shaded: in their materials, with the sun's shadows
  // section: planes that cut the model open, each as a point and a normal that shows to what stays
  ModelPicture(ViewedModel const& model, Camera const& camera, int width, int height, Style style,
               Arr<double[3]> const& section = {});
  ~ModelPicture();
  // False: there is no driver, the picture is too large (most drivers draw up to 16384 pixels a side), an exception has
  // ended it, or the drawing thread waits for the caller
  bool draw(ARasterImage* picture);
  void invalidate(int element);  // it has changed, come or gone since the last picture
  // The number of the element that is seen at a pixel. 0: none. It draws a picture when something was invalidated since
  // the last question, else it only looks there: ask as often as the mouse moves.
  int pick(int x, int y);
  // All that are seen there, each once: for boxes, and for lines that are just missed. Plain texts and images aren't
  // found in depth.
  Arr<int> pick(CRect const& area);
  void highlight(int element);  // from the next picture on. 0: nothing

private:
  struct Parts;
  std::unique_ptr<Parts> m_parts;
};
