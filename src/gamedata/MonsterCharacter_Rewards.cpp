#include "gamedata/MonsterCharacter.h"

#include "core/Unbuilt.h"

namespace Kalvora {

int32_t MonsterCharacter::RandomExp(int16_t level) const { return Unbuilt(); }
int32_t MonsterCharacter::RandomGold(int16_t level) const { return Unbuilt(); }
void MonsterCharacter::RandomItems(const std::function<void(BaseItem* item, int16_t amount)>& onRandomItem) const {
  Unbuilt();
}
void MonsterCharacter::RandomCurrencies(
    const std::function<void(Currency* currency, int32_t amount)>& onRandomCurrency) const {
  Unbuilt();
}
const std::vector<ItemDrop>& MonsterCharacter::CacheRandomItems() const {
  return Neutral<const std::vector<ItemDrop>>();
}
const std::vector<CurrencyRandomAmount>& MonsterCharacter::CacheRandomCurrencies() const {
  return Neutral<const std::vector<CurrencyRandomAmount>>();
}
bool MonsterCharacter::RandomSkill(const BaseMonsterCharacterEntity& entity, BaseSkill*& skill, int16_t& level) const {
  return Unbuilt();
}
const MonsterCharacter::Adjusted& MonsterCharacter::GetAdjusted() const {
  return Neutral<const MonsterCharacter::Adjusted>();
}

}  // namespace Kalvora
