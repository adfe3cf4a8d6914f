/*
 * Keeps a model's style tables in one object that owns them and lends them out as plain pointers.
 * The constructor takes the tables, the getters pass them to drawing code, and the destructor
 * releases them. For pen widths the object owned is a getter, not the table itself. Next to the
 * tables lies a map of old colours for models that come from old files.
 */
#pragma once
#include "GraphUtil/StyleTables/ColorId.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/foundation/Owner.h"

// Declared only, so this header doesn't pull in the tables' own headers. Code that calls a table
// has to include that table's header itself.
class AppearanceAssetTableInterface;
class CategoryTableInterface;
class FillPatternTableInterface;
class FontTableInterface;
class LinePatternTableInterface;
class MaterialTableInterface;
class PenWidthTable;
class PenWidthTableGetterInterface;
class StructuralPropertySetTableInterface;
class TilePatternTableInterface;

// All that a model says about styles: the application's tables, handed to every draw. Any of them may be missing.
class StyleSettings {
public:
  DECLARE_VALUE_CLASS(StyleSettings);
  CLASS_ALLOCATION;
  // Takes over the tables.
  StyleSettings(CategoryTableInterface* categories, MaterialTableInterface* materials,
                PenWidthTableGetterInterface* penWidths, LinePatternTableInterface* linePatterns,
                FontTableInterface* fonts, FillPatternTableInterface* fillPatterns,
                TilePatternTableInterface* tilePatterns, AppearanceAssetTableInterface* appearanceAssets,
                StructuralPropertySetTableInterface* structuralPropertySets);
  // Not inline: deleting an owned table needs its full class, and here the classes are only
  // declared.
  ~StyleSettings();

  // Here and below, const settings give a const table. The result is null when that table is
  // missing, and it must not be used after the settings are gone.
  CategoryTableInterface const* getCategoryTable() const { return m_categoryTable.get(); }
  CategoryTableInterface* getCategoryTable() { return m_categoryTable.get(); }
  MaterialTableInterface const* getMaterialTable() const { return m_pMaterialTable.get(); }
  MaterialTableInterface* getMaterialTable() { return m_pMaterialTable.get(); }
  LinePatternTableInterface const* getLinePatternTable() const { return m_pLinePatternTable.get(); }
  LinePatternTableInterface* getLinePatternTable() { return m_pLinePatternTable.get(); }
  FontTableInterface const* getFontTable() const { return m_pFontTable.get(); }
  FontTableInterface* getFontTable() { return m_pFontTable.get(); }
  FillPatternTableInterface const* getFillPatternTable() const { return m_pFillPatternTable.get(); }
  FillPatternTableInterface* getFillPatternTable() { return m_pFillPatternTable.get(); }
  TilePatternTableInterface const* getTilePatternTable() const { return m_pTilePatternTable.get(); }
  TilePatternTableInterface* getTilePatternTable() { return m_pTilePatternTable.get(); }
  AppearanceAssetTableInterface const* getAppearanceAssetTable() const { return m_pAppearanceAssetTable.get(); }
  AppearanceAssetTableInterface* getAppearanceAssetTable() { return m_pAppearanceAssetTable.get(); }
  StructuralPropertySetTableInterface const* getStructuralPropertySetTable() const {
    return m_pStructuralPropertySetTable.get();
  }
  StructuralPropertySetTableInterface* getStructuralPropertySetTable() { return m_pStructuralPropertySetTable.get(); }

  PenWidthTable const* getPenWidthTable() const;  // null when there is none
  PenWidthTable* getPenWidthTableForWrite();
  void setOldPenWidthTable(PenWidthTable* table);  // the getter copies it ...
  void upgradeOldPenWidthTable();                  // ... and now takes it over

  // After an old file was read: its colours, by their former numbers. The application may empty it.
  crs::Map<ColorId, COLORREF>* getOldColorMap() { return &m_oldColorMap; }

private:
  StyleSettings();
  // Members are destroyed from last to first, so the category table goes after the other tables.
  // Moving a line changes that order.
  Owner<CategoryTableInterface> m_categoryTable;
  Owner<MaterialTableInterface> m_pMaterialTable;
  Owner<PenWidthTableGetterInterface> m_pPenWidthTableGetter;
  Owner<LinePatternTableInterface> m_pLinePatternTable;
  Owner<FontTableInterface> m_pFontTable;
  Owner<FillPatternTableInterface> m_pFillPatternTable;
  Owner<TilePatternTableInterface> m_pTilePatternTable;
  Owner<AppearanceAssetTableInterface> m_pAppearanceAssetTable;
  Owner<StructuralPropertySetTableInterface> m_pStructuralPropertySetTable;
  // A GStyle read from an old file holds a number in place of its colour; number 5 is looked up
  // here as ColorId(5).
  crs::Map<ColorId, COLORREF> m_oldColorMap;
};
