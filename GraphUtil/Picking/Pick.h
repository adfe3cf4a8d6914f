#pragma once
#include "GraphUtil/Picking/ElemPick.h"
#include "platform/geometry/XYZ.h"

class GEdge;
class GNode;
class GPick;
class GRep;
class StableElementIdConverterInterface;

// Names something that was picked in a view: an element, or a part of its graphics, through instances and linked
// documents. A path of steps, one for each element on the way. Picks are compared, stored and looked up; the nodes
// themselves may change meanwhile.
//
// i is the number of a step; with fromEnd the last one is 0. Where there is no such step, the answer is -1, 0, false or
// empty.
class Pick {
public:
  DECLARE_VALUE_CLASS(Pick);
  CLASS_ALLOCATION;
  Pick() = default;                  // empty
  explicit Pick(ElementId element);  // as a whole. -1: empty
  explicit Pick(ElemPick const& step) { m_elemPicks.append(step); }
  explicit Pick(GPick const& found);  // what picking has found
  void assign(Pick const& other) { *this = other; }
  Owner<Pick> copy() const { return Owner<Pick>(new Pick(*this)); }
  void clear() { *this = Pick(); }

  // --- what it names
  bool empty() const { return m_elemPicks.empty(); }
  int numElements() const { return m_elemPicks.size(); }  // steps
  ElemPick const* begin() const { return m_elemPicks.begin(); }
  ElemPick const* end() const { return m_elemPicks.end(); }
  ElemPick const& getElemPick(int i, bool fromEnd = false) const;  // an empty one where there is none
  // -1 in a linked document
  ElementId getElemId(int i = 0, bool fromEnd = false) const { return getElemPick(i, fromEnd).getElemId(); }
  ForeignElemRef getForeignElemRef(int i, bool fromEnd = false) const {
    return getElemPick(i, fromEnd).getForeignElemRef();
  }
  ElementId getLocalOrForeignElemId(int i, bool fromEnd = false) const {
    return getElemPick(i, fromEnd).getLocalOrForeignElemId();
  }
  ElemPickType getElemPickType(int i, bool fromEnd = false) const { return getElemPick(i, fromEnd).getElemPickType(); }
  // The symbol of a link
  ElementId getReferencedElemId(int i) const { return getElemPick(i).getReferencedElemId(); }
  ElementId getLinkedElementId() const;  // in the linked document, when the pick begins with a link; or -1

  int numTags(int i, bool fromEnd = false) const { return getElemPick(i, fromEnd).tagDepth(); }
  int numSubTags(int i, bool fromEnd = false) const { return getSubTag(i, 0, fromEnd) != -1; }
  int getTag(int i, int position, bool fromEnd = false, bool positionFromEnd = false) const;  // see ElemPick
  int getSubTag(int i, int k, bool fromEnd = false) const { return getElemPick(i, fromEnd).getSubTag(k); }
  int getLastTag() const { return numTags(0, true) ? getTag(0, 0, true, true) : -1; }
  int depth() const;            // positions of all steps together
  int getTag(int depth) const;  // at one of them, from 1 on. -1 and a warning beyond

  // Of the last step: where on the curve or surface
  double getParam(int k) const { return getElemPick(0, true).getParam(k); }
  bool hasParam(int k) const { return getElemPick(0, true).hasParam(k); }
  int getCutEdgeIndex() const { return getElemPick(0, true).getCutEdgeIndex(); }

  bool isElement() const { return numElements() == 1 && m_elemPicks[0].compatibilityDepth() == 0; }
  bool isForeign() const { return !getForeignElemRef(1).empty(); }  // in a linked document
  bool isCutEdge() const { return getElemPickType(0, true) == ElemPick_CutEdge && getCutEdgeIndex() != -1; }
  bool isCutEdgeInPick(GEdge const& edge) const;  // is it this edge?

  // Not compared. The point isn't stored.
  ElementId getOwnerDBView() const { return m_ownerDBViewId; }  // of elements that one view has for itself; else -1
  void setOwnerDBView(ElementId view) { m_ownerDBViewId = view; }
  bool hasGlobalPoint() const { return m_hasGlobalPoint; }  // where it was picked in the model
  void getGlobalPoint(double* point) const { std::copy_n(m_globalPoint.data(), 3, point); }
  void dump(ADumpContext& out) const;

  // --- as text (PickText.cpp)
  // To store and exchange: the elements of this document go by the stable ids that the application gives them. An
  // element that has none: InvalidObjectException
  AString convertToStableRepresentation(StableElementIdConverterInterface const& converter) const;
  // ArgumentException when the text names no pick
  static Owner<Pick> parseFromStableRepresentation(StableElementIdConverterInterface const& converter,
                                                   AString const& rep);
  AString toString() const;  // for logs: "5-7-9-LINE-2"

  // --- comparing. Only for cut edges do types count
  bool equalTo(Pick const& other) const;
  friend bool operator<(Pick const& a, Pick const& b);   // a pick comes right before all that go on deeper
  CompareSetResult compareSet(Pick const& other) const;  // does one lie inside the other?

  // --- building, from the element down. False: refused, and nothing has changed
  // Adds the element's id, then tags of nodes; after a link or instance an element's id again. Not -1
  bool pushTag(int tag);
  bool pushElementId(ElementId element);  // a tag where only an element may come
  // Adds the node's tag, and what the node is. An edge without a tag goes by its face
  bool pushGNode(GNode const& node, int subTag, double const* params);
  bool pushCutEdge(int tag, int subTag, int edgeIndex, ElementId ownerView);
  void popTag();
  void popElement();

  // What the last step ends at. Parameters may be null.
  void setLinear(int subTag, double const* param);
  void setSurface(int subTag, double const* uv);
  void setCutEdge(int subTag, double const* param, int edgeIndex);
  void setInstance();
  void setSubelement();
  void setKvoLink(ElementId symbol);  // not for a foreign step

  // --- linked documents. A pick there begins with the link, whose steps are its prefix; inside the document it is
  // known without them
  void makeForeign(Pick const& prefix);
  void makeLocal(bool keepForeign);  // without the prefix. keepForeign: the elements stay foreign
  void makeKvoLinkPrefix();          // only the prefix
  void dropFirstElement();
  // Makes it of a pick inside the linked document. InvalidOperationException when it is none
  Owner<Pick> createLinkPick(ElementId linkInstance, ElementId symbol) const;
  Owner<Pick> createPickInLink() const;  // the way back
  void substituteTagForEquivalentPick(int i, int k, int tag);

  // Finds the way again that an old pick takes through the graphics of its element, and renews the pick from there on.
  // Old picks may name an edge in place of its face, and parts by one more tag. False: it isn't there, and the pick
  // stays as it was (PickUpgrade.cpp)
  bool upgrade(GRep const* graphics);

private:
  ElemPick* lastStep();                             // null, and a failed assertion, when there is none
  int linkPrefixSize(char const* operation) const;  // 0, and a warning, when nothing follows a link
  void setSubPick(ElemPickType type, Owner<SubPick> details);

  Arr<ElemPick> m_elemPicks;
  ElementId m_ownerDBViewId;
  XYZ m_globalPoint;
  bool m_hasGlobalPoint = false;
};

// For containers: compares without the links at the begin, so that elements of linked documents are found by the pick
// inside. See CompElemPickLoose
template<int N> struct CompPickLoose {
  bool operator()(Pick const& a, Pick const& b) const {
    auto const isLink = [](ElemPick const& step) { return step.getElemPickType() == ElemPick_KvoLink; };
    return std::lexicographical_compare(std::find_if_not(a.begin(), a.end(), isLink), a.end(),
                                        std::find_if_not(b.begin(), b.end(), isLink), b.end(), CompElemPickLoose<N>());
  }
};
