/*
 * Puts a test's function in the place of the DirectContext3D service. The constructor registers a
 * Server that holds the function, and the destructor sets the service to null. There is one
 * registration for all, so two of these shouldn't overlap: the end of either clears whatever is
 * registered.
 */
#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DExecuteService.h"
#include "platform/geometry/Outline.h"
#include <functional>

// Outside code that the application runs where a picture has a GDirectContext3D. Registered while it lives
class OutsideCode {
public:
  explicit OutsideCode(std::function<void()> draw) {
    DirectContext3DExecuteService::setDirectContext3DExecuteService(
        Owner<DirectContext3DExecuteService>(new Server(std::move(draw))));
  }
  // A copy would clear the registration at its own end, while the first one still lives.
  OutsideCode(OutsideCode const&) = delete;
  ~OutsideCode() { DirectContext3DExecuteService::setDirectContext3DExecuteService(nullptr); }

private:
  struct Server : DirectContext3DExecuteService {
    explicit Server(std::function<void()> draw) : draw(std::move(draw)) {}
    Outline getBoundingBoxImpl_(DBView const*, DirectContext3DServerType) const override { return {}; }
    Outline getBoundingBoxImpl_(DBView const*, AString const*, AString const*) const override { return {}; }
    bool useInTransparentPassImpl_(DBView const*, DirectContext3DServerType) const override { return false; }
    bool useInTransparentPassImpl_(DBView const*, AString const*, AString const*) const override { return false; }
    void renderSceneImpl_(DBView const*, DirectContext3DServerType) const override {}
    // Only the overload with the two strings runs the function; the one by server type draws
    // nothing.
    void renderSceneImpl_(DBView const*, AString const*, AString const*) const override { draw(); }
    bool existsExecutableServerImpl_(DBView const*, DirectContext3DServerType) const override { return true; }
    void enableRenderingImpl_(bool, DirectContext3DServerType) override {}
    bool isRenderingEnabledImpl_(DirectContext3DServerType) const override { return true; }
    std::function<void()> draw;
  };
};
