#pragma once
#include "GraphUtil/Materials/GTextureWrapper.h"
#include "platform/geometry/TrfUV.h"

class GFace;
class GFilling;
class Material;
class RenderingAsset;

// Puts a texture where the surface's pattern lies: in lengths instead of parameters, from the pattern's origin along
// its direction, moved by the material's own offset. Made on the stack for one face.
class GTextureWrapperParametric : public GTextureWrapper {
public:
  // All are borrowed and may be null; a filling comes with its face.
  GTextureWrapperParametric(GTextureWrappingType type, GFace const* face, GFilling const* filling,
                            Material const* material)
    : GTextureWrapper(type), m_face(face), m_filling(filling), m_material(material) {}
  Arr<float[2]>* transformFloatUVs(Arr<float[2]> const* in, Arr<float[2]>* out) const override;
  Arr<double[2]>* transformUVs(Arr<double[2]> const* in, Arr<double[2]>* out) const override;

  // Fits a decal to a surface: takes its corners through the wrapper, and lays it on the material. Decals may lie on
  // each other. False: there is no asset, or the decal doesn't lie on exactly one other. Material and wrapper may be
  // null.
  static bool buildSurfaceMaterialProperty(Material const* material, GTextureWrapper const* wrapper,
                                           RenderingAsset* asset);

private:
  TrfUV findTransform() const;
  GFace const* m_face;
  GFilling const* m_filling;
  Material const* m_material;
};
