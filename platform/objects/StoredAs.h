#pragma once
#include "platform/objects/MemberList.h"
#include "platform/objects/StoredData.h"
#include <concepts>
#include <cstring>
#include <memory>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

// How each kind of member is stored, read and copied. MemberList.h includes this; nobody else needs it.

struct XYZ;
struct UV;
struct Trf;
class Outline;
struct Outline2d;
class Envelope;
struct SimplePlane;

namespace gfx {

struct RemovedRow;

// --- The three walks over an object and all that it owns. Owned objects wait in a row for their turn, so no tree is
// too deep. ---

class Storing {  // objects -> StoredData
public:
  explicit Storing(Mark leftOut) : m_leftOut(leftOut) {}
  void storeParts(ClassData const& cls, void const* object, StoredObject* out);
  void storeOwned(AObject const* object, Mark marks, StoredValue* out);
  void storeReference(AObject const* target, void const* place, StoredValue* out) {
    if (target) m_references.push_back({target, place, out});
  }
  // The last is null for value classes
  StoredData storeRoot(ClassData const& cls, void const* object, AObject const* asAObject);
  void finish();  // stores what waits

  struct Object {
    AObject const* object;
    int depth;
  };
  struct Reference {
    AObject const* target;
    void const* place;
    StoredValue* out;
  };
  std::vector<Object> const& objects() const { return m_objects; }  // as in StoredData
  std::vector<Reference> const& references() const { return m_references; }
private:
  Mark m_leftOut;
  StoredData m_data;
  std::vector<Object> m_objects;
  std::vector<Reference> m_references;
  std::size_t m_current = 0;  // the object that is stored now
};

class Copying {  // objects -> objects
public:
  void copyMembers(ClassData const& cls, void const* from, void* to);
  // A new object for the caller; its members follow in finish. Null when the class of the source has no objects of its
  // own.
  template<class T> T* copyOwned(T const* source) {
    AObject* const copy = makeCopy(source);
    T* const asked = dynamic_cast<T*>(copy);
    if (copy && !asked) dropLast();
    return asked;
  }
  using SetReference = void (*)(void* place, AObject* target);
  void copyReference(AObject const* target, void* place, SetReference set) {
    m_references.push_back({target, place, set});
  }
  void finish();
private:
  struct Object {
    AObject const* source;
    AObject* copy;
    ClassData const* cls;
  };
  struct Reference {
    AObject const* target;
    void* place;
    SetReference set;
  };
  AObject* makeCopy(AObject const* source);
  void dropLast();
  std::vector<Object> m_objects;
  std::vector<Reference> m_references;
};

// Thrown while loading when the data can't be right
struct Refused {
  std::string reason;
};

class RemovedValue {  // of a member that the class had once
public:
  virtual ~RemovedValue() = default;
  virtual void load(StoredValue const& in, class Loading& loading) = 0;
  virtual void upgrade(void* object, ClassUpgradeContext const& context) = 0;
  virtual void store(StoredValue* out, Storing& storing) const = 0;
};

class Loading {  // StoredData -> objects
public:
  explicit Loading(StoredData const& data) : m_data(data) {}
  ~Loading();
  // The root is the caller's, as the pointer that `cast` makes of it. `cast` answers null for another kind of object
  // than asked for.
  void* loadRoot(void* (*cast)(ClassData const& cls, void* object));
  // An object, or a value inside one
  void loadParts(ClassData const& cls, void* object, StoredObject const& parts);
  AObject* findOwned(StoredValue const& in);                    // null: there is none, or it was left out
  void take(StoredValue const& in, Mark marks);                 // what findOwned answered now belongs to the caller
  using SetReference = bool (*)(void* place, AObject* target);  // false: the target is of another kind
  void loadReference(StoredValue const& in, void* place, SetReference set, Mark marks);

  // What is still to be done for things that are loaded. A value that moves afterwards, as a key does, must be settled
  // before.
  struct Pending {
    std::size_t references, upgrades;
  };
  Pending pending() const { return {m_references.size(), m_upgrades.size()}; }
  void settle(Pending since);  // runs the upgrades and forgets the references since then
private:
  struct Object {
    ClassData const* cls = nullptr;
    void* object = nullptr;      // null: left out, or gone to the caller
    int owner = -1, height = 0;  // height: how deeply the things that it owns are nested
    int inside = -1;             // of which object that may be copied or erased alone
    bool isInRemoved = false, stays = false;
  };
  struct Reference {
    int holder, target;
    void* place;
    SetReference set;
    bool isInside;
  };
  struct Removed {
    ClassData const* cls;
    std::unique_ptr<RemovedValue> value;
    bool isDamaged;
  };
  struct Upgrade {
    int holder;
    ClassData const* cls;
    void* object;  // null: it isn't to be upgraded, or has been
    StoredObject const* parts;
    std::vector<Removed> removed;
  };

  ClassData const* findClass(std::string const& name);
  // True: upgrades are due
  bool loadMembers(ClassData const& cls, void* object, StoredObject const& parts, std::vector<Removed>* removed);
  Removed loadRemoved(ClassData const& cls, RemovedRow const& row, StoredValue const& in);
  void dropUnowned();
  void setReferences();
  void runUpgrades(std::size_t first);
  void upgrade(Upgrade const& upgrade, ClassData const& cls, void* object);
  void clearReferencesToRemoved(ClassData const& cls, void* root);

  StoredData const& m_data;
  std::unordered_map<std::string_view, ClassData const*> m_classes;
  std::vector<Object> m_objects;  // as in m_data
  std::vector<Reference> m_references;
  std::vector<Upgrade> m_upgrades;  // in their order: what is inside or owned before its holder
  AObject* m_topLevel = nullptr;
  int m_current = 0;  // the object that is loaded now
  bool m_isInRemoved = false, m_refersToRemoved = false;
};

// --- Numbers ---

// The number that a value consists of. One line for each value type that is made of numbers only; the type may be
// unknown here.
template<class M> struct PlainNumbers { using Number = void; };
template<class M>
requires std::is_arithmetic_v<M>
struct PlainNumbers<M> {
  using Number = M;
};
template<class M>
requires std::is_enum_v<M>
struct PlainNumbers<M> {
  using Number = std::underlying_type_t<M>;
};
template<class M, std::size_t N> struct PlainNumbers<M[N]> : PlainNumbers<M> {};
// Ids of the library
template<class M>
requires requires { typename M::StoredNumber; }
struct PlainNumbers<M> {
  using Number = typename M::StoredNumber;
};
template<> struct PlainNumbers<Identifier> { using Number = int; };
template<> struct PlainNumbers<ElementId> { using Number = int; };
template<> struct PlainNumbers<ForeignElemRef> { using Number = int; };
template<> struct PlainNumbers<GUIDvalue> { using Number = std::uint8_t; };
template<> struct PlainNumbers<XYZ> { using Number = double; };
template<> struct PlainNumbers<UV> { using Number = double; };
template<> struct PlainNumbers<Trf> { using Number = double; };
template<> struct PlainNumbers<Outline> { using Number = double; };
template<> struct PlainNumbers<Outline2d> { using Number = double; };
template<> struct PlainNumbers<Envelope> { using Number = double; };
template<> struct PlainNumbers<SimplePlane> { using Number = double; };

template<class M>
concept Plain = !std::is_void_v<typename PlainNumbers<M>::Number>;

template<class Number> constexpr NumberKind kindOf() {
  if (std::is_floating_point_v<Number>) return sizeof(Number) == 4 ? NumberKind::Float : NumberKind::Double;
  constexpr int power = sizeof(Number) == 1 ? 0 : sizeof(Number) == 2 ? 1 : sizeof(Number) == 4 ? 2 : 3;
  return NumberKind(2 * power + std::is_unsigned_v<Number>);
}
void storeNumbers(NumberKind kind, void const* numbers, std::size_t size, StoredValue* out);
std::size_t countNumbers(StoredValue const& in);  // refuses everything else
// Refuses another count, and values out of range
void loadNumbers(StoredValue const& in, NumberKind kind, bool isBool, void* numbers, std::size_t count);

// --- The kinds of members ---

template<class M> struct StoredAs {
  static_assert(sizeof(M) == 0,
                "This can't be a member of a stored class. For a pointer to an object that is owned elsewhere say "
                "`reference`; an owned one "
                "is an Owner. A value class needs DECLARE_VALUE_CLASS in its public part and DEFINE_STORED_CLASS, or a "
                "line in PlainNumbers.");
};

template<Plain M> struct StoredAs<M> {
  using Number = typename PlainNumbers<M>::Number;
  static constexpr std::size_t count = sizeof(M) / sizeof(Number);
  static_assert(std::is_trivially_copyable_v<M> && sizeof(M) % sizeof(Number) == 0);
  static void store(M const& value, StoredValue* out, Storing&, Mark) {
    storeNumbers(kindOf<Number>(), &value, sizeof(M), out);
  }
  static void load(M& value, StoredValue const& in, Loading&, Mark) {
    loadNumbers(in, kindOf<Number>(), std::is_same_v<Number, bool>, &value, count);
  }
  static void copy(M const& from, M& to, Copying&, Mark) { std::memcpy(static_cast<void*>(&to), &from, sizeof(M)); }
};

template<> struct StoredAs<AString> {
  static void store(AString const& value, StoredValue* out, Storing&, Mark) { out->content = value.text(); }
  static void load(AString& value, StoredValue const& in, Loading&, Mark) {
    auto const* text = std::get_if<std::u16string>(&in.content);
    if (!text) throw Refused{"a text is something else"};
    value = AString(*text);
  }
  static void copy(AString const& from, AString& to, Copying&, Mark) { to = from; }
};

template<class M>
concept WithMemberList = !Plain<M> && requires(MemberList<M> & list) {
  M::listMembers(list);
};

template<WithMemberList M> struct StoredAs<M> {
  static ClassData const& cls() { return M::s_GetARunTimeClass()->data(); }
  static void store(M const& value, StoredValue* out, Storing& storing, Mark) {
    storing.storeParts(cls(), &value, &out->content.emplace<StoredObject>());
  }
  static void load(M& value, StoredValue const& in, Loading& loading, Mark) {
    if (std::holds_alternative<std::monostate>(in.content)) return;  // was an owned one, and null
    auto const* parts = std::get_if<StoredObject>(&in.content);
    if (!parts) throw Refused{std::string("a ") + M::s_GetARunTimeClass()->getName() + " is something else"};
    loading.loadParts(cls(), &value, *parts);
  }
  static void copy(M const& from, M& to, Copying& copying, Mark) { copying.copyMembers(cls(), &from, &to); }
};

template<class T> T* makeNew() {
  if constexpr (WithMemberList<T>) return static_cast<T*>(T::createObject());
  else return new T();
}

template<class T> struct StoredAs<Owner<T>> {  // of a value
  static void store(Owner<T> const& owner, StoredValue* out, Storing& storing, Mark marks) {
    if (owner) StoredAs<T>::store(*owner, out, storing, marks);
  }
  static void load(Owner<T>& owner, StoredValue const& in, Loading& loading, Mark marks) {
    bool const isNull = std::holds_alternative<std::monostate>(in.content);
    owner = isNull ? nullptr : makeNew<T>();
    if (!isNull) StoredAs<T>::load(*owner, in, loading, marks);
  }
  static void copy(Owner<T> const& from, Owner<T>& to, Copying& copying, Mark marks) {
    to = from ? makeNew<T>() : nullptr;
    if (from) StoredAs<T>::copy(*from, *to, copying, marks);
  }
};

template<std::derived_from<AObject> T> struct StoredAs<Owner<T>> {  // of an object with a class of its own
  static void store(Owner<T> const& owner, StoredValue* out, Storing& storing, Mark marks) {
    storing.storeOwned(owner.get(), marks, out);
  }
  static void load(Owner<T>& owner, StoredValue const& in, Loading& loading, Mark marks) {
    AObject* const object = loading.findOwned(in);
    T* const asked = dynamic_cast<T*>(object);
    if (object && !asked) throw Refused{std::string("an owner gets a ") + object->debugGetClassName()};
    if (object) loading.take(in, marks);
    owner = asked;
  }
  static void copy(Owner<T> const& from, Owner<T>& to, Copying& copying, Mark) {
    to = from ? copying.copyOwned(from.get()) : nullptr;
  }
};

inline StoredList const& listIn(StoredValue const& in) {
  if (auto const* list = std::get_if<StoredList>(&in.content)) return *list;
  throw Refused{"a list is something else"};
}

template<class M, std::size_t N, class As = StoredAs<M>> struct StoredFixedArray {
  static void store(M const (&values)[N], StoredValue* out, Storing& storing, Mark marks) {
    StoredList& list = out->content.emplace<StoredList>(N);
    for (std::size_t i = 0; i < N; ++i) As::store(values[i], &list[i], storing, marks);
  }
  static void load(M (&values)[N], StoredValue const& in, Loading& loading, Mark marks) {
    StoredList const& list = listIn(in);
    if (list.size() != N) throw Refused{"an array has another length"};
    for (std::size_t i = 0; i < N; ++i) As::load(values[i], list[i], loading, marks);
  }
  static void copy(M const (&from)[N], M (&to)[N], Copying& copying, Mark marks) {
    for (std::size_t i = 0; i < N; ++i) As::copy(from[i], to[i], copying, marks);
  }
};
template<class M, std::size_t N>
requires(!Plain<M>) struct StoredAs<M[N]> : StoredFixedArray<M, N> {
};

template<class T> inline constexpr bool isOwner = false;
template<class T> inline constexpr bool isOwner<Owner<T>> = true;

template<class T> struct StoredAs<Arr<T>> {
  static void store(Arr<T> const& values, StoredValue* out, Storing& storing, Mark marks) {
    StoredList& list = out->content.emplace<StoredList>(std::size_t(values.size()));
    for (int i = 0; i < values.size(); ++i) StoredAs<T>::store(values[i], &list[std::size_t(i)], storing, marks);
  }
  static void load(Arr<T>& values, StoredValue const& in, Loading& loading, Mark marks) {
    StoredList const& list = listIn(in);
    values.clear();
    values.resize(int(list.size()));  // at once: what is inside keeps its address
    for (int i = 0; i < values.size(); ++i) StoredAs<T>::load(values[i], list[std::size_t(i)], loading, marks);
    dropEmpty(values, marks);
  }
  static void copy(Arr<T> const& from, Arr<T>& to, Copying& copying, Mark marks) {
    to.clear();
    to.resize(from.size());
    for (int i = 0; i < from.size(); ++i) StoredAs<T>::copy(from[i], to[i], copying, marks);
    dropEmpty(to, marks);
  }
private:
  static void dropEmpty(Arr<T>& values, Mark marks) {
    if constexpr (isOwner<T>) {
      if (has(marks, Mark::KeepEmpty)) return;
      T* const end = std::remove_if(values.begin(), values.end(), [](T const& owner) { return !owner; });
      values.removeLast(int(values.end() - end));
    }
  }
};

template<Plain T> struct StoredAs<Arr<T>> {
  using Number = typename PlainNumbers<T>::Number;
  static constexpr std::size_t count = StoredAs<T>::count;  // in an item
  static void store(Arr<T> const& values, StoredValue* out, Storing&, Mark) {
    storeNumbers(kindOf<Number>(), values.data(), std::size_t(values.size()) * sizeof(T), out);
  }
  static void load(Arr<T>& values, StoredValue const& in, Loading&, Mark) {
    std::size_t const numbers = countNumbers(in);
    if (numbers % count != 0 || numbers / count > INT_MAX) throw Refused{"an array has a broken item"};
    values.resize(int(numbers / count));
    loadNumbers(in, kindOf<Number>(), std::is_same_v<Number, bool>, values.data(), numbers);
  }
  static void copy(Arr<T> const& from, Arr<T>& to, Copying&, Mark) { to = from; }
};
template<class T, int N> struct StoredAs<InlineArr<T, N>> : StoredAs<Arr<T>> {};

template<class K> K loadKey(StoredValue const& in, Loading& loading, Mark marks) {
  K key{};
  Loading::Pending const pending = loading.pending();
  StoredAs<K>::load(key, in, loading, marks);
  loading.settle(pending);
  return key;
}

template<class K, class Less> struct StoredAs<crs::Set<K, Less>> {
  using Set = crs::Set<K, Less>;
  static void store(Set const& values, StoredValue* out, Storing& storing, Mark marks) {
    StoredList& list = out->content.emplace<StoredList>(std::size_t(values.size()));
    auto place = list.begin();
    for (K const& value : values) StoredAs<K>::store(value, &*place++, storing, marks);
  }
  static void load(Set& values, StoredValue const& in, Loading& loading, Mark marks) {
    values.clear();
    for (StoredValue const& item : listIn(in)) values.insert(loadKey<K>(item, loading, marks));
  }
  static void copy(Set const& from, Set& to, Copying&, Mark) { to = from; }
};

template<class K, class V, class Less> struct StoredAs<crs::Map<K, V, Less>> {  // key, value, key, value, ...
  using Map = crs::Map<K, V, Less>;
  static void store(Map const& values, StoredValue* out, Storing& storing, Mark marks) {
    StoredList& list = out->content.emplace<StoredList>(2 * std::size_t(values.size()));
    auto place = list.begin();
    for (auto const& [key, value] : values) {
      StoredAs<K>::store(key, &*place++, storing, marks);
      StoredAs<V>::store(value, &*place++, storing, marks);
    }
  }
  static void load(Map& values, StoredValue const& in, Loading& loading, Mark marks) {
    StoredList const& list = listIn(in);
    if (list.size() % 2 != 0) throw Refused{"a map has a key without a value"};
    values.clear();
    for (std::size_t i = 0; i < list.size(); i += 2)
      StoredAs<V>::load(values[loadKey<K>(list[i], loading, marks)], list[i + 1], loading, marks);
  }
  static void copy(Map const& from, Map& to, Copying& copying, Mark marks) {
    to.clear();
    for (auto const& [key, value] : from) StoredAs<V>::copy(value, to[key], copying, marks);
  }
};

// --- References: pointers that don't own ---

template<class M> struct StoredReference;
template<class T> struct StoredReference<T*> {
  static void store(T* const& target, StoredValue* out, Storing& storing, Mark) {
    storing.storeReference(target, &target, out);
  }
  static void load(T*& target, StoredValue const& in, Loading& loading, Mark marks) {
    target = nullptr;
    loading.loadReference(
        in, &target,
        [](void* place, AObject* object) { return (*static_cast<T**>(place) = dynamic_cast<T*>(object)) != nullptr; },
        marks);
  }
  static void copy(T* const& from, T*& to, Copying& copying, Mark) {
    to = from;
    if (from)
      copying.copyReference(from, &to,
                            [](void* place, AObject* object) { *static_cast<T**>(place) = dynamic_cast<T*>(object); });
  }
};
template<class T, std::size_t N> struct StoredReference<T* [N]> : StoredFixedArray<T*, N, StoredReference<T*>> {};

}
