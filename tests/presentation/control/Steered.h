// A hero in a glade, and the controller that steers it, with the settings that a test gives it. Movement, attacks and
// skills are only noted.
//
//   class Clicking : public Steered<PlayerCharacterController> {
//     Clicking() : Steered([](PlayerCharacterController& prefab, FollowCameraControls& camera) { ... }) {}
//   };
#pragma once

#include "engine/input/Input.h"
#include "engine/view/Camera.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/camera/FollowCameraControls.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "tests/combat/Monsters.h"
#include "tests/ui/framework/GameplayWindows.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/VehicleEntity.h"

// Skills and charging: notes which skill was used on whom, and which weapon is drawn.
class Wits : public engine::Described<Wits, Kalvora::BaseGameEntityComponent<Kalvora::BaseGameEntity>>,
             public Kalvora::ICharacterUseSkillComponent,
             public Kalvora::ICharacterChargeComponent {
 public:
  Kalvora::BaseSkill* UsingSkill() const override { return nullptr; }
  int16_t UsingSkillLevel() const override { return 0; }
  bool IsCastingSkillCanBeInterrupted() const override { return false; }
  bool IsCastingSkillInterrupted() const override { return false; }
  float CastingSkillDuration() const override { return castSeconds; }
  float CastingSkillCountDown() const override { return castSecondsLeft; }
  bool IsUsingSkill() const override { return false; }
  double LastUseSkillEndTime() const override { return -1e9; }
  float MoveSpeedRateWhileUsingSkill() const override { return 1; }
  void InterruptCastingSkill() override { ++interruptions; }
  void CancelSkill() override {}
  void ClearUseSkillStates() override {}
  void UseSkill(int32_t, bool, uint32_t targetObjectId, const Kalvora::AimPosition&) override {
    cast.push_back(targetObjectId);
  }
  void UseSkillItem(int16_t, bool, uint32_t, const Kalvora::AimPosition&) override {}
  std::vector<uint32_t> cast;
  float castSeconds = 0, castSecondsLeft = 0;
  int interruptions = 0;

  bool IsCharging() const override { return isCharging; }
  float MoveSpeedRateWhileCharging() const override { return 1; }
  void ClearChargeStates() override { isCharging = false; }
  void StartCharge(bool) override { isCharging = true; }
  void StopCharge() override { isCharging = false; }
  bool isCharging = false;
};

// Attacks: notes how many are the left hand's.
class Hands : public engine::Described<Hands, Claws> {
 public:
  void Attack(bool isLeftHand) override {
    Claws::Attack(isLeftHand);
    left += isLeftHand;
  }
  int left = 0;
};

// Movement: notes the direction of the keys.
class Boots : public engine::Described<Boots, Paws> {
 public:
  void KeyMovement(const engine::Vector3& direction, enum Kalvora::MovementState wanted) override {
    way = direction;
    wish = wanted;
  }
  void StopMove() override {
    Paws::StopMove();
    ++stops;
  }
  int stops = 0;
  engine::Vector3 way;
  enum Kalvora::MovementState wish = Kalvora::MovementState::None;
};

class Champion : public engine::Described<Champion, Fighter> {
 public:
  Boots& Legs() const { return *gameObject->GetComponent<Boots>(); }
  Hands& Fists() const { return *gameObject->GetComponent<Hands>(); }
  Wits& Mind() const { return *gameObject->GetComponent<Wits>(); }

 protected:
  void InitialRequiredComponents() override {
    gameObject->AddComponent<Boots>();
    gameObject->AddComponent<Hands>();
    gameObject->AddComponent<Wits>();
    Fighter::InitialRequiredComponents();
  }
};

class Windows : public engine::Described<Windows, GameplayWindows> {
 public:
  bool IsBlockController() override { return isOpen; }
  bool IsPointerOverUIObject() override { return isUnderPointer; }
  void SetTargetEntity(Kalvora::BaseGameEntity* entity) override { target = entity; }
  void SetActivePlayerCharacter(Kalvora::BasePlayerCharacterEntity*) override { ++meetings; }
  void ShowItemsContainerDialog(Kalvora::ItemsContainerEntity&) override { ++bags; }
  void HideNpcDialog() override { isTalking = false; }
  void ShowConstructBuildingDialog(Kalvora::BuildingEntity*) override { ++asked, isAsking = true; }
  void HideConstructBuildingDialog() override { isAsking = false; }
  void ShowCurrentBuildingDialog(Kalvora::BuildingEntity* building) override { options += building != nullptr; }
  bool isOpen = false, isUnderPointer = false, isTalking = false;
  engine::Ref<Kalvora::BaseGameEntity> target;
  int asked = 0, options = 0, meetings = 0, bags = 0;
  bool isAsking = false;  // the dialog that confirms a building
};

// By clicks and keys, as in the starter game, and seen from straight above.
inline void SeeFromAbove(Kalvora::PlayerCharacterController& prefab, Kalvora::FollowCameraControls& camera) {
  camera.startXRotation = 90;
  camera.startZoomDistance = 30;
  prefab.controllerMode = Kalvora::PlayerCharacterControllerMode::Both;
  prefab.pointClickSetTargetImmediately = true;
  prefab.targetObjectPrefab = &engine::App::Current().assets.CreateTemplate("Mark");
}

template <class Controller>
class Steered : public testing::Test, public Glade {
 protected:
  template <class Design>
  explicit Steered(const Design& design) {
    engine::DestroyNow(*hero.gameObject);
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({200, 0.01f, 200});
    engine::GameObject& camera = game.assets.CreateTemplate("Camera");
    camera.AddComponent<engine::Camera>();
    auto& controls = camera.AddComponent<Kalvora::FollowCameraControls>();
    auto& prefab = game.assets.CreateTemplate("Controller").AddComponent<Controller>();
    prefab.gameplayCameraPrefab = prefab.minimapCameraPrefab = &controls;
    design(prefab, controls);
    game.instance.defaultControllerPrefab = &prefab;
    game.instance.uiSceneGameplayPrefab = &game.assets.CreateTemplate("Windows").AddComponent<Windows>();
    game.instance.conversationDistance = 3;
    game.instance.defaultWeaponType->damageInfo.hitDistance = 2;
    Kalvora::GameInstance::AddItems({&shell});
    engine::GameObject& lying = game.assets.CreateTemplate("Lying");
    lying.AddComponent<engine::SphereCollider>().SetTrigger(true);
    lying_ = &lying.AddComponent<Kalvora::ItemDropEntity>();

    champion = &MakeFighter<Champion>(game, "Champion", {.hp = 100, .moveSpeed = 5});
    champion->SetId("Champion");
    champion->Identity().SetOwner(Host().ClientConnectionId());
    game.Frames(5);
    controller = engine::Cast<Controller>(Kalvora::BasePlayerCharacterController::Singleton());
    windows = engine::Cast<Windows>(controller->CacheUISceneGameplay());
    game.Frames(2);
  }

  void Press(const char* name, bool isDown = true) {
    game.Shared<engine::Input>().SimulateButton(name, isDown);
    game.Frame();
  }
  void Release(const char* name) { Press(name, false); }
  void Tap(const char* name) {
    Press(name);
    Release(name);
  }
  Kalvora::MonsterCharacterEntity& MakeIdleMonster(const engine::Vector3& position) {  // it stays there
    Kalvora::MonsterCharacterEntity& made = MakeMonster({.position = position});
    made.gameObject->GetComponent<Kalvora::MonsterActivityComponent>()->SetEnabled(false);
    return made;
  }
  void Learn(Kalvora::BaseSkill& skill) {
    Kalvora::GameInstance::AddSkills({&skill});
    champion->Skills().Add(Kalvora::CharacterSkill::Create(skill.DataId(), 1));
  }
  static Kalvora::VehicleEntity& MakeHorse(const engine::Vector3& place) {  // with one seat
    engine::GameObject& object = engine::CreateObject("Horse");
    object.SetActive(false);
    auto& horse = object.AddComponent<Kalvora::VehicleEntity>();
    horse.seats.resize(1);
    object.AddComponent<engine::SphereCollider>();
    object.transform.SetPosition(place);
    object.SetActive(true);
    Host().Spawn(horse.Identity());
    return horse;
  }
  Kalvora::ItemDropEntity& DropShell(const engine::Vector3& place, const std::set<std::string>& looters = {}) {
    return *Kalvora::ItemDropEntity::DropItem(lying_, Kalvora::LootPlace{place, {}},
                                              Kalvora::CharacterItem::Create(shell), looters, 60);
  }
  int Shells() const { return Kalvora::CharacterDataExtension::CountNonEquipItems(*champion, shell.DataId()); }
  Kalvora::WeaponItem& MakeGun(const std::string& name) {  // for three shots of "NAME ammo"
    auto& ammo = game.Make<Kalvora::AmmoItem>(name + " ammo");
    ammo.ammoType = &game.Make<Kalvora::AmmoType>(name + " ammo type");
    auto& made = game.Make<Kalvora::WeaponItem>(name);
    made.weaponType = &game.Make<Kalvora::WeaponType>(name + " type");
    made.weaponType->requireAmmoType = ammo.ammoType;
    made.ammoCapacity = 3;
    Kalvora::GameInstance::AddItems({&ammo, &made});
    return made;
  }
  // By how many degrees a key turns what is being built.
  float TurnByKey(const engine::Ref<Kalvora::BuildingEntity>& prefab) {
    Press("RotateRight");
    const engine::Quaternion before = controller->ConstructingBuildingEntity()->Rotation();
    controller->UpdateBuildAimControls({}, prefab);
    const float turn = Angle(controller->ConstructingBuildingEntity()->Rotation(), before);
    Release("RotateRight");
    return turn;
  }
  template <class Building>
  Building& MakeBuilding(const std::string& name) {
    engine::GameObject& object = game.assets.CreateTemplate(name);
    engine::GameObject& panel = engine::CreateObject("Panel", &object);
    panel.AddComponent<engine::BoxCollider>().SetSize({1, 1, 1});
    panel.AddComponent<Kalvora::BuildingMaterial>();
    auto& building = object.AddComponent<Building>();
    building.canBuildOnAnySurface = true;
    building.buildDistance = 10;
    Kalvora::GameInstance::AddBuildingEntities({&building});
    return building;
  }
  template <class Building>
  Building& Build(const Building& prefab, const engine::Vector3& place) {
    engine::NetworkObject& made = *Host().Instantiate(prefab.gameObject->TemplateHash(), place);
    Host().Spawn(made);
    auto& building = *made.gameObject->template GetComponent<Building>();
    building.SetCurrentHp(10);
    return building;
  }

  Champion* champion = nullptr;
  Controller* controller = nullptr;
  Windows* windows = nullptr;
  Kalvora::JunkItem& shell = game.Make<Kalvora::JunkItem>("Shell");

 private:
  engine::Ref<Kalvora::ItemDropEntity> lying_;
};
