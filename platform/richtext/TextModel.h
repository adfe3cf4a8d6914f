#pragma once
#include "platform/foundation/ColorRef.h"
#include "platform/richtext/RichText.h"
#include <map>
#include <string>
#include <utility>
#include <vector>

// What reader, writer, document and layout share.
namespace gfx {

inline constexpr double pointsPerFoot = 12 * 72, twipsPerFoot = pointsPerFoot * 20;
inline constexpr double largestHeight = 100'000 / pointsPerFoot;

struct TextStyle {  // of letters. All of it is said
  AString face = "Arial";
  double height = 12 / pointsPerFoot;
  COLORREF color = noColor;
  int baseline = 0;
  bool bold = false, italic = false, underline = false;
  auto operator<=>(TextStyle const&) const = default;
};

inline constexpr std::uint32_t allOfParagraph =
    PFM_ALIGNMENT | PFM_NUMBERING | PFM_NUMBERINGSTYLE | PFM_NUMBERINGSTART | PFM_RTLPARA;

// Its lines begin at the other side then. An alignment that is set afterwards names a side, whatever the direction.
inline void setDirection(std::uint16_t effects, ParagraphFormat* paragraph) {
  if (std::exchange(paragraph->wEffects, effects) == effects) return;
  bool const isAtSide = paragraph->wAlignment == PFA_LEFT || paragraph->wAlignment == PFA_RIGHT;
  if (isAtSide) paragraph->wAlignment = effects & PFE_RTLPARA ? PFA_RIGHT : PFA_LEFT;
}

inline constexpr char16_t paragraphEnd = u'\r', lineEnd = u'\v';

template<class Value> class Numbered {  // different values, in the order in which they came
public:
  int add(Value const& value) {  // its number; equal ones share one
    auto const [place, isNew] = m_numbers.try_emplace(value, int(m_values.size()));
    if (isNew) m_values.push_back(value);
    return place->second;
  }
  Value const& operator[](int number) const { return m_values[std::size_t(number)]; }
  int size() const { return int(m_values.size()); }
private:
  std::vector<Value> m_values;
  std::map<Value, int> m_numbers;
};

struct TextModel {
  void append(char16_t unit, int style, ParagraphFormat const& paragraph);  // which counts when the unit ends one
  void finish();                                                            // ends the last paragraph if it is open

  std::u16string text;       // never empty once it is finished
  std::vector<int> styleOf;  // for each unit of the text
  Numbered<TextStyle> styles;
  std::vector<ParagraphFormat> paragraphs;
  double tabSize = 1. / 24;
private:
  ParagraphFormat m_lastParagraph{allOfParagraph};
};

// False when it isn't RTF, or nested too deep. Everything else is read as far as it makes sense.
bool readRtf(RtfData const& rtf, TextModel* out);
RtfData writeRtf(TextModel const& model);  // the same bytes for what was read from them

Owner<IRichTextImage> layOut(TextModel const& model, int widthHimetric, int heightHimetric);

}
