#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GFace.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(GBRep, GNode);

GBRep::GBRep() = default;
GBRep::GBRep(GBRep const& other) : GNode(other) {}
GBRep::~GBRep() = default;
GNode* GBRep::getSubNode(int index) { return m_pFaces[index].get(); }
GNode const* GBRep::getSubNode(int index) const { return m_pFaces[index].get(); }
