#include "presentation/models/BaseRemakeCharacterModel.h"

#include <algorithm>

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/animation/BaseAnimator.h"
#include "engine/object/GameObject.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"

namespace Kalvora {

BaseRemakeCharacterModel::BaseRemakeCharacterModel() = default;
BaseRemakeCharacterModel::~BaseRemakeCharacterModel() = default;

void BaseRemakeCharacterModel::Describe(ClassBuilder<BaseRemakeCharacterModel>& model) {
  model.Fields<&BaseRemakeCharacterModel::skinnedMeshRenderer, &BaseRemakeCharacterModel::defaultAnimations,
               &BaseRemakeCharacterModel::weaponAnimations, &BaseRemakeCharacterModel::skillAnimations>();
}

void BaseRemakeCharacterModel::Awake() {
  defaultAnimations.CompleteDirections();
  for (Remake::WeaponAnimations& animations : weaponAnimations) animations.CompleteDirections();
  BaseCharacterModel::Awake();
  SetupComponent();
  if (!IsSeen()) SetIsResting(true);
  if (IsMainModel()) SetDefaultAnimations();
}

void BaseRemakeCharacterModel::SetIsResting(bool isResting) {
  if (engine::BaseAnimator* player = Player()) player->SetEnabled(!isResting && IsSeen());
}

// ---------------------------------------------------------------- which animation

const Remake::WeaponAnimations* BaseRemakeCharacterModel::TryGetWeaponAnimations(int32_t dataId) const {
  return CacheAnimationsManager::SetAndTryGetCacheWeaponAnimations(Id(), weaponAnimations, skillAnimations, dataId);
}
const Remake::SkillAnimations* BaseRemakeCharacterModel::TryGetSkillAnimations(int32_t dataId) const {
  return CacheAnimationsManager::SetAndTryGetCacheSkillAnimations(Id(), weaponAnimations, skillAnimations, dataId);
}

const BaseRemakeCharacterModel::Attacks& BaseRemakeCharacterModel::AttackAnimations(int32_t dataId,
                                                                                    bool isLeftHand) const {
  static const Attacks NONE;
  const auto field = isLeftHand ? &Remake::CharacterAnimations::leftHandAttackAnimations
                                : &Remake::CharacterAnimations::rightHandAttackAnimations;
  const Remake::WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
  const auto& attacks = animations && animations->*field ? animations->*field : defaultAnimations.*field;
  return attacks ? *attacks : NONE;
}
const Remake::ActionAnimation& BaseRemakeCharacterModel::ReloadAnimation(int32_t dataId, bool isLeftHand) const {
  const auto field = isLeftHand ? &Remake::CharacterAnimations::leftHandReloadAnimation
                                : &Remake::CharacterAnimations::rightHandReloadAnimation;
  const Remake::WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
  return animations && (animations->*field).clip ? animations->*field : defaultAnimations.*field;
}
const Remake::ActionAnimation& BaseRemakeCharacterModel::SkillActivateAnimation(int32_t dataId) const {
  const Remake::SkillAnimations* animations = TryGetSkillAnimations(dataId);
  return animations && animations->activateAnimation.clip ? animations->activateAnimation
                                                          : defaultAnimations.skillActivateAnimation;
}

const Remake::ActionAnimation& BaseRemakeCharacterModel::GetActionAnimation(AnimActionType type, int32_t dataId,
                                                                            int32_t index) const {
  static const Remake::ActionAnimation NOTHING;
  switch (type) {
    case AnimActionType::AttackRightHand:
    case AnimActionType::AttackLeftHand: {
      const Attacks& attacks = AttackAnimations(dataId, type == AnimActionType::AttackLeftHand);
      if (attacks.empty()) return NOTHING;
      const auto place = static_cast<size_t>(index);
      return attacks[index >= 0 && place < attacks.size() ? place : 0];
    }
    case AnimActionType::ReloadRightHand:
    case AnimActionType::ReloadLeftHand:
      return ReloadAnimation(dataId, type == AnimActionType::ReloadLeftHand);
    case AnimActionType::SkillRightHand:
    case AnimActionType::SkillLeftHand:
      return SkillActivateAnimation(dataId);
    default:
      return NOTHING;
  }
}

Remake::Clip BaseRemakeCharacterModel::GetWeaponChargeClip(int32_t dataId, bool isLeftHand) const {
  const auto field =
      isLeftHand ? &Remake::CharacterAnimations::leftHandChargeClip : &Remake::CharacterAnimations::rightHandChargeClip;
  const Remake::WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
  return animations && animations->*field ? animations->*field : defaultAnimations.*field;
}
Remake::Clip BaseRemakeCharacterModel::GetSkillCastClip(int32_t dataId) const {
  const Remake::SkillAnimations* animations = TryGetSkillAnimations(dataId);
  return animations && animations->castClip ? animations->castClip : defaultAnimations.skillCastClip;
}
bool BaseRemakeCharacterModel::IsSkillCastClipPlayingAllLayers(int32_t dataId) const {
  const Remake::SkillAnimations* animations = TryGetSkillAnimations(dataId);
  return animations && animations->castClip ? animations->playCastClipAllLayers
                                            : defaultAnimations.playSkillCastClipAllLayers;
}

// ---------------------------------------------------------------- how long it takes

static ActionAnimation TimingOf(const Remake::ActionAnimation& animation, int32_t index = 0) {
  return {index, animation.GetAnimSpeedRate(), animation.GetTriggerDurations(), animation.GetTotalDuration()};
}
static ActionAnimation TimingAt(const std::vector<Remake::ActionAnimation>& attacks, int32_t index) {
  const auto place = static_cast<size_t>(index);
  return index >= 0 && place < attacks.size() ? TimingOf(attacks[place], index) : ActionAnimation{};
}
static int32_t Draw(int32_t randomSeed, size_t count) {
  return GenericUtils::RandomInt(randomSeed, 0, static_cast<int32_t>(count));
}

ActionAnimation BaseRemakeCharacterModel::GetRandomRightHandAttackAnimation(int32_t weaponType,
                                                                            int32_t randomSeed) const {
  return GetRightHandAttackAnimation(weaponType, Draw(randomSeed, AttackAnimations(weaponType, false).size()));
}
ActionAnimation BaseRemakeCharacterModel::GetRandomLeftHandAttackAnimation(int32_t weaponType,
                                                                           int32_t randomSeed) const {
  return GetLeftHandAttackAnimation(weaponType, Draw(randomSeed, AttackAnimations(weaponType, true).size()));
}
ActionAnimation BaseRemakeCharacterModel::GetRightHandAttackAnimation(int32_t weaponType, int32_t index) const {
  return TimingAt(AttackAnimations(weaponType, false), index);
}
ActionAnimation BaseRemakeCharacterModel::GetLeftHandAttackAnimation(int32_t weaponType, int32_t index) const {
  return TimingAt(AttackAnimations(weaponType, true), index);
}
ActionAnimation BaseRemakeCharacterModel::GetSkillActivateAnimation(int32_t skill) const {
  return TimingOf(SkillActivateAnimation(skill));
}
ActionAnimation BaseRemakeCharacterModel::GetRightHandReloadAnimation(int32_t weaponType) const {
  return TimingOf(ReloadAnimation(weaponType, false));
}
ActionAnimation BaseRemakeCharacterModel::GetLeftHandReloadAnimation(int32_t weaponType) const {
  return TimingOf(ReloadAnimation(weaponType, true));
}
SkillActivateAnimationType BaseRemakeCharacterModel::UseSkillActivateAnimationType(const BaseSkill& skill) const {
  const Remake::SkillAnimations* animations = TryGetSkillAnimations(skill.DataId());
  return animations ? animations->activateAnimationType : SkillActivateAnimationType::UseActivateAnimation;
}

// ---------------------------------------------------------------- what it wears and holds

void BaseRemakeCharacterModel::SetEquipWeapons(const EquipWeaponsPtr& weapons) {
  BaseCharacterModel::SetEquipWeapons(weapons);
  const GameInstance* game = GameInstance::Singleton();
  if (!game) return;
  const IWeaponItem* item = GetRightHandWeaponItem(weapons);
  if (!item) item = GetLeftHandWeaponItem(weapons);
  if (!item) item = game->DefaultWeaponItem();
  const WeaponType* weaponType = item ? item->WeaponType() : nullptr;
  const Remake::WeaponAnimations* animations = weaponType ? TryGetWeaponAnimations(weaponType->DataId()) : nullptr;
  static const Remake::MovementAnimations NO_SET;
  SetupClips(animations ? static_cast<const Remake::MovementAnimations&>(*animations) : NO_SET);
}

void BaseRemakeCharacterModel::AddingNewModel(GameObject& model, const EquipmentContainer& container) {
  BaseCharacterModel::AddingNewModel(model, container);
  auto* worn = model.GetComponentInChildren<engine::SkinnedMeshRenderer>(true);
  if (!worn || !skinnedMeshRenderer) return;
  const engine::SkinnedMeshRenderer* body = nullptr;
  if (container.defaultModel) body = container.defaultModel->GetComponentInChildren<engine::SkinnedMeshRenderer>(true);
  if (!body) body = skinnedMeshRenderer;
  worn->SetBones(body->Bones(), body->RootBone());
}

// ---------------------------------------------------------------- time

void BaseRemakeCharacterModel::StartedActionCoroutine(Task routine) {
  std::exchange(actionCoroutine_, std::move(routine)).Stop();
}
engine::FrameAwaiter BaseRemakeCharacterModel::Wait(float seconds) {
  constexpr float LONGEST = 3600;  // also for a speed of 0
  return engine::Delay(seconds > 0 ? static_cast<int64_t>(std::min(seconds, LONGEST) * 1000) : 0,
                       engine::Clock::Unscaled);
}

}  // namespace Kalvora
