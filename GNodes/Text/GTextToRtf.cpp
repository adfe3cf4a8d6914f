/*
 * Turns the fragments into RTF with one paragraph format and one character format for all of them.
 */
#include "GNodes/Text/GText.h"
#include "GraphUtil/Text/TextToRtf.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Font.h"

Owner<RtfData> GText::convertToRtf(AString const& face, double height, COLORREF const& color) const {
  ParagraphFormat paragraph;
  paragraph.dwMask = PFM_RTLPARA | PFM_ALIGNMENT;
  paragraph.wEffects = getRightToLeftReadingOrder() ? PFE_RTLPARA : 0;
  switch (m_textAlign & TextAlign_Horizontal) {
  case TextAlign_Left: paragraph.wAlignment = PFA_LEFT; break;
  case TextAlign_Right: paragraph.wAlignment = PFA_RIGHT; break;
  case TextAlign_Center: paragraph.wAlignment = PFA_CENTER; break;
  // wAlignment was not set, so it leaves the mask; the reading order still counts.
  default: dbgWarn(8, "GNodes/GText", "unhandled align"); paragraph.dwMask = PFM_RTLPARA;
  }
  // The ratio turns an ascent into an em size: 0.8 at a ratio of 1.25 gives 1.
  CharacterFormat const letters(face, height * OldFontUtil::getEmToAscentRatio(face), m_bBold, m_bItalic, m_bUnderline,
                                color);
  return convertUtfToRtf(getTextFragments(), letters, paragraph, m_sheetTabSize);
}
