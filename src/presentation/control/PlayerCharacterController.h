// The default controls: point and click, or keys (WASD), or both at once.
//
//   pressed -> an errand: a place, or a target and what to do to it -> each frame: go there, and do it once it is near
//
// A first click selects, a second one acts. PlayerCharacterController.cpp has the frame and the keys, _PointClick.cpp
// the pointer, _Targets.cpp which target is meant and what becomes of it, _Skills.cpp the skill that waits,
// _Building.cpp where a building is placed. How the hero gets there is Way.h, and what keeps an attack from its target
// entities/AttackReach.h.
#pragma once

#include <variant>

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
  std::optional<Vector3> Destination() const;  // where the player has sent it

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

  // ---- what the hero is about by itself: nothing, or one thing. What is asked for next takes its place.
  struct Walk {  // to a place
    Vector3 place;
    double since = 0;     // on the scaled clock
    bool isNext = false;  // it goes there when nothing holds it up any more
  };
  enum class AskedBy : uint8_t {
    Key,
    Click,
    AnotherClick,  // on what had been clicked, or used, just before
  };
  struct Pursuit {  // of its target, to do this to it
    TargetActionType action;
    AskedBy askedBy = AskedBy::Key;
  };
  std::variant<std::monostate, Walk, Pursuit> errand_;
  bool IsPursuing() const { return std::holds_alternative<Pursuit>(errand_); }
  bool IsPursuing(TargetActionType action) const { return IsPursuing() && std::get<Pursuit>(errand_).action == action; }

  // ---- the frame
  void UpdateDestination();
  BaseGameEntity* PointedEntity() const override { return hasUsedSelected_ ? nullptr : selectedEntity.Get(); }
  const BaseGameEntity* FindFarther(UseSet) override { return IsPursuing() ? nullptr : selectedEntity.Get(); }
  void UpdateCamera(bool isFree);
  void UpdateKeyActions();
  void ActivateNearest();
  void FindEnemy();
  void TurnCharacterTo(const Vector3& point);
  void TurnCharacterTo(const BaseGameEntity& entity);
  void StopMove();
  void StandStill();      // and forgets where it was going
  bool IsHeldUp() const;  // by a blow of its own, by the walking keys, or stunned: it goes when that has ended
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
  void GoToPlace(const Vector3& place);

  // ---- the target: which one
  bool IsAttackable(const BaseGameEntity* entity) const;
  BaseCharacterEntity* NearestOf(const std::vector<BaseCharacterEntity*>& enemies) const;
  BaseCharacterEntity* FindNearestEnemy(float distance) const;
  BaseCharacterEntity* FindEnemyToLock(float reach) const;
  bool TellIfForbidden(const BaseGameEntity* foe);  // to fight it
  void DropTarget();                                // it is dead, hidden or gone

  // ---- the way there
  void GoAfter(BaseGameEntity& entity, TargetActionType action);  // whatever one click does
  void UpdateFollowTarget();
  void GoToNextFoe();
  void UpdateActivateTarget();
  void GoNear(const BaseGameEntity& entity, const Way::Span& span);
  void HandleStuck();
  void AttackOnTheWay(BaseCharacterEntity& enemy);

  // ---- what is done there
  float Margin();
  float AttackDistance();
  const BaseGameEntity* FindStruck(const Vector3& source, const DamageableEntity& entity, DamageType type) const;
  void AttackOrMoveToEntity(DamageableEntity& entity);
  void RequestAttack();
  void UpdateWASDAttack();
  void UseSkillOrMoveToEntity(DamageableEntity& entity);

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
  bool isSteered_ = false;  // by the walking keys, or the stick
  // On the run, the last press on "Attack" and the last click count for a moment, on the unscaled clock.
  static constexpr double A_MOMENT = 0.3;  // seconds
  double attackCountsUntil_ = 0, clickCountsUntil_ = 0;
  bool goesToBuilding_ = false;  // the building placed at its destination is out of reach
  bool wasTrading_ = false;

  struct Pointing {  // at the world
    Vector2 position;
    bool isPressed = false, isHeld = false, isReleased = false, isOnWindow = false;
  };
  Pointing FindPointing();
  enum class Gesture : uint8_t { None, Hold, Click, LongPress };
  void BeginPress(Vector2 place);
  Gesture FollowPress(const Pointing& pointing);
  bool HasDragged(Vector2 pointer) const;  // since the button or finger came down

  std::optional<int32_t> pointingFinger_;
  struct Press {
    Vector2 place;
    double since = 0;           // on the unscaled clock
    int32_t clicks = 1;         // in one place, with this one
    bool turnsView = false;     // by the same button, once it lasts
    bool isDragOrHold = false;  // it is no click any more
  };
  std::optional<Press> press_;  // the last one; none: what is still pressed means nothing here
  Meant meant_;                 // by it; the view may move on with the hero until the button is released

  Way way_;                           // to its target
  Vector3 lastPosition_;              // of the character, a frame ago
  Ref<BaseGameEntity> attackedNext_;  // once no enemy bars the way to it
  bool hasUsedSelected_ = false;      // then the next "Activate" is for what is nearest
  bool isLeftHandAttacking_ = false;  // the next time
};

}  // namespace Kalvora
