/*
 * Registers the loot table type and describes its two lists, items and currencies, as fields.
 */
#include "gamedata/ItemDropTable.h"

#include "core/Amounts.h"

namespace Kalvora {

static const engine::Register<ItemDropTable> registered;

void ItemDropTable::Describe(ClassBuilder<ItemDropTable>& table) {
  table.Fields<&ItemDropTable::randomItems, &ItemDropTable::randomCurrencies>();
}

}  // namespace Kalvora
