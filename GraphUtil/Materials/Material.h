#pragma once
#include "GraphUtil/Materials/MaterialAssetMap.h"
#include "GraphUtil/Materials/StructuralPropertySet.h"
#include "platform/foundation/ColorRef.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/DataAccessToken.h"
#include "platform/services/RenderingAsset.h"

// A material of the model: how its surfaces look in shaded views and in renderings, which patterns fill them, and its
// structural data. It belongs to an element, which hears of each change through a setter: before it, and for what it
// watches also after it. Setting what is there already changes nothing. Values aren't checked.
class Material {
public:
  DECLARE_VALUE_CLASS(Material);
  CLASS_ALLOCATION;
  Material() = default;
  Material(AString const& name, COLORREF color, float transparency, bool glow, float smoothness, int shininess);
  Material(Material const&) = delete;
  void assign(Material const& other);  // copies all but the element and the deprecated members
  Owner<Material> clone() const;       // the same, as a new material
  Owner<Material> clone(AString const& name) const;
  Owner<Material> semiClone() const;                                // only name, colour, transparency and patterns
  bool isAlmostEqual(Material const& other, bool ignoreIds) const;  // neither category nor structural set count

  AString getName() const { return m_name; }
  void setName(AString name) { change(m_name, std::move(name), Atom_Name); }
  AString getMaterialClass() const { return m_sMaterialClass; }
  void setMaterialClass(AString name) { change(m_sMaterialClass, std::move(name)); }
  AString getCategory() const { return m_sCategory; }
  void setCategory(AString name) { change(m_sCategory, std::move(name)); }
  AString getKeywords() const { return m_keywords; }
  void setKeywords(AString keywords) { change(m_keywords, std::move(keywords)); }

  // Shaded surfaces
  static bool isColorValid(COLORREF color) { return color < 0x1000000; }
  COLORREF getColor() const { return m_color; }
  void setColor(COLORREF color) { change(m_color, color); }
  float getTransparency() const { return m_transparency; }  // 0 opaque, 1 clear
  void setTransparency(float transparency) { change(m_transparency, transparency); }
  float getSmoothness() const { return m_smoothness; }
  void setSmoothness(float smoothness) { change(m_smoothness, smoothness); }
  int getShininess() const { return m_shininess; }
  void setShininess(int shininess) { change(m_shininess, shininess); }
  bool getGlow() const { return m_glow; }
  void setGlow(bool on) { change(m_glow, on); }
  bool getUseRenderAppearanceForShadedColor() const { return m_bUseRenderAppearance; }
  void setUseRenderAppearanceForShadedColor(bool on) { change(m_bUseRenderAppearance, on); }

  // Patterns on surfaces that are cut, and on those that are seen
#define PATTERN(Name, member, atom)                                                \
  ElementId get##Name##PatternId() const { return member##PatternId; }             \
  void set##Name##PatternId(ElementId id) { change(member##PatternId, id, atom); } \
  COLORREF get##Name##PatternColor() const { return member##PatternColor; }        \
  void set##Name##PatternColor(COLORREF color) { change(member##PatternColor, color, atom); }
  PATTERN(CutForeground, m_cut, Atom_CutPattern)
  PATTERN(CutBackground, m_cutBackground, Atom_CutPattern)
  PATTERN(SurfaceForeground, m_surface, Atom_SurfacePattern)
  PATTERN(SurfaceBackground, m_surfaceBackground, Atom_SurfacePattern)
#undef PATTERN

  // Renderings: by an appearance of its own, or by one that materials share
  RenderingAsset const* getRenderingAsset() const { return &m_asset; }
  void setRenderingAsset(RenderingAsset const* asset);  // keeps a copy. Warns when it isn't an appearance
  bool isSharedAppearanceAsset() const { return m_appearanceAssetId >= ElementId(0); }
  ElementId getAppearanceAssetId() const { return m_appearanceAssetId; }
  void setAppearanceAssetId(ElementId id) { change(m_appearanceAssetId, id); }
  // Names in the library of a former renderer
  AString getAccuRenderLib() const { return m_accuRenderLib; }
  void setAccuRenderLib(AString name) { change(m_accuRenderLib, std::move(name)); }
  AString getAccuRenderName() const { return m_accuRenderName; }
  void setAccuRenderName(AString name) { change(m_accuRenderName, std::move(name)); }

  // Structural and thermal data. The element doesn't hear of these.
  MaterialAssetMap const* getAssetMap() const { return &m_assetMap; }
  MaterialAssetMap* getAssetMapForWrite() { return &m_assetMap; }
  // The structural asset in that map: shared by its id, ...
  ElementId getStructuralPropertySetId() const { return m_assetMap.getAssetId(BuiltInMaterialAssetTypes::Structural); }
  void setStructuralPropertySetId(ElementId id) { m_assetMap.setAssetId(BuiltInMaterialAssetTypes::Structural, id); }
  // ... or of this material alone. Null: none. The setter keeps a copy
  PropertySetBase const* getStructuralPropertySetNew() const {
    return m_assetMap.getAssetPointer(BuiltInMaterialAssetTypes::Structural);
  }
  PropertySetBase* getStructuralPropertySetNewForWrite() {
    return m_assetMap.getAssetPointerForWrite(BuiltInMaterialAssetTypes::Structural);
  }
  void setStructuralPropertySetNew(PropertySetBase const* set);
  // The same as older models have it. Null: none. The setter keeps a copy
  StructuralPropertySet const* getStructuralPropertySet() const { return m_oStructuralPropertySet.get(); }
  StructuralPropertySet* getStructuralPropertySetForWrite() { return m_oStructuralPropertySet.get(); }
  void setStructuralPropertySet(StructuralPropertySet const* set) {
    m_oStructuralPropertySet = set ? set->clone() : nullptr;
  }
  // The same as models in between have it. The application moves these to the map
  ElementId getDeprecatedStructuralPropertySetId() const { return m_structuralPropertySetId; }
  void setDeprecatedStructuralPropertySetId(ElementId id) { m_structuralPropertySetId = id; }
  PropertySetBase const* getDeprecatedStructuralPropertySet() const { return m_oStructuralPropertySetNew.get(); }

  // The element that it belongs to; null as long as nobody said
  void _setDataAccessToken(DataAccessToken token) { m_token = token; }
  DataAccessToken _generateDataAccessTokenForChild() const { return m_token; }  // for what the material owns
  Element const* getElementFromToken() const { return m_token.getElement(); }
  Element* getElementFromToken() { return m_token.getElement(); }
  void preTouchElement() const { m_token.preTouchElement(); }
  void markAtomTouched(AtomType atom, int index) const { m_token.markAtomTouched(atom, index); }
  void markAtomTouched(AtomType atom, ElementId id) const { m_token.markAtomTouched(atom, id); }

private:
  // What the element watches
  static constexpr AtomType Atom_None = 0, Atom_SurfacePattern = 68, Atom_CutPattern = 69, Atom_Name = 79,
                            Atom_RenderingAsset = 1057;
  static bool isSame(float a, float b) { return falmostEqual(a, b); }
  template<class M> static bool isSame(M const& a, M const& b) { return a == b; }
  template<class M> void change(M& member, M value, AtomType atom = Atom_None) {
    if (isSame(member, value)) return;
    m_token.preTouchElement();
    member = std::move(value);
    if (atom != Atom_None) m_token.markAtomTouched(atom);
  }
  static AString unassignedName();
  static void listOldStructuralMembers(gfx::MemberList<Material>& list);
  void copySemi(Material const& other);  // what semiClone copies
  void setRenderingAsset_(RenderingAsset const* asset);

  DataAccessToken m_token;
  AString m_name;
  Owner<StructuralPropertySet> m_oStructuralPropertySet;
  Owner<PropertySetBase> m_oStructuralPropertySetNew;
  float m_transparency = 0;
  float m_smoothness = 0.5f;
  ElementId m_cutPatternId;
  COLORREF m_cutPatternColor = 0;
  ElementId m_cutBackgroundPatternId;
  COLORREF m_cutBackgroundPatternColor = 0;
  ElementId m_surfacePatternId;
  COLORREF m_surfacePatternColor = 0;
  ElementId m_surfaceBackgroundPatternId;
  COLORREF m_surfaceBackgroundPatternColor = 0;
  COLORREF m_color = 0;
  int m_shininess = 64;
  ElementId m_appearanceAssetId;
  ElementId m_structuralPropertySetId;
  bool m_glow = false;
  bool m_bUseRenderAppearance = false;
  AString m_accuRenderLib, m_accuRenderName, m_keywords;
  AString m_sMaterialClass = unassignedName();
  AString m_sCategory = m_sMaterialClass;
  RenderingAsset m_asset{RenderingAsset::GENERIC, RenderingAssetType::Appearance};
  MaterialAssetMap m_assetMap;
};
