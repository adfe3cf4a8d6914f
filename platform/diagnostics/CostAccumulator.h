#pragma once
#include <atomic>
#include <chrono>
#include <cstdint>

// Adds up the time that one kind of work takes, on all threads. Static objects.
class CostAccumulator {
public:
  constexpr explicit CostAccumulator(char const* name) : m_name(name) {}
  void add(std::chrono::nanoseconds time);

  // One journal comment an account with hits: "Journal Timer: GCurve::Dump used %f seconds averaging %f seconds/hit for
  // %d hits."
  static void reportAll();

  class Scope {  // books the time from its construction to its end
  public:
    explicit Scope(CostAccumulator& account) : m_account(account) {}
    ~Scope() { m_account.add(std::chrono::steady_clock::now() - m_start); }
    Scope(Scope const&) = delete;
  private:
    CostAccumulator& m_account;
    std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
  };

private:
  char const* m_name;
  std::atomic<std::int64_t> m_nanoseconds{0};
  std::atomic<int> m_hits{0};
  CostAccumulator* m_next = nullptr;  // an account enters the list with its first hit
};
