#pragma once
#include "platform/foundation/AObject.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/GUIDvalue.h"
#include "platform/foundation/MapAndSet.h"
#include <climits>

// What an upgrade may ask about the reading that is under way.
class ClassUpgradeContext {
public:
  ClassUpgradeContext(int storedVersion, AObject* topLevel) : m_storedVersion(storedVersion), m_topLevel(topLevel) {}
  int getStoredVersion() const { return m_storedVersion; }     // the version at which this class was stored
  AObject* getTopLevelObject() const { return m_topLevel; }    // the object that was asked for; null when it isn't an AObject. Its own upgrade comes last
private:
  int m_storedVersion;
  AObject* m_topLevel;
};

namespace gfx {

enum class Mark : int {                    // joined with |
  None = 0,
  NotStored = 1,                           // copied and compared, but not in files
  NotCopied = 2,                           // copyObject leaves it at its default
  NotCompared = 4,
  NextInChain = 8,                         // owned: the next of a chain, such as the loops of a face. Doesn't count as nesting. The class deletes its chain in a loop, not by recursion
  KeepEmpty = 16,                          // array of owners whose positions mean something. Other arrays lose their empty places when they are read
};
constexpr Mark operator|(Mark a, Mark b) { return Mark(int(a) | int(b)); }

inline constexpr int anyVersion = INT_MAX;

template<class C> class MemberList {
public:
  template<class B> void base();                               // the base class, when it has a run-time class. AObject too
  void version(int version);                                   // 0 when it isn't said
  void storedName(char const* name);                           // when stored data knows the class by another name

  // A member under its stored name. Only the class's own: bases have their own lists.
  template<class M> void member(char const* name, M C::* place, Mark marks = Mark::None);

  // An object that is owned elsewhere, alone or as a C array. Circles are fine. Both classes derive from AObject.
  template<class T> void reference(char const* name, T* C::* place);
  template<class T, std::size_t N> void reference(char const* name, T* (C::* place)[N]);

  // A member that the class had once, of type V. upgrade(C&, V&) or upgrade(C&, V&, ClassUpgradeContext const&): a lambda or a member function.
  // Runs only when the stored data holds the member. It may take things out of the value; what it leaves is destroyed afterwards.
  // The value has had its own upgrades by then, at the same address: what they noted under it can be looked up.
  template<class V, class F> void removed(char const* name, F upgrade);

  // A repair for objects stored at lastVersion or before. step(C&), step(C&, ClassUpgradeContext const&), or a member function.
  // anyVersion: for every object that is read.
  template<class F> void upgrade(int lastVersion, F step);

  // A repair that each object needs once, whatever its version. Objects that have had it are stored with the mark, "{F7E4A9BA-...}".
  template<class F> void upgradeOnce(char const* mark, F step);

  // For the macros
  static ClassData const* describe(char const* name);
  template<class B> static ClassData const* describeNameOnly(char const* name);
private:
  MemberList(ClassData& cls, char const* name);
  ClassData& m_class;
};

struct ClassRegistration { explicit ClassRegistration(ARuntimeClass const* (*get)()); };   // makes the class known by name

}

#define GFX_JOIN2(a, b) a##b
#define GFX_JOIN(a, b) GFX_JOIN2(a, b)
#define GFX_DEFINE_CLASS(Class, description)                                                        \
  ARuntimeClass const* Class::s_GetARunTimeClass() {                                                \
    static ARuntimeClass const cls(gfx::MemberList<Class>::description(#Class));                    \
    return &cls;                                                                                    \
  }                                                                                                 \
  static gfx::ClassRegistration const GFX_JOIN(s_class, __LINE__)(&Class::s_GetARunTimeClass)

// In the source file, followed by { rows }: the body of listMembers.
#define DEFINE_STORED_CLASS(Class)                                                                  \
  GFX_DEFINE_CLASS(Class, describe);                                                                \
  void Class::listMembers([[maybe_unused]] gfx::MemberList<Class>& list)

// For a class that has a name and a base but is never stored: filters, events, meshes with room inside. Needs no default constructor.
#define DEFINE_RUNTIME_CLASS(Class, Base) GFX_DEFINE_CLASS(Class, template describeNameOnly<Base>)
