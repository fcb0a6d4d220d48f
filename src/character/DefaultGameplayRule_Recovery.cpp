#include "character/CharacterDataCache.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/DefaultGameplayRule.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

static bool IsMonster(const BaseCharacterEntity& character) {
  return engine::Cast<BaseMonsterCharacterEntity>(&character) != nullptr;
}

static const CharacterStats& StatsOf(const BaseCharacterEntity& character) {
  return CharacterDataCacheManager::GetCaches(character).stats;
}

// ---------------------------------------------------------------- food and water

bool DefaultGameplayRule::IsHungry(BaseCharacterEntity& character) {
  return foodDecreasePerSeconds > 0 && character.CurrentFood() < hungryWhenFoodLowerThan;
}
bool DefaultGameplayRule::IsThirsty(BaseCharacterEntity& character) {
  return waterDecreasePerSeconds > 0 && character.CurrentWater() < thirstyWhenWaterLowerThan;
}
float DefaultGameplayRule::GetDecreasingFoodPerSeconds(BaseCharacterEntity& character) {
  return IsMonster(character) ? 0 : foodDecreasePerSeconds;
}
float DefaultGameplayRule::GetDecreasingWaterPerSeconds(BaseCharacterEntity& character) {
  return IsMonster(character) ? 0 : waterDecreasePerSeconds;
}

// ---------------------------------------------------------------- what comes back

float DefaultGameplayRule::GetRecoveryUpdateDuration() { return 1; }

float DefaultGameplayRule::GetRecoveryHpPerSeconds(BaseCharacterEntity& character) {
  if (IsHungry(character)) return 0;
  return hpRecoveryRatePerSeconds * static_cast<float>(character.MaxHp()) + StatsOf(character).hpRecovery;
}
float DefaultGameplayRule::GetRecoveryMpPerSeconds(BaseCharacterEntity& character) {
  if (IsThirsty(character)) return 0;
  return mpRecoveryRatePerSeconds * static_cast<float>(character.MaxMp()) + StatsOf(character).mpRecovery;
}
float DefaultGameplayRule::GetRecoveryStaminaPerSeconds(BaseCharacterEntity& character) {
  return staminaRecoveryPerSeconds + StatsOf(character).staminaRecovery;
}

// ---------------------------------------------------------------- what is lost

float DefaultGameplayRule::GetDecreasingHpPerSeconds(BaseCharacterEntity& character) {
  if (IsMonster(character)) return 0;
  const auto maxHp = static_cast<float>(character.MaxHp());
  float lost = 0;
  if (IsHungry(character)) lost += hpDecreaseRatePerSecondsWhenHungry * maxHp;
  if (IsThirsty(character)) lost += hpDecreaseRatePerSecondsWhenThirsty * maxHp;
  return lost;
}
float DefaultGameplayRule::GetDecreasingMpPerSeconds(BaseCharacterEntity& character) {
  if (IsMonster(character)) return 0;
  const auto maxMp = static_cast<float>(character.MaxMp());
  float lost = 0;
  if (IsHungry(character)) lost += mpDecreaseRatePerSecondsWhenHungry * maxMp;
  if (IsThirsty(character)) lost += mpDecreaseRatePerSecondsWhenThirsty * maxMp;
  return lost;
}

// Only a character that really runs tires: not on the spot, not in the air.
float DefaultGameplayRule::GetDecreasingStaminaPerSeconds(BaseCharacterEntity& character) {
  const MovementState state = character.MovementState();
  const bool isRunning = character.ExtraMovementState() == ExtraMovementState::IsSprinting &&
                         Has(state, MovementState::IsGrounded) && HasDirection(state);
  return isRunning ? staminaDecreasePerSeconds : 0;
}

// ---------------------------------------------------------------- speed

float DefaultGameplayRule::GetOverweightMoveSpeedRate(BaseGameEntity&) { return moveSpeedRateWhileOverweight; }
float DefaultGameplayRule::GetSprintMoveSpeedRate(BaseGameEntity&) { return moveSpeedRateWhileSprinting; }
float DefaultGameplayRule::GetWalkMoveSpeedRate(BaseGameEntity&) { return moveSpeedRateWhileWalking; }
float DefaultGameplayRule::GetCrouchMoveSpeedRate(BaseGameEntity&) { return moveSpeedRateWhileCrouching; }
float DefaultGameplayRule::GetCrawlMoveSpeedRate(BaseGameEntity&) { return moveSpeedRateWhileCrawling; }
float DefaultGameplayRule::GetSwimMoveSpeedRate(BaseGameEntity&) { return moveSpeedRateWhileSwimming; }

// ---------------------------------------------------------------- carrying

float DefaultGameplayRule::GetTotalWeight(const ICharacterData& character, const CharacterStats&) {
  float weight = CharacterDataExtension::GetTotalItemWeight(character.EquipItems()) +
                 CharacterDataExtension::GetTotalItemWeight(character.NonEquipItems());
  const EquipWeaponsPtr hands = character.EquipWeapons();
  if (NotEmptyRightHandSlot(hands)) weight += hands->rightHand->GetItem()->Weight();
  if (NotEmptyLeftHandSlot(hands)) weight += hands->leftHand->GetItem()->Weight();
  return weight;
}
float DefaultGameplayRule::GetLimitWeight(const ICharacterData&, const CharacterStats& stats) {
  return stats.weightLimit;
}
int16_t DefaultGameplayRule::GetTotalSlot(const ICharacterData& character, const CharacterStats&) {
  return CharacterDataExtension::GetTotalItemSlot(character.NonEquipItems());
}
int16_t DefaultGameplayRule::GetLimitSlot(const ICharacterData&, const CharacterStats& stats) {
  return engine::TruncateTo<int16_t>(stats.slotLimit + GameInstance::Singleton()->baseSlotLimit);
}

}  // namespace Kalvora
