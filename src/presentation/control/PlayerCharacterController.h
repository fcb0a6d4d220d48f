// The default controls: point and click, or keys (WASD), or both at once.
//
//   pressed -> a target and what to do with it -> each frame: go there, and do it once it is near enough
//
// A first click selects, a second one acts. PlayerCharacterController.cpp has the frame and the keys, _PointClick.cpp
// the pointer, _Targets.cpp what becomes of a target, _Skills.cpp the skill that waits, _Building.cpp where a building
// is placed.
#pragma once

#include "entities/PhysicFunctions.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/Way.h"

namespace Kalvora {

enum class DamageType : uint8_t;
enum class PlayerCharacterControllerMode : int32_t { PointClick, WASD, Both };

class PlayerCharacterController : public Described<PlayerCharacterController, BasePlayerCharacterController> {
 public:
  enum class TargetActionType : int32_t { Activate, Attack, UseSkill, ViewOptions };  // the last: of a building

  static constexpr float DETECT_MOUSE_DRAG_DISTANCE_SQUARED = 100;  // pixels; a press that moves further drags
  static constexpr double DETECT_MOUSE_HOLD_DURATION = 1;           // seconds; a longer press is a hold
  static constexpr float MIN_START_MOVE_DISTANCE = Way::MIN_STEP;

  static void Describe(ClassBuilder<PlayerCharacterController>& controller);

  // ---- set by the designer
  PlayerCharacterControllerMode controllerMode = PlayerCharacterControllerMode::PointClick;
  bool wasdLockAttackTarget = false;             // by keys, too, it goes after the one it attacks
  float lockAttackTargetDistance = 10;           // how far it looks for one
  float wasdClearTargetDistance = 15;            // walking so far away by keys clears the target
  bool pointClickSetTargetImmediately = false;   // one click is enough
  bool pointClickInterruptCastingSkill = false;  // by clicking on the ground
  Ref<GameObject> targetObjectPrefab;            // marks where it goes
  bool buildGridSnap = false;
  Vector3 buildGridOffsets;
  float buildGridSize = 4;  // 0: no grid

  const NearbyEntityDetector& EnemyEntityDetector() const { return *enemyEntityDetector_; }
  const std::optional<Vector3>& Destination() const { return destination_; }

  // What a click on an entity does, and what ends it. checkControllerMode: it only selects when keys steer.
  virtual void SetTarget(BaseGameEntity* entity, TargetActionType targetActionType, bool checkControllerMode);
  virtual void ClearTarget(bool exceptSelectedTarget);
  void DeselectBuilding() override;

  AimPosition UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab) override;

 protected:
  void Awake() override;
  void OnDestroy() override;
  void Steer() override;
  void UseBuildingItem() override;

  virtual void UpdateInput();
  virtual void UpdatePointClickInput();
  virtual void OnPointClickOnGround(const Vector3& targetPosition);
  virtual void UpdateWASDInput();

  // ---- for controllers that derive from this one
  virtual void OnDoActionOnEntity() {}  // it has been used
  virtual void OnAttackOnEntity() {}    // it is in reach, in each frame, as for the next
  virtual void OnUseSkillOnEntity() {}

 private:
  BasePlayerCharacterEntity& Character() const { return *PlayerCharacterEntity(); }

  // ---- the frame
  void UpdateDestination();
  BaseGameEntity* PointedEntity() const override { return hasUsedSelected_ ? nullptr : selectedEntity.Get(); }
  const BaseGameEntity* FindFarther(UseSet) override { return isFollowingTarget_ ? nullptr : selectedEntity.Get(); }
  void UpdateCamera(bool isFree);
  void UpdateKeyActions();
  void ActivateNearest();
  void FindEnemy();
  void TurnCharacterTo(const Vector3& point);
  void TurnCharacterTo(const BaseGameEntity& entity);
  void StopMove();
  void StandStill();      // and forgets where it was going
  bool IsHeldUp() const;  // by a blow of its own, or since it is stunned: it goes when that has ended
  void UpdateAim();       // at the target

  // ---- the pointer
  // A press means the best offer under the pointer, from the nearest thing to the first that hides the rest; of equal
  // offers the nearest. OfferOf tells what each kind of thing offers.
  enum class Offer : uint8_t {
    None,        // what lies behind it is meant
    Refusal,     // the same, but the player is told when there is nothing to use: a tree that can't be felled
    Ground,      // to walk to
    Gate,        // to walk into
    UseInFront,  // something to use, but one sees past it: it has faded, is an open door, or a friend's side
    Use,
  };
  struct Meant {
    Ref<BaseGameEntity> entity;    // none, or nothing to use any more: the place is meant
    std::optional<Vector3> place;  // none: the sky
    bool isRefused = false;
  };
  Offer OfferOf(const engine::PhysicsHit& hit);
  Meant FindMeant(Vector2 pointer);
  void DoWhatIsMeant();
  void ManageUnder(Vector2 pointer);
  std::optional<Vector3> FindLandUnder(Vector2 pointer) const;
  void Follow(BaseGameEntity& entity, TargetActionType action);
  void GoToTargetPosition();

  // ---- the target
  void GoAfter(BaseGameEntity& entity, TargetActionType action);  // whatever one click does
  void UpdateFollowTarget();
  void HandleStuck();
  void AttackOnTheWay(BaseCharacterEntity& enemy);
  void DropTarget();  // it is dead, hidden or gone
  bool IsAroundCorner(const BaseGameEntity& entity, Use use) const;
  void UpdateActivateTarget();
  bool IsAttackable(const BaseGameEntity* entity) const;
  float Margin();
  float AttackDistance();
  template <class Act>
  void DoActionOrMoveToEntity(BaseGameEntity& entity, float distance, Act act);
  const BaseGameEntity* FindStruck(const Vector3& source, const DamageableEntity& entity, DamageType type) const;
  void AttackOrMoveToEntity(DamageableEntity& entity);
  void UseSkillOrMoveToEntity(DamageableEntity& entity);
  void GoNear(const BaseGameEntity& entity, const Way::Span& span);
  void RequestAttack();
  void UpdateWASDAttack();
  BaseCharacterEntity* NearestOf(const std::vector<BaseCharacterEntity*>& enemies) const;
  BaseCharacterEntity* FindNearestEnemy(float distance) const;
  BaseCharacterEntity* FindEnemyToLock(float reach) const;
  bool TellIfForbidden(const BaseGameEntity* foe);  // to fight it

  // ---- the skill that waits
  void UpdateQueuedSkill();
  bool AimQueuedSkill();  // whether it is used at once, or goes after its target first
  void RequestUsePendingSkill();

  // ---- the building
  void MovePlacedBuilding();
  bool GoToPlacedBuilding(bool isPressed);
  std::optional<Vector3> FindPlaceOutOfReach() const;
  Vector3 GetBuildingPlacePosition(const Vector3& position) const;

  Ref<NearbyEntityDetector> enemyEntityDetector_;
  Ref<GameObject> targetObject_;  // the marker
  std::optional<PhysicFunctions> physicFunctions_;

  bool isSprinting_ = false, isWalking_ = false;
  bool isSteered_ = false;              // by the walking keys, or the stick
  std::optional<Vector3> destination_;  // where the player has sent it
  bool isDestinationNext_ = false;      // it goes there when nothing holds it up any more
  double destinationTime_ = 0;          // when; on the unscaled clock
  bool goesToBuilding_ = false;         // the building placed there is out of reach
  bool wasTrading_ = false;

  struct Pointing {  // at the world
    Vector2 position;
    bool isPressed = false, isHeld = false, isReleased = false, isOnWindow = false;
  };
  Pointing FindPointing();
  void EndPress() { mouseDownTime_.reset(); }

  std::optional<int32_t> pointingFinger_;
  Vector2 mouseDownPosition_;
  std::optional<double> mouseDownTime_;  // on the unscaled clock; none: what is still pressed means nothing here
  bool isMouseDragOrHold_ = false;       // this press is no click any more
  Meant meant_;  // by this press; the view may move on with the hero until the button is released

  std::optional<Vector3> targetPosition_;  // of the ground, where it was clicked
  TargetActionType targetActionType_ = TargetActionType::Activate;
  bool isFollowingTarget_ = false;    // goes to its target and acts on it
  Way way_;                           // there
  Vector3 lastPosition_;              // of the character, a frame ago
  Ref<BaseGameEntity> attackedNext_;  // once no enemy bars the way to it
  bool isClickedAgain_ = false;       // the target had been clicked, or used, just before
  bool hasUsedSelected_ = false;      // then the next "Activate" is for what is nearest
  int32_t findingEnemyIndex_ = -1;
  bool isLeftHandAttacking_ = false;  // the next time
};

}  // namespace Kalvora
