/*
 * Stores, copies and dumps a repeated instance; each of these handles the GInstance part first,
 * then what the array adds.
 */
#include "GNodes/Placement/GArray.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GArray) {
  list.base<GInstance>();
  list.member("m_stepTrf", &GArray::m_stepTrf);
  list.member("m_numInstances", &GArray::m_numInstances);
  // Runs for data of any version, since a bad count can come from any file. 100000 stays as it is,
  // while 100001 is reported and becomes 1.
  list.upgrade(gfx::anyVersion, [](GArray& array) {
    constexpr int mostInstances = 100'000;  // far more than any building has in a row
    if (array.m_numInstances <= mostInstances) return;
    dbgWarn(8, "GNodes/GArray", "An array of %d instances can't be right. Only the first is kept.",
            array.m_numInstances);
    array.m_numInstances = 1;
  });
}

Owner<GInstance> GArray::copy() const { return Owner<GInstance>(new GArray(*this)); }

void GArray::dump(ADumpContext& out) const {
  GInstance::dump(out);
  auto indent = out.addIndent(2);
  out.printf("GArray of %d instances.\n", m_numInstances);
}
