#include "GNodes/Placement/GArray.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GArray) {
  list.base<GInstance>();
  list.member("m_stepTrf", &GArray::m_stepTrf);
  list.member("m_numInstances", &GArray::m_numInstances);
}

Owner<GInstance> GArray::copy() const { return Owner<GInstance>(new GArray(*this)); }

void GArray::dump(ADumpContext& out) const {
  GInstance::dump(out);
  auto indent = out.addIndent(2);
  out.printf("GArray of %d instances.\n", m_numInstances);
}
