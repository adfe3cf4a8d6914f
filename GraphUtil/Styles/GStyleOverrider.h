/*
 * Defines the questions a drawer can ask about the look of what it draws, and simple classes that
 * answer them from stored values. The base class answers nothing, so a subclass overrides just the
 * questions it cares about. An answer has two parts, the returned bool and the value written
 * through the pointer, and the subclasses build both with answer(), putting their conditions in
 * front of it. They differ in what counts as unset: some stay silent for an invalid value, others
 * answer with whatever they hold. That matters as soon as several are asked in turn, since a true
 * ends the search.
 */
#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"

class AString;
class GNode;
class GStyleInfo;
struct GPointCloudStyle;

// The numbers matter: GraphicOverrides adds the side to a slot number, so the two must stay 0 and
// 1.
enum FgOrBkg : int { FgOrBkg_Foreground = 0, FgOrBkg_Background = 1 };  // the two fillings of a surface

// Changes how nodes look while they are drawn. The drawer asks it about each node: true means that the overrider
// decides, and has written the value; false, that it has nothing to say, and what the caller put there stays. Outputs
// may be null. info may be null, node too.
class GStyleOverrider {
public:
  // Has to be declared, since a class with a declared copy constructor gets no implicit default
  // one.
  GStyleOverrider() = default;
  GStyleOverrider(GStyleOverrider const&) = default;
  GStyleOverrider& operator=(GStyleOverrider const&) = default;
  // Pure only to make the class abstract, as every question has a default answer. Destructors of
  // subclasses still call it, hence the definition below the class.
  virtual ~GStyleOverrider() = 0;
  virtual bool getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const { return false; }
  virtual bool getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const { return false; }
  virtual bool getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const {
    return false;
  }
  virtual bool getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const { return false; }
  // -2: no filling
  virtual bool getFillPatternId(GStyleType type, FgOrBkg side, ElementId* fillPatternId) const { return false; }
  virtual bool getFillPenColor(GStyleType type, FgOrBkg side, COLORREF* color) const { return false; }
  // In percent. The drawer doesn't ask: whoever draws an element hands the answer on with Drawer::setExtTransp.
  virtual bool getSurfacesTransparency(int* transparency) const { return false; }
  // There is no separate value here: false means both "no" and "nothing to say", so an overrider
  // can't switch off what another one enforces.
  virtual bool getEnforceTransparency() const { return false; }
  // Adds styles of scans and regions by their names. What is there already stays.
  virtual void getPointCloudOverrides(crs::Map<AString, GPointCloudStyle>& scanStyles,
                                      crs::Map<AString, GPointCloudStyle>& regionStyles) const {}

protected:
  // Always true, so that it can end a chain of conditions: if one before it fails, nothing is
  // written and the result is false. With a null out the caller still learns whether there is an
  // override.
  template<class T> static bool answer(T const& value, T* out) {
    if (out) *out = value;
    return true;
  }
};
// Inline because the header is included in several sources, which would otherwise each define it.
inline GStyleOverrider::~GStyleOverrider() = default;

// The simplest overriders hold the answer, whatever is drawn.

class GPenNumberOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GPenNumberOverrider);
  CLASS_ALLOCATION;
  explicit GPenNumberOverrider(int penNumber = -1) : m_penNumber(penNumber) {}
  int getDefaultPenNumber() const { return m_penNumber; }
  void setDefaultPenNumber(int penNumber) { m_penNumber = penNumber; }
  // Knows no unset state: a default-constructed one writes -1 and answers true.
  // GMultiStyleOverrider, in contrast, stays silent below 0.
  bool getPenNumber(GNode const*, GStyleInfo const*, int* penNumber) const override {
    return answer(m_penNumber, penNumber);
  }
private:
  int m_penNumber;
};

class GStyleColorOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GStyleColorOverrider);
  CLASS_ALLOCATION;
  explicit GStyleColorOverrider(COLORREF color = gfx::noColor) : m_color(color) {}
  COLORREF const& getDefaultColor() const { return m_color; }
  void setDefaultColor(COLORREF const& color) { m_color = color; }
  bool getPenColor(GNode const*, GStyleInfo const*, COLORREF* color) const override {
    // noColor stands for unset. The test comes first, so the caller's colour is left as it was.
    return m_color != gfx::noColor && answer(m_color, color);
  }
private:
  COLORREF m_color;
};

class GLinePatternOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GLinePatternOverrider);
  CLASS_ALLOCATION;
  ElementId getDefaultLinePatternId() const { return m_linePatternId; }
  void setDefaultLinePatternId(ElementId id) { m_linePatternId = id; }
  // Answers true for an invalid id too, so one without a pattern still keeps overriders further
  // down a stack from being asked.
  bool getLinePatternId(GNode const*, GStyleInfo const*, ElementId* id) const override {
    return answer(m_linePatternId, id);
  }
  virtual void addGNode(GNode const* node) {}  // for overriders that answer for certain nodes only
  // Does nothing here; in particular the default pattern stays set.
  virtual void clear() {}
private:
  ElementId m_linePatternId;
};

class GMaterialOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GMaterialOverrider);
  CLASS_ALLOCATION;
  ElementId getDefaultMaterialId() const { return m_materialId; }
  void setDefaultMaterialId(ElementId id) { m_materialId = id; }
  bool getMaterialId(GNode const*, GStyleInfo const*, ElementId* id) const override {
    // Without a material the question stays open and the caller's id untouched.
    return m_materialId.isValid() && answer(m_materialId, id);
  }
private:
  ElementId m_materialId;
};

class GFillPatternOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GFillPatternOverrider);
  CLASS_ALLOCATION;
  // One object speaks for one side only. To override both fillings takes two of them.
  explicit GFillPatternOverrider(bool isForeground = true) : m_isForeground(isForeground) {}
  ElementId getPatternId() const { return m_fillPatternId; }
  void setPatternId(ElementId id) { m_fillPatternId = id; }
  // Writes its id also when that is -1 and the answer therefore false: callers take it for "no pattern".
  bool getFillPatternId(GStyleType, FgOrBkg side, ElementId* id) const override {
    // The comparison of two bools picks the side: with m_isForeground false, the background gives
    // false == false, so it goes on, and the foreground gives true == false, so it stops without
    // writing. isValid() has to come after answer(), or an invalid id would not be written.
    return (side == FgOrBkg_Foreground) == m_isForeground && answer(m_fillPatternId, id) && m_fillPatternId.isValid();
  }
private:
  ElementId m_fillPatternId;
  bool m_isForeground;
};

class GFillColorOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GFillColorOverrider);
  CLASS_ALLOCATION;
  // A single argument is the side, not a colour. A colour needs the constructor with both.
  explicit GFillColorOverrider(bool isForeground = true) : GFillColorOverrider(gfx::noColor, isForeground) {}
  GFillColorOverrider(COLORREF color, bool isForeground) : m_color(color), m_isForeground(isForeground) {}
  COLORREF const& getColor() const { return m_color; }
  void setColor(COLORREF const& color) { m_color = color; }
  bool getFillPenColor(GStyleType, FgOrBkg side, COLORREF* color) const override {
    // Both tests precede the write, so unlike the pattern above an unset colour never reaches the
    // caller.
    return (side == FgOrBkg_Foreground) == m_isForeground && m_color != gfx::noColor && answer(m_color, color);
  }
private:
  COLORREF m_color;
  bool m_isForeground;
};

class GSurfacesTransparencyOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GSurfacesTransparencyOverrider);
  CLASS_ALLOCATION;
  explicit GSurfacesTransparencyOverrider(int transparency = 0) : m_transparency(transparency) {}
  int getDefaultTransparency() const { return m_transparency; }
  void setDefaultTransparency(int transparency) { m_transparency = transparency; }
  // 0 is an answer like any other: on top of a stack it makes surfaces opaque, whatever those
  // below would say.
  bool getSurfacesTransparency(int* transparency) const override { return answer(m_transparency, transparency); }
private:
  int m_transparency;
};

// The next two answer nothing: they carry a flag for the application.

class GGhostSurfacesOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GGhostSurfacesOverrider);
  CLASS_ALLOCATION;
  explicit GGhostSurfacesOverrider(bool ghostSurfaces = false) : m_ghostSurfaces(ghostSurfaces) {}
  // The flag can be read only through this class. On a stack the object changes no answer, so
  // whoever needs the flag must keep hold of the object itself.
  bool getDefaultGhostSurfaces() const { return m_ghostSurfaces; }
  void setDefaultGhostSurfaces(bool on) { m_ghostSurfaces = on; }
private:
  bool m_ghostSurfaces;
};

class GShowLinesOnlyOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GShowLinesOnlyOverrider);
  CLASS_ALLOCATION;
  explicit GShowLinesOnlyOverrider(bool showLinesOnly = false) : m_showLinesOnly(showLinesOnly) {}
  bool getDefaultShowLinesOnly() const { return m_showLinesOnly; }
  void setDefaultShowLinesOnly(bool on) { m_showLinesOnly = on; }
private:
  bool m_showLinesOnly;
};

// Fills surfaces in the colours of a legend. Answers with whatever its members hold.
class ColorFillGStyleOverrider : public GStyleOverrider {
public:
  CLASS_ALLOCATION;
  // Answers true even while the id is still invalid, so the members have to be filled in before
  // drawing starts. The background is left to others.
  bool getFillPatternId(GStyleType, FgOrBkg side, ElementId* id) const override {
    return side == FgOrBkg_Foreground && answer(m_fillPatternId, id);
  }
  bool getFillPenColor(GStyleType, FgOrBkg side, COLORREF* color) const override {
    return side == FgOrBkg_Foreground && answer(m_fillColor, color);
  }
  bool getSurfacesTransparency(int* transparency) const override { return answer(m_transparency, transparency); }
  // 0 is a colour here and not a mark for unset; it is given out if nobody assigns another one.
  COLORREF m_fillColor = 0;
  ElementId m_fillPatternId;
  int m_transparency = 0;
};

// Several values in one, each left out while it isn't set. Foreground fillings take the pen's colour.
class GMultiStyleOverrider : public GStyleOverrider {
public:
  // A negative number takes the pen out again. In the same way noColor and invalid ids undo the
  // setters below.
  void setPenNumber(int penNumber) { m_penNumber = penNumber; }
  void setColor(COLORREF color) { m_color = color; }
  void setLinePatternId(ElementId id) { m_linePatternId = id; }
  void setFillPatternId(ElementId id) { m_fillPatternId = id; }
  void setMaterialId(ElementId id) { m_materialId = id; }
  void setEnforceTransparency(bool on) { m_enforceTransparency = on; }
  bool getPenColor(GNode const*, GStyleInfo const*, COLORREF* color) const override {
    return m_color != gfx::noColor && answer(m_color, color);
  }
  bool getPenNumber(GNode const*, GStyleInfo const*, int* penNumber) const override {
    // Pen number 0 counts as set, only negative ones don't.
    return m_penNumber >= 0 && answer(m_penNumber, penNumber);
  }
  bool getLinePatternId(GNode const*, GStyleInfo const*, ElementId* id) const override {
    return m_linePatternId.isValid() && answer(m_linePatternId, id);
  }
  bool getMaterialId(GNode const*, GStyleInfo const*, ElementId* id) const override {
    return m_materialId.isValid() && answer(m_materialId, id);
  }
  bool getFillPatternId(GStyleType, FgOrBkg side, ElementId* id) const override {
    // Validity is tested before writing here, so a false answer leaves the caller's id alone,
    // other than in GFillPatternOverrider.
    return side == FgOrBkg_Foreground && m_fillPatternId.isValid() && answer(m_fillPatternId, id);
  }
  bool getFillPenColor(GStyleType, FgOrBkg side, COLORREF* color) const override {
    // The same m_color answers getPenColor, so lines and foreground fillings can't get different
    // colours from one object.
    return side == FgOrBkg_Foreground && m_color != gfx::noColor && answer(m_color, color);
  }
  bool getEnforceTransparency() const override { return m_enforceTransparency; }
private:
  // These initial values are the ones the getters take for unset, so a fresh object overrides
  // nothing.
  int m_penNumber = -1;
  COLORREF m_color = gfx::noColor;
  ElementId m_linePatternId;
  ElementId m_fillPatternId;
  ElementId m_materialId;
  bool m_enforceTransparency = false;
};
