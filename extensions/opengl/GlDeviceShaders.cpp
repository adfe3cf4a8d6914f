#include "extensions/opengl/GlDevice.h"
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>
#include <algorithm>
#include <iterator>
#include <utility>

// Tests of pixels that need to look at a copy of the depth and stencil buffers

namespace {

// What is saved of a pixel. Depths of the same place differ by some noise.
constexpr char findDepth[] = R"(
const float smallestStep = 6e-8, noise = 4e-7;
float findDepth(ivec2 pixel) {
  const float outside = 2;
  return pixel == clamp(pixel, ivec2(0), SIZE - 1) ? float(texelFetch(saved, pixel, gl_SampleID).x) : outside;
}
)";

// Lines lie on surfaces: edges, hatches. A line is some pixels wide, and on one side of it the surface comes nearer to
// the eye. So each pixel is tested as if it were where its line runs: the surface there follows from its depth at the
// pixel and at the neighbours. It goes on as on that side of the pixel where it has been straight. If it bends on both,
// it reaches to the next pixel at most, and the farther continuation holds.
// Round things turn away faster and faster up to their outline. There lines may lie farther away, unless the third
// neighbour jumps: then these few pixels are a small roof, and what lies under it is hidden. Where a wide line may have
// been lost all the same, we look again from the pixel on which it runs.
// Of lines at the same place the last one is seen. So the depth that they leave is the same to the last bit, whatever
// their widths and ends are.
constexpr char lineTest[] = R"(
void main() {
  ivec2 pixel = ivec2(gl_FragCoord.xy), from, nextFrom = pixel;
  vec2 pixelToLine = -interpolateAtSample(gl_TexCoord[0], gl_SampleID).xy;
  ivec2 linePixel = pixel + ivec2(round(0.95 * pixelToLine));  // of thin lines always the pixel itself
  bool isHidden;
  do {
    from = nextFrom;
    vec2 toLine = pixelToLine - (from - pixel);
    float here = findDepth(from), there = here, slope = 0, turn = 0, reach = 0;
    for (int axis = 0; axis < 2; ++axis) {
      ivec2 next = ivec2(axis == 0, axis == 1);
      float after = findDepth(from + next) - here, before = findDepth(from - next) - here;
      float bendAfter = findDepth(from + 2 * next) - here - 2 * after;
      float bendBefore = findDepth(from - 2 * next) - here - 2 * before;
      int side = abs(bendAfter) < abs(bendBefore) ? 1 : -1;
      float step = side > 0 ? after : before, bend = side > 0 ? bendAfter : bendBefore;
      bool isStraight = abs(bend) < 0.5 * abs(step) + noise;
      float share = clamp(toLine[axis], -1, 1);
      there += isStraight ? toLine[axis] * side * step : max(share * after, -share * before);
      slope += abs(step);
      reach += abs(toLine[axis] * step);
      float third = findDepth(from + 3 * side * next) - here - 3 * step;
      if (isStraight && abs(third) < 4 * abs(bend)) turn += abs(bend);
    }
    isHidden = gl_FragCoord.z > there + 0.03 * slope + 3 * turn + noise;  // lines are a little beside their place
    if (isHidden && gl_FragCoord.z < here + 4 * reach) nextFrom = linePixel;
  } while (nextFrom != from);
  if (isHidden) discard;
  float depth = max(dot(gl_TexCoord[1].xyz, vec3(pixel + gl_SamplePosition, 1)), gl_TexCoord[0].z);
  gl_FragDepth = min(gl_DepthRange.near + gl_DepthRange.diff * depth, findDepth(pixel) - 3 * smallestStep);
  gl_FragColor = gl_Color;
}
)";

// Areas lie on surfaces and on each other: there the last one is seen, and lines are. Clear ones show their image.
// Others that have one get their colour where it is more than half opaque.
// Images on a floor look squeezed together: there a pixel shows several of theirs in a row. Devices would mix in as
// many on both sides, and blur what is written there.
constexpr char areaTest[] = R"(
uniform sampler2D pixels;
vec4 findPixel(vec2 place) {
  vec2 size = textureSize(pixels, 0), row = dFdx(place), side = dFdy(place);
  if (length(row * size) < length(side * size)) row = side, side = dFdx(place);
  int number = int(ceil(clamp(length(row * size) / max(length(side * size), 1), 1, 16)));
  vec4 sum = vec4(0);
  for (int i = 0; i < number; ++i)
    sum += textureGrad(pixels, place + ((i + 0.5) / number - 0.5) * row, row / number, side);
  return sum / number;
}
void main() {
  float here = findDepth(ivec2(gl_FragCoord.xy));
  gl_FragColor = gl_Color;
  bool isImage = gl_TexCoord[0].z > 0.5;
  if (isImage) {
    vec4 pixel = findPixel(gl_TexCoord[0].xy);
    gl_FragColor = gl_Color.a > 0.5 ? pixel : vec4(gl_Color.rgb, step(0.5, pixel.a));
  }
  if (gl_FragCoord.z > here + 0.03 * fwidth(gl_FragCoord.z) + noise || gl_FragColor.a == 1) discard;
  gl_FragDepth = min(gl_FragCoord.z, here - smallestStep);
}
)";

// Texts lie on a floor or a wall, their carrier. But letters are drawn upright and at their full length, so they reach
// over more of it than they cover, and beyond its border. They are seen there, too, before the lines on it, and so they
// are over what lies below. What lies on the carrier hides them: a rug, the other side of a wall. So does what runs in
// another direction, if all of the text is behind it: a wall before the next room. Otherwise letters are as far away as
// their plane there, but no nearer than their length allows, and no farther than they stand.
constexpr char pixelsTest[] = R"(
uniform sampler2D pixels;
void main() {
  ivec2 pixel = ivec2(gl_FragCoord.xy);
  float carrier = interpolateAtSample(gl_TexCoord[0], gl_SampleID).z;
  vec2 slope = vec2(dFdx(carrier), dFdy(carrier));
  gl_FragColor = texture(pixels, gl_TexCoord[0].xy);
  if (gl_FragColor.a == 1) discard;  // it holds the transparency
  float here = findDepth(pixel), step = abs(slope.x) + abs(slope.y);
  vec4 plane = vec4(0, 0, 1, -here);  // of the surface. Its product with a place behind it is above 0
  bool isFlat = true;
  bool isParallel = true;  // nearly: in perspective, what is farther away slopes less
  for (int axis = 0; axis < 2; ++axis) {
    ivec2 next = ivec2(axis == 0, axis == 1);
    float after = findDepth(pixel + next) - here, before = here - findDepth(pixel - next);
    isParallel = isParallel && min(abs(after - slope[axis]), abs(before - slope[axis])) < 0.4 * step + noise;
    int side = abs(after) < abs(before) ? 1 : -1;
    float rise = side > 0 ? after : before, bend = side * (findDepth(pixel + 2 * side * next) - here) - 2 * rise;
    isFlat = isFlat && abs(bend) < 0.5 * abs(rise) + noise;
    plane[axis] = -rise;
    plane.w += rise * gl_FragCoord[axis];
  }
  float nearest = gl_TexCoord[1].x, farthest = gl_TexCoord[1].y, own = clamp(carrier, nearest, farthest);
  bool isCovered = here < carrier - 0.25 * step - noise;
  if (isCovered && isFlat && min(dot(plane, gl_TexCoord[2]), dot(plane, gl_TexCoord[3])) > noise) discard;
  if (!isParallel) gl_FragDepth = own - noise;  // images on which it may lie come too late for the copy
  else gl_FragDepth = isCovered ? carrier : min(own, here - 2 * step - 4 * smallestStep);
}
)";

// Passes where a shadow was counted
constexpr char shadeTest[] = R"(
void main() {
  if (texelFetch(saved, ivec2(gl_FragCoord.xy), gl_SampleID).x == 0) discard;
  gl_FragColor = gl_Color;
}
)";

// No test: the share of the shade. Corners count by their weight, so a triangle's colour can't say it.
constexpr char dusk[] = R"(
void main() {
  vec2 share = interpolateAtSample(gl_TexCoord[0], gl_SampleID).xy;
  gl_FragColor = vec4(gl_Color.rgb, mix(1, gl_Color.a, share.x / share.y));
}
)";

constexpr char const* tests[] = {lineTest, areaTest, shadeTest, pixelsTest, dusk};
enum Test { LineTest, AreaTest, ShadeTest, PixelsTest, Dusk };
unsigned programs[std::size(tests)][2];  // each without and with antialiasing

unsigned makeProgram(Test test, bool isSmooth) {
  char const* const parts[] = {"#version 400 compatibility\nuniform ", test == ShadeTest ? "u" : "",
                               isSmooth ? "sampler2DMS saved;\n#define SIZE textureSize(saved)"
                                        : "sampler2D saved;\n#define SIZE textureSize(saved, 0)",
                               findDepth, tests[test]};
  GLuint const shader = glCreateShader(GL_FRAGMENT_SHADER), program = glCreateProgram();
  glShaderSource(shader, std::size(parts), parts, nullptr);
  glCompileShader(shader);
  glAttachShader(program, shader);
  glLinkProgram(program);
  glDeleteShader(shader);
  GLint isLinked = false;  // it stays so where there are no programs at all
  glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
  return isLinked ? program : 0;
}

}

bool makePixelTests() {
  for (Test const test : {LineTest, AreaTest, ShadeTest, PixelsTest, Dusk})
    for (bool const isSmooth : {false, true}) programs[test][isSmooth] = makeProgram(test, isSmooth);
  for (Test const test : {AreaTest, PixelsTest})
    for (unsigned const program : programs[test]) {
      glUseProgram(program);
      glUniform1i(glGetUniformLocation(program, "pixels"), 1);  // the texture unit
    }
  glUseProgram(0);
  return std::ranges::all_of(programs, [](auto const& pair) { return pair[0] && pair[1]; });
}

// When lines are drawn

static bool isHiddenBySurfaces(GlState const& state) {
  return state.attributes.getEnableDepthTest() && state.attributes.getDepthFunction() <= Depth_LessOrEqual;
}
static bool liesOnSurfaces(GlState const& state) {
  return (state.kind == GlState::Line || state.kind == GlState::Area) && isHiddenBySurfaces(state);
}

// A surface that comes later may cover half of a line that runs along its edge. So lines wait for as long as only such
// surfaces come that may as well be drawn before them.
bool GlFrame::waits(GlState const& state) { return liesOnSurfaces(state) && !state.attributes.getEnableStencilTest(); }
bool GlFrame::mayPassLines(GlState const& state) {
  return isHiddenBySurfaces(state) && state.attributes.getEnableDepthMask() && !state.blends &&
         !state.attributes.getEnableStencilTest();
}

void GlFrame::settleLines(bool textsWait) {
  m_lines.back().putPixelsLast();
  std::vector<Batch>& batches = m_lines.back().batches;
  std::vector<Batch> texts;
  if (textsWait) {  // but for those that are seen through an image
    auto const last = std::find_if_not(batches.rbegin(), batches.rend(), isText).base();
    texts.assign(last, batches.end());
    batches.erase(last, batches.end());
  }
  if (m_lines.size() > 1 || m_hasGlassyLines) draw();
  Queue& lines = m_lines[0];
  std::uint32_t const first = std::uint32_t(m_queue.vertices.size());
  m_queue.vertices.insert(m_queue.vertices.end(), lines.vertices.begin(), lines.vertices.end());
  for (std::uint32_t const corner : lines.corners) m_queue.corners.push_back(first + corner);
  m_queue.batches.insert(m_queue.batches.end(), lines.batches.begin(), lines.batches.end());
  lines.clear();
  lines.batches = std::move(texts);
}

// The copies

bool GlFrame::makeCopy(unsigned* copy) {
  GLenum const target = m_numSamples ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
  glGenTextures(1, copy);
  glBindTexture(target, *copy);
  constexpr GLenum format = GL_DEPTH24_STENCIL8;
  if (m_numSamples) {
    glTexStorage2DMultisample(target, m_numSamples, format, getWidth(), getHeight(), true);
  } else {
    glTexStorage2D(target, 1, format, getWidth(), getHeight());
    for (GLenum const filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
      glTexParameteri(target, filter, GL_NEAREST);  // whole numbers can't be read otherwise
  }
  glFramebufferTexture(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, *copy, 0);
  bool const hasRoom = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_buffers[1]);
  return hasRoom;
}

void GlFrame::copyDepth(unsigned copy) {
  GLenum const target = m_numSamples ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
  glCopyImageSubData(m_buffers[1], GL_RENDERBUFFER, 0, 0, 0, 0, copy, target, 0, 0, 0, 0, getWidth(), getHeight(), 1);
}

// The stencil has marks of other kinds, but that of the copy has all its bits free for counting shadows.
void GlFrame::drawIntoShadows(bool on) {
  if (on == m_drawsIntoShadows) return;
  m_drawsIntoShadows = on;
  constexpr GLenum place = GL_DEPTH_STENCIL_ATTACHMENT;
  if (!on) return glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, m_buffers[1]);
  if (!m_hasShadows) copyDepth(m_shadows);
  glFramebufferTexture(GL_FRAMEBUFFER, place, m_shadows, 0);
  if (m_hasShadows) return;
  glDisable(GL_SCISSOR_TEST);
  glStencilMask(0xFF);
  glClearStencil(0);
  glClear(GL_STENCIL_BUFFER_BIT);
  m_hasShadows = true;
}

void GlFrame::prepareFor(Batch const& batch) {
  GlState const& state = batch.state;
  bool const isShade = state.kind == GlState::Shade, looksAtDepth = batch.pixels || liesOnSurfaces(state);
  if (isShade && !m_hasShadows) drawIntoShadows(true);  // empty
  drawIntoShadows(state.kind == GlState::ShadowSide);
  if (isShade) m_hasShadows = false;  // later ones are counted anew
  if (!isShade && !looksAtDepth) {
    m_hasNewSurfaces |= state.attributes.getEnableDepthMask();
    return glUseProgram(state.kind == GlState::Dusk ? programs[Dusk][m_numSamples != 0] : 0);
  }
  if (looksAtDepth && std::exchange(m_hasNewSurfaces, false)) copyDepth(m_surfaces);
  GLenum const target = m_numSamples ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
  glBindTexture(target, isShade ? m_shadows : m_surfaces);
  glTexParameteri(target, GL_DEPTH_STENCIL_TEXTURE_MODE, isShade ? GL_STENCIL_INDEX : GL_DEPTH_COMPONENT);
  Test const test = state.kind == GlState::Area ? AreaTest : batch.pixels ? PixelsTest : isShade ? ShadeTest : LineTest;
  glUseProgram(programs[test][m_numSamples != 0]);
}
