/*
 * Lists the stored members of a shared appearance, checks the type of a rendering asset before it
 * is taken over, and compares appearances by value.
 */
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(AppearanceAsset) {
  list.base<PropertySetBase>();
  list.version(1);
  list.member("m_Name", &AppearanceAsset::m_name);
  list.member("m_Asset", &AppearanceAsset::m_asset);
  list.member("m_transparency", &AppearanceAsset::m_transparency);
  list.member("m_color", &AppearanceAsset::m_color);
}

// Null gives a warning and false, so the type is read only from an existing asset.
bool AppearanceAsset::isAppearanceAsset_(RenderingAsset const* asset) {
  if (!asset) dbgWarn(8, "GraphUtil/AppearanceAsset", "NULL argument");
  return asset && asset->getAssetType() == RenderingAssetType::Appearance;
}

// Copies the whole asset. Null leaves the present one in place and only warns.
void AppearanceAsset::setAsset_(RenderingAsset const* asset) {
  if (asset) m_asset = *asset;
  else dbgWarn(8, "GraphUtil/AppearanceAsset", "AppearanceAsset should have asset and shouldn't be NULL");
}

bool AppearanceAsset::isEqual(AppearanceAsset const& other) const {
  return m_name == other.m_name && m_asset.isEqual(other.m_asset) && m_transparency == other.m_transparency &&
         m_color == other.m_color;
}

// The cast gives null for a null pointer and for another kind of property set, and both count as
// unequal.
bool AppearanceAsset::equals_(PropertySetBase const* other) const {
  auto const* asset = dynamic_cast<AppearanceAsset const*>(other);
  return asset && isEqual(*asset);
}
