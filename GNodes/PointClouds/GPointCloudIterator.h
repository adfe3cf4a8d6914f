#pragma once
#include "platform/pointclouds/PointClouds.h"

// Goes through the points of a cloud, batch by batch. The next one is read while this one is drawn.
//   for (; !batches->isDone(); batches->advance())
//     if (batches->hasPoints()) draw(batches->getPoints());
class GPointCloudIterator {
public:
  virtual ~GPointCloudIterator() = default;     // waits for what is being read
  virtual Arr<GColoredPoint>& getPoints() = 0;  // the iterator's own. May be recoloured
  virtual bool hasPoints() const = 0;
  virtual void advance() = 0;
  virtual bool isDone() const = 0;
  void next() { advance(); }
};
