#pragma once
#include "platform/gdi/DeviceContext.h"

namespace gfx {

// Selects a pen, brush or font until the end of the block, also when that ends by an exception: device contexts only
// remember where the object lies.
template<class Object> class Selected {
public:
  Selected(CDC* dc, Object* object) : before(dc->SelectObject(object)), m_dc(dc) {}
  Selected(Selected const&) = delete;
  ~Selected() { m_dc->SelectObject(before); }
  Object* const before;
private:
  CDC* m_dc;
};

}
