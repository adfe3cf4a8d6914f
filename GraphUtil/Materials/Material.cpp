/*
 * Stores, copies and compares materials. The stored class lists the present members first, then
 * takes in members that only older models have, and last fills in what those models lack. Old
 * structural values that lay in the material itself are gathered in a StructuralPropertySet made
 * on demand. Copying writes the fields directly, while the setters go through change(), which
 * tells the owning element. All three ways of cloning start from a default material and fill it by
 * assign or copySemi.
 */
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/StyleTables/ColorId.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Resources.h"

DEFINE_STORED_CLASS(Material) {
  list.version(13);
  list.member("m_name", &Material::m_name);
  list.member("m_transparency", &Material::m_transparency);
  list.member("m_smoothness", &Material::m_smoothness);
  list.member("m_cutPatternId", &Material::m_cutPatternId);
  list.member("m_cutPatternColor", &Material::m_cutPatternColor);
  list.member("m_surfacePatternId", &Material::m_surfacePatternId);
  list.member("m_surfacePatternColor", &Material::m_surfacePatternColor);
  list.member("m_cutBackgroundPatternId", &Material::m_cutBackgroundPatternId);
  list.member("m_cutBackgroundPatternColor", &Material::m_cutBackgroundPatternColor);
  list.member("m_surfaceBackgroundPatternId", &Material::m_surfaceBackgroundPatternId);
  list.member("m_surfaceBackgroundPatternColor", &Material::m_surfaceBackgroundPatternColor);
  list.member("m_color", &Material::m_color);
  list.member("m_shininess", &Material::m_shininess);
  list.member("m_glow", &Material::m_glow);
  list.member("m_bUseRenderAppearance", &Material::m_bUseRenderAppearance);
  list.member("m_accuRenderLib", &Material::m_accuRenderLib);
  list.member("m_accuRenderName", &Material::m_accuRenderName);
  list.member("m_keywords", &Material::m_keywords);
  list.member("m_sMaterialClass", &Material::m_sMaterialClass);
  list.member("m_sCategory", &Material::m_sCategory);
  list.member("m_asset", &Material::m_asset);
  list.member("m_appearanceAssetId", &Material::m_appearanceAssetId);
  list.member("m_structuralPropertySetId", &Material::m_structuralPropertySetId);
  list.member("m_oStructuralPropertySet", &Material::m_oStructuralPropertySet);
  list.member("m_oStructuralPropertySetNew", &Material::m_oStructuralPropertySetNew);
  list.member("m_assetMap", &Material::m_assetMap);

  // Older models have the colour as a ColorId, whose integer is taken as the COLORREF.
  list.removed<ColorId>("m_colorId",
                        [](Material& material, ColorId id) { material.setColor(COLORREF(id.asInteger())); });
  // The next two values are read and dropped. Whether the appearance is shared now follows from
  // m_appearanceAssetId alone.
  list.removed<int>("m_materialUsage", [](Material&, int) {});
  list.removed<bool>("m_bSharedAppearanceAsset", [](Material&, bool) {});
  listOldStructuralMembers(list);

  // The foreground patterns start out as none, and in the next step their colours as black.
  list.upgrade(1, [](Material& material) {
    material.setCutForegroundPatternId(ElementId());
    material.setSurfaceForegroundPatternId(ElementId());
  });
  list.upgrade(4, [](Material& material) {
    material.setCutForegroundPatternColor(0);
    material.setSurfaceForegroundPatternColor(0);
  });
  // The category starts as a copy of the class, just as the field initializers do it for a new
  // material.
  list.upgrade(12, [](Material& material) { material.setCategory(material.getMaterialClass()); });
}

// The oldest models hold the structural data in the material itself.
void Material::listOldStructuralMembers(gfx::MemberList<Material>& list) {
  using Set = StructuralPropertySet;
  // The first old member that arrives creates the set, so their order doesn't matter, and a
  // material without any keeps a null set. The callbacks below hold copies of this lambda, not
  // references, so they don't depend on this function still running.
  auto const setOf = [](Material& material) -> Set& {
    if (!material.m_oStructuralPropertySet) material.m_oStructuralPropertySet = new Set;
    return *material.m_oStructuralPropertySet;
  };
  // The stored type is deduced from the field in StructuralPropertySet. Changing a field's type
  // there also changes the type under which the old value is read here.
  auto const moved = [&]<class M>(char const* name, M Set::*place) {
    list.removed<M>(name, [=](Material& material, M& value) { setOf(material).*place = std::move(value); });
  };
  // Three single numbers, with names ending in 1 to 3, become the components 0 to 2 of one vector:
  // "m_youngModulus2" goes to m_youngModulus[1].
  auto const perAxis = [&](std::string const& name, XYZ Set::*place) {
    for (int axis = 0; axis < 3; ++axis)
      list.removed<double>((name + char('1' + axis)).c_str(),
                           [=](Material& material, double value) { (setOf(material).*place)[axis] = value; });
  };
  perAxis("m_youngModulus", &Set::m_youngModulus);
  perAxis("m_poissonModulus", &Set::m_poissonModulus);
  perAxis("m_shearModulus", &Set::m_shearModulus);
  moved("m_unitWeight", &Set::m_unitWeight);
  // The stored name differs from the name of the field, so the two can't be derived from each
  // other.
  perAxis("m_thermalExpCoeff", &Set::m_thermalExpansionCoefficient);
  moved("m_dampingRatio", &Set::m_dampingRatio);
  moved("m_concreteCompression", &Set::m_concreteCompression);
  moved("m_bendingReinforcement", &Set::m_bendingReinforcement);
  moved("m_shearReinforcement", &Set::m_shearReinforcement);
  moved("m_shearStrengthReduction", &Set::m_shearStrengthReduction);
  moved("m_minimumYieldStress", &Set::m_minimumYieldStress);
  moved("m_minimumTensileStrength", &Set::m_minimumTensileStrength);
  moved("m_reductionFactor", &Set::m_reductionFactor);
  moved("m_resistanceCalcStrength", &Set::m_resistanceCalcStrength);
  moved("m_bending", &Set::m_bending);
  moved("m_compressionParallel", &Set::m_compressionParallel);
  moved("m_compressionPerpendicular", &Set::m_compressionPerpendicular);
  moved("m_shearParallel", &Set::m_shearParallel);
  moved("m_shearPerpendicular", &Set::m_shearPerpendicular);
  moved("m_species", &Set::m_species);
  moved("m_grade", &Set::m_grade);
  // From here on the old values are integers or types that need converting, so they go through
  // methods of the set instead of straight into a field.
  list.removed<int>("m_lightWeight", [=](Material& material, int on) { setOf(material).setLightweightInt(on); });
  list.removed<int>("m_behavior", [=](Material& material, int behavior, ClassUpgradeContext const& context) {
    setOf(material).upgrade_m_behavior_(behavior, context);
  });
  list.removed<MaterialType>("m_materialType",
                             [=](Material& material, MaterialType type, ClassUpgradeContext const& context) {
                               setOf(material).upgrade_m_materialType_(type, context);
                             });
}

// The field initializer of m_sMaterialClass calls this. m_sCategory then copies that field, so it
// must stay declared after it.
AString Material::unassignedName() {
  AString name;
  name.loadString({"IDS_MATERIAL_NAME_UNASSIGNED", 10065});
  return name;
}

// Members not listed here come from their field initializers, so class and category both start as
// the unassigned name. The values are taken as given.
Material::Material(AString const& name, COLORREF color, float transparency, bool glow, float smoothness, int shininess)
  : m_name(name), m_transparency(transparency), m_smoothness(smoothness), m_color(color), m_shininess(shininess),
    m_glow(glow) {}

// --- Copies

void Material::assign(Material const& other) {
  // The fields are written without change(), so the element of this material isn't told. A caller
  // that needs it to know must see to that itself. The token stays as it was.
  copySemi(other);
  m_glow = other.m_glow;
  m_bUseRenderAppearance = other.m_bUseRenderAppearance;
  m_smoothness = other.m_smoothness;
  m_shininess = other.m_shininess;
  m_accuRenderLib = other.m_accuRenderLib;
  m_accuRenderName = other.m_accuRenderName;
  // Assigning a material to itself would replace the set by its own clone, and pointers handed out
  // by getStructuralPropertySet would dangle.
  if (&other != this) setStructuralPropertySet(other.getStructuralPropertySet());
  m_sMaterialClass = other.m_sMaterialClass;
  m_sCategory = other.m_sCategory;
  m_keywords = other.m_keywords;
  m_asset = other.m_asset;
  m_appearanceAssetId = other.m_appearanceAssetId;
  m_assetMap.assign(other.m_assetMap);
}
// Both assign and semiClone rely on this, so a field added here is copied by full and by partial
// copies.
void Material::copySemi(Material const& other) {
  m_name = other.m_name;
  m_color = other.m_color;
  m_transparency = other.m_transparency;
  m_cutPatternId = other.m_cutPatternId;
  m_cutPatternColor = other.m_cutPatternColor;
  m_cutBackgroundPatternId = other.m_cutBackgroundPatternId;
  m_cutBackgroundPatternColor = other.m_cutBackgroundPatternColor;
  m_surfacePatternId = other.m_surfacePatternId;
  m_surfacePatternColor = other.m_surfacePatternColor;
  m_surfaceBackgroundPatternId = other.m_surfaceBackgroundPatternId;
  m_surfaceBackgroundPatternColor = other.m_surfaceBackgroundPatternColor;
}

Owner<Material> Material::clone() const {
  Owner<Material> copy(new Material);
  copy->assign(*this);
  return copy;
}
// The copy has no element yet, so setting its name reports to nobody.
Owner<Material> Material::clone(AString const& name) const {
  Owner<Material> copy = clone();
  copy->setName(name);
  return copy;
}
// What copySemi leaves out keeps its default, such as a smoothness of 0.5 and a shininess of 64.
Owner<Material> Material::semiClone() const {
  Owner<Material> copy(new Material);
  copy->copySemi(*this);
  return copy;
}

// Numbers of type float may differ slightly, by falmostEqual, and the material class may differ in
// case; the other values must be equal. With ignoreIds it still counts whether an appearance is
// shared: ids 5 and 7 then pass as equal, but 5 and -1 don't.
bool Material::isAlmostEqual(Material const& other, bool ignoreIds) const {
  auto const areSame = [&](auto... members) { return (isSame(this->*members, other.*members) && ...); };
  return m_assetMap.equals(other.m_assetMap, ignoreIds) &&
         areSame(&Material::m_name, &Material::m_color, &Material::m_bUseRenderAppearance, &Material::m_transparency,
                 &Material::m_glow, &Material::m_smoothness, &Material::m_shininess, &Material::m_accuRenderLib,
                 &Material::m_accuRenderName, &Material::m_keywords) &&
         areSame(&Material::m_cutPatternColor, &Material::m_cutBackgroundPatternColor, &Material::m_surfacePatternColor,
                 &Material::m_surfaceBackgroundPatternColor) &&
         (ignoreIds ||
          areSame(&Material::m_cutPatternId, &Material::m_cutBackgroundPatternId, &Material::m_surfacePatternId,
                  &Material::m_surfaceBackgroundPatternId, &Material::m_appearanceAssetId)) &&
         isSharedAppearanceAsset() == other.isSharedAppearanceAsset() && m_asset.isEqual(other.m_asset) &&
         m_sMaterialClass.compareNoCase(other.m_sMaterialClass) == 0;
}

// --- Assets

void Material::setRenderingAsset_(RenderingAsset const* asset) {
  // The asset must not be null. One of the wrong type leaves the material as it was, and an equal
  // one doesn't touch the element.
  if (asset->getAssetType() == RenderingAssetType::Appearance) change(m_asset, *asset, Atom_RenderingAsset);
  else dbgWarn(8, {"GraphUtil/Material", 468}, "Incorrect type of assets");
}

// Null removes a shared id as well as an own set, since clearAsset drops both.
void Material::setStructuralPropertySetNew(PropertySetBase const* set) {
  if (set) m_assetMap.setAsset(BuiltInMaterialAssetTypes::Structural, set);
  else m_assetMap.clearAsset(BuiltInMaterialAssetTypes::Structural);
}
