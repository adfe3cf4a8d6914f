/*
 * Turns a StoredData tree into one run of bytes and back, without needing the classes behind it.
 * Writing walks objects, parts, members and values in depth order and reading follows the same
 * path, so a change to the form on one side needs its mirror on the other. Both sides number names
 * by first appearance, so these numbers match only while names are met in the same order. The
 * check sum is put on last, over the finished bytes, and is tested before any object is parsed.
 * What the reader refuses is thrown as Damaged and becomes an error code in fromBytes.
 */
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/StoredData.h"
#include <algorithm>
#include <cstring>
#include <unordered_map>

// The stored form. Whole numbers without a kind have seven bits a byte, the lowest first; the top bit says that more
// follow.
//   start    "Gfx" and the version of this form
//   objects  number, then each: number of parts, then each: class name, version, number of members, then each: name,
//   value name     0, length and text the first time; afterwards its number, from 1 value    a ValueKind, then what
//   belongs to it end      8 bytes of check sum over everything before
// All else is little-endian, as in memory.

namespace gfx {

namespace {

constexpr char start[4] = {'G', 'f', 'x', 1};
constexpr std::size_t sumSize = 8;
// Reader refuses deeper values, which bounds its recursion; Writer only warns. A member's own
// value has depth 1, an item of a list in it depth 2.
constexpr int maxDepth = 64;          // of values inside values
constexpr std::size_t maxName = 100;  // bytes. A name may be repeated with every value, for a byte each time

// The position of a name here is the byte that is stored, so a new kind belongs at the end.
// Inserting one would change the meaning of bytes that exist already.
enum class ValueKind : unsigned char { Nothing, Numbers, Text, List, Object, Owned, Reference };

// Each step can be undone, as the factor is odd and the sum wraps at 64 bits. Two sums that differ
// after one byte therefore stay different through equal bytes that follow.
std::uint64_t checkSum(unsigned char const* bytes, std::size_t count) {  // FNV-1a: every single changed byte changes it
  std::uint64_t sum = 0xCBF29CE484222325;
  for (std::size_t i = 0; i < count; ++i) sum = (sum ^ bytes[i]) * 0x100000001B3;
  return sum;
}

class Writer {
public:
  explicit Writer(Arr<unsigned char>* out) : m_out(*out) {}

  void raw(void const* data, std::size_t size) {
    // An empty text may come with a null pointer, which memcpy must not get even for no bytes.
    if (size) std::memcpy(m_out.extend(int(size)), data, size);
  }
  void number(std::size_t number) {
    unsigned char bytes[10];
    int count = 0;
    // 300 becomes 0xAC 0x02: its low seven bits, 44, with the top bit set, then 300 >> 7 = 2. Ten
    // bytes are enough for 64 bits.
    for (; number >= 0x80; number >>= 7) bytes[count++] = static_cast<unsigned char>(number | 0x80);
    bytes[count++] = static_cast<unsigned char>(number);
    raw(bytes, std::size_t(count));
  }
  void object(StoredObject const& parts, int depth) {
    number(parts.size());
    for (StoredPart const& part : parts) {
      name(part.className);
      number(std::size_t(part.version));
      number(part.members.size());
      for (StoredMember const& member : part.members) {
        name(member.name);
        value(member.value, depth);
      }
    }
  }

private:
  void name(std::string_view text) {
    // The size is taken before the insertion, so names count from 1 and 0 stays free to announce a
    // new one. The names A, B, A give the numbers 0, 0, 1.
    auto const [place, isNew] = m_names.emplace(text, m_names.size() + 1);
    number(isNew ? 0 : place->second);
    if (!isNew) return;
    if (text.size() > maxName) dbgWarn(10, "platform/StoredData", "A name is too long to be read again.");
    number(text.size());
    raw(text.data(), text.size());
  }
  void kind(ValueKind kind) { raw(&kind, 1); }
  void value(StoredValue const& value, int depth) {
    // Compared for equality, so the warning comes where a branch crosses the limit and not again
    // for what lies below.
    if (depth == maxDepth + 1) dbgWarn(10, "platform/StoredData", "A value is nested too deeply to be read again.");
    if (auto* numbers = std::get_if<StoredNumbers>(&value.content)) {
      kind(ValueKind::Numbers);
      raw(&numbers->kind, 1);
      // Counts numbers, not bytes: 24 bytes of Double are written as 3.
      number(numbers->bytes.size() / sizeOf(numbers->kind));
      raw(numbers->bytes.data(), numbers->bytes.size());
    } else if (auto* text = std::get_if<std::u16string>(&value.content)) {
      kind(ValueKind::Text);
      number(text->size());
      raw(text->data(), text->size() * 2);
    } else if (auto* list = std::get_if<StoredList>(&value.content)) {
      kind(ValueKind::List);
      number(list->size());
      for (StoredValue const& item : *list) this->value(item, depth + 1);
    } else if (auto* parts = std::get_if<StoredObject>(&value.content)) {
      kind(ValueKind::Object);
      object(*parts, depth + 1);
    } else if (auto* link = std::get_if<StoredLink>(&value.content)) {
      kind(link->isOwner ? ValueKind::Owned : ValueKind::Reference);
      number(std::size_t(link->object));
    } else kind(ValueKind::Nothing);
  }

  Arr<unsigned char>& m_out;
  // The keys point into the names of the data being written, which must stay alive and unchanged
  // as long as the Writer is used.
  std::unordered_map<std::string_view, std::size_t> m_names;
};

// Leaves Reader from any depth. The reason is only pointed to, so it must outlive the throw, as a
// literal does.
struct Damaged {
  char const* reason;
};

// Checks everything before it makes room for it, and knows no classes.
class Reader {
public:
  explicit Reader(std::span<unsigned char const> bytes) : m_rest(bytes) {}

  StoredData data() {
    // The size is tested first, so that comparing the start and taking the last eight bytes stay
    // within bounds.
    if (m_rest.size() < sizeof start + sumSize || std::memcmp(m_rest.data(), start, sizeof start) != 0)
      throw Damaged{"it begins differently"};
    std::uint64_t sum;
    std::memcpy(&sum, m_rest.last(sumSize).data(), sumSize);
    m_rest = m_rest.first(m_rest.size() - sumSize);
    if (checkSum(m_rest.data(), m_rest.size()) != sum) throw Damaged{"the check sum is wrong"};
    // Skipped only now, because the sum covers the start too.
    raw(sizeof start);
    StoredData data;
    items(&data.objects, [&](StoredObject& parts) { object(&parts, 1); });
    if (!m_rest.empty()) throw Damaged{"there is more than its objects"};
    return data;
  }

private:
  unsigned char const* raw(std::size_t size) {
    // Parsing takes its bytes only through here, so this one test keeps it within the input.
    if (size > m_rest.size()) throw Damaged{"it is cut off"};
    unsigned char const* const bytes = m_rest.data();
    m_rest = m_rest.subspan(size);
    return bytes;
  }
  std::uint64_t number() {
    std::uint64_t number = 0;
    // Shifts run from 0 to 63, at most ten bytes. A tenth byte that still announces another is
    // refused.
    for (int shift = 0; shift < 64; shift += 7) {
      unsigned char const byte = *raw(1);
      number |= std::uint64_t(byte & 0x7F) << shift;
      if (byte < 0x80) return number;
    }
    throw Damaged{"a number has no end"};
  }
  int smallNumber() {
    std::uint64_t const value = number();
    if (value > INT_MAX) throw Damaged{"a number is too large"};
    return int(value);
  }
  std::size_t count(std::size_t bytesEach) {  // of things that take at least so many bytes
    std::uint64_t const value = number();
    // Divides rather than multiplies, so a huge count can't overflow. With 20 bytes left and 8 for
    // each, 2 passes and 3 is refused.
    if (value > m_rest.size() / bytesEach) throw Damaged{"a count is larger than what is left"};
    return std::size_t(value);
  }
  // The reference holds only until the next new name, which may move the vector; callers copy it
  // at once.
  std::string const& name() {
    std::uint64_t const number = this->number();
    if (number > m_names.size()) throw Damaged{"a name is unknown"};
    if (number > 0) return m_names[std::size_t(number) - 1];
    std::size_t const length = count(1);
    if (length > maxName) throw Damaged{"a name is too long"};
    return m_names.emplace_back(reinterpret_cast<char const*>(raw(length)), length);
  }
  // A count may lie: most of the room is made when the items are there.
  template<class T, class Read> void items(std::vector<T>* list, Read const& read) {
    std::uint64_t const number = this->number();
    // Each item read takes at least one byte, so a false count of billions runs into the end of
    // the input instead of reserving memory for all of them.
    list->reserve(std::size_t(std::min<std::uint64_t>(number, 64)));
    for (std::uint64_t i = 0; i < number; ++i) read(list->emplace_back());
  }
  void object(StoredObject* parts, int depth) {
    items(parts, [&](StoredPart& part) {
      part.className = name();
      part.version = smallNumber();
      items(&part.members, [&](StoredMember& member) {
        member.name = name();
        value(&member.value, depth);
      });
    });
  }
  void value(StoredValue* out, int depth) {
    if (depth > maxDepth) throw Damaged{"its values are nested too deeply"};
    switch (ValueKind(*raw(1))) {
    case ValueKind::Nothing: return;
    case ValueKind::Numbers: {
      NumberKind const kind = NumberKind(*raw(1));
      // Must come before sizeOf, which is asked about known kinds only.
      if (kind > NumberKind::Double) throw Damaged{"a number is of an unknown kind"};
      std::size_t const size = count(sizeOf(kind)) * sizeOf(kind);
      out->content = StoredNumbers{kind, std::string(reinterpret_cast<char const*>(raw(size)), size)};
      return;
    }
    case ValueKind::Text: {
      std::u16string text(count(2), 0);
      // Copied bytewise, since the text may begin at an odd address.
      std::memcpy(text.data(), raw(text.size() * 2), text.size() * 2);
      out->content = std::move(text);
      return;
    }
    case ValueKind::List:
      items(&out->content.emplace<StoredList>(), [&](StoredValue& item) { value(&item, depth + 1); });
      return;
    case ValueKind::Object: object(&out->content.emplace<StoredObject>(), depth + 1); return;
    case ValueKind::Owned: out->content = StoredLink{smallNumber(), true}; return;
    case ValueKind::Reference: out->content = StoredLink{smallNumber(), false}; return;
    }
    // Reached only by a byte beyond the last kind, as each case above returns.
    throw Damaged{"a value is of an unknown kind"};
  }

  std::span<unsigned char const> m_rest;
  std::vector<std::string> m_names;
};

}

Arr<unsigned char> toBytes(StoredData const& data) {
  Arr<unsigned char> bytes;
  Writer writer(&bytes);
  writer.raw(start, sizeof start);
  writer.number(data.objects.size());
  for (StoredObject const& parts : data.objects) writer.object(parts, 1);
  // Makes room for the sum; what these bytes hold doesn't matter, as sealBytes leaves them out of
  // the sum and overwrites them.
  bytes.extend(sumSize);
  sealBytes(&bytes);
  return bytes;
}

// The target changes only on success, since it is assigned after the whole input has been read.
// Only Damaged is caught; a failed allocation passes on to the caller.
Err fromBytes(std::span<unsigned char const> bytes, StoredData* data) {
  try {
    *data = Reader(bytes).data();
  } catch (Damaged const& damaged) {
    dbgWarn(8, "platform/StoredData", "Stored bytes refused: %s.", damaged.reason);
    return ErrInvalidInput;
  }
  return ErrNone;
}

// Replaces the last eight bytes with the sum of those before, so it can be called again after
// bytes were changed. An array too short to hold a sum is left alone.
void sealBytes(Arr<unsigned char>* bytes) {
  if (bytes->size() < int(sumSize)) return;
  std::size_t const size = std::size_t(bytes->size()) - sumSize;
  std::uint64_t const sum = checkSum(bytes->data(), size);
  std::memcpy(bytes->data() + size, &sum, sumSize);
}

}
