#pragma once

class GFace;

// Faces made by cutting an element have negative tags. Their range tells what kind of cut face it is.
struct CutFaceInfo {
  static constexpr int getFirstLayerFaceTag() { return -1000; }  // the highest one; they go down from there
  static constexpr int getFirstProfileFaceTag() { return -9999; }
  static constexpr int getFirstBackProfileFaceTag() { return -19999; }
  static constexpr int getFirstViewSpecificTag() { return -99999; }

  static constexpr bool isLayerFaceTag(int tag) {
    return tag <= getFirstLayerFaceTag() && tag > getFirstProfileFaceTag();
  }
  static constexpr bool isFrontProfileFaceTag(int tag) {
    return tag <= getFirstProfileFaceTag() && tag > getFirstBackProfileFaceTag();
  }
  static constexpr bool isBackProfileFaceTag(int tag) {
    return tag <= getFirstBackProfileFaceTag() && tag > getFirstViewSpecificTag();
  }
  static constexpr bool isProfileFaceTag(int tag) { return isFrontProfileFaceTag(tag) || isBackProfileFaceTag(tag); }
  static constexpr bool isCutFaceTag(int tag) { return isLayerFaceTag(tag) || isProfileFaceTag(tag); }
  static constexpr bool isViewSpecificTag(int tag) { return tag <= getFirstViewSpecificTag(); }

  // False for null
  static bool isLayerFace(GFace const* face);
  static bool isFrontProfileFace(GFace const* face);
  static bool isBackProfileFace(GFace const* face);
  static bool isProfileFace(GFace const* face);
  static bool isCutFace(GFace const* face);
};
