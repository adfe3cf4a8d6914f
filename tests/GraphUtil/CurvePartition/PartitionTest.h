/*
 * Shares the length measurement and a line maker among the partition tests, which check results
 * against this measure instead of the code they test.
 */
#pragma once
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GraphUtil/CurvePartition/GCurvePartition.h"
#include "GraphUtil/CurvePartition/PolycurveParam.h"
#include "tests/GNodes/Splines/SplineTest.h"

using PartitionTest = HostTest;

// The length along a curve, from polylines that are refined where that still makes a difference
inline double measure(GCurve const& curve, double start, double end, int depth = 0) {
  double const middle = (start + end) / 2;
  XYZ const a = pointAt(curve, start), b = pointAt(curve, middle), c = pointAt(curve, end);
  double const chord = (c - a).length(), chords = (b - a).length() + (c - b).length();
  // Halving an interval quarters the error of its chord, so a third of the gain is what remains.
  // The first levels always split, because the middle of an S-shaped piece may lie on its chord
  // and look straight. Depth 40 ends the recursion in any case.
  if (depth > 5 && (chords - chord < 1e-9 || depth == 40)) return chords + (chords - chord) / 3;
  return measure(curve, start, middle, depth + 1) + measure(curve, middle, end, depth + 1);
}

inline GLine makeLine(XYZ const& start, XYZ const& end) { return GLine(true, start.data(), end.data(), -1); }
