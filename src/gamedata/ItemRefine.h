// What refining and repairing costs, and the rarity of the items that share these prices.
#pragma once

#include "core/Amounts.h"
#include "core/BaseGameData.h"
#include "core/Names.h"

namespace Kalvora {

// The step from one item level to the next.
struct ItemRefineLevel {
  float successRate = 0;
  std::vector<ItemAmount> requireItems;  // used up by every attempt
  int32_t requireGold = 0;
  int16_t refineFailDecreaseLevels = 0;
  bool refineFailDestroyItem = false;
  static void Describe(ClassBuilder<ItemRefineLevel>& level);

  bool CanRefine(const IPlayerCharacterData& character, UITextKeys& gameMessage) const;
  ItemMap RequireItems() const;  // summed by item
};

struct ItemRepairPrice {
  float durabilityRate = 0;  // for items whose durability is below this share of its maximum
  int32_t requireGold = 0;
  static void Describe(ClassBuilder<ItemRepairPrice>& price);

  bool CanRepair(const IPlayerCharacterData& character, UITextKeys& gameMessage) const;
};

class ItemRefine : public Described<ItemRefine, BaseGameData> {
 public:
  static void Describe(ClassBuilder<ItemRefine>& refine);
  Color titleColor{0, 0, 0, 0};
  std::vector<ItemRefineLevel> levels;  // the first leads from level 1 to 2; the last one stands for the highest level
  std::vector<ItemRepairPrice> repairPrices;
};

}  // namespace Kalvora
