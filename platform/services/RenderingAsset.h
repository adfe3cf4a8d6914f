#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/foundation/RefPtr.h"
#include "platform/geometry/XYZ.h"
#include "platform/objects/AObject.h"
#include <type_traits>
#include <utility>

enum class RenderingAssetType : int {
  None = 0,
  Light = 3,
  Appearance = 4,
  RenderQuality = 7,
  Environment = 8,
  Exposure = 9
};

class RenderingAsset : public AObject {
public:
  static constexpr char const* GENERIC = "Generic";  // name of assets that need none of their own

  RenderingAsset();  // no name, type None, no properties
  RenderingAsset(AString const& name, RenderingAssetType type);
  RenderingAsset(RenderingAsset const& other);  // copies are deep, connected assets included
  RenderingAsset& operator=(RenderingAsset const& other);
  ~RenderingAsset() override;
  Owner<RenderingAsset> clone() const;

  AString const& getName() const;
  RenderingAssetType getAssetType() const;
  bool isEqual(RenderingAsset const& other) const;  // name, type and all properties, in any order, values exactly
  bool operator==(RenderingAsset const& other) const { return isEqual(other); }

  // A value is a bool, int, float, double, UV, AString, ElementId or Arr<RenderingAsset> (connected assets). Names are
  // unique and case counts. null when there is none of that name and type. Valid until it is set or removed
  template<class T> T const* find(AString const& name) const;
  // Adds the property or replaces its value, also one of another type. Texts as AString
  template<class T> void set(AString const& name, T const& value);
  bool removeByName(AString const& name);  // false: there was none
  int size() const;                        // number of properties

  void dump(ADumpContext& out) const override;  // name and type; with verbosity also the properties
  DECLARE_RUNTIME_CLASS(RenderingAsset);        // stored whole, embedded or owned

private:
  template<class T> using Values = crs::Map<AString, T>;
  template<class T, class Asset> static auto& valuesOf(Asset& asset);
  template<class Visit> static void forEachType(Visit const& visit);
  AString m_name;
  RenderingAssetType m_type = RenderingAssetType::None;
  Values<bool> m_bools;
  Values<int> m_ints;
  Values<float> m_floats;
  Values<double> m_doubles;
  Values<UV> m_uvs;
  Values<AString> m_texts;
  Values<ElementId> m_ids;
  Values<Arr<RenderingAsset>> m_connected;
};

template<class T, class Asset> auto& RenderingAsset::valuesOf(Asset& asset) {
  if constexpr (std::is_same_v<T, bool>) return asset.m_bools;
  else if constexpr (std::is_same_v<T, int>) return asset.m_ints;
  else if constexpr (std::is_same_v<T, float>) return asset.m_floats;
  else if constexpr (std::is_same_v<T, double>) return asset.m_doubles;
  else if constexpr (std::is_same_v<T, UV>) return asset.m_uvs;
  else if constexpr (std::is_same_v<T, AString>) return asset.m_texts;
  else if constexpr (std::is_same_v<T, ElementId>) return asset.m_ids;
  else {
    static_assert(std::is_same_v<T, Arr<RenderingAsset>>, "an asset has no values of this type");
    return asset.m_connected;
  }
}

template<class T> T const* RenderingAsset::find(AString const& name) const { return valuesOf<T>(*this).get(name); }

template<class T> void RenderingAsset::set(AString const& name, T const& value) {
  T copy = value;  // the value may lie in what is removed
  removeByName(name);
  valuesOf<T>(*this)[name] = std::move(copy);
}

// Shares one asset among drawing commands. Held by RefPtr.
class RenderingAssetHolder {
public:
  explicit RenderingAssetHolder(Owner<RenderingAsset> asset);
  ~RenderingAssetHolder();
  RenderingAsset const* getAsset() const;  // may be null
  ThreadSafeReferenceCount& getRefCt() const;
private:
  Owner<RenderingAsset> m_asset;
  mutable ThreadSafeReferenceCount m_refCount;
};

// The renderer's stock of assets. Implemented by the extension or application that has a renderer.
class RenderingAssetManager {
public:
  virtual ~RenderingAssetManager() = default;
  // Appends all assets of a type. Skies come in the order of the sky styles: no clouds, very few, few, cloudy, very
  // cloudy.
  virtual void getAssets(RenderingAssetType type, Arr<RenderingAsset const*>* assets) const = 0;
  // Today's form of an asset from an old file, or null
  virtual Owner<RenderingAsset> getCurrentAsset(RenderingAsset const& old) const = 0;
};
