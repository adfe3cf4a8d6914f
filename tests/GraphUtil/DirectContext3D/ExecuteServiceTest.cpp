/*
 * Drives the static functions of DirectContext3DExecuteService and its scoped setter against a
 * recording service, then compares what that service wrote into the fixture's text. add() hands a
 * new Service to the static slot, which owns it from then on and deletes it when the next one is
 * set. Complaints that aren't thrown are collected by host and read with takeReports().
 */
#include "GraphUtil/DirectContext3D/DirectContext3DExecuteService.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Exceptions.h"
#include "tests/support/HostTest.h"
#include <memory>

namespace {

// Non-null address with no object behind it: enough for null checks and for passing on, but it
// must not be dereferenced.
DBView const* const view = reinterpret_cast<DBView const*>(8);

struct Service : DirectContext3DExecuteService {
  explicit Service(std::string* text) : text(text) {}
  ~Service() override { *text += "gone\n"; }
  Outline getBoundingBoxImpl_(DBView const*, DirectContext3DServerType) const override { return {}; }
  Outline getBoundingBoxImpl_(DBView const*, AString const*, AString const*) const override { return {}; }
  bool useInTransparentPassImpl_(DBView const*, DirectContext3DServerType) const override { return true; }
  bool useInTransparentPassImpl_(DBView const*, AString const*, AString const*) const override { return true; }
  void renderSceneImpl_(DBView const*, DirectContext3DServerType type) const override {
    *text += "render " + std::to_string(type) + "\n";
  }
  void renderSceneImpl_(DBView const*, AString const*, AString const*) const override {}
  bool existsExecutableServerImpl_(DBView const*, DirectContext3DServerType) const override { return true; }
  void enableRenderingImpl_(bool enable, DirectContext3DServerType type) override {
    if (fails) throw std::runtime_error("busy");
    *text += (enable ? "on " : "off ") + std::to_string(type) + "\n";
  }
  // Fixed answer, whatever enableRenderingImpl_ was told: kind 1 is on, kind 2 is off. What the
  // setters put back follows from this.
  bool isRenderingEnabledImpl_(DirectContext3DServerType type) const override { return type == WithHandle; }
  std::string* text;
  bool fails = false;
};

class ExecuteServiceTest : public HostTest {
protected:
  // Drops the service while text is still alive: members are destroyed after this body, and
  // ~Service writes to text.
  ~ExecuteServiceTest() override { DirectContext3DExecuteService::setDirectContext3DExecuteService(nullptr); }
  Service* add() {
    auto* const service = new Service(&text);
    DirectContext3DExecuteService::setDirectContext3DExecuteService(Owner<DirectContext3DExecuteService>(service));
    return service;
  }
  std::string text;
};

TEST_F(ExecuteServiceTest, IsReplacedByTheNext) {
  EXPECT_FALSE(DirectContext3DExecuteService::isRenderingEnabled(WithHandle));
  EXPECT_FALSE(DirectContext3DExecuteService::getBoundingBox(view, All).isNonEmpty());
  constexpr char const missing[] =
      "8 GraphUtil/DirectContext3DExecuteService: DirectContext3DExecuteService isn't instantiated\n";
  // Both queries fall back to false and an empty outline without throwing, and each leaves one
  // report.
  EXPECT_EQ(host.takeReports(), std::string(missing) + missing);
  Service* const first = add();
  // first already has an owner, so a second Owner for it is refused. The render below still
  // reaches first.
  EXPECT_THROW(
      DirectContext3DExecuteService::setDirectContext3DExecuteService(Owner<DirectContext3DExecuteService>(first)),
      DualOwnership);
  DirectContext3DExecuteService::renderScene(view, Any);
  EXPECT_EQ(text, "render 0\n");
  add();
  EXPECT_EQ(text, "render 0\ngone\n");
}

// No service is added here, so an exception that names a parameter shows that arguments are
// checked first.
TEST_F(ExecuteServiceTest, ChecksArgumentsBeforeItLooksForAService) {
  AString const id;
  auto const nameOf = [](auto const& call) -> std::string {
    try {
      call();
    } catch (ArgumentException const& e) { return e.getParameterName(); }
    return "";
  };
  EXPECT_EQ(nameOf([] { DirectContext3DExecuteService::renderScene(nullptr, All); }), "view");
  EXPECT_EQ(nameOf([] { DirectContext3DExecuteService::renderScene(view, DirectContext3DServerType(4)); }),
            "serverType");
  EXPECT_EQ(nameOf([&] { DirectContext3DExecuteService::getBoundingBox(view, nullptr, &id); }), "applicationId");
  EXPECT_EQ(nameOf([&] { DirectContext3DExecuteService::getBoundingBox(view, &id, nullptr); }), "sourceId");
}

TEST_F(ExecuteServiceTest, SettersPutBackWhatWasBefore) {
  Service* const service = add();
  { DirectContext3DEnableRenderingSetter const setter(false, All); }
  // "off 3" comes from the constructor. The destructor then puts the two kinds back one by one, as
  // Service answered for them: 1 on, 2 off.
  EXPECT_EQ(std::exchange(text, ""), "off 3\non 1\noff 2\n");
  { DirectContext3DEnableRenderingSetter const setter(true, WithoutHandle); }
  EXPECT_EQ(std::exchange(text, ""), "on 2\noff 2\n");
  try {
    DirectContext3DEnableRenderingSetter(true, Any);
    ADD_FAILURE();
  } catch (ArgumentException const& e) {
    EXPECT_STREQ(e.what(), "Trying to set DirectContext3D rendering state with a serverType of serverType.");
  }
  auto setter = std::make_unique<DirectContext3DEnableRenderingSetter>(true, WithHandle);
  // Set only after construction, because the constructor calls enableRenderingImpl_ too. reset()
  // runs the destructor, which has to catch the exception and report it; one that left a
  // destructor would end the program.
  service->fails = true;
  setter.reset();
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/DirectContext3DExecuteService: Rendering wasn't put back: busy\n");
}

}
