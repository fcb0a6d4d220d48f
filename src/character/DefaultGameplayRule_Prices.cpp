#include "character/DefaultGameplayRule.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/NpcDialog.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/social/SocialSystemSetting.h"

namespace Kalvora {

// Amounts come from players: prices are wide, so that no product wraps round to a gift.
static int64_t Price(int32_t each, int16_t amount) { return int64_t{each} * std::max<int16_t>(amount, 0); }

static bool HasGold(const IPlayerCharacterData& character, int64_t price) { return character.Gold() >= price; }
static void TakeGold(IPlayerCharacterData& character, int64_t price) {
  character.SetGold(engine::SaturateTo<int32_t>(character.Gold() - price));
}

// ---------------------------------------------------------------- shops

bool DefaultGameplayRule::CurrenciesEnoughToBuyItem(const IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                                    int16_t amount) {
  return amount > 0 && HasGold(character, Price(sellItem.sellPrice, amount)) &&
         PlayerCharacterDataExtension::HasEnoughCurrencies(character, sellItem.sellPrices, amount);
}
void DefaultGameplayRule::DecreaseCurrenciesWhenBuyItem(IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                                        int16_t amount) {
  if (amount < 1) return;
  TakeGold(character, Price(sellItem.sellPrice, amount));
  PlayerCharacterDataExtension::DecreaseCurrencies(character, sellItem.sellPrices, amount);
}
void DefaultGameplayRule::IncreaseCurrenciesWhenSellItem(IPlayerCharacterData& character, const BaseItem& item,
                                                         int16_t amount) {
  TakeGold(character, -Price(item.SellPrice(), amount));
}

// ---------------------------------------------------------------- services

bool DefaultGameplayRule::CurrenciesEnoughToRefineItem(const IPlayerCharacterData& character,
                                                       const ItemRefineLevel& refineLevel) {
  return HasGold(character, refineLevel.requireGold);
}
void DefaultGameplayRule::DecreaseCurrenciesWhenRefineItem(IPlayerCharacterData& character,
                                                           const ItemRefineLevel& refineLevel) {
  TakeGold(character, refineLevel.requireGold);
}
bool DefaultGameplayRule::CurrenciesEnoughToRepairItem(const IPlayerCharacterData& character,
                                                       const ItemRepairPrice& repairPrice) {
  return HasGold(character, repairPrice.requireGold);
}
void DefaultGameplayRule::DecreaseCurrenciesWhenRepairItem(IPlayerCharacterData& character,
                                                           const ItemRepairPrice& repairPrice) {
  TakeGold(character, repairPrice.requireGold);
}
bool DefaultGameplayRule::CurrenciesEnoughToCraftItem(const IPlayerCharacterData& character,
                                                      const ItemCraft& itemCraft) {
  return HasGold(character, itemCraft.requireGold);
}
void DefaultGameplayRule::DecreaseCurrenciesWhenCraftItem(IPlayerCharacterData& character, const ItemCraft& itemCraft) {
  TakeGold(character, itemCraft.requireGold);
}
bool DefaultGameplayRule::CurrenciesEnoughToRemoveEnhancer(const IPlayerCharacterData& character) {
  return HasGold(character, GameInstance::Singleton()->enhancerRemoval.requireGold);
}
void DefaultGameplayRule::DecreaseCurrenciesWhenRemoveEnhancer(IPlayerCharacterData& character) {
  TakeGold(character, GameInstance::Singleton()->enhancerRemoval.requireGold);
}
bool DefaultGameplayRule::CurrenciesEnoughToCreateGuild(const IPlayerCharacterData& character,
                                                        const SocialSystemSetting& setting) {
  return HasGold(character, setting.createGuildRequiredGold);
}
void DefaultGameplayRule::DecreaseCurrenciesWhenCreateGuild(IPlayerCharacterData& character,
                                                            const SocialSystemSetting& setting) {
  TakeGold(character, setting.createGuildRequiredGold);
}

}  // namespace Kalvora
