/*
 * Holds the record that each node carries, adapts older stored data to it, and packs a rough
 * bounding box into the word that otherwise holds the control command. Flag bit 14 tells how to
 * read that word, so code that writes the word must keep the bit in step. A box is rounded outward
 * axis by axis, and is stored only if all three axes fit.
 */
#include "GNodes/Tree/GInfo.h"
#include "GraphUtil/StyleTables/ObjectStyleId.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Outline.h"
#include "platform/objects/MemberList.h"
#include <cmath>

DEFINE_STORED_CLASS(GInfo) {
  list.version(12);
  list.member("m_tag", &GInfo::m_tag);
  list.member("m_controlCommand", &GInfo::m_controlCommand);
  list.member("m_categoryId", &GInfo::m_gStyleId);
  list.member("m_flags", &GInfo::m_flags);
  list.removed<int>("m_objectStyleIndex", [](GInfo& info, int& index) {
    info.m_gStyleId = categoryIdFromObjectStyleId(ObjectStyleId(index));
  });
  list.upgrade(1, [](GInfo& info) {
    if (info.m_tag == -9999) info.m_tag = -1;
  });

  // Bits that once had another meaning, and the last version at which they had it
  static constexpr struct {
    int version;
    std::uint32_t bits;
  } formerFlags[] = {{4, 1u << 24}, {5, 1u << 13},  {6, 1u << 3},  {7, 1u << 26},
                     {9, 1u << 22}, {10, 7u << 15}, {11, 1u << 14}};
  // Bit 14 matters most here: left set in old data, it would make a stored control command read as
  // a packed box.
  for (auto const& former : formerFlags)
    list.upgrade(former.version, [bits = former.bits](GInfo& info) { info.m_flags &= ~bits; });
}

GInfo::GInfo(GInfo const& other)
  : m_tag(other.m_tag), m_controlCommand(other.m_controlCommand), m_gStyleId(other.m_gStyleId), m_flags(other.m_flags) {
  setModelGNode(false);
}

GInfo& GInfo::assign(GInfo const& other) {
  // The plain assignment overwrites the model flag, too, so it is saved and put back.
  bool const isModel = isModelGNode();
  *this = other;
  setModelGNode(isModel);
  return *this;
}

CoreId GInfo::getControlCommand(bool* dblClk) const {
  if (dblClk) *dblClk = isDblClkControl();
  return hasBBoxInControlId() ? 0 : m_controlCommand;
}

void GInfo::setControlCommand(CoreId command, bool dblClk) {
  // This comes before the early return, so the double-click bit changes even when command 0 leaves
  // the box in place.
  setFlag(23, dblClk);
  if (command == 0 && hasBBoxInControlId()) return;
  if (command == -1 || command < -5) dbgCrash({"GNodes/GNode", 74});
  setFlag(14, false);
  m_controlCommand = command;
}

void GInfo::clearBBoxInControlId() {
  if (!hasBBoxInControlId()) return;
  // Without the zero, the bits of the box would count as a command as soon as bit 14 is off.
  m_controlCommand = 0;
  setFlag(14, false);
}

// The packed box. An axis is a power of four for its half size, a sign, and the place of its centre in units of the
// half size.
namespace {

struct PackedAxis {
  int firstBit, sizeBits, placeBits;
};
// The axes fill bits 0 to 11, 12 to 23 and 24 to 31. Half sizes go from 4 to 65536 on the first
// two, but only to 256 on the third, whose centres must stay within 31 * 256 = 7936.
constexpr PackedAxis packedAxes[3] = {{0, 3, 8}, {12, 3, 8}, {24, 2, 5}};

double halfSize(int exponent) { return std::ldexp(4.0, 2 * exponent); }

// Takes the smallest half size that works. For 10 to 12 the centre is 11 and the radius 1: with
// size 4, place 2 leaves an offset of 3, so place 3 with offset 1 is taken, and the box becomes 8
// to 16.
bool packAxis(PackedAxis const& axis, double lower, double upper, std::uint32_t* word) {
  int const maxPlace = (1 << axis.placeBits) - 1;
  double const center = (lower + upper) * 0.5;
  double const radius = (upper - lower + 1e-14) * 0.5;
  for (int exponent = 0; exponent < 1 << axis.sizeBits; ++exponent) {
    double const size = halfSize(exponent);
    // Written as a negation so that NaN fails, too. The limit on the centre keeps the place within
    // its bits.
    if (!(radius <= size && std::abs(center) <= size * maxPlace - 1e-9)) continue;
    int place = int(std::abs(center) / size);
    double offset = std::abs(center) - place * size;
    if (offset > size * 0.5 && place < maxPlace - 1) {
      ++place;
      offset = size - offset;
    }
    // The centre has moved by the offset, so the half size must cover that as well as the radius.
    if (!(radius + offset + 1e-9 <= size)) continue;
    gfx::setBits(*word, axis.firstBit, axis.sizeBits, std::uint32_t(exponent));
    gfx::setBits(*word, axis.firstBit + axis.sizeBits, 1, center < -1e-9);
    gfx::setBits(*word, axis.firstBit + axis.sizeBits + 1, axis.placeBits, std::uint32_t(place));
    return true;
  }
  return false;
}

}

bool GInfo::getBoundingBox(Outline* box) const {
  if (!hasBBoxInControlId()) return false;
  if (!box) return true;
  std::uint32_t const word = std::uint32_t(m_controlCommand);
  for (int i = 0; i < 3; ++i) {
    PackedAxis const& axis = packedAxes[i];
    double const size = halfSize(int(gfx::getBits(word, axis.firstBit, axis.sizeBits)));
    double center = gfx::getBits(word, axis.firstBit + axis.sizeBits + 1, axis.placeBits) * size;
    if (gfx::getBits(word, axis.firstBit + axis.sizeBits, 1)) center = -center;
    (*box)[0][i] = center - size;
    (*box)[1][i] = center + size;
  }
  return true;
}

void GInfo::setBoundingBoxIfPossible(Outline const& box) {
  if (isControl() || !box.isNonEmpty()) return;
  // Packed into a local word first: if an axis doesn't fit, the record keeps what it had.
  std::uint32_t word = 0;
  for (int i = 0; i < 3; ++i)
    if (!packAxis(packedAxes[i], box[0][i], box[1][i], &word)) return;
  m_controlCommand = CoreId(word);
  setFlag(14, true);
}

void GInfo::dump(ADumpContext& out) const {
  if (DebugModes::ShortGeometricalDumps.isOn()) out.printf("Tag: %d\n", m_tag);
  else
    out.printf("Tag: %d, model:%d ctrl:%d hndl:%d ref:%d, snapRef:%d, Vis.type:%d, GStyle:%d\n", m_tag, isModelGNode(),
               isControl(), isHandle(), isReference(), isSnappingRef(), getVisibleType(), m_gStyleId.asInteger());
}
