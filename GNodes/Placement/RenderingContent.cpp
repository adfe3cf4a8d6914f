/*
 * Registers the stored members of the plant and content-file nodes, whose remaining code is inline
 * in their headers; each lists its GNode base before its own members.
 */
#include "GNodes/Placement/GARPlant.h"
#include "GNodes/Placement/GARRpc.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GARPlant) {
  list.base<GNode>();
  list.version(1);
  list.member("m_plantName", &GARPlant::m_plantName);
  list.member("m_plantHeight", &GARPlant::m_plantHeight);
  list.member("m_pruneHeight", &GARPlant::m_pruneHeight);
}

DEFINE_STORED_CLASS(GARRpc) {
  list.base<GNode>();
  list.version(1);
  list.member("m_rpcFilename", &GARRpc::m_rpcFilename);
  list.member("m_sData", &GARRpc::m_sData);
}
