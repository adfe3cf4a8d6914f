/*
 * Finds extensions by name and keeps one object of each in the manager. Offers that the program
 * registered come first, then a library in the installed folder. loadExtension() gets a Create
 * from either, calls it and stores the result, which is all that getExtension() looks at.
 */
#include "platform/services/Extensions.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Files.h"
#include <dlfcn.h>
#include <vector>

namespace {

using Create = std::function<Owner<IExtension>()>;

struct Offer {
  // Only compared, to find the offer again when its registration ends.
  gfx::ExtensionRegistration const* registration;
  AString name;
  Create create;
};

std::vector<Offer>& offers() {
  // Made at first use and never freed, so global registrations can come and go in any order.
  static std::vector<Offer>& offers = *new std::vector<Offer>;
  return offers;
}

Create const* findOffer(AString const& name) {
  for (auto offer = offers().rbegin(); offer != offers().rend(); ++offer)  // the newest hides others of its name
    if (offer->name == name) return &offer->create;
  return nullptr;
}

// Only the installed folder counts: the current one holds the documents of users, and whatever came with them. Empty
// when there is none.
AString findLibrary(AString const& name) {
  // A separator in the name could lead out of the lib folder.
  for (char16_t const unit : name.text())
    if (unit == u'/' || unit == u'\\') return {};
  AString const path = AutoName::installedDirectory() + AString("lib") + name + AString(".so");
  return FileUtil::fileExists(path) ? path : AString();
}

}

IExtension* ExtensionManager::getExtension(AString const& name) const {
  auto const found = m_extensions.find(name);
  return found == m_extensions.end() ? nullptr : found->second.get();
}

bool ExtensionManager::extensionExists(AString const& name) { return findOffer(name) || !findLibrary(name).empty(); }

ExtensionManager::LoadResult ExtensionManager::loadExtension(AString const& name) {
  if (getExtension(name)) return AlreadyLoaded;

  Create create;
  // A copy, because the pointer is good only until the list of offers changes, and create() may
  // change it.
  if (Create const* const offered = findOffer(name)) create = *offered;
  else {
    AString const path = findLibrary(name);
    if (path.empty()) return NotFound;
    // never closed: objects of its classes may outlive us
    void* const library = dlopen(path.toUtf8().c_str(), RTLD_NOW);
    if (!library) {
      dbgWarn(5, "platform/Extensions", "%s", dlerror());
      return NotFound;
    }
    auto const newExtension = reinterpret_cast<IExtension* (*)()>(dlsym(library, "NewExtension"));
    if (!newExtension) return NoFactory;
    create = [newExtension] { return Owner<IExtension>(newExtension()); };
  }

  Owner<IExtension> extension;
  try {
    // An exception ends here, and the empty result then counts as NoFactory, like a null from the
    // factory.
    extension = create();
  } catch (std::exception const& exception) { dbgPrintf("%s\n", exception.what()); } catch (...) {
  }
  if (!extension) return NoFactory;
  m_extensions[name] = std::move(extension);
  return Loaded;
}

gfx::ExtensionRegistration::ExtensionRegistration(AString const& name, Create create) : m_name(name) {
  offers().push_back({this, name, std::move(create)});
}

gfx::ExtensionRegistration::~ExtensionRegistration() {
  // Removes its own offer only, so an older one of the same name is found again.
  std::erase_if(offers(), [this](Offer const& offer) { return offer.registration == this; });
}
