#pragma once
#include "GraphUtil/Contexts/GContextElementParameters.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"

class CDC;
class DBView;
struct CSize;
struct Outline2d;

// Receives the links, link targets and page names of printed and exported sheets. The application derives its own and
// gives it to GContext::setAuxInfoProvider. Rectangles are in page units, their corners in any order.
class GContextAuxInfoProvider {
public:
  CLASS_ALLOCATION;
  struct View {
    AString name;
    ElementId id;
  };
  struct Sheet {
    ElementId id;
    AString texts[2];
    Arr<View> views;
  };

  virtual ~GContextAuxInfoProvider() = default;
  virtual void createBookmarks() {}
  // A link: where it lies, and what it leads to
  virtual void hyperlinkOut(Outline2d const& rect, ElementId sheet, ElementId view, ElementId viewport) {}
  virtual void destinationOut(Outline2d const& rect, ElementId id) {}  // a place to link to
  virtual void pageNameOut(AString const& name, GContextElementParameters const* parameters) {}
  virtual void getPrintFileName(AString const& name, AString& fileName) {}
  virtual void getPageName(DBView* view, AString& name) {}
  virtual bool requirePreview(CSize& size, AString& fileName) { return false; }

  CDC* getDC() const { return m_dc; }  // printed into. Borrowed, may be null
  void setDC(CDC* dc) { m_dc = dc; }

  // The first place of a view on the sheets. False, with the outputs as they were: it is on none.
  bool getSheetAndViewIndex(ElementId view, int& sheetIndex, int& viewIndex) const;
  // The sheet with the first id, else the one with the second; isFirst tells which. -1, and isFirst as it was: none.
  int getTargetIndex(ElementId first, ElementId second, bool& isFirst) const;

protected:
  Arr<Sheet> m_sheets;
private:
  int findSheet(ElementId id) const;
  CDC* m_dc = nullptr;
};
