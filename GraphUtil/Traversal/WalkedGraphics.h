#pragma once

class GNode;

namespace gfx {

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
