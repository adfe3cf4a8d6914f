/*
 * Exercises the public drawing classes against a fake graphics backend that keeps a log instead of
 * drawing. The fixture installs the backend, and buffers, formats and effects then obtain their
 * implementation objects from its create functions. Mapping a buffer exposes the fake's own
 * memory, into which the streams write and from which the tests read the raw floats and indices
 * back. Setting the installed backend to null stands for the time when nothing is rendered, while
 * the backend object itself lives on and can still count its objects. Most expectations compare
 * either the log or the text that thrown() makes of an exception.
 */
#include "GraphUtil/DirectContext3D/DirectContext3D.h"
#include "GraphUtil/DirectContext3D/DirectContext3DEffectInstance.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertexBuffer.h"
#include "tests/support/HostTest.h"
#include <cstring>

namespace {

using Bits = DirectContext3DVertexFormatBits;

// Writes down what reaches it.
struct Backend : DirectContext3DImpl {
  // Common base of the backend's objects, whichever interface they implement. It counts the living
  // ones in numObjects, so a test can tell leaks and shared ownership by a number. The backend
  // must outlive its objects, since the destructor writes to it.
  template<class Base> struct Object : Base {
    explicit Object(Backend* backend) : backend(backend) { ++backend->numObjects; }
    ~Object() override { --backend->numObjects; }
    // Compares addresses, so at most one object is invalid at a time, and none while invalid is
    // null.
    bool isValid() const override { return backend->invalid != this; }
    Backend* backend;
  };
  template<class Base> struct Buffer : Object<Base> {
    using Object<Base>::Object;
    void* map(int count) override {
      // Logged before the possible throw, so an empty log proves that a request was refused before
      // it came here.
      this->backend->text += "map " + std::to_string(count) + "\n";
      if (this->backend->fails) throw ArgumentException(FUNCTION_ID, "count", "no memory");
      // The same memory at each call, whatever the count. What was written therefore survives
      // unmap() and a new map().
      return memory;
    }
    void unmap() override { this->backend->text += "unmap\n"; }
    // 64 bytes are enough for the largest mapping in these tests, 14 floats or 56 bytes. A test
    // that maps and fills more than 16 floats has to enlarge it.
    alignas(8) unsigned char memory[64] = {};
  };
  struct Effect : Object<DirectContext3DEffectInstanceImpl> {
    using Object::Object;
    // Answers from the flag and ignores the format, so a test can cause a mismatch with equal
    // format bits.
    bool matchesFormat(DirectContext3DVertexFormatImpl const*) const override { return backend->matches; }
    void setColor(COLORREF) override {}
    void setAmbientColor(COLORREF) override {}
    void setDiffuseColor(COLORREF) override {}
    void setEmissiveColor(COLORREF) override {}
    void setSpecularColor(COLORREF) override {}
    void setGlossiness(double value) override { backend->text += "glossiness " + std::to_string(int(value)) + "\n"; }
    void setTransparency(double) override {}
  };
  template<class T> Owner<T> give(T* object) {
    // Takes ownership before the choice: if nullptr is returned, the new object is deleted here
    // and numObjects stays right.
    Owner<T> owner(object);
    return makesNothing ? nullptr : std::move(owner);
  }
  Owner<DirectContext3DVertexBufferImpl> createVertexBuffer(int) override {
    return give<DirectContext3DVertexBufferImpl>(new Buffer<DirectContext3DVertexBufferImpl>(this));
  }
  Owner<DirectContext3DIndexBufferImpl> createIndexBuffer(int) override {
    return give<DirectContext3DIndexBufferImpl>(new Buffer<DirectContext3DIndexBufferImpl>(this));
  }
  Owner<DirectContext3DEffectInstanceImpl> createEffectInstance(Bits::Enum) override {
    return give<DirectContext3DEffectInstanceImpl>(new Effect(this));
  }
  Owner<DirectContext3DVertexFormatImpl> createVertexFormat(Bits::Enum) override {
    return give<DirectContext3DVertexFormatImpl>(new Object<DirectContext3DVertexFormatImpl>(this));
  }
  void flushBuffer(DirectContext3DVertexBufferImpl*, int vertexCount, DirectContext3DIndexBufferImpl*, int indexCount,
                   DirectContext3DVertexFormatImpl*, DirectContext3DEffectInstanceImpl*,
                   DirectContext3DPrimitiveType::Enum type, int start, int primitiveCount) override {
    // Five numbers, each followed by a space, in the order vertex count, index count, type, start,
    // primitive count. The objects passed aren't logged.
    for (int const number : {vertexCount, indexCount, int(type), start, primitiveCount})
      text += std::to_string(number) + " ";
  }
  void setWorldTransform(Trf const&) override {}
  bool isInterrupted() override { return true; }
  void internalStartApiRendering(Arr<ClipPlane> const& planes) override {
    text += "start " + std::to_string(planes.size()) + "\n";
  }
  void internalEndApiRendering() override { text += "end\n"; }
  void internalStartApiInstance() override {}
  void internalEndApiInstance() override {}

  std::string text;
  int numObjects = 0;
  // Address of the object that isValid() denies. It is compared but not dereferenced.
  void const* invalid = nullptr;
  bool matches = true, fails = false, makesNothing = false;
};

class DirectContext3DTest : public HostTest {
protected:
  // Passes the address of a member, so the backend stays the fixture's. The destructor has to take
  // it out again before the member dies, or the static pointer would dangle into the next test.
  DirectContext3DTest() { DirectContext3DImpl::setDirectContext3DImpl(&backend); }
  ~DirectContext3DTest() override { DirectContext3DImpl::setDirectContext3DImpl(nullptr); }

  // "blue: The value is not valid." Exceptions of arguments begin with the parameter's name, others with their class
  template<class F> static std::string thrown(F const& call) {
    try {
      call();
    } catch (ArgumentException const& e) {
      return std::string(e.getParameterName()) + ": " + e.what();
    } catch (InvalidOperationException const& e) {
      return std::string("invalid: ") + e.what();
    } catch (InternalException const& e) { return std::string("internal: ") + e.what(); }
    return "";
  }
  static std::string unavailable(std::string const& what) {
    return "invalid: This " + what + " is not available because Orlix is not currently rendering. In general, this " +
           what + " must be used in the scope of the RenderScene() callback of IDirectContext3DServer.";
  }
  Backend backend;
};

// The camera, planes and overrides are static state that outlives a test, so whatever is set here
// is also reset here.
TEST_F(DirectContext3DTest, ShowsWhatTheApplicationHasSet) {
  constexpr char const wrongScope[] = "invalid: Function called in the wrong scope.";
  EXPECT_EQ(thrown(DirectContext3D::getCamera), wrongScope);
  EXPECT_EQ(thrown(DirectContext3D::getClipPlanes), wrongScope);
  EXPECT_EQ(thrown(DirectContext3D::getViewRectangle), wrongScope);
  EXPECT_EQ(thrown(DirectContext3D::getClipRectangle), wrongScope);
  DirectContext3DCamera camera;
  DirectContext3D::setCamera(&camera);
  // setCamera keeps the pointer, while getCamera returns a copy. The later change to 3 is
  // therefore seen by the next call, but not in before, which still has the default 10.
  DirectContext3DCamera const before = DirectContext3D::getCamera();
  camera.setTargetDistance(3);
  EXPECT_EQ(DirectContext3D::getCamera().getTargetDistance(), 3);
  EXPECT_EQ(before.getTargetDistance(), 10);
  DirectContext3D::resetCamera();
  EXPECT_EQ(thrown(DirectContext3D::getCamera), wrongScope);
  Arr<ClipPlane> planes;
  DirectContext3D::setClipPlanes(&planes);
  // An empty list that was set is a valid answer; only a list that wasn't set makes the getter
  // throw.
  EXPECT_TRUE(DirectContext3D::getClipPlanes().empty());
  DirectContext3D::resetClipPlanes();

  constexpr COLORREF red = 0xFF;
  COLORREF color = 1;
  COLORREF own = red;
  double transparency = 7;
  // Zero, negative numbers and NaN all mean that there is no override. The getters then return
  // false and leave the caller's variable alone, hence the odd starting values 7 and 1 that are
  // checked afterwards.
  for (double none : {0.0, -1.0, std::nan("")}) {
    DirectContext3D::setOverrideTransparency(none);
    EXPECT_FALSE(DirectContext3D::getOverrideTransparency(&transparency));
  }
  EXPECT_FALSE(DirectContext3D::getOverrideColor(&color));
  EXPECT_EQ(transparency, 7);
  EXPECT_EQ(color, 1u);
  DirectContext3D::setOverrideTransparency(0.25);
  DirectContext3D::setOverrideColor(&own);
  EXPECT_TRUE(DirectContext3D::getOverrideTransparency(&transparency) && DirectContext3D::getOverrideColor(&color));
  EXPECT_EQ(transparency, 0.25);
  EXPECT_EQ(color, red);
  // 0 and null take the overrides away again.
  DirectContext3D::setOverrideTransparency(0);
  DirectContext3D::setOverrideColor(nullptr);

  EXPECT_EQ(thrown([] { DirectContext3D::setClipRectangle(nullptr); }), "viewRect: viewRect is null.");
  EXPECT_EQ(thrown([] { DirectContext3D::getOverrideColor(nullptr); }), "color: color is null.");
  DirectContext3DImpl::startApiRendering(planes);
  DirectContext3DImpl::endApiRendering();
  // Without a backend startApiRendering does nothing: the log keeps its single "start 0" and no
  // exception comes.
  DirectContext3DImpl::setDirectContext3DImpl(nullptr);
  DirectContext3DImpl::startApiRendering(planes);
  EXPECT_EQ(backend.text, "start 0\nend\n");
  EXPECT_FALSE(DirectContext3D::isAvailable());
  EXPECT_EQ(thrown(DirectContext3D::isInterrupted), unavailable("DrawContext"));
}

TEST_F(DirectContext3DTest, IsAvailableOnlyWhileItRenders) {
  // Refused because of the bits alone, as a backend is installed at this point.
  EXPECT_EQ(thrown([] { DirectContext3DEffectInstance(Bits::Enum(2)); }),
            "vertexFormatBits: Please refer to DirectContext3DVertexFormatBits.");
  {
    DirectContext3DVertexBuffer buffer(10);
    buffer.map(10);
    void* const mapped = buffer.getMappedHandle();
    // The buffer is left mapped while rendering ends. map() and unmap() need the installed backend
    // and throw, but isValid() and getMappedHandle() still answer from the object the buffer
    // holds.
    DirectContext3DImpl::setDirectContext3DImpl(nullptr);
    EXPECT_EQ(thrown([&] { buffer.map(5); }), unavailable("VertexBuffer"));
    EXPECT_EQ(thrown([&] { buffer.unmap(); }), unavailable("VertexBuffer"));
    EXPECT_TRUE(buffer.isValid());
    EXPECT_EQ(buffer.getMappedHandle(), mapped);
  }
  EXPECT_EQ(thrown([] { DirectContext3DVertexBuffer(1); }), unavailable("VertexBuffer"));
  EXPECT_EQ(thrown([] { DirectContext3DIndexBuffer(1); }), unavailable("IndexBuffer"));
  EXPECT_EQ(thrown([] { DirectContext3DVertexFormat{Bits::Position}; }), unavailable("VertexFormat"));
  EXPECT_EQ(thrown([] { DirectContext3DEffectInstance{Bits::Position}; }), unavailable("EffectInstance"));
  // The buffer above released its object although its backend was no longer installed, and the
  // constructors that threw left nothing behind.
  EXPECT_EQ(backend.numObjects, 0);
}

// The expectations fix the order of the checks in flushBuffer: null arguments, primitive type,
// availability, validity of the objects, and the match of format and effect last. Faults are left
// in place from step to step, so each message shows which check comes first.
TEST_F(DirectContext3DTest, ChecksWhatIsDrawnWith) {
  DirectContext3DVertexBuffer vertices(10);
  DirectContext3DIndexBuffer indices(10);
  DirectContext3DVertexFormat format(Bits::Position);
  DirectContext3DEffectInstance effect(Bits::Position);
  effect.setGlossiness(-5);
  EXPECT_EQ(std::exchange(backend.text, ""), "glossiness -5\n");
  // Counts and start are deliberately senseless, since flushBuffer hands them on without checking
  // them. The type defaults to 1, and 3 is out of range.
  auto const flush = [&](DirectContext3DIndexBuffer* indexBuffer, int type = 1) {
    return thrown([&] {
      DirectContext3D::flushBuffer(&vertices, -3, indexBuffer, 70000, &format, &effect,
                                   DirectContext3DPrimitiveType::Enum(type), -1, 5);
    });
  };
  EXPECT_EQ(flush(&indices), "");
  EXPECT_EQ(std::exchange(backend.text, ""), "-3 70000 1 -1 5 ");  // as they are
  // Both the null buffer and the type 3 are wrong here; the null is reported.
  EXPECT_EQ(flush(nullptr, 3), "indexBuffer: indexBuffer is null.");
  backend.matches = false;
  EXPECT_EQ(flush(&indices),
            "effectInstance: The vertex format vertexFormat and the effect instance effectInstance do "
            "not match.");
  // matches is still false, yet the invalid effect is reported: validity is checked before the
  // match.
  backend.invalid = effect.getImpl();
  EXPECT_EQ(flush(&indices),
            "effectInstance: A change in the graphics state has made the effect instance "
            "effectInstance invalid for rendering.");
  // Makes the effect valid again, because only one address can be invalid.
  backend.invalid = indices.getImpl();
  EXPECT_EQ(flush(&indices),
            "indexBuffer: A change in the graphics state has made the index buffer indexBuffer "
            "invalid for rendering.");
  DirectContext3DImpl::setDirectContext3DImpl(nullptr);
  // The index buffer is still invalid and the formats still don't match, but availability is
  // checked earlier.
  EXPECT_EQ(flush(&indices), unavailable("DrawContext"));
  // A wrong type is reported even when nothing is rendered.
  EXPECT_EQ(flush(&indices, 3), "primitiveType: Please refer to DirectContext3DPrimitiveType.");
  // None of the refused calls got as far as the backend.
  EXPECT_EQ(backend.text, "");
}

TEST_F(DirectContext3DTest, CopiesShareOneObjectOfTheBackend) {
  {
    Owner<DirectContext3DVertexBuffer> clone;
    {
      DirectContext3DVertexBuffer const buffer(4);
      // The clone outlives the original, so the implementation object must belong to both.
      clone = buffer.__cloneForAPIOnly();
      clone->map(4);
      // Mapped through the clone, yet the original gives the same address: the mapping is part of
      // what they share.
      EXPECT_EQ(buffer.getMappedHandle(), clone->getMappedHandle());
      DirectContext3DEffectInstance const effect(Bits::Position);
      Owner<DirectContext3DEffectInstance> const other(effect.__cloneForAPIOnly());
      EXPECT_EQ(other->getImpl(), effect.getImpl());
    }
    // The effect's object went with its last copy at the end of the block. The buffer's object is
    // kept by clone.
    EXPECT_EQ(backend.numObjects, 1);
    EXPECT_TRUE(clone->isValid());
  }
  EXPECT_EQ(backend.numObjects, 0);
  // From here on the create functions return null, which the constructors must turn into an
  // exception instead of keeping it.
  backend.makesNothing = true;
  EXPECT_EQ(thrown([] { DirectContext3DIndexBuffer(1); }), "invalid: The graphics backend has made no object.");
  EXPECT_EQ(thrown([] { DirectContext3DVertexFormat{Bits::Position}; }),
            "invalid: The graphics backend has made no object.");
}

// --- Buffers and streams

TEST_F(DirectContext3DTest, StreamsWriteVertices) {
  // Sizes are in floats. A vertex with position, normal and color takes 3 + 3 + 1 = 7, so exactly
  // two fit into 14.
  DirectContext3DVertexBuffer buffer(14);
  EXPECT_EQ(thrown([&] { buffer.getVertexStreamPosition(); }), "invalid: Can't add to unmapped vertex buffer.");
  EXPECT_EQ(thrown([&] { buffer.map(15); }), "invalid: Not enough space in the vertex buffer.");
  // The 15 was compared with the buffer's size before the backend was asked.
  EXPECT_EQ(backend.text, "");
  buffer.map(14);
  auto stream = buffer.getVertexStreamPositionNormalColored();
  Arr<DirectContext3DVertexPositionNormalColored> const two{
      {{0.1, 0.2, 0.3}, {0, 0, 2}, ColorWithTransparency(1, 2, 3, 0)},
      {{4, 5, 6}, {0, 0, 1}, ColorWithTransparency(1, 2, 3, 255)}};
  stream.addVertices(two);
  auto const* const floats = static_cast<float const*>(buffer.getMappedHandle());
  // Doubles are narrowed to float, and the normal of length 2 is written as it is, without being
  // normalized.
  float const expected[] = {0.1f, 0.2f, 0.3f, 0, 0, 2};
  EXPECT_TRUE(std::equal(expected, expected + 6, floats));
  // The color fills one float slot with 32 bits that aren't a float. Copying the bytes avoids
  // reading a float as an integer, which the language doesn't allow.
  std::uint32_t colors[2];
  std::memcpy(&colors[0], floats + 6, 4);
  std::memcpy(&colors[1], floats + 13, 4);
  // The top byte is opacity, 255 minus the transparency: 0 gives FF and 255 gives 00. Red, green
  // and blue follow as 01, 02, 03.
  EXPECT_EQ(colors[0], 0xFF010203);
  EXPECT_EQ(colors[1], 0x00010203u);
  // The second vertex begins at float 7, right after the first one's color.
  EXPECT_EQ(floats[7], 4);

  stream.addVertices({});  // it is full, but nothing comes
  EXPECT_EQ(thrown([&] { stream.addVertex(two[0]); }), "invalid: Not enough space in the vertex buffer.");
  auto positions = buffer.getVertexStreamPosition();  // begins at the first element again
  Arr<DirectContext3DVertexPosition> five;
  for (int i = 0; i < 5; ++i) five.append(DirectContext3DVertexPosition({9, 9, 9}));
  // Five positions need 15 floats and 14 are mapped. The whole batch is refused before anything is
  // written, so float 0 still has its old value.
  EXPECT_EQ(thrown([&] { positions.addVertices(five); }), "invalid: Not enough space in the vertex buffer.");
  EXPECT_EQ(floats[0], 0.1f);
  positions.addVertex(five[0]);
  // A clone takes over the current place, float 3, and then moves on its own. It writes 9 to
  // floats 3 to 5, and positions, itself still at 3, overwrites them with 8. With a shared place
  // the 8 would have gone to float 6.
  Owner<DirectContext3DVertexStream> const clone(positions.__cloneForAPIOnly());
  dynamic_cast<DirectContext3DVertexStreamPosition&>(*clone).addVertex(five[0]);
  positions.addVertex(DirectContext3DVertexPosition({8, 8, 8}));
  EXPECT_EQ(floats[3], 8);

  buffer.unmap();
  // Here even an empty list is refused, unlike above, where the buffer was full but mapped.
  EXPECT_EQ(thrown([&] { positions.addVertices({}); }), "invalid: Can't add to unmapped vertex buffer.");
  buffer.map(7);  // less than the stream was made for: it is at 6
  // A stream stays usable across unmap() and map(), but is held to the new count: 6 + 3 is more
  // than 7.
  EXPECT_EQ(thrown([&] { positions.addVertex(five[0]); }), "invalid: Not enough space in the vertex buffer.");
  buffer.map(0);
  // With nothing mapped, the refusal already comes when the stream is requested.
  EXPECT_EQ(thrown([&] { buffer.getVertexStreamPosition(); }), "invalid: Not enough space in the vertex buffer.");
  backend.fails = true;
  // The backend threw an ArgumentException, but its parameter name would mean nothing to the
  // caller, so it arrives as an InternalException with the same message.
  EXPECT_EQ(thrown([&] { buffer.map(1); }), "internal: no memory");
}

TEST_F(DirectContext3DTest, StreamsWriteIndices) {
  DirectContext3DIndexBuffer buffer(6);
  buffer.map(6);
  auto triangles = buffer.getIndexStreamTriangle();
  DirectContext3DIndexTriangle const triangle(0, -1, 70000);
  // The record keeps the full int; the narrowing to 16 bits happens when the stream writes it.
  EXPECT_EQ(triangle.getIndex2(), 70000);
  triangles.addTriangle(triangle);
  triangles.addTriangles({triangle});
  auto const* const indices = static_cast<std::uint16_t const*>(buffer.getMappedHandle());
  // Each index is taken modulo 65536: -1 becomes 65535 and 70000 becomes 4464. No exception warns
  // of it.
  std::uint16_t const expected[] = {0, 65535, 4464, 0, 65535, 4464};
  EXPECT_TRUE(std::equal(expected, expected + 6, indices));
  auto lines = buffer.getIndexStreamLine();
  lines.addLine({3, 4});
  auto points = buffer.getIndexStreamPoint();
  points.addPoints({DirectContext3DIndexPoint(7)});
  // Each new stream starts at index 0. The line wrote 3 and 4, then the point replaced the 3.
  EXPECT_EQ(indices[0], 7);
  EXPECT_EQ(indices[1], 4);
  // This stream kept its own place at 6, the end, although the others wrote to the front.
  EXPECT_EQ(thrown([&] { triangles.addTriangle(triangle); }), "invalid: Not enough space in the index buffer.");
  buffer.unmap();
  EXPECT_EQ(thrown([&] { lines.addLine({3, 4}); }), "invalid: Can't add to unmapped index buffer.");
}

// Whoever asked finds them by the name of the public operation with an underscore.
TEST_F(DirectContext3DTest, ExceptionsNameWhatRefused) {
  auto const refusing = [](auto const& call) {
    try {
      call();
    } catch (InvalidOperationException const& e) { return e.getFunctionId(); }
    // An empty id if nothing was refused, which matches none of the expected names.
    return FunctionId("", 0, "");
  };
  DirectContext3DVertexBuffer vertices(2);
  DirectContext3DIndexBuffer indices(1);
  // Neither buffer is mapped yet, so the refusal comes from the functions that make the streams.
  EXPECT_TRUE(refusing([&] {
                vertices.getVertexStreamPosition();
              }).isImplementationOf("X DirectContext3DVertexBuffer::getVertexStreamPosition()"));
  EXPECT_TRUE(refusing([&] {
                indices.getIndexStreamLine();
              }).isImplementationOf("X DirectContext3DIndexBuffer::getIndexStreamLine()"));
  // Two floats are less than one position and one index is less than a line. The streams can still
  // be made; the first write is what fails.
  vertices.map(2);
  indices.map(1);
  auto const startsWith = [](FunctionId const& function, char const* expected) {
    // Compares only the beginning, so the spelling of the parameter list doesn't matter.
    return std::string(function.getSignature()).starts_with(expected);
  };
  auto points = vertices.getVertexStreamPosition();
  DirectContext3DVertexPosition const point({1, 2, 3});
  EXPECT_TRUE(
      startsWith(refusing([&] { points.addVertex(point); }), "void DirectContext3DVertexStreamPosition::addVertex_("));
  EXPECT_TRUE(startsWith(refusing([&] { points.addVertices({point}); }),
                         "void DirectContext3DVertexStreamPosition::addVertices_("));
  auto lines = indices.getIndexStreamLine();
  EXPECT_TRUE(startsWith(refusing([&] { lines.addLine({0, 1}); }), "void DirectContext3DIndexStreamLine::addLine_("));
  EXPECT_TRUE(startsWith(refusing([&] {
                           lines.addLines({{0, 1}});
                         }),
                         "void DirectContext3DIndexStreamLine::addLines_("));
}

TEST(DirectContext3DRecords, KnowTheirClasses) {
  DirectContext3DVertexPositionNormalColored const vertex({1, 2, 3}, {0, 0, 0}, ColorWithTransparency(1, 2, 3, 255));
  // Cloned through the base class. The cast to a reference below throws if the clone isn't of the
  // full derived type.
  Owner<DirectContext3DVertex> const clone(static_cast<DirectContext3DVertex const&>(vertex).__cloneForAPIOnly());
  auto const& same = dynamic_cast<DirectContext3DVertexPositionNormalColored const&>(*clone);
  EXPECT_EQ(same.getPosition().z, 3);
  EXPECT_EQ(same.getColor().getTransparency(), 255u);
  ARuntimeClass const* const cls = DirectContext3DIndexTriangle(0, 1, 2).getRuntimeClass_();
  EXPECT_STREQ(cls->getName(), "DirectContext3DIndexTriangle");
  EXPECT_STREQ(cls->getBaseClass()->getName(), "DirectContext3DIndexPrimitive");
  // The class can be asked for its name and base, but doesn't create objects.
  EXPECT_EQ(cls->createObject(), nullptr);
  EXPECT_EQ(DirectContext3DVertexPosition::getSizeInFloats(), 3);
}

TEST(DirectContext3DCamera, MovesWithATransform) {
  DirectContext3DCamera camera;
  camera.setHorizontalOffset(3);
  camera.setProjectionMethod(DirectContext3DProjectionMethod::Perspective);
  EXPECT_THROW(camera.setProjectionMethod(DirectContext3DProjectionMethod::Enum(2)), ArgumentOutOfRangeException);
  DirectContext3DCamera parallel = camera;
  parallel.setProjectionMethod(DirectContext3DProjectionMethod::Orthographic);
  // Scales by 2, mirrors x and moves by 5 along x. Distances double, from 10 to 20 and from 1e30
  // to 2e30, and the view direction is scaled along instead of being normalized.
  Trf const mirror({-2, 0, 0}, {0, 2, 0}, {0, 0, 2}, {5, 0, 0});
  camera.transform(mirror);
  parallel.transform(mirror);
  EXPECT_EQ(camera.getEyePosition().x, 5);
  EXPECT_EQ(camera.getViewDirection().x, -2);
  EXPECT_EQ(camera.getTargetDistance(), 20);
  EXPECT_EQ(camera.getFarDistance(), 2e30);
  // The offset 3 is doubled in both cameras, but the mirroring turns its sign only in the
  // perspective one.
  EXPECT_EQ(camera.getHorizontalOffset(), -6);
  EXPECT_EQ(parallel.getHorizontalOffset(), 6);
}

}
