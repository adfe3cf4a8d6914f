/*
 * Stores, compares and dumps a run of letters with one format. Baseline, line break, overrides and
 * numbering share one stored word, so moving a bit in it changes what stored fragments mean.
 */
#include "GraphUtil/Text/UniformTextFragment.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(UniformTextFragment) {
  list.base<AObject>();
  list.version(3);
  list.member("m_text", &UniformTextFragment::m_text);
  list.member("m_trimmedText", &UniformTextFragment::m_trimmedText);
  list.member("m_sheetExtent", &UniformTextFragment::m_sheetExtent);
  list.member("m_tabStopNumber", &UniformTextFragment::m_tabStopNumber);
  list.member("m_flags", &UniformTextFragment::m_flags);
  // Clears bits 3 to 5, so that letters of an upgraded fragment follow the format of the whole
  // text.
  list.upgrade(1, [](UniformTextFragment& fragment) {
    fragment.setBoldOverride(false);
    fragment.setItalicOverride(false);
    fragment.setUnderlineOverride(false);
  });
}

// The extent is compared exactly: a fragment that was measured as 12.5 wide differs from the same
// one not yet measured, whose extent is 0.
bool UniformTextFragment::operator==(UniformTextFragment const& other) const {
  return m_flags == other.m_flags && m_tabStopNumber == other.m_tabStopNumber && m_sheetExtent == other.m_sheetExtent &&
         m_text == other.m_text && m_trimmedText == other.m_trimmedText;
}

void UniformTextFragment::dump(ADumpContext& out) const {
  out.printf("UniformTextFragment :\n");
  out.printf("    m_text='%s', m_trimmedText='%s'\n", m_text.toUtf8().c_str(), m_trimmedText.toUtf8().c_str());
  out.printf("    m_sheetExtent=%f, m_tabStopNumber=%d\n", m_sheetExtent, m_tabStopNumber);
  out.printf(" flags = %d %d %d %d %d %d %d\n", int(getBaseLineOffsetFlag()), getNewLine(), getBoldOverride(),
             getItalicOverride(), getUnderlineOverride(), isNewParagraph(), getParaNumStyle());
}
