// The rule of the stock game, with the numbers that tune it.
#pragma once

#include "character/BaseGameplayRule.h"

namespace Kalvora {

class DefaultGameplayRule : public Described<DefaultGameplayRule, BaseGameplayRule> {
 public:
  static void Describe(ClassBuilder<DefaultGameplayRule>& rule);
  float increaseStatPointEachLevel = 5;
  float increaseSkillPointEachLevel = 1;
  int16_t increaseStatPointsUntilReachedLevel = 0;  // 0: no limit, as below
  int16_t increaseSkillPointsUntilReachedLevel = 0;
  float expLostPercentageWhenDeath = 2;
  float staminaRecoveryPerSeconds = 5;
  float staminaDecreasePerSeconds = 5;  // while sprinting
  float moveSpeedRateWhileOverweight = 0.05f;
  float moveSpeedRateWhileSprinting = 1.5f;
  float moveSpeedRateWhileWalking = 0.5f;
  float moveSpeedRateWhileCrouching = 0.35f;
  float moveSpeedRateWhileCrawling = 0.15f;
  float moveSpeedRateWhileSwimming = 0.5f;
  int32_t hungryWhenFoodLowerThan = 40;
  int32_t thirstyWhenWaterLowerThan = 40;
  float foodDecreasePerSeconds = 4;  // 0 or less: no hunger
  float waterDecreasePerSeconds = 2;
  float hpRecoveryRatePerSeconds = 0.05f;  // of the maximum, as all rates here
  float mpRecoveryRatePerSeconds = 0.05f;
  float hpDecreaseRatePerSecondsWhenHungry = 0.05f;
  float mpDecreaseRatePerSecondsWhenHungry = 0.05f;
  float hpDecreaseRatePerSecondsWhenThirsty = 0.05f;
  float mpDecreaseRatePerSecondsWhenThirsty = 0.05f;
  float normalDecreaseWeaponDurability = 0.5f;
  float normalDecreaseShieldDurability = 0.5f;
  float normalDecreaseArmorDurability = 0.1f;
  float blockedDecreaseWeaponDurability = 0.5f;
  float blockedDecreaseShieldDurability = 0.75f;
  float blockedDecreaseArmorDurability = 0.15f;
  float criticalDecreaseWeaponDurability = 0.75f;
  float criticalDecreaseShieldDurability = 0.5f;
  float criticalDecreaseArmorDurability = 0.15f;
  float missDecreaseWeaponDurability = 0;
  float missDecreaseShieldDurability = 0;
  float missDecreaseArmorDurability = 0;
  bool alwaysHitWhenCriticalOccurs = true;
  float fallDamageMinDistance = 5;
  float fallDamageMaxDistance = 20;  // a fall this deep kills; 0 or less: none hurts
  bool recoverHpWhenLevelUp = false;
  bool recoverMpWhenLevelUp = false;
  bool recoverFoodWhenLevelUp = false;
  bool recoverWaterWhenLevelUp = false;
  bool recoverStaminaWhenLevelUp = false;

  // ---- hits: DefaultGameplayRule_Combat.cpp
  bool RandomAttackHitOccurs(const Vector3& fromPosition, BaseCharacterEntity* attacker,
                             BaseCharacterEntity& damageReceiver, const DamageMap& damageAmounts, const HitWith& with,
                             int32_t randomSeed, bool& isCritical, bool& isBlocked) override;
  float RandomAttackDamage(const Vector3& fromPosition, BaseCharacterEntity* attacker,
                           BaseCharacterEntity& damageReceiver, DamageElement* damageElement, MinMaxFloat damageAmount,
                           const HitWith& with, int32_t randomSeed) override;
  float GetHitChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) override;
  float GetCriticalChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) override;
  float GetCriticalDamage(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver, float damage) override;
  float GetBlockChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) override;
  float GetBlockDamage(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver, float damage) override;
  float GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors, float damageAmount,
                                     DamageElement* damageElement) override;
  int32_t GetTotalDamage(const Vector3& fromPosition, const EntityInfo& instigator, DamageableEntity& damageReceiver,
                         float totalDamage, const HitWith& with) override;
  void OnCharacterReceivedDamage(BaseCharacterEntity* attacker, BaseCharacterEntity& damageReceiver,
                                 CombatAmountType combatAmountType, int32_t damage, const HitWith& with) override;
  void OnHarvestableReceivedDamage(BaseCharacterEntity* attacker, HarvestableEntity& damageReceiver,
                                   CombatAmountType combatAmountType, int32_t damage, const HitWith& with) override;
  void ApplyFallDamage(BaseCharacterEntity& character, const Vector3& lastGroundedPosition) override;

  // ---- recovery and needs: DefaultGameplayRule_Recovery.cpp
  float GetRecoveryHpPerSeconds(BaseCharacterEntity& character) override;
  float GetRecoveryMpPerSeconds(BaseCharacterEntity& character) override;
  float GetRecoveryStaminaPerSeconds(BaseCharacterEntity& character) override;
  float GetDecreasingHpPerSeconds(BaseCharacterEntity& character) override;
  float GetDecreasingMpPerSeconds(BaseCharacterEntity& character) override;
  float GetDecreasingStaminaPerSeconds(BaseCharacterEntity& character) override;
  float GetDecreasingFoodPerSeconds(BaseCharacterEntity& character) override;
  float GetDecreasingWaterPerSeconds(BaseCharacterEntity& character) override;
  float GetRecoveryUpdateDuration() override;
  bool IsHungry(BaseCharacterEntity& character) override;
  bool IsThirsty(BaseCharacterEntity& character) override;

  // ---- movement: DefaultGameplayRule_Recovery.cpp
  float GetOverweightMoveSpeedRate(BaseGameEntity& gameEntity) override;
  float GetSprintMoveSpeedRate(BaseGameEntity& gameEntity) override;
  float GetWalkMoveSpeedRate(BaseGameEntity& gameEntity) override;
  float GetCrouchMoveSpeedRate(BaseGameEntity& gameEntity) override;
  float GetCrawlMoveSpeedRate(BaseGameEntity& gameEntity) override;
  float GetSwimMoveSpeedRate(BaseGameEntity& gameEntity) override;

  // ---- carrying: DefaultGameplayRule_Recovery.cpp
  float GetTotalWeight(const ICharacterData& character, const CharacterStats& stats) override;
  float GetLimitWeight(const ICharacterData& character, const CharacterStats& stats) override;
  int16_t GetTotalSlot(const ICharacterData& character, const CharacterStats& stats) override;
  int16_t GetLimitSlot(const ICharacterData& character, const CharacterStats& stats) override;

  // ---- rewards: DefaultGameplayRule_Rewards.cpp
  bool RewardExp(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                 RewardGivenType rewardGivenType, int32_t& rewardedExp) override;
  void RewardCurrencies(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                        RewardGivenType rewardGivenType, int32_t& rewardedGold) override;
  Reward MakeMonsterReward(const MonsterCharacter& monster, int16_t level) override;
  Reward MakeQuestReward(const Quest& quest) override;
  float GetExpLostPercentageWhenDeath(BaseCharacterEntity& character) override;
  void OnCharacterRespawn(ICharacterData& character) override;

  // ---- prices: DefaultGameplayRule_Prices.cpp
  bool CurrenciesEnoughToBuyItem(const IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                 int16_t amount) override;
  void DecreaseCurrenciesWhenBuyItem(IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                     int16_t amount) override;
  void IncreaseCurrenciesWhenSellItem(IPlayerCharacterData& character, const BaseItem& item, int16_t amount) override;
  bool CurrenciesEnoughToRefineItem(const IPlayerCharacterData& character, const ItemRefineLevel& refineLevel) override;
  void DecreaseCurrenciesWhenRefineItem(IPlayerCharacterData& character, const ItemRefineLevel& refineLevel) override;
  bool CurrenciesEnoughToRepairItem(const IPlayerCharacterData& character, const ItemRepairPrice& repairPrice) override;
  void DecreaseCurrenciesWhenRepairItem(IPlayerCharacterData& character, const ItemRepairPrice& repairPrice) override;
  bool CurrenciesEnoughToCraftItem(const IPlayerCharacterData& character, const ItemCraft& itemCraft) override;
  void DecreaseCurrenciesWhenCraftItem(IPlayerCharacterData& character, const ItemCraft& itemCraft) override;
  bool CurrenciesEnoughToRemoveEnhancer(const IPlayerCharacterData& character) override;
  void DecreaseCurrenciesWhenRemoveEnhancer(IPlayerCharacterData& character) override;
  bool CurrenciesEnoughToCreateGuild(const IPlayerCharacterData& character,
                                     const SocialSystemSetting& setting) override;
  void DecreaseCurrenciesWhenCreateGuild(IPlayerCharacterData& character, const SocialSystemSetting& setting) override;

  // ---- the rest: DefaultGameplayRule.cpp
  float GetEquipmentStatsRate(const CharacterItem& item) override;
  bool CanInteractEntity(BaseCharacterEntity& character, uint32_t objectId) override;
  Vector3 GetSummonPosition(BaseCharacterEntity& character) override;
  Quaternion GetSummonRotation(BaseCharacterEntity& character) override;
};

// The same under another name.
class SimpleGameplayRule : public Described<SimpleGameplayRule, DefaultGameplayRule> {};

}  // namespace Kalvora
