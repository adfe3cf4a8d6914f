/*
 * Four kinds of vertex turn themselves into plain floats for a mapped buffer. Each holds its own
 * values and writes them in a fixed order: position, then normal, then colour, as far as it has
 * them. The shared write functions answer the place behind what they wrote, so their calls nest
 * and the innermost runs first. A stream reserves getSizeInFloats() floats and then calls writeTo,
 * which doesn't check the room itself.
 */
#pragma once
#include "GraphUtil/StyleTables/ColorWithTransparency.h"
#include "platform/geometry/XYZ.h"
#include "platform/objects/AObject.h"

// One vertex for a DirectContext3DVertexStream: a position, perhaps with a normal of any length and a colour.
class DirectContext3DVertex : public AObject {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DVertex);
  // Each kind overrides this through VERTEX_CLASS. Without the override a clone made through the
  // base would lose position, normal and colour.
  virtual DirectContext3DVertex* __cloneForAPIOnly() const { return new DirectContext3DVertex(*this); }
protected:
  // These write what a buffer holds, and answer the place behind it.
  static float* write(float* place, XYZ const& value);
  static float* write(float* place, ColorWithTransparency color);  // the bits of 0xAARRGGBB, A: how opaque
};

// sizeInFloats must be exactly what writeTo of the same class advances: 3 for each XYZ and 1 for a
// colour. If it is too small, writeTo runs past the reserved room; if too large, the vertices of a
// batch no longer match the floats taken for them.
#define VERTEX_CLASS(Class, sizeInFloats)                                                \
  DECLARE_RUNTIME_CLASS(Class);                                                          \
  DirectContext3DVertex* __cloneForAPIOnly() const override { return new Class(*this); } \
  static int getSizeInFloats() { return sizeInFloats; }

class DirectContext3DVertexPosition : public DirectContext3DVertex {
public:
  VERTEX_CLASS(DirectContext3DVertexPosition, 3)
  explicit DirectContext3DVertexPosition(XYZ position) : m_position(position) {}
  XYZ getPosition() const { return m_position; }
  void setPosition(XYZ position) { m_position = position; }
  float* writeTo(float* place) const { return write(place, m_position); }
private:
  XYZ m_position;
};

class DirectContext3DVertexPositionColored : public DirectContext3DVertex {
public:
  VERTEX_CLASS(DirectContext3DVertexPositionColored, 4)
  DirectContext3DVertexPositionColored(XYZ position, ColorWithTransparency color)
    : m_position(position), m_color(color) {}
  XYZ getPosition() const { return m_position; }
  void setPosition(XYZ position) { m_position = position; }
  ColorWithTransparency getColor() const { return m_color; }
  void setColor(ColorWithTransparency color) { m_color = color; }
  // The inner call answers place + 3, where the colour goes, and the whole answers place + 4.
  float* writeTo(float* place) const { return write(write(place, m_position), m_color); }
private:
  XYZ m_position;
  ColorWithTransparency m_color;
};

class DirectContext3DVertexPositionNormal : public DirectContext3DVertex {
public:
  VERTEX_CLASS(DirectContext3DVertexPositionNormal, 6)
  DirectContext3DVertexPositionNormal(XYZ position, XYZ normal) : m_position(position), m_normal(normal) {}
  XYZ getPosition() const { return m_position; }
  void setPosition(XYZ position) { m_position = position; }
  XYZ getNormal() const { return m_normal; }
  void setNormal(XYZ normal) { m_normal = normal; }
  // The normal is copied as it is given, without being brought to length 1.
  float* writeTo(float* place) const { return write(write(place, m_position), m_normal); }
private:
  XYZ m_position;
  XYZ m_normal;
};

class DirectContext3DVertexPositionNormalColored : public DirectContext3DVertex {
public:
  VERTEX_CLASS(DirectContext3DVertexPositionNormalColored, 7)
  DirectContext3DVertexPositionNormalColored(XYZ position, XYZ normal, ColorWithTransparency color)
    : m_position(position), m_normal(normal), m_color(color) {}
  XYZ getPosition() const { return m_position; }
  void setPosition(XYZ position) { m_position = position; }
  XYZ getNormal() const { return m_normal; }
  void setNormal(XYZ normal) { m_normal = normal; }
  ColorWithTransparency getColor() const { return m_color; }
  void setColor(ColorWithTransparency color) { m_color = color; }
  // Position takes floats 0 to 2, the normal 3 to 5 and the colour 6, so the next vertex begins at
  // place + 7.
  float* writeTo(float* place) const { return write(write(write(place, m_position), m_normal), m_color); }
private:
  XYZ m_position;
  XYZ m_normal;
  ColorWithTransparency m_color;
};

#undef VERTEX_CLASS
