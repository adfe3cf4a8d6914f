#pragma once
#include "GraphUtil/Traversal/GVisitor.h"

class GBRep;
class GFace;

// Takes the identity off the nodes of a tree: tags, reference and handle flags, the edges of faces included. Shared
// graphics stay as they are.
//   GNodeMarker().setKeepRefs().traverse(node);
class GNodeMarker : public GVisitorOf<GNodeMarker> {
public:
  GNodeMarker() = default;
  GNodeMarker& setKeepTags() {
    m_keepTags = true;
    return *this;
  }
  // Keeps the tags of faces and bodies only
  GNodeMarker& setKeepFaceTags() {
    m_keepFaceTags = true;
    return *this;
  }
  GNodeMarker& setKeepRefs() {
    m_keepRefs = true;
    return *this;
  }
  // Also enters instances that own their symbol
  GNodeMarker& setMarkGInstWithEmbeddedGReps() {
    m_markEmbedded = true;
    return *this;
  }
  static GVisitorActionMap const _m_actionMap;
protected:
  friend class GVisitorOf<GNodeMarker>;
  GNodeMarker(GNodeMarker const& parent, GNode const& node);
private:
  void visitGNode(GNode const& node);
  void visitGBRep(GBRep const& brep);
  void visitGFace(GFace const& face);
  void mark(GNode const& node, bool keepTag) const;
  bool m_keepTags = false;
  bool m_keepFaceTags = false;
  bool m_keepRefs = false;
  bool m_markEmbedded = false;
};
