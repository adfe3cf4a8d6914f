/*
 * Registers the typed table ids for storage, each at version 1 and without listing a member; the
 * number itself sits in their common base, TableId.
 */
#include "GraphUtil/StyleTables/ColorId.h"
#include "GraphUtil/StyleTables/FontId.h"
#include "GraphUtil/StyleTables/LineStyleId.h"
#include "GraphUtil/StyleTables/MaterialId.h"
#include "GraphUtil/StyleTables/ObjectStyleId.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(ColorId) { list.version(1); }
DEFINE_STORED_CLASS(FontId) { list.version(1); }
DEFINE_STORED_CLASS(LineStyleId) { list.version(1); }
DEFINE_STORED_CLASS(MaterialId) { list.version(1); }
DEFINE_STORED_CLASS(ObjectStyleId) { list.version(1); }
