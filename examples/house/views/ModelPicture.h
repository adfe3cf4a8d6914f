#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Arr.h"
#include <memory>

class ARasterImage;
class Camera;
class Model;

// Draws the bodies of a model in depth, on the drawing thread, through the graphics extension.
class ModelPicture {
public:
  enum Style { HiddenLines, Shaded };  // shaded: in their materials, with the sun's shadows
  // section: planes that cut the model open, each as a point and a normal that shows to what stays
  ModelPicture(Model const& model, Camera const& camera, int width, int height, Style style,
               Arr<double[3]> const& section = {});
  ~ModelPicture();
  bool draw(ARasterImage* picture);  // false: there is no driver

private:
  struct Parts;
  std::unique_ptr<Parts> m_parts;
};
