#include "online/database/SaveTransaction.h"

#include "core/GenericUtils.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"

namespace Kalvora::MMO {

void PutInto(IPlayerCharacterData& character, const PendingGrant& due) {
  character.SetGold(GenericUtils::Increase(character.Gold(), due.Gold));
  for (const CharacterItemPtr& item : due.Items) {
    if (item->GetMaxStack() > 1) CharacterDataExtension::IncreaseItems(character, item);
    else CharacterDataExtension::AddOrSetNonEquipItems(character, item);
  }
  CharacterDataExtension::FillEmptySlots(character);
  PlayerCharacterDataExtension::IncreaseCurrencies(character, due.Currencies);
}

}  // namespace Kalvora::MMO
