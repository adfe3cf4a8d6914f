#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Bits.h"
#include "platform/objects/AObject.h"

enum UTFBaselineFlags : std::uint32_t { UTF_Normal = 0, UTF_Subscript = 1, UTF_Superscript = 2 };

// A run of letters with one format. Texts are stored, measured and wrapped as lists of them.
class UniformTextFragment : public AObject {
public:
  DECLARE_RUNTIME_CLASS(UniformTextFragment);
  CLASS_ALLOCATION;
  UniformTextFragment() = default;  // begins a new line
  explicit UniformTextFragment(AString const& text) : m_text(text) {}
  bool operator==(UniformTextFragment const& other) const;
  void dump(ADumpContext& out) const override;

  AString const& getText() const { return m_text; }
  void setText(AString const& text) { m_text = text; }
  AString const& getTrimmedText() const { return m_trimmedText; }  // follows the text when it becomes rich text
  double getSheetExtent() const { return m_sheetExtent; }          // its width on the sheet, once it has been measured
  void setSheetExtent(double extent) { m_sheetExtent = extent; }
  // Places it that many tab widths from the start of the line. 0: it follows the one before
  int getTabStopNumber() const { return m_tabStopNumber; }
  void setTabStopNumber(int number) { m_tabStopNumber = number; }

  UTFBaselineFlags getBaseLineOffsetFlag() const { return UTFBaselineFlags(gfx::getBits(m_flags, 0, 2)); }
  void setBaseLineOffsetFlag(UTFBaselineFlags flag) { gfx::setBits(m_flags, 0, 2, flag); }
  BIT_FLAG(m_flags, 2, NewLine)
  // The fragment does the opposite of the whole text
  BIT_FLAG(m_flags, 3, BoldOverride)
  BIT_FLAG(m_flags, 4, ItalicOverride)
  BIT_FLAG(m_flags, 5, UnderlineOverride)
  bool isNewParagraph() const { return gfx::getBits(m_flags, 6, 1); }
  // 0 none, 1 bullet, 2 arabic numbers, 3 lower-case letters, 4 upper-case letters
  int getParaNumStyle() const { return int(gfx::getBits(m_flags, 7, 3)); }
  void setParaNumStyle(int style) { gfx::setBits(m_flags, 7, 3, std::uint32_t(style)); }

private:
  AString m_text;
  AString m_trimmedText;
  double m_sheetExtent = 0;
  std::int32_t m_tabStopNumber = 0;
  std::uint32_t m_flags = 4;
};
