#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/GUIDvalue.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/objects/AObject.h"
#include <climits>

// What an upgrade may ask about the reading that is under way.
class ClassUpgradeContext {
public:
  ClassUpgradeContext(int storedVersion, AObject* topLevel) : m_storedVersion(storedVersion), m_topLevel(topLevel) {}
  int getStoredVersion() const { return m_storedVersion; }  // the version at which this class was stored
  // The object that was asked for; null when it isn't an AObject. Its own upgrade comes last
  AObject* getTopLevelObject() const { return m_topLevel; }
private:
  int m_storedVersion;
  AObject* m_topLevel;
};

namespace gfx {

enum class Mark : int {  // joined with |
  None = 0,
  NotStored = 1,  // copied and compared, but not in files
  NotCopied = 2,  // copyObject leaves it at its default
  NotCompared = 4,
  // owned: the next of a chain, such as the loops of a face. Doesn't count as nesting. The class deletes its chain in a
  // loop, not by recursion
  NextInChain = 8,
  // Array of owners whose positions mean something. Other arrays lose their empty places when they are read
  KeepEmpty = 16,
  // Owned: the owner may be copied or erased alone. References with the same mark never lead out of it; damaged ones
  // that do are null when they are read
  Inside = 32,
};
constexpr Mark operator|(Mark a, Mark b) { return Mark(int(a) | int(b)); }
constexpr bool has(Mark marks, Mark any) { return (int(marks) & int(any)) != 0; }

inline constexpr int anyVersion = INT_MAX;

template<class C> class MemberList {
public:
  template<class B> void base();      // the base class, when it has a run-time class. AObject too
  void version(int version);          // 0 when it isn't said
  void storedName(char const* name);  // when stored data knows the class by another name

  // A member under its stored name. Only the class's own: bases have their own lists.
  template<class M> void member(char const* name, M C::*place, Mark marks = Mark::None);

  // A value that stored data holds although it follows from a member. Value::store(member, ...) makes it, as StoredAs
  // does; when an object is read nothing comes of it.
  template<class Value, class M> void derived(char const* name, M C::*place);

  // An object that is owned elsewhere, alone or as a C array. Circles are fine. Both classes derive from AObject.
  template<class T> void reference(char const* name, T* C::*place, Mark marks = Mark::None);
  template<class T, std::size_t N> void reference(char const* name, T* (C::*place)[N], Mark marks = Mark::None);

  // A member that the class had once, of type V. upgrade(C&, V&) or upgrade(C&, V&, ClassUpgradeContext const&): a
  // lambda or a member function. Runs only when the stored data holds the member. It may take things out of the value;
  // what it leaves is destroyed afterwards. The value has had its own upgrades by then, at the same address: what they
  // noted under it can be looked up.
  template<class V, class F> void removed(char const* name, F upgrade);

  // A repair for objects stored at lastVersion or before. step(C&), step(C&, ClassUpgradeContext const&), or a member
  // function. anyVersion: for every object that is read.
  template<class F> void upgrade(int lastVersion, F step);

  // A repair that each object needs once, whatever its version. Objects that have had it are stored with the mark,
  // "{F7E4A9BA-...}".
  template<class F> void upgradeOnce(char const* mark, F step);

  // For the macros
  static ClassData const* describe(char const* name);
  template<class B> static ClassData const* describeNameOnly(char const* name);
private:
  explicit MemberList(ClassData& cls) : m_class(cls) {}
  static ClassData* makeClass(char const* name);
  ClassData& m_class;
};

// Makes the class known by name
struct ClassRegistration {
  explicit ClassRegistration(ARuntimeClass const* (*get)());
};

}

#include "platform/objects/StoredAs.h"

namespace gfx {

// --- What is known of a class: the rows of its list, and functions that know its type. A void* to an object points to
// it as its own class. ---

struct MemberRow {
  MemberRow(char const* memberName, Mark memberMarks) : name(memberName), marks(memberMarks) {}
  virtual ~MemberRow() = default;
  virtual void store(void const* object, StoredValue* out, Storing& storing) const = 0;
  virtual void load(void* object, StoredValue const& in, Loading& loading) const = 0;
  virtual void copy(void const* from, void* to, Copying& copying) const = 0;
  std::string name;
  Mark marks;
};
struct RemovedRow {
  std::string name;
  std::function<std::unique_ptr<RemovedValue>()> make;
};
struct UpgradeRow {
  int lastVersion;
  std::string mark;  // of upgradeOnce
  std::function<void(void* object, ClassUpgradeContext const&)> step;
};

struct ClassData {
  char const* name = "";
  std::string storedName;
  std::size_t size = 0;
  ARuntimeClass const* base = nullptr;
  int version = 0;
  bool isStored = false;  // has a member list
  int numParts = 0;       // with its bases: lists that say something about an object
  std::vector<std::unique_ptr<MemberRow>> members;
  std::vector<RemovedRow> removed;
  std::vector<UpgradeRow> upgrades;
  int lastUpgrade = -1;         // data of a later version needs none
  int numMarks = 0;             // of upgradeOnce
  void* (*create)() = nullptr;  // null: there are no objects of just this class
  void (*destroy)(void*) = nullptr;
  void* (*toBase)(void*) = nullptr;        // null: no base that has members
  AObject* (*toAObject)(void*) = nullptr;  // null: a value class
  void* (*fromAObject)(AObject*) = nullptr;
};

template<class C, class M, class As> struct Row : MemberRow {
  Row(char const* memberName, M C::*memberPlace, Mark memberMarks)
    : MemberRow(memberName, memberMarks), place(memberPlace) {}
  void store(void const* object, StoredValue* out, Storing& storing) const override {
    As::store(static_cast<C const*>(object)->*place, out, storing, marks);
  }
  void load(void* object, StoredValue const& in, Loading& loading) const override {
    As::load(static_cast<C*>(object)->*place, in, loading, marks);
  }
  void copy(void const* from, void* to, Copying& copying) const override {
    As::copy(static_cast<C const*>(from)->*place, static_cast<C*>(to)->*place, copying, marks);
  }
  M C::*place;
};

template<class Value, class M> struct Derived : Value {
  static void load(M&, StoredValue const&, Loading&, Mark) {}
  static void copy(M const&, M&, Copying&, Mark) {}
};

// Calls a step with the context or without, as it likes.
template<class F, class... Arguments>
void callStep(F const& step, ClassUpgradeContext const& context, Arguments&... arguments) {
  if constexpr (std::is_invocable_v<F const&, Arguments&..., ClassUpgradeContext const&>)
    std::invoke(step, arguments..., context);
  else std::invoke(step, arguments...);
}

template<class C, class V, class F> struct RemovedMember : RemovedValue {
  explicit RemovedMember(F const& upgradeStep) : step(upgradeStep) {}
  void load(StoredValue const& in, Loading& loading) override { StoredAs<V>::load(value, in, loading, Mark::None); }
  void upgrade(void* object, ClassUpgradeContext const& context) override {
    callStep(step, context, *static_cast<C*>(object), value);
  }
  void store(StoredValue* out, Storing& storing) const override { StoredAs<V>::store(value, out, storing, Mark::None); }
  F const& step;
  V value{};
};

template<class C> ClassData* MemberList<C>::makeClass(char const* name) {
  ClassData* cls = new ClassData;  // for ever: static destructors still ask for it
  cls->name = name;
  cls->storedName = name;
  cls->size = sizeof(C);
  if constexpr (std::is_base_of_v<AObject, C>) {
    cls->toAObject = [](void* object) -> AObject* { return static_cast<C*>(object); };
    cls->fromAObject = [](AObject* object) -> void* { return static_cast<C*>(object); };
  }
  return cls;
}

template<class C> ClassData const* MemberList<C>::describe(char const* name) {
  ClassData* cls = makeClass(name);
  cls->isStored = true;
  cls->numParts = 1;
  if constexpr (!std::is_abstract_v<C>) {
    cls->create = []() -> void* {
      if constexpr (requires { C::operator new(sizeof(C), WithFill()); }) return new (WithFill{}) C;
      else return new C;
    };
    cls->destroy = [](void* object) { delete static_cast<C*>(object); };
  }
  MemberList list(*cls);
  C::listMembers(list);
  return cls;
}

template<class C> template<class B> ClassData const* MemberList<C>::describeNameOnly(char const* name) {
  ClassData* cls = makeClass(name);
  MemberList(*cls).template base<B>();
  return cls;
}

template<class C> template<class B> void MemberList<C>::base() {
  static_assert(std::is_base_of_v<B, C> && !std::is_same_v<B, C>);
  m_class.base = B::s_GetARunTimeClass();
  m_class.numParts += m_class.base->data().numParts;
  if constexpr (!std::is_same_v<B, AObject>)
    m_class.toBase = [](void* object) -> void* { return static_cast<B*>(static_cast<C*>(object)); };
}
template<class C> void MemberList<C>::version(int version) { m_class.version = version; }
template<class C> void MemberList<C>::storedName(char const* name) { m_class.storedName = name; }

template<class C> template<class M> void MemberList<C>::member(char const* name, M C::*place, Mark marks) {
  m_class.members.push_back(std::make_unique<Row<C, M, StoredAs<M>>>(name, place, marks));
}
template<class C> template<class Value, class M> void MemberList<C>::derived(char const* name, M C::*place) {
  m_class.members.push_back(std::make_unique<Row<C, M, Derived<Value, M>>>(name, place, Mark::None));
}
template<class C> template<class T> void MemberList<C>::reference(char const* name, T* C::*place, Mark marks) {
  m_class.members.push_back(std::make_unique<Row<C, T*, StoredReference<T*>>>(name, place, marks));
}
template<class C> template<class T, std::size_t N>
void MemberList<C>::reference(char const* name, T* (C::*place)[N], Mark marks) {
  m_class.members.push_back(std::make_unique<Row<C, T* [N], StoredReference<T* [N]>>>(name, place, marks));
}

template<class C> template<class V, class F> void MemberList<C>::removed(char const* name, F upgrade) {
  m_class.removed.push_back({name, [upgrade]() -> std::unique_ptr<RemovedValue> {
                               return std::make_unique<RemovedMember<C, V, F>>(upgrade);
                             }});
}
template<class C> template<class F> void MemberList<C>::upgrade(int lastVersion, F step) {
  m_class.upgrades.push_back({lastVersion, "", [step](void* object, ClassUpgradeContext const& context) {
                                callStep(step, context, *static_cast<C*>(object));
                              }});
  m_class.lastUpgrade = std::max(m_class.lastUpgrade, lastVersion);
}
template<class C> template<class F> void MemberList<C>::upgradeOnce(char const* mark, F step) {
  upgrade(anyVersion, std::move(step));
  m_class.upgrades.back().mark = mark;
  ++m_class.numMarks;
}

}

#define GFX_JOIN2(a, b) a##b
#define GFX_JOIN(a, b) GFX_JOIN2(a, b)
#define GFX_DEFINE_CLASS(Class, description)                                     \
  ARuntimeClass const* Class::s_GetARunTimeClass() {                             \
    static ARuntimeClass const cls(gfx::MemberList<Class>::description(#Class)); \
    return &cls;                                                                 \
  }                                                                              \
  static gfx::ClassRegistration const GFX_JOIN(s_class, __LINE__)(&Class::s_GetARunTimeClass)

// In the source file, followed by { rows }: the body of listMembers.
#define DEFINE_STORED_CLASS(Class)   \
  GFX_DEFINE_CLASS(Class, describe); \
  void Class::listMembers([[maybe_unused]] gfx::MemberList<Class>& list)

// For a class that has a name and a base but is never stored: filters, events, meshes with room inside. Needs no
// default constructor.
#define DEFINE_RUNTIME_CLASS(Class, Base) GFX_DEFINE_CLASS(Class, template describeNameOnly<Base>)
