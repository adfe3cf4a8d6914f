#pragma once

// Known by address only: compared, kept, handed on.
class ADocument;
class AuxDataVHLR;
class Canvas;
class DBView;  // null: no particular view
class DeletionParentsArgs;
class Edge;
class ElemRecAccess;
class Element;
class Exporter;
class MFCView;
class Selection;
class UpdateForDeletionArgs;
class Viewport;
struct ViewElemRec;

// The application's numbers: kept and handed on. 0 at first.
enum GViewModeType : int {};
enum ViewModelSortType : int {};
enum WhyNotVisible : int {};
struct StructuralLayerCleanupType {
  enum Enum : int {};
};

// Units of the document.
class AUnits {
public:
  virtual ~AUnits() = default;
  // length is in feet. Display unit 3, the only one asked for, is the foot
  virtual double getUniversalUnits(int displayUnit, double length) const;
};
