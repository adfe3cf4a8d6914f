/*
 * Picks stencil settings for a render node from constant tables. A Choice turns the kind of node
 * into a number, and the number leads to a Record whose address is returned; 0 becomes null. The
 * public functions differ in the Choice they consult, and getStencilData may go through up to
 * three of them. The records are static, so the pointers stay valid and the caller must not free
 * them.
 */
#include "GraphUtil/Stages/GStencilData.h"

namespace {

struct Record : GStencilData {
  constexpr Record(GStencilOperation passOperation, unsigned writeMask, GStencilFunction function, unsigned reference,
                   unsigned functionMask)
    : GStencilData(passOperation, StencilOp_Keep, writeMask, function, reference, functionMask) {}
};
// The test compares reference and stored value only in the bits of the function mask, and a pass
// changes only the bits of the write mask. Record 7 passes where bit 0x20 is clear; Replace under
// 0xC0 then sets 0x80 and 0x40 and leaves 0x20 alone. Record 10 needs 0x10 set and 0x40 clear, and
// no record here writes 0x10.
constexpr Record records[] = {
    // clang-format off
  // pass               write function, its reference and mask
    {StencilOp_Keep,    0x00, Stencil_Always,   0x00, 0x00},  // 1
    {StencilOp_Replace, 0xC0, Stencil_Always,   0xE0, 0x00},
    {StencilOp_Replace, 0xE0, Stencil_Always,   0xE0, 0x00},
    {StencilOp_Zero,    0xC0, Stencil_Always,   0xE0, 0x00},
    {StencilOp_Replace, 0xC0, Stencil_Always,   0x60, 0x00},  // 5
    {StencilOp_Keep,    0x00, Stencil_NotEqual, 0x60, 0x20},
    {StencilOp_Replace, 0xC0, Stencil_NotEqual, 0xE0, 0x20},
    {StencilOp_Zero,    0xC0, Stencil_NotEqual, 0xE0, 0x20},
    {StencilOp_Replace, 0xC0, Stencil_NotEqual, 0x60, 0x20},
    {StencilOp_Keep,    0x00, Stencil_Equal,    0x10, 0x50},  // 10
    {StencilOp_Keep,    0x00, Stencil_NotEqual, 0xE0, 0x40},
    {StencilOp_Replace, 0xC0, Stencil_NotEqual, 0xE0, 0x40},
    {StencilOp_Keep,    0x00, Stencil_Equal,    0x10, 0x90},
    {StencilOp_Keep,    0x00, Stencil_NotEqual, 0xE0, 0x80},
    {StencilOp_Replace, 0xC0, Stencil_NotEqual, 0xE0, 0x80},  // 15
    {StencilOp_Replace, 0xE0, Stencil_NotEqual, 0xE0, 0x80},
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
  // Comes before the test for lines, so that a pattern line counts as filling: with fill10 it
  // takes record 11, not 15.
  if (type == RNT_FaceFilling || (type == RNT_CustomGeom && node.isPatternLine())) return choice.filling;
  if (node.isLine()) return choice.line;
  if (!node.isMesh()) return 0;
  return node.getStencilForeground()   ? choice.foregroundMesh
         : node.getStencilBackground() ? choice.backgroundMesh
                                       : choice.mesh;
}
GStencilData const* choose(Choice const& choice, GRenderNode const& node, bool second = false) {
  int const number = chooseNumber(choice, node, second);
  // Numbers start at 1, so 16 means records[15]. A record inserted further up shifts the numbers
  // that the choices use.
  return number ? &records[number - 1] : nullptr;
}

}

GStencilData const* GStencilingOverriderFuncHelper::getStencilData(GRenderNode const& node, ElementColorFillType fill,
                                                                   bool second, bool option2, bool option3) {
  if (fill == ColorFill_10) return choose(fill10, node, second);
  if (fill == ColorFill_11) return choose(fill11, node, second);
  // With both options a foreground mesh finds 0 here and then record 2 in forOption3, while a
  // plain mesh stops at record 6. A line finds 0 in both and ends with record 2 of general.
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
