#pragma once
#include "platform/foundation/MemberList.h"
#include "platform/foundation/StoredData.h"

namespace gfx {

// The object and all that it owns, at today's versions. References to objects outside are stored as null.
template<class T> StoredData storeObject(T const& object);

// ErrNone, or ErrInvalidInput with a warning that tells the reason; *object then stays as it was. T may be a base class of what was stored.
template<class T> Err readObject(StoredData const& data, Owner<T>* object);

// Compares what would be stored, bit by bit, without members marked NotCompared. For tests, and for classes whose equality is no more than that.
template<class T> bool sameMembers(T const& a, T const& b);

void beginDocumentLoad();                                      // whoever reads a document calls it first: runs the callbacks below

}

// A deep copy, of the object's own class; null for null. References inside the tree lead to the copies, others to the same object as before. Runs no upgrades.
template<class T> Owner<T> copyObject(T const* source);

void RegisterPreDocLoadCallback(void (*callback)());           // at load. Empties what upgrades keep for the application until the next document
