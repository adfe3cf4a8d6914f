#pragma once
#include "platform/foundation/Arr.h"

class AString;
class GText;
class GView;
enum TextFixedScreenSize : int;

// What a text gives back when it is no longer fitted to the screen
struct SavedGTextDims {
  double height = 0, width = 0, descent = 0, multiLineHeight = 0;
  Arr<double> sheetExtents;  // of the fragments
};

// Texts that keep their size on the screen have it while this lives: their sizes in the model are those for the view
// then. Scopes nest. One thread at a time may use the text.
class GTextDimsScope {
public:
  // force: also a text that keeps its size only as a control
  GTextDimsScope(GText* text, bool force, TextFixedScreenSize mode, GView const* view, AString const& face,
                 double fontSizeInPoints);
  ~GTextDimsScope();
  GTextDimsScope(GTextDimsScope const&) = delete;
private:
  GText* m_text;
  bool m_isChanged;
  SavedGTextDims m_saved;
};
