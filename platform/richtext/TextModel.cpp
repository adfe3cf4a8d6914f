/*
 * Fills a TextModel unit by unit, and closes an open or empty text with a paragraph end in the
 * last style and format.
 */
#include "platform/richtext/TextModel.h"

namespace gfx {

void TextModel::append(char16_t unit, int style, ParagraphFormat const& paragraph) {
  text += unit;
  styleOf.push_back(style);
  m_lastParagraph = paragraph;
  if (unit == paragraphEnd) paragraphs.push_back(paragraph);
}

void TextModel::finish() {
  if (!text.empty() && text.back() == paragraphEnd) return;
  append(paragraphEnd, styleOf.empty() ? styles.add({}) : styleOf.back(), ParagraphFormat(m_lastParagraph));
}

}
