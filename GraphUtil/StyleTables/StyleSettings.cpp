#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/FillPatterns/FillPatternTableInterface.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "GraphUtil/Materials/StructuralPropertySetTableInterface.h"
#include "GraphUtil/StyleTables/AppearanceAssetTableInterface.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "GraphUtil/Text/FontTableInterface.h"
#include "GraphUtil/TilePatterns/TilePatternTableInterface.h"
#include "platform/foundation/MemberList.h"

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
}

StyleSettings::StyleSettings() = default;

StyleSettings::StyleSettings(Owner<CategoryTableInterface> categories, Owner<MaterialTableInterface> materials, Owner<PenWidthTableGetterInterface> penWidths,
                             Owner<LinePatternTableInterface> linePatterns, Owner<FontTableInterface> fonts, Owner<FillPatternTableInterface> fillPatterns,
                             Owner<TilePatternTableInterface> tilePatterns, Owner<AppearanceAssetTableInterface> appearanceAssets,
                             Owner<StructuralPropertySetTableInterface> structuralPropertySets)
  : m_categoryTable(std::move(categories)), m_pMaterialTable(std::move(materials)), m_pPenWidthTableGetter(std::move(penWidths)),
    m_pLinePatternTable(std::move(linePatterns)), m_pFontTable(std::move(fonts)), m_pFillPatternTable(std::move(fillPatterns)),
    m_pTilePatternTable(std::move(tilePatterns)), m_pAppearanceAssetTable(std::move(appearanceAssets)),
    m_pStructuralPropertySetTable(std::move(structuralPropertySets)) {}

StyleSettings::~StyleSettings() = default;

PenWidthTable const* StyleSettings::getPenWidthTable() const { return m_pPenWidthTableGetter ? m_pPenWidthTableGetter->getPenWidthTable() : nullptr; }
PenWidthTable* StyleSettings::getPenWidthTableForWrite() { return m_pPenWidthTableGetter ? m_pPenWidthTableGetter->getPenWidthTableForWrite() : nullptr; }
void StyleSettings::setOldPenWidthTable(PenWidthTable* table) { if (m_pPenWidthTableGetter && table) m_pPenWidthTableGetter->setOldPenWidthTable(table); }
void StyleSettings::upgradeOldPenWidthTable() { if (m_pPenWidthTableGetter) m_pPenWidthTableGetter->upgradeOldPenWidthTable(); }
