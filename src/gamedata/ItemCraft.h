// A recipe: what comes out, what goes in. Offered by workbenches, skills and people; callers ask CanCraft first.
#pragma once

#include <set>

#include "core/Amounts.h"
#include "core/BaseGameData.h"
#include "core/Names.h"

namespace Kalvora {

struct ItemCraft {
  BaseItem* craftingItem = nullptr;
  int16_t amount = 0;  // read through Amount
  int32_t requireGold = 0;
  std::vector<ItemAmount> craftRequirements;
  static void Describe(ClassBuilder<ItemCraft>& craft);
  static const ItemCraft Empty;

  int16_t Amount() const { return amount >= 2 ? amount : 1; }
  ItemMap CraftRequirements() const;  // summed by item
  bool CanCraft(const IPlayerCharacterData& character, UITextKeys& gameMessage) const;
  void CraftItem(IPlayerCharacterData& character) const;  // on the server
};

class ItemCraftFormula : public Described<ItemCraftFormula, BaseGameData> {
 public:
  static void Describe(ClassBuilder<ItemCraftFormula>& formula);
  struct ItemCraft itemCraft;
  float craftDuration = 0;  // seconds in a queue

  std::set<int32_t> sourceIds;  // of crafting queues that offer it; 0 for the game itself
  void PrepareRelatesData() override;
};

}  // namespace Kalvora
