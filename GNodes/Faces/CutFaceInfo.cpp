/*
 * Tells from a face's tag what kind of cut face it is. The null test comes first, so a null face
 * is of no kind and its tag isn't read.
 */
#include "GNodes/Faces/CutFaceInfo.h"
#include "GNodes/Faces/GFace.h"

bool CutFaceInfo::isLayerFace(GFace const* face) { return face && isLayerFaceTag(face->getTag()); }
bool CutFaceInfo::isFrontProfileFace(GFace const* face) { return face && isFrontProfileFaceTag(face->getTag()); }
bool CutFaceInfo::isBackProfileFace(GFace const* face) { return face && isBackProfileFaceTag(face->getTag()); }
bool CutFaceInfo::isProfileFace(GFace const* face) { return face && isProfileFaceTag(face->getTag()); }
bool CutFaceInfo::isCutFace(GFace const* face) { return face && isCutFaceTag(face->getTag()); }
