/*
 * Checks what a face carries besides its geometry: the regions and fillings it owns, its
 * visibility, the style it would take from its neighbors and its flags read from an older stored
 * form. The tests change the owning face and then look at both the face and what it owns or was
 * copied from it, so the order of the steps matters.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Faces/Bodies.h"

using Faces = HostTest;

TEST_F(Faces, OwnTheirRegionsAndFillings) {
  PlaneFace face;
  EXPECT_TRUE(face.numLoops() == 0 && face.numFaceRegions() == 0 && !face.isCut() && face.isReference() &&
              face.isActive());
  face.setModelGNode(true);
  PlaneFace* const region = new PlaneFace;
  face.acquireOneFaceRegion(region);
  region->acquireOneFaceRegion(new PlaneFace);
  // Only the outer face was set; the region takes this over from it.
  EXPECT_TRUE(region->isModelGNode() && !region->isReference());
  face.setFaceRegionsInactive();
  EXPECT_TRUE(face.isActive() && !region->isActive());
  face.setInactive(false);
  // Making the face active again does not reach down to its regions.
  EXPECT_FALSE(region->isActive());

  face.getForegroundFillingForWrite()->setFillColor(0x123456);
  face.getBackgroundFillingForWrite()->setFillColor(0x654321);
  face.setCutType(GFace::CutType(2));
  face.setRenderStyleId(ElementId(7));
  Owner<PlaneFace> const copy(new PlaneFace(face));
  // A copied filling must point back to the copy, not to the face it came from.
  EXPECT_EQ(copy->getForegroundFilling()->getGFace(), copy.get());
  GDrawProvider const provider(nullptr);
  auto const view = reinterpret_cast<DBView const*>(&face);  // only handed on
  EXPECT_EQ(face.getForegroundFillingHolder(view, ElementId(), &provider)->getFilling(), face.getForegroundFilling());
  // With a view the id -2 gives no filling; the background below, asked without a view, still
  // gives the face's own.
  EXPECT_EQ(face.getForegroundFillingHolder(view, ElementId(-2), &provider).get(), nullptr);
  EXPECT_EQ(face.getBackgroundFillingHolder(nullptr, ElementId(-2), &provider)->getFilling(),
            face.getBackgroundFilling());
  face.clearFilling();
  EXPECT_TRUE(!face.getForegroundFilling() && copy->getForegroundFilling()->getFillColor() == 0x123456);
  EXPECT_EQ(copy->getBackgroundFilling()->getFillColor(), 0x654321u);
  EXPECT_TRUE(copy->isCut() && copy->getRenderStyleId() == ElementId(7) && copy->numFaceRegions() == 0);

  OwnerArr<GFace> regions = face.relinquishFaceRegions();
  EXPECT_TRUE(regions.size() == 1 && face.numFaceRegions() == 0);
  face.acquireOneFaceRegion(nullptr);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GFace: Null input to GFace::acquireOneFaceRegion.\n");
}

TEST_F(Faces, AreHiddenByTheirVisibleType) {
  PlaneFace face;
  EXPECT_TRUE(GFace::isFaceVisible(&face) && !GFace::isFaceVisible(nullptr));
  face.setInvisible(true);
  EXPECT_TRUE(face.isInvisible() && GFace::isFaceVisible(&face));
  face.setNoGraphics(true);
  face.setNoGraphics(false);
  // The flag cannot be taken back with false, and it is what isFaceVisible goes by, unlike
  // isInvisible.
  EXPECT_TRUE(face.isNoGraphics() && !GFace::isFaceVisible(&face));
}

TEST_F(Faces, TakeTheStyleOfMostOfTheirNeighbors) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  EXPECT_EQ(getFaceRenderStyleIdFromNeighborFaces(&face(*box, 0), false), ElementId());
  int const styles[] = {7, 5, 7, 5};
  for (int i = 0; i < 4; ++i) face(*box, 2 + i).setRenderStyleId(ElementId(styles[i]));
  // Two neighbors have 7 and two have 5; 5 wins the tie.
  EXPECT_EQ(getFaceRenderStyleIdFromNeighborFaces(&face(*box, 0), false), ElementId(5));
  face(*box, 3).setTwoSidedGeometry(true);
  // Passing true leaves out the two-sided face 3, which had 5, so 7 wins by two to one.
  EXPECT_EQ(getFaceRenderStyleIdFromNeighborFaces(&face(*box, 0), true), ElementId(7));
}

TEST_F(Faces, OldOnesKeptOtherFlags) {
  PlaneFace face;
  face.acquireOneFaceRegion(new PlaneFace);
  gfx::StoredData old = gfx::storeObject(face);
  gfx::StoredPart& part = old.part("GFace");
  part.remove("m_faceFlags_v9");
  part.set("m_faceFlags", std::uint32_t(0x1ff));
  part.set("m_active", false);
  part.set("m_isTwoSided", true);
  Owner<PlaneFace> read;
  ASSERT_EQ(gfx::readObject(old, &read), ErrNone);
  EXPECT_TRUE(read->isTwoSidedGeometry() && !read->isActive());
  // The region was active when stored; the old m_active of its owner makes it inactive on reading.
  EXPECT_FALSE(read->relinquishFaceRegions()[0]->isActive());
  EXPECT_EQ(read->getPickFaceInterior(), 1);
  EXPECT_TRUE(read->getHideSingleSidedEdges() && read->getUseFinerTesselation() && read->getDoNotDrawFaceInterior() &&
              read->getEnvelopeIsBoundary() && read->getDoNotDisplaySilhouetsEXCEPTION() &&
              read->hasLoopsWithChainsWithEnvelopes());
  // 0x1ff has bits 0 to 8, 0x3df has bits 0 to 9 without bit 5, so old bits are not simply carried
  // over.
  EXPECT_EQ(gfx::storeObject(*read).part("GFace").get<std::uint32_t>("m_faceFlags_v9"), 0x3dfu);
}
