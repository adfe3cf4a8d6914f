/*
 * Fills in the polylines of the silhouette records that the context has collected. The records are
 * shared out in ranges. Each range works with its own copy of the view, moved into the local
 * coordinates of the record at hand, and no two ranges hold the same record, so results are
 * written without a lock. A stop flag and a count of the records begun connect the threads.
 */
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GFaceSilhouetteInfo.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Stages/GStageIterator.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/threads/Threads.h"
#include <atomic>
#include <tbb/parallel_for.h>

// Computes the silhouettes that were put off, some of them on each thread.

namespace {

// The local coordinates of a view of one's own, for records one after the other
class LocalView {
public:
  explicit LocalView(GView const& view) : m_view(view) {}
  GView const& enter(GSilhouettesDrawInfo const& info) {
    // Neighbours with the same instance number share one push. For the numbers -1, 4, 4, 7 the
    // first 4 pushes, the second reuses it, and 7 pops and pushes again.
    if (info.instanceNumber != m_number) {
      if (m_number >= 0) m_view.popLocalTrf(m_mirror);
      m_number = info.instanceNumber;
      m_mirror = info.mirror;
      if (m_number >= 0) m_view.pushLocalTrf(info.localToGlobal, info.scale, info.mirror, ScaleControl_Model);
    }
    return m_view;
  }
private:
  GView m_view;
  int m_number = -1;  // none
  bool m_mirror = false;
};

void calculate(GSilhouettesDrawInfo& info, GView const& view) {
  GFaceSilhouetteLines const lines(info.node.getFace(), view, info.lod, info.node.getSkipLocallyHidden());
  Arr<double[3]> room;
  // A second run replaces the lines instead of adding to them.
  info.silhouettes.clear();
  for (int i = 0; i < lines.size(); ++i) {
    info.silhouettes.append(Owner(new GPolyLine));
    info.silhouettes.back()->setCoord(lines.getLine(i, room));
  }
}

}

void GGeomContext::calculateSilhouettes(Drawer* drawer, GStageIterator* iterator) {
  static CostAccumulator account("fCalculateSilhouettes");
  OwnerArr<GSilhouettesDrawInfo>* const infos = getSilhouettesDrawInfo();
  if (!infos || infos->empty()) return;

  MultiThreadedScope const severalThreads;
  Mux::ChannelSwitchingTask const channel;
  std::atomic<bool> isStopped{false};
  std::atomic<int> numDone{0};
  tbb::task_group_context group;
  auto const calculateSome = [&](tbb::blocked_range<int> const& range) {
    CostAccumulator::Scope const time(account);
    Mux::ThreadSafeChannelAccess const access(&channel);
    LocalView view(*drawer->getContext()->getGView());
    // After a stop, each thread finishes the record it is in and takes no other.
    for (int i = range.begin(); i < range.end() && !isStopped; ++i) {
      // only the main thread may ask the iterator
      if (iterator && MainThreadInfo::isInMainThread() && iterator->stopAtGRep(drawer, numDone)) {
        isStopped = true;
        return;
      }
      // Counts before the work, so the iterator also hears of records that are still being
      // computed.
      ++numDone;
      GSilhouettesDrawInfo& info = *(*infos)[i];
      calculate(info, view.enter(info));
    }
  };
  tbb::parallel_for(tbb::blocked_range<int>(0, infos->size(), 1), calculateSome, tbb::auto_partitioner(), group);
}
