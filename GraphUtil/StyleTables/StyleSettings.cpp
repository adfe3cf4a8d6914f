/*
 * Stores the application's style tables and passes the tables of old files on to them. Each table
 * is a member behind an interface and may be absent, so the code here checks before it calls one.
 * In the member list the current tables stand first and the removed ones after, each with a
 * function that gets what was read. Most go through handOver to the table now in charge; colors go
 * into a map of the settings' own. Calls about pen widths are forwarded to the getter.
 */
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/FillPatterns/FillPatternTableInterface.h"
#include "GraphUtil/Materials/MaterialTable.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "GraphUtil/Materials/StructuralPropertySetTableInterface.h"
#include "GraphUtil/StyleTables/AppearanceAssetTableInterface.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/ColorTable.h"
#include "GraphUtil/StyleTables/FontTable.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/LineStyleTable.h"
#include "GraphUtil/StyleTables/ObjectStyles.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "GraphUtil/Text/FontTableInterface.h"
#include "GraphUtil/TilePatterns/TilePatternTableInterface.h"
#include "platform/objects/MemberList.h"

// The application's classes list their members themselves.
DEFINE_RUNTIME_CLASS(CategoryTableInterface, AObject);
DEFINE_RUNTIME_CLASS(MaterialTableInterface, AObject);
DEFINE_RUNTIME_CLASS(PenWidthTableGetterInterface, AObject);
DEFINE_RUNTIME_CLASS(LinePatternTableInterface, AObject);
DEFINE_RUNTIME_CLASS(FontTableInterface, AObject);
DEFINE_RUNTIME_CLASS(FillPatternTableInterface, AObject);
DEFINE_RUNTIME_CLASS(TilePatternTableInterface, AObject);
DEFINE_RUNTIME_CLASS(AppearanceAssetTableInterface, AObject);
DEFINE_RUNTIME_CLASS(StructuralPropertySetTableInterface, AObject);

namespace {

// Makes the function for a removed member from two member pointers: which table of the settings to
// call and which of its methods. One template thus serves tables of different types.
template<class Table, class OldTable>
auto handOver(Owner<Table> StyleSettings::*table, void (Table::*setOld)(OldTable*)) {
  // Captures the two pointers by value, as the function is called after handOver has returned.
  return [=](StyleSettings& settings, Owner<OldTable>& old) {
    // Without a current table there is nothing to take the old one, and its content is dropped.
    // Otherwise the table gets a plain pointer while old keeps the ownership, so the pointer must
    // not be stored.
    if (settings.*table && old) ((settings.*table).get()->*setOld)(old.get());
  };
}

}

DEFINE_STORED_CLASS(StyleSettings) {
  list.version(7);
  list.member("m_categoryTable", &StyleSettings::m_categoryTable);
  list.member("m_pMaterialTable", &StyleSettings::m_pMaterialTable);
  list.member("m_pPenWidthTableGetter", &StyleSettings::m_pPenWidthTableGetter);
  list.member("m_pLinePatternTable", &StyleSettings::m_pLinePatternTable);
  list.member("m_pFontTable", &StyleSettings::m_pFontTable);
  list.member("m_pFillPatternTable", &StyleSettings::m_pFillPatternTable);
  list.member("m_pTilePatternTable", &StyleSettings::m_pTilePatternTable);
  list.member("m_pAppearanceAssetTable", &StyleSettings::m_pAppearanceAssetTable);
  list.member("m_pStructuralPropertySetTable", &StyleSettings::m_pStructuralPropertySetTable);

  // Old files hold tables of the library's own. Whoever answers for them now is given each, and copies what it needs.
  list.removed<Owner<ObjectStyles>>(
      "m_objectStyles", handOver(&StyleSettings::m_categoryTable, &CategoryTableInterface::setOldObjectStyles));
  list.removed<Owner<MaterialTable>>(
      "m_materialTable", handOver(&StyleSettings::m_pMaterialTable, &MaterialTableInterface::setOldMaterialTable));
  // No handOver here, because the colors go to no interface: the settings collect them in
  // m_oldColorMap, which their destructor clears.
  list.removed<Owner<ColorTable>>("m_colorTable", [](StyleSettings& settings, Owner<ColorTable>& colors) {
    if (colors) colors->fillOldColorMap(&settings.m_oldColorMap);
  });
  list.removed<Owner<PenWidthTable>>("m_penWidthTable", handOver(&StyleSettings::m_pPenWidthTableGetter,
                                                                 &PenWidthTableGetterInterface::setOldPenWidthTable));
  list.removed<Owner<LineStyleTable>>("m_lineStyleTable", handOver(&StyleSettings::m_pLinePatternTable,
                                                                   &LinePatternTableInterface::setOldLineStyleTable));
  list.removed<Owner<FontTable>>("m_fontTable",
                                 handOver(&StyleSettings::m_pFontTable, &FontTableInterface::setOldFontTable));
}

StyleSettings::StyleSettings() = default;

// Takes ownership of the tables, so the caller must not delete them. With a null pen-width getter
// the methods at the end return null or do nothing.
StyleSettings::StyleSettings(CategoryTableInterface* categories, MaterialTableInterface* materials,
                             PenWidthTableGetterInterface* penWidths, LinePatternTableInterface* linePatterns,
                             FontTableInterface* fonts, FillPatternTableInterface* fillPatterns,
                             TilePatternTableInterface* tilePatterns, AppearanceAssetTableInterface* appearanceAssets,
                             StructuralPropertySetTableInterface* structuralPropertySets)
  : m_categoryTable(categories), m_pMaterialTable(materials), m_pPenWidthTableGetter(penWidths),
    m_pLinePatternTable(linePatterns), m_pFontTable(fonts), m_pFillPatternTable(fillPatterns),
    m_pTilePatternTable(tilePatterns), m_pAppearanceAssetTable(appearanceAssets),
    m_pStructuralPropertySetTable(structuralPropertySets) {}

// A table may ask for the others while it goes.
StyleSettings::~StyleSettings() {
  // Tables go in the reverse order of the constructor's list, the category table last, so those
  // that go earlier can still reach it. Resetting the members by hand fixes this order here,
  // whatever the order of their declaration.
  m_oldColorMap.clear();
  m_pStructuralPropertySetTable = nullptr;
  m_pAppearanceAssetTable = nullptr;
  m_pTilePatternTable = nullptr;
  m_pFillPatternTable = nullptr;
  m_pFontTable = nullptr;
  m_pLinePatternTable = nullptr;
  m_pPenWidthTableGetter = nullptr;
  m_pMaterialTable = nullptr;
  m_categoryTable = nullptr;
}

PenWidthTable const* StyleSettings::getPenWidthTable() const {
  return m_pPenWidthTableGetter ? m_pPenWidthTableGetter->getPenWidthTable() : nullptr;
}
PenWidthTable* StyleSettings::getPenWidthTableForWrite() {
  return m_pPenWidthTableGetter ? m_pPenWidthTableGetter->getPenWidthTableForWrite() : nullptr;
}
void StyleSettings::setOldPenWidthTable(PenWidthTable* table) {
  // A null table is dropped here and never reaches the getter.
  if (m_pPenWidthTableGetter && table) m_pPenWidthTableGetter->setOldPenWidthTable(table);
}
void StyleSettings::upgradeOldPenWidthTable() {
  // Belongs after setOldPenWidthTable. The table given there may be gone by now, so the getter can
  // only use what it copied then.
  if (m_pPenWidthTableGetter) m_pPenWidthTableGetter->upgradeOldPenWidthTable();
}
