/*
 * Keeps two process-wide lists, services by name and initialised modules in order, each behind its
 * own lock. Services enter and leave in the constructor and destructor of ServiceBase; modules
 * enter by makeNewLinkLibrary and leave in their destructor. A third list, the names of optional
 * services, has no lock and belongs to the main thread.
 */
#include "platform/services/Services.h"
#include <algorithm>
#include <map>
#include <mutex>

namespace {

// Never destroyed: services and modules are static objects too.
template<class T> T& forever() {
  // Made at the first call, so a static object of another source file can register however early
  // it is constructed.
  static T& object = *new T;
  return object;
}

struct Services {
  std::mutex lock;
  std::map<AString, Quorvant::Platform::Core::IService*> byName;
};

struct Modules {
  std::mutex lock;
  std::vector<DllStatics const*> initialised;
};

}

namespace Quorvant::Platform::Core {

ServiceBase::ServiceBase(AString const& name) : m_name(name) {
  std::lock_guard const guard(forever<Services>().lock);
  forever<Services>().byName.emplace(name, this);
}

ServiceBase::~ServiceBase() {
  std::lock_guard const guard(forever<Services>().lock);
  auto& byName = forever<Services>().byName;
  auto const found = byName.find(m_name);
  // A second service of the same name was never entered and mustn't remove the first one's entry
  // when it dies.
  if (found != byName.end() && found->second == this) byName.erase(found);
}

ServiceProvider& ServiceProvider::defaultProvider() {
  static ServiceProvider provider;
  return provider;
}

IService* ServiceProvider::getService(AString const& name) const {
  // The lock covers the lookup only. Whoever uses the pointer must see to it that the service
  // lives on.
  std::lock_guard const guard(forever<Services>().lock);
  auto const found = forever<Services>().byName.find(name);
  return found == forever<Services>().byName.end() ? nullptr : found->second;
}

}

OptionalFunctionalityManager* OptionalFunctionalityManager::getOptionalFunctionalityManager() {
  return &forever<OptionalFunctionalityManager>();
}

std::vector<AString>& OptionalFunctionalityManager::serviceNames() { return forever<std::vector<AString>>(); }

void OptionalFunctionalityManager::deleteService(AString const& name) {
  // Looked up before the erase, since name may refer to an element that the erase destroys.
  Quorvant::Platform::Core::IService* const service =
      Quorvant::Platform::Core::ServiceProvider::defaultProvider().getService(name);
  std::erase(forever<std::vector<AString>>(), AString(name));  // a copy: the name may stand in that list
  // The destructor of ServiceBase takes the entry out of the provider, for which the lock must be
  // free here. The service must come from new; null does nothing.
  delete service;
}

DllStatics::DllStatics(char const* moduleName) : m_moduleName(moduleName) {}

DllStatics::~DllStatics() {
  std::lock_guard const guard(forever<Modules>().lock);
  std::erase(forever<Modules>().initialised, this);
}

void DllStatics::makeNewLinkLibrary() {
  std::lock_guard const guard(forever<Modules>().lock);
  auto& modules = forever<Modules>().initialised;
  // A repeated call keeps the module's first place in the order.
  if (std::find(modules.begin(), modules.end(), this) == modules.end()) modules.push_back(this);
}

std::vector<AString> DllStatics::linkLibraries() {
  std::lock_guard const guard(forever<Modules>().lock);
  std::vector<AString> names;
  for (DllStatics const* const module : forever<Modules>().initialised) names.push_back(module->m_moduleName);
  return names;
}
