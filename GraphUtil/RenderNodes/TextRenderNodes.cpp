/*
 * Builds the text commands and finds the font name of a plain text.
 */
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"
#include "GraphUtil/Text/Font.h"

GTextRenderNode::GTextRenderNode(GRenderNodeType type, GTextHolder* holder, Font const* font)
  : Command(type, holder->getText()), m_holder(holder), m_font(font) {}

// The result is the caller's own string, filled from the command's font or, without one, from the
// text.
AString const& GTextRenderNode::getFontName(AString* name) const {
  if (m_font) *name = m_font->getName();
  else getText().getFontInfo(nullptr, name, nullptr);
  return *name;
}

// A null text is accepted and gets no prehilite box.
GRichTextRenderNode::GRichTextRenderNode(GRichText const* text, HiliteCode code)
  : Command(RNT_RichText, text), m_hiliteCode(code), m_drawPrehiliteBox(text && text->getDrawPrehiliteBox()) {}
