#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Outline.h"

class AString;

// Runs the outside code that draws into views. The application registers one; the static operations ask it. Without one
// they warn and answer false or an empty outline. Null pointers and server types without a name throw.
class DirectContext3DExecuteService {
public:
  virtual ~DirectContext3DExecuteService() = default;
  // Null unregisters. The one that is registered already: throws DualOwnership and changes nothing
  static void setDirectContext3DExecuteService(Owner<DirectContext3DExecuteService> service);

  // All outside code of a kind, or one by its ids
  static Outline getBoundingBox(DBView const* view, DirectContext3DServerType serverType);
  static Outline getBoundingBox(DBView const* view, AString const* applicationId, AString const* sourceId);
  static bool useInTransparentPass(DBView const* view, DirectContext3DServerType serverType);
  static bool useInTransparentPass(DBView const* view, AString const* applicationId, AString const* sourceId);
  static void renderScene(DBView const* view, DirectContext3DServerType serverType);
  static void renderScene(DBView const* view, AString const* applicationId, AString const* sourceId);
  static bool existsExecutableServer(DBView const* view, DirectContext3DServerType serverType);
  static void enableRendering(bool enable, DirectContext3DServerType serverType);
  static bool isRenderingEnabled(DirectContext3DServerType serverType);

private:
  // What the application adds. Arguments are checked.
  virtual Outline getBoundingBoxImpl_(DBView const* view, DirectContext3DServerType serverType) const = 0;
  virtual Outline getBoundingBoxImpl_(DBView const* view, AString const* applicationId,
                                      AString const* sourceId) const = 0;
  virtual bool useInTransparentPassImpl_(DBView const* view, DirectContext3DServerType serverType) const = 0;
  virtual bool useInTransparentPassImpl_(DBView const* view, AString const* applicationId,
                                         AString const* sourceId) const = 0;
  virtual void renderSceneImpl_(DBView const* view, DirectContext3DServerType serverType) const = 0;
  virtual void renderSceneImpl_(DBView const* view, AString const* applicationId, AString const* sourceId) const = 0;
  virtual bool existsExecutableServerImpl_(DBView const* view, DirectContext3DServerType serverType) const = 0;
  virtual void enableRenderingImpl_(bool enable, DirectContext3DServerType serverType) = 0;
  virtual bool isRenderingEnabledImpl_(DirectContext3DServerType serverType) const = 0;

  static DirectContext3DExecuteService* findService();  // null, with a warning
};

// Switches the outside code of a kind on or off for a while, and puts back at its end what was before.
class DirectContext3DEnableRenderingSetter {
public:
  DirectContext3DEnableRenderingSetter(bool enable, DirectContext3DServerType serverType);
  DirectContext3DEnableRenderingSetter(DirectContext3DEnableRenderingSetter const&) = delete;
  ~DirectContext3DEnableRenderingSetter();
  bool isValidServerTypeForSetting(DirectContext3DServerType type) const;  // all but Any
private:
  void constructor_(bool enable, DirectContext3DServerType serverType);
  bool isValidServerTypeForSetting_(DirectContext3DServerType type) const { return type != Any; }
  bool m_withHandle = false;  // what was before; this and the next
  bool m_withoutHandle = false;
  DirectContext3DServerType m_serverType;
};
