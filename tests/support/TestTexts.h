/*
 * Makes plain and rich text nodes in a known font and size. A plain text goes straight into its
 * node. A rich one takes three steps: a document turns the text into RTF, the layout engine makes
 * an image of that, and the node is created from both. The settings bring a font table for code
 * that looks fonts up by id.
 */
#pragma once
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Text/Font.h"
#include "GraphUtil/Text/FontTableInterface.h"
#include "platform/richtext/RichText.h"

// Texts in Arial of 1/8 inch on a sheet of scale 1 : 1, at the origin

inline constexpr double testTextSize = 1. / 96;

struct TextSettings : StyleSettings {
  struct TwoFonts : FontTableInterface {  // the ids 1 and 2
    Font const* getFont(int id) const override { return id == 1 ? &small : id == 2 ? &red : nullptr; }
    // The second font differs in name, size and colour, so a mix-up shows. Its size is 2 / 96 of a
    // foot, which is 1/4 inch, and a COLORREF has red in its lowest byte, so 0xFF is pure red.
    Font small{"Arial", testTextSize, gfx::noColor}, red{"Times New Roman", 2 * testTextSize, 0xFF};
  };
  TextSettings()
    : StyleSettings(nullptr, nullptr, nullptr, nullptr, new TwoFonts, nullptr, nullptr, nullptr, nullptr) {}
};

inline Owner<GText> makeText(AString const& text, TextAlign align = TextAlign(0), double lineWidth = 0) {
  Owner<GText> node(new GText(text, testTextSize, 1, 0, nullptr, nullptr, lineWidth, false, false, false, 0, 1));
  node->setTextAlignAndJustifyDirectlyForImport(align);
  return node;
}

inline RtfData makeRtf(AString const& text) {
  Owner<IRichTextDocument> const document = TextEngine::createRichTextDocument();
  document->setPlainText(text);
  document->setCharacterFormat(CharacterFormat("Arial", testTextSize, false, false, false, gfx::noColor));
  RtfData rtf;
  document->getRtf(&rtf);
  return rtf;
}

// Null, as the engine leaves it, when the RTF is no use
inline Owner<IRichTextImage> layOut(RtfData const& rtf, int width = 0, int height = 0) {
  Owner<IRichTextLayoutEngine> const engine = TextEngine::createRichTextLayoutEngine();
  Owner<IRichTextImage> image;
  if (engine->setRtf(rtf) == ErrNone) engine->layout(width, height, &image);
  return image;
}

// The defaults suit most calls, so a test names only the field that it varies.
struct RichTextLook {
  XYZ x{1, 0, 0}, y{0, 1, 0};
  COLORREF defaultColor = gfx::noColor;
  bool keepReadable = false, isTransparent = true;
  double widthScale = 1;
  bool keepsPlaneIn3d = false;
};
inline Owner<GRichText> makeRichText(RtfData const& rtf, int width = 0, RichTextLook const& look = {}) {
  Font const font("Arial", testTextSize, gfx::noColor);
  // The width counts twice: it goes into the layout, and near the end a flag tells whether it was
  // left at 0. When the RTF can't be laid out, a null image is passed on.
  return GRichText::create(rtf, layOut(rtf, width), &font, false, false, false, HorizontalTextAlignment::Left,
                           VerticalTextAlignment::Top, XYZ(), look.x, look.y, 0, 0, 100, 50, 1, look.keepReadable,
                           look.isTransparent, look.widthScale, look.defaultColor, true, 0.01, true, 1. / 24,
                           width == 0, look.keepsPlaneIn3d);
}
// Takes the default look; a test that needs another one calls makeRtf itself and uses the overload
// above.
inline Owner<GRichText> makeRichText(AString const& text, int width = 0) { return makeRichText(makeRtf(text), width); }
