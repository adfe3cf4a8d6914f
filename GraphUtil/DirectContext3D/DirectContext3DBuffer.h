#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DImpl.h"
#include <algorithm>
#include <cstdint>

namespace gfx {

// What vertex and index buffers have in common: room at the backend, and what that lends of it for writing. Copies of a
// buffer share both.
template<class Impl> class DirectContext3DBuffer {
public:
  void* getMappedHandle() const { return m_room->mapped; }  // the first element; null while nothing is mapped
  int getMappedCount() const { return m_room->mappedCount; }
  Impl* getImpl() const { return m_room->impl.get(); }

protected:
  struct Room {
    std::shared_ptr<Impl> impl;
    int size;
    void* mapped = nullptr;
    int mappedCount = 0;
  };
  void setRoom(std::shared_ptr<Impl> impl, int size) { m_room = std::make_shared<Room>(Room{std::move(impl), size}); }
  bool canMap(int count) const { return count <= m_room->size; }
  void mapRoom(int count) {
    m_room->mapped = getImpl()->map(count);
    m_room->mappedCount = count;
  }
  void unmapRoom() {
    getImpl()->unmap();
    m_room->mapped = nullptr;
    m_room->mappedCount = 0;
  }

private:
  std::shared_ptr<Room> m_room;
};

// Where the next record goes in the mapped part of a buffer
template<class Buffer, class Element> class DirectContext3DCursor {
public:
  DirectContext3DCursor() = default;  // of no buffer: takes nothing
  DirectContext3DCursor(Buffer* buffer, int size) : m_buffer(buffer), m_size(size) {}

  // Moves on over so many elements and answers the first of them. The buffer may have been mapped anew since this was
  // made, with less room. function: who throws
  Element* take(std::int64_t count, FunctionId const& function) {
    if (!m_buffer || !m_buffer->getMappedHandle()) throw InvalidOperationException(function, Buffer::unmappedText);
    if (m_position + count > std::min(m_size, m_buffer->getMappedCount()))
      throw InvalidOperationException(function, Buffer::noSpaceText);
    Element* const place = static_cast<Element*>(m_buffer->getMappedHandle()) + m_position;
    m_position += int(count);
    return place;
  }

private:
  Buffer* m_buffer = nullptr;
  int m_size = 0;
  int m_position = 0;
};

// A stream begins at the first mapped element.
template<class Stream, class Buffer> Stream makeDirectContext3DStream(Buffer* buffer, FunctionId function) {
  if (!buffer->getMappedHandle()) throw InvalidOperationException(function, Buffer::unmappedText);
  if (buffer->getMappedCount() < 1) throw InvalidOperationException(function, Buffer::noSpaceText);
  return Stream(buffer, buffer->getMappedCount());
}

}
