#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Meshes/GPolyMeshViewSpecificData.h"
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/TilePatterns/Rect2DTilePattern.h"
#include "examples/house/bodies/BodyFace.h"
#include "platform/diagnostics/Log.h"
#include "platform/geometry/Outline.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/Dumped.h"
#include "tests/support/TestPlan.h"
#include "tests/support/TestView.h"
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace gfx;

namespace {

std::minstd_rand s_random;
std::size_t below(std::size_t end) { return s_random() % end; }
template<class T, std::size_t N> T const& anyOf(T const (&values)[N]) { return values[below(N)]; }

std::vector<ClassData const*> storedClasses() {
  std::vector<ClassData const*> classes;
  for (ARuntimeClass const* cls : ARuntimeClass::all())
    if (cls->data().create) classes.push_back(&cls->data());
  return classes;
}

void collectValues(StoredObject& parts, std::vector<StoredValue*>* values);
void collectValues(StoredValue& value, std::vector<StoredValue*>* values) {
  values->push_back(&value);
  if (auto* parts = std::get_if<StoredObject>(&value.content)) collectValues(*parts, values);
  if (auto* list = std::get_if<StoredList>(&value.content))
    for (StoredValue& item : *list) collectValues(item, values);
}
void collectValues(StoredObject& parts, std::vector<StoredValue*>* values) {
  for (StoredPart& part : parts)
    for (StoredMember& member : part.members) collectValues(member.value, values);
}

// without other objects
StoredObject storeAlone(ClassData const& cls, void const* object) {
  StoredObject parts;
  Storing(Mark::NotStored).storeParts(cls, object, &parts);
  std::vector<StoredValue*> values;
  collectValues(parts, &values);
  for (StoredValue* value : values)
    if (std::holds_alternative<StoredLink>(value->content)) *value = {};
  return parts;
}

StoredObject newObject(ClassData const& cls) {
  void* const object = cls.create();
  StoredObject const parts = storeAlone(cls, object);
  cls.destroy(object);
  return parts;
}

// What is stored of an object that was read
StoredData storeAgain(ClassData const& cls, StoredData const& data) {
  void* const read = readObject(data, [](ClassData const&, void* root) { return root; });
  if (!read) return {};
  StoredData const stored =
      Storing(Mark::NotStored).storeRoot(cls, read, cls.toAObject ? cls.toAObject(read) : nullptr);
  cls.destroy(read);
  return stored;
}

void changeNumbers(StoredNumbers* numbers) {
  std::size_t const size = sizeOf(numbers->kind);
  if (below(4) == 0) numbers->bytes.resize(below(12) * size);
  for (std::size_t place = 0; place < numbers->bytes.size(); place += size)
    if (below(2))
      withNumberType(numbers->kind, [&](auto number) {
        using Number = decltype(number);
        if constexpr (std::is_floating_point_v<Number>)
          number = Number(anyOf({0., 1., -1., 0.5, 2., 30., 1e-10, 1e9, -1e30, double(INFINITY), double(NAN)}));
        else number = Number(anyOf({0, 1, -1, 2, 3, 7, 31, 255, 65536, INT_MIN, INT_MAX}));
        std::memcpy(numbers->bytes.data() + place, &number, size);
      });
}

// Changes one value, or puts a new object in its place.
void changeAnything(StoredData* data) {
  static std::vector<ClassData const*> const classes = storedClasses();
  std::vector<StoredValue*> values;
  collectValues(data->objects[below(data->objects.size())], &values);
  if (values.empty()) return;
  StoredValue const record{newObject(*classes[below(classes.size())])},
      owned{StoredLink{int(data->objects.size()), true}};
  StoredValue const any = below(3) ? owned : record;
  StoredValue& value = *values[below(values.size())];
  if (auto* numbers = std::get_if<StoredNumbers>(&value.content)) changeNumbers(numbers);
  else if (auto* text = std::get_if<std::u16string>(&value.content)) *text += char16_t(below(0x10000));
  else if (auto* list = std::get_if<StoredList>(&value.content)) below(4) ? list->push_back(any) : list->clear();
  else value = std::holds_alternative<std::monostate>(value.content) ? any : StoredValue();
  data->objects.push_back(newObject(*classes[below(classes.size())]));  // the owned one; it goes when nobody owns it
}

void useCurve(GCurve const& curve) {
  double const point[3] = {1, 2, 3};
  double nearest[3], param, dist;
  bool flag;
  Arr<double[3]> points;
  Arr<EquidimensionalCurveSegment> segments;
  curve.evaluateTessPnts(1, &points, nullptr);
  curve.projectPoint(point, nearest, &param, true, &dist, &flag, true);
  curve.lengthSlowlyComputed(nullptr, 1e-3);
  curve.findEquidimensionalPartition(TessEpsCntrl(), segments, nullptr, true, true);
}

void useMesh(GPolyMesh& mesh) {
  for (bool const isConnected : {false, true}) {
    mesh.setUseConnectedBoundaries(isConnected);
    mesh.getSilhouetteInfo(TestView(), nullptr, true);
    mesh.getSilhouetteInfo(TestView(12, {1, 1, 1}, {0, 0, 1}, 10), nullptr, true);
  }
}

// Draws copies of nodes as one element, many at a time: flat and in depth, directly and recorded.
class Drawings {
public:
  Drawings() {
    m_plan.add({});
    m_window.drawContent = [this](GContext* context, CRect const& area) {
      context->clearBackground(area, 0xFFFFFF);
      m_plan.drawInto(context);
    };
  }
  void add(GNode const& node) {
    m_element->attachSubNode(copyObject(&node).release(), -1);
    if (m_element->numSubNodes() == 400) draw();
  }
  void draw() {
    m_element->setTag(1);
    m_plan.records = {GRepHolder(m_element.get(), SL_ModelDefault | SL_AllKinds)};
    for (bool const drawsDirectly : {true, false}) {
      m_plan.layer.drawsDirectly = drawsDirectly;
      m_plan.layer.forget();
      m_plan.draw();
      m_plan.layer.forget();
      m_window.update();
    }
    m_element = new GElement;
  }
private:
  TestPlan m_plan;
  DepthWindow m_window;
  Owner<GElement> m_element{new GElement};
};

// For classes that are copied by hand: a member may be forgotten. Copies mend negative radii, name some patterns after
// their kind, and have no sub-nodes or regions. The model flag (in GInfo) belongs to the place where they go. Only old
// materials have an id for their structural properties.
template<class Kind> void compareCopy(ClassData const& cls, void const* object) {
  if (&cls != &Kind::s_GetARunTimeClass()->data() || testing::Test::HasFailure()) return;
  auto const store = [&cls](Kind const& kind) {
    StoredObject parts = storeAlone(cls, &kind);
    for (StoredPart& part : parts)
      for (char const* name :
           {"m_radius", "m_name", "m_subNodes", "m_faceRegions", "m_GInfo", "m_structuralPropertySetId"})
        part.remove(name);
    return StoredData{{parts}};
  };
  Kind const& original = *static_cast<Kind const*>(object);
  if constexpr (requires { original.clone(); }) {
    EXPECT_EQ(store(original), store(*original.clone()));
  } else {
    struct Copy : Kind {  // the others can only be copied by classes made of them
      explicit Copy(Kind const& other) : Kind(other) {}
    };
    EXPECT_EQ(store(original), store(Copy(original)));
  }
}
template<class... Kinds> void compareCopies(ClassData const& cls, void const* object) {
  (compareCopy<Kinds>(cls, object), ...);
}

void use(AObject& object, Drawings& drawings) {
  dumped(object, 2);
  copyObject(&object);
  Outline box;
  if (auto const* node = dynamic_cast<GNode const*>(&object)) {
    GOutliner::computeOutline(node, nullptr, &box);
    drawings.add(*node);
  }
  if (auto const* curve = dynamic_cast<GCurve const*>(&object)) useCurve(*curve);
  if (auto* mesh = dynamic_cast<GPolyMesh*>(&object)) useMesh(*mesh);
}

}

// What a new object of each class stores is changed again and again. Changes that can be read are kept, so that trees
// of odd objects grow, and are used as an application would; what they store comes back unchanged. The sanitizers
// watch.
TEST(EveryStoredClass, SurvivesWhatAFileMaySay) {
  LogHandler const before = setLogHandler([](LogEntry const&) {});  // thousands of warnings are expected
  Drawings drawings;
  int tries = 0, reads = 0;
  for (ClassData const* stored : storedClasses()) {
    StoredData good{{newObject(*stored)}};
    // not always the same: tiny meshes are read as plain ones
    ClassData const* const cls = &ARuntimeClass::findByName(stored->storedName)->data();
    int changed = 0;
    for (int i = 0; i < 1000; ++i, ++tries) {
      StoredData data = good;
      changeAnything(&data);
      void* const read = readObject(data, [](ClassData const&, void* root) { return root; });
      if (!read) continue;
      ++reads;
      AObject* const object = cls->toAObject ? cls->toAObject(read) : nullptr;
      if (object) use(*object, drawings);
      compareCopies<GArc, FillPattern, Rect2DTilePattern, GInstance, GViewportLabel, Material, PlaneFace>(*cls, read);
      good = Storing(Mark::NotStored).storeRoot(*cls, read, object);
      cls->destroy(read);
      changed += !(storeAgain(*cls, good) == good);
    }
    EXPECT_EQ(changed, 0) << stored->storedName << " doesn't come back as it was stored";
  }
  drawings.draw();
  setLogHandler(before);
  EXPECT_GT(reads, tries / 2);
}
