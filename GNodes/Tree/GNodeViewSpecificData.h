#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Owner.h"
#include "platform/services/MemoryPressure.h"
#include <atomic>
#include <cstdint>
#include <mutex>

class GNode;

// Data of one node that depends on how it is drawn and is dear to compute: facets, silhouettes, statistics. The node
// owns it, and the manager below may have it destroyed whenever memory runs short, except between the node's
// allocViewSpecificData and updateViewSpecificData.
class GNodeViewSpecificData {
public:
  CLASS_ALLOCATION;
  explicit GNodeViewSpecificData(GNode const* node);
  GNodeViewSpecificData(GNodeViewSpecificData const&) = delete;
  virtual ~GNodeViewSpecificData();
  virtual int getMemorySize() const = 0;  // bytes it accounts for
protected:
  GNode const* getGNode() const { return m_node; }
private:
  friend class GNode;
  friend class GNodeViewSpecificDataManager;
  template<class Data> friend class ViewSpecificDataScope;
  void listAddNext(GNodeViewSpecificData* other);  // links other in right after this one
  void listAddPrev(GNodeViewSpecificData* other);  // right before
  void listRemove();

  GNodeViewSpecificData* m_next = this;  // the manager's ring; only itself while it isn't registered
  GNodeViewSpecificData* m_prev = this;
  GNode const* m_node;
  int m_numChanges = 0;  // under way; 0: it may be freed
  // Held by ViewSpecificDataScope. Whoever computes the data may need what is there already.
  std::recursive_mutex m_mutex;
  int m_numScopes = 0;  // of the thread that holds it
};

class GNodeViewSpecificDataHook : public Hook {
public:
  bool handleMemoryPressure(int code) override;
};

// Keeps the books of all view data in the process. When they grow beyond the budget, the oldest go first.
// Any thread may register and change data; what is to be freed while several threads draw waits for their end.
class GNodeViewSpecificDataManager {
public:
  static void add(GNode const* node);               // registers the node's data, if it has any
  static void remove(GNodeViewSpecificData* data);  // takes it off the books. Null, or not on them: nothing
  static void remove(GNode const* node);
  static void update(GNode const* node, int oldSize);  // the node's data had oldSize before; may free that of others
  static void lock(GNodeViewSpecificData* data);       // the one in use, which mild memory pressure spares
  static void unlock(GNodeViewSpecificData* data);
  static void clear();          // frees all
  static void freePostponed();  // for who has drawn with several threads

  static void open();  // from now on the host may ask for memory back
  static void close();
  static void dump();  // statistics, as debug output

  static void incNumFacetings() { ++s_numFacetings; }
  static int getNumFacetings() { return s_numFacetings; }
  static void clearNumFacetings() { s_numFacetings = 0; }
  static void incNumSilhouetteCalculations() { ++s_numSilhouetteCalculations; }
  static int getNumSilhouetteCalculations() { return s_numSilhouetteCalculations; }
  static void clearNumSilhouetteCalculations() { s_numSilhouetteCalculations = 0; }
  static void incNumPolymeshSilhouetteCalculations() { ++s_numPolymeshSilhouetteCalculations; }
  static int getNumPolymeshSilhouetteCalculations() { return s_numPolymeshSilhouetteCalculations; }
  static void clearNumPolymeshSilhouetteCalculations() { s_numPolymeshSilhouetteCalculations = 0; }

  static std::int64_t s_totalMemoryLimit;  // bytes, 512 MiB
  static std::int64_t s_totalMemorySize;
  static int s_totalNumber;
  static std::atomic<int> s_numFacetings, s_numSilhouetteCalculations, s_numPolymeshSilhouetteCalculations;

private:
  friend class GNode;
  friend class GNodeViewSpecificData;
  friend class GNodeViewSpecificDataHook;
  template<class Data> friend class ViewSpecificDataScope;
  static int free(std::int64_t amount, GNodeViewSpecificData* except);  // answers how many
  static bool isRegistered(GNodeViewSpecificData const* data) { return data == s_pRoot || data->m_next != data; }
  static void takeOut(GNodeViewSpecificData* data);                 // of the ring
  static void takeOffBooks(GNodeViewSpecificData* data, int line);  // the line of its warning

  static std::recursive_mutex s_mutex;    // guards all that follows, the totals, and the making of data
  static GNodeViewSpecificData* s_pRoot;  // the newest; before it in the ring comes the oldest
  static GNodeViewSpecificData* s_pLock;
  static std::int64_t s_postponedSize;  // that the total is to shrink to
  static Owner<GNodeViewSpecificDataHook> s_pMemHook;
};
