#pragma once
#include "platform/objects/MemberList.h"
#include "platform/objects/StoredData.h"

namespace gfx {

// The object and all that it owns, at today's versions. References to objects outside are stored as null.
template<class T> StoredData storeObject(T const& object);

// ErrNone, or ErrInvalidInput with a warning that tells the reason; *object then stays as it was. T may be a base class
// of what was stored.
template<class T> Err readObject(StoredData const& data, Owner<T>* object);

// Compares what would be stored, bit by bit, without members marked NotCompared. For tests, and for classes whose
// equality is no more than that.
template<class T> bool sameMembers(T const& a, T const& b);

void beginDocumentLoad();  // whoever reads a document calls it first: runs the callbacks below

}

// A deep copy, of the object's own class; null for null. References inside the tree lead to the copies, others to the
// same object as before. Runs no upgrades.
template<class T> Owner<T> copyObject(T const* source);

// Called while libraries load. The callback empties what upgrades keep for the application until the next document
void RegisterPreDocLoadCallback(void (*callback)());

namespace gfx {

template<class T> AObject const* asAObject(T const& object) {
  if constexpr (std::derived_from<T, AObject>) return &object;
  else return nullptr;
}

template<class T> StoredData storeObject(T const& object, Mark leftOut) {
  return Storing(leftOut).storeRoot(T::s_GetARunTimeClass()->data(), &object, asAObject(object));
}
template<class T> StoredData storeObject(T const& object) { return storeObject(object, Mark::NotStored); }
template<class T> bool sameMembers(T const& a, T const& b) {
  return storeObject(a, Mark::NotCompared) == storeObject(b, Mark::NotCompared);
}

void* readObject(StoredData const& data, void* (*cast)(ClassData const& cls, void* object));
template<class T> Err readObject(StoredData const& data, Owner<T>* object) {
  void* const read = readObject(data, [](ClassData const& cls, void* root) -> void* {
    if constexpr (std::derived_from<T, AObject>) return cls.toAObject ? dynamic_cast<T*>(cls.toAObject(root)) : nullptr;
    else return &cls == &T::s_GetARunTimeClass()->data() ? root : nullptr;
  });
  if (!read) return ErrInvalidInput;
  *object = static_cast<T*>(read);
  return ErrNone;
}

template<class T> void StoredPart::set(std::string_view name, T const& value) {
  Storing storing(Mark::None);
  StoredValue stored;
  StoredAs<T>::store(value, &stored, storing, Mark::None);
  setValue(name, std::move(stored));
}
template<class T> T StoredPart::get(std::string_view name) const {
  StoredData const nothingElse;
  T value{};
  if (StoredValue const* stored = find(name)) {
    Loading loading(nothingElse);
    StoredAs<T>::load(value, *stored, loading, Mark::None);
    loading.settle({});
  }
  return value;
}

}

template<class T> Owner<T> copyObject(T const* source) {
  if (!source) return nullptr;
  gfx::Copying copying;
  Owner<T> copy;
  if constexpr (std::derived_from<T, AObject>) copy = copying.copyOwned(source);
  else {
    copy = gfx::makeNew<T>();
    copying.copyMembers(T::s_GetARunTimeClass()->data(), source, copy.get());
  }
  copying.finish();
  return copy;
}
