#pragma once
#include "GraphUtil/Materials/GTextureWrapperParametric.h"
#include "GraphUtil/RenderNodes/CurveRenderNodes.h"
#include "GraphUtil/RenderNodes/FaceRenderNodes.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"
#include <optional>

class GContextInfoZBuffer;
class GGeomContext;
class GOutput;

// The geometry of drawing commands, as lines, triangles and points for the output's GOutput. Outputs ask for it by
// node._getDrawData_(output).

namespace gfx {

// Room for what is handed over, used again by all commands of a thread. Who receives these arrays is done with them
// before asking another command.
struct PrimitiveArrays {
  Arr<double[3]> points;
  Arr<double[3]> piece;  // of the points, before they are added
  Arr<int> loopSizes;
};
PrimitiveArrays& primitiveArrays();

// One form for each class that has geometry; the entries of g_GRenderNode_getDrawData are made from them.
// CurvePrimitives.cpp
void getPrimitives(GCurveRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedCurveRenderNode const& node, GRenderOutput* output);
void getPrimitives(GArcRenderNode const& node, GRenderOutput* output);
void getPrimitives(GLineRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPolyCurveRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPolylineRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedPolylineRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPointRenderNode const& node, GRenderOutput* output);
void getPrimitives(GEndPointRenderNode const& node, GRenderOutput* output);
void getPrimitives(GRawLineRenderNode const& node, GRenderOutput* output);
void getPrimitives(GRawOutlineRenderNode const& node, GRenderOutput* output);
// PayloadPrimitives.cpp
void getPrimitives(GBitmapRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPointCloudRenderNode const& node, GRenderOutput* output);
// MeshPrimitives.cpp
void getPrimitives(GRawTopolRenderNode const& node, GRenderOutput* output);
// How the current material's texture lies on a face and along its filling, or on any mesh. Empty: the output wants no
// texture
std::optional<GTextureWrapperParametric> wrapTexture(GRenderOutput* output, GFace const* face = nullptr,
                                                     GFilling const* filling = nullptr);
// PolymeshPrimitives.cpp
void getPrimitives(GPolymeshRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedPolymeshRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPolymeshSilhouettesRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPolymeshBoundaryRenderNode const& node, GRenderOutput* output);
void getPrimitives(GPolymeshInternalEdgesRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedPolymeshSilhouettesRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedPolymeshBoundaryRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedPolymeshInternalEdgesRenderNode const& node, GRenderOutput* output);
// FacePrimitives.cpp
void getPrimitives(GFaceRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedFaceRenderNode const& node, GRenderOutput* output);
void getPrimitives(GFaceSilhouettesRenderNode const& node, GRenderOutput* output);
void getPrimitives(GFaceEdgeRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedFaceEdgeRenderNode const& node, GRenderOutput* output);
void drawFaceRegion(GFace const& face, GOutput* output);                               // the polygons of its loops
void drawFaceMesh(GFace const& face, GFilling const* filling, GRenderOutput* output);  // its facets, if it has any
// While all instances of a symbol are drawn at once, lines still need the transform of the one that is drawn. Null: the
// view has it.
double const* findInstanceTrf(GGeomContext const& context);
void transformPoints(double const* instanceTrf, Arr<double[3]>& points);
// FillingPrimitives.cpp
void getPrimitives(GFaceFillingRenderNode const& node, GRenderOutput* output);
void getPrimitives(GTrimmedFaceFillingRenderNode const& node, GRenderOutput* output);
void getPrimitives(GFaceFillingLineRenderNode const& node, GRenderOutput* output);

}

void copyOutputAttributes(GRenderOutput const& output, GContextInfoZBuffer& attributes);
