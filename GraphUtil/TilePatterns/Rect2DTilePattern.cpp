/*
 * Builds, copies, compares and edits a tile pattern that owns a list of motifs, in which entries
 * may be null. The constructors fill the list from the motif tables, and copies duplicate the
 * motifs, so two patterns don't share one. The pattern number decides where the name comes from: a
 * built-in number gives the name from the resources, and -1 gives the stored one. Editing the
 * motifs therefore sets the number to -1.
 */
#include "GraphUtil/TilePatterns/Rect2DTilePattern.h"
#include "GraphUtil/TilePatterns/TilePatternMotif.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <climits>

DEFINE_STORED_CLASS(Rect2DTilePattern) {
  list.base<TilePattern>();
  list.version(2);
  list.member("m_shouldExtendBoundaries", &Rect2DTilePattern::m_shouldExtendBoundaries);
  list.member("m_tiles", &Rect2DTilePattern::m_tiles, gfx::Mark::KeepEmpty);
}

namespace {

// Numbers outside 0 to last become the fallback, with a warning. The callers pass the last
// enumerator themselves, so one added at the end of an enum has to be named there too.
template<class Type> Type checked(Type type, Type last, Type fallback) {
  if (type >= 0 && type <= last) return type;
  dbgWarn(8, "GraphUtil/MeshParquet", "Wrong, wrong parameter");
  return fallback;
}

Owner<TilePatternMotif> copyOf(Owner<TilePatternMotif> const& motif) {
  return Owner(motif ? new TilePatternMotif(*motif) : nullptr);
}

}

Rect2DTilePattern::Rect2DTilePattern() = default;
Rect2DTilePattern::~Rect2DTilePattern() = default;

// Delegating first makes the one empty motif and stores that motif's name; setName then replaces
// it.
Rect2DTilePattern::Rect2DTilePattern(AString const& name) : Rect2DTilePattern(Empty) { setName(name); }

Rect2DTilePattern::Rect2DTilePattern(Rect2DTilePattern const* other) {
  if (other) synchWith(other);
}
// The base starts out fresh because synchWith brings over the name and number as well as the
// motifs.
Rect2DTilePattern::Rect2DTilePattern(Rect2DTilePattern const& other) : TilePattern() { synchWith(&other); }
Rect2DTilePattern& Rect2DTilePattern::operator=(Rect2DTilePattern const& other) {
  synchWith(&other);
  return *this;
}

Rect2DTilePattern::Rect2DTilePattern(PatternTypes type) {
  type = checked(type, TriangleCheckerboardFlat, Rectangle);
  m_tiles.append(Owner(new TilePatternMotif(type)));
  m_shouldExtendBoundaries = type != TriangleFlat && type != TriangleCheckerboardFlat;
  // Must come before the next line, where getName looks the name up by this number. Storing the
  // result leaves the pattern with a name once an edit has set the number to -1.
  setPatternId(type);
  setName(getName());
}

// The number stays -1, so getName answers with the name that comes with the motif.
Rect2DTilePattern::Rect2DTilePattern(DevPatternTypes_Single type) {
  AString name;
  TilePatternMotif::getMotifForPattern(checked(type, Gem2_5, DancingBags), *m_tiles.extend(), name);
  setName(name);
}

Rect2DTilePattern::Rect2DTilePattern(DevPatternTypes_Multi type) {
  AString name;
  TilePatternMotif::getMotifsForPattern(checked(type, HoodsRefined, Stars), m_tiles, name);
  setName(name);
}

void Rect2DTilePattern::setAsDefault() {
  AString name;
  name.loadStr({"IDS_NEW_MESH_PATTERN_NAME", 49215});
  setName(name);
  setPatternId(-1);
  m_tiles.clear();
  // name serves only as a place for the motif's own name here. The pattern has already taken its
  // name from the resources.
  TilePatternMotif::getMotifForPattern(SparseSquares3_2, *m_tiles.extend(), name);
  m_shouldExtendBoundaries = true;
}

Owner<TilePattern> Rect2DTilePattern::copy() const {
  Owner<Rect2DTilePattern> copied(new Rect2DTilePattern(getName()));
  copied->setPatternId(getPatternId());
  copied->m_shouldExtendBoundaries = m_shouldExtendBoundaries;
  // The new pattern came with an empty motif, which must go before the real ones are appended.
  if (!m_tiles.empty()) copied->m_tiles.clear();
  for (Owner<TilePatternMotif> const& motif : m_tiles) copied->m_tiles.append(copyOf(motif));
  return copied;
}

bool Rect2DTilePattern::synchWith(TilePattern const* other) {
  // Without this, clearing the motifs below would destroy the very ones that are to be copied.
  if (other == this) return true;
  auto const* const source = dynamic_cast<Rect2DTilePattern const*>(other);
  if (!source) {
    setAsDefault();
    return false;
  }
  setName(source->getName());
  setPatternId(source->getPatternId());
  m_tiles.clear();
  for (Owner<TilePatternMotif> const& motif : source->m_tiles) m_tiles.append(copyOf(motif));
  m_shouldExtendBoundaries = source->m_shouldExtendBoundaries;
  return true;
}

// Motifs are compared place by place, so the same motifs in another order make a different
// pattern. Two null entries count as equal.
bool Rect2DTilePattern::isEqual(TilePattern const* other) const {
  auto const* const pattern = dynamic_cast<Rect2DTilePattern const*>(other);
  return pattern && TilePattern::isEqual(pattern) && m_shouldExtendBoundaries == pattern->m_shouldExtendBoundaries &&
         std::equal(m_tiles.begin(), m_tiles.end(), pattern->m_tiles.begin(), pattern->m_tiles.end(),
                    [](Owner<TilePatternMotif> const& a, Owner<TilePatternMotif> const& b) {
                      return a && b ? a->isEqual(*b) : !a && !b;
                    });
}

TilePatternMotif const* Rect2DTilePattern::getTileMotif(int index) const {
  return index >= 0 && index < m_tiles.size() ? m_tiles[index].get() : nullptr;
}

// Asking is enough to make the pattern the user's own, even if the caller then changes nothing.
TilePatternMotif* Rect2DTilePattern::getTileMotifForWrite(int index) {
  if (index < 0 || index >= m_tiles.size()) return nullptr;
  setPatternId(-1);
  return m_tiles[index].get();
}

bool Rect2DTilePattern::addMotif(int index, Owner<TilePatternMotif>& motif) {
  setPatternId(-1);
  // The index is only checked and doesn't choose the place. While there are no motifs, -1 is the
  // one value that passes.
  if (index < -1 || index >= m_tiles.size()) return false;
  m_tiles.append(std::move(motif));
  return true;
}

bool Rect2DTilePattern::replaceMotif(int index, Owner<TilePatternMotif>& motif) {
  if (index < 0 || index >= m_tiles.size()) return false;
  setPatternId(-1);
  m_tiles[index] = std::move(motif);
  return true;
}

bool Rect2DTilePattern::removeMotif(int index) {
  if (index < 0 || index >= m_tiles.size()) return false;
  setPatternId(-1);
  m_tiles.remove(index);
  return true;
}

// Takes the envelope of each motif through its active rotations, with the same turns as
// TilePatternMotif::setAsRotated. An envelope of 3 by 2 becomes 3 by 5, 2 by 3 and 5 by 3 when
// sheared, and 5 by 5 at 45 degrees with isAlt45. The greatest width and height may come from
// different tiles; without motifs both are 0.
void Rect2DTilePattern::getMaxTileSize(int& maxWidth, int& maxHeight) const {
  maxWidth = maxHeight = 0;
  for (Owner<TilePatternMotif> const& motif : m_tiles) {
    if (!motif) continue;
    int envelope[2][2];
    motif->getBouEnvelope(envelope);
    std::int64_t const width = std::int64_t(envelope[1][0]) - envelope[0][0],
                       height = std::int64_t(envelope[1][1]) - envelope[0][1], sum = width + height;
    // of a rotation and the one opposite to it
    std::int64_t const sizes[4][2] = {
        {width, height}, {motif->isAlt45() ? sum : width, sum}, {height, width}, {sum, motif->isAlt45() ? sum : width}};
    for (int i = 0; i < 8; ++i) {
      if (!motif->getRotationInfo(i)[0]) continue;
      // The lower bound keeps the maximum so far and the upper one fits the 64-bit size into an
      // int: with 3 so far, 5 gives 5 and 2 gives 3.
      maxWidth = int(std::clamp<std::int64_t>(sizes[i % 4][0], maxWidth, INT_MAX));
      maxHeight = int(std::clamp<std::int64_t>(sizes[i % 4][1], maxHeight, INT_MAX));
    }
  }
}

void Rect2DTilePattern::dump(ADumpContext& out) const {
  TilePattern::dump(out);
  auto const indent = out.addIndent(3);
  out.printf("Rect2DTilePattern with %d tiles. Boundaries are %d extended\n", m_tiles.size(), m_shouldExtendBoundaries);
  for (int i = 0; i < m_tiles.size(); ++i) {
    out.printf("   tile %d/%d ===\n", i, m_tiles.size());
    auto const indentMotif = out.addIndent(6);
    if (m_tiles[i]) m_tiles[i]->dump(out);
  }
}
