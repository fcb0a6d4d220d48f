#include "combat/BaseCharacterAttackComponent.h"

#include "character/CharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GenericUtils.h"
#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/DamageInfo.h"
#include "gamedata/IItem.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

AttackingWeapon BaseCharacterAttackComponent::WeaponToAttackWith(bool isLeftHand) const {
  const BaseCharacterEntity& attacker = *Entity();
  AttackingWeapon attacking;
  static_cast<ActionData&>(attacking) = attacker.GetAttackingData(isLeftHand);
  attacking.isLeftHand = isLeftHand;
  attacking.damageInfo = &CharacterDataExtension::GetWeaponDamageInfo(attacker, isLeftHand);
  attacking.damageAmounts = attacker.GetWeaponDamagesWithBuffs(attacking.weapon);
  return attacking;
}

void BaseCharacterAttackComponent::SetAttackActionStates(AnimActionType animActionType, int32_t animActionDataId) {
  BaseCharacterEntity& attacker = *Entity();
  attacker.ClearActionStates();
  attacker.animActionType = animActionType;
  attacker.animActionDataId = animActionDataId;
  isAttacking_ = true;
}

Task<> BaseCharacterAttackComponent::AttackRoutine(AttackingWeapon attacking, ActionAnimation animation,
                                                   Launch launch) {
  SetAttackActionStates(attacking.animActionType, attacking.animationDataId);
  BaseCharacterEntity& attacker = *Entity();
  const IWeaponItem* item = attacking.weapon->GetWeaponItem();
  moveSpeedRateWhileAttacking_ = item ? CharacterDataExtension::GetMoveSpeedRateWhileAttacking(attacker, *item) : 1;
  const float speed = SpeedOf(animation, attacking.animActionType);
  KeepHandsBusy(DurationOf(animation) / speed);
  for (BaseCharacterModel* model : Models())
    model->PlayActionAnimation(attacking.animActionType, attacking.animationDataId, animation.index, speed);

  const float left = co_await PlayTriggers(animation, speed, [&](int32_t hitIndex) {
    if (IsTakenOverBySkill(attacking, hitIndex)) return ShowLaunch(attacking.isLeftHand, attacking.weapon);
    attacker.onAttackRoutine.Raise({.isLeftHand = attacking.isLeftHand,
                                    .weapon = attacking.weapon,
                                    .hitIndex = hitIndex,
                                    .damageInfo = attacking.damageInfo,
                                    .damageAmounts = &attacking.damageAmounts,
                                    .aimPosition = attacker.aimPosition});
    launch(hitIndex);
  });
  if (IsServer() && item && item->DestroyImmediatelyAfterFired()) DestroyFired(attacking);
  if (left > 0) co_await Wait(left, speed);
}

void BaseCharacterAttackComponent::Ended() { lastAttackEndTime_ = engine::App::Current().time.unscaledTime; }

bool BaseCharacterAttackComponent::IsTakenOverBySkill(const AttackingWeapon& attacking, int32_t hitIndex) {
  BaseCharacterEntity& attacker = *Entity();
  bool isTaken = false;
  const SkillMap skills = attacker.Caches().skills;  // which a skill may change
  for (const auto& [skill, level] : skills) {
    if (!skill || level < 1) continue;
    isTaken |= skill->OnAttack({.user = attacker,
                                .level = level,
                                .isLeftHand = attacking.isLeftHand,
                                .weapon = attacking.weapon,
                                .hitIndex = hitIndex,
                                .damageAmounts = attacking.damageAmounts,
                                .aimPosition = attacker.aimPosition});
  }
  return isTaken;
}

// Takes a thrown weapon out of the hand. What has come into that hand since stays.
void BaseCharacterAttackComponent::DestroyFired(const AttackingWeapon& attacking) {
  BaseCharacterEntity& attacker = *Entity();
  if (!CharacterDataExtension::FindInHand(attacker, attacking.weapon, attacking.isLeftHand)) return;
  const EquipWeaponsPtr hands = attacker.EquipWeapons();
  (attacking.isLeftHand ? hands->leftHand : hands->rightHand) = std::make_shared<CharacterItem>();
  attacker.SetEquipWeapons(hands);
}

bool BaseCharacterAttackComponent::ApplyAttack(const AttackingWeapon& attacking, const AimPosition& aimPosition,
                                               int32_t randomSeed, std::optional<int64_t> time) {
  BaseCharacterEntity& attacker = *Entity();
  DamageMap damageAmounts = attacking.damageAmounts;
  if (IsServer()) {
    DamageMap increaseDamages;
    if (attacker.IsDead() || !attacker.DecreaseAmmos(attacking.weapon, attacking.isLeftHand, 1, increaseDamages))
      return false;
    GameDataHelpers::CombineDamages(damageAmounts, increaseDamages);
  }
  ShowLaunch(attacking.isLeftHand, attacking.weapon);
  const IWeaponItem* item = attacking.weapon->GetWeaponItem();
  const Vector2 stagger = item ? item->FireStagger() : Vector2();
  engine::SeededRandom random(randomSeed);
  for (int32_t left = item ? item->FireSpread() + 1 : 1; left > 0; --left) {
    const float x = GenericUtils::RandomFloat(random.NextRaw(), -stagger.x, stagger.x);
    const float y = GenericUtils::RandomFloat(random.NextRaw(), -stagger.y, stagger.y);
    DamageHitObjects hitObjects;
    attacking.damageInfo->LaunchDamageEntity({.attacker = &attacker,
                                              .isLeftHand = attacking.isLeftHand,
                                              .weapon = attacking.weapon,
                                              .damageAmounts = &damageAmounts,
                                              .skill = nullptr,
                                              .skillLevel = 0,
                                              .randomSeed = randomSeed,
                                              .aimPosition = aimPosition,
                                              .stagger = {x, y, 0},
                                              .time = time},
                                             hitObjects);
  }
  return true;
}

}  // namespace Kalvora
