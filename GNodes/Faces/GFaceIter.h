#pragma once
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GFace.h"

// Walks the faces of a body, each followed by its regions if wanted:
//   for (ActiveGFaceIter it(brep, true); !it.isDone(); it.increment()) it.data()->...
// Active: passes over inactive faces, but still enters their regions.
class ConstGFaceIter {
public:
  ConstGFaceIter() = default;                                                 // done
  ConstGFaceIter(GBRep const* brep, bool activeOnly, bool withRegions);       // null: done
  void init(OwnerArr<GFace> const* faces, int startIndex, bool withRegions);  // activeOnly stays
  void init(GBRep const* brep, int startIndex, bool withRegions) { init(&brep->m_pFaces, startIndex, withRegions); }
  void increment();
  bool isDone() const { return m_current == m_end; }
  GFace const* data() const { return m_current->get(); }
  bool isFaceRegion(GFace const** parent = nullptr) const;  // parent receives the face that it belongs to, or null
private:
  using Place = Owner<GFace> const*;
  void step();
  bool isWanted() const { return !m_activeOnly || isDone() || (data() && data()->isActive()); }
  Place m_current = nullptr, m_end = nullptr;
  Place m_parent = nullptr, m_parentEnd = nullptr;  // inside regions: the face, and the end of the faces
  bool m_withRegions = false;
protected:
  bool m_activeOnly = false;
};

class GFaceIter : public ConstGFaceIter {
public:
  GFaceIter() = default;
  GFaceIter(GBRep* brep, bool activeOnly, bool withRegions) : ConstGFaceIter(brep, activeOnly, withRegions) {}
  void init(OwnerArr<GFace>* faces, int startIndex, bool withRegions) {
    ConstGFaceIter::init(faces, startIndex, withRegions);
  }
  GFace* data() const { return const_cast<GFace*>(ConstGFaceIter::data()); }
  bool isFaceRegion(GFace** parent = nullptr) const {
    return ConstGFaceIter::isFaceRegion(const_cast<GFace const**>(parent));
  }
};

class ConstActiveGFaceIter : public ConstGFaceIter {
public:
  ConstActiveGFaceIter() { m_activeOnly = true; }
  ConstActiveGFaceIter(GBRep const* brep, bool withRegions) : ConstGFaceIter(brep, true, withRegions) {}
};

class ActiveGFaceIter : public GFaceIter {
public:
  ActiveGFaceIter() { m_activeOnly = true; }
  ActiveGFaceIter(GBRep* brep, bool withRegions) : GFaceIter(brep, true, withRegions) {}
};

// Walks the regions of one face. Null: done
class ConstGFaceRegionIter {
public:
  ConstGFaceRegionIter() = default;
  explicit ConstGFaceRegionIter(GFace const* face) { init(face); }
  void init(GFace const* face);
  void increment() { ++m_current; }
  bool isDone() const { return m_current == m_end; }
  GFace const* data() const { return m_current->get(); }
private:
  Owner<GFace> const *m_current = nullptr, *m_end = nullptr;
};

class GFaceRegionIter : public ConstGFaceRegionIter {
public:
  GFaceRegionIter() = default;
  explicit GFaceRegionIter(GFace* face) : ConstGFaceRegionIter(face) {}
  void init(GFace* face) { ConstGFaceRegionIter::init(face); }
  GFace* data() const { return const_cast<GFace*>(ConstGFaceRegionIter::data()); }
};
