/*
 * Keeps a mesh's colours in step with its facets and points. The flag picks a row of a small
 * table, which tells the array in use and how many entries a facet or a point takes; growing,
 * copying and removing work from those counts. The owner must report each change of the mesh, as
 * nothing here can notice it. The setters check flag and index, while copyFacet leaves the range
 * to its caller.
 */
#include "GraphUtil/FacetedTopology/ColorStorage.h"
#include "GraphUtil/FacetedTopology/MeshArrays.h"
#include "platform/diagnostics/Diagnostics.h"

namespace {

struct Mode {  // what each ColorsFlag means
  bool isReference;
  int perFacet, perPoint;  // entries
};
// Indexed by the flag's value, so the rows must keep the order of ColorsFlag: CF_ThreeImmPerFacet
// is 3 and finds {false, 3, 0}.
constexpr Mode modes[] = {{true, 1, 0}, {true, 0, 1}, {false, 1, 0}, {false, 3, 0}, {false, 0, 1}, {false, 0, 0}};
Mode const& modeOf(ColorsFlag flag) { return modes[flag]; }

// Warns unless the call suits the flag.
bool isRightCall(bool isRight) {
  if (!isRight) dbgWarn(8, "GraphUtil/FacetedTopology", "Wrong color flag for the call");
  return isRight;
}

template<class T> void setItem(Arr<T>& items, int i, T value) {
  if (T* const place = gfx::itemAt(items, i)) *place = value;
  else dbgCrash("GraphUtil/FacetedTopology");
}

}

// The two arrays differ in type, so change must be generic.
template<class Change> void ColorStorage::withColors(Change const& change) {
  if (modeOf(m_colorsFlag).isReference) change(m_colorRefs);
  else change(m_colors);
}

void ColorStorage::changeFlag(ColorsFlag flag, int numFacets, int numPoints) {
  if (flag < CF_OneRefPerFacet || flag > CF_ByMaterial) return dbgCrash("GraphUtil/FacetedTopology");
  if (flag == m_colorsFlag) return;
  // Clearing resets the flag, so the new one is set after it, and before the appends, which take
  // their counts from it. With 2 facets, CF_ThreeImmPerFacet gets 6 entries.
  clearColors();
  m_colorsFlag = flag;
  appendFacets(numFacets);
  appendPoints(numPoints);
}

bool ColorStorage::fits(int numFacets, int numPoints) const {
  Mode const& mode = modeOf(m_colorsFlag);
  // In 64 bits, because three entries a facet can exceed an int.
  std::int64_t const needed = std::int64_t(mode.perFacet) * numFacets + mode.perPoint * numPoints;
  return m_colorsFlag == CF_ByMaterial || needed == (mode.isReference ? m_colorRefs.size() : m_colors.size());
}
// With three entries a facet the limit is 715,827,882; max avoids dividing by 0 where facets have
// none.
int ColorStorage::maxFacets() const { return INT_MAX / std::max(modeOf(m_colorsFlag).perFacet, 1); }
std::uint32_t ColorStorage::memorySize() const { return gfx::bytesOf(m_colorRefs) + gfx::bytesOf(m_colors); }

void ColorStorage::setCorner(int facet, int corner, COLORREF color) {
  if (isRightCall(m_colorsFlag == CF_ThreeImmPerFacet)) setItem(m_colors, cornerEntry(facet, corner), color);
}
void ColorStorage::setImmediate(int i, COLORREF color) {
  if (m_colorsFlag == CF_ThreeImmPerFacet)
    for (int corner = 0; corner < 3; ++corner) setCorner(i, corner, color);
  else if (isRightCall(m_colorsFlag == CF_OneImmPerFacet || m_colorsFlag == CF_OneImmPerPoint))
    setItem(m_colors, i, color);
}
void ColorStorage::setReference(int i, ColorId color) {
  if (isRightCall(modeOf(m_colorsFlag).isReference)) setItem(m_colorRefs, i, color);
}

int ColorStorage::cornerEntry(int facet, int corner) const {
  // As unsigned, negative numbers become huge and fail the same test. With 9 entries, facet 2 and
  // corner 1 give 7, while facet 3 gives -1.
  bool const exists = unsigned(facet) < unsigned(m_colors.size()) / 3 && unsigned(corner) < 3;
  return exists ? 3 * facet + corner : -1;
}
COLORREF ColorStorage::getCorner(int facet, int corner) const {
  COLORREF const* const color =
      m_colorsFlag == CF_ThreeImmPerFacet ? gfx::itemAt(m_colors, cornerEntry(facet, corner)) : nullptr;
  return color ? *color : 0;
}
COLORREF ColorStorage::get(int i, COLORREF (*resolve)(ColorId)) const {
  if (m_colorsFlag == CF_OneImmPerFacet || m_colorsFlag == CF_OneImmPerPoint) {
    COLORREF const* const color = gfx::itemAt(m_colors, i);
    return color ? *color : 0;
  }
  // Reached with CF_ThreeImmPerFacet and CF_ByMaterial too; the reference array is empty then, so
  // the answer is 0.
  ColorId const* const color = gfx::itemAt(m_colorRefs, i);
  return color && resolve ? resolve(*color) : 0;
}

void ColorStorage::appendPoints(int count) { append(modeOf(m_colorsFlag).perPoint * count); }
void ColorStorage::appendFacets(int count) { append(modeOf(m_colorsFlag).perFacet * count); }
void ColorStorage::append(int count) {
  if (count > 0) withColors([&](auto& colors) { colors.extend(count); });
}
void ColorStorage::copyFacet(int from, int to) {
  int const count = modeOf(m_colorsFlag).perFacet;
  withColors([&](auto& colors) {
    for (int k = 0; k < count; ++k) colors[count * to + k] = colors[count * from + k];
  });
}
void ColorStorage::exchangeFirstCorners() {
  // Colours a, b, c of a facet become b, a, c. Other arrangements tie nothing to a corner.
  if (m_colorsFlag == CF_ThreeImmPerFacet)
    for (int i = 0; i + 2 < m_colors.size(); i += 3) std::swap(m_colors[i], m_colors[i + 1]);
}
void ColorStorage::removeLastFacet() {
  withColors([&](auto& colors) { colors.removeLast(modeOf(m_colorsFlag).perFacet); });
}
void ColorStorage::pickPoints(Arr<int> const& points) {
  // Colours of facets don't depend on which points are kept.
  if (modeOf(m_colorsFlag).perPoint) withColors([&](auto& colors) { gfx::pickItems(colors, points); });
}

void ColorStorage::clearColors() {
  m_colorsFlag = CF_ByMaterial;
  m_colors.clear();
  m_colorRefs.clear();
}
void ColorStorage::swapColors(ColorStorage& other) {
  std::swap(m_colorsFlag, other.m_colorsFlag);
  m_colors.swap(other.m_colors);
  m_colorRefs.swap(other.m_colorRefs);
}
bool ColorStorage::hasSameColors(ColorStorage const& other) const {
  return m_colorsFlag == other.m_colorsFlag && m_colors == other.m_colors && m_colorRefs == other.m_colorRefs;
}
