#include "online/database/SaveTransaction.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GenericUtils.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"

namespace Kalvora::MMO {

void PutInto(IPlayerCharacterData& character, const PendingGrant& due) {
  character.SetGold(GenericUtils::Increase(character.Gold(), due.Gold));
  const CharacterItemList& bag = character.NonEquipItems();
  for (const CharacterItemPtr& item : due.Items) {
    // IncreaseItems also splits what doesn't stack, but drops what the game has no data for.
    const bool isStack = item->GetItem() && std::max<int32_t>(item->GetMaxStack(), item->amount) > 1;
    const bool hasPlace = bag.HasIndex(due.Slot) && IsFreeSlot(bag[due.Slot]);
    if (isStack && !hasPlace) CharacterDataExtension::IncreaseItems(character, item);
    else  // a stack gets a new id: what is left of the one that it was taken from may still be in the bag
      CharacterDataExtension::AddOrSetNonEquipItems(character, isStack ? item->Clone(true) : item, due.Slot);
  }
  CharacterDataExtension::FillEmptySlots(character);
  PlayerCharacterDataExtension::IncreaseCurrencies(character, due.Currencies);
}

}  // namespace Kalvora::MMO
