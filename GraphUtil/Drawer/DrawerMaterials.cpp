// Which material surfaces are drawn with, and the decals on them.
#include "GNodes/Faces/GFace.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Materials/AssetPool.h"
#include "GraphUtil/Materials/GTextureWrapperParametric.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "GraphUtil/StyleTables/AppearanceAssetTableInterface.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Styles/GStyle.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"

namespace {

// Finds the material and colour of a surface, and fits decals to faces. A material id passes
// through the style overrider first; if it is still unset, the surface's style supplies one, and
// the material table turns the id into a material. The result is cached with its colour, so later
// surfaces with the same key skip that search. Decals are looked up in the asset pool by the
// current pick, so the pick must be set before one is asked for.
MaterialTableInterface const* getMaterialTable(Drawer const& drawer) {
  return drawer.getStyleSettings() ? drawer.getStyleSettings()->getMaterialTable() : nullptr;
}

// Forced colours are pale on surfaces, so that lines stay visible on them.
COLORREF paler(COLORREF color) {
  // Each channel becomes 0.7 of itself plus 76, cut to a whole number: 0 gives 76, and 255 gives
  // 178 + 76 = 254. The sum stays below 256, so no channel spills into the next.
  COLORREF result = 0;
  for (int shift = 0; shift < 24; shift += 8) result |= (COLORREF((color >> shift & 0xFF) * 0.7) + 76) << shift;
  return result;
}

}

// --- Materials

ElementId Drawer::getOverriddenMaterialId(ElementId id) const {
  // Without the overrider the id comes back as it was given.
  if (useGStyleOverrider()) getGStyleOverrider().getMaterialId(getCrNode(), getDefaultNativeGStyleInfo(), &id);
  return id;
}
// Only the id is used. Where a style object overrides, the id stays invalid and the given style's
// id is the answer.
ElementId Drawer::getMaterialGStyleId(ElementId gStyleId) const {
  ElementId id;
  GStyle const* style = nullptr;
  getOverrideGStyleIdXorGStyle(findGStyleInfo(gStyleId), &id, &style);
  return id.isValid() ? id : gStyleId;
}

Material const* Drawer::getMaterial(ElementId renderStyleId, ElementId gStyleId, COLORREF* color,
                                    ElementId* materialId) const {
  renderStyleId = getOverriddenMaterialId(renderStyleId);
  bool const isForced = gfx::isColor(getOverrideColor());
  // The flag goes in beside the colour because 0 is also black: a surface forced to black must
  // differ from one that isn't forced.
  MaterialCacheItem item(renderStyleId, gStyleId, isForced, isForced ? getOverrideColor() : 0, getADocument());
  auto place = getMaterialCache().find(item);
  if (place == getMaterialCache().end()) {
    ElementId id = renderStyleId;
    if (!id.isValid()) id = getGStyleFromGStyleId(getMaterialGStyleId(gStyleId))->getMaterialId();
    if (!id.isValid() && DebugModes::WarnOnMissingMaterials.isOn())
      dbgWarn(8, {"GraphUtil/Drawer", 1256}, "Missing material id when drawing element %d",
              getCurrentElementId().asInteger());
    if (MaterialTableInterface const* const table = getMaterialTable(*this)) {
      // An id the table doesn't know gets the default material, but the item still keeps the id
      // that was asked for.
      Material const* const material = table->getMaterial(id);
      item.setMaterial(material ? material : table->getDefaultMaterial());
    }
    // A forced colour wins over the material's own; the material itself is still the one found
    // above.
    if (isForced) item.setColor(paler(getOverrideColor()));
    else if (item.getMaterial()) item.setColor(item.getMaterial()->getColor());
    item.setMaterialId(id);
    place = getMaterialCache().insert(item).first;
  }
  *color = place->getColor();
  // materialId may be null, color may not.
  if (materialId) *materialId = place->getMaterialId();
  return place->getMaterial();
}

Err Drawer::getMaterialName(ElementId id, AString* name) const {
  MaterialTableInterface const* const table = getMaterialTable(*this);
  return table ? table->getMaterialName(getOverriddenMaterialId(id), name) : ErrNotListed;
}
Err Drawer::getMaterialAppearanceName(ElementId id, AString* name) const {
  MaterialTableInterface const* const table = getMaterialTable(*this);
  Material const* const material = table ? table->getMaterial(getOverriddenMaterialId(id)) : nullptr;
  if (!material) return ErrNotListed;
  AppearanceAssetTableInterface const* const assets = getStyleSettings()->getAppearanceAssetTable();
  // Only a shared asset lends its name. Without one, or without the asset table, the material's
  // own name is given.
  AppearanceAsset const* const shared = assets && material->isSharedAppearanceAsset()
                                            ? assets->getAppearanceAsset(material->getAppearanceAssetId())
                                            : nullptr;
  *name = shared ? shared->getName() : material->getName();
  return ErrNone;
}

ARasterImage* Drawer::accessImage(ImageInfoBase* info) const {
  info->prepareImage(getMFCView());
  return info->getRasterImage();
}

// --- Decals

DecalsByPick const* Drawer::getPickToAssetMap() const {
  return getAssetPool() ? getAssetPool()->get(getADocument()) : nullptr;
}

bool Drawer::needsPicksForDecals() const {
  DisplayStyle::Enum const style = getDisplayStyle();
  // DA_GroundAndSun needs no picks for decals in any style, API_Render included.
  return (style == DisplayStyle::Realistic || style == DisplayStyle::RealisticWithEdges ||
          style == DisplayStyle::Raytrace || getAPIType() == API_Render) &&
         getDrawingAlgorithm() != DA_GroundAndSun && getPickToAssetMap();
}

bool Drawer::isDecalHostNeedDirectTraverse(GRep const* rep) const {
  DecalsByPick const* const decals = getPickToAssetMap();
  if (!decals) return false;
  // API_Render takes any host as soon as there is a decal map; the styles below also need a decal
  // whose pick lies in the element named by the tag of rep.
  if (getAPIType() == API_Render) return true;
  if (getDisplayStyle() != DisplayStyle::Realistic &&
      (getDisplayStyle() != DisplayStyle::RealisticWithEdges || getDrawingAlgorithm() == DA_GroundAndSun))
    return false;
  return std::any_of(decals->begin(), decals->end(),
                     [&](auto const& decal) { return decal.first.getElemId() == ElementId(rep->getTag()); });
}

RenderingAsset const* Drawer::getAssetForCurrentPick(DecalsByPick const& decals) const {
  // An entry can be there with an empty holder, so both are tested.
  RefPtr<RenderingAssetHolder> const* const decal = decals.get(getCurrentPick());
  return decal && *decal ? (*decal)->getAsset() : nullptr;
}

RefPtr<RenderingAssetHolder> Drawer::getDecalAsset(GFace const& face, Material const* material,
                                                   ElementId& materialId) const {
  DecalsByPick const* const decals = getPickToAssetMap();
  RenderingAsset const* const decal = decals ? getAssetForCurrentPick(*decals) : nullptr;
  // Null means that the current pick has no decal; materialId is then left as it was.
  if (!decal) return nullptr;
  // The pool's decal can serve more than one face, so a copy is fitted to this face and the pooled
  // one stays unchanged.
  Owner<RenderingAsset> fitted = decal->clone();
  if (ElementId const* const id = fitted->find<ElementId>("materialId")) materialId = *id;
  GTextureWrapperParametric const wrapper(TextureWrapping_Parametric, &face, face.getForegroundFilling(), material);
  GTextureWrapperParametric::buildSurfaceMaterialProperty(material, &wrapper, fitted.get());
  return new RenderingAssetHolder(std::move(fitted));
}
