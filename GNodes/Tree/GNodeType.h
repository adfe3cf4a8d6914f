#pragma once
#include "platform/diagnostics/Diagnostics.h"
#include <cstdint>

// The kinds of graphic nodes, named like their classes. Code that acts per kind switches on them.
enum class GNodeType : std::uint32_t {
  // 0 ... 9
  GArc,
  GARPlant,
  GArray,
  GARRpc,
  GBiFlipControl,
  GBitmap,
  GBRep,
  GComponentRef,
  GControl,
  GCurve,
  // 10 ... 19
  GEdge,
  GEdgeBase,
  GEdgeLoop,
  GElement,
  GEllipse,
  GFace,
  GFilling,
  GFilter,
  GFlipControl,
  GGroup,
  // 20 ... 29
  GGTag,
  GHermiteSpline,
  GImage,
  GInstance,
  GLine,
  GLink,
  GLinkFilter,
  GNode,
  GNurbSpline,
  GPoint,
  // 30 ... 39
  GPolyCurve,
  GPolyLine,
  GPolyMesh,
  GRep,
  GKvoLink,
  GSystem,
  GText,
  GViewportBox,
  GViewportLabel,
  GScreenPlacer,
  // 40 ... 46
  GImposter,
  GCurveDisplayOffset,
  GPointCloud,
  GFakeBRep,
  GCylindricalHelix,
  GRichText,
  GDirectContext3D
};

namespace gfx {

inline constexpr int numGNodeTypes = 47;

inline constexpr GNodeType gnodeParents[numGNodeTypes] = {
    GNodeType::GCurve,     // GArc
    GNodeType::GNode,      // GARPlant
    GNodeType::GInstance,  // GArray
    GNodeType::GNode,      // GARRpc
    GNodeType::GControl,   // GBiFlipControl
    GNodeType::GNode,      // GBitmap
    GNodeType::GNode,      // GBRep
    GNodeType::GNode,      // GComponentRef
    GNodeType::GNode,      // GControl
    GNodeType::GNode,      // GCurve
    GNodeType::GEdgeBase,  // GEdge
    GNodeType::GNode,      // GEdgeBase
    GNodeType::GEdgeBase,  // GEdgeLoop
    GNodeType::GRep,       // GElement
    GNodeType::GCurve,     // GEllipse
    GNodeType::GNode,      // GFace
    GNodeType::GNode,      // GFilling
    GNodeType::GGroup,     // GFilter
    GNodeType::GControl,   // GFlipControl
    GNodeType::GNode,      // GGroup
    GNodeType::GGroup,     // GGTag
    GNodeType::GCurve,     // GHermiteSpline
    GNodeType::GNode,      // GImage
    GNodeType::GNode,      // GInstance
    GNodeType::GCurve,     // GLine
    GNodeType::GGroup,     // GLink
    GNodeType::GNode,      // GLinkFilter
    GNodeType::GNode,      // GNode
    GNodeType::GCurve,     // GNurbSpline
    GNodeType::GNode,      // GPoint
    GNodeType::GNode,      // GPolyCurve
    GNodeType::GNode,      // GPolyLine
    GNodeType::GNode,      // GPolyMesh
    GNodeType::GGroup,     // GRep
    GNodeType::GNode,      // GKvoLink
    GNodeType::GText,      // GSystem
    GNodeType::GNode,      // GText
    GNodeType::GGroup,     // GViewportBox
    GNodeType::GGroup,     // GViewportLabel
    GNodeType::GNode,      // GScreenPlacer
    GNodeType::GNode,      // GImposter
    GNodeType::GNode,      // GCurveDisplayOffset
    GNodeType::GNode,      // GPointCloud
    GNodeType::GNode,      // GFakeBRep
    GNodeType::GCurve,     // GCylindricalHelix
    GNodeType::GNode,      // GRichText
    GNodeType::GNode,      // GDirectContext3D
};

}

// The kind of the base class. GNode is its own parent, so every walk upwards ends there.
constexpr GNodeType getParentGNodeType(GNodeType type) {
  if (std::uint32_t(type) < gfx::numGNodeTypes) return gfx::gnodeParents[std::uint32_t(type)];
  dbgWarn(8, {"GNodes/GNodeType", 116}, "Unexpected type of GNode.");
  return GNodeType::GNode;
}

namespace gfx {

// Is the type that of the ancestor's class, or of one derived from it?
constexpr bool isOfType(GNodeType type, GNodeType ancestor) {
  while (type != ancestor && type != GNodeType::GNode) type = getParentGNodeType(type);
  return type == ancestor;
}

}
