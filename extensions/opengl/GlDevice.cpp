#include "extensions/opengl/GlDevice.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Display/GDisplayManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/threads/MessageLoop.h"
#include <EGL/egl.h>
#include <EGL/eglext.h>
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <iterator>
#include <mutex>
#include <stdexcept>
#include <string>
#include <unistd.h>
#include <utility>

static void drawTinyPictures();

// The device

namespace {

// The one that draws without a graphics card
EGLDisplay findSoftwareDisplay() {
  auto const queryDevices = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(eglGetProcAddress("eglQueryDevicesEXT"));
  auto const queryString =
      reinterpret_cast<PFNEGLQUERYDEVICESTRINGEXTPROC>(eglGetProcAddress("eglQueryDeviceStringEXT"));
  EGLDeviceEXT devices[16];
  EGLint numDevices = 0;
  if (queryDevices && queryString) queryDevices(std::size(devices), devices, &numDevices);
  for (EGLDeviceEXT const device : std::span(devices, numDevices))
    if (char const* const extensions = queryString(device, EGL_EXTENSIONS))
      if (std::strstr(extensions, "EGL_MESA_device_software"))
        return eglGetPlatformDisplay(EGL_PLATFORM_DEVICE_EXT, device, nullptr);
  return EGL_NO_DISPLAY;
}

struct Device {
  EGLDisplay display = EGL_NO_DISPLAY;
  EGLContext context = EGL_NO_CONTEXT;
  std::recursive_mutex lock;  // held by who draws, also when that ends the program

  Device() {
    std::string problem;
    if (!DebugModes::GfxUseSoftwareRasterizer.isOn() && !GDisplayManager::getUseSoftwareRasterizer())
      problem = open(eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr));
    if (context == EGL_NO_CONTEXT) problem = open(findSoftwareDisplay());  // an old card does less than none
    if (!problem.empty()) dbgWarn(5, "extensions/GlDevice", "%s: views with depth can't be drawn.", problem.c_str());
  }

  // Answers what is wrong with the driver. Then there is no context.
  std::string open(EGLDisplay newDisplay) {
    display = newDisplay;
    if (eglInitialize(display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_API))
      context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, nullptr);
    if (context == EGL_NO_CONTEXT) return "There is no OpenGL driver";
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context);
    std::string const problem = findProblem();
    // Drivers make much of what they draw with for the first picture. At the end of the program it has to go after the
    // handler in device(), so it is made before that.
    if (problem.empty()) drawTinyPictures();
    eglReleaseThread();
    if (!problem.empty()) eglDestroyContext(display, std::exchange(context, EGL_NO_CONTEXT));
    return problem;
  }

  static std::string findProblem() {
    if (!makePixelTests()) return "The driver lacks OpenGL 4.0 with its compatibility profile";
    // What is used of later versions. Drivers that have those name it, too.
    std::string const extensions = reinterpret_cast<char const*>(glGetString(GL_EXTENSIONS));
    for (char const* const name : {"GL_ARB_texture_storage", "GL_ARB_copy_image", "GL_ARB_stencil_texturing"})
      if (extensions.find(name) == std::string::npos) return std::string("The driver lacks OpenGL 4.3 or ") + name;
    return {};
  }
};

Device& device() {
  static Device& device = *new Device;  // for as long as the process lives: drivers report leaks when they are closed
  // At its end drivers clear up, though a picture may be half drawn. Without a context the commands for the rest do
  // nothing. A child process waits for nobody: it has none of the threads that may hold the lock.
  static pid_t const owner = getpid();
  [[maybe_unused]] static int const registered = std::atexit([] {
    if (getpid() != owner) return;
    std::lock_guard const guard(device.lock);
    device.context = EGL_NO_CONTEXT;
  });
  return device;
}

// The calling thread has the device to itself.
class Held {
public:
  Held() : m_guard(device().lock) {
    eglBindAPI(EGL_OPENGL_API);
    eglMakeCurrent(device().display, EGL_NO_SURFACE, EGL_NO_SURFACE, device().context);
  }
  ~Held() { eglReleaseThread(); }
private:
  std::lock_guard<std::recursive_mutex> m_guard;
};

}

bool isGlDeviceUsable() { return device().context != EGL_NO_CONTEXT; }

// States

namespace {

// The codes of z-buffer attributes
constexpr GLenum depthFunctions[] = {GL_LESS, GL_LEQUAL, GL_EQUAL, GL_GREATER, GL_ALWAYS};
constexpr GLenum stencilFunctions[] = {GL_NEVER,  GL_LESS,  GL_LEQUAL,   GL_GREATER,
                                       GL_GEQUAL, GL_EQUAL, GL_NOTEQUAL, GL_ALWAYS};
constexpr GLenum stencilOperations[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR_WRAP, GL_DECR_WRAP, GL_INVERT};

template<std::size_t n> GLenum decode(GLenum const (&table)[n], int code, GLenum otherwise) {
  return code >= 0 && code < int(n) ? table[code] : otherwise;
}
void enable(GLenum capability, bool on) { (on ? glEnable : glDisable)(capability); }

void applyStencil(GZBufferAttrRenderNode const& attributes) {
  enable(GL_STENCIL_TEST, attributes.getEnableStencilTest());
  unsigned reference, mask;
  GLenum const function = decode(stencilFunctions, attributes.getStencilFunction(&reference, &mask), GL_ALWAYS);
  glStencilFunc(function, GLint(reference), mask);
  glStencilMask(attributes.getStencilMask());
  GStencilOperation depthFail, depthPass;
  GStencilOperation const fail = attributes.getStencilOperation(&depthFail, &depthPass);
  glStencilOp(decode(stencilOperations, fail, GL_KEEP), decode(stencilOperations, depthFail, GL_KEEP),
              decode(stencilOperations, depthPass, GL_KEEP));
}

void apply(GlState const& state, int height) {
  enable(GL_SCISSOR_TEST, !state.clip.IsRectEmpty());
  if (!state.clip.IsRectEmpty())
    glScissor(state.clip.left, height - state.clip.bottom, state.clip.Width(), state.clip.Height());
  GZBufferAttrRenderNode const& attributes = state.attributes;
  // without the test nothing would write depth
  enable(GL_DEPTH_TEST, attributes.getEnableDepthTest() || attributes.getEnableDepthMask());
  glDepthFunc(attributes.getEnableDepthTest() ? decode(depthFunctions, attributes.getDepthFunction(), GL_LEQUAL)
                                              : GL_ALWAYS);
  glDepthMask(attributes.getEnableDepthMask());
  glDepthRange(state.depthRange[0], state.depthRange[1]);
  bool const color = attributes.getEnableColorMask();
  glColorMask(color, color, color, attributes.getEnableAlphaMask());
  enable(GL_CULL_FACE, attributes.getEnableCullFace());
  glFrontFace(attributes.getFrontFaceOrientation() ? GL_CW : GL_CCW);
  enable(GL_BLEND, state.blends);
  // Behind the surfaces that they lie on: roundings differ. Corners move to the next 256th of a pixel, which counts
  // more the steeper a surface is.
  enable(GL_POLYGON_OFFSET_FILL, state.kind == GlState::ShadowSide);
  glPolygonOffset(1.0f / 256, 3);
  applyStencil(attributes);
}

}

// Frames

// Two, of a pixel each
static void drawTinyPictures() {
  unsigned framebuffer, buffer;
  glGenFramebuffers(1, &framebuffer);
  glGenRenderbuffers(1, &buffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glBindRenderbuffer(GL_RENDERBUFFER, buffer);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, 1, 1);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffer);
  glViewport(0, 0, 1, 1);
  apply(GlState(), 1);
  for (int i = 0; i < 2; ++i) {
    glClear(GL_COLOR_BUFFER_BIT);
    glRectf(-1, -1, 1, 1);
    glFlush();
  }
  glDeleteRenderbuffers(1, &buffer);
  glDeleteFramebuffers(1, &framebuffer);
}

void GlFrame::makeBuffers() {
  for (int const numSamples : {m_numSamples, 0}) {  // pictures too large for smooth edges do without them
    m_numSamples = numSamples;
    if (tryBuffers()) return;
    deleteBuffers();
  }
  dbgWarn(8, "extensions/GlDevice", "No picture of %d x %d pixels can be drawn.", getWidth(), getHeight());
  throw std::length_error("The picture is too large.");
}

// Makes buffers for colours, and for depth and stencil, and attaches them. False: the driver has no room
static bool attachBuffers(unsigned framebuffer, std::span<unsigned> buffers, CSize size, int numSamples) {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glGenRenderbuffers(GLsizei(buffers.size()), buffers.data());
  for (std::size_t i = 0; i < buffers.size(); ++i) {
    glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, numSamples, i ? GL_DEPTH24_STENCIL8 : GL_RGBA8, size.cx, size.cy);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, i ? GL_DEPTH_STENCIL_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER,
                              buffers[i]);
  }
  return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

bool GlFrame::tryBuffers() {
  std::span const buffers(m_buffers);
  glGenFramebuffers(m_numSamples ? 2 : 1, m_framebuffers);
  if (!attachBuffers(m_framebuffers[0], buffers.first(2), m_size, m_numSamples)) return false;
  if (!makeCopy(&m_surfaces) || !makeCopy(&m_shadows)) return false;
  if (m_numSamples) return attachBuffers(m_framebuffers[1], buffers.last(1), m_size, 0);
  m_framebuffers[1] = m_framebuffers[0];
  return true;
}

void GlFrame::deleteBuffers() {
  if (!m_buffers[0]) return;
  glDeleteFramebuffers(2, m_framebuffers);
  glDeleteRenderbuffers(3, m_buffers);
  for (unsigned const copy : {m_surfaces, m_shadows}) glDeleteTextures(1, &copy);
  static_cast<GlBuffers&>(*this) = GlBuffers{m_size, m_numSamples};
  drawTinyPictures();  // the driver keeps the buffers of the last two pictures that it drew, deleted or not
}

// Those of the last picture, for the next one of its size: most pictures are drawn in less time than new ones take.
// Large ones are kept from the second picture of their size on: windows are drawn again and again, huge prints once.
// The device's lock guards them.
static GlBuffers spareBuffers;
static CSize lastSize;

// Images of all pictures; what was used last comes first. None goes while a picture is drawn that may show it. The
// device's lock guards them, too. Never destroyed: a picture may be half drawn when the program ends.
static std::vector<GlFrame::Image>& images = *new std::vector<GlFrame::Image>;
static int numFrames = 0;

GlFrame::GlFrame(CBitmap* picture, bool antialiasing) : m_picture(picture) {
  Held const held;
  m_size = {getWidth(), getHeight()};
  if (antialiasing) {
    glGetIntegerv(GL_MAX_SAMPLES, &m_numSamples);
    m_numSamples = std::min(m_numSamples, 4);
  }
  if (m_size == spareBuffers.m_size && m_numSamples == spareBuffers.m_numSamples)
    static_cast<GlBuffers&>(*this) = std::exchange(spareBuffers, {});
  else makeBuffers();
  ++numFrames;
  glGenBuffers(2, m_queueBuffers);

  glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffers[0]);
  glDisable(GL_SCISSOR_TEST);
  glDepthMask(true);
  glStencilMask(0xFF);
  glClearDepth(1);
  glClearStencil(0);
  glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
  for (GLenum const test : {GL_DEPTH_TEST, GL_STENCIL_TEST, GL_BLEND}) glDisable(test);
  glColorMask(true, true, true, true);
  glViewport(0, 0, getWidth(), getHeight());
  CRect const whole{0, 0, getWidth(), getHeight()};
  // Of pictures that are drawn as a whole the driver keeps copies, so this goes in two parts.
  int const middle = getWidth() / 2;
  glPixelStorei(GL_UNPACK_ROW_LENGTH, getWidth());
  for (auto const& [left, right] : {std::pair(0, middle), {middle, getWidth()}}) {
    glWindowPos2i(left, 0);
    glDrawPixels(right - left, getHeight(), GL_BGRA, GL_UNSIGNED_BYTE, findPixels(whole) + std::size_t(left) * 4);
  }
}

GlFrame::~GlFrame() {
  Held const held;
  glDeleteBuffers(2, m_queueBuffers);
  if (--numFrames == 0) {
    std::size_t room = 100'000'000;  // pixels
    std::erase_if(images, [&](Image const& image) {
      bool const fits = image.numPixels <= room;
      if (fits) room -= image.numPixels;
      else glDeleteTextures(1, &image.texture);
      return !fits;
    });
  }
  constexpr std::int64_t mostSamples = 10'000'000;  // of 16 bytes
  bool const isLarge = std::int64_t(getWidth()) * getHeight() * std::max(m_numSamples, 1) > mostSamples;
  bool const isRepeated = std::exchange(lastSize, m_size) == m_size;
  if (!isLarge || isRepeated) std::swap(static_cast<GlBuffers&>(*this), spareBuffers);
  deleteBuffers();
}

GlFrame::Room GlFrame::Queue::add(GlState const& state, int numVertices, int numTriangles) {
  if (batches.empty() || batches.back().pixels || batches.back().state != state) batches.push_back({state});
  batches.back().numCorners += 3 * numTriangles;
  std::size_t const firstVertex = vertices.size(), firstCorner = corners.size();
  vertices.resize(firstVertex + numVertices);
  corners.resize(firstCorner + 3 * std::size_t(numTriangles));
  return {vertices.data() + firstVertex, corners.data() + firstCorner, std::uint32_t(firstVertex)};
}

bool GlFrame::Pixels::isBehind(Pixels const& image) const {
  constexpr double noise = 4e-7;
  double distance = 0;  // of its middle from the image's plane
  for (auto const& [x, y, z, w] : depth.ends) distance += z - image.depth.plane.dot(XYZ(x, y, w)) - noise * w;
  return distance > 0 && CRect().IntersectRect(place, image.place);
}

// From behind to the front: what lets something through mixes with all that lies behind it. Images are large, and texts
// lie on their far half, too. So these come last, or first if they are behind an image.
void GlFrame::Queue::putPixelsLast() {
  auto const pixels = std::ranges::stable_partition(batches, std::not_fn(hasMixingPixels));
  std::ranges::stable_sort(pixels, std::greater(), [](Batch const& batch) { return batch.pixels->depth.middle; });
  std::vector<Batch> images;
  std::ranges::copy_if(pixels, std::back_inserter(images), std::not_fn(isText));
  auto const others = std::ranges::stable_partition(pixels, [&](Batch const& batch) {
    auto const hides = [&](Batch const& image) { return batch.pixels->isBehind(*image.pixels); };
    return isText(batch) && std::ranges::any_of(images, hides);
  });
  std::ranges::stable_partition(others, std::not_fn(isText));
}

void GlFrame::Queue::clear() {
  vertices.clear();
  corners.clear();
  batches.clear();
}

// Lines that let something through do it once, however many lie there: surfaces in between don't part them any more.
static constexpr gfx::StencilSetting onlyOnce = {0x10, 0x10, 0x10, Stencil_NotEqual, StencilOp_Replace};

GlFrame::Room GlFrame::add(GlState const& state, int numVertices, int numTriangles) {
  constexpr std::size_t longQueue = 1 << 20, manyQueues = 8;
  auto const isFull = [&](Queue const& queue) { return queue.vertices.size() + numVertices > longQueue; };
  if (waits(state)) {
    if (isFull(m_lines.back()) && m_lines.size() == manyQueues) settleLines(/*textsWait=*/true);
    if (isFull(m_lines.back())) {  // pixels wait for the lines to come, too
      std::vector<Batch> pixels;
      std::ranges::copy_if(m_lines.back().batches, std::back_inserter(pixels), hasMixingPixels);
      std::erase_if(m_lines.back().batches, hasMixingPixels);
      m_lines.emplace_back().batches = std::move(pixels);
    }
    if (!state.blends) return m_lines.back().add(state, numVertices, numTriangles);
    m_hasGlassyLines = true;
    GlState once = state;
    onlyOnce.applyTo(&once.attributes);
    return m_lines.back().add(once, numVertices, numTriangles);
  }
  bool const isSeen = state.attributes.getEnableColorMask() || state.attributes.getEnableDepthMask();
  if (!mayPassLines(state)) settleLines(/*textsWait=*/!isSeen || state.kind >= GlState::Darkness);
  if (isFull(m_queue)) {
    Held const held;
    draw(m_queue);
  }
  return m_queue.add(state, numVertices, numTriangles);
}

void GlFrame::add(GlState const& state, CBitmap pixels, CRect const& place, PixelDepth const& depth) {
  // Only the part with something in it is kept: the boxes of texts have room on all sides.
  CRect part{pixels.width, pixels.height, 0, 0};
  for (int y = 0; y < pixels.height; ++y) {
    auto const* const row = reinterpret_cast<std::uint32_t const*>(pixels.row(y));
    for (int x = 0; x < pixels.width; ++x)
      if (row[x] < 0xFF000000)
        part = {std::min(part.left, x), std::min(part.top, y), std::max(part.right, x + 1), y + 1};
  }
  if (part.IsRectEmpty()) return;
  auto const patch = std::make_shared<Pixels>(Pixels{part, depth, {}});
  patch->place.OffsetRect(place.left, place.top);
  patch->colors.reserve(std::size_t(part.Width()) * part.Height());
  pixels.forEachPixel(part, [&](std::uint32_t pixel) { patch->colors.push_back(pixel); });
  add({state, 0, patch});
}
void GlFrame::add(Batch const& pixels) {
  if (!waits(pixels.state)) settleLines();
  (waits(pixels.state) ? m_lines.back() : m_queue).batches.push_back(pixels);
}

static unsigned makeTexture(int width, int height, void const* colors, bool isImage) {
  unsigned texture = 0;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  for (GLenum const filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
  for (GLenum const wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})  // drivers reach half a pixel beyond the rectangle
    glTexParameteri(GL_TEXTURE_2D, wrap, isImage ? GL_CLAMP_TO_EDGE : GL_CLAMP_TO_BORDER);
  constexpr float nothing[] = {0, 0, 0, 1};
  glTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_BORDER_COLOR, nothing);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_BGRA, GL_UNSIGNED_BYTE, colors);
  if (isImage) {
    glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  }
  return texture;
}

GlFrame::Image GlFrame::findImage(std::size_t content, int reduction) {
  std::lock_guard const guard(device().lock);
  auto const found = std::ranges::find_if(
      images, [&](Image const& image) { return image.content == content && image.reduction <= reduction; });
  if (found == images.end()) return {};
  std::rotate(images.begin(), found, found + 1);
  return images[0];
}
GlFrame::Image GlFrame::addImage(std::size_t content, int reduction, CBitmap pixels) {
  if (pixels.width == 0) return {};  // memory is short
  bool isOpaque = true;
  pixels.forEachPixel({0, 0, pixels.width, pixels.height},
                      [&](std::uint32_t pixel) { isOpaque = isOpaque && gfx::isOpaque(pixel); });
  Held const held;
  unsigned const texture = makeTexture(pixels.width, pixels.height, pixels.bits.data(), true);
  return *images.insert(images.begin(), {content, reduction, pixels.bits.size() / 4, isOpaque, texture});
}

void GlFrame::add(GlState const& state, Image const& image, CRect const& place, PixelDepth const& depth,
                  ImageCorners const& corners) {
  add({state, 0, std::make_shared<Pixels>(Pixels{place, depth, {}, image.texture, corners})});
}

int GlFrame::addClipPlanes(std::vector<Plane> planes) {
  m_clipPlanes.push_back(std::move(planes));
  return int(m_clipPlanes.size()) - 1;
}

void GlFrame::draw() {
  if (m_queue.batches.empty() && m_lines.size() == 1 && m_lines[0].batches.empty()) return;
  Held const held;
  draw(m_queue);
  for (Queue& lines : m_lines) {
    lines.putPixelsLast();
    draw(lines);
  }
  m_lines.resize(1);
  if (!std::exchange(m_hasGlassyLines, false)) return;
  glDisable(GL_SCISSOR_TEST);
  glStencilMask(onlyOnce.mask);
  glClear(GL_STENCIL_BUFFER_BIT);
}

bool GlFrame::drawVisible() {
  settleLines();
  Held const held;
  GLuint query, numSamples = 0;
  glGenQueries(1, &query);
  glBeginQuery(GL_SAMPLES_PASSED, query);
  draw(m_queue);
  glEndQuery(GL_SAMPLES_PASSED);
  glGetQueryObjectuiv(query, GL_QUERY_RESULT, &numSamples);
  glDeleteQueries(1, &query);
  return numSamples != 0;
}

void GlFrame::draw(Queue& queue) {
  glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffers[0]);
  glViewport(0, 0, getWidth(), getHeight());
  glShadeModel(GL_SMOOTH);

  glBindBuffer(GL_ARRAY_BUFFER, m_queueBuffers[0]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(queue.vertices.size() * sizeof(GlVertex)), queue.vertices.data(),
               GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_queueBuffers[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(queue.corners.size() * 4), queue.corners.data(), GL_STREAM_DRAW);
  glEnableClientState(GL_VERTEX_ARRAY);
  glEnableClientState(GL_COLOR_ARRAY);
  glEnableClientState(GL_TEXTURE_COORD_ARRAY);
  auto const offset = [](std::size_t bytes) { return reinterpret_cast<void const*>(bytes); };
  glVertexPointer(4, GL_FLOAT, sizeof(GlVertex), offset(offsetof(GlVertex, x)));
  glColorPointer(GL_BGRA, GL_UNSIGNED_BYTE, sizeof(GlVertex), offset(offsetof(GlVertex, color)));
  glTexCoordPointer(3, GL_FLOAT, sizeof(GlVertex), offset(offsetof(GlVertex, moved)));  // and the nearest depth
  glClientActiveTexture(GL_TEXTURE1);
  glEnableClientState(GL_TEXTURE_COORD_ARRAY);
  glTexCoordPointer(3, GL_FLOAT, sizeof(GlVertex), offset(offsetof(GlVertex, lineDepth.plane)));
  glClientActiveTexture(GL_TEXTURE0);

  int clipPlanes = -1;
  std::size_t corner = 0;
  for (Batch const& batch : queue.batches) {
    // Pixels come with their share of colour. What is drawn on becomes opaque.
    glBlendFuncSeparate(batch.pixels ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_SRC_ALPHA, GL_ZERO, GL_ZERO);
    prepareFor(batch);
    apply(batch.state, getHeight());
    if (batch.pixels) {
      useClipPlanes(clipPlanes = batch.state.kind == GlState::Area ? batch.state.clipPlanes : -1);
      drawPixels(*batch.pixels, batch.state);
      continue;
    }
    if (batch.state.clipPlanes != clipPlanes) {
      clipPlanes = batch.state.clipPlanes;
      useClipPlanes(clipPlanes);
    }
    glDrawElements(GL_TRIANGLES, GLsizei(batch.numCorners), GL_UNSIGNED_INT, offset(corner * 4));
    corner += batch.numCorners;
  }
  useClipPlanes(-1);
  drawIntoShadows(false);
  glUseProgram(0);
  queue.clear();
}

void GlFrame::useClipPlanes(int set) {
  constexpr int most = 6;  // that every driver has
  for (int i = 0; i < most; ++i) {
    bool const isUsed = set >= 0 && i < int(m_clipPlanes[set].size());
    enable(GL_CLIP_PLANE0 + i, isUsed);
    if (isUsed) glClipPlane(GL_CLIP_PLANE0 + i, m_clipPlanes[set][i].data());
  }
}

// The picture. Its rows and bytes lie as OpenGL has them.

void GlFrame::store(CRect const& rect) {
  draw();
  if (rect.IsRectEmpty()) return;
  Held const held;
  if (m_framebuffers[1] != m_framebuffers[0]) {
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_framebuffers[0]);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_framebuffers[1]);
    int const bottom = getHeight() - rect.bottom, top = getHeight() - rect.top;
    glBlitFramebuffer(rect.left, bottom, rect.right, top, rect.left, bottom, rect.right, top, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
  }
  glBindFramebuffer(GL_READ_FRAMEBUFFER, m_framebuffers[1]);
  auto const read = [&](int rowLength, void* pixels) {
    glPixelStorei(GL_PACK_ROW_LENGTH, rowLength);
    glReadPixels(rect.left, getHeight() - rect.bottom, rect.Width(), rect.Height(), GL_BGRA, GL_UNSIGNED_BYTE, pixels);
  };
  if (!m_cropRegion) return read(getWidth(), findPixels(rect));
  std::vector<std::uint32_t> pixels(std::size_t(rect.Width()) * rect.Height());
  read(rect.Width(), pixels.data());
  for (gfx::Run const& run : *m_cropRegion) {
    CRect common;
    if (!common.IntersectRect(rect, {run.left, run.row, run.right, run.row + 1})) continue;
    std::size_t const row = rect.bottom - common.bottom;
    std::memcpy(findPixels(common), &pixels[row * rect.Width() + common.left - rect.left], common.Width() * 4);
  }
}

// Lines are drawn for this moment only: afterwards all is as it was without them. So the more there are, the longer it
// takes each time.
void GlFrame::storeUnfinished(CRect const& rect) {
  std::uint32_t const begin = GetTickCount();
  if (begin - m_unfinishedEnd < 9 * m_unfinishedDuration) return;
  std::vector<Queue> lines = m_lines;
  bool const hasGlassyLines = m_hasGlassyLines;
  unsigned framebuffer, kept[2];
  auto const copy = [this](unsigned const* from, unsigned const* to) {
    for (int i = 0; i < 2; ++i)
      glCopyImageSubData(from[i], GL_RENDERBUFFER, 0, 0, 0, 0, to[i], GL_RENDERBUFFER, 0, 0, 0, 0, getWidth(),
                         getHeight(), 1);
  };
  bool hasRoom;
  {
    Held const held;
    draw(m_queue);
    glGenFramebuffers(1, &framebuffer);
    hasRoom = attachBuffers(framebuffer, kept, m_size, m_numSamples);
    if (hasRoom) copy(m_buffers, kept);
  }
  if (hasRoom) store(rect);
  Held const held;
  if (hasRoom) copy(kept, m_buffers);
  glDeleteFramebuffers(1, &framebuffer);
  glDeleteRenderbuffers(2, kept);
  m_lines = std::move(lines);
  m_hasGlassyLines = hasGlassyLines;
  m_unfinishedEnd = GetTickCount();
  m_unfinishedDuration = m_unfinishedEnd - begin;
}

// As a texture: an image on its area, a text on a plane that fills the picture. There depth is the same to the last bit
// where only a part of it is drawn anew.
void GlFrame::drawPixels(Pixels const& pixels, GlState const& state) {
  auto const& [place, depth, colors, image, corners] = pixels;
  glDisable(GL_CULL_FACE);
  glActiveTexture(GL_TEXTURE1);  // the other one has the depth of the surfaces
  if (image) {
    glBindTexture(GL_TEXTURE_2D, image);
    glBegin(GL_TRIANGLE_STRIP);
    for (GlVertex const& corner : corners) {
      glColor4ub(corner.color >> 16, corner.color >> 8, corner.color, corner.color >> 24);
      glTexCoord3f(corner.moved[0], corner.moved[1], 1);
      glVertex4fv(&corner.x);
    }
    glEnd();
    return glActiveTexture(GL_TEXTURE0);
  }
  glEnable(GL_SCISSOR_TEST);
  glScissor(place.left, getHeight() - place.bottom, place.Width(), place.Height());
  unsigned const texture = makeTexture(place.Width(), place.Height(), colors.data(), false);
  auto const toRange = [&](double z) { return std::lerp(double(state.depthRange[0]), double(state.depthRange[1]), z); };
  glMultiTexCoord2d(GL_TEXTURE1, toRange(depth.nearest), toRange(depth.farthest));
  for (int i = 0; i < 2; ++i) {
    auto const& [x, y, z, w] = depth.ends[i];
    glMultiTexCoord4d(GL_TEXTURE2 + i, (x + w) / 2 * getWidth(), (y + w) / 2 * getHeight(),
                      state.depthRange[0] * (w - z) + state.depthRange[1] * z, w);
  }
  glBegin(GL_TRIANGLE_STRIP);
  for (int const x : {-1, 1})
    for (int const y : {-1, 1}) {
      double const column = (x + 1) / 2 * getWidth(), row = (1 - y) / 2 * getHeight();
      glTexCoord3d((column - place.left) / place.Width(), (place.bottom - row) / place.Height(),
                   toRange(depth.find(x, y)));
      glVertex2i(x, y);
    }
  glEnd();
  glDeleteTextures(1, &texture);
  glActiveTexture(GL_TEXTURE0);
}
