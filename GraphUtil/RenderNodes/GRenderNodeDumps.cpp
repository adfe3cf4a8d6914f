#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/DumpContext.h"

namespace {
bool isVerbose() { return !DebugModes::GfxDontDumpRenderNodeVerboseData.isOn(); }
}

void GRenderNode::dump(ADumpContext& out) const {
  static constexpr struct {
    int bit;
    char const* format;
  } flags[] = {{14, "| attr: %d|"},
               {15, " curveLine: %d|"},
               {16, " faceLine: %d|"},
               {17, " patternLine: %d|"},
               {18, " mesh: %d|"},
               {19, " group: %d|"},
               {20, " geom: %d|"},
               {22, " screenSized_silhPart_doubleSided: %d|"},
               {23, " m_doNotDrawFaceInterior_notSilhPart: %d|"},
               {24, " roundLinesEnd_checkOrientation: %d|"},
               {25, " lines3D_isColorFill: %d|"},
               {26, " drawTransparent_linear: %d\n"},
               {27, " thick_forwEdgeDivision_nativeColor: %d|"},
               {28, " skipLocallyHidden_mirror_falseColors: %d|"},
               {29, " thin_modelClipping_backEdgeDivision: %d|"},
               {30, " advancedMaterial_stencilBackground: %d|"},
               {31, " globalThin_stencilForeground: %d|"}};
  out.printf("%s: [%d]", getName(getType()).toUtf8().c_str(), getSize() * 4);
  if (isVerbose()) {
    for (auto const& flag : flags) out.printf(flag.format, int(gfx::getBits(m_header, flag.bit, 1)));
  }
  out.printf("\n");
}

namespace {

// What each kind prints after that. The form for the nearest base class counts; most kinds print nothing.

void dumpPoint(ADumpContext& out, char const* name, XYZ const& p, char const* end) {
  out.printf(" %s: [%lf %lf %lf]%s", name, p.x, p.y, p.z, end);
}

void dumpRest(GRenderNode const&, ADumpContext&) {}

template<class Node>
requires requires(Node const& node) { node.getParams(); }
void dumpRest(Node const& node, ADumpContext& out) {
  if (isVerbose()) out.printf(" params: %lf %lf\n", node.getParams()[0], node.getParams()[1]);
}
template<class Node>
requires requires(Node const& node) { node.getPoint1(); }
void dumpRest(Node const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  dumpPoint(out, "point1", node.getPoint1(), "|");
  dumpPoint(out, "point2", node.getPoint2(), "\n");
}
void dumpRest(GRawOutlineRenderNode const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  dumpPoint(out, "point1", node.getOutline()[0], "|");
  dumpPoint(out, "point2", node.getOutline()[1], "\n");
}
void dumpRest(GEndPointRenderNode const& node, ADumpContext& out) {
  if (isVerbose()) dumpPoint(out, "point", node.getPoint(), "\n");
}
void dumpRest(GTrimmedPolylineRenderNode const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  out.printf(" coors: ");
  for (double const(&p)[3] : node.getCoord()) out.printf("[%lf %lf %lf] ", p[0], p[1], p[2]);
  out.printf("\n");
}

template<class Node>
requires requires(Node const& node) { node.getNumPoints(); }
void dumpRest(Node const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  if constexpr (std::derived_from<Node, GFaceFillingRenderNode>)
    out.printf(" IsBackground: %X|", unsigned(node.getIsBackground()));
  out.printf(" numPoints: ");
  for (int count : node.getNumPoints()) out.printf("%d ", count);
  out.printf("\n xyzs: ");
  for (double const(&p)[3] : node.getXyzs()) out.printf("[%lf %lf %lf] ", p[0], p[1], p[2]);
  out.printf("\n");
  if constexpr (requires { node.getUvs(); }) {
    out.printf(" uvs: ");
    for (double const(&uv)[2] : node.getUvs()) out.printf("[%lf %lf] ", uv[0], uv[1]);
    out.printf("\n");
  }
}
void dumpRest(GFaceFillingRenderNode const& node, ADumpContext& out) {
  if (isVerbose()) out.printf(" IsBackground: %X|", unsigned(node.getIsBackground()));
}
void dumpRest(GFaceFillingLineRenderNode const& node, ADumpContext& out) {
  if (isVerbose()) out.printf(" tag: %d\n", node.getTag());
}

void dumpRest(GTextRenderNode const& node, ADumpContext& out) {
  AString name;
  if (isVerbose()) out.printf(" fontName: %s\n", node.getFontName(&name).toUtf8().c_str());
}
void dumpRest(GTagRenderNode const& node, ADumpContext& out) {
  if (isVerbose()) out.printf(" siftLayer: %X\n", unsigned(node.getSiftLayer()));
}
void dumpRest(GVisiRenderNode const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  out.printf(" siftLayer: %X|", unsigned(node.getSiftLayer()));
  dumpPoint(out, "testPoint", node.getModelTestPoint(), "\n");
}
void dumpRest(GInstanceRenderNode const& node, ADumpContext& out) {
  GRenderNodeStorageSymbol const* const symbol = node.getSymbolStorage();
  if (!symbol) return;
  out.printf(" [symbolId: %d| number of instances: %d]\n", node.getSymbolId().asInteger(), symbol->getRefCt().get());
  symbol->dump(out);
  out.printf(" []\n");
}
void dumpRest(GFillingGroupRenderNode const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  out.printf(" bgColor: %X|", node.getBgColor());
  out.printf(" lnColor: %X\n", node.getLnColor());
  out.printf(" bglnColor: %X\n", node.getBgLnColor());
}
void dumpRest(GMatrixGroupRenderNode const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  Trf const& trf = node.getTrf();
  dumpPoint(out, "xVec", trf.getColumn(0), "|");
  dumpPoint(out, "yVec", trf.getColumn(1), "|");
  dumpPoint(out, "zVec", trf.getColumn(2), "|");
  dumpPoint(out, "  or", trf.getTranslation(), "|");
  out.printf("scale: %lf\n", node.getScale());
}

void dumpRest(GColorRenderNode const& node, ADumpContext& out) { out.printf(" color: %08X\n", node.getColorRGBA()); }
void dumpRest(GLineWidthRenderNode const& node, ADumpContext& out) {
  out.printf(" lineWidth: %f\n", double(node.getLineWidth()));
}
void dumpRest(GLinePatternRenderNode const& node, ADumpContext& out) {
  out.printf(" linePatternId: %d|", node.getLinePatternId().asInteger());
  out.printf(" pixelLinePattern: %d|", node.getPixelLinePattern());
  if (isVerbose() && node.getLinePatternId().isValid()) {
    out.printf(" linePatternSegments: ");
    for (double length : node.getLinePatternSegments()) out.printf("%lf ", length);
  }
  out.printf("\n");
}
void dumpRest(GCommAttrRenderNode const& node, ADumpContext& out) {
  out.printf(" rasterOperation: %d|", int(node.getRasterOperation()));
  out.printf(" backgroundMode: %d|", int(node.getBackgroundMode()));
  out.printf(" textColor: %X|", node.getTextColor());
  out.printf(" backGroundColor: %X\n", node.getBackgroundColor());
}
void dumpRest(GZBufferAttrRenderNode const& node, ADumpContext& out) {
  if (!isVerbose()) return;
  unsigned reference, mask;
  GStencilFunction const function = node.getStencilFunction(&reference, &mask);
  GStencilOperation depthFail, depthPass;
  GStencilOperation const fail = node.getStencilOperation(&depthFail, &depthPass);
  out.printf(" stencilMask: %X|", node.getStencilMask());
  out.printf(" stencilFunctionRef: %X|", reference);
  out.printf(" stencilFunctionMask: %X|", mask);
  out.printf(" depthFunction: %X|", unsigned(node.getDepthFunction()));
  out.printf(" stencilFunction: %X|", unsigned(function));
  out.printf(" stencilOperationFail: %X|", unsigned(fail));
  out.printf(" stencilOperationZFail: %X|", unsigned(depthFail));
  out.printf(" stencilOperationZPass: %X|", unsigned(depthPass));
  out.printf("  enableLighting: %d|", node.getEnableLighting());
  out.printf("  polygonOffsetFill: %d|", int(node.getPolygonOffsetFill()));
  out.printf("  enableDepthTest: %d|", node.getEnableDepthTest());
  out.printf("  enableDepthMask: %d|", node.getEnableDepthMask());
  out.printf("  enableCullFace: %d|", node.getEnableCullFace());
  out.printf("  enableBlend: %d|", node.getEnableBlend());
  out.printf("  enableLightTwoSided: %d|", node.getEnableLightTwoSided());
  out.printf("  polygonMode: %d|", int(node.getPolygonMode()));
  out.printf("  faceSide: %d|", int(node.getFaceSide()));
  out.printf("  enableColorMask: %d|", node.getEnableColorMask());
  out.printf("  enableAlphaMask: %d|", node.getEnableAlphaMask());
  out.printf("  enableAntialiasing: %d|", node.getEnableAntialiasing());
  out.printf("  enableStencilTest: %d|", node.getEnableStencilTest());
  out.printf("  frontFaceOrientation: %d\n", int(node.getFrontFaceOrientation()));
}
void dumpRest(GMaterialRenderNode const& node, ADumpContext& out) {
  out.printf(" materialId: %d|", node.getMaterialId().asInteger());
  out.printf(" materialColor: %X", node.getMaterialColor());
  if (RenderingAsset const* asset = node.getAsset())
    out.printf("|materialAsset: %s", asset->getName().toUtf8().c_str());
  out.printf("\n");
}
void dumpRest(GStyleRenderNode const& node, ADumpContext& out) {
  GStyleInfo const info = node.getNativeGStyleInfo();
  out.printf(" hiddenViewDisplayType: %d|", int(node.getHiddenViewDisplayType()));
  out.printf(" gStyleId: %d|", info.getGStyleId().asInteger());
  out.printf(" categoryId: %d|", info.getCategoryId().asInteger());
  out.printf(" gStyleType: %d|", int(info.getGStyleType()));
  out.printf(" alwaysVisible: %d|", node.getAlwaysVisible());
  out.printf(" fillPattern: %d|", node.getFillPattern());
  out.printf(" solidFill: %d|", node.getSolidFill());
  out.printf(" overPenColor: %d|", node.getOverPenColor());
  out.printf(" overPenNumber: %d|", node.getOverPenNumber());
  out.printf(" overLinePatternId: %d|", node.getOverLinePatternId());
  out.printf(" overMaterialId: %d|", node.getOverMaterialId());
  out.printf(" overFillPenColor: %d\n", node.getOverFillPenColor());
}
void dumpRest(GCustomAttrRenderNode const& node, ADumpContext& out) {
  if (node.hasCustomAttr()) node.getCustomAttr().dump(out);
}
void dumpRest(GCustomGeomRenderNode const& node, ADumpContext& out) {
  if (node.hasCustomGeom()) node.getCustomGeom().dump(out);
}

template<class Node> void dumpNode(GRenderNode const& node, ADumpContext& out) {
  node.GRenderNode::dump(out);
  dumpRest(static_cast<Node const&>(node), out);
}

}

void (*const g_GRenderNode_dump[gfx::numRenderNodeTypes])(GRenderNode const&, ADumpContext&) = {
    nullptr,
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) dumpNode<Class>,
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
};
