#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "platform/foundation/AString.h"

enum GPointCloudDisplayType : int {};  // the application's; kept and handed on

// How one scan or region of a point cloud is shown.
struct GPointCloudStyle {
  GPointCloudDisplayType displayType{};
  COLORREF color1 = 0;
  COLORREF color2 = 0;
  bool operator==(GPointCloudStyle const&) const = default;
};

// Gives scans and regions of point clouds styles of their own, by name.
class GPointCloudOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GPointCloudOverrider);
  CLASS_ALLOCATION;
  void setPointCloudScanOverride(AString scanName, GPointCloudDisplayType displayType, COLORREF color1,
                                 COLORREF color2);
  void setPointCloudRegionOverride(AString regionName, GPointCloudDisplayType displayType, COLORREF color1,
                                   COLORREF color2);
  void clear() { *this = GPointCloudOverrider(); }
  void getPointCloudOverrides(crs::Map<AString, GPointCloudStyle>& scanStyles,
                              crs::Map<AString, GPointCloudStyle>& regionStyles) const override;

private:
  // Names have tags, counted from 0, and values are stored by tag. Which members belong together, for scans and for
  // regions:
  struct Members {
    crs::Map<AString, int> GPointCloudOverrider::*tags;
    crs::Map<int, GPointCloudDisplayType> GPointCloudOverrider::*displayTypes;
    crs::Map<int, COLORREF> GPointCloudOverrider::*colors1;
    crs::Map<int, COLORREF> GPointCloudOverrider::*colors2;
    int GPointCloudOverrider::*nextTag;
  };
  static Members const scans, regions;
  void checkTags(Members const& of);
  void setStyle(Members const& of, AString const& name, GPointCloudStyle const& style);
  void addStyles(Members const& of, crs::Map<AString, GPointCloudStyle>& styles) const;

  crs::Map<AString, int> m_scansMap;
  crs::Map<int, GPointCloudDisplayType> m_displayTypeMap;
  crs::Map<int, COLORREF> m_color1Map;
  crs::Map<int, COLORREF> m_color2Map;
  crs::Map<AString, int> m_regionsMap;
  crs::Map<int, GPointCloudDisplayType> m_regionDisplayTypeMap;
  crs::Map<int, COLORREF> m_regionColor1Map;
  crs::Map<int, COLORREF> m_regionColor2Map;
  int m_maxTag = 0;
  int m_maxRegionTag = 0;
};
