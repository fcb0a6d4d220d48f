// Steering with a crosshair: the camera looks over the hero's shoulder, and shots go where the crosshair points.
#include "presentation/control/ShooterPlayerCharacterController.h"

#include "character/CharacterRecords.h"
#include "core/localisation/UITextKeys.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Rectangle.h"
#include "engine/view/MeshRenderer.h"
#include "entities/DamageInfoExtensions.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Harvestable.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/SimpleResurrectionSkill.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/UsableItems.h"
#include "gamedata/WeaponAbilities.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "presentation/control/ContextButtons.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/camera/DefaultMinimapCameraController.h"
#include "presentation/control/camera/MinimapRotationSetting.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/models/CharacterModelManager.h"
#include "tests/presentation/control/Steered.h"
#include "ui/framework/UIBlockController.h"
#include "ui/hud/UICharacterEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using enum ShooterControllerViewMode;
using ExtraMove = ShooterPlayerCharacterController::ExtraMoveActiveMode;

namespace {

// A scope that notes how it was used.
class Scope : public Described<Scope, BaseWeaponAbility> {
 public:
  void OnPreActivate() override {}
  void OnPreDeactivate() override {}
  enum WeaponAbilityState UpdateActivation(enum WeaponAbilityState state, float) override {
    if (state == WeaponAbilityState::Activating) return WeaponAbilityState::Activated;
    return state == WeaponAbilityState::Deactivating ? WeaponAbilityState::Deactivated : state;
  }
};

class Shooting : public Steered<ShooterPlayerCharacterController> {
 protected:
  Shooting()
      : Steered([](ShooterPlayerCharacterController& prefab, FollowCameraControls& /*camera*/) {
          prefab.crosshairRect = &prefab.gameObject->AddComponent<engine::Rectangle>();
        }) {
    champion->missileDamageTransform = &engine::CreateObject("Hand", champion->gameObject);
    champion->missileDamageTransform->transform.SetLocalPosition({0.2f, 1.2f, 0.3f});
    gun.weaponType = &game.Make<WeaponType>("Guns");
    gun.weaponType->damageInfo.damageType = DamageType::Raycast;
    gun.weaponType->damageInfo.missileDistance = 60;
    GameInstance::AddItems({&gun});
    Hold(&gun);
  }

  void Hold(const WeaponItem* right, const WeaponItem* left = nullptr) {
    auto hands = std::make_shared<class EquipWeapons>();
    if (right) hands->rightHand = CharacterItem::Create(*right);
    if (left) hands->leftHand = CharacterItem::Create(*left);
    champion->SetEquipWeapons(hands);
    game.Frames(10);
  }
  int Strikes() const { return champion->Fists().strikes; }
  engine::Transform& Eye() const { return controller->CacheGameplayCameraController().CameraTransform()->transform; }
  void LookDown(float degrees) {
    controller->CacheGameplayCameraController().CameraTransform()->GetComponent<FollowCamera>()->xRotation = degrees;
    game.Frames(2);
  }
  void Wall(const Vector3& middle, const Vector3& size) {
    GameObject& wall = engine::CreateObject("Wall");
    wall.transform.SetPosition(middle);
    wall.AddComponent<engine::BoxCollider>().SetSize(size);
    game.Seconds(1);
  }
  static Vector3 Meets(const Vector3& from, const Vector3& way) {
    engine::PhysicsHit hit;
    EXPECT_TRUE(engine::Physics3D().Raycast(from, way, 100, hit, {.triggers = engine::QueryTriggers::Ignore}));
    return hit.point;
  }

  WeaponItem& gun = game.Make<WeaponItem>("Gun");
};

}  // namespace

// ---------------------------------------------------------------- shots

TEST_F(Shooting, AShotGoesWhereTheCrosshairPoints) {
  struct Case {
    const char* what;
    float distance;
    bool hasCorner = false, hasTrunk = false;  // close to the weapon, beside the line of sight
  };
  for (const auto& [what, distance, hasCorner, hasTrunk] :
       {Case{"against his nose", 0.4f}, Case{"near", 3}, Case{"beyond his weapon's sight", 17}, Case{"far", 40},
        Case{"past a corner", 12, true}, Case{"past a thin trunk", 12, false, true}}) {
    Wall({0, 0, distance + 0.5f}, {90, 90, 1});
    if (hasCorner) Wall({-2.3f, 1, 1.5f}, {5.4f, 4, 0.5f});
    if (hasTrunk) {
      auto& tree = game.Spawn<HarvestableEntity>("Tree");
      tree.gameObject->AddComponent<engine::BoxCollider>().SetSize({0.2f, 4, 0.2f});
      tree.transform->SetPosition({0.25f, 1, 1.5f});
      game.Frames(10);
    }
    const Vector3 seen = Meets(Eye().Position(), Eye().Forward());
    const DamagePose shot = DamageInfoExtensions::GetDamagePositionAndRotation(gun.weaponType->damageInfo, *champion,
                                                                               false, champion->aimPosition, {});
    EXPECT_LT(Distance(Meets(shot.position, shot.direction), seen), 0.05f) << what;
    EXPECT_NEAR(seen.z, distance, 0.01f) << what;
    while (GameObject* wall = game.scenes.FindByName("Wall")) engine::DestroyNow(*wall);
  }
}

TEST_F(Shooting, WhoeverLiesUnderTheCrosshairIsSelectedButNotThroughWalls) {
  const Fighter& rival = MakeHero("Rival");
  rival.transform->SetPosition(Eye().Position() + Eye().Forward() * 8);
  game.Frames(5);
  EXPECT_EQ(windows->target, &rival);
  EXPECT_EQ(champion->GetTargetEntity(), &rival);
  Wall({0, 0, 2}, {20, 20, 0.2f});
  EXPECT_FALSE(windows->target);
}

TEST_F(Shooting, BlowsMeetWhoeverStandsCloseUnderTheCrosshair) {
  Hold(nullptr);
  auto& golem = MakeIdleMonster({});
  controller->CacheGameplayCameraController().CameraTransform()->GetComponent<FollowCamera>()->wallHitLayerMask = {0};
  const Vector3 seen = Eye().Position() + Eye().Forward() * (0.5f - Eye().Position().z);
  golem.transform->SetPosition(seen + Eye().Right() * 0.4f);
  game.Frames(5);
  ASSERT_EQ(windows->target, &golem);
  EXPECT_FALSE(champion->IsPositionInFov(90, golem.transform->Position())) << "the camera looks past his shoulder";
  Press("Fire1");
  game.Seconds(0.2);
  EXPECT_TRUE(champion->IsPositionInFov(90, golem.transform->Position()));
  Release("Fire1");
}

TEST_F(Shooting, OutOfTheHerosEyesABlowMeetsWhoeverFightsHimFromTheSide) {
  Hold(nullptr);
  controller->viewMode = Fps;
  auto& boar = MakeIdleMonster({-1, 0, 0.1f});
  boar.SetAttackTarget(&*champion);
  champion->animActionType = AnimActionType::AttackRightHand;
  Press("Fire1");
  game.Seconds(0.2);
  ASSERT_EQ(windows->target, &boar);
  EXPECT_TRUE(champion->IsPositionInFov(90, boar.transform->Position()));
}

TEST_F(Shooting, ABlowGoesAheadWhereTheCrosshairLiesOnHisOwnWall) {
  Hold(nullptr);
  auto& wall = Build(MakeBuilding<BuildingEntity>("Wall"), Eye().Position() + Eye().Forward() * 4 + Vector3{2, 0, 0});
  wall.SetCreatorId(champion->Id());
  wall.gameObject->FindChild("Panel")->GetComponent<engine::BoxCollider>()->SetSize({5, 1, 1});
  game.Frames(5);
  ASSERT_EQ(windows->target, &wall);
  Press("Fire1");
  game.Seconds(0.2);
  EXPECT_LT(Angle(champion->transform->Forward(), Eye().Forward().Horizontal()), 5) << "not to its middle";
}

TEST_F(Shooting, WhoeverFightsHimAtHisFeetIsShotWithoutTheCrosshair) {
  auto& boar = MakeIdleMonster({-0.8f, 0, -0.2f});
  const auto isShot = [&] {
    game.Seconds(0.3);
    const DamagePose shot = DamageInfoExtensions::GetDamagePositionAndRotation(gun.weaponType->damageInfo, *champion,
                                                                               false, champion->aimPosition, {});
    const Vector3 way = boar.transform->Position() - shot.position;
    return Distance(way, shot.direction * Dot(way, shot.direction)) < 0.1f;  // in its middle
  };
  gun.fireType = FireType::Automatic;
  Press("Fire1");
  EXPECT_FALSE(isShot()) << "who sleeps is left alone";
  boar.SetAttackTarget(&*champion);
  EXPECT_TRUE(isShot());
  GameObject& house = engine::CreateObject("House");
  house.transform.SetPosition({-0.4f, 0, 0});
  house.AddComponent<engine::BoxCollider>().SetSize({0.1f, 6, 6});
  EXPECT_FALSE(isShot()) << "through the wall";
  engine::DestroyNow(house);
  auto& badger = MakeIdleMonster({0.6f, 0, 0.9f});
  badger.SetAttackTarget(&*champion);
  EXPECT_FALSE(isShot()) << "another one stands closer to the crosshair";
  badger.transform->SetPosition({-0.8f, 0, -0.2f});
  boar.transform->SetPosition({0.6f, 0, 0.9f});
  EXPECT_TRUE(isShot()) << "now he does";
  const auto& wall = Build(MakeBuilding<BuildingEntity>("Wall"), Eye().Position() + Eye().Forward() * 5);
  EXPECT_TRUE(isShot()) << "the wall of the room is not meant";
  wall.transform->SetPosition({0, -50, 0});
  const auto& wolf = MakeIdleMonster(Eye().Position() + Eye().Forward() * 12);
  EXPECT_FALSE(isShot()) << "the crosshair lies on somebody else";
  EXPECT_EQ(windows->target, &wolf);
}

TEST_F(Shooting, APotionIsDrunkAlsoInTheMomentWhenABlowBegins) {
  auto& potion = game.Make<PotionItem>("Potion");
  GameInstance::AddItems({&potion});
  champion->NonEquipItems().Add(CharacterItem::Create(potion));
  Press("Fire1");
  ASSERT_EQ(Strikes(), 1);
  controller->UseHotkey(HotkeyType::Item, "Potion", {});
  game.Seconds(0.3);
  EXPECT_EQ(champion->NonEquipItems().Count(), 0);
}

TEST_F(Shooting, WhoStandsWithHisBackToAWallLooksThroughIt) {
  const Fighter& rival = MakeHero("Rival");
  rival.transform->SetPosition(Eye().Position() + Eye().Forward() * 12);
  controller->CacheGameplayCameraController().CameraTransform()->GetComponent<FollowCamera>()->closest = 2;
  Wall({0, 0, -1}, {20, 20, 0.5f});  // between the camera and the hero
  EXPECT_LT(Eye().Position().z, -1.5f);
  EXPECT_EQ(windows->target, &rival);
}

TEST_F(Shooting, TheHeroFadesWhileHidingTheFoe) {
  controller->CacheGameplayCameraController().CameraTransform()->AddComponent<Occluders>();
  auto& body = champion->gameObject->AddComponent<engine::CapsuleCollider>();
  body.SetCenter({0, 0.9f, 0}), body.SetHeight(1.8f), body.SetRadius(0.35f);
  const auto& coat = engine::CreateObject("Coat", champion->gameObject).AddComponent<engine::MeshRenderer>();
  const auto& boar = MakeIdleMonster({});
  for (const auto& [aside, isHidden] : {std::pair{1.1f, false}, {0.0f, true}, {1.1f, false}}) {
    controller->tpsTargetOffset.x = aside;  // in a doorway there is no room beside the hero
    game.Frames(2);
    boar.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 1.5f));
    game.Seconds(1.5);
    ASSERT_EQ(windows->target, &boar);
    EXPECT_EQ(coat.visibility && *coat.visibility < 0.5f, isHidden) << aside;
  }
}

TEST_F(Shooting, WhoShootsFromAVillageIsToldOnceThatNobodyCanBeHurtFromThere) {
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  gun.fireType = FireType::Automatic;
  Press("Fire1");
  for (int frame = 0; frame < 30; ++frame) {
    champion->StandInSafeArea();
    game.Frame();
  }
  EXPECT_GT(Strikes(), 1);
  EXPECT_THAT(told, testing::ElementsAre(UITextKeys::UI_ERROR_NOBODY_FIGHTS_HERE));

  auto& arrow = game.Make<AmmoItem>("Arrow");
  gun.weaponType->requireAmmoType = arrow.ammoType = &game.Make<AmmoType>("Arrows");
  GameInstance::AddItems({&arrow});
  champion->NonEquipItems().Add(CharacterItem::Create(arrow, 1, 5));
  const int shots = Strikes();
  for (int frame = 0; frame < 30; ++frame) {
    champion->StandInSafeArea();
    game.Frame();
  }
  EXPECT_LE(Strikes(), shots + 1) << "an arrow is too good for that";
  game.Seconds(1);
  EXPECT_GT(Strikes(), shots + 1) << "and flies where it hurts";
}

TEST_F(Shooting, WhatLiesAtHisFeetAndWhoStandsBesideHimNeedNoCrosshair) {
  auto& coin = game.Spawn<ItemDropEntity>("Coin");
  coin.gameObject->AddComponent<engine::SphereCollider>();
  game.Frames(10);
  EXPECT_EQ(windows->target, &coin);
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::SphereCollider>();
  smith.transform->SetPosition({-1, 0, 0.5f});
  game.Frames(10);
  EXPECT_EQ(windows->target, &smith);
  smith.transform->SetPosition({-0.3f, 0, -1});  // behind the hero's back
  game.Frames(10);
  EXPECT_EQ(windows->target, &coin);
}

TEST_F(Shooting, HeIsTalkedToFromAsFarAsPeopleTalk) {
  int told = 0;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys) { ++told; });
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::CapsuleCollider>();
  const Vector3 ahead = Eye().Forward().Horizontal().Normalized();
  const Vector3 eye = Eye().Position();
  for (const auto& [distance, isNear] : {std::pair{3.8f, true}, {5.0f, false}}) {
    smith.transform->SetPosition({eye.x + ahead.x * distance, eye.y, distance});
    game.Frames(10);
    EXPECT_EQ(windows->target == &smith, isNear) << distance;
    Tap("Activate");
    game.Seconds(0.5);
    EXPECT_EQ(champion->NpcAction().person == &smith, isNear) << distance;
    champion->NpcAction().person = nullptr;
    EXPECT_EQ(told > 0, !isNear) << distance;
  }
}

// From farther off its window would close again at once.
TEST_F(Shooting, ABagIsOpenedOnlyWhereItCanBeEmptied) {
  auto& prefab = game.assets.CreateTemplate("Bag").AddComponent<ItemsContainerEntity>();
  prefab.gameObject->AddComponent<engine::CapsuleCollider>();
  ItemsContainerEntity& bag =
      *ItemsContainerEntity::DropItems(&prefab, *champion, {CharacterItem::Create(gun)}, {}, 60);
  const Vector3 ahead = Eye().Forward().Horizontal().Normalized();
  const Vector3 eye = Eye().Position();
  for (const auto& [distance, isNear] : {std::pair{1.8f, true}, {3.5f, false}}) {
    bag.transform->SetPosition({eye.x + ahead.x * distance, eye.y, distance});
    game.Frames(10);
    EXPECT_EQ(controller->FindUseTarget() == &bag, isNear) << distance;
  }
}

TEST_F(Shooting, AFriendBeforeTheCameraHidesNobody) {
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::CapsuleCollider>();
  smith.transform->SetPosition({2, 0, 0.5f});
  const Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance - 1.5f));
  game.Frames(10);
  EXPECT_EQ(windows->target, &smith);
}

TEST_F(Shooting, FriendsDontHideWhoeverHasSomethingToSay) {
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::SphereCollider>();
  smith.transform->SetPosition(Eye().Forward().Horizontal().Normalized() * 2.5f);
  const Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 1));
  game.Frames(10);
  EXPECT_EQ(windows->target, &friendly);
  EXPECT_EQ(controller->FindUseTarget(), &smith);
}

TEST_F(Shooting, AFriendIsMetFromNearby) {
  const Fighter& friendly = MakeHero("Friend");
  for (const auto& [distance, meetings] : {std::pair{8.0f, 0}, {1.0f, 1}}) {
    friendly.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + distance));
    game.Frames(5);  // the hero begins to fall
    ASSERT_EQ(windows->target, &friendly) << distance;
    Tap("Activate");
    game.Seconds(0.5);
    EXPECT_EQ(windows->meetings, meetings) << distance;
  }
}

TEST_F(Shooting, AFriendOnHorsebackIsSpokenToAndNotHisHorse) {
  VehicleEntity& horse = MakeHorse({});
  Fighter& rider = MakeHero("Rider");
  EXPECT_TRUE(rider.EnterVehicle(&horse, 0));
  horse.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 1));
  game.Frames(10);
  EXPECT_EQ(windows->target, &rider);
  EXPECT_EQ(controller->FindUseTarget(), &rider);
}

TEST_F(Shooting, TheCrosshairIsRedForWhomABlowReaches) {
  const Color white = Color::White(), red{1, 0, 0, 1};
  auto& dot = engine::CreateObject("Dot").AddComponent<engine::Image>();
  auto& crosshair = engine::CreateObject("Crosshair").AddComponent<SetCrosshairColorWhileHitDamageable>();
  crosshair.notHitColor = white, crosshair.hitColor = red, crosshair.crosshairImages = {&dot};
  gun.weaponType->damageInfo.damageType = DamageType::Melee;
  gun.weaponType->damageInfo.hitDistance = 2;
  auto& boar = MakeIdleMonster({});
  for (const auto& [distance, isReached] : {std::pair{1.0f, true}, {2.6f, false}}) {
    boar.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + distance));
    game.Frames(10);
    EXPECT_EQ(dot.GetColor() == red, isReached) << distance;
  }
}

TEST_F(Shooting, TheCrosshairOpensOnTheRunAndAtAShotWhichKicksTheView) {
  gun.crosshairSetting = {.expandPerFrameWhileMoving = 2,
                          .expandPerFrameWhileAttacking = 9,
                          .shrinkPerFrame = 1,
                          .minSpread = 10,
                          .maxSpread = 30,
                          .recoilY = 3};
  Hold(&gun);
  const auto width = [&] { return controller->crosshairRect->size.x; };
  for (const float ahead : {0.0f, 1.0f, 0.0f}) {
    game.Shared<engine::Input>().SimulateAxis("Vertical", ahead);
    game.Seconds(1);
    EXPECT_EQ(width(), ahead > 0 ? 30 : 10);
  }
  Tap("Fire1");
  EXPECT_GT(width(), 15);
  const float before = Eye().Forward().y;
  champion->onLaunchDamageEntity.Raise({}, {});
  game.Frames(2);
  EXPECT_GT(Eye().Forward().y, before + 0.01f);
}

// Bosses strike from farther away than a sword.
TEST_F(Shooting, BlowsThatAreTooShortAreToldOnce) {
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  gun.weaponType->damageInfo.damageType = DamageType::Melee;
  gun.weaponType->damageInfo.hitDistance = 1;
  auto& boar = MakeIdleMonster({});
  for (const auto& [distance, isTold] : {std::pair{15.0f, true}, {2.0f, true}, {0.5f, false}}) {
    boar.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + distance));
    game.Seconds(3);
    told.clear();
    for (int i = 0; i < 3; ++i) {
      Tap("Fire1");
      game.Seconds(0.5);
    }
    EXPECT_THAT(told, testing::ElementsAreArray(std::vector(isTold, UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR)))
        << distance;
  }
}

TEST_F(Shooting, NobodyIsToldThatHisCompanionIsTooFarAway) {
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  auto& wolf = MakeIdleMonster({});
  wolf.Summon(*champion, SummonType::Skill, 1);
  for (const float distance : {8.0f, 90.0f}) {
    wolf.transform->SetPosition(Eye().Position() + Eye().Forward() * distance);
    game.Seconds(3);
    Tap("Fire1");
    game.Seconds(0.5);
    EXPECT_THAT(told, testing::IsEmpty()) << distance;
  }
}

// The crosshair looks past those at the hero's feet: the shot comes from the hero, not from the camera.
TEST_F(Shooting, WhoeverStandsInTheWayOfTheShotIsShown) {
  auto& wolf = MakeIdleMonster(Eye().Position() + Eye().Forward() * 12);
  auto& boar = MakeIdleMonster({0, 0, -30});
  Fighter& friendly = MakeHero("Friend");
  game.Frames(5);
  ASSERT_EQ(windows->target, &wolf);
  const Vector3 hand = champion->missileDamageTransform->transform.Position();
  const auto standInTheWay = [&](BaseGameEntity& entity, const BaseGameEntity& seen) {
    entity.transform->SetPosition(MoveTowards(hand, seen.transform->Position(), 0.6f) + Vector3{-0.35f, 0, 0});
  };
  auto& panel = engine::CreateObject("Panel").AddComponent<UICharacterEntity>();
  const auto isShown = [&](BaseGameEntity& entity) {
    standInTheWay(entity, wolf);
    game.Frames(5);
    const bool isShown = windows->target == &entity;
    panel.SetData(&entity);
    EXPECT_EQ(panel.CacheCanvas().IsEnabled(), isShown) << "the panel follows its own rule";
    entity.transform->SetPosition({0, 0, -30});
    return isShown;
  };
  EXPECT_FALSE(isShown(friendly)) << "shots pass friends";
  EXPECT_TRUE(isShown(boar));
  Hold(nullptr);
  EXPECT_FALSE(isShown(boar)) << "blows strike all that they reach";
  Hold(&gun);
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::SphereCollider>();
  smith.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 2));
  standInTheWay(boar, smith);
  wolf.transform->SetPosition({0, 0, -30});
  game.Frames(5);
  EXPECT_EQ(windows->target, &smith) << "the player may want to talk";
  Press("Fire1");
  game.Frame();
  EXPECT_EQ(windows->target, &boar);
  Release("Fire1");
}

TEST_F(Shooting, HeAimsPastFriends) {
  const Fighter& friendly = MakeHero("Friend");
  auto& boar = MakeIdleMonster({});
  friendly.transform->SetPosition(Eye().Position() + Eye().Forward() * 8);
  boar.transform->SetPosition(Eye().Position() + Eye().Forward() * 12);
  game.Frames(5);
  EXPECT_EQ(windows->target, &friendly);
  EXPECT_FALSE(controller->CanHitSelected()) << "the crosshair isn't red for him";
  Press("Fire1");
  EXPECT_EQ(windows->target, &boar);
  EXPECT_GT(champion->aimPosition.position.z, friendly.transform->Position().z + 1);
  Release("Fire1");
}

TEST_F(Shooting, ATreeIsStruckOnlyWithWhatWorksOnItAndFromNearby) {
  using enum UITextKeys;
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  auto& axe = game.Make<WeaponItem>("Axe");
  axe.weaponType = &game.Make<WeaponType>("Axes");
  axe.weaponType->damageInfo.hitDistance = 2;
  GameInstance::AddItems({&axe});
  auto& wood = game.Make<Harvestable>("Wood");
  wood.harvestEffectivenesses = {{axe.weaponType, 1, {}}};
  auto& tree = game.Spawn<HarvestableEntity>("Tree");
  tree.harvestable = &wood;
  auto& trunk = tree.gameObject->AddComponent<engine::SphereCollider>();
  trunk.SetRadius(0.3f), trunk.SetTrigger(true);
  auto& boar = MakeIdleMonster({0, 0, -30});
  struct Case {
    const char* what;
    const WeaponItem& weapon;
    float distance;
    bool hasFoe, isStruck;
    std::vector<UITextKeys> told;
  };
  for (const Case& each :
       {Case{"felled", axe, 1, false, true, {}},
        {"too far away", axe, 2.9f, false, true, {UI_ERROR_CHARACTER_IS_TOO_FAR}},
        {"a shot that would be lost", gun, 2.9f, false, false, {UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON}},
        {"a shot at somebody who runs past it", gun, 2.9f, true, true, {}}}) {
    SCOPED_TRACE(each.what);
    Hold(&each.weapon);
    const Vector3 way = Eye().Forward();
    tree.transform->SetPosition(Eye().Position() + way * (controller->tpsZoomDistance + each.distance));
    boar.transform->SetPosition(each.hasFoe ? Eye().Position() + way * 12 + Eye().Right() * 1.5f : Vector3{0, 0, -30});
    game.Seconds(0.5);
    ASSERT_EQ(windows->target, &tree);
    const int before = Strikes();
    told.clear();
    Press("Fire1");
    EXPECT_EQ(windows->target == &boar, each.hasFoe) << "no arrow is lost in the trunk";
    Release("Fire1");
    game.Seconds(0.5);
    EXPECT_EQ(Strikes() > before, each.isStruck);
    EXPECT_EQ(told, each.told);
  }
}

TEST_F(Shooting, ASkillIsNotWastedOnATree) {
  auto& bolt = game.Make<Skill>("Bolt");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo = gun.weaponType->damageInfo;
  Learn(bolt);
  auto& tree = game.Spawn<HarvestableEntity>("Tree");
  tree.harvestable = &game.Make<Harvestable>("Wood");
  auto& trunk = tree.gameObject->AddComponent<engine::SphereCollider>();
  trunk.SetRadius(0.3f), trunk.SetTrigger(true);
  tree.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 3));
  auto& boar = MakeIdleMonster({0, 0, -30});
  for (const bool hasFoe : {false, true}) {
    if (hasFoe) boar.transform->SetPosition(Eye().Position() + Eye().Forward() * 12 + Eye().Right() * 1.5f);
    game.Seconds(0.5);
    ASSERT_EQ(windows->target, &tree);
    controller->UseHotkey(HotkeyType::Skill, "Bolt", {});
    game.Seconds(0.5);
    EXPECT_EQ(champion->Mind().cast.size(), hasFoe ? 1u : 0u);
    EXPECT_FALSE(controller->QueueUsingSkill().skill);
  }
}

TEST_F(Shooting, WhoLooksAtSomebodyStillPicksUpWhatLiesAtHisFeet) {
  shell.defaultTitle = "Shell";
  shell.itemRefine = &game.Make<ItemRefine>("Rare");
  EXPECT_EQ(DropShell({0.5f, 0, 0}).Title(), "Shell") << "no tags in the names of what one sees";
  const Fighter& rival = MakeHero("Rival");
  rival.transform->SetPosition(Eye().Position() + Eye().Forward() * 12);
  game.Frames(10);
  EXPECT_EQ(windows->target, &rival);
  Press("PickUpItem");
  EXPECT_FALSE(champion->Attack(false)) << "a blow that began now would keep his hands from it";
  game.Seconds(0.3);
  EXPECT_EQ(Shells(), 1);
  EXPECT_TRUE(champion->Attack(false));
}

TEST_F(Shooting, AFoeInTheDistanceKeepsNobodyFromWhoStandsBesideHim) {
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::CapsuleCollider>();
  smith.transform->SetPosition({2, 0, 0.5f});
  const Fighter& rival = MakeHero("Rival");
  rival.transform->SetPosition(Eye().Position() + Eye().Forward() * 12);
  game.Frames(10);
  ASSERT_EQ(windows->target, &rival);
  EXPECT_EQ(controller->FindUseTarget(), &smith);
  Tap("Activate");
  game.Seconds(0.5);
  EXPECT_EQ(champion->NpcAction().person, &smith);
}

TEST_F(Shooting, EachKindOfWeaponFiresInItsOwnFrames) {
  struct Case {
    FireType fireType;
    int onPress, whileHeld, onRelease;  // attacks so far; the first may begin before
  };
  for (const auto& [fireType, onPress, whileHeld, onRelease] :
       {Case{FireType::SingleFire, 1, 1, 1}, Case{FireType::Automatic, 1, 3, 4},
        Case{FireType::FireOnRelease, 0, 0, 1}}) {
    gun.fireType = fireType;
    game.Seconds(0.2);
    const int before = Strikes();
    Press("Fire1");
    EXPECT_EQ(Strikes() - before, onPress);
    EXPECT_EQ(champion->Mind().isCharging, fireType == FireType::FireOnRelease);
    game.Seconds(0.28);
    EXPECT_EQ(Strikes() - before, whileHeld);
    Release("Fire1");
    game.Seconds(0.2);
    EXPECT_EQ(Strikes() - before, onRelease);
    Tap("Fire1");
    game.Seconds(0.2);
    EXPECT_EQ(Strikes() - before, onRelease + 1) << "and again";
  }
  const int before = Strikes();
  champion->SetEquipWeaponSet(1);  // nothing is in it, and bare hands aren't drawn
  game.Seconds(0.2);
  Press("Fire1");
  EXPECT_EQ(Strikes() - before, 1);
}

TEST_F(Shooting, AWeaponWhoseKindIsMissingStrikes) {
  WeaponItem& blunder = game.Make<WeaponItem>("Blunderbuss");  // its file misspells the kind
  blunder.ammoCapacity = 5;
  GameInstance::AddItems({&blunder});
  Hold(&blunder);
  Tap("Fire1");
  EXPECT_EQ(Strikes(), 1);
}

TEST_F(Shooting, AGunWithoutAmmunitionDoesNotKeepTheOtherEmpty) {
  const WeaponItem &pistol = MakeGun("Pistol"), &blowpipe = MakeGun("Blowpipe");
  const int32_t darts = BaseGameData::MakeDataId("Blowpipe ammo");
  CharacterDataExtension::IncreaseItems(*champion, CharacterItem::Create(darts, 1, 5));
  Hold(&pistol, &blowpipe);
  game.Seconds(3);
  EXPECT_EQ(champion->EquipWeapons()->leftHand->ammo, 3);
}

TEST_F(Shooting, ASkillThatNeedsAmmunitionWaitsForTheReload) {
  auto& volley = game.Make<Skill>("Volley");
  volley.skillAttackType = Skill::SkillAttackType::Normal;
  volley.damageInfo.hitDistance = 20;
  volley.requireAmmoType = RequireAmmoType::BasedOnWeapon;
  volley.requireAmmoAmount = 1;
  Learn(volley);
  Hold(&MakeGun("Musket"));
  const int32_t balls = BaseGameData::MakeDataId("Musket ammo");
  CharacterDataExtension::IncreaseItems(*champion, CharacterItem::Create(balls, 1, 5));
  controller->UseHotkey(HotkeyType::Skill, "Volley", {});
  game.Seconds(3);
  EXPECT_EQ(champion->Mind().cast.size(), 1);
}

TEST_F(Shooting, WhatIsDrawnIsShotOrPutDown) {
  gun.fireType = FireType::FireOnRelease;
  controller->turnSpeedWileDoingAction = 12;
  for (const float aside : {1.0f, 0.0f}) {
    game.Shared<engine::Input>().SimulateAxis("Horizontal", aside);
    game.Seconds(0.2);
  }
  Tap("Fire1");  // releases before the hero has turned
  game.Seconds(1);
  EXPECT_EQ(Strikes(), 1);

  Press("Fire1");
  game.Seconds(0.2);
  ASSERT_TRUE(champion->Mind().isCharging);
  auto& fear = game.Make<StatusEffect>("Fear");
  fear.buff.disallowAttack = true;
  GameInstance::AddStatusEffects({&fear});
  champion->Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, fear.DataId(), 1));
  game.Frames(2);
  Release("Fire1");
  game.Seconds(0.2);
  EXPECT_EQ(Strikes(), 1);
  EXPECT_FALSE(champion->Mind().isCharging) << "or he would walk about with it drawn";
}

TEST_F(Shooting, AWindowThatOpensOrAWallToBuildEndsWhatWasDrawn) {
  gun.fireType = FireType::FireOnRelease;
  game.Seconds(0.2);
  const Ref<BuildingEntity> wall = &MakeBuilding<BuildingEntity>("Wall");
  for (const bool isWindow : {true, false}) {
    Press("Fire1");
    windows->isOpen = isWindow;
    if (!isWindow) controller->UpdateBuildAimControls({}, wall);
    game.Frames(2);
    EXPECT_FALSE(champion->Mind().isCharging);
    EXPECT_EQ(game.Shared<engine::Input>().cursorLocked, !isWindow);
    Release("Fire1");
    game.Seconds(0.2);
    windows->isOpen = false;
    controller->CancelBuild();
    game.Seconds(0.2);
    EXPECT_EQ(Strikes(), 0);
  }
  Tap("Fire1");
  game.Seconds(0.2);
  EXPECT_EQ(Strikes(), 1) << "he draws and shoots as before";
}

TEST_F(Shooting, WhoDiesWithHisWeaponDrawnComesBackWithoutShooting) {
  gun.fireType = FireType::FireOnRelease;
  game.Seconds(0.2);
  Press("Fire1");
  game.Seconds(0.2);
  ASSERT_TRUE(champion->Mind().isCharging);
  champion->SetCurrentHp(0);
  game.Seconds(0.2);
  champion->SetCurrentHp(50);
  game.Seconds(0.2);
  Release("Fire1");
  game.Seconds(0.2);
  EXPECT_EQ(Strikes(), 0);
}

TEST_F(Shooting, WhoeverLiesNearestToTheCrosshairIsWoken) {
  auto& waking = game.Make<SimpleResurrectionSkill>("Waking");
  waking.buffDistance.baseAmount = 8;
  Learn(waking);
  Fighter &near = MakeHero("Near"), &meant = MakeHero("Meant");
  near.transform->SetPosition({-3, 0, 1});
  meant.transform->SetPosition({1, 0, 6});
  for (Fighter* one : {&near, &meant}) one->SetCurrentHp(0);
  MakeHero("Healthy").transform->SetPosition({0.8f, 0, 6});
  MakeIdleMonster({0, 0, 1.5f});
  game.Frames(10);
  controller->UseHotkey(HotkeyType::Skill, "Waking", {});
  game.Seconds(0.5);
  EXPECT_THAT(champion->Mind().cast, testing::ElementsAre(meant.ObjectId()));
}

TEST_F(Shooting, ASkillThatWaitsWhileAWindowIsOpenIsForgotten) {
  auto& song = game.Make<Skill>("Song");
  song.skillBuffType = Skill::SkillBuffType::BuffToUser;
  Learn(song);
  for (const bool isOpenBefore : {false, true}) {
    windows->isOpen = isOpenBefore;
    game.Seconds(0.2);
    champion->animActionType = AnimActionType::AttackRightHand;
    controller->UseHotkey(HotkeyType::Skill, "Song", {});
    for (const bool isOpen : {true, false}) {
      windows->isOpen = isOpen;
      game.Seconds(0.5);
      champion->animActionType = AnimActionType::None;
    }
    EXPECT_THAT(champion->Mind().cast, testing::IsEmpty()) << isOpenBefore;
  }
  windows->isOpen = true;
  game.Seconds(0.2);
  controller->SetQueueUsingSkill({}, &song, 1, "a scroll in the bag");
  game.Seconds(0.5);
  EXPECT_EQ(controller->QueueUsingSkill().skill, &song) << "it is read when the bag closes";
}

TEST_F(Shooting, TheDeadUseNothingNorDoesWhoComesBack) {
  int told = 0;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys) { ++told; });
  const DoorEntity& door = Build(MakeBuilding<DoorEntity>("Door"), {0, 0, 2});
  game.Frames(10);
  champion->animActionType = AnimActionType::AttackRightHand;
  Tap("Activate");  // in the hero's last blow
  champion->SetCurrentHp(0);
  champion->animActionType = AnimActionType::None;
  game.Frames(5);
  for (const char* key : {"Activate", "PickUpItem"}) Tap(key);
  champion->SetCurrentHp(50);
  game.Seconds(1);
  EXPECT_FALSE(door.IsOpen());
  EXPECT_EQ(told, 0);
}

TEST_F(Shooting, EveryOpenWindowCanBeClicked) {
  const auto isLocked = [&] { return game.Frames(2), game.Shared<engine::Input>().cursorLocked; };
  game.Shared<engine::Input>().SimulateAxis("Vertical", 1);
  EXPECT_TRUE(isLocked());
  engine::GameObject& bag = engine::CreateObject("Bag");
  bag.AddComponent<UINeedsPointer>();  // as layouts of windows do
  EXPECT_FALSE(isLocked());
  EXPECT_EQ(champion->Legs().way, Vector3()) << "the hero stands still meanwhile";
  bag.SetActive(false);
  EXPECT_TRUE(isLocked());
}

TEST_F(Shooting, AReloadOrAnotherViewPutsTheScopeDown) {
  auto& scope = game.Make<ZoomWeaponAbility>("Scope");
  gun.weaponAbility = &scope;
  Hold(&gun);
  controller->canSwitchViewMode = true;
  for (const char* key : {"Reload", "Reload", "SwitchViewMode"}) {
    Tap("Fire2");
    game.Seconds(1);
    EXPECT_EQ(controller->CurrentCameraFov(), scope.zoomingFov) << key;
    EXPECT_EQ(controller->CameraRotationSpeedScale(), scope.cameraRotationSpeedScaleWhileZooming) << key;
    Tap(key);
    game.Frames(2);
    const bool isFps = controller->viewMode == ShooterControllerViewMode::Fps;
    EXPECT_EQ(controller->CurrentCameraFov(), isFps ? controller->fpsFov : controller->tpsFov) << key;
    EXPECT_EQ(controller->CameraRotationSpeedScale(), 1) << key;
  }
  // Its own button does so softly, also right after a shot.
  for (const float seen : {scope.zoomingFov, controller->fpsFov, scope.zoomingFov}) {
    Tap("Fire1");
    Tap("Fire2");
    game.Seconds(1);
    EXPECT_EQ(controller->CurrentCameraFov(), seen);
  }
  Hold(nullptr);
  EXPECT_EQ(controller->CurrentCameraFov(), controller->fpsFov) << "the gun is put away";
}

TEST_F(Shooting, AHandThatIsEmptiedWithItsKeyHeldStopsStriking) {
  gun.fireType = FireType::Automatic;
  Hold(&gun, &gun);
  Press("Fire2");
  game.Seconds(0.5);
  EXPECT_GT(Strikes(), 1);
  EXPECT_EQ(champion->Fists().left, Strikes());
  WeaponItem& rifle = game.Make<WeaponItem>("Rifle");
  rifle.weaponType = gun.weaponType;
  rifle.weaponAbility = &game.Make<Scope>("Scope");
  GameInstance::AddItems({&rifle});
  Hold(&rifle);
  const int before = Strikes();
  game.Seconds(0.5);
  EXPECT_EQ(Strikes(), before);
  EXPECT_EQ(controller->WeaponAbilityState(), WeaponAbilityState::Deactivated);
  Release("Fire2");
  Tap("Fire2");
  EXPECT_EQ(controller->WeaponAbilityState(), WeaponAbilityState::Activated) << "its second trigger, from now on";
}

// ---------------------------------------------------------------- walking and looking

TEST_F(Shooting, HeWalksAlongTheViewAndLooksWhereHeGoesUnlessHeAims) {
  using enum MovementState;
  const auto go = [&](const char* axis, float value) {
    game.Shared<engine::Input>().SimulateAxis(axis, value);
    game.Frames(2);
    return champion->Legs().wish;
  };
  LookDown(45);
  windows->isTalking = true;
  EXPECT_EQ(go("Vertical", 1), Forward);
  EXPECT_FALSE(windows->isTalking) << "a step ends the talk";
  EXPECT_LT(Distance(champion->Legs().way, Vector3(0, -0.5f, 1).Normalized()), 0.01f);
  LookDown(90);
  EXPECT_GT(champion->Legs().way.z, 0.5f) << "also while he looks straight down";
  LookDown(0);
  go("Vertical", 0);
  EXPECT_EQ(go("Horizontal", 1), Forward);
  EXPECT_GT(champion->transform->Forward().x, 0.99f);

  gun.fireType = FireType::Automatic;
  Press("Fire1");
  game.Frames(3);
  EXPECT_EQ(champion->Legs().wish, Right);
  EXPECT_GT(champion->transform->Forward().z, 0.99f);
  Release("Fire1");
  game.Seconds(1);
  EXPECT_EQ(champion->Legs().wish, Forward);
}

TEST_F(Shooting, TheMapShowsTheHeroAndTurnsWithTheViewIfThePlayerLikes) {
  using Map = MinimapRotationSetting;
  Map::SetCameraRotationMode(Map::ECameraRotationMode::FollowGameplayCameraRotation);
  champion->transform->SetPosition({40, 0, 0});
  controller->CacheGameplayCameraController().CameraTransform()->GetComponent<FollowCamera>()->yRotation = 70;
  game.Seconds(1);
  const engine::Transform& map = controller->CacheMinimapCameraController().CameraTransform()->transform;
  EXPECT_GT(map.Position().x, 20);
  EXPECT_NEAR(map.EulerAngles().y, 70, 1);
}

TEST_F(Shooting, TheDeadAreSeenFromOutside) {
  controller->viewMode = Fps;
  game.Frames(2);
  champion->SetCurrentHp(0);
  game.Frames(2);
  EXPECT_EQ(controller->ViewMode(), Tps);
  controller->SetViewMode(Tps);
  champion->SetCurrentHp(50);
  game.Frames(2);
  EXPECT_EQ(controller->ViewMode(), Fps);
}

TEST_F(Shooting, TheNextMapIsSeenAsThePlayerHasChosen) {
  controller->canSwitchViewMode = true;
  Tap("SwitchViewMode");
  auto& next = game.assets.CreateTemplate("Next").AddComponent<ShooterPlayerCharacterController>();
  next.gameplayCameraPrefab = controller->gameplayCameraPrefab;
  next.canSwitchViewMode = true;
  controller->ReplaceBy(next);
  game.Frames(2);
  const auto* now = engine::Cast<ShooterPlayerCharacterController>(BasePlayerCharacterController::Singleton());
  EXPECT_EQ(now->ViewMode(), Fps);
}

TEST_F(Shooting, WhoHoldsTheButtonShootsOnAfterASkillWasAimed) {
  gun.fireType = FireType::Automatic;
  for (const bool isHeld : {true, false}) {  // before the aim begins; else the press ends it
    if (isHeld) Press("Fire1");
    game.Seconds(0.2);
    BasePlayerCharacterController::AimedHotkey() = controller;
    game.Seconds(0.2);
    const int before = Strikes();
    if (!isHeld) Press("Fire1");
    BasePlayerCharacterController::AimedHotkey() = {};
    game.Seconds(0.5);
    EXPECT_EQ(Strikes() > before, isHeld);
    Release("Fire1");
    game.Seconds(0.2);
  }
}

TEST_F(Shooting, TogglesAndHeldKeysSayHowHeMoves) {
  using enum ExtraMovementState;
  controller->sprintActiveMode = ExtraMove::Hold;
  controller->crouchActiveMode = ExtraMove::Toggle;
  controller->unToggleCrouchWhenJump = true;
  const auto& state = champion->Legs().extraState;
  Tap("Crouch");
  EXPECT_EQ(state, IsCrouching);
  Press("Sprint");
  EXPECT_EQ(state, IsSprinting);
  Press("Crouch");
  EXPECT_EQ(state, IsCrouching) << "the last one wins, for a frame";
  game.Frame();
  EXPECT_EQ(state, IsSprinting);
  Release("Sprint");
  Release("Crouch");
  EXPECT_EQ(state, None);

  Tap("Crouch");
  Press("Jump");
  EXPECT_NE(champion->Legs().wish, MovementState::IsJump) << "he gets up instead";
  Release("Jump");
  EXPECT_EQ(state, None);
  Press("Jump");
  EXPECT_EQ(champion->Legs().wish, MovementState::IsJump);
}

// ---------------------------------------------------------------- using things, building, changing one's mind

TEST_F(Shooting, ATapOpensADoorAndALongPressShowsWhatCanBeDoneWithIt) {
  const Vector3 there = Eye().Position() + Eye().Forward() * 5;
  const DoorEntity& door = Build(MakeBuilding<DoorEntity>("Door"), there);
  game.Frames(5);
  champion->animActionType = AnimActionType::AttackRightHand;
  Tap("Activate");
  game.Seconds(0.5);
  EXPECT_FALSE(door.IsOpen()) << "the shot isn't over yet";
  champion->animActionType = AnimActionType::None;
  game.Seconds(0.5);
  EXPECT_TRUE(door.IsOpen());
  Press("Activate");
  game.Seconds(1.2);
  Release("Activate");
  game.Frames(5);
  EXPECT_EQ(windows->options, 1);
  EXPECT_TRUE(door.IsOpen()) << "letting go is no tap then";
}

TEST_F(Shooting, WhatLayUnderTheCrosshairAsTheKeyWentDownIsUsed) {
  auto& smith = game.Spawn<NpcEntity>("Smith");
  auto& cook = game.Spawn<NpcEntity>("Cook");
  for (NpcEntity* person : {&smith, &cook}) person->gameObject->AddComponent<engine::CapsuleCollider>();
  const Vector3 ahead = Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 1.5f), aside{-1.5f, 0, 0};
  smith.transform->SetPosition(ahead);
  cook.transform->SetPosition(ahead + aside);
  game.Frames(10);
  ASSERT_EQ(windows->target, &smith);
  Press("Activate");
  smith.transform->SetPosition(ahead - aside);  // as when the view turns
  cook.transform->SetPosition(ahead);
  game.Frames(5);
  ASSERT_EQ(windows->target, &cook);
  Release("Activate");
  game.Seconds(0.5);
  EXPECT_EQ(champion->NpcAction().person, &smith);
}

TEST_F(Shooting, WhatLiesUnderTheCrosshairIsUsedAlsoWhileAFoeAtHisSideIsStruck) {
  Hold(nullptr);
  auto& smith = game.Spawn<NpcEntity>("Smith");
  auto& cook = game.Spawn<NpcEntity>("Cook");
  for (NpcEntity* person : {&smith, &cook}) person->gameObject->AddComponent<engine::CapsuleCollider>();
  smith.transform->SetPosition(Eye().Position() + Eye().Forward() * (controller->tpsZoomDistance + 1.5f));
  cook.transform->SetPosition({0.8f, 0, 0.8f});  // nearer
  MakeIdleMonster({-1, 0, 0.1f}).SetAttackTarget(&*champion);
  game.Frames(10);
  ASSERT_EQ(windows->target, &smith);
  champion->animActionType = AnimActionType::AttackRightHand;
  Press("Fire1");
  game.Frames(5);
  Press("Activate");
  game.Frames(5);
  Release("Activate");
  Release("Fire1");
  game.Frames(5);
  champion->animActionType = AnimActionType::None;
  game.Seconds(0.5);
  EXPECT_EQ(champion->NpcAction().person, &smith);
}

TEST_F(Shooting, WhatStandsAtHisFeetIsUsedWhileTheCrosshairLiesOnTheWallBehindIt) {
  const BuildingEntity& wall = Build(MakeBuilding<BuildingEntity>("Wall"), Eye().Position() + Eye().Forward() * 5);
  const DoorEntity& hatch = Build(MakeBuilding<DoorEntity>("Hatch"), {0, -0.4f, 1});
  game.Frames(10);
  ASSERT_EQ(windows->target, &wall);
  EXPECT_EQ(controller->FindUseTarget(), &hatch);
}

TEST_F(Shooting, TheClickThatPlacesABuildingDoesNotShoot) {
  auto& item = game.Make<BuildingItem>("Hut");
  item.buildingEntity = &MakeBuilding<BuildingEntity>("Hut");
  GameInstance::AddItems({&item});
  champion->NonEquipItems().Add(CharacterItem::Create(item));
  LookDown(20);
  Vector3 placed;
  for (int i = 0; i < 5; ++i) {
    placed = controller->UpdateBuildAimControls({}, item.buildingEntity).position;
    game.Frame();
  }
  EXPECT_LT(Distance(placed, Meets(Eye().Position(), Eye().Forward())), 0.05f);
  EXPECT_GT(TurnByKey(item.buildingEntity), 1);
  game.Shared<engine::Input>().SimulateButton("Fire1", true);
  controller->UseHotkey(HotkeyType::Item, "Hut", {});
  game.Seconds(0.3);
  Release("Fire1");
  game.Seconds(0.3);
  EXPECT_EQ(Strikes(), 0);
  EXPECT_EQ(champion->NonEquipItems().Count(), 0);
  EXPECT_FALSE(controller->ConstructingBuildingEntity());
  Tap("Fire1");
  game.Seconds(0.2);
  EXPECT_EQ(Strikes(), 1) << "the next one does";
}

TEST_F(Shooting, AnotherWayToSteerLeavesTheWindowsOpen) {
  const Ref<Windows> before = windows;
  auto& other = game.assets.CreateTemplate("Other").AddComponent<PlayerCharacterController>();
  other.gameplayCameraPrefab = controller->gameplayCameraPrefab;
  other.controllerMode = PlayerCharacterControllerMode::WASD;
  controller->viewMode = Fps;
  game.Frames(2);
  champion->SetPitch(36);
  const int stops = champion->Legs().stops;
  controller->ReplaceBy(other);
  EXPECT_GT(champion->Legs().stops, stops) << "or he would run on to where a click has sent him";
  game.Frames(2);
  EXPECT_EQ(champion->Pitch(), 0) << "he stands upright again";
  EXPECT_FALSE(champion->ModelManager().IsFps()) << "and has a head again";
  const BasePlayerCharacterController* live = BasePlayerCharacterController::Singleton();
  ASSERT_TRUE(engine::Cast<PlayerCharacterController>(live));
  EXPECT_TRUE(before);
  EXPECT_EQ(live->CacheUISceneGameplay(), before.Get());
  EXPECT_FALSE(game.Shared<engine::Input>().cursorLocked);
  game.Shared<engine::Input>().SimulateAxis("Vertical", 1);
  game.Frames(2);
  EXPECT_GT(champion->Legs().way.z, 0.9f);
}

TEST_F(Shooting, ThePointerIsFreeAfterTheGame) {
  ASSERT_TRUE(game.Shared<engine::Input>().cursorLocked);
  engine::Destroy(*champion->gameObject);
  game.Frames(2);
  EXPECT_FALSE(game.Shared<engine::Input>().cursorLocked);
  EXPECT_TRUE(engine::Pointers::Current().navigation) << "keys choose buttons again";
}

TEST_F(Shooting, ASkillCalledDuringATradeIsNotUsedAfterIt) {
  struct Table : PlayerCharacterDealingComponent {
    using PlayerCharacterDealingComponent::ServerAcceptDealingRequest;
    using PlayerCharacterDealingComponent::ServerCancelDealing;
    using PlayerCharacterDealingComponent::ServerSendDealingRequest;
  };
  auto& song = game.Make<Skill>("Song");
  song.skillBuffType = Skill::SkillBuffType::BuffToUser;
  Learn(song);
  champion->gameObject->AddComponent<engine::SphereCollider>();
  Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition(champion->transform->Position() + Vector3{1, 0, 0});
  game.Seconds(1);
  (champion->Dealing().*&Table::ServerSendDealingRequest)(friendly.ObjectId());
  (friendly.Dealing().*&Table::ServerAcceptDealingRequest)();
  ASSERT_TRUE(champion->Dealing().IsDealing());
  controller->UseHotkey(HotkeyType::Skill, "Song", {});
  game.Seconds(1);
  (champion->Dealing().*&Table::ServerCancelDealing)();
  game.Seconds(1);
  EXPECT_THAT(champion->Mind().cast, testing::IsEmpty());
  controller->UseHotkey(HotkeyType::Skill, "Song", {});
  game.Seconds(1);
  EXPECT_EQ(champion->Mind().cast.size(), 1);
}
