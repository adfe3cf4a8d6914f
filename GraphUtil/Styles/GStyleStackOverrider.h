/*
 * Combines several overriders into one that a drawer can ask like any other. As the stack is an
 * overrider itself, it can also be an entry of another stack. Entries are borrowed, so each has to
 * live until it is popped or cleared, or at least until the last question is asked.
 */
#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "platform/foundation/Arr.h"

// The overriders of a draw. The one pushed last is asked first. Owns none of them.
class GStyleStackOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GStyleStackOverrider);
  CLASS_ALLOCATION;
  void push(GStyleOverrider const* overrider);  // null warns
  void pop();                                   // an empty stack warns
  // Forgets the pointers and deletes nothing.
  void clear() { m_overriders.clear(); }
  bool isEmpty() const { return m_overriders.empty(); }
  int size() const { return m_overriders.size(); }
  // Both stacks then point to the same overriders, which must outlive the two.
  void assign(GStyleStackOverrider const& other) { *this = other; }

  bool getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const override;
  bool getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const override;
  bool getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const override;
  bool getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const override;
  bool getFillPatternId(GStyleType type, FgOrBkg side, ElementId* fillPatternId) const override;
  bool getFillPenColor(GStyleType type, FgOrBkg side, COLORREF* color) const override;
  bool getSurfacesTransparency(int* transparency) const override;
  bool getEnforceTransparency() const override;
  void getPointCloudOverrides(crs::Map<AString, GPointCloudStyle>& scanStyles,
                              crs::Map<AString, GPointCloudStyle>& regionStyles) const override;

private:
  // Defined in the source file, which suffices as only the getters there use it.
  template<class Question> bool askFromTop(Question const& question) const;
  // Never holds null, since push refuses it.
  Arr<GStyleOverrider const*> m_overriders;  // from the bottom up
};
