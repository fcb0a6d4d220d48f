#include "presentation/models/PlayableCharacterModel.h"

#include "character/CharacterRelatesDataExtension.h"
#include "engine/object/GameObject.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "presentation/models/AnimationPlayableBehaviour.h"

namespace Kalvora {

using Playables::ActionState;
using Playables::CharacterAnimations;

static const engine::Register<PlayableCharacterModel> registered;

PlayableCharacterModel::PlayableCharacterModel() = default;
PlayableCharacterModel::~PlayableCharacterModel() = default;

void PlayableCharacterModel::Describe(ClassBuilder<PlayableCharacterModel>& model) {
  model.Fields<&PlayableCharacterModel::animator, &PlayableCharacterModel::actionAvatarMask,
               &PlayableCharacterModel::transitionDuration>();
}

// ---------------------------------------------------------------- its graph

void PlayableCharacterModel::Awake() {
  BaseCharacterModel::Awake();
  if (!animator) animator = gameObject->GetComponentInChildren<engine::Animator>(true);
  if (IsSeen()) CreateGraph();
  else SetIsResting(true);
  if (IsMainModel()) SetDefaultAnimations();
}

void PlayableCharacterModel::CreateGraph() {
  if (!animator) return;
  graph_ = std::make_unique<engine::AnimationGraph>(engine::Str(gameObject->Name(), ".PlayableCharacterModel"));
  auto behaviour = std::make_unique<AnimationPlayableBehaviour>(*this);
  behaviour_ = behaviour.get();
  graph_->SetOutput(*animator, graph_->AddScript(std::move(behaviour)));
}

// Models for several seats share one animator: a model that isn't shown leaves it alone.
void PlayableCharacterModel::Start() {
  BaseCharacterModel::Start();
  if (graph_ && IsMainModel()) graph_->Play();
}
void PlayableCharacterModel::OnSwitchingToAnotherModel() {
  if (graph_) graph_->Stop();
}
void PlayableCharacterModel::OnSwitchedToThisModel() {
  if (graph_) graph_->Play();
}

void PlayableCharacterModel::SetIsResting(bool isResting) {
  if (animator) animator->SetEnabled(!isResting && IsSeen());
}

// ---------------------------------------------------------------- what it holds, and how it moves

void PlayableCharacterModel::SetEquipWeapons(const EquipWeaponsPtr& weapons) {
  BaseCharacterModel::SetEquipWeapons(weapons);
  const IWeaponItem* item = GetRightHandWeaponItem(weapons);
  if (!item) item = GetLeftHandWeaponItem(weapons);
  equippedWeaponType_ = item ? item->WeaponType() : nullptr;
  if (behaviour_) behaviour_->SetPlayingWeaponTypeId(item);
}

void PlayableCharacterModel::PlayMoveAnimation() {
  if (behaviour_) behaviour_->isFreeze = isFreezeAnimation_;
}
void PlayableCharacterModel::PlayJumpAnimation() {
  if (behaviour_) behaviour_->PlayJump();
}

// ---------------------------------------------------------------- actions

const ActionState& PlayableCharacterModel::GetSkillCastState(int32_t dataId) const {
  const Playables::SkillAnimations* animations = TryGetSkillAnimations(dataId);
  return animations && animations->castState.clip ? animations->castState : defaultAnimations.skillCastState;
}

void PlayableCharacterModel::PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index,
                                                 float playSpeedMultiplier) {
  StartedActionCoroutine(ActionRoutine(type, dataId, index, playSpeedMultiplier));
}
void PlayableCharacterModel::PlaySkillCastClip(int32_t dataId, float duration) {
  StartedActionCoroutine(CastRoutine(dataId, duration));
}

engine::Task<> PlayableCharacterModel::ActionRoutine(AnimActionType type, int32_t dataId, int32_t index, float speed) {
  isDoingAction_ = true;
  const Playables::ActionAnimation& animation = GetActionAnimation(type, dataId, index);
  const float length = animation.GetClipLength(), extendDuration = animation.GetExtendDuration();
  const bool isSeen = behaviour_ && animation.HasClip();
  PlaySound(animation.GetRandomAudioClip());
  if (isSeen) behaviour_->PlayAction(animation.state, speed);
  if (length > 0) co_await Wait(length / speed);
  if (isSeen) behaviour_->StopAction();
  if (extendDuration > 0) co_await Wait(extendDuration / speed);
  isDoingAction_ = false;
}
engine::Task<> PlayableCharacterModel::CastRoutine(int32_t dataId, float duration) {
  isDoingAction_ = true;
  const ActionState& state = GetSkillCastState(dataId);
  const bool isSeen = behaviour_ && state.clip;
  if (isSeen) behaviour_->PlayAction(state, 1, duration);
  if (duration > 0) co_await Wait(duration);
  if (isSeen) behaviour_->StopAction();
  isDoingAction_ = false;
}

void PlayableCharacterModel::StopActionAnimation() {
  if (behaviour_) behaviour_->StopAction();
  isDoingAction_ = false;
}

// ---------------------------------------------------------------- moments

const ActionState& PlayableCharacterModel::Choose(const Playables::WeaponAnimations* animations, State state) const {
  return animations && (animations->*state).clip ? animations->*state : defaultAnimations.*state;
}
void PlayableCharacterModel::PlayMoment(State state) {
  if (!behaviour_ || isDoingAction_) return;
  const WeaponType* held = equippedWeaponType_;
  const ActionState& played = Choose(held ? TryGetWeaponAnimations(held->DataId()) : nullptr, state);
  if (played.clip) behaviour_->PlayAction(played, 1);
}
void PlayableCharacterModel::PlayHitAnimation() { PlayMoment(&CharacterAnimations::hurtState); }
void PlayableCharacterModel::PlayPickupAnimation() { PlayMoment(&CharacterAnimations::pickupState); }

// Begins even without a clip: a character that charges a weapon does nothing else. A drawn weapon stays drawn until it
// is let go.
void PlayableCharacterModel::PlayWeaponChargeClip(int32_t dataId, bool isLeftHand) {
  StartedActionCoroutine({});  // its end would be the end of this
  isDoingAction_ = true;
  const State state =
      isLeftHand ? &CharacterAnimations::leftHandChargeState : &CharacterAnimations::rightHandChargeState;
  const ActionState& played = Choose(TryGetWeaponAnimations(dataId), state);
  if (behaviour_) behaviour_->PlayAction(played, 1, played.clip ? std::numeric_limits<float>::infinity() : 0);
}

}  // namespace Kalvora
