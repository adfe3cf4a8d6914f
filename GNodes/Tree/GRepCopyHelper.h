#pragma once
#include "GNodes/Tree/GGroup.h"

// Copies element graphics with its bodies. Those are heavy and belong to the application, so they stay out of the
// ordinary copy:
//   GRepCopyHelper helper;
//   helper.temporaryDetach(source);                  // placeholders stand for the bodies
//   Owner<GRep> copy = copyObject(source);           // or any other copy of the light tree
//   helper.copyGeometries();
//   helper.restoreAndAttachCopies(source, copy.get());
class GRepCopyHelper {
public:
  GRepCopyHelper() = default;
  GRepCopyHelper(GRepCopyHelper const&) = delete;
  ~GRepCopyHelper();  // warns while it still holds bodies, and destroys them

  void temporaryDetach(GGroup* group);
  void copyGeometries();
  // Either may be null; the other bodies then stay here
  void restoreAndAttachCopies(GGroup* sourceGroup, GGroup* copyGroup);
private:
  void restoreOrAttachGroup(GGroup* group, bool fromHeld);
  OwnerArr<GNode> m_held, m_copies;  // by recovery key
};
