#pragma once
#include "platform/foundation/Arr.h"
#include "platform/geometry/SimplePlane.h"
#include "platform/objects/AObject.h"
#include <cstdint>
#include <memory>
class AString;
struct Outline2d;
struct Trf4;

// In national coordinates neighbouring floats lie more than a foot apart: there the cloud stands in a symbol, with
// points round its origin, and an instance places it.
struct GColoredPoint {  // 16 bytes, read in bulk
  float x = 0, y = 0, z = 0;
  std::uint32_t color = 0;  // three colour bytes; the top byte means nothing
};

// Which colour sits in the lowest byte. Unknown is read as BlueLowest.
enum class PointCloudColorEncoding : int { Unknown = -1, BlueLowest = 0, RedLowest = 1 };

namespace gfx {
// Compare these, not the encodings
constexpr bool isRedLowest(PointCloudColorEncoding e) { return e == PointCloudColorEncoding::RedLowest; }
}

// Planes whose normals point into the part that is kept. Clips a cloud, or highlights a part of it.
class MultiPlaneFilter : public AObject {
public:
  MultiPlaneFilter();  // keeps everything
  // Null: a number isn't finite or a normal is zero
  static Owner<MultiPlaneFilter> createMultiPlaneFilter(Arr<SimplePlane> const& planes);
  Arr<SimplePlane> const& getPlanes() const;         // as given
  bool testPoint(GColoredPoint const& point) const;  // inside all planes, or within 1e-9 of them
  DECLARE_RUNTIME_CLASS(MultiPlaneFilter);
private:
  Arr<SimplePlane> m_planes;
};

class IPointSetIterator {
public:
  virtual ~IPointSetIterator() = default;
  // How many were written, 0 at the end. May throw. One thread at a time, not always the same
  virtual int readPoints(GColoredPoint* points, int maxCount) = 0;
};

class IPointCloudAccess {
public:
  virtual ~IPointCloudAccess() = default;
  virtual PointCloudColorEncoding getColorEncoding() const = 0;
  // Only points inside the filter, which is copied. Of many points views read the first ones alone, so these should
  // come from all over the cloud
  virtual Owner<IPointSetIterator> createPointSetIterator(MultiPlaneFilter const& filter) = 0;
};

class ZUVQuery;  // the application's running query of a cloud; only handed through

// A cloud whose own engine draws and picks it. Found by dynamic_cast; the library reads no points from it.
class PointCloudAccessKPX : public IPointCloudAccess {
public:
  virtual bool isLegacyLargeOffset() const = 0;
  virtual XYZ getToWorldFromGlobalOffset() const = 0;  // for legacy offsets: taken off the planes' points first
  // Number of points between the planes
  virtual int readPoints(Arr<AString> const& scanIds, Arr<SimplePlane> const& planes, double tolerance) = 0;
  virtual bool hitTest(ZUVQuery* query, Trf4 const& localToPage, Outline2d const& box, XYZ const& point, XYZ* hit) = 0;
};

namespace gfx {

class PointCloudInMemory : public IPointCloudAccess {
public:
  // Large clouds, which scanners fill wall by wall, are shuffled.
  explicit PointCloudInMemory(Arr<GColoredPoint> const& points,
                              PointCloudColorEncoding encoding = PointCloudColorEncoding::RedLowest);
  PointCloudColorEncoding getColorEncoding() const override;
  Owner<IPointSetIterator> createPointSetIterator(MultiPlaneFilter const& filter) override;  // may outlive this object
private:
  std::shared_ptr<Arr<GColoredPoint> const> m_points;
  PointCloudColorEncoding m_encoding;
};

}
