// The script of a character's graph (PlayableCharacterModel.h). It chooses in each frame how the character stands or
// moves and fades to it, and lays its actions over that:
//
//   script ── layers ┬─ base: a clip for each state, by weight
//                    └─ the action, made when it begins
//
// States are found by their ids: the id of the weapon's type (none: the defaults), the direction, and the movement.
// "SwordForwardLeft__Walk" is one, "Forward" and "__Idle" are others. What a weapon type lacks is taken from the
// defaults; what these lack too is the plain movement with that weapon, and at last standing still.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "engine/animation/AnimationGraph.h"
#include "entities/EntityModels.h"
#include "presentation/models/PlayableAnimations.h"

namespace Kalvora {

class IWeaponItem;
class PlayableCharacterModel;

class AnimationPlayableBehaviour final : public engine::GraphScript {
 public:
  // ---- parts of the ids
  static constexpr std::string_view DIR_FORWARD = "Forward", DIR_BACKWARD = "Backward", DIR_LEFT = "Left",
                                    DIR_RIGHT = "Right", CLIP_IDLE = "__Idle", MOVE_TYPE_SPRINT = "__Sprint",
                                    MOVE_TYPE_WALK = "__Walk", CLIP_CROUCH_IDLE = "__CrouchIdle",
                                    MOVE_TYPE_CROUCH = "__CrouchMove", CLIP_CRAWL_IDLE = "__CrawlIdle",
                                    MOVE_TYPE_CRAWL = "__CrawlMove", CLIP_SWIM_IDLE = "__SwimIdle",
                                    MOVE_TYPE_SWIM = "__SwimMove", CLIP_JUMP = "__Jump", CLIP_FALL = "__Fall",
                                    CLIP_LANDED = "__Landed", CLIP_DEAD = "__Dead";

  struct BaseStateInfo {
    int32_t inputPort;  // of the base mixer
    Playables::AnimState state;
    float GetClipLength() const { return state.clip ? state.clip->Length() / state.GetSpeed() : 0; }
  };

  // Takes all states that the model has by now; later changes of its sets aren't seen.
  explicit AnimationPlayableBehaviour(const PlayableCharacterModel& characterModel);

  void SetPlayingWeaponTypeId(const IWeaponItem* weaponItem);  // none, or one without states of its own: the defaults
  void PlayJump() { playingJumpState_ = PlayingJumpState::Starting; }
  // With the model's mask, unless the state has one. duration: 0 for as long as the clip.
  void PlayAction(const Playables::ActionState& actionState, float speedRate, float duration = 0);
  void StopAction();  // fades it out

  bool isFreeze = false;  // every clip stands still; fades go on

  const std::string& PlayingStateId() const { return playingStateId_; }  // the one chosen last
  bool IsPlayingAction() const { return playingActionState_ == PlayingActionState::Playing; }

 private:
  enum class PlayingJumpState : int32_t { None, Starting, Playing };
  enum class PlayingActionState : int32_t { None, Playing, Stopping };
  // All that a choice depends on, besides the weapon: ids are put together only when it has changed.
  struct Situation {
    bool isDead, canMove, isPreviouslyGrounded, playingLandedState;
    MovementState movement;
    ExtraMovementState extraMovement;
    PlayingJumpState playingJumpState;
    bool operator==(const Situation&) const = default;
  };

  void SetupStates(const std::string& weaponTypeId, const Playables::CharacterAnimations& animations);
  void SetMoveStates(const std::string& weaponTypeId, std::string_view moveType, const Playables::MoveStates& states);
  void SetBaseState(const std::string& id, const Playables::AnimState& state);
  const BaseStateInfo* Find(const std::string& id) const;

  void OnCreated(engine::GraphNode& self) override;
  void PrepareFrame(float deltaTime) override;
  void ChooseBaseState();
  void StepBaseLayer(float deltaTime);
  void StepActionLayer(float deltaTime);
  std::string GetPlayingStateId();
  std::string GetMovingStateId() const;
  std::string Prefer(std::string_view id) const;  // with this weapon, when there is such a state
  float TransitionDuration(const Playables::AnimState& state, float speed) const;

  const PlayableCharacterModel& characterModel_;
  std::unordered_map<std::string, BaseStateInfo> baseStates_;
  std::unordered_set<std::string> weaponTypeIds_;
  int32_t baseLayerInputPortCount_ = 0;

  engine::LayerMixerNode* layerMixer_ = nullptr;
  engine::GraphNode* baseLayerMixer_ = nullptr;
  Ref<engine::GraphNode> actionLayerMixer_;

  std::optional<Situation> situation_;
  std::string currentWeaponTypeId_, playingStateId_;
  PlayingJumpState playingJumpState_ = PlayingJumpState::None;
  PlayingActionState playingActionState_ = PlayingActionState::None;
  bool isPreviouslyGrounded_ = true;
  bool playingLandedState_ = false;  // to its end
  int32_t baseInputPort_ = 0;
  // In the graph's seconds.
  float baseTransitionDuration_ = 0, baseClipLength_ = 0, basePlayElapsed_ = 0, baseLayerClipSpeed_ = 1;
  float actionTransitionDuration_ = 0, actionClipLength_ = 0, actionPlayElapsed_ = 0, actionLayerClipSpeed_ = 1;
};

}  // namespace Kalvora
