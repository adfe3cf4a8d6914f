/*
 * Flattens a tree of objects into a numbered list, copies such a tree, and builds one from a list
 * again. Storing and copying work off a queue: storing or copying a member may append owned
 * objects to m_objects, finish() handles them until none is left, and references are resolved
 * last, when each object has its place. Loading creates the objects first, fills them from the
 * last to the first, then drops, links and upgrades them. A Refused that reaches readObject ends
 * the load, and the Loading destructor destroys what has no owner. Number conversion and the
 * callbacks run before a document load follow at the end.
 */
#include "platform/objects/ObjectStore.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include <cmath>
#include <limits>
#include <mutex>
#include <unordered_set>

namespace gfx {

namespace {

constexpr char const* source = "platform/ObjectStore";
constexpr int maxNesting = 1000;  // of owned objects: whatever walks or deletes a tree recurses

// The class at which an object is stored and copied; null when there are no objects of just that class.
ClassData const* storableClass(AObject const* object) {
  ClassData const& cls = object->getRuntimeClass_()->data();
  if (cls.create) return &cls;
  dbgWarn(8, source, "A %s can't be stored or copied: its class has no member list.", cls.name);
  return nullptr;
}

// Null when the object was stored without a part for this class; callers must allow for that.
StoredPart const* findPart(StoredObject const& parts, ClassData const& cls) {
  for (StoredPart const& part : parts)
    if (part.className == cls.storedName) return &part;
  return nullptr;
}

}

// --- Storing ---

void Storing::storeParts(ClassData const& cls, void const* object, StoredObject* out) {
  if (out->capacity() == 0) out->reserve(std::size_t(cls.numParts));
  // Bases come first, so the object's own class normally ends the list. Loading relies on this: it
  // takes the class to create from the last part.
  if (cls.toBase) storeParts(cls.base->data(), cls.toBase(const_cast<void*>(object)), out);
  if (!cls.isStored) return;
  StoredPart& part = out->emplace_back();
  part.className = cls.storedName;
  part.version = cls.version;
  // references are filled in at the end: values must keep their address
  part.members.reserve(cls.members.size() + std::size_t(cls.numMarks));
  for (auto const& row : cls.members) {
    if (has(row->marks, m_leftOut)) continue;
    StoredMember& member = part.members.emplace_back();
    member.name = row->name;
    row->store(object, &member.value, *this);
  }
  // A mark is a member with a name and no value. It records that the object no longer needs that
  // upgrade, and upgrade() skips the row when it finds the name.
  for (UpgradeRow const& upgrade : cls.upgrades)
    if (!upgrade.mark.empty()) part.members.emplace_back().name = upgrade.mark;
}

// Writes just a link and queues the object; finish() stores its members later under the same
// number. For null or an unstorable class *out is left alone, and an empty value loads as null.
void Storing::storeOwned(AObject const* object, Mark marks, StoredValue* out) {
  if (!object || !storableClass(object)) return;
  // The next object in a chain counts as deep as the one before it, so a long list doesn't use up
  // the nesting limit.
  int const depth = m_objects.empty() ? 0 : m_objects[m_current].depth + !has(marks, Mark::NextInChain);
  // Equality keeps the warning to the first level that is too deep: depth 1001 warns, 1002 and
  // below are silent. The object is stored all the same.
  if (depth == maxNesting + 1)
    dbgWarn(10, source, "A %s is nested too deeply to be read again.", object->debugGetClassName());
  out->content = StoredLink{int(m_objects.size()), true};
  m_objects.push_back({object, depth});
}

StoredData Storing::storeRoot(ClassData const& cls, void const* object, AObject const* asAObject) {
  if (asAObject) {
    StoredValue link;
    storeOwned(asAObject, Mark::None, &link);
  } else {
    // A root that is no AObject can't go through the queue. The null entry takes number 0 for it,
    // so that m_objects and m_data.objects keep the same numbering, and m_current = 1 keeps
    // finish() from reading that null.
    m_objects.push_back({nullptr, 0});
    StoredObject parts;
    storeParts(cls, object, &parts);
    m_data.objects.push_back(std::move(parts));
    m_current = 1;
  }
  finish();
  return std::move(m_data);
}

void Storing::finish() {
  // The size is read anew each round because storeParts appends to the queue. Owners therefore get
  // lower numbers than what they own, which findOwned insists on. If the root owns A and B, and A
  // owns C, the order is root 0, A 1, B 2, C 3.
  for (; m_current < m_objects.size(); ++m_current) {
    AObject* const object = const_cast<AObject*>(m_objects[m_current].object);
    ClassData const& cls = object->getRuntimeClass_()->data();
    StoredObject parts;
    storeParts(cls, cls.fromAObject(object), &parts);
    m_data.objects.push_back(std::move(parts));
  }
  if (m_references.empty()) return;
  std::unordered_map<AObject const*, int> places(m_objects.size());
  for (std::size_t i = 0; i < m_objects.size(); ++i) places.emplace(m_objects[i].object, int(i));
  // A target outside the tree has no number; its value stays empty and loads as null.
  for (Reference const& reference : m_references)
    if (auto const place = places.find(reference.target); place != places.end())
      reference.out->content = StoredLink{place->second, false};
}

// --- Copying ---

void Copying::copyMembers(ClassData const& cls, void const* from, void* to) {
  if (cls.toBase) copyMembers(cls.base->data(), cls.toBase(const_cast<void*>(from)), cls.toBase(to));
  for (auto const& row : cls.members)
    if (!has(row->marks, Mark::NotCopied)) row->copy(from, to, *this);
}

// Creates an empty object of the source's own class and queues the pair; finish() fills in the
// members.
AObject* Copying::makeCopy(AObject const* source) {
  ClassData const* const cls = storableClass(source);
  if (!cls) return nullptr;
  m_objects.push_back({source, nullptr, cls});
  return m_objects.back().copy = cls->toAObject(cls->create());
}
// Takes back the latest makeCopy. Entry and copy must go together, or finish() would write into a
// deleted object.
void Copying::dropLast() {
  delete m_objects.back().copy;
  m_objects.pop_back();
}

void Copying::finish() {
  for (std::size_t i = 0; i < m_objects.size(); ++i) {
    // Taken by value: copyMembers may append to m_objects, and a reference into it would dangle
    // once it grows.
    Object const object = m_objects[i];
    copyMembers(*object.cls, object.cls->fromAObject(const_cast<AObject*>(object.source)),
                object.cls->fromAObject(object.copy));
  }
  if (m_references.empty()) return;
  std::unordered_map<AObject const*, AObject*> copies(m_objects.size());
  for (Object const& object : m_objects) copies.emplace(object.source, object.copy);
  // Targets that weren't copied are passed over, so those places keep what copying the member gave
  // them.
  for (Reference const& reference : m_references)
    if (auto const place = copies.find(reference.target); place != copies.end())
      reference.set(reference.place, place->second);
}

// --- Loading ---

// The last object first: what an object owns is complete when it is put into it.
void* Loading::loadRoot(void* (*cast)(ClassData const& cls, void* object)) {
  if (m_data.objects.empty()) throw Refused{"there is no object"};
  m_objects.resize(m_data.objects.size());
  // Each new object goes straight into m_objects, so that the destructor finds it if a later one
  // is refused. An unknown or abstract class leaves its entry without an object, and links to it
  // load as null.
  for (std::size_t i = 0; i < m_objects.size(); ++i) {
    if (m_data.objects[i].empty()) throw Refused{"an object has no class"};
    ClassData const* const cls = findClass(m_data.objects[i].back().className);
    if (cls) m_objects[i] = {.cls = cls, .object = cls->create()};
  }

  Object& root = m_objects[0];
  // The type is checked before any member is read, so a wrong root costs no further work.
  void* const asked = root.object ? cast(*root.cls, root.object) : nullptr;
  if (!asked) throw Refused{"it is a " + m_data.objects[0].back().className};
  if (root.cls->toAObject) m_topLevel = root.cls->toAObject(root.object);

  // m_current must be signed to end the loop at -1. It also tells take() and loadReference() which
  // object is being filled.
  for (m_current = int(m_objects.size()) - 1; m_current >= 0; --m_current)
    if (Object const& object = m_objects[std::size_t(m_current)]; object.object)
      loadParts(*object.cls, object.object, m_data.objects[std::size_t(m_current)]);
  // The order matters: dropUnowned works out which objects stay and what they are inside of,
  // setReferences reads both, and upgrade steps then see references already in place.
  dropUnowned();
  setReferences();
  runUpgrades(0);
  if (m_refersToRemoved) clearReferencesToRemoved(*root.cls, root.object);
  // Hands the root to the caller. It has no owner, so the destructor would destroy it otherwise.
  root.object = nullptr;
  return asked;
}

// Owned objects are left to their owners; destroying them here as well would delete them twice.
Loading::~Loading() {
  for (Object const& object : m_objects)
    if (object.object && object.owner < 0) object.cls->destroy(object.object);
}

ClassData const* Loading::findClass(std::string const& name) {
  // The null entry is made before the lookup and stays if that fails, so a class warns once per
  // load, however many objects it has.
  auto const [place, isNew] = m_classes.emplace(name, nullptr);
  if (isNew) {
    ARuntimeClass const* const cls = ARuntimeClass::findByName(name);
    if (cls && cls->data().create) place->second = &cls->data();
    else dbgWarn(5, source, "Objects of class %s are left out: it is %s.", name.c_str(), cls ? "abstract" : "unknown");
  }
  return place->second;
}

void Loading::loadParts(ClassData const& cls, void* object, StoredObject const& parts) {
  std::vector<Removed> removed;
  if (loadMembers(cls, object, parts, &removed))
    m_upgrades.push_back({m_current, &cls, object, &parts, std::move(removed)});
}

// Returns whether an upgrade is due for this class or one of its bases. `removed` is shared along
// the chain and collects old members of them all.
bool Loading::loadMembers(ClassData const& cls, void* object, StoredObject const& parts,
                          std::vector<Removed>* removed) {
  bool const isBaseDue = cls.toBase && loadMembers(cls.base->data(), cls.toBase(object), parts, removed);
  StoredPart const* const part = findPart(parts, cls);
  // Without a part the members keep what create() gave them.
  if (!part) return isBaseDue || cls.lastUpgrade == anyVersion;
  if (part->version > cls.version) throw Refused{"its " + cls.storedName + " is of a newer version"};

  std::size_t next = 0;  // members mostly come in the order of the list
  // Tries the next stored member first and searches by name otherwise, without moving on. With a,
  // b stored and a, n, b listed, the new n is searched in vain and b still matches directly. A
  // stored member that is no longer listed sends those after it to the search.
  auto const find = [&](std::string const& name) {
    if (next < part->members.size() && part->members[next].name == name) return &part->members[next++].value;
    return part->find(name);
  };
  for (auto const& row : cls.members) {
    StoredValue const* const value = find(row->name);
    if (!value) continue;
    try {
      row->load(object, *value, *this);
    } catch (Refused& refused) { throw Refused{cls.storedName + "." + row->name + ": " + refused.reason}; }
  }
  for (RemovedRow const& row : cls.removed)
    if (StoredValue const* const value = find(row.name)) removed->push_back(loadRemoved(cls, row, *value));
  return isBaseDue || part->version <= cls.lastUpgrade || !removed->empty();
}

// Reads a member that the class no longer has, so that its upgrade can use the old value.
Loading::Removed Loading::loadRemoved(ClassData const& cls, RemovedRow const& row, StoredValue const& in) {
  Removed removed{&cls, row.make(), false};
  // Remembers how many references and upgrades there were, so that a damaged value's own can be
  // told apart and cancelled.
  Pending const before = pending();
  TemporaryValueSetter const isInRemoved(m_isInRemoved, true);
  try {
    removed.value->load(in, *this);
  }
  // costs only its upgrade. The value stays to the end like the others: it may own objects by now
  catch (Refused const& refused) {
    dbgWarn(5, source, "Removed member %s.%s is ignored: %s.", cls.name, row.name.c_str(), refused.reason.c_str());
    removed.isDamaged = true;
    m_references.resize(before.references);
    // The entries are disabled instead of erased, because they hold removed values that may own
    // objects.
    for (std::size_t i = before.upgrades; i < m_upgrades.size(); ++i) m_upgrades[i].object = nullptr;
  }
  return removed;
}

void Loading::settle(Pending since) {
  runUpgrades(since.upgrades);
  m_references.resize(since.references);
}

// Checks a link without claiming the object; take() does that.
AObject* Loading::findOwned(StoredValue const& in) {
  if (std::holds_alternative<std::monostate>(in.content)) return nullptr;
  auto const* link = std::get_if<StoredLink>(&in.content);
  if (!link || !link->isOwner) throw Refused{"an owned object is something else"};
  // Numbers must rise from owner to owned. This rules out cycles, and since loading runs backwards
  // the owned object is already filled. Object 2 may own 3, but not 1 or itself.
  if (link->object <= m_current || std::size_t(link->object) >= m_objects.size())
    throw Refused{"an owned object doesn't stand after its owner"};
  Object const& owned = m_objects[std::size_t(link->object)];
  if (owned.owner >= 0) throw Refused{"an object has two owners"};
  if (!owned.object) return nullptr;
  if (!owned.cls->toAObject) throw Refused{std::string("a ") + owned.cls->name + " can't be an object of its own"};
  return owned.cls->toAObject(owned.object);
}

// Expects a link that findOwned has accepted.
void Loading::take(StoredValue const& in, Mark marks) {
  Object& owned = m_objects[std::size_t(std::get<StoredLink>(in.content).object)];
  Object& owner = m_objects[std::size_t(m_current)];
  // Height counts the levels below an object and grows from the leaves up, as owned objects are
  // loaded first. An object of height 1000 can't be owned by another except as the next in a
  // chain.
  int const height = owned.height + !has(marks, Mark::NextInChain);
  if (height > maxNesting) throw Refused{"its objects are nested too deeply"};
  owner.height = std::max(owner.height, height);
  owned.owner = m_current;
  // Makes the owner the container of its group; dropUnowned passes the number down to what it
  // owns.
  if (has(marks, Mark::Inside)) owner.inside = m_current;
  owned.isInRemoved = m_isInRemoved;
}

// Only records the reference. Unlike an owned object, the target may stand anywhere in the list,
// before its holder too.
void Loading::loadReference(StoredValue const& in, void* place, SetReference set, Mark marks) {
  if (std::holds_alternative<std::monostate>(in.content)) return;
  auto const* link = std::get_if<StoredLink>(&in.content);
  if (!link || link->isOwner) throw Refused{"a reference is something else"};
  if (link->object < 0 || std::size_t(link->object) >= m_objects.size())
    throw Refused{"a reference leads to no object"};
  m_references.push_back({m_current, link->object, place, set, has(marks, Mark::Inside)});
}

// What nobody took goes, with all that it owns.
void Loading::dropUnowned() {
  m_objects[0].stays = true;
  // One pass is enough: owners stand first, so their own entries are settled when those of their
  // objects are worked out.
  for (Object& object : m_objects) {
    if (object.owner < 0) continue;
    Object const& owner = m_objects[std::size_t(object.owner)];  // stands before it
    if (object.inside < 0) object.inside = owner.inside;
    object.stays = owner.stays;
    object.isInRemoved |= owner.isInRemoved;
  }
  for (Upgrade& upgrade : m_upgrades)
    if (!m_objects[std::size_t(upgrade.holder)].stays) upgrade.object = nullptr;
  // Destroys the tops of the unowned trees, and the rest goes with them. The exchange keeps the
  // destructor from destroying them again.
  for (Object& object : m_objects)
    if (object.object && object.owner < 0 && !object.stays) object.cls->destroy(std::exchange(object.object, nullptr));
}

void Loading::setReferences() {
  for (Reference const& reference : m_references) {
    Object const& target = m_objects[std::size_t(reference.target)];
    Object const& holder = m_objects[std::size_t(reference.holder)];
    // If the holder is gone, the place to write to is gone with it.
    if (!target.stays || !holder.stays) continue;
    // Such a reference must stay within its holder's nearest container. One that leads out of it
    // is left unset with a warning, while a target of the wrong type refuses the whole load.
    if (reference.isInside && holder.inside >= 0 && target.inside != holder.inside) {
      dbgWarn(5, source, "A %s refers to a %s elsewhere.", holder.cls->name, target.cls->name);
      continue;
    }
    if (!target.cls->toAObject || !reference.set(reference.place, target.cls->toAObject(target.object)))
      throw Refused{std::string("a reference leads to a ") + target.cls->name};
    m_refersToRemoved |= target.isInRemoved;
  }
}

// Entries were recorded from the last object to the first, so owned objects are upgraded before
// their owners. The exchange lets each entry run once at most, even if settle() got to it earlier.
void Loading::runUpgrades(std::size_t first) {
  for (std::size_t i = first; i < m_upgrades.size(); ++i)
    if (void* const object = std::exchange(m_upgrades[i].object, nullptr))
      upgrade(m_upgrades[i], *m_upgrades[i].cls, object);
}

void Loading::upgrade(Upgrade const& upgrade, ClassData const& cls, void* object) {
  if (cls.toBase) this->upgrade(upgrade, cls.base->data(), cls.toBase(object));
  StoredPart const* const part = findPart(*upgrade.parts, cls);
  // A missing part counts as the current version. At version 3, a row with lastVersion 2 runs for
  // data of version 2, but not for version 3 or a missing part.
  int const storedVersion = part ? part->version : cls.version;
  ClassUpgradeContext const context(storedVersion, m_topLevel);
  // Each step is caught by itself: a failing one costs a warning, and the others and the load go
  // on.
  auto const run = [&](auto const& step) {
    try {
      step();
    } catch (std::exception const& e) {
      dbgWarn(8, source, "An upgrade of %s failed: %s", cls.name, e.what());
    } catch (...) { dbgWarn(8, source, "An upgrade of %s failed.", cls.name); }
  };
  // Old values are applied before the class's general steps, which can thus build on them.
  for (Removed const& removed : upgrade.removed)
    if (removed.cls == &cls && !removed.isDamaged) run([&] { removed.value->upgrade(object, context); });
  for (UpgradeRow const& row : cls.upgrades)
    if (storedVersion <= row.lastVersion && (row.mark.empty() || !part || !part->find(row.mark)))
      run([&] { row.step(object, context); });
}

// What upgrades left in removed members is about to go. Nothing that stays may go on referring to it.
void Loading::clearReferencesToRemoved(ClassData const& cls, void* root) {
  // Storing serves here as a way to walk the trees; what counts is its record of objects and
  // references. An object that an upgrade moved out of a removed member is no longer met by
  // `going`, so references to it survive.
  Storing going(Mark::None), staying(Mark::None);
  std::vector<StoredValue> values;  // where `going` writes to
  // Sized in full beforehand, because `going` may keep addresses of these values until finish().
  for (Upgrade const& upgrade : m_upgrades) values.resize(values.size() + upgrade.removed.size());
  auto value = values.begin();
  for (Upgrade const& upgrade : m_upgrades)
    for (Removed const& removed : upgrade.removed) removed.value->store(&*value++, going);
  going.finish();
  staying.storeRoot(cls, root, m_topLevel);

  std::unordered_set<AObject const*> gone;
  for (Storing::Object const& object : going.objects()) gone.insert(object.object);
  // `place` is the address of the pointer within the living object, so this changes the loaded
  // tree and not the stored copy.
  for (Storing::Reference const& reference : staying.references())
    if (gone.contains(reference.target)) std::memset(const_cast<void*>(reference.place), 0, sizeof(void*));
}

// The caller owns the result. On a refusal the Loading is already destroyed when the handler runs,
// and the half-built objects with it.
void* readObject(StoredData const& data, void* (*cast)(ClassData const& cls, void* object)) {
  try {
    return Loading(data).loadRoot(cast);
  } catch (Refused const& refused) {
    dbgWarn(8, source, "Stored data refused: %s.", refused.reason.c_str());
    return nullptr;
  }
}

// --- Numbers ---

namespace {

// Whole numbers fit where their value fits and into every floating one; floating ones only into each other.
template<class From, class To> bool convert(From from, To* to) {
  if constexpr (std::is_integral_v<To>) {
    // Compared by value, not by bits: 300 doesn't fit an unsigned byte, and -1 fits no unsigned
    // type.
    if constexpr (std::is_integral_v<From>)
      if (std::in_range<To>(from)) {
        *to = To(from);
        return true;
      }
    return false;
  } else {
    // Only the range counts, not precision: 1e300 is refused for a float, 0.1 is rounded.
    // Infinities and NaN pass.
    if constexpr (sizeof(From) > sizeof(To))
      if (std::abs(double(from)) > double(std::numeric_limits<To>::max()) && !std::isinf(double(from))) return false;
    *to = To(from);
    return true;
  }
}

}

// `size` is in bytes. At 0 the pointer isn't read, so it may be null.
void storeNumbers(NumberKind kind, void const* numbers, std::size_t size, StoredValue* out) {
  out->content = StoredNumbers{kind, size ? std::string(static_cast<char const*>(numbers), size) : std::string()};
}

std::size_t countNumbers(StoredValue const& in) {
  auto const* stored = std::get_if<StoredNumbers>(&in.content);
  if (!stored) throw Refused{"a number is something else"};
  return stored->bytes.size() / sizeOf(stored->kind);
}

// The count must match exactly. If a number is refused midway, those before it have already been
// written.
void loadNumbers(StoredValue const& in, NumberKind kind, bool isBool, void* numbers, std::size_t count) {
  if (countNumbers(in) != count) throw Refused{"there are more or fewer numbers"};
  auto const& stored = std::get<StoredNumbers>(in.content);
  if (isBool && std::any_of(stored.bytes.begin(), stored.bytes.end(), [](char byte) { return byte != 0 && byte != 1; }))
    throw Refused{"a bool is neither"};
  if (stored.kind == kind) {
    if (count) std::memcpy(numbers, stored.bytes.data(), stored.bytes.size());
    return;
  }
  // `from` and `to` bring in the types and then serve as buffers; memcpy avoids any demand on
  // alignment. Going from 4 to 8 bytes, the third number is read at offset 8 and written at 16.
  withNumberType(stored.kind, [&](auto from) {
    withNumberType(kind, [&](auto to) {
      for (std::size_t i = 0; i < count; ++i) {
        std::memcpy(&from, stored.bytes.data() + i * sizeof(from), sizeof(from));
        if (!convert(from, &to)) throw Refused{"a number is out of range"};
        std::memcpy(static_cast<char*>(numbers) + i * sizeof(to), &to, sizeof(to));
      }
    });
  });
}

// --- Documents ---

namespace {

struct LoadCallbacks {
  std::mutex mutex;
  std::vector<void (*)()> list;
};
LoadCallbacks& loadCallbacks() {
  // Created on first use, so libraries can register during static initialization in any order, and
  // not deleted, so it outlasts other statics at exit.
  static LoadCallbacks& callbacks = *new LoadCallbacks;
  return callbacks;
}

}

void beginDocumentLoad() {
  std::unique_lock lock(loadCallbacks().mutex);
  // Callbacks run from a copy with the lock released, so one may register another without a
  // deadlock. The new one runs from the next load on.
  auto const callbacks = loadCallbacks().list;
  lock.unlock();
  for (auto const callback : callbacks) callback();
}

}

// Duplicates aren't filtered: a function registered twice runs twice. Nothing takes a callback off
// the list, so it must stay callable for as long as documents are loaded.
void RegisterPreDocLoadCallback(void (*callback)()) {
  std::lock_guard const lock(gfx::loadCallbacks().mutex);
  gfx::loadCallbacks().list.push_back(callback);
}
