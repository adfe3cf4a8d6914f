#pragma once
#include "platform/foundation/AString.h"
#include <functional>
#include <map>

class IExtension {
public:
  virtual ~IExtension() = default;
};

class ExtensionManager {  // owns the extensions it has loaded. Main thread
public:
  enum LoadResult { Loaded, AlreadyLoaded, NotFound, NoFactory };
  IExtension* getExtension(AString const& name) const;  // a loaded one or null; loads nothing
  LoadResult loadExtension(AString const& name);        // a registered one, else lib<name>.so in the installed folder
  static bool extensionExists(AString const& name);     // whether there is one to load; loads nothing
private:
  std::map<AString, Owner<IExtension>> m_extensions;
};

namespace gfx {

// Offers an extension under a name for as long as it lives: a static object in an application, a local one in a test.
// Hides a library of that name.
class ExtensionRegistration {
public:
  ExtensionRegistration(AString const& name, std::function<Owner<IExtension>()> create);
  ~ExtensionRegistration();  // loaded extensions stay with their manager
  ExtensionRegistration(ExtensionRegistration const&) = delete;
private:
  AString m_name;
};

}
