#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Text/TextAlign.h"
#include "GraphUtil/Text/UniformTextFragment.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Owner.h"
#include "platform/gdi/Font.h"
#include "platform/geometry/XYZ.h"

class Font;
class GView;
class RtfData;
class StyleSettings;
struct SavedGTextDims;
struct Trf;

enum TextFixedScreenSize : std::int32_t {
  TextSize_Model = 0,
  TextSize_Screen = 1,            // keeps its size on the screen
  TextSize_ScreenWhenControl = 2  // only while the node is a control
};

// One or more lines of text in one font, at a point of the model. Measured once, when it is made.
// Lengths on the sheet become model lengths when they are divided by the view scale (sheet length per model length).
class GText : public GNode {
public:
  DECLARE_GNODE_CLASS(GText);

  // In the stock font. textSize is a length on the sheet, and so is lineWidth, at which it is wrapped; 0: one line,
  // whatever breaks the text has.
  // Both vectors may be null: it reads along x then, with y up. flags, background: see getBillboard, getBackGround
  GText(AString const& text, double textSize, double viewScale, int flags, double const* baseVec, double const* upVec,
        double lineWidth, bool bold, bool italic, bool underline, int background, double widthScale);
  // The same with fragments that say where lines begin
  GText(AString const& text, Arr<UniformTextFragment> const* fragments, double textSize, double viewScale,
        double sheetTabSize, int flags, double const* baseVec, double const* upVec, double lineWidth, bool bold,
        bool italic, bool underline, int background, double widthScale);
  // The same in a font of the model. wrapFragments: they are wrapped anew at the line width
  GText(AString const& text, Arr<UniformTextFragment> const* fragments, StyleSettings const* settings, ElementId fontId,
        double viewScale, double sheetTabSize, int flags, double const* baseVec, double const* upVec, double lineWidth,
        bool bold, bool italic, bool underline, int background, double widthScale, bool wrapFragments);
  // In the model's font with that id. font: measures it instead, for who sends a drawing command that names it, too
  GText(AString const& text, StyleSettings const* settings, ElementId fontId, double viewScale, int flags,
        double const* baseVec, double const* upVec, double lineWidth, bool bold, bool italic, bool underline,
        int background, double widthScale, Font const* font);

  // What it says
  virtual Arr<UniformTextFragment> const& getTextFragments() const { return m_textFragments; }
  void getText(AString* out, bool lineBreaks) const;  // lineBreaks: "\r\n" between the lines
  int getNumLines() const;

  // Where it is. The vectors have length 1: the reading direction, and up
  void getCoord(double* point) const;
  void getAttachmentPoint(double* point) const { getCoord(point); }
  void setCoord(double const* point) { m_point = XYZ(point); }
  void getOrient(double* baseVec, double* upVec) const;
  void setOrient(double const* baseVec, double const* upVec);
  void transform(Trf const& trf);

  // How it lies about its point: centered above it at first
  TextAlign getTextAlign() const { return TextAlign(m_textAlign & TextAlign_Placement); }
  TextAlign getTextJustify() const { return TextAlign(m_textAlign & TextAlign_Justification); }
  TextAlign getTextAlignRaw() const { return m_textAlign; }
  bool getRightToLeftReadingOrder() const { return m_textAlign & TextAlign_RightToLeft; }
  void setTextAlign(TextAlign align) { m_textAlign = TextAlign((m_textAlign & 0x1C0) | align); }
  void setTextJustify(TextAlign justify) { m_textAlign = TextAlign((m_textAlign & 0x13E) | justify); }
  void setRightToLeftReadingOrder(bool on);
  void setTextAlignAndJustifyDirectlyForImport(TextAlign align);  // lines begin where the point lies

  // Its font
  void getTextStyle(bool* bold, bool* italic, bool* underline) const;
  void setTextStyle(bool const* bold, bool const* italic, bool const* underline);  // null: as it is
  bool getBold() const { return m_bBold; }
  bool getItalic() const { return m_bItalic; }
  bool getUnderline() const { return m_bUnderline; }
  ElementId getFontId() const { return m_fontId; }  // invalid: the stock font
  void invalidateFontId() { m_fontId = ElementId(); }
  // Face and colour, which may be none. All three may be null; without settings it is the stock font.
  void getFontInfo(StyleSettings const* settings, AString* face, COLORREF* color) const;
  double getWidthScale() const { return m_widthScale; }

  // Its sizes in the model ...
  double getHeight() const { return m_height; }
  double getModelLineHeight() const { return m_height; }
  double getModelWidth() const { return m_width; }  // of the longest line
  void setModelWidth(double width) { m_width = width; }
  double getDescent() const { return m_descent; }
  double getModelMultiLineHeight() const { return m_multiLineHeight; }      // of all lines; 0 for a single one
  double getModelMultiLineMaxWidth() const { return m_multiLineMaxWidth; }  // if it were one line; 0 when it is
  double getModelBoxHeight() const;                                         // of all lines
  double getModelBoxDescent() const;  // how far off its lower edge it may lie; half the height of several lines
  double getModelLineHeightMinusAscender() const { return m_heightMinusAscender; }
  void setModelLineHeightMinusAscender(double height) { m_heightMinusAscender = height; }
  // The same on the sheet
  double getSheetFirstLineWidth() const { return m_firstLineWidthSheet; }
  double getSheetLastLineWidth() const { return m_lastLineWidthSheet; }
  double getSheetTabSize() const { return m_sheetTabSize; }
  TEXTMETRICW const& getTextMetric() const { return m_textMetric; }  // of the device font it was last fitted to

  int getFlags() const { return m_flags; }
  bool getBillboard() const { return m_flags & 2; }   // faces the viewer, and is turned to be read
  int getBackGround() const { return m_background; }  // not 0: without a background of its own
  void setBackGround(int background) { m_background = background; }
  TextFixedScreenSize getTextFixedScreenSize() const { return m_textFixedScreenSize; }
  void setTextFixedScreenSize(TextFixedScreenSize mode) { m_textFixedScreenSize = mode; }

  // Its box: the top left corner, the one below it, and so on round. False: it has no direction
  bool getTextBoxPoints(double (*corners)[3]) const;
  bool getTextBoxPoints(FixedArr<XYZ, 4>* corners) const;
  void getCenterPoint(double* center) const;

  // The same for a view, in which texts may turn to be read. computeLayout gives the top left corner, and the box's
  // width and height as vectors.
  void computeLayout(GView const* view, double* origin, double* x, double* y) const;
  bool getTextBoxPoints_WithChangeDims(double (*corners)[3], GView const* view, StyleSettings const* settings) const;

  Owner<RtfData> convertToRtf(AString const& face, double height, COLORREF const& color) const;  // null: it failed

protected:
  GText();
  Arr<UniformTextFragment>& getTextFragmentsForWrite() { return m_textFragments; }

private:
  friend class GTextDimsScope;
  struct FontChoice {  // what a constructor measures with
    AString face;
    double size;
  };
  static FontChoice chooseFont(StyleSettings const* settings, ElementId fontId, Font const* font);
  void commonConstruct(AString const& text, Arr<UniformTextFragment> const* fragments, FontChoice const& font,
                       double viewScale, int flags, double const* baseVec, double const* upVec, double lineWidth,
                       bool fragmentsGiven, double sheetTabSize, double widthScale);
  void changeDims(GView const* view, AString const& face, double fontSizeInPoints, SavedGTextDims* saved);
  void restoreDims(SavedGTextDims const& saved);

  Arr<UniformTextFragment> m_textFragments;
  XYZ m_baseVec, m_upVec, m_point;
  double m_height = 0;
  double m_width = 0;
  double m_descent = 0;
  double m_multiLineHeight = 0;
  double m_multiLineMaxWidth = 0;
  double m_heightMinusAscender = 0;
  double m_firstLineWidthSheet = 0;
  double m_lastLineWidthSheet = 0;
  double m_sheetTabSize = 1. / 24;
  double m_widthScale = 1;
  TextAlign m_textAlign = TextAlign(0);
  ElementId m_fontId;
  std::int32_t m_flags = 3;
  std::int32_t m_background = 0;
  TextFixedScreenSize m_textFixedScreenSize = TextSize_Model;
  bool m_bBold = false, m_bItalic = false, m_bUnderline = false;
  TEXTMETRICW m_textMetric;
};
