#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Spans.h"
#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

// All that speaks to OpenGL. There is one device a process, opened on first use and never closed. A thread holds it
// only while it draws a queue, so a picture may go on on another thread.

bool isGlDeviceUsable();  // false: there is no driver, or it lacks what is needed
bool makePixelTests();    // by the device. False: its driver can't

struct GlVertex {
  float x, y, z, w;     // in clip coordinates: on the screen they lie between -w and w
  std::uint32_t color;  // as a pixel of our images, 0xTTRRGGBB
  float moved[2] = {};  // away from its line or point, in pixels to the right and up
  struct LineDepth {    // or the point's, between 0 and 1
    float nearest = 0;
    float plane[3] = {};  // its growth by pixel to the right and up, and what it is at the lower left corner
  } lineDepth = {};
};

// How triangles are drawn. Neighbours with equal states are drawn in one go.
struct GlState {
  enum Kind {
    Surface,
    Line,        // or a point, or a text: wins where it lies on a surface
    Area,        // the same, but lines win on it
    ShadowSide,  // changes the count of shadows and nothing else
    Shade,       // touches only what lies in shadows that were counted since the last shade
    Darkness,    // what the shade looks like. This and the next lie on all but texts
    Dusk         // a share of it. `moved` holds the corner's weight, and before it the share, times the weight
  };
  Kind kind = Surface;
  CRect clip;  // in pixels, rows from the top. Empty: the whole picture
  GZBufferAttrRenderNode attributes;
  bool blends = false;  // by the transparency in the colours
  float depthRange[2] = {0, 1};
  int clipPlanes = -1;  // a set of the frame, or none

  bool operator==(GlState const& other) const {
    return clip == other.clip && attributes.equals(other.attributes) && blends == other.blends &&
           std::equal(depthRange, depthRange + 2, other.depthRange) && kind == other.kind &&
           clipPlanes == other.clipPlanes;
  }
};

// What a picture is drawn into
struct GlBuffers {
  CSize m_size;
  int m_numSamples = 0;             // of a pixel; 0: no antialiasing
  unsigned m_framebuffers[2] = {};  // that is drawn into, and that is read: the same without antialiasing
  unsigned m_buffers[3] = {};       // colour, depth and stencil; colour to be read
  unsigned m_surfaces = 0;          // a copy of their depth, for what lies on them to be tested against
  unsigned m_shadows = 0;           // a copy with lines, too. Its stencil counts the shadows that each pixel lies in
};

// A picture that is being drawn: colours, depth, stencil, and a queue of triangles.
class GlFrame : GlBuffers {
public:
  // Begins with what is in the picture, which is borrowed and has 32 bits a pixel. Depth is 1, stencil 0
  GlFrame(CBitmap* picture, bool antialiasing);
  GlFrame(GlFrame const&) = delete;
  ~GlFrame();
  int getWidth() const { return m_picture->width; }
  int getHeight() const { return m_picture->height; }

  // Room for corners and triangles, to be filled at once. Corners are counted from `first` on.
  struct Room {
    GlVertex* vertices;
    std::uint32_t* corners;
    std::uint32_t first;
  };
  Room add(GlState const& state, int numVertices, int numTriangles);
  // How far away a text or an image is, between 0 and 1
  struct PixelDepth {
    double middle = 0, nearest = middle, farthest = middle;
    XYZ plane = {0, 0, middle};  // where it lies. z: in the middle of the picture; x and y: how much farther away the
                                 // right and the upper border are
    double find(double x, double y) const { return plane.dot(XYZ(x, y, 1)); }  // there. The borders are at -1 and 1
    // Two opposite corners: x, y, depth and 1, all times w. They may lie behind the eye, so nobody has divided them.
    std::array<double, 4> ends[2] = {};
  };
  // Their colours are what they add to what shines through them.
  void add(GlState const& state, CBitmap pixels, CRect const& place, PixelDepth const& depth);

  // A part of an image. It stays on the device for the next pictures.
  struct Image {
    std::size_t content = 0;  // a number that other contents don't have
    int reduction = 1;        // so many pixels became one, along each side
    std::size_t numPixels = 0;
    bool isOpaque = false;
    unsigned texture = 0;  // there is none
  };
  static Image findImage(std::size_t content, int reduction);  // or a finer one
  static Image addImage(std::size_t content, int reduction, CBitmap pixels);
  // Two upper corners and two lower ones, with their places in the image, from 0 to 1, as `moved`. A clear colour shows
  // the image, another one is seen in its place.
  using ImageCorners = std::array<GlVertex, 4>;
  void add(GlState const& state, Image const& image, CRect const& place, PixelDepth const& depth,
           ImageCorners const& corners);

  // Planes in clip coordinates: what lies at (x, y, z, w) is seen where ax + by + cz + dw isn't below 0. Answers the
  // set's number, for GlState.
  using Plane = std::array<double, 4>;
  int addClipPlanes(std::vector<Plane> planes);
  std::span<Plane const> getClipPlanes(int set) const {
    return set < 0 ? std::span<Plane const>() : std::span<Plane const>(m_clipPlanes[set]);
  }

  void crop(gfx::Runs pixels) { m_cropRegion = std::move(pixels); }  // no others of the picture change

  void draw();         // the queue
  bool drawVisible();  // the same; false: nothing of it passed the tests
  // Draws the queue, and brings that part of the picture up to date.
  void store(CRect const& rect);
  // The same while surfaces are still to come. Does nothing where that would take more than a tenth of the time.
  void storeUnfinished(CRect const& rect);

private:
  struct Pixels {
    CRect place;
    PixelDepth depth;
    std::vector<std::uint32_t> colors;  // as OpenGL has them: from the lowest row on
    unsigned image = 0;                 // in place of colours
    ImageCorners corners = {};
    bool isBehind(Pixels const& image) const;  // a text
  };
  struct Batch {
    GlState state;
    std::uint32_t numCorners = 0;
    std::shared_ptr<Pixels const> pixels = {};  // in place of triangles
  };
  static bool hasMixingPixels(Batch const& batch) { return batch.pixels && batch.state.blends; }
  static bool isText(Batch const& batch) { return batch.pixels && batch.state.kind == GlState::Line; }
  struct Queue {
    std::vector<GlVertex> vertices;
    std::vector<std::uint32_t> corners;
    std::vector<Batch> batches;
    Room add(GlState const& state, int numVertices, int numTriangles);
    void putPixelsLast();
    void clear();
  };
  void makeBuffers();  // throws when the driver can't
  bool tryBuffers();
  bool makeCopy(unsigned* copy);  // of depth and stencil
  void deleteBuffers();
  void draw(Queue& queue);
  void useClipPlanes(int set);
  void add(Batch const& pixels);
  void drawPixels(Pixels const& pixels, GlState const& state);
  void prepareFor(Batch const& batch);
  void copyDepth(unsigned copy);
  void drawIntoShadows(bool on);
  static bool waits(GlState const& state);         // a line or an area, for surfaces
  static bool mayPassLines(GlState const& state);  // a surface
  void settleLines(bool textsWait = false);        // what comes next has to come after them
  std::uint8_t* findPixels(CRect const& rect) { return m_picture->row(rect.bottom - 1) + std::size_t(rect.left) * 4; }

  CBitmap* m_picture;
  unsigned m_queueBuffers[2] = {};
  Queue m_queue;
  std::vector<Queue> m_lines{1};  // that wait
  bool m_drawsIntoShadows = false, m_hasShadows = false, m_hasGlassyLines = false;
  bool m_hasNewSurfaces = true;                                 // since they were copied
  std::uint32_t m_unfinishedEnd = 0, m_unfinishedDuration = 0;  // of the last storeUnfinished, in milliseconds
  std::vector<std::vector<Plane>> m_clipPlanes;
  std::optional<gfx::Runs> m_cropRegion;
};
