/*
 * Keeps a formatted note as RTF, together with its place in the model and the sizes of its layout,
 * and derives the image, the plain text and the corner points from these. Sizes stay in sheet
 * units and pass through toModelHeight or toModelWidth whenever a place in the model is needed, so
 * a change of scale touches one number. Corners come either straight from the stored origin and
 * vectors or, for a view, from getTrf. Whoever changes the RTF has to lay out the image again, as
 * mirrorAlignment does.
 */
#include "GNodes/Text/GRichText.h"
#include "GraphUtil/Text/Font.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include "platform/richtext/RichText.h"

// m_image isn't in the list: a note that is read back has none until getImage lays it out from the
// RTF and the two layout sizes.
DEFINE_STORED_CLASS(GRichText) {
  list.base<GNode>();
  list.version(12);
  list.member("m_arrRtfRawData", &GRichText::m_arrRtfRawData);
  list.member("m_defaultFontName", &GRichText::m_defaultFontName);
  list.member("m_modelOrigin", &GRichText::m_modelOrigin);
  list.member("m_modelXUnitVec", &GRichText::m_modelXUnitVec);
  list.member("m_modelYUnitVec", &GRichText::m_modelYUnitVec);
  list.member("m_modelToSheetScale", &GRichText::m_modelToSheetScale);
  list.member("m_textHeightHimetric", &GRichText::m_textHeightHimetric);
  list.member("m_textWidthHimetric", &GRichText::m_textWidthHimetric);
  list.member("m_textHorzOffsetHimetric", &GRichText::m_textHorzOffsetHimetric);
  list.member("m_textVertOffsetHimetric", &GRichText::m_textVertOffsetHimetric);
  list.member("m_widthScale", &GRichText::m_widthScale);
  list.member("m_defaultTextColor", &GRichText::m_defaultTextColor);
  list.member("m_layoutHeightHimetric", &GRichText::m_layoutHeightHimetric);
  list.member("m_layoutWidthHimetric", &GRichText::m_layoutWidthHimetric);
  list.member("m_leftOverhangRatio", &GRichText::m_leftOverhangRatio);
  list.member("m_rightOverhangRatio", &GRichText::m_rightOverhangRatio);
  list.member("m_defaultHorizontalTextAlignment", &GRichText::m_defaultHorizontalTextAlignment);
  list.member("m_defaultVerticalTextAlignment", &GRichText::m_defaultVerticalTextAlignment);
  list.member("m_drawPrehiliteBox", &GRichText::m_drawPrehiliteBox);
  list.member("m_isDefaultFontBold", &GRichText::m_isDefaultFontBold);
  list.member("m_isDefaultFontItalic", &GRichText::m_isDefaultFontItalic);
  list.member("m_isDefaultFontUnderlined", &GRichText::m_isDefaultFontUnderlined);
  list.member("m_keepReadable", &GRichText::m_keepReadable);
  list.member("m_transparentBackground", &GRichText::m_transparentBackground);
  list.member("m_borderOffset", &GRichText::m_borderOffset);
  list.member("m_pickWithBorderOffset", &GRichText::m_pickWithBorderOffset);
  list.member("m_defaultTabSize", &GRichText::m_defaultTabSize);
  list.member("m_defaultFontSize", &GRichText::m_defaultFontSize);
  list.member("m_noWrapping", &GRichText::m_noWrapping);
  list.member("m_useModelVecsIn3D", &GRichText::m_useModelVecsIn3D);
}

static constexpr char const* file = "GNodes/GRichText";

// All checks come before the node is made, so a failure leaves no half-filled note behind. The
// layout sizes and the overhangs are asked of the image, while the place and size of the text
// inside the document come from the caller.
Owner<GRichText> GRichText::create(RtfData const& rtf, Owner<IRichTextImage> image, Font const* defaultFont,
                                   bool italic, bool bold, bool underlined,
                                   HorizontalTextAlignment::Enum horizontalAlignment,
                                   VerticalTextAlignment::Enum verticalAlignment, XYZ const& origin, XYZ const& xVec,
                                   XYZ const& yVec, unsigned textHorzOffset, unsigned textVertOffset,
                                   unsigned textWidth, unsigned textHeight, double modelToSheetScale, bool keepReadable,
                                   bool transparentBackground, double widthScale, COLORREF defaultTextColor,
                                   bool drawPrehiliteBox, double borderOffset, bool pickWithBorderOffset,
                                   double defaultTabSize, bool noWrapping, bool useModelVecsIn3D) {
  auto const fail = [](char const* what) {
    dbgWarn(8, file, "%s", what);
    return Owner<GRichText>();
  };
  // Written as a negated comparison so that NaN is turned away too. toModelHeight divides by this
  // scale.
  if (!(modelToSheetScale > gfx::zeroTol)) return fail("bad view scale");
  if (!image) return fail("missing oImage");
  if (!defaultFont) return fail("Unable to get font");
  if (rtf.getSize() < 2) return fail("Invalid rtfData");
  XYZ x, y;
  // The corner methods multiply these vectors by lengths, so they have to have length 1
  // themselves. A vector that can't be normalised ends the creation.
  if (xVec.unit(&x) != ErrNone || yVec.unit(&y) != ErrNone) return fail("bad vector");
  int width = 0, height = 0;
  if (image->getSize(&width, &height) != ErrNone) return fail("Couldn't get sizes");

  Owner<GRichText> text(new GRichText);
  text->m_arrRtfRawData = RtfData::toArr(rtf);
  text->m_defaultFontName = defaultFont->getName();
  text->m_defaultFontSize = defaultFont->getFontSize();
  text->m_isDefaultFontItalic = italic;
  text->m_isDefaultFontBold = bold;
  text->m_isDefaultFontUnderlined = underlined;
  text->m_defaultHorizontalTextAlignment = horizontalAlignment;
  text->m_defaultVerticalTextAlignment = verticalAlignment;
  text->m_modelOrigin = origin;
  text->m_modelXUnitVec = x;
  text->m_modelYUnitVec = y;
  text->m_layoutWidthHimetric = width;
  text->m_layoutHeightHimetric = height;
  image->getOverhangs(&text->m_leftOverhangRatio, &text->m_rightOverhangRatio);
  // These four arrive unsigned and are kept as signed 32-bit numbers, so they must not exceed
  // 2147483647.
  text->m_textHorzOffsetHimetric = int(textHorzOffset);
  text->m_textVertOffsetHimetric = int(textVertOffset);
  text->m_textWidthHimetric = int(textWidth);
  text->m_textHeightHimetric = int(textHeight);
  text->m_modelToSheetScale = modelToSheetScale;
  text->m_keepReadable = keepReadable;
  text->m_transparentBackground = transparentBackground;
  text->m_widthScale = widthScale;
  text->m_defaultTextColor = defaultTextColor;
  text->m_drawPrehiliteBox = drawPrehiliteBox;
  text->m_borderOffset = borderOffset;
  text->m_pickWithBorderOffset = pickWithBorderOffset;
  text->m_defaultTabSize = defaultTabSize;
  text->m_noWrapping = noWrapping;
  text->m_useModelVecsIn3D = useModelVecsIn3D;
  text->m_image.reset(image.release());
  return text;
}

// --- What it says

std::shared_ptr<IRichTextImage> const& GRichText::getImage() const {
  // As long as there is no image, each call tries the layout again. Callers have to be ready for
  // an empty pointer.
  if (!m_image && updateImageFromRTF() != ErrNone) dbgWarn(8, file, "Unable to recreate image from RTF data");
  if (!m_image) dbgWarn(8, file, "missing image");
  return m_image;
}

// Const because only the mutable image changes. It reads m_arrRtfRawData, so new RTF has to be
// stored there before the call.
Err GRichText::updateImageFromRTF() const {
  Owner<IRichTextLayoutEngine> const engine = TextEngine::createRichTextLayoutEngine();
  if (!engine) {
    dbgWarn(8, file, "Unable to create layout engine");
    return ErrFailed;
  }
  Owner<IRichTextImage> image;
  // The layout gets the sizes that create took from the first image, not those of the text inside
  // the document.
  if (engine->setRtf(RtfData(m_arrRtfRawData)) != ErrNone ||
      engine->layout(m_layoutWidthHimetric, m_layoutHeightHimetric, &image) != ErrNone) {
    dbgWarn(8, file, "Unable to set RTF data");
    return ErrFailed;
  }
  // Reached only when both steps have succeeded; after a failure the former image stays. Whoever
  // still shares the former one keeps it alive.
  m_image.reset(image.release());
  return ErrNone;
}

// Reads the text from the RTF through a document of its own, so it needs no image. When the
// document can't be set up, the answer is an empty string after a warning.
AString GRichText::getPlainText() const {
  AString text;
  Owner<IRichTextDocument> const document = TextEngine::createRichTextDocument();
  if (document && document->setRtf(RtfData(m_arrRtfRawData)) == ErrNone) document->getPlainText(&text);
  else dbgWarn(8, file, "Unable to create Rich Text Document");
  return text;
}

// --- Where it is

double GRichText::toModelHeight(int himetric) const {
  // 3048 hundredths of a millimetre are 0.1 foot on the sheet; at a scale of 0.01 that makes 10
  // feet in the model. Widths go through here as well and are then multiplied by m_widthScale.
  return RichTextUtils::hiMetricToFeet(himetric) / m_modelToSheetScale;
}

XYZ GRichText::getCenter() const {
  // The origin is the top left corner and the second vector points up, hence the minus. A document
  // 10 wide and 4 high has its centre 5 along and 2 down.
  return m_modelOrigin + getModelDocumentWidth() / 2 * m_modelXUnitVec - getModelDocumentHeight() / 2 * m_modelYUnitVec;
}

// Moves the origin and the vectors, then puts any change of size into m_modelToSheetScale. The
// sizes in sheet units stay as they are, so the image needs a new layout only when the text is
// mirrored.
void GRichText::transform(Trf const& trf) {
  m_modelOrigin = trf.transformPoint(m_modelOrigin);
  m_modelXUnitVec = trf.transformVector(m_modelXUnitVec);
  m_modelYUnitVec = trf.transformVector(m_modelYUnitVec);
  bool isMirrored = false;
  double scale = 1;
  trf.isConformal(&isMirrored, &scale);
  if (isMirrored) mirrorAlignment();
  if (almostEqual(scale, 1)) return;
  // Model lengths are sheet lengths divided by this scale. When the model grows by 2, 0.01 becomes
  // 0.005, and a height of 10 becomes 20. The border offset grows along, as it is divided by the
  // same number.
  m_modelToSheetScale /= scale;
  // The growth is now in the scale. Left in the vectors too, it would count twice in every corner.
  m_modelXUnitVec.unit(&m_modelXUnitVec);
  m_modelYUnitVec.unit(&m_modelYUnitVec);
}

// Lines that began at the left begin at the right, and the other way round.
void GRichText::mirrorAlignment() {
  auto const fail = [](char const* what) { dbgWarn(8, file, "%s", what); };
  Owner<IRichTextDocument> const document = TextEngine::createRichTextDocument();
  if (!document) return fail("couldn't create the rich text doc");
  if (document->setRtf(RtfData(m_arrRtfRawData)) != ErrNone) return fail("couldn't set rtf");

  ParagraphFormat format;
  document->getParagraphFormat(&format);
  bool const isLeft = format.wAlignment == PFA_LEFT, isRight = format.wAlignment == PFA_RIGHT;
  // Text that is centred or justified has no side to swap and stays untouched. wAlignment counts
  // only if the mask says that it was filled in.
  if (!(format.dwMask & PFM_ALIGNMENT) || !(isLeft || isRight)) return;
  ParagraphFormat mirrored;
  // The mask names the alignment alone, the one field that is set here.
  mirrored.dwMask = PFM_ALIGNMENT;
  mirrored.wAlignment = isLeft ? PFA_RIGHT : PFA_LEFT;
  if (document->setParagraphFormat(mirrored) != ErrNone) return fail("couldn't set paragraph format");

  RtfData rtf;
  if (document->getRtf(&rtf) != ErrNone) return fail("couldn't get rtf data from the document");
  // The new RTF has to be in place first, since updateImageFromRTF lays out what is stored.
  m_arrRtfRawData = RtfData::toArr(rtf);
  if (updateImageFromRTF() != ErrNone) fail("couldn't update the image from rtf data");
}

// --- Corners

static bool isMissing(FixedArr<XYZ, 4> const* corners) {
  if (!corners) dbgWarn(8, file, "invalid arguments");
  return !corners;
}

void GRichText::getBBoxVertices(FixedArr<XYZ, 4>* corners) const {
  if (!isMissing(corners)) findBBox(m_modelOrigin, m_modelXUnitVec, m_modelYUnitVec, corners);
}
void GRichText::getBBoxVertices(GView const* view, FixedArr<XYZ, 4>* corners) const {
  if (isMissing(corners)) return;
  // The translation is the top left corner as the view shows it, and the first two columns are the
  // reading direction and up, both of length 1. findBBox can therefore treat them just like the
  // stored origin and vectors.
  Trf const trf = getTrf(view);
  findBBox(trf.getTranslation(), trf.getColumn(0), trf.getColumn(1), corners);
}
void GRichText::findBBox(XYZ const& origin, XYZ const& x, XYZ const& y, FixedArr<XYZ, 4>* corners) const {
  double const width = getModelDocumentWidth();
  // The overhangs are shares of the width and widen the box sideways only. With a width of 10 and
  // ratios of 0.1 and 0.05 it reaches from -1 to 10.5 along x.
  XYZ const left = origin - width * m_leftOverhangRatio * x, right = origin + width * (1 + m_rightOverhangRatio) * x,
            up = getModelDocumentHeight() * y;
  *corners = {left, right, right - up, left - up};
}

void GRichText::getTextDocumentVertices(bool withBorder, FixedArr<XYZ, 4>* corners) const {
  if (isMissing(corners)) return;
  // The offset is a length on the sheet: 0.02 at a scale of 0.01 is 2 in the model. Unlike the
  // document's width it isn't multiplied by m_widthScale, so the border is equally wide on all
  // four sides.
  double const border = withBorder ? m_borderOffset / m_modelToSheetScale : 0;
  XYZ const corner = m_modelOrigin - border * m_modelXUnitVec + border * m_modelYUnitVec,
            along = (getModelDocumentWidth() + 2 * border) * m_modelXUnitVec,
            up = (getModelDocumentHeight() + 2 * border) * m_modelYUnitVec;
  *corners = {corner, corner + along, corner + along - up, corner - up};
}

void GRichText::getTextVertices(GView const* view, FixedArr<XYZ, 4>* corners) const {
  if (isMissing(corners)) return;
  Trf const trf = getTrf(view);
  XYZ const x = trf.getColumn(0), y = trf.getColumn(1);
  // The offsets run from the document's top left corner, to the right and down. The horizontal one
  // is stretched by m_widthScale like the text itself, the vertical one isn't.
  XYZ const corner =
      trf.getTranslation() + toModelWidth(m_textHorzOffsetHimetric) * x - toModelHeight(m_textVertOffsetHimetric) * y;
  XYZ const along = getModelTextWidth() * x, up = toModelHeight(m_textHeightHimetric) * y;
  *corners = {corner, corner + along, corner + along - up, corner - up};
}

void GRichText::getPickVertices(GView const* view, FixedArr<XYZ, 4>* corners) const {
  // Only the debug mode makes use of the view. Otherwise the document's rectangle is picked where
  // it lies in the model, with the border if m_pickWithBorderOffset asks for it.
  if (DebugModes::New2016Text_NOT_PickBorderRectangle.isOn()) getTextVertices(view, corners);
  else getTextDocumentVertices(m_pickWithBorderOffset, corners);
}

Trf GRichText::getTrf(GView const* view) const {
  return getTrf(view, m_modelOrigin, m_modelXUnitVec, m_modelYUnitVec, getModelDocumentWidth(),
                getModelDocumentHeight(), m_keepReadable, m_useModelVecsIn3D);
}

Trf GRichText::getTrf(GView const* view, XYZ const& origin, XYZ const& x, XYZ const& y, double width, double height,
                      bool keepReadable, bool use3D) {
  XYZ const along = width * x, up = height * y;
  XYZ corner, viewX, viewY;
  // computeLayout gets the document's box as two edge vectors with their lengths, and hands back
  // the corner and the two directions for this view. Either use3D or the debug mode is enough to
  // switch on its last argument.
  computeLayout(view, TextAlign(0), TextAlign(0), origin.data(), along.data(), up.data(), keepReadable, along.length(),
                up.length(), up.length() / 2, corner.data(), viewX.data(), viewY.data(),
                use3D || DebugModes::Text_Render3DOrientation.isOn());
  // The directions may come back with another length. They are normalised because callers multiply
  // the columns by model sizes of their own; if that fails, the answer is a default
  // transformation.
  if (viewX.unit(&viewX) != ErrNone || viewY.unit(&viewY) != ErrNone) {
    dbgWarn(8, file, "bad vector");
    return Trf();
  }
  // The third column is the cross product, so the axes are right-handed whatever way the view
  // turned the other two.
  return Trf(viewX, viewY, viewX.cross(viewY), corner);
}
