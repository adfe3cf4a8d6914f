#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

class GFace;

// Where and how a fill pattern lies on a face.
class FillPatternPlacer {
public:
  DECLARE_VALUE_CLASS(FillPatternPlacer);
  CLASS_ALLOCATION;
  FillPatternPlacer() = default;
  // origin and dir: null for (0, 0) and (1, 0)
  FillPatternPlacer(double const* origin, double const* dir, double scale, bool isMirrored, bool placedDraft);
  // The same placement, carried over to another face. It stays as it is when one of them is null.
  FillPatternPlacer(FillPatternPlacer const& other, GFace const* from, GFace const* to);
  void assign(FillPatternPlacer const& other) { *this = other; }

  double getScale() const { return m_scale; }
  double const (&getOrigin() const)[2] { return m_origin; }  // (u, v) of the pattern's origin
  double const (&getDir() const)[2] { return m_dir; }        // of its x direction; any length
  bool isMirrored() const { return m_isMirrored; }           // its y direction is turned over, in (u, v)
  bool placedDraft() const { return m_placedDraft; }  // a drafting pattern that lies on the face as model patterns do

private:
  double m_scale = 1;
  double m_origin[2] = {0, 0}, m_dir[2] = {1, 0};
  bool m_isMirrored = false, m_placedDraft = false;
};

// Patterns lie on curved surfaces by lengths measured at the middle of the face, not by the face's own parameters.
// Planes and cylinders don't need it. null: a curved face
bool useImprovedPatternPlacement(GFace const* face);
// Whether they keep their angles there
bool preserveAnglesInPatternPlacement(GFace const* face);
