#pragma once
#include "platform/geometry/XYZ.h"

// Where and how something was hit. Picking code derives from it to fill it in.
class GeomData {
public:
#define VALUE(Type, Name)                            \
  Type const& get##Name() const { return m_##Name; } \
protected:                                           \
  Type& get##Name##ForWrite() { return m_##Name; }   \
private:                                             \
  Type m_##Name;                                     \
public:
  VALUE(XYZ, PickerPoint)  // in the model
  VALUE(XYZ, GlobalPoint)
  VALUE(XYZ, GGTagPoint)
  VALUE(UV, PickParams)  // on a curve the first, on a surface both
#undef VALUE
  double getPickParam(int i) const { return i == 0 ? m_PickParams.u : i == 1 ? m_PickParams.v : 0; }

#define FLAG(get, set, m_flag)        \
  bool get() const { return m_flag; } \
protected:                            \
  void set(bool on) { m_flag = on; }  \
private:                              \
  bool m_flag = false;                \
public:
  FLAG(isAnnotation, setAnnotation, m_isAnnotation)
  FLAG(isExternalHit, setExternalHit, m_isExternalHit)
  FLAG(isInteriorHit, setInteriorHit, m_isInteriorHit)
  FLAG(isFromGGTag, setFromGGTag, m_isFromGGTag)
  FLAG(shouldCheckGGTagPoint, setCheckGGTagPoint, m_checkGGTagPoint)
#undef FLAG

protected:
  GeomData() = default;
  void setPickParams(double u, double v) { m_PickParams = {u, v}; }
  void clear() { *this = GeomData(); }
  void assignGeomData(GeomData const& other) { *this = other; }
  void assignGeomDataFromSubNode(GeomData const& other) {  // all but the parameters: those belong to the node
    UV const params = m_PickParams;
    *this = other;
    m_PickParams = params;
  }
  void assignGeomDataContext(GeomData const& other) {  // what holds for all nodes below a tag group
    m_isAnnotation = other.m_isAnnotation;
    m_isFromGGTag = other.m_isFromGGTag;
    m_checkGGTagPoint = other.m_checkGGTagPoint;
    m_GGTagPoint = other.m_GGTagPoint;
  }
};
