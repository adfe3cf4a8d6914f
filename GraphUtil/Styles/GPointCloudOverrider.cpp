/*
 * Stores display styles for named scans and regions, with the same code for both. A name leads to
 * a tag, and the tag leads to one value in each of three maps. The Members constants say which
 * maps and which counter a call works on. Setting a style goes through setStyle, reading through
 * addStyles, and checkTags renumbers tags from stored data that break the numbering.
 */
#include "GraphUtil/Styles/GPointCloudOverrider.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GPointCloudOverrider) {
  list.version(3);
  list.member("m_scansMap", &GPointCloudOverrider::m_scansMap);
  list.member("m_displayTypeMap", &GPointCloudOverrider::m_displayTypeMap);
  list.member("m_color1Map", &GPointCloudOverrider::m_color1Map);
  list.member("m_color2Map", &GPointCloudOverrider::m_color2Map);
  // Despite its name this is the next free tag: once two names have 0 and 1, it is 2.
  list.member("m_maxTag", &GPointCloudOverrider::m_maxTag);
  list.member("m_regionsMap", &GPointCloudOverrider::m_regionsMap);
  list.member("m_regionDisplayTypeMap", &GPointCloudOverrider::m_regionDisplayTypeMap);
  list.member("m_regionColor1Map", &GPointCloudOverrider::m_regionColor1Map);
  list.member("m_regionColor2Map", &GPointCloudOverrider::m_regionColor2Map);
  list.member("m_maxRegionTag", &GPointCloudOverrider::m_maxRegionTag);
  // setStyle trusts the tags and the counter, so stored ones are checked for scans and regions
  // alike.
  list.upgrade(gfx::anyVersion, [](GPointCloudOverrider& overrider) {
    overrider.checkTags(GPointCloudOverrider::scans);
    overrider.checkTags(GPointCloudOverrider::regions);
  });
}

using G = GPointCloudOverrider;
// The order must follow the fields of Members. Both colour maps have the same type, so swapping
// them would still compile.
constinit G::Members const G::scans{&G::m_scansMap, &G::m_displayTypeMap, &G::m_color1Map, &G::m_color2Map,
                                    &G::m_maxTag};
constinit G::Members const G::regions{&G::m_regionsMap, &G::m_regionDisplayTypeMap, &G::m_regionColor1Map,
                                      &G::m_regionColor2Map, &G::m_maxRegionTag};

void GPointCloudOverrider::setPointCloudScanOverride(AString scanName, GPointCloudDisplayType displayType,
                                                     COLORREF color1, COLORREF color2) {
  setStyle(scans, scanName, {displayType, color1, color2});
}
void GPointCloudOverrider::setPointCloudRegionOverride(AString regionName, GPointCloudDisplayType displayType,
                                                       COLORREF color1, COLORREF color2) {
  setStyle(regions, regionName, {displayType, color1, color2});
}
void GPointCloudOverrider::getPointCloudOverrides(crs::Map<AString, GPointCloudStyle>& scanStyles,
                                                  crs::Map<AString, GPointCloudStyle>& regionStyles) const {
  addStyles(scans, scanStyles);
  addStyles(regions, regionStyles);
}

void GPointCloudOverrider::setStyle(Members const& of, AString const& name, GPointCloudStyle const& style) {
  // A known name keeps its tag and only its values are replaced. Setting A, B and A again gives A
  // 0 and B 1, and leaves the counter at 2.
  auto const [place, isNew] = (this->*of.tags).insert({name, this->*of.nextTag});
  if (isNew) ++(this->*of.nextTag);
  int const tag = place->second;
  (this->*of.displayTypes)[tag] = style.displayType;
  (this->*of.colors1)[tag] = style.color1;
  (this->*of.colors2)[tag] = style.color2;
}

template<class T> static T valueOr0(crs::Map<int, T> const& values, int tag) {
  // A tag without a stored value reads as zero.
  T const* value = values.get(tag);
  return value ? *value : T();
}

// In damaged data names may share a tag, or the next name would get one that is taken. Then all are numbered anew.
void GPointCloudOverrider::checkTags(Members const& of) {
  int const count = (this->*of.tags).size();
  crs::Set<int> tags;
  for (auto const& [name, tag] : this->*of.tags) tags.insert(tag);
  // Passes only if the tags are exactly 0 to count - 1, each used once, and the counter equals
  // count. If A and B both have tag 0, the set has size 1 and count is 2, so they are renumbered.
  if (this->*of.nextTag == count && tags.size() == count && tags.lower_bound(0) == tags.begin() &&
      tags.lower_bound(count) == tags.end())
    return;

  // The styles are copied out first, because they can't be found once the tags are cleared. The
  // value maps may keep leftovers: setStyle overwrites all three values of a tag it gives out.
  crs::Map<AString, GPointCloudStyle> styles;
  addStyles(of, styles);
  (this->*of.tags).clear();
  this->*of.nextTag = 0;
  for (auto const& [name, style] : styles) setStyle(of, name, style);
}

void GPointCloudOverrider::addStyles(Members const& of, crs::Map<AString, GPointCloudStyle>& styles) const {
  for (auto const& [name, tag] : this->*of.tags)
    styles.insert(
        {name,
         {valueOr0(this->*of.displayTypes, tag), valueOr0(this->*of.colors1, tag), valueOr0(this->*of.colors2, tag)}});
}
