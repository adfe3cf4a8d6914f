/*
 * Finds, edits and prints stored data by name, without the classes it came from. Looking up a
 * member stays within one part, while the search for a part goes down through members, lists and
 * nested objects. Neither searching nor printing follows links: a link is just the number of an
 * entry in the list of objects, where an owned object is met in its own turn.
 */
#include "platform/objects/StoredData.h"
#include "platform/foundation/AString.h"
#include <algorithm>
#include <charconv>
#include <cstring>
#include <ostream>
#include <stdexcept>

namespace gfx {

bool StoredValue::operator==(StoredValue const& other) const { return content == other.content; }

// --- Parts and their members ---

StoredValue const* StoredPart::find(std::string_view name) const {
  // The first of equal names wins. The pointer holds only until members are added or removed.
  auto const place =
      std::find_if(members.begin(), members.end(), [&](StoredMember const& member) { return member.name == name; });
  return place == members.end() ? nullptr : &place->value;
}
StoredValue* StoredPart::find(std::string_view name) {
  return const_cast<StoredValue*>(std::as_const(*this).find(name));
}

// A present member keeps its place, a new one goes to the end. Adding may move the others, so
// pointers from find are void afterwards.
void StoredPart::setValue(std::string_view name, StoredValue value) {
  if (StoredValue* const present = find(name)) *present = std::move(value);
  else members.push_back({std::string(name), std::move(value)});
}
// Takes out all members of that name, whereas rename stops at the first.
bool StoredPart::remove(std::string_view name) {
  return std::erase_if(members, [&](StoredMember const& member) { return member.name == name; }) > 0;
}
bool StoredPart::rename(std::string_view name, std::string_view newName) {
  for (StoredMember& member : members)
    if (member.name == name) {
      member.name = newName;
      return true;
    }
  return false;
}

// Declared ahead because the two overloads call each other: a value may hold parts, and their
// members hold values.
static StoredPart* findPart(StoredObject& parts, std::string_view className, int* nth);

static StoredPart* findPart(StoredValue& value, std::string_view className, int* nth) {
  if (auto* parts = std::get_if<StoredObject>(&value.content)) return findPart(*parts, className, nth);
  if (auto* list = std::get_if<StoredList>(&value.content))
    for (StoredValue& item : *list)
      if (StoredPart* const found = findPart(item, className, nth)) return found;
  return nullptr;
}
static StoredPart* findPart(StoredObject& parts, std::string_view className, int* nth) {
  for (StoredPart& part : parts) {
    // The counter is shared by the whole search and falls only on a matching name. With nth 1 the
    // first match lowers it to 0 and the second is returned. A part is tested before what is
    // nested in it.
    if (part.className == className && (*nth)-- == 0) return &part;
    for (StoredMember& member : part.members)
      if (StoredPart* const found = findPart(member.value, className, nth)) return found;
  }
  return nullptr;
}
StoredPart& StoredData::part(std::string_view className, int nth) {
  for (StoredObject& object : objects)
    if (StoredPart* const found = findPart(object, className, &nth)) return *found;
  // Thrown also when there are such parts, but no more than nth of them.
  throw std::out_of_range("no such part: " + std::string(className));
}

// --- Printed ---

namespace {

// Items between separators, each printed by `print`.
template<class List, class Print>
void printList(std::ostream& out, List const& list, char const* separator, Print const& print) {
  char const* before = "";
  for (auto const& item : list) {
    // Yields the empty text once and the separator from then on, so none is printed before the
    // first item.
    out << std::exchange(before, separator);
    print(item);
  }
}

void print(std::ostream& out, StoredObject const& parts);

void print(std::ostream& out, StoredNumbers const& numbers) {
  std::size_t const size = sizeOf(numbers.kind), count = numbers.bytes.size() / size;
  // A single number stands bare, three print as (1 2 3) and none as ().
  if (count != 1) out << '(';
  for (std::size_t i = 0; i < count; ++i)
    withNumberType(numbers.kind, [&](auto number) {
      char text[32];
      // Copied out because the bytes in the string needn't be aligned for the type.
      std::memcpy(&number, numbers.bytes.data() + i * size, size);
      // to_chars writes digits for one-byte kinds too, where the stream would print a character.
      out << (i ? " " : "") << std::string_view(text, std::to_chars(text, text + sizeof text, number).ptr);
    });
  if (count != 1) out << ')';
}

void print(std::ostream& out, StoredValue const& value) {
  // std::visit needs a matching overload for each alternative of the content, so a new one has to
  // be added here.
  struct Printer {
    std::ostream& out;
    void operator()(std::monostate) const { out << "nothing"; }
    void operator()(StoredNumbers const& numbers) const { print(out, numbers); }
    void operator()(std::u16string const& text) const { out << '"' << AString(text).toUtf8() << '"'; }
    void operator()(StoredList const& list) const {
      out << '[';
      printList(out, list, ", ", [&](StoredValue const& item) { print(out, item); });
      out << ']';
    }
    void operator()(StoredObject const& parts) const {
      out << '{';
      print(out, parts);
      out << '}';
    }
    void operator()(StoredLink const& link) const { out << (link.isOwner ? "owns #" : "-> #") << link.object; }
  };
  std::visit(Printer{out}, value.content);
}

void print(std::ostream& out, StoredObject const& parts) {
  // Gives, for example, "A v2, x 3; B v1, y 7".
  printList(out, parts, "; ", [&](StoredPart const& part) {
    out << part.className << " v" << part.version;
    for (StoredMember const& member : part.members) {
      out << ", " << member.name << ' ';
      print(out, member.value);
    }
  });
}

}

std::ostream& operator<<(std::ostream& out, StoredData const& data) {
  for (std::size_t i = 0; i < data.objects.size(); ++i) {
    // The same number that links print, so "owns #2" leads to the line that begins with #2.
    out << '#' << i << ' ';
    print(out, data.objects[i]);
    out << '\n';
  }
  return out;
}

}
