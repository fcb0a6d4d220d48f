// Steers the character of this program's player: turns what is pressed into what it does. It comes when the character
// stands in the world as this player's own, makes the windows of the game, and ends with the character.
//
// Here is what every way of steering shares: the character, its cameras and its windows, what is selected and what is
// acted on, the building that is being placed, and the skill that waits until the character can use it. How keys,
// pointer and fingers come to that is up to the class that derives from it. Windows and hotkeys reach the live one by
// Singleton().
#pragma once

#include <optional>
#include <span>

#include "core/Names.h"
#include "engine/object/Event.h"
#include "engine/object/GameObject.h"
#include "engine/task/Task.h"
#include "gamedata/AimPosition.h"
#include "presentation/control/InputStateManager.h"
#include "presentation/control/Uses.h"

namespace engine {
enum class InputContent : uint8_t;
enum class QueryTriggers : uint8_t;
struct PhysicsHit;
}  // namespace engine

namespace Kalvora {

class BuildingPlacer;
class FollowCameraControls;
class IGameplayCameraController;
class IMinimapCameraController;
class NearbyEntityDetector;
class PlayerCharacterBuildingComponent;
enum class HotkeyType : uint8_t;

class BasePlayerCharacterController : public Described<BasePlayerCharacterController, Component> {
 public:
  BasePlayerCharacterController();
  ~BasePlayerCharacterController() override;
  static void Describe(ClassBuilder<BasePlayerCharacterController>& controller);

  // ---- set by the designer
  Ref<FollowCameraControls> gameplayCameraPrefab, minimapCameraPrefab;
  // What the password of a building is made of.
  engine::InputContent buildingPasswordContentType;  // digits
  int32_t buildingPasswordLength = 6;
  // How a building is turned while it is placed: in steps, or as long as a key is held.
  bool buildRotationSnap = false;
  float buildRotateAngle = 45;   // degrees of a step; 0: no steps
  float buildRotateSpeed = 200;  // degrees a second

  static BasePlayerCharacterController* Singleton();    // the live one
  static BasePlayerCharacterEntity* OwningCharacter();  // the one it steers; none without a controller
  // The hotkey that is being aimed; presses in the world are for it alone. Set by the bar of hotkeys.
  static Ref<Component>& AimedHotkey();

  Event<BasePlayerCharacterController&> onSetup, onDesetup;  // it has taken a character, and left one
  Event<BuildingEntity&> onActivateBuilding;

  BasePlayerCharacterEntity* PlayerCharacterEntity() const;
  void SetPlayerCharacterEntity(BasePlayerCharacterEntity* character);  // steers this one from now on; only its owner's
  void ReplaceBy(const BasePlayerCharacterController& prefab);  // steers its character instead; the windows stay open
  IGameplayCameraController& CacheGameplayCameraController() const { return *gameplayCamera_; }
  IMinimapCameraController& CacheMinimapCameraController() const { return *minimapCamera_; }
  BaseUISceneGameplay* CacheUISceneGameplay() const { return uiSceneGameplay; }
  virtual bool IsShooter() const { return false; }

  BaseGameEntity* SelectedEntity() const { return selectedEntity; }       // the player looks at it
  virtual BaseGameEntity* ShownEntity() const { return selectedEntity; }  // the panel above tells of it
  void Select(BaseGameEntity& entity);
  BaseGameEntity* TargetEntity() const { return targetEntity; }  // the character does something with it
  uint32_t SelectedEntityObjectId() const;                       // 0: none
  uint32_t TargetEntityObjectId() const;
  BuildingEntity* TargetBuildingEntity() const;  // none when it is something else

  // ---- what lies at hand, and what the next press on a key or a button would mean: ..._Targets.cpp
  const NearbyEntityDetector& ActivatableEntityDetector() const { return *activatableEntityDetector_; }
  const NearbyEntityDetector& ItemDropEntityDetector() const { return *itemDropEntityDetector_; }
  BaseGameEntity* FindUseTarget() const;     // "Activate"
  ItemDropEntity* FindItemToPickUp() const;  // "PickUpItem"

  // ---- a building that is being placed
  BuildingEntity* ConstructingBuildingEntity() const;  // its preview
  const BuildingEntity* PartHeldByFingers() const;     // the same, while nothing can point at its place
  void ShowConstructBuildingDialog();  // asks whether it shall stand there; where it can't, the player points anew
  void HideConstructBuildingDialog();
  // Sends the request to build it, and begins a preview of the next one from the bag: ten walls go up in a row. The
  // preview stays while only a character is in the way.
  virtual void ConfirmBuild();
  virtual void CancelBuild() { DestroyConstructingBuilding(); }
  // Ends building mode right after the last part was placed, when the key for that still comes. False: that was long
  // ago.
  bool EndBuilding();
  virtual BuildingEntity& InstantiateConstructingBuilding(const BuildingEntity& prefab);
  virtual void DestroyConstructingBuilding();

  // ---- a building that stands: the target. Each of these asks the server and turns away from it.
  void ShowCurrentBuildingDialog();
  void HideCurrentBuildingDialog();
  void ActivateBuilding();
  void ActivateBuilding(BuildingEntity& building);  // opens, shuts or shows it; asks for the password of a friend's
  virtual void DeselectBuilding() { targetEntity = nullptr; }
  virtual void DestroyBuilding();
  virtual void SetBuildingPassword();
  virtual void LockBuilding();
  virtual void UnlockBuilding();

  // ---- other windows
  void ShowItemsContainerDialog(ItemsContainerEntity& container);
  void HideItemsContainerDialog();
  void HideNpcDialog();

  // ---- the skill that waits. Items are known by their ids: their places in the bag change.
  struct UsingSkillData {
    AimPosition aimPosition;
    BaseSkill* skill = nullptr;  // none: nothing waits
    int16_t level = 0;
    std::string itemId;  // the item with the skill; empty for a learned one
  };
  const UsingSkillData& QueueUsingSkill() const { return queueUsingSkill; }
  void SetQueueUsingSkill(const AimPosition& aimPosition, BaseSkill* skill, int16_t level, std::string itemId = {}) {
    queueUsingSkill = {aimPosition, skill, level, std::move(itemId)};
  }
  void ClearQueueUsingSkill() { queueUsingSkill = {}; }
  static bool IsReadySoon(const BaseSkill& skill);  // or now: a press counts then

  // To the nearest step, of two the even one: 1.5 steps are 2, 0.5 are 0. A step of 0 leaves the value alone.
  static float Snap(float value, float step);

  // ---- hotkeys: used, and while a building item is aimed
  void UseHotkey(HotkeyType type, const std::string& relateId, const AimPosition& aimPosition);
  virtual AimPosition UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab);
  virtual void FinishBuildAimControls(bool isCancel);

 protected:
  // ---- for subclasses, which call their base first
  void Awake() override;
  void OnDestroy() override;
  virtual void Steer() {}  // controls its character, in each frame before all movement, so that input has no delay
  virtual void Setup(BasePlayerCharacterEntity& character);
  virtual void Desetup(BasePlayerCharacterEntity* character);        // none: it has gone already
  virtual void UseBuildingItem() { ShowConstructBuildingDialog(); }  // its preview has found its place

  // For Awake: the cameras that the designer has put beside it, or else the stock ones.
  template <class Wanted, class Stock>
  Wanted& TakeCameras() {
    Wanted* camera = gameObject->GetComponent<Wanted>();
    if (!camera) {
      Stock& made = gameObject->AddComponent<Stock>();
      made.gameplayCameraPrefab = gameplayCameraPrefab;
      made.InitialCameraControls();
      camera = &made;
    }
    TakeCameras(*camera);
    return *camera;
  }
  static NearbyEntityDetector& MakeDetector(const char* name, float radius);
  void MakeDetectors(const char* activatableName);  // for Awake

  // ---- what the player means: BasePlayerCharacterController_Targets.cpp
  // For a press that is aimed: the first of a ray's hits that can be used in one of these ways. None: there is none.
  enum class Reach : uint8_t { Anywhere, FromHere };
  const engine::PhysicsHit* OnRay(std::span<const engine::PhysicsHit> hits, UseSet uses,
                                  Reach reach = Reach::Anywhere) const;
  bool IsLookedPast(const engine::PhysicsHit& hit) const;
  // For a press that isn't aimed at anything: of what is at hand, what can be used in one of these ways.
  enum class Walls : uint8_t { Count, DontCount };
  BaseGameEntity* Nearby(UseSet uses, Walls walls = Walls::Count) const;
  // The same; without any, tells the player when there is something behind a wall, or pointed at from too far away.
  BaseGameEntity* FindNearbyOrTell(UseSet uses);
  virtual const BaseGameEntity* FindFarther(UseSet) { return selectedEntity; }  // pointed at, at any distance
  virtual BaseGameEntity* PointedEntity() const { return selectedEntity; }      // which then goes before all else
  void UpdatePickUp();  // in each frame in which the character may: "PickUpItem" takes one thing, held all that is near

  // ---- what all of them let a character do: BasePlayerCharacterController_Actions.cpp
  void Activate(BaseGameEntity& entity);  // talks to it, opens it, mounts it, goes through it, picks it up
  // Where the walking keys lead. Nowhere while a window is open that they are held on from before: walking closes it.
  Vector3 SteeredTo(const Vector3& direction);
  bool LaunchQueuedSkill(bool isLeftHand);  // whether it has begun; it stays queued while the character is busy
  // In a safe area, or when a rule forbids the fight with that foe: tells the player, and returns whether to skip the
  // attack, since it would cost something.
  bool IsWastedHere(bool costsSomething, const BaseGameEntity* foe = nullptr);
  virtual const BaseGameEntity* FindFoe();  // that an attack would strike, by where the player points
  const BaseGameEntity* FindSkillFoe();     // the same of the skill that waits, which may be aimed at a place
  // For a skill that revives: the selected player who has fallen, or else the one closest to what is pointed at, who is
  // selected then. None: there is none.
  BaseCharacterEntity* SelectFallen(float distance, const std::function<float(const Vector3& place)>& farness);
  bool CostsAmmo(bool isLeftHand) const;   // each blow of that hand
  void ReloadAmmo();                       // the right hand's weapon before the left one's
  bool MustReload(bool isLeftHand) const;  // it is empty, and the bag has more for it
  void SwitchEquipWeaponSet();

  // ---- placing a building: BasePlayerCharacterController_Building.cpp
  int32_t IndexOfBuildingItem() const;         // -1: none of its kind is in the bag any more
  const BaseItem* KindOfBuildingItem() const;  // none: the same
  void HoldBuilding(const BaseItem* kind);     // begins a preview of the next one from the bag; none: ends building
  BuildingEntity& TurnPreview(const BuildingEntity& prefab);  // made when there is none, turned by the keys for that
  BuildingPlacer& Placer() const { return *placer_; }         // finds where it goes

  Ref<BaseUISceneGameplay> uiSceneGameplay;
  Ref<BaseGameEntity> selectedEntity, targetEntity;
  float buildYRotate = 0;      // degrees
  std::string buildingItemId;  // of the item that the building is made from
  int32_t buildingDataId = 0;  // and its kind: when that stack is used up, the next one goes on
  UsingSkillData queueUsingSkill;

 private:
  void TakeCameras(IGameplayCameraController& gameplayCamera);
  void SteerOrRest();
  void UseSkill(const std::string& id, const AimPosition& aimPosition);
  void UseItem(const std::string& id, const AimPosition& aimPosition);
  void UseWaitingItem();
  int32_t IndexOfItem(const std::string& itemId) const;  // where it lies in the bag now; -1: nowhere any more
  bool CanBuildPreview() const;  // now, or once passers-by have gone; else tells the player why not
  void PickUp();
  bool HasReachedFor(const BaseGameEntity* entity) const;
  void AskAboutTarget(bool (PlayerCharacterBuildingComponent::*ask)(uint32_t objectId));
  using Answered = std::function<bool(BasePlayerCharacterEntity&, const std::string& password)>;  // whether it is sent
  void AskPassword(UITextKeys title, UITextKeys description, Answered answered);
  engine::Task<> TellIfShut(Ref<BuildingEntity> building);
  void AwaitWindow();  // that the server opens

  Ref<IGameplayCameraController> gameplayCamera_;
  Ref<IMinimapCameraController> minimapCamera_;
  Ref<NearbyEntityDetector> activatableEntityDetector_, itemDropEntityDetector_;
  Ref<BuildingPlacer> placer_;
  InputStateManager pickupItemInput_{"PickUpItem", 0.4f};
  std::vector<Ref<BaseGameEntity>> reachedFor_;  // by the last presses of "PickUpItem"
  std::string waitingItemId_;                    // asked for while the hands were busy for a moment; empty: none
  // ---- on the unscaled clock
  double waitingItemSince_ = 0;
  double opensWindowUntil_ = 0;  // at the latest; 0: it has closed, or the walking keys have been let go
  double builtLastPartAt_ = -100;
  double toldOfPeaceAt_ = 0;  // 0: the last attack wasn't wasted
};

}  // namespace Kalvora
