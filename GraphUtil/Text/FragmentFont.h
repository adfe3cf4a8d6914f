/*
 * Selects a fragment's font into a device for the length of a scope, and puts the previous font
 * back at its end.
 */
#pragma once
#include "GraphUtil/Text/TextMeasuring.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"

namespace gfx {

// While it lives, the device has the font of a fragment.
class FragmentFont {
public:
  FragmentFont(UniformTextFragment const& fragment, CDC* dc, double widthScale) : m_dc(dc) {
    LOGFONTW description = dc->getLogFont();
    m_previous = createFragmentFont(fragment, dc, &description, nullptr, widthScale, nullptr);
  }
  ~FragmentFont() {
    // Null when the fragment needed no font of its own.
    if (m_previous) m_dc->SelectObject(m_previous);
  }
  FragmentFont(FragmentFont const&) = delete;
private:
  CDC* m_dc;
  CFont* m_previous;
};

}
