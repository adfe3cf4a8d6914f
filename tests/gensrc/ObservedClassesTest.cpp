/*
 * Raises the event by which observed classes describe themselves and compares the answers, as
 * text, with a fixed list. Both the order and the repetitions count: a class such as ElementId is
 * listed again wherever it is described again. A class that is added, moved or described
 * differently therefore needs a change to the list.
 */
#include "platform/foundation/AString.h"
#include "platform/objects/AObject.h"
#include "platform/objects/VerifyFieldProperties.h"
#include "tests/support/HostTest.h"
#include <span>

namespace {

class ObservedClassesTest : public HostTest {};

// Class, definition, and whether its members fill it, its layout is given, and its member list is generated
constexpr char s_described[] = R"(
AppearanceAsset graphutil/appearanceasset 000
RenderingAsset utility/renderingasset 000
Category graphutil/category 000
ElementId utility/elementid 110
FillGrid graphutil/fillgrid 000
FillPattern graphutil/fillpattern 000
GBackgroundImageRenderSettings graphutil/grendersettings 000
GRenderSettings graphutil/grendersettings 000
Outline utility/outline 110
RenderingAsset utility/renderingasset 000
LinePattern graphutil/linepattern 000
LineSeg graphutil/linepattern 000
ElementId utility/elementid 110
Material graphutil/material 000
RenderingAsset utility/renderingasset 000
MaterialAssetMap graphutil/materialassetmap 001
PolycurveParam graphutil/polycurveparam 011
PropertySetBase graphutil/propertysetbase 001
StructuralPropertySet graphutil/structuralpropertyset 001
XYZ utility/xyz 110
ViewDisplayBackground graphutil/viewdisplaybackground 001
ViewDisplayExposure graphutil/viewdisplayexposure 011
ViewDisplaySketchyLines graphutil/viewdisplayexposure 011
ViewDisplayFog graphutil/viewdisplayfog 011
ElementId utility/elementid 110
ViewDisplayLighting graphutil/viewdisplaylighting 111
ViewDisplayMgr graphutil/viewdisplaymgr 001
ElementId utility/elementid 110
ViewDisplayModel graphutil/viewdisplaymodel 001
ViewDisplayShadows graphutil/viewdisplayshadows 111
)";

TEST_F(ObservedClassesTest, DescribeThemselvesInOrder) {
  VerifyFieldProperties event;
  VerifyFieldProperties::getDispatcherStatic().raise(event);
  // Has to stop the test, since first(30) on a shorter list is undefined.
  ASSERT_GE(event.classes().size(), 30u);
  // The raw string starts with the line break after its opening parenthesis, so this text needs
  // one too.
  std::string described = "\n";
  // The 30 here and above is the number of lines in s_described; the three have to change
  // together.
  for (VerifyFieldProperties::OrlixClass const& c : std::span(event.classes()).first(30))  // then come those of tests
    described +=
        AString::format("%s %s %d%d%d\n", c.cls->getName(), c.definitionFile, c.isPlain, c.hasLayout, c.isGenerated)
            .toUtf8();
  EXPECT_EQ(described, s_described);
}

}
