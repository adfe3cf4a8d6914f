#pragma once
#include "GNodes/Text/GText.h"

enum GSystemParameterType : std::int32_t { SystemParameter_DateAndTime = 0, SystemParameter_FilePath = 1 };

// A text that is filled in when it is drawn, as in title blocks: date and time, or the path of the document.
class GSystem : public GText {
public:
  DECLARE_GNODE_CLASS(GSystem);
  GSystem(GSystemParameterType parameter, AString const& text, StyleSettings const* settings, ElementId fontId,
          double viewScale, int flags, double const* baseVec, double const* upVec, double lineWidth, bool bold,
          bool italic, bool underline, int background);
  double getLineWidth() const { return m_lineWidth; }  // where the filled-in text is wrapped, on the sheet
  GSystemParameterType getParameterType() const { return m_parameterType; }

  static AString getCurrentTime();            // the local date and time, as the user writes them
  static AString getCurrentFilePath();        // of the active document; empty: none is open
  static bool useConstantDateTimeStamp();     // so that pictures can be compared
  static AString getConstantDateTimeStamp();  // what they show then

private:
  GSystem() = default;
  double m_lineWidth = 0;
  GSystemParameterType m_parameterType = SystemParameter_DateAndTime;
};

extern bool g_dbgUseConstantDateTimeStamp;  // outside journals; the host may set it
