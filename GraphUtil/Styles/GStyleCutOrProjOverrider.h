/*
 * Lets cut and projection graphics be overridden separately behind a single GStyleOverrider. The
 * two overriders are set from outside, and each question is passed to the one that fits its type.
 */
#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"

// Asks one overrider about cut graphics and another about projection graphics. Owns neither; both may be null.
class GStyleCutOrProjOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GStyleCutOrProjOverrider);
  CLASS_ALLOCATION;
  GStyleOverrider* getCutOverrider() const { return m_cutOverrider; }
  void setCutOverrider(GStyleOverrider* overrider) { m_cutOverrider = overrider; }
  GStyleOverrider* getProjOverrider() const { return m_projOverrider; }
  void setProjOverrider(GStyleOverrider* overrider) { m_projOverrider = overrider; }

  bool getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const override;
  bool getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const override;
  bool getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const override;
  bool getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const override;
  bool getFillPatternId(GStyleType type, FgOrBkg side, ElementId* fillPatternId) const override;
  bool getFillPenColor(GStyleType type, FgOrBkg side, COLORREF* color) const override;
  bool getSurfacesTransparency(int* transparency) const override;  // has no type: projection, or else cut

protected:
  // Null without info; otherwise the same choice as by the info's type.
  GStyleOverrider* getCutOrProjOverrider(GStyleInfo const* info) const;
  // Null if the type is neither cut nor projection, or if the overrider for it isn't set.
  GStyleOverrider* getCutOrProjOverrider(GStyleType type) const;

private:
  // Plain pointers: whoever sets them must keep the overriders alive while questions are asked, or
  // set null first.
  GStyleOverrider* m_cutOverrider = nullptr;
  GStyleOverrider* m_projOverrider = nullptr;
};
