#pragma once
#include <atomic>
#include <span>
#include <vector>

namespace DebugModes {

class DebugMode {
public:
  constexpr DebugMode(char const* name, int category, char const* description)
    : m_name(name), m_description(description), m_category(category) {}
  DebugMode(DebugMode const&) = delete;
  char const* getName() const { return m_name; }
  int getCategory() const { return m_category; }                      // 0 to 5
  char const* getDescription() const { return m_description; }        // may be empty
  bool isOn() const { return m_on.load(std::memory_order_relaxed); }  // any thread, also while libraries load
  void set(bool on) { m_on.store(on, std::memory_order_relaxed); }
private:
  char const* m_name;
  char const* m_description;
  int m_category;
  std::atomic<bool> m_on{false};
};

extern DebugMode StableAllocationSequence;  // on: nothing opens in the background
extern DebugMode useMTextHeight;            // on: text heights are measured on the capital M
extern DebugMode nullGLineDirVecWarning;    // on: no warning about lines with a zero direction

}

namespace gfx {

// Enters a library's modes in the list, in this order. One static object a library.
struct DebugModeTable {
  explicit DebugModeTable(std::span<DebugModes::DebugMode* const> modes);
};

std::vector<DebugModes::DebugMode*> debugModes();  // all, for menus and for tests that look one up by name

}
