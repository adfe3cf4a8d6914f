/*
 * Holds a name, a colour, a transparency and a rendering asset by value, so that a copy shares no
 * asset with its source. Copying and comparing through the base class lead to the typed methods
 * here.
 */
#pragma once
#include "GraphUtil/Materials/PropertySetBase.h"
#include "platform/foundation/ColorRef.h"
#include "platform/services/RenderingAsset.h"

// A named appearance for renderings, which several materials can share.
class AppearanceAsset : public PropertySetBase, public ReferenceableClass {
public:
  DECLARE_RUNTIME_CLASS(AppearanceAsset);
  AppearanceAsset() = default;
  explicit AppearanceAsset(AString const& name) : m_name(name) {}
  void assign(AppearanceAsset const& other) { *this = other; }
  Owner<AppearanceAsset> copy() const { return Owner(new AppearanceAsset(*this)); }
  bool isEqual(AppearanceAsset const& other) const;

  AString getName() const { return m_name; }
  void setName(AString name) { m_name = std::move(name); }
  COLORREF getColor() const { return m_color; }
  void setColor(COLORREF color) { m_color = color; }
  float getTransparency() const { return m_transparency; }
  // Taken as it is, without a check of its range.
  void setTransparency(float transparency) { m_transparency = transparency; }
  // Points into this object, so it is never null, must not outlive the object, and shows the new
  // content after the asset is replaced.
  RenderingAsset const* getAsset() const { return &m_asset; }
  void setAsset(RenderingAsset const* asset);  // keeps a copy. Throws for null, and for an asset that is no appearance

private:
  bool isAppearanceAsset(RenderingAsset const* asset) const;
  static bool isAppearanceAsset_(RenderingAsset const* asset);
  void setAsset_(RenderingAsset const* asset);
  Owner<PropertySetBase> copyVirtual_() const override { return copy(); }
  bool equals_(PropertySetBase const* other) const override;

  float m_transparency = 0;
  COLORREF m_color = 0;
  AString m_name;
  // Starts with the appearance type, so even an untouched object holds an asset of the kind that
  // isAppearanceAsset_ accepts.
  RenderingAsset m_asset{RenderingAsset::GENERIC, RenderingAssetType::Appearance};
};
