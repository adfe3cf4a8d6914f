/*
 * Reads a cloud in batches, with one batch in the caller's hands while a worker fills the next.
 * The constructor reads the first batch itself, and takeBatch then swaps the two arrays and starts
 * the next read. advance waits for that read, or does it on the spot when no worker took it. An
 * empty batch marks the end.
 */
#include "GNodes/PointClouds/GPointCloudIteratorImpl.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GraphUtil/Stages/GStageIterator.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Bitmap.h"
#include <algorithm>
#include <utility>

CostAccumulator& TaskPointCloudLoad::getCostAccumulator() const {
  static CostAccumulator account("bTaskPointCloudLoad");
  return account;
}

void TaskPointCloudLoad::read(char const* doing) {
  if (batch.empty()) return;
  int count = 0;
  try {
    // The count comes from the source and sets the size of the batch, so it is kept within what
    // was asked for. After an exception it is still 0, which ends the iteration.
    count = std::clamp(m_source->readPoints(batch.data(), batch.size()), 0, batch.size());
  } catch (...) {
    dbgWarn(8, "GraphUtil/PointCloudUtil", "Exception encountered while %s Point Cloud <%s> from the engine <%s>",
            doing, m_cloud.getCloudId().toUtf8().c_str(), m_cloud.getEngineId().toUtf8().c_str());
  }
  batch.resize(count);
  for (GColoredPoint& point : batch)
    point.color = (m_swapsRedAndBlue ? gfx::swapRedAndBlue(point.color) : point.color) & 0xFFFFFF;
}

GPointCloudIteratorImpl::GPointCloudIteratorImpl(IPointSetIterator* points, GPointCloud const& cloud,
                                                 GStageIterator* stageIterator, PointCloudColorEncoding colorEncoding,
                                                 int maxPoints, int batchSize)
  : m_stageIterator(stageIterator), m_maxPoints(maxPoints), m_batchSize(std::max(batchSize, 0)) {
  IPointCloudAccess const* const access = cloud.getAccess();
  bool const swapsRedAndBlue =
      access && gfx::isRedLowest(access->getColorEncoding()) != gfx::isRedLowest(colorEncoding);
  m_task = std::make_shared<TaskPointCloudLoad>(points, cloud, swapsRedAndBlue);
  m_task->batch.resize(getNextSize());
  m_task->read("reading initial points of");
  takeBatch();
}

// With a limit of 10000 and batches of 50000, the first size is min(50000, 10000 + 8192) = 18192.
// Then the limit is passed and the size is 0.
int GPointCloudIteratorImpl::getNextSize() const {
  constexpr int slack = 8192;
  if (m_maxPoints < 0) return m_batchSize;
  if (m_numPointsRead >= m_maxPoints) return 0;
  return int(std::min<std::int64_t>(m_batchSize, m_maxPoints - m_numPointsRead + slack));
}

void GPointCloudIteratorImpl::takeBatch() {
  std::swap(m_points, m_task->batch);
  m_numPointsRead += m_points.size();
  m_task->batch.resize(m_points.empty() ? 0 : getNextSize());
  // An empty handle tells advance that no worker has the batch.
  if (!m_task->batch.empty()) m_run = ManageThreadPool::tryInhabitWorker(m_task);
}

// When the stage stops, m_points is already empty, so isDone holds. The task's batch is left
// alone, as the worker may still be writing to it.
void GPointCloudIteratorImpl::advance() {
  m_points.clear();
  if (!m_run) m_task->produceResults();  // no thread was free, or nothing is left to read
  else if (!waitForBatch()) return;
  takeBatch();
}

bool GPointCloudIteratorImpl::waitForBatch() {
  constexpr std::chrono::milliseconds slice{200};
  // Waits in slices so that the stage is asked again after each one. Without a stage, the wait
  // below does it all.
  while (m_stageIterator && !m_run.wait(slice))
    if (m_stageIterator->stopAtGRep(nullptr, 0)) return false;
  m_run.wait();
  // Without this, advance would take the finished run for a new one when takeBatch starts none.
  m_run = TaskRunHandle();
  return true;
}
