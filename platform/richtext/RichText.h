#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/Owner.h"
#include "platform/gdi/DeviceContext.h"
#include <functional>
#include <optional>

// Texts whose letters and paragraphs have formats of their own: edited as documents, stored as RTF, laid out and drawn.

struct RichTextUtils {
  static double hiMetricToFeet(int himetric) { return himetric / 30480.0; }  // hundredths of a millimetre
};

class RtfData {  // the bytes of an RTF file
public:
  RtfData() = default;
  RtfData(unsigned char const* bytes, int count) { std::copy_n(bytes, count, m_bytes.extend(count)); }
  explicit RtfData(Arr<unsigned char> const& bytes) : m_bytes(bytes) {}
  unsigned char const* getRtf() const { return m_bytes.data(); }
  int getSize() const { return m_bytes.size(); }
  static Arr<unsigned char> toArr(RtfData const& data) { return data.m_bytes; }
private:
  Arr<unsigned char> m_bytes;
};

// Says only what was set; the rest of a text's format stays. A new one says nothing.
class CharacterFormat {
public:
  CharacterFormat() = default;
  CharacterFormat(AString const& face, double height, bool bold, bool italic, bool underline, COLORREF color)
    : face(face), height(height), color(color), bold(bold), italic(italic), underline(underline) {}
  bool getBold(bool* value) const { return read(bold, value); }  // false, and the value untouched, when it isn't set
  bool getItalic(bool* value) const { return read(italic, value); }
  bool getUnderline(bool* value) const { return read(underline, value); }
  void setBold(bool value) { bold = value; }
  void setItalic(bool value) { italic = value; }
  void setUnderline(bool value) { underline = value; }
  void setSubscript(bool value) { baseline = value ? 1 : 0; }
  void setSuperscript(bool value) { baseline = value ? 2 : 0; }

  std::optional<AString> face;
  // Of the em, a sheet length in feet. The size of a plain text is smaller: times OldFontUtil::getEmToAscentRatio
  std::optional<double> height;
  std::optional<COLORREF> color;  // 0x1000000: none of its own
  std::optional<bool> bold, italic, underline;
  std::optional<int> baseline;  // 0 on it, 1 subscript, 2 superscript
private:
  static bool read(std::optional<bool> const& from, bool* to) {
    if (from) *to = *from;
    return from.has_value();
  }
};

enum ParagraphMask : std::uint32_t {
  PFM_ALIGNMENT = 0x8,
  PFM_NUMBERING = 0x20,
  PFM_NUMBERINGSTYLE = 0x2000,
  PFM_NUMBERINGSTART = 0x8000,
  PFM_RTLPARA = 0x10000
};
enum ParagraphValue : std::uint16_t {
  PFA_LEFT = 1,
  PFA_RIGHT = 2,
  PFA_CENTER = 3,
  PFA_JUSTIFY = 4,
  PFE_RTLPARA = 1,
  PFNS_PERIOD = 0x200
};

struct ParagraphFormat {
  std::uint32_t dwMask = 0;             // which of the members say something
  std::uint16_t wAlignment = PFA_LEFT;  // a side of the box, also of texts from right to left
  std::uint16_t wEffects = 0;           // PFE_RTLPARA. Set without an alignment, it moves lines to the right
  // 0 none, 2 arabic, 3 lower-case, 4 upper-case letters, above 7: a bullet of that character
  std::uint16_t wNumbering = 0;
  std::uint16_t wNumberingStyle = 0;  // PFNS_PERIOD: a period after the number
  std::uint16_t wNumberingStart = 1;
  bool operator==(ParagraphFormat const&) const = default;
};

// Positions count UTF-16 units. A paragraph ends with "\r", which counts as one and belongs to it; a missing last one
// is added. Ranges may reach past the end, negative ones are refused. 0 is success; after anything else the document is
// as it was.
class IRichTextDocument {
public:
  virtual ~IRichTextDocument() = default;
  virtual Err getRtf(RtfData* out) const = 0;
  virtual Err setRtf(RtfData const& rtf) = 0;  // ErrFailed: not RTF
  virtual Err getPlainText(AString* out) const = 0;
  virtual Err setPlainText(AString const& text) = 0;  // takes the formats of the old text's beginning
  virtual Err setTabSize(double sheetLength) = 0;
  virtual Err setCharacterFormat(CharacterFormat const& format) = 0;  // of the whole text
  virtual Err setCharacterFormat(int start, int length, CharacterFormat const& format) = 0;
  // Of the first paragraph; the mask has what all paragraphs share
  virtual Err getParagraphFormat(ParagraphFormat* out) const = 0;
  virtual Err setParagraphFormat(ParagraphFormat const& format) = 0;
  // Of every paragraph that the range touches
  virtual Err setParagraphFormat(int start, int length, ParagraphFormat const& format) = 0;
};

struct RichTextRenderingOptions {
  // Along the lines and at right angles to them. 1: natural size at the context's dpi
  double scaleX = 1, scaleY = 1;
  double shear = 0;                 // radians by which the letters lean back
  double rotation = 0;              // radians, clockwise on the device
  COLORREF background = 0x1000000;  // fills the box first
  // Texts of the first colour get the second, and so do texts without a colour: they are black at first.
  COLORREF replacedColor = 0x1000000, newColor = 0;
  void overrideBackground(COLORREF color) { background = color; }
  void overrideTextColor(COLORREF from, COLORREF to) {
    replacedColor = from;
    newColor = to;
  }
};

class IRichTextImage {  // a laid-out text; never changes, may be drawn on several threads
public:
  virtual ~IRichTextImage() = default;
  virtual Err getSize(int* widthHimetric, int* heightHimetric) const = 0;
  // Ink beyond the edges, as part of the width; 0 when there is none
  virtual Err getOverhangs(double* left, double* right) const = 0;
  // Top left corner at the origin; nothing outside the clip rectangle. Both go through the context's transform, the
  // letters don't.
  virtual void draw(CDC* dc, CPoint const& origin, CRect const& clip,
                    RichTextRenderingOptions const& options) const = 0;
};

class IRichTextLayoutEngine {
public:
  virtual ~IRichTextLayoutEngine() = default;
  virtual Err setRtf(RtfData const& rtf) = 0;
  // Wraps at the width; below 1: no wrapping. The image is as wide as asked, or as its longest line, and at least as
  // high as asked. Laid out again at its own size, a text keeps that size and its lines.
  virtual Err layout(int widthHimetric, int heightHimetric, Owner<IRichTextImage>* out) = 0;
};

struct TextEngine {  // may answer null: callers check
  static Owner<IRichTextDocument> createRichTextDocument();
  static Owner<IRichTextLayoutEngine> createRichTextLayoutEngine();
};

namespace gfx {

// Tests put functions here that answer null or objects of their own. Empty: the real ones.
struct TextEngineDoubles {
  std::function<Owner<IRichTextDocument>()> document;
  std::function<Owner<IRichTextLayoutEngine>()> layoutEngine;
};
TextEngineDoubles& textEngineDoubles();

}
