/*
 * Stores texts whose content is filled in later, and supplies that content: the local time or the
 * path of the active document. For pictures that have to be comparable there is a fixed time
 * stamp; getCurrentTime doesn't consult that switch itself, so callers ask
 * useConstantDateTimeStamp first.
 */
#include "GNodes/Text/GSystem.h"
#include "platform/diagnostics/Journal.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Options.h"
#include <ctime>

DEFINE_STORED_CLASS(GSystem) {
  list.base<GText>();
  list.version(2);
  list.member("m_lineWidth", &GSystem::m_lineWidth);
  list.member("m_parameterType", &GSystem::m_parameterType);
  // Derives the wrapping width from the text's own: 2 gives 2.02, a little room to spare.
  list.upgrade(0, [](GSystem& text) { text.m_lineWidth = text.getModelWidth() * 1.01; });
}

bool g_dbgUseConstantDateTimeStamp = false;

GSystem::GSystem(GSystemParameterType parameter, AString const& text, StyleSettings const* settings, ElementId fontId,
                 double viewScale, int flags, double const* baseVec, double const* upVec, double lineWidth, bool bold,
                 bool italic, bool underline, int background)
  : GText(text, settings, fontId, viewScale, flags, baseVec, upVec, lineWidth, bold, italic, underline, background, 1,
          nullptr),
    m_lineWidth(lineWidth), m_parameterType(parameter) {}

AString GSystem::getCurrentTime() {
  std::time_t const now = std::time(nullptr);
  std::tm local{};
  char text[200];
  // strftime answers 0 when the result doesn't fit, and the buffer is then not to be read.
  if (!localtime_r(&now, &local) || std::strftime(text, sizeof text, "%x %X", &local) == 0) return AString();
  return text;
}

AString GSystem::getCurrentFilePath() { return getOptions().activeDocumentPath; }

bool GSystem::useConstantDateTimeStamp() {
  return JournalData::isInRegressionOrPlayback() || g_dbgUseConstantDateTimeStamp;
}

AString GSystem::getConstantDateTimeStamp() { return "01/01/1970 11:12:13 AM"; }
