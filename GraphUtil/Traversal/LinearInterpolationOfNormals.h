#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"
#include "platform/geometry/XYZ.h"

class ADumpContext;
class GCurve;
class GFace;
class GView;
class TessEpsCntrl;
struct Trf;

// The normals of a face along a curve that lies on it: sampled where the curve is tessellated, interpolated between.
// Without two samples at least it is empty: it answers nothing, and transform changes nothing.
class LinearInterpolationOfNormals {
public:
  DECLARE_VALUE_CLASS(LinearInterpolationOfNormals);
  CLASS_ALLOCATION;

  LinearInterpolationOfNormals() = default;
  // As many parameters as normals, by ascending parameter
  LinearInterpolationOfNormals(Arr<double> const& params, Arr<XYZ> const& normals);
  // trf: from the face's frame to the curve's; may be null
  LinearInterpolationOfNormals(GCurve const* curve, GFace const* face, TessEpsCntrl const& eps, Trf const* trf);
  LinearInterpolationOfNormals(LinearInterpolationOfNormals const& other) { assign(other); }
  LinearInterpolationOfNormals& operator=(LinearInterpolationOfNormals const& other) { return assign(other); }
  LinearInterpolationOfNormals& assign(LinearInterpolationOfNormals const& other);  // an empty one changes nothing
  Owner<LinearInterpolationOfNormals> copy() const { return Owner(new LinearInterpolationOfNormals(*this)); }

  // The unit normal at a parameter of the curve; beyond the ends that of the end. 1: empty. 6, with a zero normal:
  // there is none.
  Err evaluate(bool normalized, double t, XYZ& normal) const;
  void transform(Trf const& trf);
  void dump(ADumpContext& out) const;

private:
  bool isUsable() const { return m_params.size() >= 2 && m_normals.size() == m_params.size(); }

  Arr<double> m_params;
  Arr<XYZ> m_normals;  // zero where the face has none
};

// Moves the points of a curve by one page unit along the normals, to the side that the viewer sees, so that the curve
// isn't hidden by its face. The points lie evenly between the two parameters. Those after the first one without a
// normal stay, and so do all when something is null.
void offsetPointsAlongNormals(LinearInterpolationOfNormals const* normals, GView const* view, double const* params,
                              Arr<double[3]>* points);
