#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Journal.h"

namespace {
constinit std::atomic<CostAccumulator*> s_first{nullptr};
}

void CostAccumulator::add(std::chrono::nanoseconds time) {
  m_nanoseconds.fetch_add(time.count(), std::memory_order_relaxed);
  if (m_hits.fetch_add(1, std::memory_order_relaxed) > 0) return;
  m_next = s_first.load(std::memory_order_relaxed);
  while (!s_first.compare_exchange_weak(m_next, this, std::memory_order_release, std::memory_order_relaxed)) {}
}

void CostAccumulator::reportAll() {
  for (CostAccumulator const* account = s_first.load(std::memory_order_acquire); account; account = account->m_next) {
    double const seconds = double(account->m_nanoseconds.load(std::memory_order_relaxed)) * 1e-9;
    int const hits = account->m_hits.load(std::memory_order_relaxed);
    JournalData::fyiComment("Journal Timer: %s used %f seconds averaging %f seconds/hit for %d hits.", account->m_name,
                            seconds, seconds / hits, hits);
  }
}
