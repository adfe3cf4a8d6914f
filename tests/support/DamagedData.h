#pragma once
#include "platform/diagnostics/Log.h"
#include "platform/objects/ObjectStore.h"
#include <random>

// Stores the object, changes a few bytes behind the check sum's back, reads what is left and uses it; again and again.
// Whatever is read must be harmless: the sanitizers watch. Answers how often something was read at all.
template<class T, class Use> int useDamaged(T const& object, Use use, int tries = 3000) {
  gfx::LogHandler const before = gfx::setLogHandler([](gfx::LogEntry const&) {});  // thousands of warnings are expected
  Arr<unsigned char> const good = gfx::toBytes(gfx::storeObject(object));
  std::minstd_rand random(1);
  int numRead = 0;
  for (int i = 0; i < tries; ++i) {
    Arr<unsigned char> bytes = good;
    for (unsigned k = 0; k <= random() % 3; ++k)
      bytes[int(random() % unsigned(bytes.size() - 8))] = static_cast<unsigned char>(random());
    gfx::sealBytes(&bytes);
    gfx::StoredData data;
    Owner<T> read;
    if (gfx::fromBytes(bytes, &data) != ErrNone || gfx::readObject(data, &read) != ErrNone || !read) continue;
    ++numRead;
    use(*read);
  }
  gfx::setLogHandler(before);
  return numRead;
}
