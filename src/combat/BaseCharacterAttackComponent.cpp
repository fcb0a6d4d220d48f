#include "combat/BaseCharacterAttackComponent.h"

#include "character/CharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GenericUtils.h"
#include "engine/object/App.h"
#include "entities/DamageInfo.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/IItem.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

AttackArms BaseCharacterAttackComponent::TakeArms(bool isLeftHand) const {
  const BaseCharacterEntity& attacker = *Entity();
  AttackArms arms;
  static_cast<ActionData&>(arms) = attacker.GetAttackingData(isLeftHand);
  arms.isLeftHand = isLeftHand;
  arms.damageInfo = &CharacterDataExtension::GetWeaponDamageInfo(attacker, isLeftHand);
  arms.damageAmounts = attacker.GetWeaponDamagesWithBuffs(arms.weapon);
  return arms;
}

void BaseCharacterAttackComponent::SetAttackActionStates(AnimActionType animActionType, int32_t animActionDataId) {
  BaseCharacterEntity& attacker = *Entity();
  attacker.ClearActionStates();
  attacker.animActionType = animActionType;
  attacker.animActionDataId = animActionDataId;
  isAttacking_ = true;
}

Task<> BaseCharacterAttackComponent::AttackRoutine(AttackArms arms, ActionAnimation animation, Launch launch) {
  SetAttackActionStates(arms.animActionType, arms.animationDataId);
  BaseCharacterEntity& attacker = *Entity();
  const IWeaponItem* item = arms.weapon->GetWeaponItem();
  moveSpeedRateWhileAttacking_ = item ? CharacterDataExtension::GetMoveSpeedRateWhileAttacking(attacker, *item) : 1;
  const float speed = SpeedOf(animation, arms.animActionType);
  Occupy(DurationOf(animation) / speed);
  for (BaseCharacterModel* model : Models())
    model->PlayActionAnimation(arms.animActionType, arms.animationDataId, animation.index, speed);

  const float left = co_await PlayTriggers(animation, speed, [&](int32_t hitIndex) {
    ShowLaunch(arms.isLeftHand, arms.weapon);
    if (IsTakenOverBySkill(arms, hitIndex)) return;
    attacker.onAttackRoutine.Raise({.isLeftHand = arms.isLeftHand,
                                    .weapon = arms.weapon,
                                    .hitIndex = hitIndex,
                                    .damageInfo = arms.damageInfo,
                                    .damageAmounts = &arms.damageAmounts,
                                    .aimPosition = attacker.aimPosition});
    launch(hitIndex);
  });
  if (IsServer() && item && item->DestroyImmediatelyAfterFired()) DestroyFired(arms);
  if (left > 0) co_await Wait(left, speed);
}

void BaseCharacterAttackComponent::Ended() {
  lastAttackEndTime_ = static_cast<float>(engine::App::Current().time.unscaledTime);
}

bool BaseCharacterAttackComponent::IsTakenOverBySkill(const AttackArms& arms, int32_t hitIndex) {
  BaseCharacterEntity& attacker = *Entity();
  bool isTaken = false;
  const SkillMap skills = attacker.Caches().skills;  // which a skill may change
  for (const auto& [skill, level] : skills) {
    if (!skill || level < 1) continue;
    isTaken |= skill->OnAttack({.user = attacker,
                                .level = level,
                                .isLeftHand = arms.isLeftHand,
                                .weapon = arms.weapon,
                                .hitIndex = hitIndex,
                                .damageAmounts = arms.damageAmounts,
                                .aimPosition = attacker.aimPosition});
  }
  return isTaken;
}

// Thrown away: what has come into that hand since stays.
void BaseCharacterAttackComponent::DestroyFired(const AttackArms& arms) {
  BaseCharacterEntity& attacker = *Entity();
  if (!CharacterDataExtension::FindInHand(attacker, arms.weapon, arms.isLeftHand)) return;
  const EquipWeaponsPtr hands = attacker.EquipWeapons();
  (arms.isLeftHand ? hands->leftHand : hands->rightHand) = std::make_shared<CharacterItem>();
  attacker.SetEquipWeapons(hands);
}

bool BaseCharacterAttackComponent::ApplyAttack(const AttackArms& arms, const AimPosition& aimPosition,
                                               int32_t randomSeed, std::optional<int64_t> time) {
  BaseCharacterEntity& attacker = *Entity();
  DamageMap damageAmounts = arms.damageAmounts;
  if (IsServer()) {
    DamageMap increaseDamages;
    if (attacker.IsDead() || !attacker.DecreaseAmmos(arms.weapon, arms.isLeftHand, 1, increaseDamages)) return false;
    GameDataHelpers::CombineDamages(damageAmounts, increaseDamages);
  }
  const IWeaponItem* item = arms.weapon->GetWeaponItem();
  const Vector2 stagger = item ? item->FireStagger() : Vector2();
  engine::SeededRandom random(randomSeed);
  for (int32_t left = item ? item->FireSpread() + 1 : 1; left > 0; --left) {
    const float x = GenericUtils::RandomFloat(random.NextRaw(), -stagger.x, stagger.x);
    const float y = GenericUtils::RandomFloat(random.NextRaw(), -stagger.y, stagger.y);
    DamageHitObjects hitObjects;
    arms.damageInfo->LaunchDamageEntity({.attacker = &attacker,
                                         .isLeftHand = arms.isLeftHand,
                                         .weapon = arms.weapon,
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
