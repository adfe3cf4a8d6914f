#pragma once
#include "GNodes/Tree/GNode.h"

// Keeps the place of a body while its tree is copied. Holds the body's number in the GRepCopyHelper.
class GFakeBRep : public GNode {
public:
  DECLARE_GNODE_CLASS(GFakeBRep);
  GFakeBRep() = default;
  explicit GFakeBRep(int recoveryKey) : m_recoveryKey(recoveryKey) {}
  int getRecoveryKey() const { return m_recoveryKey; }
private:
  int m_recoveryKey = -1;
};
