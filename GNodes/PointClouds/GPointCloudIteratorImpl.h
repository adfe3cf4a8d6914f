#pragma once
#include "GNodes/PointClouds/GPointCloudIterator.h"
#include "platform/threads/Tasks.h"

class AString;
class GPointCloud;
class GStageIterator;

// Reads batches, in the background or not. Only one thread at a time does so.
class TaskPointCloudLoad : public Task {
public:
  TaskPointCloudLoad(IPointSetIterator* points, GPointCloud const& cloud, bool swapsRedAndBlue)
    : m_source(points), m_cloud(cloud), m_swapsRedAndBlue(swapsRedAndBlue) {}
  void produceResults() override { read("iterating over"); }
  CostAccumulator& getCostAccumulator() const override;

  void read(char const* doing);  // as many points as the batch is large, which shrinks to those that there were
  Arr<GColoredPoint> batch;
private:
  IPointSetIterator* m_source;
  GPointCloud const& m_cloud;
  bool m_swapsRedAndBlue;
};

class GPointCloudIteratorImpl : public GPointCloudIterator {
public:
  GPointCloudIteratorImpl(IPointSetIterator* points, GPointCloud const& cloud, GStageIterator* stageIterator,
                          PointCloudColorEncoding colorEncoding, int maxPoints, int batchSize);
  Arr<GColoredPoint>& getPoints() override { return m_points; }
  bool hasPoints() const override { return !m_points.empty(); }
  void advance() override;
  bool isDone() const override { return m_points.empty(); }

private:
  bool waitForBatch();  // false: the stage wants no more
  void takeBatch();     // makes it the current one, and begins to read the next
  int getNextSize() const;

  std::shared_ptr<TaskPointCloudLoad> m_task;
  TaskRunHandle m_run;  // ends before the task
  Arr<GColoredPoint> m_points;
  GStageIterator* m_stageIterator;
  int m_maxPoints, m_batchSize;
  std::int64_t m_numPointsRead = 0;
};
