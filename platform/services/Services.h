#pragma once
#include "platform/foundation/AString.h"
#include <vector>

namespace Quorvant::Platform::Core {

class IService {
public:
  virtual ~IService() = default;
};

// Enters the default provider under its name and leaves it when it dies. A second one of that name isn't entered
class ServiceBase : public IService {
public:
  explicit ServiceBase(AString const& name);
  ~ServiceBase() override;
  virtual AString name() const { return m_name; }
private:
  AString m_name;
};

class ServiceProvider {  // borrowed pointers; any thread
public:
  static ServiceProvider& defaultProvider();
  IService* getService(AString const& name) const;  // null: none of that name
};

}

class OptionalFunctionalityManager {  // which services came with optional parts of the application; main thread
public:
  static OptionalFunctionalityManager* getOptionalFunctionalityManager();
  std::vector<AString>& serviceNames();  // a name stands in it once
  // Deletes the service of that name and forgets the name; none: nothing
  static void deleteService(AString const& name);
};

class DllStatics {  // one static object a module: its entry in the host's list, from load to unload
public:
  explicit DllStatics(char const* moduleName);
  ~DllStatics();
  void makeNewLinkLibrary();                    // the application has initialised the module; once is enough
  static std::vector<AString> linkLibraries();  // initialised modules, in order
private:
  char const* m_moduleName;
};
