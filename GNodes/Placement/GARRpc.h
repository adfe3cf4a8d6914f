#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/AString.h"

// Names a file of ready-made content for renderers, with the data that goes with it. Nothing else is drawn.
class GARRpc : public GNode {
public:
  DECLARE_GNODE_CLASS(GARRpc);
  GARRpc() = default;
  GARRpc(AString const& rpcFileName, AString const& data) : m_rpcFilename(rpcFileName), m_sData(data) {}
  AString const& getRPCFileName() const { return m_rpcFilename; }
  void setRPCFileName(AString const& name) { m_rpcFilename = name; }
  AString const& getData() const { return m_sData; }
  void setData(AString const& data) { m_sData = data; }
private:
  AString m_rpcFilename;
  AString m_sData;
};
