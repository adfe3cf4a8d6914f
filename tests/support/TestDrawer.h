#pragma once
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Drawer/Drawer.h"

// The drawer of a plain wireframe draw on white
class TestDrawer : public Drawer {
public:
  TestDrawer(GView* view, GContext* context, StyleSettings const* styles = nullptr, AUnits const* units = nullptr)
    : Drawer(view, context, nullptr, nullptr, nullptr, nullptr, {}, DisplayStyle::Wireframe, {}, 0xFFFFFF, false,
             styles, units, false) {}
};
