#include "character/DefaultGameplayRule.h"

#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<DefaultGameplayRule> registered;

void DefaultGameplayRule::Describe(ClassBuilder<DefaultGameplayRule>& rule) {
  rule.Fields<
      &DefaultGameplayRule::increaseStatPointEachLevel, &DefaultGameplayRule::increaseSkillPointEachLevel,
      &DefaultGameplayRule::increaseStatPointsUntilReachedLevel,
      &DefaultGameplayRule::increaseSkillPointsUntilReachedLevel, &DefaultGameplayRule::expLostPercentageWhenDeath,
      &DefaultGameplayRule::staminaRecoveryPerSeconds, &DefaultGameplayRule::staminaDecreasePerSeconds,
      &DefaultGameplayRule::moveSpeedRateWhileOverweight, &DefaultGameplayRule::moveSpeedRateWhileSprinting,
      &DefaultGameplayRule::moveSpeedRateWhileWalking, &DefaultGameplayRule::moveSpeedRateWhileCrouching,
      &DefaultGameplayRule::moveSpeedRateWhileCrawling, &DefaultGameplayRule::moveSpeedRateWhileSwimming,
      &DefaultGameplayRule::hungryWhenFoodLowerThan, &DefaultGameplayRule::thirstyWhenWaterLowerThan,
      &DefaultGameplayRule::foodDecreasePerSeconds, &DefaultGameplayRule::waterDecreasePerSeconds,
      &DefaultGameplayRule::hpRecoveryRatePerSeconds, &DefaultGameplayRule::mpRecoveryRatePerSeconds,
      &DefaultGameplayRule::hpDecreaseRatePerSecondsWhenHungry,
      &DefaultGameplayRule::mpDecreaseRatePerSecondsWhenHungry,
      &DefaultGameplayRule::hpDecreaseRatePerSecondsWhenThirsty,
      &DefaultGameplayRule::mpDecreaseRatePerSecondsWhenThirsty, &DefaultGameplayRule::normalDecreaseWeaponDurability,
      &DefaultGameplayRule::normalDecreaseShieldDurability, &DefaultGameplayRule::normalDecreaseArmorDurability,
      &DefaultGameplayRule::blockedDecreaseWeaponDurability, &DefaultGameplayRule::blockedDecreaseShieldDurability,
      &DefaultGameplayRule::blockedDecreaseArmorDurability, &DefaultGameplayRule::criticalDecreaseWeaponDurability,
      &DefaultGameplayRule::criticalDecreaseShieldDurability, &DefaultGameplayRule::criticalDecreaseArmorDurability,
      &DefaultGameplayRule::missDecreaseWeaponDurability, &DefaultGameplayRule::missDecreaseShieldDurability,
      &DefaultGameplayRule::missDecreaseArmorDurability, &DefaultGameplayRule::alwaysHitWhenCriticalOccurs,
      &DefaultGameplayRule::fallDamageMinDistance, &DefaultGameplayRule::fallDamageMaxDistance,
      &DefaultGameplayRule::recoverHpWhenLevelUp, &DefaultGameplayRule::recoverMpWhenLevelUp,
      &DefaultGameplayRule::recoverFoodWhenLevelUp, &DefaultGameplayRule::recoverWaterWhenLevelUp,
      &DefaultGameplayRule::recoverStaminaWhenLevelUp>();
}

float DefaultGameplayRule::GetEquipmentStatsRate(const CharacterItem& item) { return Unbuilt(); }
bool DefaultGameplayRule::CanInteractEntity(BaseCharacterEntity& character, uint32_t objectId) { return Unbuilt(); }
Vector3 DefaultGameplayRule::GetSummonPosition(BaseCharacterEntity& character) { return Unbuilt(); }
Quaternion DefaultGameplayRule::GetSummonRotation(BaseCharacterEntity& character) { return Unbuilt(); }

}  // namespace Kalvora
