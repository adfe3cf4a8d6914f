/*
 * Keeps the library's module record and links it on request.
 */
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "platform/services/Services.h"

namespace {
DllStatics s_module("Graphics");
}

void InitGraphicsDLL() { s_module.makeNewLinkLibrary(); }
