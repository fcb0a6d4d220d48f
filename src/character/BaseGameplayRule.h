// Every number that decides a game: hits, damage, recovery, speed, weight, rewards and prices. One rule is set on
// GameInstance, and all code asks it; a game with other rules sets another. It keeps nothing of any character.
#pragma once

#include "character/Reward.h"
#include "core/CharacterStats.h"
#include "core/EntityInfo.h"
#include "engine/object/Assets.h"
#include "gamedata/DamageInfo.h"

namespace Kalvora {

// The weapon or skill of a hit; each may be missing.
struct HitWith {
  CharacterItemPtr weapon;
  BaseSkill* skill = nullptr;
  int16_t skillLevel = 0;
};

class BaseGameplayRule : public Described<BaseGameplayRule, Asset> {
 public:
  // Global, besides each character's own rates. GM commands change them while the game runs.
  float goldRate = 1;
  float expRate = 1;

  // ---- hits. There may be no attacker any more.
  virtual bool RandomAttackHitOccurs(const Vector3& fromPosition, BaseCharacterEntity* attacker,
                                     BaseCharacterEntity& damageReceiver, const DamageMap& damageAmounts,
                                     const HitWith& with, int32_t randomSeed, bool& isCritical, bool& isBlocked) = 0;
  virtual float RandomAttackDamage(const Vector3& fromPosition, BaseCharacterEntity* attacker,
                                   BaseCharacterEntity& damageReceiver, DamageElement* damageElement,
                                   MinMaxFloat damageAmount, const HitWith& with, int32_t randomSeed) = 0;
  virtual float GetHitChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) = 0;
  virtual float GetCriticalChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) = 0;
  virtual float GetCriticalDamage(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver, float damage) = 0;
  virtual float GetBlockChance(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver) = 0;
  virtual float GetBlockDamage(BaseCharacterEntity& attacker, BaseCharacterEntity& damageReceiver, float damage) = 0;
  virtual float GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors,
                                             float damageAmount, DamageElement* damageElement) = 0;
  virtual int32_t GetTotalDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                 DamageableEntity& damageReceiver, float totalDamage, const HitWith& with) = 0;
  virtual void OnCharacterReceivedDamage(BaseCharacterEntity* attacker, BaseCharacterEntity& damageReceiver,
                                         CombatAmountType combatAmountType, int32_t damage, const HitWith& with) = 0;
  virtual void OnHarvestableReceivedDamage(BaseCharacterEntity* attacker, HarvestableEntity& damageReceiver,
                                           CombatAmountType combatAmountType, int32_t damage, const HitWith& with) = 0;
  virtual void ApplyFallDamage(BaseCharacterEntity& character, const Vector3& lastGroundedPosition) = 0;

  // ---- recovery and needs, each second
  virtual float GetRecoveryHpPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetRecoveryMpPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetRecoveryStaminaPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetDecreasingHpPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetDecreasingMpPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetDecreasingStaminaPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetDecreasingFoodPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetDecreasingWaterPerSeconds(BaseCharacterEntity& character) = 0;
  virtual float GetRecoveryUpdateDuration() = 0;
  virtual bool IsHungry(BaseCharacterEntity& character) = 0;
  virtual bool IsThirsty(BaseCharacterEntity& character) = 0;

  // ---- movement
  virtual float GetOverweightMoveSpeedRate(BaseGameEntity& gameEntity) = 0;
  virtual float GetSprintMoveSpeedRate(BaseGameEntity& gameEntity) = 0;
  virtual float GetWalkMoveSpeedRate(BaseGameEntity& gameEntity) = 0;
  virtual float GetCrouchMoveSpeedRate(BaseGameEntity& gameEntity) = 0;
  virtual float GetCrawlMoveSpeedRate(BaseGameEntity& gameEntity) = 0;
  virtual float GetSwimMoveSpeedRate(BaseGameEntity& gameEntity) = 0;

  // ---- carrying. Asked while the totals are worked out: don't ask for the character's cache here.
  virtual float GetTotalWeight(const ICharacterData& character, const CharacterStats& stats) = 0;
  virtual float GetLimitWeight(const ICharacterData& character, const CharacterStats& stats) = 0;
  virtual int16_t GetTotalSlot(const ICharacterData& character, const CharacterStats& stats) = 0;
  virtual int16_t GetLimitSlot(const ICharacterData& character, const CharacterStats& stats) = 0;

  // ---- rewards
  virtual bool RewardExp(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                         RewardGivenType rewardGivenType, int32_t& rewardedExp) = 0;  // true: a new level
  virtual void RewardCurrencies(BaseCharacterEntity& character, const Reward& reward, float multiplier,
                                RewardGivenType rewardGivenType, int32_t& rewardedGold) = 0;
  virtual Reward MakeMonsterReward(const MonsterCharacter& monster, int16_t level) = 0;
  virtual Reward MakeQuestReward(const Quest& quest) = 0;
  virtual float GetExpLostPercentageWhenDeath(BaseCharacterEntity& character) = 0;
  virtual void OnCharacterRespawn(ICharacterData& character) = 0;

  // ---- prices: enough for it, and then taken
  virtual bool CurrenciesEnoughToBuyItem(const IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                         int16_t amount) = 0;
  virtual void DecreaseCurrenciesWhenBuyItem(IPlayerCharacterData& character, const NpcSellItem& sellItem,
                                             int16_t amount) = 0;
  virtual void IncreaseCurrenciesWhenSellItem(IPlayerCharacterData& character, const BaseItem& item,
                                              int16_t amount) = 0;
  virtual bool CurrenciesEnoughToRefineItem(const IPlayerCharacterData& character,
                                            const ItemRefineLevel& refineLevel) = 0;
  virtual void DecreaseCurrenciesWhenRefineItem(IPlayerCharacterData& character,
                                                const ItemRefineLevel& refineLevel) = 0;
  virtual bool CurrenciesEnoughToRepairItem(const IPlayerCharacterData& character,
                                            const ItemRepairPrice& repairPrice) = 0;
  virtual void DecreaseCurrenciesWhenRepairItem(IPlayerCharacterData& character,
                                                const ItemRepairPrice& repairPrice) = 0;
  virtual bool CurrenciesEnoughToCraftItem(const IPlayerCharacterData& character, const ItemCraft& itemCraft) = 0;
  virtual void DecreaseCurrenciesWhenCraftItem(IPlayerCharacterData& character, const ItemCraft& itemCraft) = 0;
  virtual bool CurrenciesEnoughToRemoveEnhancer(const IPlayerCharacterData& character) = 0;
  virtual void DecreaseCurrenciesWhenRemoveEnhancer(IPlayerCharacterData& character) = 0;
  virtual bool CurrenciesEnoughToCreateGuild(const IPlayerCharacterData& character,
                                             const SocialSystemSetting& setting) = 0;
  virtual void DecreaseCurrenciesWhenCreateGuild(IPlayerCharacterData& character,
                                                 const SocialSystemSetting& setting) = 0;

  // ---- the rest
  virtual float GetEquipmentStatsRate(const CharacterItem& item) = 0;
  virtual uint8_t GetItemMaxSocket(const IPlayerCharacterData& character, const CharacterItem& item);
  virtual bool CanInteractEntity(BaseCharacterEntity& character, uint32_t objectId) = 0;
  virtual Vector3 GetSummonPosition(BaseCharacterEntity& character) = 0;
  virtual Quaternion GetSummonRotation(BaseCharacterEntity& character) = 0;
};

}  // namespace Kalvora
