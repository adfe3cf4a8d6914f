#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Bits.h"
#include "platform/foundation/ElementId.h"

class Outline;

// One bit each of a node's flag word: question, setter, bit. GInfo and GNode both have these functions.
#define GNODE_FLAGS(FLAG)                                                                    \
  FLAG(isPickable, setPickable, 2) /* set at first */                                        \
  FLAG(isTransparent, setTransparent, 3)                                                     \
  FLAG(isMasking, setMasking, 4)                                                             \
  FLAG(isReference, setReference, 9)                                                         \
  FLAG(isHandle, setHandle, 10)                                                              \
  FLAG(containsControls, setContainsControls, 11)                                            \
  FLAG(isDetail, setDetail, 12)                                                              \
  FLAG(getNoPolygonsInPhotoRenderer, setNoPolygonsInPhotoRenderer, 13)                       \
  FLAG(isModelGNode, setModelGNode, 15) /* follows the group that the node is attached to */ \
  FLAG(isSubelement, setSubelement, 18)                                                      \
  FLAG(isScreenSpecific, setScreenSpecific, 22)                                              \
  FLAG(areCurveEndsUnPickable, setCurveEndsUnPickable, 25)                                   \
  FLAG(isHiPriHandle, setHiPriHandle, 28)                                                    \
  FLAG(getDatumSurface, setDatumSurface, 29)                                                 \
  FLAG(getTransparentSurface, setTransparentSurface, 30)                                     \
  FLAG(getPickableTransient, setPickableTransient, 31)

// What every node has: tag, control command, style and flags. The place of the command can hold the node's packed box
// instead.
class GInfo {
public:
  DECLARE_VALUE_CLASS(GInfo);
  CLASS_ALLOCATION;

  GInfo() = default;
  GInfo(GInfo const& other);  // without the model flag: that belongs to the place in a tree, not to the content
  // Assigns the model flag, too
  GInfo& operator=(GInfo const& other) = default;
  GInfo& assign(GInfo const& other);  // all but the model flag, which stays as it is here

  int getTag() const { return m_tag; }  // names the node inside its tree; -1: no tag
  void setTag(int tag) { m_tag = tag; }
  ElementId getGStyleId() const { return m_gStyleId; }
  void setGStyleId(ElementId id) { m_gStyleId = id; }

#define FLAG(get, set, bit)                 \
  bool get() const { return hasFlag(bit); } \
  void set(bool on) { setFlag(bit, on); }
  GNODE_FLAGS(FLAG)
  FLAG(isCurveBounded, setIsCurveBounded, 24)
#undef FLAG

  // The raw word, for faces and edges, which give some bits a meaning of their own: 19 active (set at first), 20, 21
  // and 26 two-sided.
  std::uint32_t getFlags() const { return m_flags; }
  bool hasFlag(int bit) const { return m_flags >> bit & 1; }
  void setFlag(int bit, bool on) { gfx::setBits(m_flags, bit, 1, on); }

  VisibleType getVisibleType() const { return VisibleType(gfx::getBits(m_flags, 5, 4)); }
  void setVisibleType(VisibleType type) { gfx::setBits(m_flags, 5, 4, type); }
  void setSnappingRef(bool on) { setFlag(27, on); }
  bool isSnappingRef() const { return isSnappingRefOnly() || isReference(); }
  bool isSnappingRefOnly() const { return hasFlag(27) && !isReference(); }

  // The command that runs when the node is used as a control. 0: it is none.
  CoreId getControlCommand(bool* dblClk = nullptr) const;
  // Command 0 keeps a packed box. -1 and numbers below -5 are mistakes, reported and stored
  void setControlCommand(CoreId command, bool dblClk);
  bool isControl() const { return !hasBBoxInControlId() && m_controlCommand != 0; }
  bool isDblClkControl() const { return hasFlag(23); }

  // The packed box contains the one that was given, and is mostly larger.
  bool hasBBoxInControlId() const { return hasFlag(14); }
  void clearBBoxInControlId();
  bool getBoundingBox(Outline* box) const;  // false: there is none. box may be null
  // Does nothing for a control, an empty box, or one too large or too far away
  void setBoundingBoxIfPossible(Outline const& box);

  void dump(ADumpContext& out) const;  // one line

private:
  std::int32_t m_tag = -1;
  CoreId m_controlCommand = 0;
  ElementId m_gStyleId;
  std::uint32_t m_flags = 0x80004;
};
