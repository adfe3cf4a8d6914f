#pragma once
#include <string_view>
#include <vector>

class ADumpContext;
class ARuntimeClass;
namespace gfx {
struct ClassData;
template<class C> class MemberList;
}

// Base of all objects that know their class. Holds no data; copying it copies nothing. Objects are deleted through it.
class AObject {
public:
  AObject() = default;
  AObject(AObject const&) = default;
  AObject& operator=(AObject const&) = default;
  virtual ~AObject() = default;
  virtual void dump(ADumpContext& out) const;  // a line with the class name; with verbosity also the stored members
  // The class of the object, not of the pointer
  virtual ARuntimeClass const* getRuntimeClass_() const;
  static ARuntimeClass const* s_GetARunTimeClass();
  bool isKindOf(ARuntimeClass const* cls) const;  // of that class or one derived from it. False for null
  char const* debugGetClassName() const;          // "GLine"
};

// Second base of a few classes; does nothing
class ReferenceableClass {
public:
  virtual ~ReferenceableClass() = default;
};

// What is known of a class at run time. One object a class, made at the first question, never destroyed: ask at any
// time, on any thread.
class ARuntimeClass {
public:
  char const* getName() const;                // "GLine"
  char const* getPersistentName() const;      // as stored data knows it; nearly always the same
  char const* hasPersistentName() const;      // null when it is the same
  ARuntimeClass const* getBaseClass() const;  // null for AObject and for value classes without a base
  int getVersion() const;                     // of the member list
  bool isKindOf(ARuntimeClass const* other) const;
  void* createObject() const;  // new, with the default constructor. Null: the class is abstract or only has a name
  // Null is ignored. Of an abstract class: does nothing
  void destroyObject(void* object) const;
  // By either name; null when there is none
  static ARuntimeClass const* findByName(std::string_view name);
  static std::vector<ARuntimeClass const*> all();  // of all loaded libraries, by name

  explicit ARuntimeClass(gfx::ClassData const* data) : m_data(data) {}
  gfx::ClassData const& data() const { return *m_data; }  // for the object store
private:
  gfx::ClassData const* m_data;
};

// In the public part of the class. Private members and constructors may stay private.
#define DECLARE_RUNTIME_CLASS(Class) /* classes derived from AObject */                   \
  ARuntimeClass const* getRuntimeClass_() const override { return s_GetARunTimeClass(); } \
  GFX_CLASS_MEMBERS(Class)

#define DECLARE_VALUE_CLASS(Class) /* all others: GInfo, Material, ViewDisplayMgr */ \
  ARuntimeClass const* getRuntimeClass_() const { return s_GetARunTimeClass(); }     \
  GFX_CLASS_MEMBERS(Class)

#define GFX_CLASS_MEMBERS(Class)                                                                              \
  static ARuntimeClass const* s_GetARunTimeClass();                                                           \
  static ARuntimeClass const* getBaseClass() { return s_GetARunTimeClass()->getBaseClass(); }                 \
  static void* createObject() { return s_GetARunTimeClass()->createObject(); }                                \
  static void destroyObject(void* object) { s_GetARunTimeClass()->destroyObject(object); }                    \
  static char const* hasPersistentName(void* = nullptr) { return s_GetARunTimeClass()->hasPersistentName(); } \
  static void listMembers(gfx::MemberList<Class>& list);                                                      \
  friend class gfx::MemberList<Class>
