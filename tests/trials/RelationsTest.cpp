/*
 * Tests the renderer by metamorphic comparison: for each trial a random building is drawn in two
 * ways that ought to give the same pixels, so no stored reference pictures are needed. The test at
 * the end walks the table of relations, and each function there turns a Scene and a list of
 * elements into a Pair of pictures, mostly by passing Looks to Scene::draw or by wrapping the
 * elements in other nodes. A Scene holds the chosen view, the recordings and the wrapper elements,
 * and it gets a new seed-equal copy for every attempt, so that a failure repeats while findFewest
 * shortens the list. The pictures are 800 x 600 pixels of four bytes each, and the helpers below
 * count on that size.
 */
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/Stages/GStageOcclusion.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestTexts.h"
#include "tests/trials/RandomBuilding.h"
#include "tests/trials/RandomDraw.h"
#include "tests/trials/Trials.h"

// Pictures that should look the same, whatever the model is: each relation draws two of them. Where they differ, the
// elements that don't matter are left out one by one, and the two pictures of what remains are saved.

namespace {

using Elements = Arr<GElement const*>;

// Each value takes another way through drawViewport: the picks, the retouch table, the drawer's
// override style, the dim level of the element or the detail level of its record.
enum class Change { Highlighted, Retouched, Overridden, Halftone, Coarse };

// How a picture is taken
struct Look {
  Trf moved = {};  // the model stands there, and the view has gone with it
  // At 12 the sheet spans about 66 x 50 feet in a parallel view. drawCropped has pixel positions
  // that are worked out from this value.
  double pixelsPerFoot = 12;
  int quarterTurns = 0;            // of the sheet, counter-clockwise
  bool isFromInside = false;       // the eye stands in the model
  CSize scrolled = {};             // to the right and down, in pixels
  CRect clipRect{0, 0, 800, 600};  // nothing is drawn outside
  double cropWidth = 0;            // of the square around the origin that is shown of the model, in feet. 0: all is
  std::optional<DisplayStyle::Enum> style = {};  // None: the scene's in depth, else a wireframe
  bool isFlat = false;                           // also in depth
  bool isReflected = false;
  // Null: nothing is changed, whatever the next field says.
  GElement const* changed = nullptr;  // this element looks otherwise
  Change change = Change::Highlighted;
  // False drops all recordings before the drawing starts, so only a picture that sets this can
  // show traces of an earlier one.
  bool isRecorded = false;    // by the picture before
  // The number is the place in the list of elements plus one, not the tag, and is read from the
  // byte at offset 2 of a pixel. An element that is drawn alone has number 1.
  bool showsNumbers = false;  // each pixel has the number of the element that is seen there
};

// The graphics of other elements, for instances and linked models
class ContentInfo : public NumberedSymbol {
public:
  // Sets no symbol number, as the content is given directly and not looked up.
  ContentInfo(GElement const* content, Trf const& trf) : m_content(content) { setTrf(trf); }
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new ContentInfo(*this)); }
  // The cast only serves the interface, which returns a pointer that isn't const. The element
  // itself is handed out, not a copy.
  GRep* getSymbolGRep(DBView const*) const override { return const_cast<GElement*>(m_content); }
private:
  // Not owned, and shared by all clones, so the content must live longer than the nodes that show
  // it.
  GElement const* m_content;
};

// Takes pictures of elements from one side, chosen at random
class Scene {
public:
  // The choices below are drawn in a fixed order from the seed. Two scenes with the same arguments
  // therefore see the model from the same side and in the same style, which the search for the
  // fewest elements relies on.
  Scene(unsigned seed, bool isInDepth_, bool isRecorded) : random(seed), isInDepth(isInDepth_) {
    for (int i = 0; i < maxTag; ++i) m_picture.add({});  // makes room for as many recordings
    m_picture.layer.drawsDirectly = !isRecorded;
    // 0 is an elevation, 1 a slanting parallel view, 2 and 3 are plans, and 4 is a perspective,
    // which only scenes in depth get.
    m_kind = random.below(isInDepth ? 5 : 4);
    // Half of the views are turned by a multiple of 45 degrees, where many lines run along the
    // pixel rows. The others have any angle: 7 radians are a little more than a full turn.
    m_angle = random.oneIn(2) ? random.below(8) * std::numbers::pi / 4 : random.between(0, 7);
    m_style = random.anyOf({DisplayStyle::Wireframe, DisplayStyle::HLR, DisplayStyle::ShadingWithEdges});
    m_isDimmed = random.oneIn(4);
  }

  Pixels draw(Elements const& elements, Look const& look = {}) { return drawSheet(elements, {look}); }
  // Several viewports, drawn one after the other into the same picture
  Pixels drawSheet(Elements const& elements, std::initializer_list<Look> looks) {
    // Clears the sheet once, before the first viewport, so that later viewports add to it. It
    // refers to locals of this call and so has to be given to the window anew before each update.
    auto const drawContent = [&](GContext* context, CRect const& area) {
      context->clearBackground(area, 0xFFFFFF);
      for (Look const& look : looks) drawViewport(context, elements, look);
    };
    // The first look decides for the whole sheet, so all looks of a sheet must agree on isFlat.
    if (isInDepth && !looks.begin()->isFlat) {
      // One window serves all scenes and trials, and its picture is copied out after each update.
      static DepthWindow window;
      window.drawContent = drawContent;
      window.update();
      return window.window.picture.bits;
    }
    ARasterImage image(800, 600);
    GContextStdGdi context(&image);
    context.setViewRect(800, 600);
    context.drawBegin();
    drawContent(&context, {0, 0, 800, 600});
    context.drawEnd();
    return image.getBitmap()->bits;
  }

  // Elements with one node each, made of those given
  template<class MakeNode>
  Elements wrap(Elements const& elements, MakeNode const& makeNode, ObjectType type = ObjType_Model) {
    Elements wrapped;
    for (GElement const* element : elements) {
      GElement* const outer = new GElement;
      // The scene owns the wrappers. The lists that wrap() returns hold plain pointers and are
      // good only while the scene lives.
      m_made.append(Owner(outer));
      // The wrapper is already in m_made here, so the first one gets numElements + 1, just after
      // the tags of the building, which count from 1. Picks and recordings need tags that differ.
      outer->setTag(RandomBuilding::numElements + m_made.size());
      outer->setObjectType(type);
      GNode* const node = makeNode(element);
      outer->attachSubNode(node, -1);
      measure(outer);
      wrapped.append(outer);
    }
    return wrapped;
  }
  // Each element becomes an instance that shows it at the given place. The elements themselves
  // stay as they are and can be drawn beside it.
  Elements place(Elements const& elements, Trf const& trf) {
    return wrap(elements, [&](GElement const* element) {
      ContentInfo const info(element, trf);
      return new GInstance(&info);
    });
  }

  Trf randomPlace(bool mayScale = false) {
    // Only x gets the sign, so in half of the cases the place is a mirror image. The size of the
    // scale is the same along all axes, which keeps shapes and angles.
    double const scale = mayScale ? random.anyOf({0.5, 1.0, 3.0}) : 1, side = random.oneIn(2) ? scale : -scale;
    Trf turned;
    turned.setToRotation({0, 0, 1}, random.oneIn(2) ? random.between(0, 7) : 0);
    turned.setTranslation({random.between(-30, 30), random.between(-20, 20), random.between(1, 3)});
    // The second transform acts first: the model is scaled and mirrored about the origin, then
    // turned and moved.
    return Trf::concatTrf(turned, {{side, 0, 0}, {0, scale, 0}, {0, 0, scale}, {}});
  }

  Trf frontToBack() const {  // exchanges them, as a mirror behind the model does
    XYZ toViewer, axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    makeView({})->getViewVectors(nullptr, nullptr, toViewer.data());
    // Turns the part along the line of sight around and keeps the rest. Seen from above, with
    // toViewer = (0, 0, 1), z becomes (0, 0, -1), while x and y stay.
    for (XYZ& axis : axes) axis = axis - 2 * axis.dot(toViewer) * toViewer;
    return {axes[0], axes[1], axes[2], {}};
  }

  bool isElevation() const { return m_kind == 0; }
  bool isPerspective() const { return m_kind == 4; }

  Random random;
  bool const isInDepth;

private:
  void drawViewport(GContext* context, Elements const& elements, Look const& look) {
    // Happens for each viewport, so two viewports on one sheet share no recordings unless the
    // later look asks for it.
    if (!look.isRecorded) m_picture.layer.forget();
    m_picture.records.clear();
    for (GElement const* element : elements)
      m_picture.records.append(GRepHolder(element, SL_ModelDefault | SL_AllKinds));
    // Elements are picked by tag. -1 stands for no element.
    Pick pick(ElementId(look.changed ? look.changed->getTag() : -1));
    bool const isHighlighted = look.changed && look.change == Change::Highlighted;
    m_picture.layer.setPicks(isHighlighted ? Arr<Pick*>{&pick} : Arr<Pick*>());
    ElementId const invisible = styleOf(OST_Ceilings);
    // Stays empty unless an element is retouched. The drawer gets its address in setUp, so it has
    // to live until drawInto returns, as does the pick.
    RetouchTable retouched(invisible, ElementId(41));
    if (look.changed && look.change == Change::Retouched) retouched.setGStyleId(pick, invisible);
    m_picture.layer.prepare = [&](Drawer* drawer, GRepHolder const& record) {
      // Compares pointers, so only the element that is in the list itself is changed, not an
      // instance that shows it.
      auto const is = [&](Change change) { return record.getGRep() == look.changed && look.change == change; };
      // Set for every record, and to null for the others, so that the style of the changed element
      // doesn't stay on for those after it.
      drawer->setOverrideGStyle(is(Change::Overridden) ? &m_otherStyle : nullptr);
      if (is(Change::Halftone)) drawer->incElementDimLevel(0);
      if (is(Change::Coarse)) record.setViewDetailLevel(ViewDetailLevel::Coarse);
    };
    m_picture.view = makeView(look);
    m_picture.setUp = [&](Drawer& drawer, GContextViewportInfo& info) {
      DisplayStyle::Enum const style = look.style.value_or(isInDepth ? m_style : DisplayStyle::Wireframe);
      drawer.setDisplayStyle(style);
      // Holds for the whole scene, and so dims both pictures of a pair alike.
      if (m_isDimmed) drawer.incViewDimLevel(1);
      if (isInDepth && !look.isFlat) {
        DepthPicture::setDepths(info, *drawer.getGView());
        double const low[2] = {-50, -50}, high[2] = {50, 50};
        if (look.isFromInside) info.setFrustum(low, high, 1, 40);
        drawer.setHlr(true);  // with edges
        drawer.setLighting(style == DisplayStyle::ShadingWithEdges);
      }
      // also what lies before the projection plane
      if (drawer.getGView()->isPerspective()) info.setDrawingAlgorithm(DA_AllVisible);
      // Has to come after the line for perspectives, since it replaces the algorithm that was set
      // there.
      if (look.showsNumbers) info.setDrawingAlgorithm(DA_OcclusionCulling);
      info.setViewClipRect(look.clipRect);
      drawer.setRetouchTable(&retouched);
      drawer.clippingNode()->setModelClipping(look.cropWidth > 0);
      drawer.drawClippingNode();
    };
    m_picture.layer.setStageFactory(new Stages(look.showsNumbers));
    m_picture.drawInto(context);
  }

  struct Stages : GStageFactory {
    explicit Stages(bool showsNumbers) : m_showsNumbers(showsNumbers) {}
    // Pictures of numbers need a stage of their own, as their pixels hold numbers instead of
    // colors.
    Owner<GStage> createStage(GLayerAlgo* layer, Drawer*, SiftLayer sift) override {
      return Owner<GStage>(m_showsNumbers ? new GStageOcclusion(layer, sift, true) : new GStageBase(layer, sift));
    }
    bool const m_showsNumbers;
  };

  // Builds a new view for each picture from the scene's fixed side and angle and the changes that
  // the look asks for.
  Owner<GView> makeView(Look const& look) const {
    struct View : TrialView {
      View(ViewType type, XYZ const& toViewer, XYZ const& up, double eyeDistance, Look const& look)
        : TrialView(type, look.pixelsPerFoot, toViewer, up, eyeDistance) {
        Trf back, turned;
        look.moved.invert(&back);
        // Takes the moved model back to the origin before the usual view sees it. With a model at
        // (20000, -20000, 0), that point lands where the origin would be in a plain view, so both
        // pictures should match.
        viewParameters().setGlobalToViewFrameParams(Trf::concatTrf(getGlobalToViewFrameTrf(), back),
                                                    globalToViewFrameScale());
        // The projection plane goes along with the model: its point is moved, and its normal is
        // only turned.
        setProjectionPlane(look.moved.getTranslation().data(), look.moved.transformVector(-toViewer).data());
        // The page has y upwards from its top edge, so (400, -300) is the center of the sheet and
        // stays in place.
        turned.setToRotationAtPoint({0, 0, 1}, {400, -300, 0}, look.quarterTurns * std::numbers::pi / 2);
        Trf const scrolled(XYZ(look.scrolled.cx, -look.scrolled.cy, 0));
        // Projected first, then turned, then scrolled. The way to scroll is thus in pixels of the
        // finished sheet, whatever its turn. Its y is negated above because the page counts
        // upwards.
        viewParameters().setProjToPageTrf(Trf::concatTrf(scrolled, Trf::concatTrf(turned, getProjToPageTrf())));
        if (look.quarterTurns == 1) setViewportOrientation(ViewportRotation::Counterclockwise);
        setCombinedTrf();
        if (look.cropWidth > 0) crop(look.cropWidth);
        setReflected(look.isReflected);
      }
      // Bounds the model by four planes, two across each of the view's axes. They lie around the
      // origin of the model and don't follow look.moved, so a look should use one or the other.
      void crop(double width) {
        XYZ axes[2];
        getViewVectors(axes[0].data(), axes[1].data(), nullptr);
        Arr<double[3]> planes;
        for (XYZ const& axis : axes)
          for (int side : {-1, 1}) {
            // Each plane takes two entries, first a point and then the normal, which points to the
            // side that is kept. For a width of 40, side -1 gives a point at 20 with the normal
            // -axis, and side 1 a point at -20 with +axis.
            std::copy_n((-side * width / 2 * axis).data(), 3, *planes.extend());
            std::copy_n((side * axis).data(), 3, *planes.extend());
          }
        setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
      }
    };
    // A level direction. Elevations look against it, and plans have it pointing up the sheet.
    XYZ const across(std::cos(m_angle), std::sin(m_angle), 0), up(0, 0, 1);
    // Replaces the scene's kind of view with a perspective, also where the scene has a parallel
    // one.
    if (look.isFromInside) {
      constexpr double distance = 30;  // to the projection plane
      // Raises the viewer's side a little, so that the eye looks about 17 degrees downwards.
      XYZ toViewer = across + 0.3 * up;
      toViewer.unit(&toViewer);
      Look moved = look;
      // Puts the projection plane 30 feet ahead of the eye. As the eye is 30 feet back from the
      // plane along toViewer, it ends up at (0, 0, 5.5). This replaces any place that the look
      // has.
      moved.moved = Trf(XYZ(0, 0, 5.5) - distance * toViewer);
      return Owner<GView>(new View(VT_3d, toViewer, up, distance, moved));
    }
    switch (m_kind) {
    case 0: return Owner<GView>(new View(VT_Elevation, across, up, 0, look));
    case 1: return Owner<GView>(new View(VT_3d, across + up, up, 0, look));
    // An eye distance of 60 feet makes this a perspective of the view in case 1; 0 stands for a
    // parallel view.
    case 4: return Owner<GView>(new View(VT_3d, across + up, up, 60, look));
    default: return Owner<GView>(new View(VT_Plan, up, across, 0, look));
    }
  }

  // Must cover the highest tag that a relation makes. Wrapping numElements elements twice, as
  // drawInstancesOfInstances does, leads up to 3 * numElements.
  static constexpr int maxTag = 5 * RandomBuilding::numElements;
  GStyle const m_otherStyle{5, 0x00A0FF, ElementId(), ElementId(), false};
  TestPlan m_picture;
  OwnerArr<GElement> m_made;
  int m_kind;
  double m_angle;
  DisplayStyle::Enum m_style;
  bool m_isDimmed;
};

// Two empty pictures mean that the relation doesn't apply to this scene. They count as equal in
// both kinds of comparison.
struct Pair {
  Pixels first, other;
};

// --- The relations

Elements leaveOut(Elements const& elements, bool (*isUnwanted)(GElement const*)) {
  Elements rest;
  for (GElement const* element : elements)
    if (!isUnwanted(element)) rest.append(element);
  return rest;
}
bool isNote(GElement const* element) { return element->getObjectType() == ObjType_Drafting; }
// What looks the same at this place to a view that has gone there, too: letters are never mirrored.
Elements findMovable(Elements const& elements, Trf const& place) {
  bool isMirrored = false;
  // Only the mirroring is of interest here, not whether the place is conformal.
  place.isConformal(&isMirrored, nullptr);
  return isMirrored ? leaveOut(elements, isNote) : elements;
}

// The instances stand at a random place and the view follows them there, so the picture should be
// the one of the bare elements.
Pair drawInstances(Scene& scene, Elements const& all) {
  Trf const place = scene.randomPlace();
  Elements const elements = findMovable(all, place);
  return {scene.draw(elements), scene.draw(scene.place(elements, place), {.moved = place})};
}
// The inner instances go to a place and the outer ones take them back, so the view stays. A mirror
// image is mirrored again, which is why notes may remain and why scales are allowed.
Pair drawInstancesOfInstances(Scene& scene, Elements const& elements) {
  Trf const place = scene.randomPlace(true);
  Trf back;
  place.invert(&back);
  return {scene.draw(elements), scene.draw(scene.place(scene.place(elements, place), back))};
}
Pair drawLinks(Scene& scene, Elements const& all) {
  Trf const place = scene.randomPlace();
  Elements const elements = findMovable(all, place);
  Elements const links = scene.wrap(elements, [&](GElement const* element) {
    ContentInfo const info(element, place);
    return new GKvoLink(&info);
  });
  return {scene.draw(elements), scene.draw(links, {.moved = place})};
}
// An array is compared with a group of single instances whose places are worked out here.
Pair drawArrays(Scene& scene, Elements const& elements) {
  constexpr int numPlaces = 4;
  Trf const step = scene.randomPlace();
  Elements const arrays = scene.wrap(elements, [&](GElement const* element) {
    ContentInfo const info(element, {});
    GArray* const array = new GArray(&info);
    *array->getStepTrfForWrite() = step;
    array->setNumInstances(numPlaces);
    return array;
  });
  Elements const groups = scene.wrap(elements, [&](GElement const* element) {
    GGroup* const group = new GGroup;
    // Starts as the identity, so the instances stand at 0, 1, 2 and 3 steps. The number of
    // instances in the array includes the one that isn't moved.
    Trf place;
    for (int i = 0; i < numPlaces; ++i) {
      ContentInfo const info(element, place);
      group->attachSubNode(new GInstance(&info), i);
      place = Trf::concatTrf(place, step);
    }
    return group;
  });
  return {scene.draw(groups), scene.draw(arrays)};
}
Pair drawFarAway(Scene& scene, Elements const& elements) {
  Trf const place(XYZ(20000, -20000, 0));
  // Both pictures are made of instances, so that they differ in nothing but the distance from the
  // origin.
  return {scene.draw(scene.place(elements, {})), scene.draw(scene.place(elements, place), {.moved = place})};
}

// Where a line is cut, its dashes begin anew.
bool isDashed(GElement const* element) {
  // Looks at the first node only and needs one to be there. An element with several nodes is
  // judged by that one.
  ElementId const style = element->getSubNode(0)->getGStyleId();
  return style == styleOf(OST_Site) || style == styleOf(OST_Grids);
}
bool isImage(GElement const* element) { return dynamic_cast<GImage const*>(element->getSubNode(0)); }
// In depth, hatches let lines below shine through, and get darker when they lie on each other.
bool isHatched(GElement const* element) {
  auto const* const body = dynamic_cast<GBRep const*>(element->getSubNode(0));
  // The first face stands for the whole body.
  return body && static_cast<GFace const*>(body->getSubNode(0))->getForegroundFilling();
}

// Takes the byte index of a pixel. The three colors give 0xFF together only if each of them is
// 0xFF, so anything but pure white counts as ink. The fourth byte doesn't matter.
bool hasInk(Pixels const& pixels, int place) { return (pixels[place] & pixels[place + 1] & pixels[place + 2]) != 0xFF; }

Pair drawTwice(Scene& scene, Elements const& elements) {
  Elements const once = leaveOut(leaveOut(elements, isHatched), isNote);  // letters have soft edges
  Elements twice = once;
  twice.append(once);
  return {scene.draw(once), scene.draw(twice)};
}
// The darker value wins in each byte, so on white paper the ink of both pictures remains. It works
// on its own copy of the first picture.
Pixels drawOver(Pixels below, Pixels const& above) {
  std::ranges::transform(below, above, below.begin(), [](auto a, auto b) { return std::min(a, b); });
  return below;
}
Pair drawTiles(Scene& scene, Elements const& elements) {
  Pixels tiles;
  for (int tile = 0; tile < 4; ++tile) {
    // The tiles go by rows: tile 3 has x = 400 and y = 300 and so covers the last quarter, up to
    // 800 and 600.
    int const x = tile % 2 * 400, y = tile / 2 * 300;
    Pixels const one = scene.draw(elements, {.clipRect = {x, y, x + 400, y + 300}});
    tiles = tiles.empty() ? one : drawOver(tiles, one);
  }
  return {scene.draw(elements), tiles};
}
Pair drawViewports(Scene& scene, Elements const& elements) {
  // The two areas are 20 pixels apart, so drawOver can join the pictures without one covering the
  // other.
  Look const left{.clipRect = {0, 0, 390, 600}};
  // Differs from the left one in scale, turn, style and crop region, so that a setting carried
  // over from the first viewport would show in the second.
  Look const right{.pixelsPerFoot = 8,
                   .quarterTurns = 1,
                   .clipRect = {410, 0, 800, 600},
                   .cropWidth = scene.isPerspective() ? 0. : 40,
                   .style = DisplayStyle::HLR};
  return {drawOver(scene.draw(elements, left), scene.draw(elements, right)), scene.drawSheet(elements, {left, right})};
}
// In depth letters have other soft edges there, and others of their pixels are hidden.
Pair drawOnTurnedSheet(Scene& scene, Elements const& all) {
  Elements const elements = scene.isInDepth ? leaveOut(all, isNote) : all;
  Pixels const plain = scene.draw(elements), turned = scene.draw(elements, {.quarterTurns = 1});
  // The turned sheet lacks what lies in the outer 100 columns on either side, so these are kept
  // from the plain picture and compare as equal.
  Pixels back = plain;
  for (int y = 0; y < 600; ++y)
    for (int x = 0; x < 600; ++x) {
      // Rows count from the bottom. The lower left corner of the middle square, column 100 in row
      // 0, is found on the turned sheet at column 699 in row 0, the lower right corner.
      std::uint8_t const* const from = &turned[(x * 800 + 699 - y) * 4];
      std::uint8_t* const to = &back[(y * 800 + x + 100) * 4];
      bool const isBorder = x == 0 || x == 599;  // lines may lie a pixel aside, and then not on both sheets
      for (int i = 0; i < 4; ++i) to[i] = isBorder ? std::min(from[i], to[i]) : from[i];
    }
  return {plain, back};
}
Pair drawInReverse(Scene& scene, Elements const& elements) {
  // On a flat sheet the later element covers the earlier one, so there the order does matter.
  if (!scene.isInDepth) return {};
  Elements const inOrder = leaveOut(elements, isHatched);
  Elements reversed = inOrder;
  std::ranges::reverse(reversed);
  return {scene.draw(inOrder), scene.draw(reversed)};
}
// Notes that are seen edge on hang from their point to either side.
Pair drawReflected(Scene& scene, Elements const& all) {
  // The mirrored model has near and far exchanged. A parallel view keeps all sizes then, but a
  // perspective doesn't.
  if (scene.isPerspective()) return {};
  Elements const elements = scene.isElevation() ? leaveOut(all, isNote) : all;
  return {scene.draw(elements, {.style = DisplayStyle::HLR, .isReflected = true}),
          scene.draw(scene.place(elements, scene.frontToBack()), {.style = DisplayStyle::HLR})};
}
Pair drawScrolled(Scene& scene, Elements const& elements) {
  if (!scene.isInDepth) return {};
  CSize const way(scene.random.below(100), scene.random.below(100));
  Pixels const still = scene.draw(elements, {.isFromInside = true});
  Pixels const scrolled = scene.draw(elements, {.isFromInside = true, .scrolled = way});
  // The strips that were scrolled out of the sheet can't be brought back. They keep the pixels of
  // the still picture and so count as equal.
  Pixels back = still;
  // Moving down leads to lower rows here. For a way of 10 and 20, row 20 is taken from row 0 of
  // the scrolled picture, from column 10 on, which leaves 790 pixels.
  for (int y = way.cy; y < 600; ++y)  // the bottom row comes first
    std::copy_n(&scrolled[((y - way.cy) * 800 + way.cx) * 4], (800 - way.cx) * 4, &back[y * 800 * 4]);
  return {still, back};
}
Pair drawFlat(Scene& scene, Elements const& elements) {
  if (!scene.isInDepth) return {};
  // Ignores the element: wrap() is used to get one label for each.
  auto const makeLabel = [&](GElement const*) {
    GText* const label = new GText("Living room", 1. / 96, 1. / 96, 0, nullptr, nullptr, 0, false, false, false, 1, 1);
    label->transform(scene.randomPlace());
    return label;
  };
  Elements all = scene.wrap(elements, makeLabel, ObjType_Drafting);
  all.append(leaveOut(leaveOut(elements, isImage), isDashed));  // in depth only details have images
  // Reduces the picture to black and white, so that only the places with ink are compared, not
  // their colors.
  auto const draw = [&](bool isFlat) {
    Pixels pixels = scene.draw(all, {.style = DisplayStyle::Wireframe, .isFlat = isFlat});
    // Which of two lines covers the other may differ.
    for (int place = 0; place < int(pixels.size()); place += 4)
      std::fill_n(&pixels[place], 4, hasInk(pixels, place) ? 0 : 0xFF);
    return pixels;
  };
  return {draw(false), draw(true)};
}

// All pixels near the changed element count as the same.
Pair drawChanged(Scene& scene, Elements const& elements, Change change) {
  // Needs a list with at least one element. findFewest keeps to this, as it never tries an empty
  // one.
  GElement const* const changed = elements[0];
  Look const look{.changed = changed, .change = change};
  // The element alone, in both looks, tells where it may show: a pixel that has ink in either of
  // them is left out of the comparison.
  Pixels const before = scene.draw({changed}), after = scene.draw({changed}, look);
  Pixels plain = scene.draw(elements), other = scene.draw(elements, look);
  constexpr int reach = 5;  // of highlighted pens
  for (int y = 0; y < 600; ++y)
    for (int x = 0; x < 800; ++x) {
      int const place = (y * 800 + x) * 4;
      if (!hasInk(before, place) && !hasInk(after, place)) continue;
      // Stays within the sheet: for x = 2 the columns 0 to 7 are blanked. The same black goes into
      // both pictures, while the ink is read from two others, so the blanked area doesn't grow by
      // itself.
      int const left = std::max(x - reach, 0), right = std::min(x + reach, 799);
      for (int row = std::max(y - reach, 0); row <= std::min(y + reach, 599); ++row)
        for (Pixels* const pixels : {&plain, &other})
          std::fill(&(*pixels)[(row * 800 + left) * 4], &(*pixels)[(row * 800 + right) * 4] + 4, 0);
    }
  return {plain, other};
}
Pair drawHighlighted(Scene& scene, Elements const& elements) {
  return drawChanged(scene, elements, Change::Highlighted);
}
Pair drawRetouched(Scene& scene, Elements const& elements) { return drawChanged(scene, elements, Change::Retouched); }
Pair drawOverridden(Scene& scene, Elements const& elements) { return drawChanged(scene, elements, Change::Overridden); }
Pair drawHalftone(Scene& scene, Elements const& elements) { return drawChanged(scene, elements, Change::Halftone); }
Pair drawCoarse(Scene& scene, Elements const& elements) { return drawChanged(scene, elements, Change::Coarse); }
Pair drawNoMoreHighlighted(Scene& scene, Elements const& elements) {
  Pixels const plain = scene.draw(elements);
  // Only the traces in the recordings matter, so this picture is dropped. The first one made the
  // recordings and the last one uses them again.
  scene.draw(elements, {.changed = elements[0], .isRecorded = true});
  return {plain, scene.draw(elements, {.isRecorded = true})};
}
// Notes and colored points among the elements, and some of them once more in a linked model
Elements addNotes(Scene& scene, Elements const& elements) {
  // The given elements come first, so they keep their numbers when the notes follow.
  Elements all = elements;
  all.append(scene.wrap(elements, [&](GElement const* element) -> GNode* {
    Trf const place = scene.randomPlace();
    ContentInfo const info(element, place);
    switch (scene.random.below(3)) {
    case 0: return new GPoint(place.getTranslation().data(), 0x3060C0);
    case 1: return new GKvoLink(&info);
    default: break;
    }
    // The note is passed on as a plain pointer, and the wrapper element takes it as its node.
    GRichText* const note = makeRichText("Hall").release();
    note->transform(Trf({300, 0, 0}, {0, 300, 0}, {0, 0, 300}, place.getTranslation()));
    return note;
  }));
  return all;
}
// Each pixel has the number of an element that is there when it is alone.
Pair drawNumbers(Scene& scene, Elements const& some) {
  if (!scene.isInDepth) return {};
  Elements const elements = addNotes(scene, some);
  Pixels const numbers = scene.draw(elements, {.showsNumbers = true});
  // Starts from the empty sheet. A pixel gets its number below only if the element is seen there
  // alone, too; any other numbered pixel stays as it is here and shows up as a difference.
  Pixels known = scene.draw({}, {.showsNumbers = true});
  for (int i = 0; i < elements.size(); ++i) {
    Pixels const alone = scene.draw({elements[i]}, {.showsNumbers = true});
    for (std::size_t place = 0; place < numbers.size(); place += 4)
      if (numbers[place + 2] == i + 1 && alone[place + 2] == 1) std::copy_n(&numbers[place], 4, &known[place]);
  }
  return {numbers, known};
}
// Each pixel shows the element that is picked there. Next to another element it may be an outline of that one; and
// dashed lines are picked in their gaps, too. Plain texts are never picked. Perspective views pick nothing before their
// projection plane, and wireframes pick meshes by their surfaces, which aren't seen there.
Pair drawPickedPixels(Scene& scene, Elements const& all) {
  if (!scene.isInDepth || scene.isPerspective()) return {};
  Elements const elements = addNotes(scene, leaveOut(leaveOut(all, isHatched), isNote));
  auto const style = scene.random.anyOf({DisplayStyle::HLR, DisplayStyle::ShadingWithEdges});
  Pixels const plain = scene.draw(elements, {.style = style});
  Pixels const numbers = scene.draw(elements, {.style = style, .showsNumbers = true});
  Pixels picked = plain;
  for (int i = 0; i < elements.size(); ++i) {
    Pixels const alone = scene.draw({elements[i]}, {.style = style});
    constexpr int row = 800 * 4;
    // Leaves out the first and the last row, so that the pixels above and below can be read.
    for (int place = row; place < 599 * row; place += 4) {
      // The pixel and its four neighbors must all belong to the element, which keeps outlines of
      // adjacent elements out.
      bool const isPicked = std::ranges::all_of(std::array{0, -4, 4, -row, row},
                                                [&](int way) { return numbers[place + way + 2] == i + 1; });
      // Copies what the element looks like alone. If another one is really seen at this pixel, the
      // copy differs from the plain picture. Gaps in dashed lines have no ink and are passed over.
      if (isPicked && hasInk(alone, place)) std::copy_n(&alone[place], 4, &picked[place]);
    }
  }
  return {plain, picked};
}

Pair drawAfterAnotherScale(Scene& scene, Elements const& elements) {
  Pixels const alone = scene.draw(elements);
  // Four times the usual scale, drawn with the recordings of the first picture. The result is
  // dropped; the last picture shows whether anything made for this scale is still in use.
  scene.draw(elements, {.pixelsPerFoot = 48, .isRecorded = true});
  return {alone, scene.draw(elements, {.isRecorded = true})};
}

Pair drawCropped(Scene& scene, Elements const& elements) {
  if (scene.isPerspective()) return {};
  // In depth the region takes a label away as a whole, also where its letters reach in.
  Elements const solid = leaveOut(scene.isInDepth ? leaveOut(elements, isNote) : elements, isDashed);
  // 25 feet at 12 pixels are 300 pixels, from 250 to 550 across and from 150 to 450 down. This
  // area stays 3 pixels inside, clear of the cut edges. Both pictures are cropped, but 1000 feet
  // reach far beyond the model.
  CRect const inside(253, 153, 547, 447);
  return {scene.draw(solid, {.clipRect = inside, .cropWidth = 1000}),
          scene.draw(solid, {.clipRect = inside, .cropWidth = 25})};
}
// Hides additional instances in one of two ways and puts them before the visible elements. They
// must leave no mark on the picture.
Pair drawHidden(Scene& scene, Elements const& elements) {
  Elements all = scene.wrap(elements, [&](GElement const* element) {
    ContentInfo const info(element, scene.randomPlace());
    GNode* const node = new GInstance(&info);
    if (scene.random.oneIn(2)) {
      node->setVisibleType(VisType_Never);
      return node;
    }
    GFilter* const filter = new GFilter;
    // No scene makes a view of this type, so the condition is never met.
    filter->addCondition(GCT_ViewType, GC_Equal, VT_Schedule);
    filter->attachSubNode(node, 0);
    return static_cast<GNode*>(filter);
  });
  all.append(elements);
  return {scene.draw(elements), scene.draw(all)};
}
Pair drawHiddenLines(Scene& scene, Elements const& elements) {
  if (!scene.isInDepth) return {};
  Pixels const wireframe = scene.draw(elements, {.style = DisplayStyle::Wireframe});
  // The darker pixel wins, so this equals the wireframe only if the other picture adds no ink of
  // its own. Lines that are missing there don't count.
  return {wireframe, drawOver(wireframe, scene.draw(elements, {.style = DisplayStyle::HLR}))};
}

constexpr struct {
  // Also becomes part of a file name, so it may only have characters that are allowed there.
  char const* name;
  Pair (*draw)(Scene&, Elements const&);
  // Otherwise shifts by a pixel and a few differing pixels are accepted.
  bool isExact = false;  // to the pixel
} relations[] = {
    {"Instances show what their symbols show", drawInstances},
    {"Instances of instances show what their symbols show", drawInstancesOfInstances},
    {"Links show what their models show", drawLinks},
    {"Arrays are rows of instances", drawArrays},
    {"Far away all looks the same", drawFarAway},
    {"What is drawn twice looks as if drawn once", drawTwice, true},
    {"Tiles make up the whole", drawTiles, true},
    {"Viewports on one sheet show what each shows alone", drawViewports, true},
    {"A turned sheet shows the same", drawOnTurnedSheet},
    {"In depth any order will do", drawInReverse},
    {"Scrolling moves the picture", drawScrolled},
    {"Flat wireframes look like those in depth", drawFlat},
    {"Reflected views show the mirror image", drawReflected},
    {"Only what is picked is highlighted", drawHighlighted},
    {"Only what is retouched changes", drawRetouched},
    {"Only what is overridden changes", drawOverridden},
    {"Only what is halftone is pale", drawHalftone},
    {"Only what is coarse lacks details", drawCoarse},
    {"Highlighting leaves no trace", drawNoMoreHighlighted, true},
    {"Pixels have the numbers of elements that are there", drawNumbers, true},
    {"What is picked at a pixel is seen there", drawPickedPixels},
    {"Another scale leaves no trace", drawAfterAnotherScale, true},
    {"A crop region shows what the whole shows there", drawCropped},
    {"What is hidden was never there", drawHidden, true},
    {"Hidden lines are a part of the wireframe", drawHiddenLines},
};

// --- The comparison

constexpr int tolerance = 12;  // where lines cross, and at the ends of dashes

// Of how many pixels the darker one is missing in the other picture, there and beside it: lines may lie a pixel aside.
// In flat pictures another line may cover it then, one that both pictures have.
int countDifferences(Pixels const& a, Pixels const& b, bool isFlat) {
  if (a.empty()) return 0;  // the relation doesn't say anything about such pictures
  // Byte offsets to the pixel itself and its eight neighbors.
  constexpr int row = 800 * 4, around[] = {0, -4, 4, -row, row, -row - 4, -row + 4, row - 4, row + 4};
  auto const brightness = [](std::uint8_t const* pixel) { return pixel[0] + pixel[1] + pixel[2]; };
  auto const isLike = [](std::uint8_t const* p, std::uint8_t const* q) {
    // Sums up the three colors: a difference of 19 in each gives 57 and passes, 20 in each gives
    // 60 and doesn't.
    return std::abs(p[0] - q[0]) + std::abs(p[1] - q[1]) + std::abs(p[2] - q[2]) < 60;
  };
  auto const isNear = [&](std::uint8_t const* pixel, Pixels const& pixels, int place) {
    return std::ranges::any_of(around, [&](int way) { return isLike(pixel, &pixels[place + way]); });
  };
  int count = 0;
  // The outermost pixels are skipped, so that every offset in around stays within the picture.
  for (int y = 1; y < 599; ++y)
    for (int x = 1; x < 799; ++x) {
      int const place = (y * 800 + x) * 4;
      if (isLike(&a[place], &b[place])) continue;
      bool const isDarkerInA = brightness(&a[place]) < brightness(&b[place]);
      // Only the darker pixel is looked for, as white paper is found nearly everywhere. A black
      // line that lies one pixel aside in the other picture is found there and not counted.
      Pixels const &darker = isDarkerInA ? a : b, &other = isDarkerInA ? b : a;
      // Ink of the other picture near this place that the darker picture has near it, too.
      auto const isCover = [&](int way) {
        return hasInk(other, place + way) && isNear(&other[place + way], darker, place);
      };
      count += !isNear(&darker[place], other, place) && !(isFlat && std::ranges::any_of(around, isCover));
    }
  return count;
}

// The picture must be a full sheet. Empty pairs never count as a failure and so don't get here.
void save(Pixels const& pixels, std::string const& path) {
  ARasterImage image(800, 600);
  image.getBitmap()->bits = pixels;
  image.save(path.c_str());
}

// Leaves out one element after the other while the rest fails, too. Empty: all is well
template<class Fails> Elements findFewest(Elements elements, Fails const& fails) {
  if (!fails(elements)) return {};
  // After a removal the next element has moved to place i, so i stays. If only B of A, B and C
  // matters, A goes first, B is kept, i becomes 1, and then C goes. Each try draws both pictures
  // again.
  for (int i = 0; i < elements.size();) {
    Elements fewer = elements;
    fewer.remove(i);
    if (!fewer.empty() && fails(fewer)) elements = std::move(fewer);
    else ++i;
  }
  return elements;
}

class Relations : public HostTest {};

}

TEST_F(Relations, HoldForEveryModel) {
  forEachTrial([](unsigned trial) {
    RandomBuilding const building(trial);
    // The two lowest bits give all four combinations in turn: trial 0 is flat and drawn directly,
    // 1 is in depth, 2 is recorded, and 3 is both.
    bool const isInDepth = trial & 1, isRecorded = trial & 2;
    for (auto const& [name, draw, isExact] : relations) {
      auto const take = [&](Elements const& elements) {
        // A new scene for every attempt, so that no recordings or random numbers are left from the
        // one before.
        Scene scene(trial, isInDepth, isRecorded);
        return draw(scene, elements);
      };
      Elements const elements = findFewest(building.getElements(), [&](Elements const& some) {
        auto const [first, other] = take(some);
        return isExact ? first != other : countDifferences(first, other, !isInDepth) > tolerance;
      });
      if (elements.empty()) continue;
      std::string kinds;
      // Tags count from 1, the kinds from 0. These are always elements of the building, as
      // wrappers stay within the relations.
      for (GElement const* element : elements) kinds += std::string(" ") + building.getKind(element->getTag() - 1);
      std::string const path = testing::TempDir() + std::to_string(trial) + " " + name;
      // The search keeps only the elements, so their pictures are taken once more, from the same
      // seed.
      auto const [first, other] = take(elements);
      save(first, path + " 1.png");
      save(other, path + " 2.png");
      // Doesn't end the test, so the other relations and trials are still checked.
      ADD_FAILURE() << name << (isInDepth ? ", in depth" : "") << (isRecorded ? ", recorded:" : ":") << kinds
                    << ". Compare " << path << " 1.png and 2.png";
    }
  });
}
