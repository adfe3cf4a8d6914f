#pragma once
#include "GNodes/Tree/GNode.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Trf.h"
#include <memory>

class Font;
class GView;
class IRichTextImage;
class RtfData;

// A text note with formats of its own. Keeps the document as RTF, and the sizes of its layout as the text engine
// measured them, in hundredths of a millimetre on the sheet.
class GRichText : public GNode {
public:
  DECLARE_GNODE_CLASS(GRichText);

  // Null, and a warning that says why, when something is missing or no use. The image is taken over in any case.
  static Owner<GRichText> create(RtfData const& rtf, Owner<IRichTextImage> image, Font const* defaultFont, bool italic,
                                 bool bold, bool underlined, HorizontalTextAlignment::Enum horizontalAlignment,
                                 VerticalTextAlignment::Enum verticalAlignment, XYZ const& origin, XYZ const& xVec,
                                 XYZ const& yVec, unsigned textHorzOffset, unsigned textVertOffset, unsigned textWidth,
                                 unsigned textHeight, double modelToSheetScale, bool keepReadable,
                                 bool transparentBackground, double widthScale, COLORREF defaultTextColor,
                                 bool drawPrehiliteBox, double borderOffset, bool pickWithBorderOffset,
                                 double defaultTabSize, bool noWrapping, bool useModelVecsIn3D);

  // What it says. The image is laid out when it is first asked for, and empty when that fails: not on two threads.
  Arr<unsigned char> const& getRawRtf() const { return m_arrRtfRawData; }
  AString getPlainText() const;
  std::shared_ptr<IRichTextImage> const& getImage() const;

  // What the application made it with
  AString const& getDefaultFontName() const { return m_defaultFontName; }
  double getDefaultFontSize() const { return m_defaultFontSize; }
  COLORREF getDefaultTextColor() const { return m_defaultTextColor; }
  double getDefaultTabSize() const { return m_defaultTabSize; }
  HorizontalTextAlignment::Enum getDefaultHorizontalTextAlignment() const { return m_defaultHorizontalTextAlignment; }
  VerticalTextAlignment::Enum getDefaultVerticalTextAlignment() const { return m_defaultVerticalTextAlignment; }
  bool isDefaultFontBold() const { return m_isDefaultFontBold; }
  bool isDefaultFontItalic() const { return m_isDefaultFontItalic; }
  bool isDefaultFontUnderlined() const { return m_isDefaultFontUnderlined; }
  bool getDrawPrehiliteBox() const { return m_drawPrehiliteBox; }
  bool keepReadable() const { return m_keepReadable; }  // turns to be read on the screen
  bool useModelVecsIn3D() const { return m_useModelVecsIn3D; }
  bool hasTransparentBackground() const { return m_transparentBackground; }
  bool getNoWrapping() const { return m_noWrapping; }

  // Where it is. The origin is the top left corner; the vectors have length 1: the reading direction, and up.
  XYZ const& getOrigin() const { return m_modelOrigin; }
  XYZ const& getXUnitVec() const { return m_modelXUnitVec; }
  XYZ const& getYUnitVec() const { return m_modelYUnitVec; }
  double getModelToSheetScale() const { return m_modelToSheetScale; }  // sheet length per model length
  double getWidthScale() const { return m_widthScale; }
  int getLayoutWidthHimetric() const { return m_layoutWidthHimetric; }
  double getModelDocumentWidth() const { return toModelWidth(m_layoutWidthHimetric); }
  double getModelDocumentHeight() const { return toModelHeight(m_layoutHeightHimetric); }
  double getModelTextWidth() const { return toModelWidth(m_textWidthHimetric); }
  XYZ getCenter() const;
  void transform(Trf const& trf);

  // Corners, from the top left one on along the reading direction
  // The first two count letters that reach beyond the document: in the model, and as the view shows it
  void getBBoxVertices(FixedArr<XYZ, 4>* corners) const;
  void getBBoxVertices(GView const* view, FixedArr<XYZ, 4>* corners) const;
  void getTextDocumentVertices(bool withBorder, FixedArr<XYZ, 4>* corners) const;
  void getTextVertices(GView const* view, FixedArr<XYZ, 4>* corners) const;  // of the text inside the document
  void getPickVertices(GView const* view, FixedArr<XYZ, 4>* corners) const;

  // From the document to the model, without its sizes, as the view shows it
  Trf getTrf(GView const* view) const;
  static Trf getTrf(GView const* view, XYZ const& origin, XYZ const& x, XYZ const& y, double width, double height,
                    bool keepReadable, bool use3D);

private:
  GRichText() = default;
  double toModelHeight(int himetric) const;
  double toModelWidth(int himetric) const { return toModelHeight(himetric) * m_widthScale; }
  void findBBox(XYZ const& origin, XYZ const& x, XYZ const& y, FixedArr<XYZ, 4>* corners) const;
  void mirrorAlignment();
  Err updateImageFromRTF() const;

  Arr<unsigned char> m_arrRtfRawData;
  AString m_defaultFontName;
  XYZ m_modelOrigin, m_modelXUnitVec, m_modelYUnitVec;
  double m_defaultFontSize = 0;
  double m_modelToSheetScale = 1;
  double m_borderOffset = 0;
  double m_widthScale = 1;
  double m_defaultTabSize = 1. / 24;
  double m_leftOverhangRatio = 0, m_rightOverhangRatio = 0;  // of the document's width
  COLORREF m_defaultTextColor = gfx::noColor;
  std::int32_t m_layoutWidthHimetric = 0, m_layoutHeightHimetric = 0;
  std::int32_t m_textHeightHimetric = 0, m_textWidthHimetric = 0;
  std::int32_t m_textHorzOffsetHimetric = 0, m_textVertOffsetHimetric = 0;
  HorizontalTextAlignment::Enum m_defaultHorizontalTextAlignment = HorizontalTextAlignment::Left;
  VerticalTextAlignment::Enum m_defaultVerticalTextAlignment = VerticalTextAlignment::Top;
  bool m_drawPrehiliteBox = false;
  bool m_isDefaultFontBold = false, m_isDefaultFontItalic = false, m_isDefaultFontUnderlined = false;
  bool m_keepReadable = false;
  bool m_useModelVecsIn3D = false;
  bool m_transparentBackground = false;
  bool m_noWrapping = false;
  bool m_pickWithBorderOffset = true;
  mutable std::shared_ptr<IRichTextImage> m_image;
};
