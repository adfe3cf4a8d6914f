#pragma once

// The application calls it once, before it uses the library: the library then stands in its host's list of modules.
extern "C" void InitGraphicsDLL();

namespace gfx {

// The name under which the library's trace events are written.
inline constexpr char traceProvider[] = "Quorvant_Orlix_Graphics";

}
