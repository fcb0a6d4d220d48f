#include "combat/BaseCharacterUseSkillComponent.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

using engine::From;
using engine::To;

void BaseCharacterUseSkillComponent::Describe(ClassBuilder<BaseCharacterUseSkillComponent>& component) {
  component
      .Receives<&BaseCharacterUseSkillComponent::ServerUseSkill,
                &BaseCharacterUseSkillComponent::ServerInterruptCastingSkill>(
          To::Server, From::OwnerClient, {.channel = BaseCharacterEntity::ACTION_TO_SERVER_DATA_CHANNEL})
      .Receives<&BaseCharacterUseSkillComponent::ServerUseSkillItem>(To::Server, From::OwnerClient)
      .Receives<&BaseCharacterUseSkillComponent::AllOnInterruptCastingSkill>(
          To::All, From::Server, {.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL});
}

// ---------------------------------------------------------------- asked for

void BaseCharacterUseSkillComponent::UseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId,
                                              const AimPosition& aimPosition) {
  AwaitSkill(GameInstance::Skills().Get(dataId));
  Call<&BaseCharacterUseSkillComponent::ServerUseSkill>(dataId, isLeftHand, targetObjectId, aimPosition);
}
void BaseCharacterUseSkillComponent::UseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId,
                                                  const AimPosition& aimPosition) {
  const CharacterItemList& items = Entity()->NonEquipItems();
  const ISkillItem* item = items.HasIndex(itemIndex) ? items[itemIndex]->GetSkillItem() : nullptr;
  if (item) AwaitSkill(item->UsingSkill());
  Call<&BaseCharacterUseSkillComponent::ServerUseSkillItem>(itemIndex, isLeftHand, targetObjectId, aimPosition);
}

// A client's skill begins at the server first. Until the answer comes, its hands count as busy: there, another blow
// would break the skill off.
void BaseCharacterUseSkillComponent::AwaitSkill(const BaseSkill* skill) {
  constexpr double JITTER = 0.2;  // seconds
  if (IsServer() || !skill) return;
  const double roundTrip = Identity().Manager()->client.RoundTripMs(engine::SERVER_CONNECTION) / 1000.0;
  awaitsSkillUntil_ = engine::App::Current().time.unscaledTime + roundTrip + JITTER;
  moveSpeedRateWhileUsingSkill_ = skill->moveSpeedRateWhileUsingSkill;
}
bool BaseCharacterUseSkillComponent::IsUsingSkill() const {
  return isUsingSkill_ || engine::App::Current().time.unscaledTime < awaitsSkillUntil_;
}

void BaseCharacterUseSkillComponent::ServerUseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId,
                                                    AimPosition aimPosition) {
  BaseCharacterEntity& user = *Entity();
  BaseSkill* skill = GameInstance::Skills().Get(dataId);
  const int16_t level = user.Caches().skills.Get(skill);
  UITextKeys refusal = UITextKeys::NONE;
  if (!skill || !skill->CanUse(user, level, isLeftHand, targetObjectId, refusal) || !TryFreeHands() ||
      !user.CanUseSkill())
    return;
  CallAllPlay(*skill, level, isLeftHand, targetObjectId, aimPosition);
}

void BaseCharacterUseSkillComponent::ServerUseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId,
                                                        AimPosition aimPosition) {
  BaseCharacterEntity& user = *Entity();
  if (!CanUseSkillItem() || !user.NonEquipItems().HasIndex(itemIndex) || user.NonEquipItems()[itemIndex]->IsLock())
    return;
  const ISkillItem* item = user.NonEquipItems()[itemIndex]->GetSkillItem();
  BaseSkill* skill = item ? item->UsingSkill() : nullptr;
  if (!skill) return;
  const int16_t level = item->UsingSkillLevel();
  UITextKeys refusal = UITextKeys::NONE;
  if (!skill->CanUse(user, level, isLeftHand, targetObjectId, refusal, true)) return;

  // A skill item doesn't wait for other actions to end, so it has a pace of its own.
  const double now = engine::App::Current().time.unscaledTime;
  if (nextItemTime_ > now + EARLY_SECONDS) return;
  nextItemTime_ = std::max(nextItemTime_, now) + static_cast<double>(BaseCharacterEntity::ACTION_DELAY);

  if (!CharacterDataExtension::DecreaseItemsByIndex(user, itemIndex, 1)) return;
  CharacterDataExtension::FillEmptySlots(user);
  CallAllPlay(*skill, level, isLeftHand, targetObjectId, aimPosition);
}

// ---------------------------------------------------------------- played

BaseSkill* BaseCharacterUseSkillComponent::FindSkillToPlay(int32_t skillDataId, int16_t level) const {
  BaseSkill* skill = GameInstance::Skills().Get(skillDataId);
  if (skill && level > 0 && !Entity()->IsDead()) return skill;
  Entity()->ClearActionStates();
  return nullptr;
}
SkillAction BaseCharacterUseSkillComponent::TakeSkill(BaseSkill& skill, int16_t level, bool isLeftHand,
                                                      uint32_t targetObjectId, const AimPosition& aimPosition) const {
  SkillAction action;
  static_cast<ActionData&>(action) = Entity()->GetUsingSkillData(&skill, isLeftHand);
  action.skill = &skill;
  action.level = level;
  action.isLeftHand = isLeftHand;
  action.targetObjectId = targetObjectId;
  action.aimPosition = aimPosition;
  action.damageAmounts = skill.GetAttackDamages(*Entity(), level, isLeftHand);
  return action;
}

void BaseCharacterUseSkillComponent::SetUseSkillActionStates(AnimActionType animActionType, int32_t animActionDataId,
                                                             BaseSkill* usingSkill, int16_t usingSkillLevel) {
  BaseCharacterEntity& user = *Entity();
  user.ClearActionStates();
  awaitsSkillUntil_ = 0;
  user.animActionType = animActionType;
  user.animActionDataId = animActionDataId;
  usingSkill_ = usingSkill;
  usingSkillLevel_ = usingSkillLevel;
  isUsingSkill_ = true;
}

Task<> BaseCharacterUseSkillComponent::UseSkillRoutine(SkillAction action, ActionAnimation animation, Launch launch) {
  SetUseSkillActionStates(action.animActionType, action.animationDataId, action.skill, action.level);
  BaseCharacterEntity& user = *Entity();
  BaseSkill& skill = *action.skill;
  if (IsServer()) Pay(skill, action.level);
  if (user.IsDead()) co_return;  // it has paid with its life
  moveSpeedRateWhileUsingSkill_ = skill.moveSpeedRateWhileUsingSkill;
  isCastingSkillCanBeInterrupted_ = skill.canBeInterruptedWhileCasting;
  isCastingSkillInterrupted_ = false;
  castingSkillDuration_ = skill.GetCastDuration(action.level);
  castingSkillEndsAt_ = engine::App::Current().time.unscaledTime + double{castingSkillDuration_};
  const float speed = SpeedOf(animation, action.animActionType);
  KeepHandsBusy(std::max(0.0f, castingSkillDuration_) + DurationOf(animation) / speed);

  if (IsClient())
    for (BaseCharacterModel* body : Bodies()) body->InstantiateEffect(skill.skillCastEffects);
  if (castingSkillDuration_ > 0) {
    for (BaseCharacterModel* model : Models()) model->PlaySkillCastClip(skill.DataId(), castingSkillDuration_);
    co_await Wait(castingSkillDuration_);
  }
  for (BaseCharacterModel* model : Models())
    model->PlayActionAnimation(action.animActionType, action.animationDataId, animation.index, speed);

  const float left = co_await PlayTriggers(animation, speed, [&](int32_t hitIndex) {
    ShowLaunch(action.isLeftHand, action.weapon);
    const bool isAimedBefore = skill.HasCustomAimControls() && action.aimPosition.type == AimPositionType::Position;
    const AimPosition aim = isAimedBefore ? action.aimPosition : user.aimPosition;
    user.onUseSkillRoutine.Raise({.isLeftHand = action.isLeftHand,
                                  .weapon = action.weapon,
                                  .hitIndex = hitIndex,
                                  .damageAmounts = &action.damageAmounts,
                                  .aimPosition = aim,
                                  .skill = &skill,
                                  .skillLevel = action.level,
                                  .targetObjectId = action.targetObjectId});
    launch(hitIndex, aim);
  });
  if (left > 0) co_await Wait(left, speed);
}

// Starts the cooldown and takes what the skill costs.
void BaseCharacterUseSkillComponent::Pay(BaseSkill& skill, int16_t level) {
  BaseCharacterEntity& user = *Entity();
  const int32_t running = CharacterDataExtension::IndexOfSkillUsage(user, skill.DataId(), SkillUsageType::Skill);
  const CharacterSkillUsagePtr usage =
      running >= 0 ? user.SkillUsages()[running] : CharacterSkillUsage::Create(SkillUsageType::Skill, skill.DataId());
  usage->Use(user, level);
  if (running >= 0) user.SkillUsages().Set(running, usage);
  else user.SkillUsages().Add(usage);
  user.ValidateRecovery(user.GetInfo());
}

void BaseCharacterUseSkillComponent::ApplySkill(const SkillAction& action, int32_t hitIndex,
                                                const AimPosition& aimPosition, int32_t randomSeed,
                                                std::optional<int64_t> time) {
  if (IsServer() && Entity()->IsDead()) return;
  SkillUse use{.user = *Entity(),
               .level = action.level,
               .isLeftHand = action.isLeftHand,
               .weapon = action.weapon,
               .hitIndex = hitIndex,
               .damageAmounts = action.damageAmounts,
               .targetObjectId = action.targetObjectId,
               .aimPosition = aimPosition,
               .randomSeed = randomSeed,
               .time = time};
  action.skill->ApplySkill(use);
}

void BaseCharacterUseSkillComponent::Ended() { lastUseSkillEndTime_ = engine::App::Current().time.unscaledTime; }

void BaseCharacterUseSkillComponent::ClearUseSkillStates() {
  usingSkill_ = nullptr;
  usingSkillLevel_ = 0;
  isUsingSkill_ = false;
}

float BaseCharacterUseSkillComponent::CastingSkillCountDown() const {
  return std::max(0.0f, static_cast<float>(castingSkillEndsAt_ - engine::App::Current().time.unscaledTime));
}

// ---------------------------------------------------------------- broken off

void BaseCharacterUseSkillComponent::InterruptCastingSkill() {
  if (!IsServer()) Call<&BaseCharacterUseSkillComponent::ServerInterruptCastingSkill>();
  else if (IsPlaying() && isCastingSkillCanBeInterrupted_ && !isCastingSkillInterrupted_)
    Call<&BaseCharacterUseSkillComponent::AllOnInterruptCastingSkill>();
}

void BaseCharacterUseSkillComponent::AllOnInterruptCastingSkill() {
  isUsingSkill_ = false;
  isCastingSkillInterrupted_ = true;
  CancelSkill();
  StopAnimations();
}
void BaseCharacterUseSkillComponent::CancelSkill() {
  castingSkillDuration_ = 0;
  castingSkillEndsAt_ = 0;
  Cancel();
}

}  // namespace Kalvora
