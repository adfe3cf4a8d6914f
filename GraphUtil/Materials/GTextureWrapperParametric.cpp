/*
 * Moves the texture coordinates of a face, and the corners of decals, by one transform. It is put
 * together from the face's tangents, the filling's pattern placement and the material's pattern
 * offset, as far as these are given. Nothing is cached: a call that gets both arrays builds the
 * transform anew. For decals, the walk goes down through those lying on each other and puts the
 * material under the lowest.
 */
#include "GraphUtil/Materials/GTextureWrapperParametric.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Materials/Material.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"

namespace {

constexpr char const* source = "GraphUtil/GTextureWrapperParametric";

template<class Real> Arr<Real[2]>* transformAll(Arr<Real[2]> const* in, Arr<Real[2]>* out, TrfUV const& trf) {
  out->resize(in->size());
  for (int i = 0; i < in->size(); ++i) {
    // Both coordinates are read before either is written, so in and out may be the same array.
    double uv[2] = {(*in)[i][0], (*in)[i][1]};
    trf.transformPoint(uv, uv);
    for (int k = 0; k < 2; ++k) (*out)[i][k] = Real(uv[k]);
  }
  return out;
}
bool isGiven(void const* in, void const* out) {
  if (!in || !out) dbgWarn(8, source, "input or out is null");
  return in && out;
}

// How the surface runs along u and v. Unit vectors when it can't tell
struct Tangents {
  // The tangents are taken at one reference point and stand for the whole face. If that fails, u
  // and v keep their initial values.
  explicit Tangents(GFace const& face) {
    XYZ found[2];
    if (face.evaluateAtReferencePoint(nullptr, gfx::toArrays(found), nullptr) != ErrNone) return;
    u = found[0];
    v = found[1];
  }
  XYZ u{1, 0, 0}, v{0, 1, 0};
};

TrfUV translation(UV const& by) {
  TrfUV trf;
  trf.setVectors({1, 0}, {0, 1}, &by);
  return trf;
}

}

TrfUV GTextureWrapperParametric::findTransform() const {
  bool const keepsAngles = m_face && preserveAnglesInPatternPlacement(m_face);
  TrfUV scale;
  if (m_face && m_face->getSurfaceType() != Surf_Plane) {
    Tangents const along(*m_face);
    double const length = along.u.length();
    // The small term keeps a u tangent of length zero from causing a division by zero.
    double const slant = keepsAngles ? along.u.dot(along.v) / (length + 1e-9) : 0;
    scale.setVectors({length, 0}, {slant, along.v.length()}, nullptr);
  }

  UV offset;
  if (m_material)
    if (UV const* const own = m_material->getRenderingAsset()->find<UV>("PatternOffset")) offset = *own;
  if (!m_filling) return TrfUV::concatTrfUV(scale, translation(offset));

  FillPatternPlacer const& placer = m_filling->getPatternPlacer();
  UV const origin(placer.getOrigin()[0], placer.getOrigin()[1]);
  UV dir(placer.getDir()[0], placer.getDir()[1]);
  if (keepsAngles) {
    // The direction counts in tangents, which may be skewed, so it is measured again in a square
    // frame. With u = (1, 0, 0), v = (1, 1, 0) and dir = (0, 1) it becomes (1, 1), which is made a
    // unit vector below.
    Tangents const along(*m_face);
    XYZ const inSpace = dir.u * along.u + dir.v * along.v;
    XYZ across, e1, e2;
    vecDecompose(along.v.data(), along.u.data(), nullptr, across.data());
    along.u.unit(&e1);
    across.unit(&e2);
    dir = {inSpace.dot(e1), inSpace.dot(e2)};
  }
  if (vecUnit2d(dir.data(), dir.data()) != ErrNone) dir = {1, 0};
  // The offset is turned by the pattern's direction: with dir = (0, 1), an offset of (2, 0)
  // becomes (0, 2).
  UV const turned(dir.u * offset.u - dir.v * offset.v, dir.u * offset.v + dir.v * offset.u);
  TrfUV turn;
  turn.setVectors(dir, placer.isMirrored() ? UV(dir.v, -dir.u) : UV(-dir.v, dir.u), nullptr);
  turn.invert();
  return TrfUV::concatTrfUV(turn, TrfUV::concatTrfUV(scale, translation(turned - origin)));
}

Arr<float[2]>* GTextureWrapperParametric::transformFloatUVs(Arr<float[2]> const* in, Arr<float[2]>* out) const {
  return isGiven(in, out) ? transformAll(in, out, findTransform()) : nullptr;
}
Arr<double[2]>* GTextureWrapperParametric::transformUVs(Arr<double[2]> const* in, Arr<double[2]>* out) const {
  return isGiven(in, out) ? transformAll(in, out, findTransform()) : nullptr;
}

bool GTextureWrapperParametric::buildSurfaceMaterialProperty(Material const* material, GTextureWrapper const* wrapper,
                                                             RenderingAsset* asset) {
  if (!asset) return false;
  if (wrapper)
    for (char const* const name : {"top_left-1", "bottom_left-1", "top_right-1", "bottom_right-1"})
      if (UV const* const corner = asset->find<UV>(name)) {
        Arr<double[2]> uv;
        uv.append({corner->u, corner->v});
        wrapper->transformUVs(&uv, &uv);
        asset->set(name, UV(uv[0][0], uv[0][1]));
      }

  if (auto const* const below = asset->find<Arr<RenderingAsset>>("surface_material")) {
    // The corners of this decal may have been moved already when the answer is false.
    if (below->size() != 1) {
      dbgWarn(8, source, "NULL reference is not allowed");
      return false;
    }
    // The decal below is changed in a copy, which is written back even if a deeper step answered
    // false.
    Arr<RenderingAsset> fitted = *below;
    bool const isDone = buildSurfaceMaterialProperty(material, wrapper, &fitted[0]);
    asset->set("surface_material", fitted);
    return isDone;
  }
  // Nothing lies under this decal yet, so the material's appearance goes there. Without a material
  // it stays bare, and that still counts as done.
  if (material) {
    Arr<RenderingAsset> own;
    own.append(*material->getRenderingAsset());
    asset->set("surface_material", own);
  }
  return true;
}
