/*
 * Walks an element's tree once and packs the findings into the single word that GRep's questions
 * read. GRep::updateCachedInfo starts a visitor at the element; the visitors below it write into
 * the same Found, while marks such as being inside an instance are handed down by value. A nested
 * element isn't walked but asked for its own summary, which may have to be computed first. At the
 * end the findings are combined with the element's object type and flags, and stored.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GConditionSelected.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "gensrc/DebugModes.h"
#include <algorithm>

// The summary of an element's tree, as one word. The questions of GRep say what its bits mean.

namespace {

struct Found {
  std::int64_t numNodes = 0;
  bool texts = false;  // text-like nodes
  bool trf = false;    // nodes with a transform of their own
  bool hilited = false;
  bool directContext = false;  // DirectContext3D nodes
  bool nonSymbolic = false;
  bool nonSymbolicInstance = false;
  bool instance = false;
  bool scaledInstance = false;
  bool nonInstanced = false;  // parts outside every instance
  bool all() const {
    return texts && trf && hilited && directContext && nonSymbolic && instance && scaledInstance && nonInstanced;
  }
};

// The count has bits 0 to 21 of the word. A larger one is cut to 4,194,303, or it would spill into
// the flags above.
constexpr int maxNodeCount = (1 << 22) - 1;

// Some 3D view looks that way, or shows the element selected.
bool dependsOnView(GConditionBase const& condition) {
  // Selection and view direction have no fixed answer in the test data, so isFor3dViews takes such
  // conditions as met.
  if (dynamic_cast<GConditionSelected const*>(&condition)) return true;
  if (auto const* const value = dynamic_cast<GConditionInt const*>(&condition))
    return value->getParamType() == GCT_HiliteCode;
  GCComp const comparison = condition.getGCComp();
  return comparison == GC_SameHemisphere || comparison == GC_OppositeHemisphere ||
         comparison == GC_AzimuthSameQuadrant || comparison == GC_AzimuthOppositeQuadrant;
}

// One detail level at which all conditions hold together is enough. Two conditions that are met
// only at different levels don't pass. A filter without conditions passes at the first level,
// since all_of is true for an empty range.
bool isFor3dViews(GFilter const& filter) {
  for (ViewDetailLevel::Enum level : {ViewDetailLevel::Coarse, ViewDetailLevel::Medium, ViewDetailLevel::Fine}) {
    GFilterTestData const data(VT_3d, nullptr, nullptr, false, level, nullptr, nullptr);
    if (std::ranges::all_of(filter.getConditions(), [&](Owner<GConditionBase> const& condition) {
          return dependsOnView(*condition) || condition->isSatisfied(data);
        }))
      return true;
  }
  return false;
}

}

class GRepCachedInfoUpdater : public GVisitorOf<GRepCachedInfoUpdater> {
public:
  explicit GRepCachedInfoUpdater(Found& found) : m_found(found) {}
  // The marks are copies, so what a node sets holds for the nodes below it and not for its
  // siblings. Only m_found is shared.
  GRepCachedInfoUpdater(GRepCachedInfoUpdater const& parent, GNode const& node)
    : GVisitorOf(parent, node), m_found(parent.m_found), m_isInInstance(parent.m_isInInstance),
      m_isSymbolic(parent.m_isSymbolic) {}
  static GVisitorActionMap const _m_actionMap;

private:
  void visitGNode(GNode const& node) {
    GNodeType const type = node.getGNodeType();
    bool const showSymbolic = DebugModes::DontSkipSymbolicInstancesIn3dViews.isOn();
    ++m_found.numNodes;
    if (node.getVisibleType() == VisType_PickedOrRetouched) m_found.hilited = true;

    switch (type) {
    case GNodeType::GBRep:
    case GNodeType::GComponentRef:
    case GNodeType::GElement:
    case GNodeType::GGroup: break;
    case GNodeType::GInstance:
      // Set before the sub-nodes are visited, so that they aren't taken for parts outside
      // instances. A GKvoLink has a transform too, but leaves this mark alone.
      m_isInInstance = true;
      m_found.instance = true;
      if (static_cast<GInstance const&>(node).getHasScale()) m_found.scaledInstance = true;
      [[fallthrough]];
    case GNodeType::GKvoLink:
      m_found.trf = true;
      if (showSymbolic) m_found.nonSymbolicInstance = true;
      break;
    // Counted as a node, but otherwise only what it places matters; the return keeps the placer
    // itself from being taken for a visible part.
    case GNodeType::GScreenPlacer:
      if (GNode const* placed = static_cast<GScreenPlacer const&>(node).getGNode()) traverse(*placed);
      return;
    case GNodeType::GGTag:
    case GNodeType::GImage:
    case GNodeType::GText:
    case GNodeType::GRichText: m_found.texts = true; [[fallthrough]];
    default:
      if (type == GNodeType::GDirectContext3D) m_found.directContext = true;
      if (!m_isInInstance) m_found.nonInstanced = true;
    }

    // Groups, bodies and the like say nothing here, their sub-nodes decide. Once a filter has set
    // m_isSymbolic, no filter further down clears it.
    switch (type) {
    case GNodeType::GBRep:
    case GNodeType::GComponentRef:
    case GNodeType::GElement:
    case GNodeType::GGroup: break;
    case GNodeType::GFilter:
      if (!showSymbolic && !m_isSymbolic) m_isSymbolic = !isFor3dViews(static_cast<GFilter const&>(node));
      break;
    default:
      if (!showSymbolic && !m_isSymbolic) m_found.nonSymbolic = true;
    }

    // The first 100 nodes are counted whatever has been found. After that the count may fall short
    // of the real number.
    if (m_found.numNodes > 100 && m_found.all()) return;  // nothing more to learn below this node
    // At depth 0 the element is the one whose summary is being made. Asking it here would call
    // updateCachedInfo again, without end.
    if (type == GNodeType::GElement && getDepth() > 0) addElement(static_cast<GElement const&>(node));
    else traverseSubnodesOf(node);
  }

  // An element inside another one has its own summary.
  void addElement(GElement const& element) {
    if (element.hasMixedObjectType()) m_found.texts = true;
    if (element.hasTrf()) m_found.trf = true;
    if (element.hasHilited()) m_found.hilited = true;
    // Bit 27 has no question in GRep, so it is read from the word itself; that takes the
    // friendship.
    if (gfx::getBits(element.getCachedInfo(), 27, 1)) m_found.directContext = true;
    // Inside an instance, the element's plain parts are parts of an instance for the outer
    // element, too. Outside, the two kinds stay apart.
    if (m_isInInstance) m_found.nonSymbolicInstance |= element.hasNonSymbolicPart() || element.hasNonSymbolicInstance();
    else {
      m_found.nonSymbolic |= element.hasNonSymbolicPart();
      m_found.nonSymbolicInstance |= element.hasNonSymbolicInstance();
    }
  }

  Found& m_found;
  bool m_isInInstance = false;
  bool m_isSymbolic = false;  // below a filter that no 3D view passes
};

constinit GVisitorActionMap const GRepCachedInfoUpdater::_m_actionMap([](GVisitorActionMap& map) {
  // One action serves all kinds of nodes, as visitGNode tells them apart by type.
  map.add<&GRepCachedInfoUpdater::visitGNode>();
});

void GRep::updateCachedInfo() const {
  Found found;
  GRepCachedInfoUpdater(found).traverse(*this);

  bool const isModel = m_gElemType == ObjType_Model;
  // Needs an instance, and none with a scale. Parts outside instances don't prevent it unless the
  // debug mode is on.
  bool const isInstanced = found.instance && !found.scaledInstance && !found.directContext && isModel &&
                           !directTraverse() && numSubNodes() > 0 &&
                           !(found.nonInstanced && DebugModes::DontUseGeometryInstancingWithNonInstancedPart.isOn());
  std::uint32_t word = std::uint32_t(std::min<std::int64_t>(found.numNodes, maxNodeCount));
  // Either 1 or 2 is written, so the word is never 0, which would mean that it isn't computed. Two
  // nodes in a drafting element give 2 + 2 * 2^23 = 16,777,218 before the higher bits are set.
  gfx::setBits(word, 23, 2, isModel && found.texts ? 1 : 2);
  gfx::setBits(word, 25, 1, found.trf);
  gfx::setBits(word, 26, 1, found.hilited);
  gfx::setBits(word, 27, 1, found.directContext);
  gfx::setBits(word, 28, 1, found.nonSymbolic);
  gfx::setBits(word, 29, 1, found.nonSymbolicInstance);
  gfx::setBits(word, 30, 1, isInstanced);
  gfx::setBits(word, 31, 1, found.nonInstanced);
  // Stored in one step after everything is in place: another thread sees 0 or a complete word.
  m_cachedInfo = word;
}
