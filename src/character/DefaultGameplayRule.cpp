#include "character/DefaultGameplayRule.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/RoundCorners.h"
#include "inventory/ICraftingQueueSource.h"
#include "world/buildings/BuildingEntity.h"
#include "world/buildings/DoorEntity.h"

namespace Kalvora {

static const engine::Register<DefaultGameplayRule, SimpleGameplayRule> registered;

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

// Worn equipment gives less and less.
float DefaultGameplayRule::GetEquipmentStatsRate(const CharacterItem& item) {
  const float maxDurability = item.GetMaxDurability();
  if (maxDurability <= 0) return 1;
  const float left = item.durability / maxDurability;
  return left > 0.5f ? 1 : left > 0.3f ? 0.75f : left > 0.15f ? 0.5f : left > 0.05f ? 0.25f : 0;
}

// Whether no building stands on the way to it. A doorway doesn't hide its door, nor the door its doorway. But a floor
// hides the chest on it from below.
static bool IsFree(const Vector3& from, const Vector3& to, const BaseGameEntity& target) {
  const Vector3 way = to - from;
  const int32_t buildings = GameInstance::Singleton()->buildingLayer.Mask();
  engine::PhysicsHit hits[512];
  const size_t count = IsFlatWorld() ? PhysicUtils::SortedRaycastNonAlloc2D(from, way, hits, way.Magnitude(), buildings)
                                     : PhysicUtils::SortedRaycastNonAlloc3D(from, way, hits, way.Magnitude(), buildings,
                                                                            engine::QueryTriggers::Ignore);
  const auto* wanted = engine::Cast<BuildingEntity>(&target);
  const auto hangsIn = [](const BuildingEntity& door, const BuildingEntity& doorway) {
    return engine::Cast<DoorEntity>(&door) && door.ParentId() == doorway.Id();
  };
  for (size_t i = 0; i < count; ++i) {
    const auto* entity = hits[i].Object() ? hits[i].Object()->GetComponentInParent<BaseGameEntity>() : nullptr;
    if (entity == &target) return true;
    if (hits[i].collider->IsTrigger()) continue;  // an open door
    const auto* building = engine::Cast<BuildingEntity>(entity);
    if (building && !(wanted && (hangsIn(*wanted, *building) || hangsIn(*building, *wanted)))) return false;
  }
  return true;
}

bool DefaultGameplayRule::CanInteractEntity(BaseCharacterEntity& character, uint32_t objectId) {
  const BaseGameEntity* target = BaseGameEntity::FindByObjectId(objectId);
  if (!character.CanDoActions() || !target) return false;
  const Vector3 position = character.transform->Position();
  const auto* workbench = dynamic_cast<const ICraftingQueueSource*>(target);
  if (workbench && !CraftingQueueSourceExtension::IsInCraftDistance(*workbench, position)) return false;

  const Vector3 hands =
      (character.meleeDamageTransform ? character.meleeDamageTransform->transform : *character.transform).Position();
  return ReachesRoundCorners(character, hands, hands + target->transform->Position() - position,
                             [&](const Vector3& from, const Vector3& to) { return IsFree(from, to, *target); });
}

// ---------------------------------------------------------------- summons

// One of the four corners around the character.
Vector3 DefaultGameplayRule::GetSummonPosition(BaseCharacterEntity& character) {
  const GameInstance& game = *GameInstance::Singleton();
  const float distance = (game.minSummonDistance + game.maxSummonDistance) * 0.5f;
  const Vector2 point = engine::App::Current().random.InsideUnitCircle();
  const auto side = [&](float way) { return way < 0 ? -distance : way > 0 ? distance : 0; };
  return character.transform->Position() + AlongGround(side(point.x), side(point.y));
}

Quaternion DefaultGameplayRule::GetSummonRotation(BaseCharacterEntity& character) {
  return IsFlatWorld() ? Quaternion() : character.transform->Rotation();
}

}  // namespace Kalvora
