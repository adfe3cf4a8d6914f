/*
 * Measures storing, reading and copying one shared tree. The stored-class definitions name the
 * members of each class, and the store and read calls work on trees of those classes. tree()
 * builds the tree on its first call and keeps it; storeBytes and readBytes call it before their
 * timed loops. Each benchmark ends with report(), which turns the time of a round into time per
 * object.
 */
#include "platform/objects/ObjectStore.h"
#include <benchmark/benchmark.h>
#include <malloc.h>

// A tree of 100,000 small objects: what it takes to store it, to read it and to copy it.

namespace {

struct Look {
  DECLARE_VALUE_CLASS(Look);
  int m_tag = -1, m_command = 0;
  ElementId m_category;
  std::uint32_t m_flags = 0;
};
class Node : public AObject {
public:
  DECLARE_RUNTIME_CLASS(Node);
  Look m_look;
};
class Line : public Node {
public:
  DECLARE_RUNTIME_CLASS(Line);
  double m_ends[2][3] = {};
  Node* m_group = nullptr;
};
class Group : public Node {
public:
  DECLARE_RUNTIME_CLASS(Group);
  OwnerArr<Node> m_nodes;
};

DEFINE_STORED_CLASS(Look) {
  list.version(12);
  list.member("m_tag", &Look::m_tag);
  list.member("m_controlCommand", &Look::m_command);
  list.member("m_categoryId", &Look::m_category);
  list.member("m_flags", &Look::m_flags);
  list.upgrade(11, [](Look& look) { look.m_flags &= ~1u; });
}
DEFINE_STORED_CLASS(Node) {
  list.base<AObject>();
  list.version(2);
  list.member("m_look", &Node::m_look);
}
DEFINE_STORED_CLASS(Line) {
  list.base<Node>();
  list.version(1);
  list.member("m_ends", &Line::m_ends);
  // The line does not own its group: the group owns the line through m_nodes, so this pointer back
  // is listed as a reference and not as a member.
  list.reference("m_group", &Line::m_group);
}
DEFINE_STORED_CLASS(Group) {
  list.base<Node>();
  list.version(1);
  list.member("m_nodes", &Group::m_nodes);
}

constexpr int count = 100000;

Group const& tree() {
  static Group const& root = []() -> Group& {
    Group* group = new Group;
    // i counts the objects made so far, from 1 for the root. A full child adds ten, itself and
    // nine lines; the 10,000th starts at 99,991 and gets only eight lines, which ends the tree at
    // exactly 100,000.
    for (int i = 1; i < count;) {
      Owner<Group> child(new Group);
      for (++i; i < count && child->m_nodes.size() < 9; ++i) {
        child->m_nodes.append(Owner(new Line));
        static_cast<Line&>(*child->m_nodes.back()).m_group = child.get();
      }
      group->m_nodes.append(std::move(child));
    }
    return *group;
  }();
  return root;
}

void report(benchmark::State& state) {
  // seconds an object
  state.counters["each"] =
      benchmark::Counter(count, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void storeBytes(benchmark::State& state) {
  auto const store = [] { return gfx::toBytes(gfx::storeObject(tree())).size(); };
  state.counters["bytes"] = double(store()) / count;  // an object
  for (auto _ : state) benchmark::DoNotOptimize(store());
  report(state);
}
void readBytes(benchmark::State& state) {
  Arr<unsigned char> const bytes = gfx::toBytes(gfx::storeObject(tree()));
  for (auto _ : state) {
    gfx::StoredData data;
    Owner<Group> group;
    // readObject runs only if the bytes were parsed. Both data and group are new in each round, so
    // their destruction is timed too.
    if (gfx::fromBytes(bytes, &data) != ErrNone || gfx::readObject(data, &group) != ErrNone)
      state.SkipWithError("not readable");
  }
  report(state);
}
void copyTree(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(copyObject(&tree()));
  report(state);
}

// Memory stays with the program between rounds. On a virtual machine its first use can cost ten times the work.
bool const keepsMemory = mallopt(M_TRIM_THRESHOLD, INT_MAX) && mallopt(M_MMAP_THRESHOLD, 32 << 20);

BENCHMARK(storeBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(readBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(copyTree)->Unit(benchmark::kMillisecond);

}
