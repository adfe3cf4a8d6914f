#pragma once

// How surfaces made of a material look.
class Material {
public:
  float getTransparency() const { return m_transparency; }  // of shaded surfaces: 0 opaque, 1 clear
  void setTransparency(float transparency) { m_transparency = transparency; }
private:
  float m_transparency = 0;
};
