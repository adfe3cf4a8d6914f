#include "GraphUtil/Stages/GStencilData.h"

namespace {

struct Record : GStencilData {
  constexpr Record(int passOperation, unsigned writeMask, int function, unsigned reference, unsigned functionMask)
    : GStencilData(GStencilOperation(passOperation), GStencilOperation(0), writeMask, GStencilFunction(function),
                   reference, functionMask) {}
};
constexpr Record records[] = {
    // clang-format off
  // pass  write  function, its reference and mask
    {0,    0x00,  7, 0x00, 0x00},  // 1
    {2,    0xC0,  7, 0xE0, 0x00},
    {2,    0xE0,  7, 0xE0, 0x00},
    {1,    0xC0,  7, 0xE0, 0x00},
    {2,    0xC0,  7, 0x60, 0x00},  // 5
    {0,    0x00,  6, 0x60, 0x20},
    {2,    0xC0,  6, 0xE0, 0x20},
    {1,    0xC0,  6, 0xE0, 0x20},
    {2,    0xC0,  6, 0x60, 0x20},
    {0,    0x00,  5, 0x10, 0x50},  // 10
    {0,    0x00,  6, 0xE0, 0x40},
    {2,    0xC0,  6, 0xE0, 0x40},
    {0,    0x00,  5, 0x10, 0x90},
    {0,    0x00,  6, 0xE0, 0x80},
    {2,    0xC0,  6, 0xE0, 0x80},  // 15
    {2,    0xE0,  6, 0xE0, 0x80},
    // clang-format on
};

struct Choice {  // numbers of records, 0: none
  int colorFill, secondColorFill, filling, line, foregroundMesh, backgroundMesh, mesh;
};
constexpr Choice
    // clang-format off
    //             colours  filling  line  meshes
    fill10       = {11, 10,   11,     15,   7, 9, 8},
    fill11       = {14, 13,   14,      2,   7, 9, 8},
    general      = {11,  0,    2,      2,   7, 9, 8},
    forOption2   = { 0,  0,    0,      0,   0, 0, 6},
    forOption3   = { 0,  0,    0,      0,   2, 5, 0},
    externalGap  = { 0,  0,    0,      4,   0, 0, 0},
    transparent  = { 0,  0,    0,      0,   0, 0, 6},
    underlay     = { 0,  0,    3,      3,   1, 1, 1},
    underlay2    = { 0,  0,   16,     16,   0, 0, 0};
// clang-format on

int chooseNumber(Choice const& choice, GRenderNode const& node, bool second) {
  if (node.getIsColorFill()) return second ? choice.secondColorFill : choice.colorFill;
  GRenderNodeType const type = node.getType();
  if (type == RNT_FaceFilling || (type == RNT_CustomGeom && node.isPatternLine())) return choice.filling;
  if (node.isLine()) return choice.line;
  if (!node.isMesh()) return 0;
  return node.getStencilForeground()   ? choice.foregroundMesh
         : node.getStencilBackground() ? choice.backgroundMesh
                                       : choice.mesh;
}
GStencilData const* choose(Choice const& choice, GRenderNode const& node, bool second = false) {
  int const number = chooseNumber(choice, node, second);
  return number ? &records[number - 1] : nullptr;
}

}

GStencilData const* GStencilingOverriderFuncHelper::getStencilData(GRenderNode const& node, ElementColorFillType fill,
                                                                   bool second, bool option2, bool option3) {
  if (fill == 10) return choose(fill10, node, second);
  if (fill == 11) return choose(fill11, node, second);
  GStencilData const* data = option2 ? choose(forOption2, node) : nullptr;
  if (!data && option3) data = choose(forOption3, node);
  return data ? data : choose(general, node);
}
GStencilData const* GStencilingOverriderFuncHelper::getExternalGapStencilData(GRenderNode const& node) {
  return choose(externalGap, node);
}
GStencilData const* GStencilingOverriderFuncHelper::getTransparentStencilData(GRenderNode const& node) {
  return choose(transparent, node);
}
GStencilData const* GStencilingOverriderFuncHelper::getUnderlayStencilData(GRenderNode const& node, bool secondKind) {
  return choose(secondKind ? underlay2 : underlay, node);
}
