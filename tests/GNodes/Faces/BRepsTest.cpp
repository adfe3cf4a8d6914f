/*
 * Checks what a body tells about its faces: the order in which iterators hand out faces and their
 * regions, a point on the body, and the kind of cut face that a tag stands for. The iterator test
 * builds on its own steps, since each activity change alters what the later iterators may find.
 */
#include "GNodes/Faces/CutFaceInfo.h"
#include "tests/GNodes/Faces/Bodies.h"

using BReps = HostTest;

TEST_F(BReps, HandOutTheirFacesAndRegions) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  GFace &first = face(*box, 0), &second = face(*box, 1);
  for (int i = 0; i < 2; ++i) first.acquireOneFaceRegion(new PlaneFace);
  std::vector<GFace*> const faces = all(GFaceIter(box.get(), false, false));
  std::vector<GFace*> const regions = all(GFaceRegionIter(&first));
  ASSERT_TRUE(faces.size() == 6 && regions.size() == 2);

  std::vector<GFace*> withRegions = faces;  // each followed by its regions
  // The result is the first face, its two regions and then the other five faces, eight entries in
  // all.
  withRegions.insert(withRegions.begin() + 1, regions.begin(), regions.end());
  EXPECT_EQ(all(GFaceIter(box.get(), false, true)), withRegions);
  GFaceIter it(box.get(), false, true);
  // Starts as a real face, so that the next check shows isFaceRegion resetting it to null for a
  // face that is no region.
  GFace* parent = &second;
  EXPECT_TRUE(!it.isFaceRegion(&parent) && !parent);
  it.increment();
  EXPECT_TRUE(it.isFaceRegion(&parent) && parent == &first);
  EXPECT_EQ(all(*box->initIter(&it, 4, false)), std::vector<GFace*>(faces.begin() + 4, faces.end()));
  EXPECT_TRUE(box->initIter(&it, 7, false)->isDone());  // there were more once

  // the regions of an inactive face may be active
  first.setInactive(true);
  // This has to come after the face is switched off, because setInactive on a face reaches its
  // regions too. The list expected next starts at index 2, past the face and its region 0, which
  // are both inactive.
  regions[1]->setInactive(false);
  EXPECT_EQ(all(ActiveGFaceIter(box.get(), true)), std::vector<GFace*>(withRegions.begin() + 2, withRegions.end()));
  EXPECT_EQ(all(ActiveGFaceIter(box.get(), false)), std::vector<GFace*>(faces.begin() + 1, faces.end()));
  // Switching the first face off again takes region 1 with it, so even the iterator that visits
  // regions finds nothing.
  for (GFace* face : faces) face->setInactive(true);
  EXPECT_TRUE(ActiveGFaceIter(box.get(), true).isDone() && GFaceIter(nullptr, false, false).isDone());
}

TEST_F(BReps, KnowAPointOnThem) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  double point[3] = {9, 9, 9};
  EXPECT_EQ(GBRep::getPntNearGeom(box.get(), point), ErrNone);
  EXPECT_TRUE(isNear(XYZ(point), {0, 0, 1}));
  EXPECT_EQ(GBRep::getPntNearGeom(nullptr, point), ErrInvalidInput);
  EXPECT_EQ(GBRep::getPntNearGeom(Owner<Body>(new Body).get(), point), ErrFailed);
  // The empty body has set the point to zero, so after an error the earlier point is gone.
  EXPECT_TRUE(isNear(XYZ(point), {}));
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GBRep: Invalid input for  GBRep::getPntNearGeom.\n5 GNodes/GBRep: Empty GBrep.\n");
}

TEST_F(BReps, TellCutFacesByTheirTags) {
  // The rows stand at the limits: -1000 and -9998 are layers, -9999 is the front profile, -19999
  // and -99998 are back profiles. -99999 is view-specific and doesn't count as a cut face.
  struct {
    int tag;
    bool layer, front, back, viewSpecific;
  } const cases[] = {{5, false, false, false, false},     {-999, false, false, false, false},
                     {-1000, true, false, false, false},  {-9998, true, false, false, false},
                     {-9999, false, true, false, false},  {-19999, false, false, true, false},
                     {-99998, false, false, true, false}, {-99999, false, false, false, true}};
  for (auto const& c : cases) {
    PlaneFace face;
    face.setTag(c.tag);
    EXPECT_EQ(CutFaceInfo::isLayerFace(&face), c.layer) << c.tag;
    EXPECT_EQ(CutFaceInfo::isFrontProfileFace(&face), c.front) << c.tag;
    EXPECT_EQ(CutFaceInfo::isBackProfileFace(&face), c.back) << c.tag;
    EXPECT_EQ(CutFaceInfo::isCutFace(&face), c.layer || c.front || c.back) << c.tag;
    EXPECT_EQ(CutFaceInfo::isViewSpecificTag(c.tag), c.viewSpecific) << c.tag;
  }
  EXPECT_FALSE(CutFaceInfo::isCutFace(nullptr));
}
