#include "character/DefaultGameplayRule.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool DefaultGameplayRule::CurrenciesEnoughToBuyItem(const IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                                    int16_t amount) {
  return Unbuilt();
}
void DefaultGameplayRule::DecreaseCurrenciesWhenBuyItem(IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                                        int16_t amount) {
  Unbuilt();
}
void DefaultGameplayRule::IncreaseCurrenciesWhenSellItem(IPlayerCharacterData& character, const BaseItem& item,
                                                         int16_t amount) {
  Unbuilt();
}
bool DefaultGameplayRule::CurrenciesEnoughToRefineItem(const IPlayerCharacterData& character,
                                                       const ItemRefineLevel& refineLevel) {
  return Unbuilt();
}
void DefaultGameplayRule::DecreaseCurrenciesWhenRefineItem(IPlayerCharacterData& character,
                                                           const ItemRefineLevel& refineLevel) {
  Unbuilt();
}
bool DefaultGameplayRule::CurrenciesEnoughToRepairItem(const IPlayerCharacterData& character,
                                                       const ItemRepairPrice& repairPrice) {
  return Unbuilt();
}
void DefaultGameplayRule::DecreaseCurrenciesWhenRepairItem(IPlayerCharacterData& character,
                                                           const ItemRepairPrice& repairPrice) {
  Unbuilt();
}
bool DefaultGameplayRule::CurrenciesEnoughToCraftItem(const IPlayerCharacterData& character,
                                                      const ItemCraft& itemCraft) {
  return Unbuilt();
}
void DefaultGameplayRule::DecreaseCurrenciesWhenCraftItem(IPlayerCharacterData& character, const ItemCraft& itemCraft) {
  Unbuilt();
}
bool DefaultGameplayRule::CurrenciesEnoughToRemoveEnhancer(const IPlayerCharacterData& character) { return Unbuilt(); }
void DefaultGameplayRule::DecreaseCurrenciesWhenRemoveEnhancer(IPlayerCharacterData& character) { Unbuilt(); }
bool DefaultGameplayRule::CurrenciesEnoughToCreateGuild(const IPlayerCharacterData& character,
                                                        const SocialSystemSetting& setting) {
  return Unbuilt();
}
void DefaultGameplayRule::DecreaseCurrenciesWhenCreateGuild(IPlayerCharacterData& character,
                                                            const SocialSystemSetting& setting) {
  Unbuilt();
}

}  // namespace Kalvora
