#pragma once

class GNode;

// Symbols and arrays repeat graphics, and may stand in each other. With a few wrong ids or counts, a small file asks
// for more work than anybody waits for, and for more depth than the stack has. So whatever a thread does for one
// element shares one budget: the nodes that it visits, the places of arrays, and the recorded commands that it replays.
// What the element itself holds is free: a file has to be as large.
namespace gfx {

// These limits lie far beyond what real elements need
inline constexpr int deepestWalk = 2000;    // nodes and recordings inside each other
extern int longestWalk;                     // nodes and commands in symbols. Tests lower it, to reach it soon
inline constexpr int workOfRepeating = 50;  // what a symbol, or place of an array, counts besides its contents

// Stands on the stack while one of them is dealt with.
class WalkLevel {
public:
  enum Of { Node, Graphics };  // graphics: of an element or symbol, or a place of an array. The outermost are free
  explicit WalkLevel(Of what = Node, int work = 1);
  ~WalkLevel();
  WalkLevel(WalkLevel const&) = delete;
  bool isTooFar() const { return m_isTooFar; }  // reported already: what was to be done is left out
private:
  bool const m_isGraphics;
  bool m_isTooFar;
};

// For nodes and commands that take far longer than others. It is the next level that finds that it is too far.
void addWork(int work);

// Stands on the stack while an element is drawn. One in a linked model gets a budget of its own, but for the depth.
class ElementWalk {
public:
  ElementWalk();
  ~ElementWalk();
  ElementWalk(ElementWalk const&) = delete;
private:
  int const m_outerWork, m_outerGraphics;
};

// Stands on the stack while something is in the graphics of an element or symbol. Wrong ids in stored data can put a
// symbol into itself; whoever asks doesn't enter it a second time. Each kind of walker goes by a key of its own: one
// may well measure what another is drawing. And one that comes to a symbol may start another of its kind there.
class WalkedGraphics {
public:
  WalkedGraphics(GNode const& graphics, void const* walker, bool startsHere = false);
  ~WalkedGraphics();
  WalkedGraphics(WalkedGraphics const&) = delete;
  bool isInsideItself() const { return m_isInsideItself; }  // reported already
private:
  GNode const* m_graphics;
  void const* m_walker;
  bool m_startsHere;
  WalkedGraphics const* m_outer;
  bool m_isInsideItself = false;
};

}
