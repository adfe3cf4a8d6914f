#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace gfx {

struct StoredPart;
struct StoredValue;
using StoredList = std::vector<StoredValue>;
// One part for each class of its chain, base first. The last names the object's class
using StoredObject = std::vector<StoredPart>;

enum class NumberKind : std::uint8_t { Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double };

// call(T()) with the type T of that kind.
template<class F> auto withNumberType(NumberKind kind, F const& call) {
  switch (kind) {
  case NumberKind::Int8: break;
  case NumberKind::UInt8: return call(std::uint8_t());
  case NumberKind::Int16: return call(std::int16_t());
  case NumberKind::UInt16: return call(std::uint16_t());
  case NumberKind::Int32: return call(std::int32_t());
  case NumberKind::UInt32: return call(std::uint32_t());
  case NumberKind::Int64: return call(std::int64_t());
  case NumberKind::UInt64: return call(std::uint64_t());
  case NumberKind::Float: return call(float());
  case NumberKind::Double: return call(double());
  }
  return call(std::int8_t());
}
inline std::size_t sizeOf(NumberKind kind) {
  return withNumberType(kind, [](auto number) { return sizeof(number); });
}

struct StoredNumbers {
  NumberKind kind;
  std::string bytes;  // as in memory
  bool operator==(StoredNumbers const&) const = default;
};
struct StoredLink {
  int object;  // place in StoredData::objects
  bool isOwner;
  bool operator==(StoredLink const&) const = default;
};
struct StoredValue {  // nothing, numbers, text, list, embedded object, link
  std::variant<std::monostate, StoredNumbers, std::u16string, StoredList, StoredObject, StoredLink> content;
  bool operator==(StoredValue const& other) const;
};
struct StoredMember {
  std::string name;
  StoredValue value;
  bool operator==(StoredMember const&) const = default;
};

struct StoredPart {
  std::string className;
  int version = 0;
  std::vector<StoredMember> members;

  // For tests that write old layouts. Include ObjectStore.h
  // adds or replaces. Any T that a member may be, but no owned AObject: rename one
  template<class T> void set(std::string_view name, T const& value);
  template<class T> T get(std::string_view name) const;  // T() when it isn't there
  bool remove(std::string_view name);                    // false: it isn't there
  bool rename(std::string_view name, std::string_view newName);
  StoredValue* find(std::string_view name);
  StoredValue const* find(std::string_view name) const;
  void setValue(std::string_view name, StoredValue value);
  bool operator==(StoredPart const&) const = default;
};

struct StoredData {
  std::vector<StoredObject> objects;  // the root, then each object after its owner
  // The nth part of that class, embedded ones included. Throws std::out_of_range
  StoredPart& part(std::string_view className, int nth = 0);
  bool operator==(StoredData const&) const = default;
};

// Writes a line an object. GoogleTest prints differences with it
std::ostream& operator<<(std::ostream& out, StoredData const& data);

Arr<unsigned char> toBytes(StoredData const& data);  // up to 2 GB
// ErrInvalidInput with a warning for damaged bytes; *data then stays as it was
Err fromBytes(std::span<unsigned char const> bytes, StoredData* data);
void sealBytes(Arr<unsigned char>* bytes);  // writes the check sum anew, for tests that damage the bytes before it

}
