#pragma once
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"

class GFilling;

// Keeps a filling for the drawing commands that refer to it. Held by RefPtr.
class GFillingHolder {
public:
  virtual ~GFillingHolder() = default;
  virtual GFilling const* getFilling() const = 0;  // null: none
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// The face's own filling. The face outlives the holder.
class GFillingHolderConst : public GFillingHolder {
public:
  explicit GFillingHolderConst(GFilling const* filling) : m_filling(filling) {}
  GFilling const* getFilling() const override { return m_filling; }
private:
  GFilling const* m_filling;
};

// A filling made for the drawing
class GFillingHolderOwner : public GFillingHolder {
public:
  explicit GFillingHolderOwner(GFilling* filling);  // takes it over
  ~GFillingHolderOwner() override;
  GFilling const* getFilling() const override { return m_filling.get(); }
private:
  Owner<GFilling> m_filling;
};
