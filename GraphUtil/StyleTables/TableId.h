#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"

namespace gfx {

// The number of an entry in one of the model's tables; -1 is none. Each table has a class of its own:
//   class FontId : public gfx::TableId<FontId> { public: DECLARE_VALUE_CLASS(FontId); using TableId::TableId; };
template<class Id> class TableId {
public:
  using StoredNumber = int;
  CLASS_ALLOCATION;
  constexpr TableId() = default;
  constexpr explicit TableId(int id) : m_id(id) {}
  constexpr explicit TableId(Identifier id) : m_id(id.asInteger()) {}
  constexpr int asInteger() const { return m_id; }
  constexpr Identifier asIdentifier() const { return Identifier(m_id); }
  friend constexpr auto operator<=>(TableId const&, TableId const&) = default;  // as signed numbers
  constexpr Id& operator++() {
    ++m_id;
    return static_cast<Id&>(*this);
  }
  constexpr Id operator++(int) { return Id(m_id++); }
private:
  int m_id = -1;
};

}
