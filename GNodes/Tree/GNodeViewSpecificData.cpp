/*
 * Keeps a ring of all registered view data with a running total of its bytes, and frees from the
 * oldest end when the total gets too big or the host asks for memory. Data enters with add,
 * reports a new size through update and leaves with remove or free. The sizes in the total have to
 * match what getMemorySize answers when data leaves, which is why changes must go through update.
 * The mutex is recursive because methods that hold it call others that lock it again. While
 * several threads draw, free only notes a target, and freePostponed carries it out later.
 */
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GNodes/Faces/GFace.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/threads/Threads.h"
#include <algorithm>
#include <map>
#include <utility>

// 536,870,912, which still fits the int that the shift is done in; 2048 << 20 would not.
constinit std::int64_t GNodeViewSpecificDataManager::s_totalMemoryLimit = 512 << 20;
constinit std::int64_t GNodeViewSpecificDataManager::s_totalMemorySize = 0;
constinit int GNodeViewSpecificDataManager::s_totalNumber = 0;
constinit std::atomic<int> GNodeViewSpecificDataManager::s_numFacetings{0};
constinit std::atomic<int> GNodeViewSpecificDataManager::s_numSilhouetteCalculations{0};
constinit std::atomic<int> GNodeViewSpecificDataManager::s_numPolymeshSilhouetteCalculations{0};
constinit std::recursive_mutex GNodeViewSpecificDataManager::s_mutex;
constinit GNodeViewSpecificData* GNodeViewSpecificDataManager::s_pRoot = nullptr;
constinit GNodeViewSpecificData* GNodeViewSpecificDataManager::s_pLock = nullptr;
// INT64_MAX means that nothing is postponed: the first target is always smaller, and no total
// exceeds it.
constinit std::int64_t GNodeViewSpecificDataManager::s_postponedSize = INT64_MAX;
constinit Owner<GNodeViewSpecificDataHook> GNodeViewSpecificDataManager::s_pMemHook;

GNodeViewSpecificData::GNodeViewSpecificData(GNode const* node) : m_node(node) {
  if (!node) dbgCrash({"GraphUtil/GNodeViewSpecificData", 26});
}

// Nodes take their data off the books first. Should one forget it, the ring at least stays sound.
GNodeViewSpecificData::~GNodeViewSpecificData() {
  // The total is left alone here: getMemorySize is virtual, and the derived part that answers it
  // is already gone.
  std::scoped_lock lock(GNodeViewSpecificDataManager::s_mutex);
  GNodeViewSpecificDataManager::takeOut(this);
  GNodeViewSpecificDataManager::unlock(this);
}

// The other one must be alone, since its links are overwritten. The old neighbour is relinked
// before m_next changes, or it could no longer be reached.
void GNodeViewSpecificData::listAddNext(GNodeViewSpecificData* other) {
  other->m_prev = this;
  other->m_next = m_next;
  m_next->m_prev = other;
  m_next = other;
}

void GNodeViewSpecificData::listAddPrev(GNodeViewSpecificData* other) { m_prev->listAddNext(other); }

void GNodeViewSpecificData::listRemove() {
  m_prev->m_next = m_next;
  m_next->m_prev = m_prev;
  m_prev = m_next = this;
}

void GNodeViewSpecificDataManager::add(GNode const* node) {
  GNodeViewSpecificData* const data = node ? node->getViewSpecificData() : nullptr;
  std::scoped_lock lock(s_mutex);
  if (!data || !data->m_node || isRegistered(data)) return;
  ++s_totalNumber;
  s_totalMemorySize += data->getMemorySize();
  // Right before the newest is also right after the oldest. Adding A, B and C gives C, B, A along
  // m_next, so C's m_prev is A, where free starts.
  if (s_pRoot) s_pRoot->listAddPrev(data);
  s_pRoot = data;
}

void GNodeViewSpecificDataManager::takeOut(GNodeViewSpecificData* data) {
  if (!isRegistered(data)) return;
  --s_totalNumber;
  // Has to come before listRemove, which makes m_next point back at the data itself.
  if (data == s_pRoot) s_pRoot = data->m_next == data ? nullptr : data->m_next;
  data->listRemove();
}

void GNodeViewSpecificDataManager::takeOffBooks(GNodeViewSpecificData* data, int line) {
  s_totalMemorySize -= data->getMemorySize();
  if (s_totalMemorySize < 0)
    dbgWarn(8, {"GraphUtil/GNodeViewSpecificData", line}, "Invalid view specific data allocation.");
  takeOut(data);
}

void GNodeViewSpecificDataManager::remove(GNodeViewSpecificData* data) {
  std::scoped_lock lock(s_mutex);
  if (!data || !isRegistered(data)) return;
  takeOffBooks(data, 60);
  // An empty ring must have a total of zero. A remainder is dropped with a warning, so it can't
  // distort later limits.
  if (!s_pRoot && std::exchange(s_totalMemorySize, 0) != 0)
    dbgWarn(8, {"GraphUtil/GNodeViewSpecificData", 71}, "Noon-zero size of view specific data.");
}

void GNodeViewSpecificDataManager::remove(GNode const* node) {
  if (node) remove(node->getViewSpecificData());
}

// Call it after the size has changed. Unlike add, it enforces the limit. With 510 MiB booked and a
// growth of 4, 514 reaches 512, so free is asked for 102.4 + 4 and aims at 403.6; with the growth
// added that makes 407.6, a fifth of the limit below 514. The data itself is spared, as its new
// size isn't in the total yet.
void GNodeViewSpecificDataManager::update(GNode const* node, int oldSize) {
  GNodeViewSpecificData* const data = node ? node->getViewSpecificData() : nullptr;
  std::scoped_lock lock(s_mutex);
  if (!data || !isRegistered(data)) return;
  std::int64_t const growth = std::int64_t(data->getMemorySize()) - oldSize;
  if (s_totalMemorySize + growth >= s_totalMemoryLimit) free(s_totalMemoryLimit / 5 + growth, data);
  s_totalMemorySize += growth;
}

void GNodeViewSpecificDataManager::lock(GNodeViewSpecificData* data) {
  std::scoped_lock lock(s_mutex);
  s_pLock = data;
}

void GNodeViewSpecificDataManager::unlock(GNodeViewSpecificData* data) {
  std::scoped_lock lock(s_mutex);
  // Another may have been locked since; that one keeps its protection.
  if (s_pLock == data) s_pLock = nullptr;
}

void GNodeViewSpecificDataManager::clear() { free(s_totalMemoryLimit, nullptr); }

// Goes from the oldest to the newest until the total is down to the target, passing over the
// exception and data with changes under way. It may therefore free less than the amount asked for.
int GNodeViewSpecificDataManager::free(std::int64_t amount, GNodeViewSpecificData* except) {
  std::scoped_lock lock(s_mutex);
  if (!s_pRoot) return 0;
  std::int64_t const target = s_totalMemorySize - amount;
  if (MultiThreadedScope::isActive()) {  // other threads may be using any of them
    // The lowest target wins: 400 MiB and then 300 leaves 300, which satisfies both requests.
    s_postponedSize = std::min(s_postponedSize, target);
    return 0;
  }
  int numFreed = 0;
  bool isNewest = false;
  for (GNodeViewSpecificData* data = s_pRoot->m_prev; !isNewest && s_totalMemorySize > target;) {
    // Noted before freeing, because taking out the newest changes s_pRoot and the loop would miss
    // its end.
    isNewest = data == s_pRoot;
    GNodeViewSpecificData* const newer = data->m_prev;
    if (data != except && data->m_numChanges == 0) {
      // The node and the neighbour are read beforehand, since the node destroys the data below.
      // The books come first too, as they need its size.
      GNode const* const node = data->m_node;
      takeOffBooks(data, 383);
      node->internalFreeViewSpecificData();
      ++numFreed;
    }
    data = newer;
  }
  if (!s_pRoot && std::exchange(s_totalMemorySize, 0) != 0)
    dbgWarn(5, {"GraphUtil/GNodeViewSpecificData", 391}, "None-zero size of view specific data.");
  return numFreed;
}

void GNodeViewSpecificDataManager::freePostponed() {
  std::scoped_lock lock(s_mutex);
  // The request stays noted for a later call.
  if (MultiThreadedScope::isActive()) return;
  std::int64_t const size = std::exchange(s_postponedSize, INT64_MAX);
  if (s_totalMemorySize > size) free(s_totalMemorySize - size, nullptr);
}

// Both codes aim at a total of zero, but only 3 spares the locked data. The answer is true when
// nothing was freed, also when free merely postponed the work.
bool GNodeViewSpecificDataHook::handleMemoryPressure(int code) {
  if (code != 3 && code != 4) return true;
  std::scoped_lock lock(GNodeViewSpecificDataManager::s_mutex);
  return GNodeViewSpecificDataManager::free(GNodeViewSpecificDataManager::s_totalMemorySize,
                                            code == 3 ? GNodeViewSpecificDataManager::s_pLock : nullptr) == 0;
}

void GNodeViewSpecificDataManager::open() { s_pMemHook = new GNodeViewSpecificDataHook; }
void GNodeViewSpecificDataManager::close() { s_pMemHook = nullptr; }

// The report
namespace {

struct Tally {
  std::int64_t size = 0;
  int number = 0;
  void add(int dataSize) {
    size += dataSize;
    ++number;
  }
};

double percent(double part, double whole) { return part * 100 / (whole != 0 ? whole : 1); }

constexpr char separator[] = "-----------------------------------\n";

// Sizes that agree in their first digit and their length belong together: 4000-4999.
struct SizeClasses {
  std::map<int, std::pair<std::int64_t, Tally>> classes;  // by the first size: the last one, and what there is
  void add(int size) {
    // For 4321 the step grows to 1000, so first is 4321 - 321 = 4000 and last 4999. A size of 0
    // keeps step 1 and gets the class 0-0. The step is 64 bits wide because the last size may
    // exceed int: 2,000,000,000 ends at 2,999,999,999.
    std::int64_t step = 1;
    while (size / step >= 10) step *= 10;
    int const first = int(size - size % step);
    auto& entry = classes[first];
    entry.first = first + step - 1;
    entry.second.add(size);
  }
  void print(char const* title, Tally const& all) const {
    dbgPrintf("%s%s%s", separator, title, separator);
    for (auto const& [first, entry] : classes)
      dbgPrintf("Size: %d-%lld (%.0lf%%)  Number: %d (%.0lf%%)\n", first, static_cast<long long>(entry.first),
                percent(double(entry.second.size), double(all.size)), entry.second.number,
                percent(entry.second.number, all.number));
  }
};

void printSurfaceType(int type) {
  static constexpr char const* names[] = {"UNDEFINED  ", "PLANE  ",     "CYLSURF  ",    "CONESURF  ",
                                          "SURFREV  ",   "RULEDSURF  ", "HERMITESURF  "};
  if (type >= 0 && type < int(std::size(names))) dbgPrintf("Type:  %s", names[type]);
  else {
    dbgWarn(8, {"GraphUtil/GNodeViewSpecificData", 308},
            "Unexpected surface type in GNodeViewSpecificDataManager::::dump");
    dbgPrintf("Type:  UNKNOWN(%d)  ", type);
  }
}

}

void GNodeViewSpecificDataManager::dump() {
  std::scoped_lock lock(s_mutex);
  if (!s_pRoot) return;

  Tally all, faces, edges;
  SizeClasses faceSizes, edgeSizes;
  std::map<int, Tally> surfaceTypes;
  GNodeViewSpecificData const* data = s_pRoot;
  // Once round the ring, from the newest to the oldest. The test comes last because the walk
  // starts at the root, which is also where it ends.
  do {
    int const size = data->getMemorySize();
    all.add(size);
    GNodeType const type = data->m_node->getGNodeType();
    if (type == GNodeType::GFace) {
      faces.add(size);
      faceSizes.add(size);
      surfaceTypes[static_cast<GFace const*>(data->m_node)->getSurfaceType()].add(size);
    } else if (type == GNodeType::GEdge) {
      edges.add(size);
      edgeSizes.add(size);
    }
    data = data->m_next;
  } while (data != s_pRoot);

  dbgPrintf("%sView Specific Data Memory Dump\n%sGNodeViewSpecificDataManager Dump\n", separator, separator);
  dbgPrintf("Total Memory Limit: %lld  Total Memory Size: %lld (%.0lf%%)  Total Number: %d\n",
            static_cast<long long>(s_totalMemoryLimit), static_cast<long long>(s_totalMemorySize),
            percent(double(s_totalMemorySize), double(s_totalMemoryLimit)), s_totalNumber);
  // These are measured now, those above are the booked ones. They can differ while data has a new
  // size that update hasn't been told of.
  dbgPrintf("%sGNodeViewSpecificData Dump\nTotal Memory Size: %lld  Total Number: %d\n", separator,
            static_cast<long long>(all.size), all.number);

  auto printKind = [](char const* name, Tally const& kind) {
    if (kind.number)
      dbgPrintf("%s Memory Size: %lld (%.0lf%%)  %s Number: %d (%.0lf%%)\n", name, static_cast<long long>(kind.size),
                percent(double(kind.size), double(s_totalMemorySize)), name, kind.number,
                percent(kind.number, s_totalNumber));
  };
  printKind("Face", faces);
  printKind("Edge", edges);
  printKind("Other", {(all.size ? all.size : 1) - faces.size - edges.size, all.number - faces.number - edges.number});

  if (faces.number) {
    faceSizes.print("Face memory Size - Number Dump\n", faces);
    dbgPrintf("%sSurface type - Memory Size Dump\n%s", separator, separator);
    for (auto const& [type, tally] : surfaceTypes) {
      printSurfaceType(type);
      dbgPrintf("Size: %lld (%.0lf%%)  Number: %d (%.0lf%%)\n", static_cast<long long>(tally.size),
                percent(double(tally.size), double(faces.size)), tally.number, percent(tally.number, faces.number));
    }
  }
  if (edges.number) edgeSizes.print("Edge memory Size - Number Dump\n", edges);
  dbgPrintf("%s", separator);
}
