/*
 * Passes word of a coming node change from the process's context to the one action registered with
 * it. The context's constructor enters it in s_pGECBase and its destructor takes it out, and
 * actions look it up there when they are destroyed. Context and action point at each other without
 * owning, so both links have to be undone together.
 */
#include "GNodes/Tree/GNodeElementContextBase.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"

static constexpr char sourceFile[] = "GraphUtil/GNodeElementContextBase";

constinit GNodeElementContextImplBase* GNodeElementContextImplBase::s_pGECBase = nullptr;

GNodeContextAction::~GNodeContextAction() {
  if (GNodeElementContextImplBase* context = GNodeElementContextImplBase::getContext()) context->deRegisterAction(this);
}

void GNodeContextAction::reportCallerInfo() const {
  if (GNodeElementContextImplBase* context = GNodeElementContextImplBase::getContext()) context->reportCallerInfo();
}

GNodeElementContextImplBase::GNodeElementContextImplBase() {
  if (s_pGECBase) dbgCrash({sourceFile, 27});
  s_pGECBase = this;
}

GNodeElementContextImplBase::~GNodeElementContextImplBase() {
  if (s_pGECBase == this) s_pGECBase = nullptr;  // another may have taken its place
}

void GNodeElementContextImplBase::notifyBeforeChange(GNode const* node) {
  if (!m_action || !node) return;
  if (m_action->m_context == this) (*m_action)(*node);
  else
    dbgWarn(10, {sourceFile, 29},
            "GNodeElementContext - Trying to call an action that is registered for another context.");
}

void GNodeElementContextImplBase::registerAction(NotifyBeforeChangeFcn* fcn) {
  // Null ends here, so below this line fcn can be dereferenced.
  if (!fcn) return deRegisterAction(m_action);
  if (m_action && m_action != fcn) dbgWarn(10, {sourceFile, 40}, "Registering another NotifyBeforeChangeFcn");
  fcn->m_context = this;
  m_action = fcn;
}

void GNodeElementContextImplBase::deRegisterAction(GNodeContextAction* action) {
  if (!action) return;
  // An action that was never registered has no context and passes, with nothing to undo.
  if (action->m_context && action->m_context != this) {
    dbgWarn(8, {sourceFile, 61}, "GNodeElementContext - Deregistering an action for another context.");
    return;
  }
  action->m_context = nullptr;
  // An action that another has replaced still names this context. When A is destroyed after B took
  // its place, A gets here too, and the comparison keeps B registered.
  if (action == m_action) m_action = nullptr;
}

TemporaryValueSetter<Owner<AString>> GNodeElementContextImplBase::setCallerInfo(AString info) {
  if (!DebugModes::GNodeContextReportCallerInfo.isOn()) return {};
  if (s_pGECBase) return {s_pGECBase->m_callerInfo, Owner<AString>(new AString(std::move(info)))};
  dbgWarn(8, {sourceFile, 88}, "Trying to set callerInfo before GnodeElementContext is created.");
  return {};
}

void GNodeElementContextImplBase::reportCallerInfo() const {
  if (DebugModes::GNodeContextReportCallerInfo.isOn())
    JournalData::fyiComment("GNodeContextAction with caller [%s]",
                            m_callerInfo ? m_callerInfo->toUtf8().c_str() : "Unregistered");
}
