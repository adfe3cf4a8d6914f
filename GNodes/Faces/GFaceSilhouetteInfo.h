#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/RefPtr.h"
#include <array>

class GEdge;
class GFace;
class GLod;
class GPolyLine;
class GView;

// The silhouettes of a face, as GFace::computeSilhouettes answers them for one view. Whoever draws them shares them,
// and nobody changes them.
class GFaceSilhouetteInfo {
public:
  GFaceSilhouetteInfo();
  ~GFaceSilhouetteInfo();
  OwnerArr<GPolyLine> curves;
  Arr<Arr<double[2]>> uvCurves;      // where the points of the curves lie on the face; empty: not known
  OwnerArr<GPolyLine> pushedCurves;  // the same curves, moved towards the viewer. May be missing
  Arr<GEdge*> edges;                 // of the face, that silhouettes cross, ...
  Arr<double> params;                // ... and where on them
  int getMemorySize() const;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// What silhouettes in parallel views depend on. Directions and scales that are nearly the same have the same key.
struct GFaceSilhouetteKey {
  GFaceSilhouetteKey(GView const& view, GLod const& lod, bool skipLocallyHidden);
  bool operator==(GFaceSilhouetteKey const&) const = default;
  double getLocalToPixelScale() const;

  std::array<int, 3> toViewer;  // the direction, in steps of 1/10000
  int scale;                    // the level of detail, or without one the power of two below the pixels a foot
  bool usesLod, usesVhlr, isExported, skipsLocallyHidden;
  bool isReflected;  // such a view looks at the face from its other side
};

// Silhouettes as they are drawn: in front of the facets.
class GFaceSilhouetteLines {
public:
  GFaceSilhouetteLines(GFace const& face, GView const& view, GLod const& lod, bool skipLocallyHidden);
  // The same with what GFace::getSilhouetteEdges has answered
  GFaceSilhouetteLines(GFace const& face, GView const& view, GLod const& lod,
                       RefPtr<GFaceSilhouetteInfo const> silhouettes);
  int size() const { return m_silhouettes->curves.size(); }
  // room: for points that have to be moved
  Arr<double[3]> const& getLine(int i, Arr<double[3]>& room) const;
  // The lines of a face make up one curve from 0 to 1, with gaps of the same length between them: where one of them
  // begins and ends
  static std::array<double, 2> findRange(int i, int numLines);
private:
  GFace const& m_face;
  GView const& m_view;
  RefPtr<GFaceSilhouetteInfo const> m_silhouettes;
  bool m_arePushed;  // the face did it
  double m_eps = 0, m_maxDist = 0;
};
