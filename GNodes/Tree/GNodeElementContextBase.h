#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Owner.h"
#include "platform/foundation/TemporaryValueSetter.h"

class GNode;
class GNodeElementContextImplBase;

// Something that an application has done when nodes change. Registered with one context; takes itself off when it is
// destroyed.
class GNodeContextAction {
public:
  GNodeContextAction() = default;
  GNodeContextAction(GNodeContextAction const&) = default;
  GNodeContextAction& operator=(GNodeContextAction const&) = default;
  virtual ~GNodeContextAction();
  void reportCallerInfo() const;
private:
  friend class GNodeElementContextImplBase;
  GNodeElementContextImplBase* m_context = nullptr;
};

// Is told of each node that is about to change.
class NotifyBeforeChangeFcn : public GNodeContextAction {
public:
  virtual void operator()(GNode const& node) = 0;  // on the thread that changes the node
};

// The application's context derives from it. There is one a process, and one action in it.
class GNodeElementContextImplBase {
public:
  static GNodeElementContextImplBase* getContext() { return s_pGECBase; }  // null: nobody wants to know
  void notifyBeforeChange(GNode const* node);

  // Names the code that registers actions, for as long as the answer lives. Only with the debug mode
  // GNodeContextReportCallerInfo.
  static TemporaryValueSetter<Owner<AString>> setCallerInfo(AString info);

protected:
  GNodeElementContextImplBase();
  GNodeElementContextImplBase(GNodeElementContextImplBase const&) = delete;
  virtual ~GNodeElementContextImplBase();
  void registerAction(NotifyBeforeChangeFcn* fcn);  // not owned; null takes the present one off
  void deRegisterAction(GNodeContextAction* action);
  void clearActions() { m_action = nullptr; }
  void reportCallerInfo() const;  // a journal comment, with the same debug mode

private:
  friend class GNodeContextAction;
  static GNodeElementContextImplBase* s_pGECBase;
  NotifyBeforeChangeFcn* m_action = nullptr;
  Owner<AString> m_callerInfo;
};
