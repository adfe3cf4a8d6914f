#pragma once
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"

class GText;

// Keeps a text for the drawing commands that refer to it. Held by RefPtr.
class GTextHolder {
public:
  virtual ~GTextHolder() = default;
  virtual GText const* getText() const = 0;  // null: none
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// A text of the model. It outlives the holder.
class GTextHolderConst : public GTextHolder {
public:
  explicit GTextHolderConst(GText const* text) : m_text(text) {}
  GText const* getText() const override { return m_text; }
private:
  GText const* m_text;
};

// A text made for the drawing
class GTextHolderOwner : public GTextHolder {
public:
  explicit GTextHolderOwner(GText* text);  // takes it over
  ~GTextHolderOwner() override;
  GText const* getText() const override { return m_text.get(); }
private:
  Owner<GText> m_text;
};
