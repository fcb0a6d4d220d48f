// A loot table: drops that several monsters share.
#pragma once

#include "core/Amounts.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class ItemDropTable : public Described<ItemDropTable, Asset> {
 public:
  static void Describe(ClassBuilder<ItemDropTable>& table);
  std::vector<ItemDrop> randomItems;
  std::vector<CurrencyRandomAmount> randomCurrencies;
};

}  // namespace Kalvora
