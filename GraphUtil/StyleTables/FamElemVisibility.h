#pragma once
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"
#include <cstdint>

class GFilter;
enum GCComp : std::int32_t;

#define VISIBILITY_FLAG(Name, mask)                \
  bool is##Name() const { return m_flags & mask; } \
  void set##Name(bool on) { m_flags = on ? m_flags | mask : m_flags & ~std::uint32_t(mask); }

enum CurveVisType : std::int32_t { CurveVis_Everywhere = 0, CurveVis_Parallel = 1, CurveVis_3dAndAntiParallel = 2 };

// Where a curve of an old family shows: views by their direction to the curve's plane, and detail levels.
class CurveVisibility {
public:
  DECLARE_VALUE_CLASS(CurveVisibility);
  CurveVisibility() = default;  // everywhere
  explicit CurveVisibility(int flags) : m_flags(flags) {}
  explicit CurveVisibility(CurveVisType type)
    : m_flags(type == CurveVis_Parallel            ? 0x72
              : type == CurveVis_3dAndAntiParallel ? 0x75
                                                   : 0x77) {}
  // Made of the OldCurve flags; without them there is a warning
  explicit CurveVisibility(class FamElemVisibility const& old);

  VISIBILITY_FLAG(3d, 0x1)
  VISIBILITY_FLAG(Parallel, 0x2)
  VISIBILITY_FLAG(AntiParallel, 0x4)
  VISIBILITY_FLAG(Infront, 0x8)
  VISIBILITY_FLAG(Coarse, 0x10)
  VISIBILITY_FLAG(Medium, 0x20)
  VISIBILITY_FLAG(Fine, 0x40)

  int asInteger() const { return m_flags; }
  void assign(CurveVisibility const& other) { m_flags = other.m_flags; }
  bool isEqual(CurveVisibility const& other) const { return m_flags == other.m_flags; }

private:
  std::uint32_t m_flags = 0x77;
};

// Where an extrusion shows: kinds of views and detail levels.
class ExtrusionElemVisibility {
public:
  DECLARE_VALUE_CLASS(ExtrusionElemVisibility);
  ExtrusionElemVisibility() = default;  // everywhere but in ceiling plans
  explicit ExtrusionElemVisibility(int flags) : m_flags(flags) {}
  explicit ExtrusionElemVisibility(bool inCeilingPlansToo) : m_flags(inCeilingPlansToo ? 127 : 125) {}
  // Made of the OldGeom flags; without them there is a warning
  explicit ExtrusionElemVisibility(FamElemVisibility const& old);

  VISIBILITY_FLAG(Plan, 0x1)
  VISIBILITY_FLAG(RCP, 0x2)  // ceiling plans
  VISIBILITY_FLAG(Elev, 0x4)
  VISIBILITY_FLAG(3d, 0x8)
  VISIBILITY_FLAG(Coarse, 0x10)
  VISIBILITY_FLAG(Medium, 0x20)
  VISIBILITY_FLAG(Fine, 0x40)

  int asInteger() const { return m_flags; }
  bool isEqual(ExtrusionElemVisibility const& other) const { return m_flags == other.m_flags; }
  ExtrusionElemVisibility& unionWith(ExtrusionElemVisibility const& other) {
    m_flags |= other.m_flags;
    return *this;
  }

  // The filter passes just these views. noneWhenAll: null when every view passes
  Owner<GFilter> createFilter(bool noneWhenAll) const;

private:
  std::uint32_t m_flags = 125;
};

// Where the geometry of an element of a family shows: in which views, at which detail levels, or only where it is cut.
// A word made of one of the two above keeps their flags as they were (Old ...), until a convert function turns them
// into today's.
class FamElemVisibility {
public:
  DECLARE_VALUE_CLASS(FamElemVisibility);
  FamElemVisibility() = default;  // undefined
  explicit FamElemVisibility(int flags) : m_flags(flags) {}
  // A model element that always shows, or a symbolic one
  explicit FamElemVisibility(bool isModel) : m_flags(isModel ? 0xE03E : 0xE000) {}
  explicit FamElemVisibility(CurveVisibility const& old);
  explicit FamElemVisibility(ExtrusionElemVisibility const& old);

  // Makes isModel, setModel, and isDefModel, which is false for an undefined word. The same for all others
#define FAMILY_FLAG(Name, mask) \
  VISIBILITY_FLAG(Name, mask)   \
  bool isDef##Name() const { return !isUndefined() && is##Name(); }
  FAMILY_FLAG(Undefined, 0x1)
  FAMILY_FLAG(Model, 0x2)       // else symbolic
  FAMILY_FLAG(PlanRCPCut, 0x4)  // plans, ceiling plans, cuts
  FAMILY_FLAG(TopBottom, 0x8)   // views along z
  FAMILY_FLAG(FrontBack, 0x10)  // along y
  FAMILY_FLAG(LeftRight, 0x20)  // along x
  FAMILY_FLAG(OnlyWhenCut, 0x40)
  FAMILY_FLAG(Coarse, 0x2000)
  FAMILY_FLAG(Medium, 0x4000)
  FAMILY_FLAG(Fine, 0x8000)
  FAMILY_FLAG(Old, 0x10000)      // the flags below say something
  FAMILY_FLAG(OldGeom, 0x20000)  // and those of extrusions do, else those of curves
  FAMILY_FLAG(OldGeomPlan, 0x40000)
  FAMILY_FLAG(OldGeomRCP, 0x80000)
  FAMILY_FLAG(OldGeomElev, 0x100000)
  FAMILY_FLAG(OldGeom3d, 0x200000)
  FAMILY_FLAG(OldCurve3d, 0x400000)
  FAMILY_FLAG(OldCurveParallel, 0x800000)
  FAMILY_FLAG(OldCurveAntiParallel, 0x1000000)
  FAMILY_FLAG(OldCurveInFront, 0x2000000)
#undef FAMILY_FLAG
  bool isDefSymbolic() const { return !isUndefined() && !isModel() && !isOld(); }

  int asInteger() const { return m_flags; }
  bool isEqual(FamElemVisibility const& other) const { return m_flags == other.m_flags; }
  bool operator<(FamElemVisibility const& other) const { return m_flags < other.m_flags; }
  FamElemVisibility& unionWith(FamElemVisibility const& other) {
    m_flags |= other.m_flags;
    return *this;
  }
  void assignDetailLevel(FamElemVisibility const& other);  // takes over coarse, medium and fine

  // From old flags to today's. A word without them gets a warning and stays as it is.
  void convertFromOldGeom();
  void convertFromOldCurve(double const* dir);  // the normal of the curve's plane

  // Filters for graphics that show as this word says. All keep to its detail levels. A word of the wrong kind gets a
  // warning. Model geometry; anyDirection: without the directions of the word.
  Owner<GFilter> createProjGFilterForGeom(bool anyDirection) const;
  // Its cut, where the cut plane lies between two heights. projFilter, that of the uncut geometry, no longer passes
  // there; it may be null.
  Owner<GFilter> createCutGFilterForGeom(bool parallel, GFilter* projFilter, double rangeLo, double rangeHi) const;
  // Any geometry, in all views
  Owner<GFilter> createDetailLevelOnlyGFilter() const;
  // Symbolic geometry, in views along dir
  Owner<GFilter> createViewDirSpecificGFilter(double const* dir) const;
  // The same inside a symbol. With OnlyWhenCut the cut plane must lie between the two heights.
  Owner<GFilter> createViewDirSpecificGFilterInSym(double const* dir, GCComp comp, double rangeLo,
                                                   double rangeHi) const;

private:
  std::uint32_t m_flags = 1;
};

#undef VISIBILITY_FLAG
