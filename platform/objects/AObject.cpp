/*
 * Gives objects a run-time class and keeps the table that finds classes by name. Registrations
 * only queue a function while libraries load; the next search calls the queued functions and
 * enters the classes under their own and their stored names. Class data is made once and never
 * freed, so pointers to it can be compared and its names can serve as keys.
 */
#include "platform/objects/AObject.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/ObjectStore.h"
#include <algorithm>
#include <mutex>
#include <sstream>

ARuntimeClass const* AObject::s_GetARunTimeClass() {
  // The base has no member list, so its data is filled in by hand. create stays null, which makes
  // createObject return null and dump stop after the name.
  static ARuntimeClass const cls([] {
    auto* data = new gfx::ClassData;
    data->name = "AObject";
    data->storedName = data->name;
    data->size = sizeof(AObject);
    return data;
  }());
  return &cls;
}
static gfx::ClassRegistration const s_class(&AObject::s_GetARunTimeClass);

ARuntimeClass const* AObject::getRuntimeClass_() const { return s_GetARunTimeClass(); }
bool AObject::isKindOf(ARuntimeClass const* cls) const { return getRuntimeClass_()->isKindOf(cls); }
char const* AObject::debugGetClassName() const { return getRuntimeClass_()->getName(); }

void AObject::dump(ADumpContext& out) const {
  out.printf("%s\n", debugGetClassName());
  if (out.getVerbosity() < 1 || !getRuntimeClass_()->data().create) return;
  auto const indent = out.addIndent(2);
  std::ostringstream members;
  members << gfx::storeObject(*this);
  out.printf("%s", members.str().c_str());
}

char const* ARuntimeClass::getName() const { return m_data->name; }
char const* ARuntimeClass::getPersistentName() const { return m_data->storedName.c_str(); }
char const* ARuntimeClass::hasPersistentName() const {
  return m_data->storedName == m_data->name ? nullptr : getPersistentName();
}
ARuntimeClass const* ARuntimeClass::getBaseClass() const { return m_data->base; }
int ARuntimeClass::getVersion() const { return m_data->version; }
bool ARuntimeClass::isKindOf(ARuntimeClass const* other) const {
  for (ARuntimeClass const* cls = this; cls; cls = cls->getBaseClass())
    if (cls == other) return true;
  return false;
}
void* ARuntimeClass::createObject() const { return m_data->create ? m_data->create() : nullptr; }
void ARuntimeClass::destroyObject(void* object) const {
  if (object && m_data->destroy) m_data->destroy(object);
}

namespace {

// Classes make themselves known while libraries load. Their names are asked for at the first search, when all code is
// there.
struct KnownClasses {
  std::mutex mutex;
  std::vector<ARuntimeClass const* (*)()> unnamed;
  std::unordered_map<std::string_view, ARuntimeClass const*> byName;

  // The caller must hold the mutex. get may run a class's listMembers, which therefore must not
  // call findByName or all: they would lock the same mutex again.
  void nameAll() {
    for (auto const get : unnamed) {
      ARuntimeClass const* cls = get();
      // emplace leaves an existing entry alone: the class that comes first keeps a name, and the
      // second call adds nothing when both names are equal.
      byName.emplace(cls->getPersistentName(), cls);
      byName.emplace(cls->getName(), cls);
    }
    unnamed.clear();
  }
};
KnownClasses& knownClasses() {
  // Made at the first call, because registrations in other source files may run before this file's
  // statics, and never destroyed.
  static KnownClasses& classes = *new KnownClasses;
  return classes;
}

}

gfx::ClassRegistration::ClassRegistration(ARuntimeClass const* (*get)()) {
  std::lock_guard const lock(knownClasses().mutex);
  knownClasses().unnamed.push_back(get);
}

ARuntimeClass const* ARuntimeClass::findByName(std::string_view name) {
  KnownClasses& classes = knownClasses();
  std::lock_guard const lock(classes.mutex);
  classes.nameAll();
  auto const place = classes.byName.find(name);
  return place == classes.byName.end() ? nullptr : place->second;
}

std::vector<ARuntimeClass const*> ARuntimeClass::all() {
  KnownClasses& classes = knownClasses();
  std::lock_guard const lock(classes.mutex);
  classes.nameAll();
  std::vector<ARuntimeClass const*> all;
  // A class with two names can have two entries; only the one under its own name counts, so it
  // isn't listed twice.
  for (auto const& [name, cls] : classes.byName)
    if (name == cls->getName()) all.push_back(cls);
  std::sort(all.begin(), all.end(), [](ARuntimeClass const* a, ARuntimeClass const* b) {
    return std::string_view(a->getName()) < b->getName();
  });
  return all;
}
