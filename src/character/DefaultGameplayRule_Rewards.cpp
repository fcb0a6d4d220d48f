#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "character/DefaultGameplayRule.h"
#include "character/Reward.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GenericUtils.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Quest.h"
#include "inventory/PlayerProgress.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- how much it is

// What a player's guild adds to kills and to party shares, in percent.
struct GuildBonus {
  float (GuildData::*forKill)() const;
  float (GuildData::*forShare)() const;
};

// Every step is single precision and rounds up at its end.
static int32_t Scale(int32_t amount, const BasePlayerCharacterEntity& player, float multiplier, float rate,
                     RewardGivenType type, const GuildBonus& bonus) {
  if (type != RewardGivenType::KillMonster && type != RewardGivenType::PartyShare) return amount;
  amount = engine::CeilToInt(static_cast<float>(amount) * multiplier * std::max(rate, 0.0f));
  const GuildData* guild = GuildOf(player);
  if (!guild) return amount;
  const float percentage = (guild->*(type == RewardGivenType::KillMonster ? bonus.forKill : bonus.forShare))();
  return GenericUtils::Increase(amount, engine::CeilToInt(percentage * static_cast<float>(amount) * 0.01f));
}

Reward DefaultGameplayRule::MakeMonsterReward(const MonsterCharacter& monster, int16_t level) {
  Reward reward;
  reward.exp = monster.RandomExp(level);
  reward.gold = monster.RandomGold(level);
  return reward;
}
Reward DefaultGameplayRule::MakeQuestReward(const Quest& quest) {
  return {.exp = quest.rewardExp, .gold = quest.rewardGold, .currencies = quest.rewardCurrencies};
}

// ---------------------------------------------------------------- experience

static bool GivesPoints(int32_t newLevel, int16_t untilReachedLevel) {
  return untilReachedLevel == 0 || newLevel + 1 < untilReachedLevel;
}

bool DefaultGameplayRule::RewardExp(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                                    RewardGivenType rewardGivenType, int32_t& rewardedExp) {
  rewardedExp = 0;
  const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(&character);
  if (monster && monster->SummonType() != SummonType::PetItem) return false;

  auto* player = engine::Cast<BasePlayerCharacterEntity>(&character);
  rewardedExp = reward.exp;
  if (player) {
    const float rate = expRate + CharacterDataCacheManager::GetCaches(character).stats.expRate;
    rewardedExp = Scale(reward.exp, *player, multiplier, rate, rewardGivenType,
                        {&GuildData::IncreaseExpGainPercentage, &GuildData::IncreaseShareExpGainPercentage});
  }

  int32_t next = CharacterDataExtension::GetNextLevelExp(character);
  int32_t exp = next > 0 ? GenericUtils::Increase(character.Exp(), rewardedExp) : 0;
  const bool isLevelUp = next > 0 && exp >= next;
  while (next > 0 && exp >= next) {
    exp -= next;
    const auto level = engine::SaturateTo<int16_t>(character.Level() + 1);
    character.SetLevel(level);
    next = CharacterDataExtension::GetNextLevelExp(character);
    if (next <= 0) exp = 0;  // the highest level gathers none
    if (!player) continue;
    if (GivesPoints(level, increaseStatPointsUntilReachedLevel))
      player->SetStatPoint(player->StatPoint() + increaseStatPointEachLevel);
    if (GivesPoints(level, increaseSkillPointsUntilReachedLevel))
      player->SetSkillPoint(player->SkillPoint() + increaseSkillPointEachLevel);
  }
  character.SetExp(exp);
  if (!isLevelUp || character.IsDead()) return isLevelUp;

  if (recoverHpWhenLevelUp) character.SetCurrentHp(character.MaxHp());
  if (recoverMpWhenLevelUp) character.SetCurrentMp(character.MaxMp());
  if (recoverFoodWhenLevelUp) character.SetCurrentFood(character.MaxFood());
  if (recoverWaterWhenLevelUp) character.SetCurrentWater(character.MaxWater());
  if (recoverStaminaWhenLevelUp) character.SetCurrentStamina(character.MaxStamina());
  return true;
}

float DefaultGameplayRule::GetExpLostPercentageWhenDeath(BaseCharacterEntity& character) {
  return engine::Cast<BaseMonsterCharacterEntity>(&character) ? 0 : expLostPercentageWhenDeath;
}

void DefaultGameplayRule::OnCharacterRespawn(ICharacterData& character) {
  const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(character);
  character.SetCurrentHp(totals.maxHp);
  character.SetCurrentMp(totals.maxMp);
  character.SetCurrentStamina(totals.maxStamina);
  character.SetCurrentFood(totals.maxFood);
  character.SetCurrentWater(totals.maxWater);
}

// ---------------------------------------------------------------- gold and currencies

// Currencies follow the multiplier, whatever the reward is for, but no rate.
void DefaultGameplayRule::RewardCurrencies(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                                           RewardGivenType rewardGivenType, int32_t& rewardedGold) {
  rewardedGold = 0;
  auto* player = engine::Cast<BasePlayerCharacterEntity>(&character);
  if (!player) return;
  const float rate = goldRate + CharacterDataCacheManager::GetCaches(character).stats.goldRate;
  rewardedGold = Scale(reward.gold, *player, multiplier, rate, rewardGivenType,
                       {&GuildData::IncreaseGoldGainPercentage, &GuildData::IncreaseShareGoldGainPercentage});
  player->SetGold(GenericUtils::Increase(player->Gold(), rewardedGold));
  PlayerCharacterDataExtension::IncreaseCurrencies(*player, reward.currencies, multiplier);
}

}  // namespace Kalvora
