/*
 * Links an overrider in as the drawer's context and unlinks it again, telling the drawer's own
 * bottom context, if there is one, the new head both times.
 */
#include "GraphUtil/Contexts/Overriders/GOverrider.h"
#include "GraphUtil/Drawer/Drawer.h"

namespace {

void setHead(Drawer* drawer, GContext* context) {
  drawer->setContext(context);
  if (GContext* const bottom = drawer->getOwnBottomContext()) bottom->setTopContext(context);
}

}

// The base class must take the former context before setHead replaces it: the destructor puts that
// one back.
GOverrider::GOverrider(Drawer* drawer) : ForwardingContext(drawer->getContext()), m_drawer(drawer) {
  setHead(drawer, this);
}
GOverrider::~GOverrider() { setHead(m_drawer, getOwnerContext()); }
