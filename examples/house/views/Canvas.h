#pragma once

struct CRect;

// The application's own side of a picture. The library never looks inside: it gets the addresses with GCanvasAlgo and
// GViewportAlgo, and hands them back.

class Canvas {
public:
  virtual void redraw(CRect const& area) = 0;  // on the drawing thread

protected:
  ~Canvas() = default;
};

class Viewport {};  // a part of the canvas that shows a view. We have one a canvas, and nothing to say about it
