/*
 * Checks what nodes are like after being stored and read back. gfx::storeObject turns a node into
 * parts named after its classes, each with a version and named fields, and gfx::readObject builds
 * a node from them. Tests for old data store a present node, then set a part back to an earlier
 * version and give it the fields of that time before reading it. Others rename a class, damage the
 * data or store a count that can't be right. What the reading complains about is collected by the
 * host, and takeReports hands it over and empties it, so the order of these calls matters.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Placement/GARPlant.h"
#include "GNodes/Placement/GARRpc.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Tree/GRep.h"
#include "platform/objects/ObjectStore.h"
#include "platform/pointclouds/PointClouds.h"
#include "platform/services/RenderingAsset.h"
#include "tests/support/DamagedData.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

namespace {

using Stored = HostTest;

// An error fails the test but doesn't end it, so the result may be null for a caller to check.
template<class T> Owner<T> read(gfx::StoredData const& data) {
  Owner<T> object;
  EXPECT_EQ(gfx::readObject(data, &object), ErrNone);
  return object;
}

TEST_F(Stored, EveryKindComesBack) {
  double const place[3] = {1, 2, 3};
  Outline const box({0, 0, 0}, {1, 1, 1});
  TestInstInfo const info(nullptr, Trf(XYZ(place)), 40);
  TestImageInfo picture;
  picture.setWidth(3);
  TestPointCloudInfo points;
  points.setSymbolId(ElementId(41));

  OwnerArr<GNode> nodes;
  // Leaves the ownership with nodes and returns the pointer with its own type, so that the node
  // can be set up further.
  auto add = [&]<class T>(T* node) {
    nodes.append(Owner<GNode>(node));
    return node;
  };
  GInstance* const instance = add(new GInstance(&info));
  instance->embedViewSpecificSymbolGRep(new GRep);
  instance->setForbiddenTarget(GTargetType::FACE);
  instance->setResolveSymInView(true);
  instance->setHasScale(true);
  GArray* const array = add(new GArray(&info));
  *array->getStepTrfForWrite() = Trf(XYZ(0, 4, 0));
  array->setNumInstances(5);
  add(new GKvoLink(&info));
  add(new GComponentRef(&info));
  // The fifth node added. The check of its three ids below finds it as nodes[4], so the order of
  // these calls counts.
  add(new GLink(ElementId(1), ElementId(2), ElementId(3)))->attachSubNode(new GPoint(place), -1);
  add(new GImage(&picture));
  GImposter* const imposter = add(new GImposter);
  RenderingAsset const oak("Oak", RenderingAssetType::Appearance);
  imposter->setAsset(&oak);
  imposter->setTrf(info.getTrf());
  add(new GPoint(place))->setDrawCircle(true);
  GPointCloud* const cloud = add(new GPointCloud(&points, box));
  cloud->setHiliteFilter(MultiPlaneFilter::createMultiPlaneFilter({SimplePlane{{0, 0, 1}, {0, 0, 1}}}).release());
  add(new GARPlant("Ash", 12, 2));
  add(new GARRpc("file", ""));
  add(new GDirectContext3D("application", "source", box, &info.getTrf()));
  add(new GBitmap(BitmapType::Bitmap_Graphics_Drag, 5))->setCoord(place);

  for (Owner<GNode> const& node : nodes) {
    SCOPED_TRACE(node->debugGetClassName());
    gfx::StoredData const data = gfx::storeObject(*node);
    gfx::StoredData bytes;
    // Takes the way through bytes as well, so that anything lost in that form shows up too.
    ASSERT_EQ(gfx::fromBytes(gfx::toBytes(data), &bytes), ErrNone);
    Owner<GNode> const back = read<GNode>(bytes);
    ASSERT_TRUE(back);
    // Comparing what both store covers every stored field, including those without a getter.
    EXPECT_EQ(gfx::storeObject(*back), data);
    EXPECT_EQ(back->getGNodeType(), node->getGNodeType());
  }

  // A copy must store the same as its source, here with the highlight filter and the symbol id set
  // above.
  EXPECT_EQ(gfx::storeObject(*cloud->copy()), gfx::storeObject(*cloud));
  Owner<GLink> const link = read<GLink>(gfx::storeObject(*nodes[4]));
  EXPECT_TRUE(link->getViewportId() == ElementId(1) && link->getTargetDBViewId() == ElementId(2) &&
              link->getTargetSheetId() == ElementId(3));

  GRep tree;
  // The tree takes over the nodes, so the checks that use them one by one have to come first.
  tree.attachSubNodes(nodes);
  // Counting, dumping and deleting together touch the whole of a tree that was read in spite of
  // the damage. None of it may crash, whatever the nodes lack.
  int const numRead = useDamaged(tree, [](GRep& damaged) {
    damaged.nodeCount();
    dumped(damaged, 1);
    damaged.deleteSubNodes();
  });
  // If hardly any damaged tree could be read, the lambda would rarely have run and the test would
  // show nothing.
  EXPECT_GT(numRead, 100);
}

// A later release, or an application that isn't there, stored an info of a class that nobody knows here.
TEST_F(Stored, NodesWithoutTheirInfoAreHarmless) {
  TestInstInfo const info(nullptr, Trf(XYZ(1, 2, 3)), 40);
  // Stores the node, gives the part of its info a class name that is unknown, and reads it again.
  // Reading succeeds, but the node comes back without its info.
  auto readWithout = [&]<class T>(T const& node, char const* cls) {
    gfx::StoredData data = gfx::storeObject(node);
    data.part(cls).className = "InfoOfTomorrow";
    Owner<T> back = read<T>(data);
    // Also empties the reports, which the exact comparison for the link below relies on.
    EXPECT_NE(host.takeReports(), "");
    EXPECT_FALSE(dumped(*back, 1).empty());
    return back;
  };

  GArray source(&info);
  Owner<GArray> array = readWithout(source, "TestInstInfo");
  // Without an info there is no place for a transform, so both calls must have no effect. The
  // check below still finds the identity.
  array->assignTrf(info.getTrf());
  array->concatTrf(info.getTrf());
  EXPECT_TRUE(!array->getInstanceInfo() && array->getTrf().isIdentity() && !array->getSymbolId().isValid() &&
              !array->getSymbolGRep(nullptr) && !array->getSubNode(0));
  EXPECT_FALSE(static_cast<GArray&>(*array->copy()).getInstanceInfo());

  Owner<GKvoLink> link = readWithout(GKvoLink(&info), "TestInstInfo");
  EXPECT_TRUE(link->getTrf().isIdentity() && !link->getSymbolId().isValid());
  EXPECT_EQ(link->genVHLRGReps(nullptr), nullptr);
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 71 of GNodes/GKvoLink\n");

  GRep tree;
  tree.attachSubNode(array.release(), -1);
  tree.attachSubNode(link.release(), -1);
  // The tree itself, the array and the link. Neither of the two has a symbol left to go on to.
  EXPECT_EQ(tree.nodeCount(), 3);  // visits all of them

  Owner<GComponentRef> const component = readWithout(GComponentRef(&info), "TestInstInfo");
  EXPECT_TRUE(!component->getComponentId().isValid() && !component->getComponentGRep(nullptr) && component->copy());

  TestImageInfo const picture;
  Owner<GImage> const image = readWithout(GImage(&picture), "TestImageInfo");
  // As with the array, moving an image without its info must do nothing, and the copy lacks the
  // info as well.
  image->transform(info.getTrf());
  EXPECT_TRUE(!image->hasImageInfo() && !image->copy()->hasImageInfo());

  TestPointCloudInfo const points;
  Owner<GPointCloud> const cloud = readWithout(GPointCloud(&points, Outline()), "TestPointCloudInfo");
  EXPECT_TRUE(!cloud->getAccess() && cloud->getEngineId().empty() && cloud->getCloudId().empty() && cloud->copy());
}

// A picture of so many would take hours.
TEST_F(Stored, ArraysOfBillionsKeepTheirFirstInstance) {
  TestInstInfo const info;
  GArray array(&info);
  // The shift binds tighter than the or, so the second count is 1073741824 + 5 = 1073741829. It is
  // cut down to 1, while 100000 is kept and not reported.
  for (auto [stored, kept] : {std::pair(100'000, 100'000), {5 | 1 << 30, 1}}) {
    array.setNumInstances(stored);
    EXPECT_EQ(read<GArray>(gfx::storeObject(array))->numInstances(), kept);
  }
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GArray: An array of 1073741829 instances can't be right. Only the first is kept.\n");
}

TEST_F(Stored, OldInstancesHidTheirHandles) {
  TestInstInfo const info;
  GInstance instance(&info);
  instance.setForbiddenTarget(GTargetType::FACE);
  // m_noHandles replaces the stored targets: the result is 10 in both versions, with nothing left
  // of the 0x200 that comes back without it. The tag stored as -7 is read as 0 from version 1 and
  // as it is from version 2.
  struct {
    int version;
    bool noHandles;
    int tag;
    std::uint32_t forbidden;
  } const cases[] = {{1, true, 0, 10}, {2, true, -7, 10}, {1, false, 0, 0x200}};
  for (auto const& c : cases) {
    gfx::StoredData old = gfx::storeObject(instance);
    old.part("GInfo").set("m_tag", -7);
    old.part("GInstance").version = c.version;
    old.part("GInstance").set("m_noHandles", c.noHandles);
    Owner<GInstance> const back = read<GInstance>(old);
    EXPECT_EQ(back->getTag(), c.tag);
    EXPECT_EQ(back->getForbiddenTarget(), GTarget(c.forbidden));
  }
}

TEST_F(Stored, OldPointsWereHalfAsLarge) {
  gfx::StoredData old = gfx::storeObject(GPoint());
  old.part("GPoint").set("m_size", 3);
  // The same stored 3 is read twice. Version 2 doubles it to 6, and version 3 takes it as it is.
  for (int version : {2, 3}) {
    old.part("GPoint").version = version;
    EXPECT_EQ(read<GPoint>(old)->getPointSize(), version == 2 ? 6 : 3);
  }
}

TEST_F(Stored, OldImagesWereFlippedAndTurned) {
  // Where a point of the image's frame comes to. It is turned first, then flipped, then moved by the origin, and then
  // by the old transform.
  struct {
    bool flipVert, flipHoriz;
    // One turn takes (x, y) to (y, -x). The fifth case starts at (2, 1), is turned to (1, -2),
    // flipped vertically to (1, 2), moved by the origin to (7, 2) and by the transform to (11, 2).
    int turns;
    // The width expected after reading. For one turn it is 2, the old height, because the sides
    // have changed places.
    double width;
    XYZ image;
  } const cases[] = {{false, false, 0, 4, {12, 1, 0}}, {true, false, 0, 4, {12, -1, 0}},
                     {false, true, 0, 4, {8, 1, 0}},   {false, false, 1, 2, {11, -2, 0}},
                     {true, false, 1, 2, {11, 2, 0}},  {false, false, 2, 4, {8, -1, 0}},
                     {false, true, -1, 4, {11, 2, 0}}};
  TestImageInfo info;
  info.setWidth(4);
  info.setHeight(2);
  *info.getTrfForWrite() = Trf(XYZ(4, 0, 0));
  for (auto const& c : cases) {
    gfx::StoredData old = gfx::storeObject(GImage(&info));
    gfx::StoredPart& part = old.part("ImageInfoBase");
    // Makes the reader take the origin, flips and turns set below into account and work them into
    // the image's transform.
    part.version = 4;
    part.set("m_origin", XYZ(6, 0, 0));
    part.set("m_bFlipHoriz", c.flipHoriz);
    part.set("m_bFlipVert", c.flipVert);
    part.set("m_nRotations", c.turns);
    Owner<GImage> const image = read<GImage>(old);
    EXPECT_EQ(image->getImageInfo().getWidth(), c.width);
    XYZ const point = image->getImageInfo().getTrf().transformPoint(XYZ(2, 1, 0));
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(point[i], c.image[i], 1e-12) << c.flipVert << c.flipHoriz << c.turns;
  }
}

TEST_F(Stored, OldBitmapsHadOtherNumbers) {
  // None of the cases expects this type, so one that slipped through from the present data would
  // be noticed.
  GBitmap const bitmap(BitmapType::Bitmap_Graphics_Drag, 0);
  struct {
    unsigned id, alignment;
    BitmapType::Enum type;
    // What is left of the stored alignment: 5 is kept, while 3, 16 and 12 are read as 0.
    unsigned validAlignment;
  } const cases[] = {{324, 5, BitmapType::Bitmap_Graphics_CheckUncheck, 5},
                     {9140, 3, BitmapType::Bitmap_Graphics_CheckUncheck, 0},
                     {14250, 16, BitmapType::Bitmap_Graphics_LocationLinePnt, 0},
                     {1, 12, BitmapType::None, 0}};
  for (auto const& c : cases) {
    gfx::StoredData old = gfx::storeObject(bitmap);
    gfx::StoredPart& part = old.part("GBitmap");
    part.version = 1;
    // The old version has only the numeric id, from which the type must be found. Both 324 and
    // 9140 lead to the same type.
    part.remove("m_bitmapType");
    part.set("m_bitmapId", c.id);
    part.set("m_alignment", c.alignment);
    Owner<GBitmap> const back = read<GBitmap>(old);
    EXPECT_TRUE(back->getBitmapType() == c.type && back->getAlignment() == c.validAlignment && back->getAllowFade())
        << c.id;
  }
  // An unknown id is no error for the reader. The bitmap gets the type None, and only this report
  // tells of it.
  EXPECT_EQ(host.takeReports(), "8 GNodes/BitmapType: Unknown bitmap id 1\n");
}

}
