// What clicks and keys do. The camera looks straight down on the hero, who reaches each goal at once.
#include "presentation/control/PlayerCharacterController.h"

#include "character/CharacterRecords.h"
#include "core/localisation/UITextKeys.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "gamedata/AreaSkills.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/GameArea.h"
#include "gamedata/Harvestable.h"
#include "gamedata/SimpleResurrectionSkill.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "presentation/control/ContextButtons.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/InputSettingManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "presentation/models/CharacterModelManager.h"
#include "tests/kit/Hand.h"
#include "tests/kit/KeptRequests.h"
#include "tests/presentation/control/Steered.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/items/UICharacterHotkeys.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/DoorEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;

namespace {

class Clicking : public Steered<PlayerCharacterController> {
 protected:
  Clicking() : Steered(SeeFromAbove) {}

  Vector2 On(const Vector3& place) const {
    return controller->CacheGameplayCameraController().Camera()->WorldToScreenPoint(place).XY();
  }
  const Vector3& Here() const { return champion->transform->Position(); }
  DamageInfo& TakeBow(float reach) {
    auto& bow = game.Make<WeaponItem>("Bow");
    bow.weaponType = &game.Make<WeaponType>("Bows");
    GameInstance::AddItems({&bow});
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(bow);
    champion->SetEquipWeapons(hands);
    DamageInfo& shot = bow.weaponType->damageInfo;
    shot.damageType = DamageType::Raycast;
    shot.hitDistance = shot.missileDistance = reach;
    return shot;
  }

  Hand hand{game};
};

}  // namespace

TEST_F(Clicking, TheFirstClickSelectsAndTheSecondOneActsUnlessOneIsEnough) {
  struct Case {
    bool isOneEnough;
    int clicks;
    bool goesThere;
  };
  for (const auto& [isOneEnough, clicks, goesThere] :
       {Case{false, 1, false}, Case{false, 2, true}, Case{true, 1, true}}) {
    champion->transform->SetPosition({});
    controller->ClearTarget(false);
    controller->pointClickSetTargetImmediately = isOneEnough;
    MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
    game.Frames(5);
    const int strikes = champion->Fists().strikes;
    for (int i = 0; i < clicks; ++i) hand.Click(On(boar.transform->Position()));
    game.Seconds(1);
    EXPECT_EQ(windows->target.Get(), &boar);
    EXPECT_EQ(controller->TargetEntity() == &boar, goesThere);
    EXPECT_EQ(Here().x > 2, goesThere);
    EXPECT_EQ(champion->Fists().strikes > strikes, goesThere);
    hand.Click(On({0, 0, -8}));
    game.Frame();
    EXPECT_FALSE(windows->target) << "the ground was chosen";
    engine::DestroyNow(*boar.gameObject);
  }
}

TEST_F(Clicking, AimsAtTheVeryPointOfWhomItAttacks) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {5, 0, 7}});
  game.Frames(5);
  hand.Click(On(boar.transform->Position()));
  for (const char* when : {"chosen", "after getting off a horse"}) {
    game.Frames(2);
    EXPECT_EQ(champion->aimPosition.type, AimPositionType::Position) << when;
    EXPECT_EQ(champion->aimPosition.position, boar.OpponentAimTransform().transform.Position()) << when;
    champion->Teleport(Here() + Vector3{1, 0, 0}, {});
  }
}

TEST_F(Clicking, DoesNotLookIntoHisOwnHeadUnderALowRoof) {
  IGameplayCameraController& camera = controller->CacheGameplayCameraController();
  camera.SetTargetOffset({0, 3, 0});
  camera.SetEnableWallHitSpring(true);
  GameObject& roof = engine::CreateObject("Roof");
  roof.AddComponent<engine::BoxCollider>().SetSize({4, 0.2f, 4});
  for (const float height : {3.5f, 4.2f}) {  // at the second one the hat would fill the picture
    roof.transform.SetPosition({0, height, 0});
    game.Seconds(1);
    EXPECT_TRUE(champion->ModelManager().IsHide()) << height;
  }
  engine::DestroyNow(roof);
  game.Seconds(1);
  EXPECT_FALSE(champion->ModelManager().IsHide());
}

TEST_F(Clicking, WhoWadesAgainstALowBridgeIsSeenBelowIt) {
  constexpr float PLANKS = 1.5f;
  IGameplayCameraController& camera = controller->CacheGameplayCameraController();
  camera.SetTargetOffset({0, 1.8f, 0});
  camera.SetEnableWallHitSpring(true);
  camera.CameraTransform()->GetComponent<FollowCamera>()->xRotation = 0;
  GameObject& bridge = engine::CreateObject("Bridge");
  bridge.AddComponent<engine::BoxCollider>().SetSize({20, 0.1f, 20});
  bridge.transform.SetPosition({0, PLANKS, 0});
  game.Seconds(1);
  EXPECT_LT(camera.CameraTransform()->transform.Position().y, PLANKS);
}

TEST_F(Clicking, WhoIsSentSomewhereWhileHeIsStunnedGoesAfterIt) {
  auto& stun = game.Make<StatusEffect>("Stun");
  stun.buff.disallowMove = true;
  GameInstance::AddStatusEffects({&stun});
  champion->Legs().isFree = false;
  const Vector3 ground{0, 0, 6}, foe{6, 0, 0};
  MakeIdleMonster(foe);
  for (const auto& [place, isOnTheWay] : {std::pair(ground, false), {ground, true}, {foe, false}, {foe, true}}) {
    if (isOnTheWay) hand.Click(On(place));
    const CharacterBuffPtr stunned = CharacterBuff::Create(BuffType::StatusEffect, stun.DataId(), 1);
    stunned->buffRemainsDuration = 9;
    champion->Buffs().Add(stunned);
    game.Frames(2);
    champion->Legs().orders.clear();
    if (!isOnTheWay) hand.Click(On(place));
    game.Seconds(1);
    EXPECT_TRUE(champion->Legs().orders.empty());
    champion->Buffs().Clear();
    game.Frames(5);
    ASSERT_EQ(champion->Legs().orders.size(), 1);
    EXPECT_LT(Distance(champion->Legs().orders[0], place), 3);
  }
}

TEST_F(Clicking, WhoIsSentAwayInAShotGoesWhenItHasEnded) {
  champion->animActionType = AnimActionType::AttackRightHand;
  const Vector3 place{4, 0, 6};
  controller->pointClickInterruptCastingSkill = true;
  hand.Click(On(place));
  EXPECT_EQ(champion->Mind().interruptions, 1) << "a click on the ground ends a cast";
  game.Frames(5);
  EXPECT_TRUE(champion->Legs().orders.empty());
  const GameObject* mark = game.scenes.FindByName("Mark");
  ASSERT_TRUE(mark && mark->IsActive()) << "the player sees where the hero will go";
  EXPECT_LT(Distance(mark->transform.Position(), place), 0.3f);
  champion->animActionType = AnimActionType::None;
  game.Frames(2);
  ASSERT_EQ(champion->Legs().orders.size(), 1);
  EXPECT_LT(Distance(champion->Legs().orders[0], place), 0.3f);
  game.Frames(2);
  EXPECT_FALSE(mark->IsActive()) << "the hero is there";
}

TEST_F(Clicking, OnlyAShortPressInOnePlaceOfTheWorldIsAClick) {
  champion->Legs().isFree = false;
  const Vector2 there = On({5, 0, 3});
  struct Case {
    const char* what;
    bool isOverWindow;
    float moved;
    double seconds;
    bool isClick;
  };
  for (const auto& [what, isOverWindow, moved, seconds, isClick] :
       {Case{"click", false, 9, 0.5, true}, Case{"began on a window", true, 0, 0.1, false},
        Case{"a quick hand", false, 60, 0.1, true}, Case{"a tap on a touchpad, and on", false, 60, 0.25, true},
        Case{"drag", false, 11, 0.5, false}, Case{"hold", false, 0, 1.1, false}}) {
    champion->Legs().orders.clear();
    hand.MoveTo(there);
    windows->isUnderPointer = isOverWindow;
    hand.Press();
    windows->isUnderPointer = false;
    game.Seconds(seconds);
    hand.MoveTo(there + Vector2{moved, 0});
    hand.Release();
    EXPECT_EQ(champion->Legs().orders.size(), isClick ? 1u : 0u) << what;
  }
  hand.Press();
  game.Shared<engine::Input>().Feed(engine::PointerButton{0, false});
  game.Frame(1.5);
  EXPECT_EQ(champion->Legs().orders.size(), 1) << "a slow frame makes no long press";

  champion->Legs().orders.clear();
  game.Shared<engine::Input>().SimulateButton("CameraRotate", true);
  hand.Press();
  for (const float moved : {5.0f, 60.0f}) hand.MoveTo(there + Vector2{moved, 0});
  game.Seconds(0.5);
  hand.Release();
  EXPECT_TRUE(champion->Legs().orders.empty()) << "the same button has turned the view";
}

TEST_F(Clicking, WhoClicksAheadOfARunningFoeMeansIt) {
  MonsterCharacterEntity& boar = MakeIdleMonster({6, 0, 0});
  const Vector3 ahead{6, 0, 4};
  hand.MoveTo(On(ahead));
  hand.Press();
  boar.transform->SetPosition(ahead);
  game.Frames(2);
  hand.Release();
  EXPECT_EQ(controller->TargetEntity(), &boar);
}

// Keys that are held longer walk on, and the click is forgotten.
TEST_F(Clicking, AWalkingKeyMayBeLetGoALittleAfterAClick) {
  const Vector3 place{0, 0, 8};
  for (const auto& [seconds, goesThere] : {std::pair{0.1, true}, {0.5, false}}) {
    champion->Legs().orders.clear();
    game.Shared<engine::Input>().SimulateAxis("Horizontal", 1);
    game.Frames(5);
    hand.Click(On(place));
    game.Seconds(seconds);
    EXPECT_TRUE(champion->Legs().orders.empty());
    game.Shared<engine::Input>().SimulateAxis("Horizontal", 0);
    game.Frames(5);
    EXPECT_EQ(!champion->Legs().orders.empty(), goesThere) << seconds;
  }
}

TEST_F(Clicking, SeenFromStraightAboveHeWalksUpThePicture) {
  game.Shared<engine::Input>().SimulateAxis("Vertical", 1);
  game.Frames(2);
  EXPECT_GT(champion->Legs().way.z, 0.99f);
}

TEST_F(Clicking, KeysMakeHimJumpAndChangeHisPace) {
  EXPECT_FALSE(engine::Pointers::Current().navigation) << "arrows and tab are for the hero";
  Press("Jump");
  EXPECT_TRUE(Has(champion->Legs().wish, MovementState::IsJump));
  Release("Jump");
  for (const auto& [key, pace] :
       {std::pair{"Walk", ExtraMovementState::IsWalking}, std::pair{"Sprint", ExtraMovementState::IsSprinting},
        std::pair{"Walk", ExtraMovementState::IsWalking}, std::pair{"Walk", ExtraMovementState::None}}) {
    Tap(key);
    EXPECT_EQ(champion->Legs().extraState, pace) << key;
  }
}

TEST_F(Clicking, AKeyLoadsAWeaponThatIsNotYetEmpty) {
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(MakeGun("Pistol"));
  hands->rightHand->ammo = 1;
  champion->SetEquipWeapons(hands);
  const int32_t balls = BaseGameData::MakeDataId("Pistol ammo");
  CharacterDataExtension::IncreaseItems(*champion, CharacterItem::Create(balls, 1, 5));
  Tap("Reload");
  game.Seconds(1);
  EXPECT_EQ(champion->EquipWeapons()->rightHand->ammo, 3);
}

TEST_F(Clicking, WhoIsOnlyLookedAtHoldsNobodyUp) {
  controller->pointClickSetTargetImmediately = false;
  champion->Legs().isFree = false;
  const MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
  game.Frames(5);
  hand.Click(On({0, 0, 8}));
  hand.Click(On(boar.transform->Position()));
  EXPECT_EQ(controller->SelectedEntity(), &boar);
  EXPECT_TRUE(controller->Destination());
  EXPECT_EQ(champion->Legs().stops, 0);
}

TEST_F(Clicking, FingersWalkAndLookAroundWithoutChoosingAnybody) {
  champion->Legs().isFree = false;
  game.Shared<engine::Input>().platform = engine::Platform::Mobile;
  const MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
  game.Frames(5);
  const auto touch = [&](Vector2 from, Vector2 to) {
    hand.Finger(1, engine::TouchPhase::Began, from);
    game.Frame();
    hand.Finger(1, engine::TouchPhase::Moved, to);
    hand.Finger(1, engine::TouchPhase::Ended, to);
  };
  game.Shared<engine::Input>().dotsPerInch = 400;
  touch(On(boar.transform->Position()), On(boar.transform->Position()) + Vector2{15, 0});
  EXPECT_EQ(controller->TargetEntity(), &boar) << "a finger trembles by a millimetre";
  const size_t orders = champion->Legs().orders.size();

  const Vector2 place = On({0, 0, 5});
  touch(place, place + Vector2{60, 0});
  EXPECT_EQ(controller->TargetEntity(), &boar) << "he has only looked around";
  MobileMovementJoystick::JoystickTouches().insert(0);
  touch(place, place);
  EXPECT_EQ(controller->TargetEntity(), &boar) << "his thumb has only touched the stick";
  EXPECT_EQ(champion->Legs().orders.size(), orders);

  hand.Finger(2, engine::TouchPhase::Began, {});
  touch(place, place);
  EXPECT_FALSE(controller->TargetEntity()) << "one thumb walks, and the other points";
  hand.Finger(2, engine::TouchPhase::Ended, {});
  MobileMovementJoystick::JoystickTouches().clear();

  hand.Finger(2, engine::TouchPhase::Began, place);
  hand.Finger(2, engine::TouchPhase::Moved, place + Vector2{60, 0});
  touch(On(boar.transform->Position()), On(boar.transform->Position()));
  EXPECT_EQ(controller->TargetEntity(), &boar) << "the thumb that has looked around is still there";
  hand.Finger(2, engine::TouchPhase::Ended, place + Vector2{60, 0});

  for (const bool isOn : {true, false, true}) {  // a switch on the screen
    if (isOn) InputManager::SetButtonDown("Sprint");
    else InputManager::SetButtonUp("Sprint");
    game.Frames(3);
    EXPECT_EQ(champion->Legs().extraState == ExtraMovementState::IsSprinting, isOn);
  }

  windows->isUnderPointer = true;  // the thumb on the button that attacks looks around, too
  InputManager::SetButtonDown("CameraRotate");
  game.Frames(3);
  EXPECT_TRUE(controller->CacheGameplayCameraController().UpdateRotation());
}

TEST_F(Clicking, WhoTurnsTheViewGoesOnPastTheWindowsEdge) {
  auto& input = game.Shared<engine::Input>();
  hand.MoveTo(On({2, 0, 0}));
  const Vector2 before = input.PointerPosition();
  Press("CameraRotate");
  game.Frame();
  EXPECT_FALSE(input.cursorLocked) << "the hand hasn't moved";
  hand.MoveTo(before + Vector2{40, 0});
  EXPECT_TRUE(input.cursorLocked);
  Release("CameraRotate");
  EXPECT_FALSE(input.cursorLocked);
}

TEST_F(Clicking, TriggersAreClickedThrough) {
  GameObject& area = engine::CreateObject("Area");
  area.transform.SetPosition({5, 2, 3});
  area.AddComponent<engine::SphereCollider>().SetTrigger(true);
  game.Frames(2);
  hand.Click(On({5, 0, 3}));
  ASSERT_EQ(champion->Legs().orders.size(), 1u);
  EXPECT_LT(Distance(champion->Legs().orders[0], {5, 0, 3}), 0.05f);
}

TEST_F(Clicking, WhatIsSeenThroughAnOpenDoorIsMeant) {
  const auto& door = Build(MakeBuilding<DoorEntity>("Door"), {2, 0, 0});
  game.Frames(10);
  hand.Click(On({2, 0, 0}));
  game.Seconds(0.5);
  EXPECT_TRUE(door.IsOpen());
  DropShell({2, 0, 0});
  game.Frames(5);
  hand.Click(On({2, 0, 0}));
  game.Seconds(1);
  EXPECT_EQ(Shells(), 1);
  EXPECT_TRUE(door.IsOpen());
  hand.Click(On({2, 0, 0}));
  game.Seconds(1);
  EXPECT_FALSE(door.IsOpen()) << "nothing else is there";
}

TEST_F(Clicking, WhoClicksOnTheLightInAGateGoesInAndNotPastIt) {
  auto& gate = game.Spawn<WarpPortalEntity>("Gate");
  gate.gameObject->AddComponent<engine::SphereCollider>().SetTrigger(true);
  for (const auto& [height, isMeant] : {std::pair{0.0f, true}, {15.0f, false}}) {  // that one is before the camera
    gate.transform->SetPosition({5, height, 3});
    game.Frames(2);
    champion->Legs().orders.clear();
    hand.Click(On({5.3f, height, 3}));
    ASSERT_EQ(champion->Legs().orders.size(), 1u) << height;
    EXPECT_EQ(Distance(champion->Legs().orders[0], {5, 0, 3}) < 0.05f, isMeant) << height;
    champion->transform->SetPosition({});
  }

  // The map may be for higher levels: the hero stays in the light, and has to come out of it again.
  gate.transform->SetPosition({5, 0, 3});
  champion->transform->SetPosition({5, 0, 2.9f});
  gate.OnTriggerEnter(champion->gameObject->AddComponent<engine::SphereCollider>());
  game.Frames(2);
  champion->Legs().orders.clear();
  hand.Click(On({5.3f, 0, 3}));
  ASSERT_EQ(champion->Legs().orders.size(), 1u);
  EXPECT_GT(Distance(champion->Legs().orders[0], {5, 0, 3}), 0.2f);
}

TEST_F(Clicking, WhoClicksOnTheFrameOfAGateGoesIn) {
  auto& gate = game.Spawn<WarpPortalEntity>("Gate");
  gate.transform->SetPosition({5, 0, 3});
  GameObject& frame = engine::CreateObject("Frame", gate.gameObject);
  frame.transform.SetLocalPosition({2, 1, 0});
  frame.AddComponent<engine::BoxCollider>().SetSize({1, 2, 1});
  game.Frames(2);
  hand.Click(On({7, 1, 3}));
  ASSERT_EQ(champion->Legs().orders.size(), 1u);
  EXPECT_LT(Distance(champion->Legs().orders[0], {5, 0, 3}), 0.05f);
}

TEST_F(Clicking, AStandingTargetIsWalkedToOnceForEachClick) {
  champion->Legs().isFree = false;  // it can't move
  MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
  game.Frames(5);
  for (const size_t clicks : {1u, 2u}) {
    hand.Click(On(boar.transform->Position()));
    game.Frames(20);
    EXPECT_EQ(champion->Legs().orders.size(), clicks);
  }
}

// By then the view may have moved on with the hero, or the foe may have.
TEST_F(Clicking, TheSecondOfTwoQuickClicksMeansWhatTheFirstMeant) {
  champion->Legs().isFree = false;
  MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
  game.Frames(5);
  const Vector2 place = On(boar.transform->Position());
  hand.Click(place);
  boar.transform->SetPosition({6, 0, 4});
  game.Frames(5);
  hand.Click(place);
  EXPECT_TRUE(controller->TargetEntity() == &boar);
  hand.Click(place);
  EXPECT_FALSE(controller->TargetEntity() == &boar) << "who runs by click after click isn't held by a foe on the way";
}

TEST_F(Clicking, ADoorThatIsDoubleClickedStaysOpen) {
  const auto& door = Build(MakeBuilding<DoorEntity>("Door"), {2, 0, 0});
  game.Frames(5);
  for (const bool isOpen : {true, false}) {
    for (int i = 0; i < 2; ++i) hand.Click(On({2, 0, 0})), game.Frames(5);
    EXPECT_EQ(door.IsOpen(), isOpen);
    game.Seconds(0.5);
  }
}

TEST_F(Clicking, AFriendIsWalkedToOnceNotFollowed) {
  const Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition({8, 0, 0});
  game.Frames(5);
  hand.Click(On(friendly.transform->Position()));
  game.Seconds(0.5);
  const Vector3 there = Here();
  EXPECT_GT(there.x, 3);
  friendly.transform->SetPosition({-9, 0, 0});
  game.Seconds(0.5);
  EXPECT_LT(Distance(Here(), there), 0.1f);
}

// The hero doesn't wait there either, or a monster that comes near would be struck as if it were in the way, and the
// horse mounted as soon as its rider leaves.
TEST_F(Clicking, WhatOthersTakeBeforeHimIsGivenUp) {
  champion->Legs().isFree = false;
  Fighter& rival = MakeHero("Rival");
  for (const bool isHorse : {false, true}) {
    champion->transform->SetPosition({});
    const Vector3 place{8, 0, 0};
    const Ref<BaseGameEntity> meant = isHorse ? static_cast<BaseGameEntity*>(&MakeHorse(place)) : &DropShell(place);
    game.Frames(5);
    hand.Click(On(place));
    game.Frames(2);
    ASSERT_EQ(controller->TargetEntity(), meant.Get());
    if (isHorse) EXPECT_TRUE(rival.EnterVehicle(static_cast<VehicleEntity*>(meant.Get()), 0));
    else engine::DestroyNow(*meant->gameObject);
    champion->transform->SetPosition({7, 0, 0});
    champion->SetLookRotation(Quaternion::LookRotation({1, 0, 0}));
    MonsterCharacterEntity& boar = MakeIdleMonster({7.9f, 0, 0});
    game.Seconds(1);
    rival.ExitVehicle();
    game.Seconds(0.5);
    EXPECT_EQ(champion->Fists().strikes, 0);
    EXPECT_FALSE(champion->PassengingVehicleEntity());
    engine::DestroyNow(*boar.gameObject);
  }
}

TEST_F(Clicking, ATradeThatIsAcceptedOnTheWayEndsTheWay) {
  champion->Legs().isFree = false;
  champion->gameObject->AddComponent<engine::SphereCollider>();
  Fighter& partner = MakeHero("Partner");
  partner.transform->SetPosition({1, 0, 1});
  game.Frames(5);
  partner.Dealing().CallServerSendDealingRequest(champion->ObjectId());
  hand.Click(On({12, 0, 0}));
  EXPECT_TRUE(controller->Destination());
  champion->Dealing().CallServerAcceptDealingRequest();
  game.Frames(3);
  EXPECT_TRUE(champion->Dealing().IsDealing());
  EXPECT_FALSE(controller->Destination());

  game.Shared<engine::Input>().SimulateAxis("Horizontal", 1);
  game.Frames(2);
  EXPECT_LT(Angle(champion->transform->Forward(), champion->Legs().way), 1) << "turns as it walks";
}

TEST_F(Clicking, WhoIsOnHisWayGoesOnAfterALongFrame) {
  champion->Legs().isFree = false;
  hand.Click(On({8, 0, 0}));
  game.Frame(5);
  EXPECT_TRUE(controller->Destination());
}

TEST_F(Clicking, WhereNoWayLeadsThePlayerIsTold) {
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  champion->Legs().isFree = false;
  champion->SetLookRotation(Quaternion::LookRotation({1, 0, 0}));
  MakeIdleMonster({0.9f, 0, 0}).SetIsImmune(true);
  DropShell({8, 0, 0});
  auto& tree = game.Spawn<HarvestableEntity>("Tree");
  tree.gameObject->AddComponent<engine::SphereCollider>();
  tree.transform->SetPosition({0, 0, 8});
  game.Frames(5);
  for (const Vector3& place : {Vector3(8, 0, 0), Vector3(0, 0, 8)}) {
    told.clear();
    hand.Click(On(place));
    game.Seconds(5);
    EXPECT_THAT(told, testing::ElementsAre(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR));
  }
}

TEST_F(Clicking, WhoHasATrunkBeforeHisBowGoesToWhereHisShotIsFree) {
  TakeBow(20);
  champion->Legs().isFree = false;
  GameObject& trunk = engine::CreateObject("Trunk");
  trunk.AddComponent<engine::CapsuleCollider>().SetHeight(6);
  MonsterCharacterEntity& boar = MakeMonster({.position = {10, 0, 0}});
  boar.gameObject->GetComponent<Paws>()->isFree = false;
  for (const Vector3& place : {Vector3(5, 0, 0.1f), Vector3(5, -3.1f, 0)}) {  // beside the line, or right below it
    trunk.transform.SetPosition(place);
    game.Frames(5);
    hand.Click(On(boar.transform->Position()));
    game.Seconds(0.3);
    EXPECT_EQ(champion->Fists().strikes, 0);
  }
  EXPECT_EQ(champion->Legs().orders.size(), 2) << "one for each click";
  champion->transform->SetPosition({0, 0, 4});
  game.Seconds(0.3);
  EXPECT_GT(champion->Fists().strikes, 0);
}

TEST_F(Clicking, ATrunkStopsArrowsThoughBlowsGoPastIt) {
  champion->Legs().isFree = false;
  DamageInfo& weapon = TakeBow(2);
  GameObject& trunk = engine::CreateObject("Trunk");
  auto& wood = trunk.AddComponent<engine::CapsuleCollider>();
  wood.SetHeight(6);
  wood.SetRadius(0.2f);
  trunk.transform.SetPosition({0.8f, 0, 0});
  MakeIdleMonster({1.5f, 0, 0});
  game.Frames(5);
  for (const DamageType type : {DamageType::Raycast, DamageType::Melee}) {
    weapon.damageType = type;
    hand.Click(On({1.5f, 0, 0}));
    game.Seconds(0.3);
    EXPECT_EQ(champion->Fists().strikes > 0, type == DamageType::Melee);
  }
}

TEST_F(Clicking, GoesRoundAWallAndSmashesItWhereNoWayLeadsRound) {
  champion->Legs().isFree = false;
  MonsterCharacterEntity& boar = MakeIdleMonster({1.5f, 0, 0});
  BuildingEntity& wall = Build(MakeBuilding<BuildingEntity>("Wall"), {0.7f, 0, 0});
  wall.gameObject->GetComponentInChildren<engine::BoxCollider>()->SetSize({0.2f, 6, 6});
  game.Frames(5);
  for (const bool isOwn : {true, false}) {
    wall.SetCreatorId(isOwn ? champion->Id() : "Stranger");
    hand.Click(On({1.5f, 0, 0}));
    game.Seconds(2);
    EXPECT_FALSE(champion->Legs().orders.empty());
    EXPECT_EQ(champion->Fists().strikes > 0, !isOwn);
  }
  EXPECT_EQ(controller->TargetEntity(), &boar);
}

TEST_F(Clicking, AKeyStrikesWhoeverShootsFromAfar) {
  champion->Legs().isFree = false;
  controller->wasdLockAttackTarget = true;
  MonsterCharacterEntity& goblin = MakeIdleMonster({controller->lockAttackTargetDistance + 4, 0, 0});
  game.Frames(5);
  Tap("Attack");
  game.Seconds(0.5);
  EXPECT_FALSE(controller->TargetEntity()) << "it is far away and after nobody";
  goblin.SetTargetEntity(champion);
  Tap("Attack");
  game.Seconds(0.5);
  EXPECT_EQ(controller->TargetEntity(), &goblin);
}

TEST_F(Clicking, TwoWeaponsTakeTurns) {
  auto& dagger = game.Make<WeaponItem>("Dagger");
  dagger.weaponType = &game.Make<WeaponType>("Daggers");
  GameInstance::AddItems({&dagger});
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(dagger), hands->leftHand = CharacterItem::Create(dagger);
  champion->SetEquipWeapons(hands);
  for (int i = 0; i < 4; ++i) {
    game.Seconds(0.5);
    Tap("Attack");
  }
  EXPECT_EQ(champion->Fists().strikes, 4);
  EXPECT_EQ(champion->Fists().left, 2);
}

TEST_F(Clicking, BlowsAndSkillsTurnToTheNearestFoeInReach) {
  auto& bolt = game.Make<Skill>("Bolt");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo.hitDistance = 2;
  Learn(bolt);
  MonsterCharacterEntity& boar = MakeIdleMonster({});
  for (const float aside : {-1.0f, 1.0f}) {
    boar.transform->SetPosition({aside, 0, 0});
    game.Frames(10);
    if (aside < 0) Tap("Attack");
    else controller->UseHotkey(HotkeyType::Skill, "Bolt", {});
    game.Frames(5);
    EXPECT_GT(champion->transform->Forward().x * aside, 0.9f) << aside;
  }
}

TEST_F(Clicking, AKeyPressedOnTheRunStrikesAFoeThatComesIntoReachRightAfterIt) {
  champion->Legs().isFree = false;
  controller->wasdLockAttackTarget = true;
  MonsterCharacterEntity& boar = MakeIdleMonster({8, 0, 0});
  game.Frames(5);
  game.Shared<engine::Input>().SimulateAxis("Horizontal", 1);
  game.Frames(2);
  Tap("Attack");
  EXPECT_EQ(champion->Fists().strikes, 0);
  boar.transform->SetPosition(Here() + Vector3{1, 0, 0});
  game.Frames(3);
  EXPECT_GT(champion->Fists().strikes, 0);
}

TEST_F(Clicking, AFoeThatComesOutOfASafeAreaIsStruckWithoutAnotherPress) {
  auto& bolt = game.Make<Skill>("Bolt");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo.hitDistance = 2;
  Learn(bolt);
  controller->wasdLockAttackTarget = true;
  MakeIdleMonster({5, 0, 0});
  const std::function<void()> presses[] = {[&] { hand.Click(On({5, 0, 0})); }, [&] { Tap("Attack"); },
                                           [&] { controller->UseHotkey(HotkeyType::Skill, "Bolt", {}); }};
  for (size_t i = 0; i < std::size(presses); ++i) {
    GameObject& village = engine::CreateObject("Village");
    village.transform.SetPosition({6, 0, 0});
    auto& area = village.AddComponent<engine::BoxCollider>();
    area.SetSize({4, 4, 4});
    area.SetTrigger(true);
    village.AddComponent<SafeArea>();
    champion->transform->SetPosition({});
    game.Seconds(0.5);
    const auto attacks = [&] { return champion->Fists().strikes + std::ssize(champion->Mind().cast); };
    const auto before = attacks();
    presses[i]();
    game.Seconds(1);
    EXPECT_EQ(attacks(), before) << i;
    engine::DestroyNow(village);
    game.Seconds(1);
    EXPECT_GT(attacks(), before) << i;
    controller->ClearTarget(false);
  }
  EXPECT_EQ(champion->Mind().cast.size(), 1);
}

// The target stands behind another monster that blocks the way. The hero fights that one first instead of running
// against it.
TEST_F(Clicking, WhoeverBarsTheWayIsStruckFirst) {
  auto& bolt = game.Make<Skill>("Bolt");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo.hitDistance = 3;
  Learn(bolt);
  controller->wasdLockAttackTarget = true;
  champion->Legs().isFree = false;
  champion->SetLookRotation(Quaternion::LookRotation({1, 0, 0}));
  const auto place = [&](float x) -> MonsterCharacterEntity& {
    MonsterCharacterEntity& boar = MakeMonster({.position = {x, 0, 0}});
    boar.gameObject->GetComponent<Paws>()->isFree = false;
    return boar;
  };
  place(-0.9f);  // isn't in the way
  MonsterCharacterEntity &barrier = place(1), &meant = place(9);
  game.Frames(5);
  const auto target = [&] { return controller->TargetEntity(); };
  hand.Click(On(meant.transform->Position()));
  game.Seconds(0.3);
  EXPECT_EQ(target(), &meant);
  EXPECT_EQ(champion->Fists().strikes, 0);
  game.Seconds(0.5);
  EXPECT_EQ(target(), &barrier);
  EXPECT_GT(champion->Fists().strikes, 0);

  controller->SetTarget(&meant, PlayerCharacterController::TargetActionType::Attack, false);
  controller->UseHotkey(HotkeyType::Skill, "Bolt", {});
  game.Seconds(0.8);
  EXPECT_THAT(champion->Mind().cast, testing::ElementsAre(barrier.ObjectId()));
  barrier.SetCurrentHp(0);
  game.Frames(3);
  EXPECT_EQ(target(), &meant) << "then he goes on";

  hand.Click(On({5, 0, -5}));
  game.Seconds(1);
  EXPECT_FALSE(target()) << "nobody else is in his way";
}

TEST_F(Clicking, WhoHoldsNoToolForATreeIsToldSoOnceWhenHeIsThere) {
  int told = 0;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys) { ++told; });
  auto& axe = game.Make<WeaponItem>("Axe");
  axe.weaponType = &game.Make<WeaponType>("Axes");
  axe.weaponType->damageInfo.hitDistance = 2;
  GameInstance::AddItems({&axe});
  auto& wood = game.Make<Harvestable>("Wood");
  wood.harvestEffectivenesses = {{axe.weaponType, 1, {}}};
  auto& tree = game.Spawn<HarvestableEntity>("Tree");
  tree.harvestable = &wood;
  tree.gameObject->AddComponent<engine::SphereCollider>();
  tree.transform->SetPosition({6, 0, 0});
  game.Frames(5);
  hand.Click(On({6, 0, 0}));
  game.Seconds(3);
  EXPECT_EQ(told, 1);
  EXPECT_GT(Here().x, 3) << "the tree may only have stood in the way";
  EXPECT_EQ(windows->target.Get(), &tree) << "its name says what it takes";
  EXPECT_EQ(champion->Fists().strikes, 0);

  hand.Click(On({6, 0, 0}));
  game.Seconds(3);
  EXPECT_GT(Here().x, 5.5f) << "from there, the ground behind it is meant";
  EXPECT_EQ(told, 2);
  tree.transform->SetPosition({6, 2, 0});
  MonsterCharacterEntity& boar = MakeIdleMonster({6, 0, 0});
  hand.Click(On({6, 0, 0}));
  game.Seconds(1);
  EXPECT_EQ(controller->TargetEntity(), &boar) << "or the foe there";
  engine::DestroyNow(*boar.gameObject);
  tree.transform->SetPosition({6, 0, 0});
  const int strikes = champion->Fists().strikes;

  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(axe);
  champion->SetEquipWeapons(hands);
  hand.Click(On({6, 0, 0}));
  game.Seconds(2);
  EXPECT_GT(champion->Fists().strikes, strikes);
  hand.Click(On({-5, 0, 3}));
  game.Seconds(1);
  EXPECT_EQ(told, 2) << "the ground needs no tool";
}

TEST_F(Clicking, APressThatLastsOnABuildingShowsWhatCanBeDoneWithIt) {
  const auto& door = Build(MakeBuilding<DoorEntity>("Door"), {5, 0, 0});
  game.Frames(5);
  hand.MoveTo(On({5, 0, 0}));
  hand.Press();
  game.Seconds(0.8);
  EXPECT_EQ(windows->options, 0);
  game.Seconds(0.5);
  hand.Release();
  EXPECT_GT(windows->options, 0);
  EXPECT_EQ(controller->TargetBuildingEntity(), &door);
  EXPECT_LE(Distance(Here(), door.Position()), game.instance.conversationDistance);
}

TEST_F(Clicking, AfterALongPressOnABuildingTapsCountAgain) {
  game.Shared<engine::Input>().platform = engine::Platform::Mobile;
  Build(MakeBuilding<DoorEntity>("Door"), {2, 0, 0});
  game.Frames(5);
  for (const auto& [place, seconds] : {std::pair(Vector3(2, 0, 0), 1.5), {Vector3(-5, 0, 3), 0.1}}) {
    hand.Finger(1, engine::TouchPhase::Began, On(place));
    game.Seconds(seconds);
    hand.Finger(1, engine::TouchPhase::Ended, On(place));
  }
  EXPECT_GT(windows->options, 0);
  EXPECT_LT(Here().x, -4);
}

TEST_F(Clicking, AWindowThatClosesUnderAPressOpensNothingBehindIt) {
  Build(MakeBuilding<DoorEntity>("Door"), {5, 0, 0});
  game.Frames(5);
  hand.MoveTo(On({5, 0, 0}));
  windows->isUnderPointer = true;
  hand.Press();
  game.Seconds(0.5);
  windows->isUnderPointer = false;
  game.Seconds(2);
  hand.Release();
  game.Seconds(1);
  EXPECT_EQ(windows->options, 0);
}

// As the talk does that a player answers twice: what opens then would be closed by the hero's steps.
TEST_F(Clicking, TheSecondClickOnAButtonThatIsGoneSendsNobodyThere) {
  champion->Legs().isFree = false;
  GameObject& canvas = engine::CreateObject("Canvas");
  canvas.AddComponent<engine::Canvas>();
  GameObject& button = engine::CreateObject("Answer", &canvas);
  button.AddComponent<engine::Image>().Rectangle().SetSize({50, 50});
  button.AddComponent<engine::Button>().onClick.Add(champion, [&] { button.SetActive(false); });
  const Vector2 there = On({5, 0, 3});
  button.transform.SetPosition(there);
  game.Frames(2);
  hand.MoveTo(there);
  windows->isUnderPointer = true;
  hand.Click(there);
  EXPECT_FALSE(button.IsActive());
  windows->isUnderPointer = false;
  game.Seconds(0.1);
  hand.Click(there);
  EXPECT_TRUE(champion->Legs().orders.empty());
  game.Seconds(0.5);
  hand.Click(there);
  EXPECT_EQ(champion->Legs().orders.size(), 1);
}

TEST_F(Clicking, WhoStandsBeforeAGateKeepsNobodyOut) {
  Fighter& idle = MakeHero("Idle");
  idle.transform->SetPosition({1, 0, 0});
  const auto& gate = Build(MakeBuilding<DoorEntity>("Gate"), {2, 0, 0});
  game.Frames(10);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &gate);
  hand.Click(On({1, 0, 0}));
  game.Frames(10);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &idle) << "he has been clicked";
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &gate) << "he has been spoken to";
  engine::Destroy(*gate.gameObject);
  game.Frames(3);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &idle) << "nothing else is there";
}

TEST_F(Clicking, AmongFriendsTheOneWhoWasClickedIsSpokenTo) {
  Fighter &near = MakeHero("Near"), &meant = MakeHero("Meant");
  near.transform->SetPosition({1, 0, 0});
  meant.transform->SetPosition({0, 0, 2});
  game.Frames(10);
  Tap("Activate");  // one of them was spoken to already
  EXPECT_EQ(controller->SelectedEntity(), &near);
  hand.Click(On({0, 0, 2}));
  game.Frames(10);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &meant);
  controller->ClearTarget(false);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &near);
}

TEST_F(Clicking, WhoSpeaksToSomebodyOnHisWayStopsForTheTalkAndADoorHoldsNobodyUp) {
  champion->Legs().isFree = false;
  Build(MakeBuilding<DoorEntity>("Gate"), {2, 0, 0});
  for (const bool hasSmith : {false, true}) {
    if (hasSmith) game.Spawn<NpcEntity>("Smith").gameObject->AddComponent<engine::SphereCollider>();
    game.Frames(10);
    hand.Click(On({0, 0, 9}));
    ASSERT_TRUE(controller->Destination());
    const int stops = champion->Legs().stops;
    Tap("Activate");
    EXPECT_EQ(!controller->Destination(), hasSmith);
    EXPECT_EQ(champion->Legs().stops > stops, hasSmith);
  }
}

TEST_F(Clicking, AStepEndsTheTalk) {
  for (const bool byKey : {false, true}) {
    windows->isTalking = true;
    if (byKey) game.Shared<engine::Input>().SimulateAxis("Vertical", 1);
    else hand.Click(On({0, 0, 6}));
    game.Frames(2);
    EXPECT_FALSE(windows->isTalking) << byKey;
  }
}

// While a question is open, keys must not open a talk or the chat behind it.
TEST_F(Clicking, NoKeyOpensAnythingBehindAQuestion) {
  const auto& gate = Build(MakeBuilding<DoorEntity>("Gate"), {2, 0, 0});
  game.Frames(10);
  engine::GameObject& question = engine::CreateObject("Question");
  question.AddComponent<engine::Modal>();
  Tap("Activate");
  EXPECT_FALSE(controller->SelectedEntity());
  question.SetActive(false);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &gate);
}

TEST_F(Clicking, ARiderKeepsNobodyFromWhatIsBehindHim) {
  VehicleEntity &ridden = MakeHorse({0.5f, 0, 0}), &free = MakeHorse({1, 0, 0});
  EXPECT_TRUE(MakeHero("Rider").EnterVehicle(&ridden, 0));
  game.Frames(10);
  Tap("Activate");
  game.Frames(5);
  EXPECT_EQ(champion->PassengingVehicleEntity(), &free);
}

TEST_F(Clicking, WhatIsAskedForInTheMiddleOfABlowIsDoneAfterIt) {
  auto& door = Build(MakeBuilding<DoorEntity>("Door"), {2, 0, 0});
  for (const float distance : {0.2f, 0.4f}) DropShell({distance, 0, 0});
  game.Frames(10);
  champion->animActionType = AnimActionType::AttackRightHand;
  Press("PickUpItem");
  Tap("Activate");
  game.Seconds(1);
  Release("PickUpItem");
  EXPECT_EQ(Shells(), 0);
  EXPECT_FALSE(door.IsOpen());
  champion->animActionType = AnimActionType::None;
  game.Frames(10);
  EXPECT_EQ(Shells(), 2);
  EXPECT_TRUE(door.IsOpen());

  door.SetCreatorId(champion->Id());
  door.lockable = controller->pointClickSetTargetImmediately = true;
  champion->animActionType = AnimActionType::AttackRightHand;
  controller->SetTarget(&door, {}, false);
  controller->LockBuilding();  // in its menu
  controller->SetTarget(&door, {}, false);
  controller->ActivateBuilding();
  game.Seconds(1);
  EXPECT_TRUE(door.IsOpen() && !door.IsLocked());
  champion->animActionType = AnimActionType::None;
  game.Frames(10);
  EXPECT_TRUE(!door.IsOpen() && door.IsLocked());
}

TEST_F(Clicking, OneKeyGoesRoundTheEnemies) {
  static_cast<MapInfo*>(BaseGameNetworkManager::CurrentMapInfo())->pvpMode = MapInfo::PvpMode::Pvp;
  Fighter& rival = MakeHero("Rival");
  rival.transform->SetPosition({6, 0, 0});
  std::vector<BaseCharacterEntity*> foes;
  for (const float distance : {3.0f, 4.0f, 5.0f}) foes.push_back(&MakeIdleMonster({distance, 0, 0}));
  foes.push_back(&rival);
  controller->pointClickSetTargetImmediately = false;
  game.Frames(10);
  for (const size_t next : {0u, 1u, 2u, 3u, 0u}) {
    Tap("FindEnemy");
    EXPECT_EQ(controller->SelectedEntity(), foes[next]) << next;
    EXPECT_FALSE(controller->TargetEntity());
  }
  Tap("FindEnemy");
  foes.push_back(&MakeIdleMonster({2, 0, 0}));
  engine::DestroyNow(*foes[1]->gameObject);
  game.Frames(10);
  Tap("FindEnemy");
  EXPECT_EQ(controller->SelectedEntity(), foes[4]) << "after a fight the nearest is meant";
  foes[4]->SetCurrentHp(0);
  Tap("FindEnemy");
  EXPECT_EQ(controller->SelectedEntity(), foes[0]) << "the fallen one still lies there";
  foes[2]->transform->SetPosition({1, 0, 0});
  game.Frames(5);
  Tap("FindEnemy");
  EXPECT_EQ(controller->SelectedEntity(), &rival) << "another one, though one has come nearer";
}

TEST_F(Clicking, AKeyThatIsUpAgainBeforeTheFrameEndsStrikesToo) {
  GameObject& object = engine::CreateObject("Keys");
  object.SetActive(false);
  object.AddComponent<InputSettingManager>().settings = {{"Attack", engine::KeyCode::F}};
  object.SetActive(true);
  auto& input = game.Shared<engine::Input>();
  input.Feed(engine::KeyPressed{engine::KeyCode::F});
  input.Feed(engine::KeyReleased{engine::KeyCode::F});
  game.Frames(3);
  EXPECT_EQ(champion->Fists().strikes, 1);
}

TEST_F(Clicking, ASkillOfAHotkeyGoesAfterItsTarget) {
  auto &bolt = game.Make<Skill>("Bolt"), &blessing = game.Make<Skill>("Blessing");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo.hitDistance = 3;
  blessing.skillBuffType = Skill::SkillBuffType::BuffToTarget;
  blessing.buffDistance.baseAmount = 5;
  Learn(bolt), Learn(blessing);
  controller->controllerMode = PlayerCharacterControllerMode::PointClick;
  game.Seconds(0.2);
  const auto cast = [&](const char* skill) {
    champion->Mind().cast.clear();
    controller->UseHotkey(HotkeyType::Skill, skill, {});
    game.Seconds(0.5);
    return champion->Mind().cast;
  };
  EXPECT_THAT(cast("Unknown"), testing::IsEmpty());
  UITextKeys told{};
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told = why; });
  EXPECT_THAT(cast("Blessing"), testing::IsEmpty()) << "nobody is chosen";
  EXPECT_EQ(told, UITextKeys::UI_ERROR_NO_SKILL_TARGET);
  EXPECT_FALSE(controller->QueueUsingSkill().skill);
  EXPECT_THAT(cast("Bolt"), testing::ElementsAre(0)) << "nobody is there";

  const MonsterCharacterEntity& boar = MakeMonster({.position = {8, 0, 0}});
  game.Frames(5);
  const int strikes = champion->Fists().strikes;
  EXPECT_THAT(cast("Bolt"), testing::ElementsAre(boar.ObjectId()));
  EXPECT_GT(Here().x, 4);
  EXPECT_GT(champion->Fists().strikes, strikes) << "and goes on with his weapon";

  Learn(game.Make<SimpleAreaAttackSkill>("Hail"));
  controller->UseHotkey(HotkeyType::Skill, "Hail", AimPosition::CreatePosition({-5, 0, 0}));
  game.Seconds(0.5);
  EXPECT_LT(champion->transform->Forward().x, -0.9f) << "the hero faces the place that it is aimed at";
}

TEST_F(Clicking, ASkillStrikesAFoeInReachAlsoWhileAKeyWalksAndGoesAfterNone) {
  auto& bolt = game.Make<Skill>("Bolt");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo.hitDistance = 3;
  Learn(bolt);
  controller->wasdLockAttackTarget = true;
  game.Seconds(0.2);
  struct Case {
    const char* foe;
    float away;
    bool isImmune, isStruck;
  };
  for (const auto& [foe, away, isImmune, isStruck] : {Case{"in reach, but not to be hurt", 1, true, false},
                                                      {"out of reach", 8, false, false},
                                                      {"nearer than the selected one", 2, false, true}}) {
    MakeIdleMonster({away, 0, 0}).SetIsImmune(isImmune);
    game.Shared<engine::Input>().SimulateAxis("Horizontal", 1);
    game.Frames(5);
    const int stops = champion->Legs().stops;
    controller->UseHotkey(HotkeyType::Skill, "Bolt", {});
    game.Frames(5);
    EXPECT_EQ(champion->Mind().cast.size(), isStruck) << foe;
    EXPECT_FALSE(controller->QueueUsingSkill().skill) << foe;
    EXPECT_EQ(champion->Legs().stops, stops) << foe;
    game.Shared<engine::Input>().SimulateAxis("Horizontal", 0);
    game.Seconds(0.5);
    EXPECT_LT(Here().x, 1) << foe;
  }
}

TEST_F(Clicking, ASongOnTheWayKeepsNobodyFromHisTalkAndNoKeyForEnemiesBeginsAFightAfterIt) {
  auto& song = game.Make<Skill>("Song");
  song.skillBuffType = Skill::SkillBuffType::BuffToUser;
  Learn(song);
  champion->Legs().isFree = false;
  auto& smith = game.Spawn<NpcEntity>("Smith");
  smith.gameObject->AddComponent<engine::SphereCollider>();
  smith.transform->SetPosition({8, 0, 0});
  const MonsterCharacterEntity& boar = MakeIdleMonster({6, 0, 4});
  game.Seconds(0.2);
  hand.Click(On({8, 0, 0}));
  controller->UseHotkey(HotkeyType::Skill, "Song", {});
  game.Frames(10);
  ASSERT_EQ(champion->Mind().cast.size(), 1);
  champion->transform->SetPosition({6, 0, 0});
  game.Frames(10);
  EXPECT_EQ(champion->NpcAction().person, &smith);

  champion->Legs().orders.clear();
  Tap("FindEnemy");
  game.Seconds(0.5);
  EXPECT_EQ(controller->SelectedEntity(), &boar);
  EXPECT_TRUE(champion->Legs().orders.empty());
}

TEST_F(Clicking, ASkillIsNotWastedWhereNobodyFights) {
  auto& bolt = game.Make<Skill>("Bolt");
  bolt.skillAttackType = Skill::SkillAttackType::Normal;
  bolt.damageInfo.hitDistance = 20;
  Learn(bolt);
  controller->controllerMode = PlayerCharacterControllerMode::PointClick;
  champion->Legs().isFree = false;
  hand.Click(On({0, 0, 9}));
  controller->UseHotkey(HotkeyType::Skill, "Bolt", {});
  for (int frames = 0; frames < 5; ++frames) {
    champion->StandInSafeArea();
    game.Frame();
  }
  EXPECT_TRUE(controller->Destination()) << "he walks on";
  EXPECT_FALSE(controller->QueueUsingSkill().skill);
  champion->Legs().isFree = true;
  const MonsterCharacterEntity& boar = MakeMonster({.position = {9, 0, 0}});
  // Metres: of each frame, up to the border, and that the server may have the hero further back.
  constexpr float STEP = 0.08f, VILLAGE = 4, BEHIND = 0.3f;
  champion->Legs().isFree = false;
  game.Seconds(0.2);
  controller->UseHotkey(HotkeyType::Skill, "Bolt", {});
  for (int frames = 0; frames < 200 && champion->Mind().cast.empty(); ++frames) {
    if (Here().x < VILLAGE) champion->StandInSafeArea();
    game.Frame();
    if (!champion->Legs().orders.empty()) champion->transform->SetPosition(Here() + Vector3{STEP, 0, 0});
  }
  EXPECT_THAT(champion->Mind().cast, testing::ElementsAre(boar.ObjectId()));
  EXPECT_GE(Here().x, VILLAGE + BEHIND);
}

TEST_F(Clicking, WhoHealsAmongFoesMeansHimselfAndStaysWhereHeIs) {
  auto& mending = game.Make<Skill>("Mending");
  mending.skillBuffType = Skill::SkillBuffType::BuffToTarget;
  mending.buffDistance.baseAmount = 2;
  mending.buff.recoveryHp.baseAmount = 5;
  Learn(mending);
  game.Seconds(0.2);
  const auto cast = [&] {
    champion->Mind().cast.clear();
    controller->UseHotkey(HotkeyType::Skill, "Mending", {});
    game.Seconds(0.5);
    return champion->Mind().cast.size();
  };
  EXPECT_EQ(cast(), 1) << "nobody is chosen";
  controller->SetTarget(&MakeMonster({.position = {8, 0, 0}}), PlayerCharacterController::TargetActionType::Attack,
                        false);
  EXPECT_EQ(cast(), 1);
  EXPECT_LT(Here().x, 1);

  // A friend who needs it more is helped without being chosen, and the foe stays the foe.
  Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition({1, 0, 0});
  for (Fighter* one : {static_cast<Fighter*>(champion), &friendly}) one->SetPartyId(7);
  friendly.SetCurrentHp(30);
  game.Seconds(0.2);
  EXPECT_EQ(cast(), 1);
  EXPECT_EQ(champion->Mind().cast.front(), friendly.ObjectId());
  champion->SetCurrentHp(20);
  EXPECT_EQ(cast(), 1);
  EXPECT_NE(champion->Mind().cast.front(), friendly.ObjectId());
  EXPECT_NE(controller->SelectedEntity(), &friendly);

  friendly.SetPartyId(0);
  friendly.SetCurrentHp(10);
  EXPECT_EQ(cast(), 1);
  EXPECT_NE(champion->Mind().cast.front(), friendly.ObjectId()) << "a stranger";
}

TEST_F(Clicking, WhoCallsACompanionAmidAFightFightsOn) {
  MonsterCharacterEntity& boar = MakeIdleMonster({1, 0, 0});
  auto& call = game.Make<Skill>("Call");
  call.summon.monsterEntity = &boar;
  Learn(call);
  game.Frames(10);
  hand.Click(On({1, 0, 0}));
  game.Seconds(0.5);
  controller->UseHotkey(HotkeyType::Skill, "Call", {});
  game.Seconds(0.5);
  ASSERT_EQ(champion->Mind().cast.size(), 1);
  const int strikes = champion->Fists().strikes;
  game.Seconds(0.5);
  EXPECT_GT(champion->Fists().strikes, strikes);
}

TEST_F(Clicking, WhoIsBlessedIsNotFollowedAroundAfterIt) {
  auto& blessing = game.Make<Skill>("Blessing");
  blessing.skillBuffType = Skill::SkillBuffType::BuffToTarget;
  blessing.buffDistance.baseAmount = 5;
  Learn(blessing);
  controller->wasdLockAttackTarget = true;
  Build(MakeBuilding<DoorEntity>("Door"), {2, 0, 0});
  Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition({0, 0, 2});
  game.Frames(10);
  hand.Click(On({2, 0, 0}));  // something else was used before
  game.Frames(5);
  controller->Select(friendly);
  controller->UseHotkey(HotkeyType::Skill, "Blessing", {});
  game.Seconds(0.5);
  EXPECT_THAT(champion->Mind().cast, testing::ElementsAre(friendly.ObjectId()));
  friendly.transform->SetPosition({0, 0, 12});
  game.Seconds(0.5);
  EXPECT_LT(Here().z, 3);
}

TEST_F(Clicking, WhoWakesTheFallenMeansTheNearestOfThem) {
  auto& waking = game.Make<SimpleResurrectionSkill>("Waking");
  waking.buffDistance.baseAmount = 3;
  Learn(waking);
  Fighter& friendly = MakeHero("Friend");
  friendly.transform->SetPosition({2, 0, 0});
  controller->SetTarget(&MakeMonster({.position = {8, 0, 0}}), PlayerCharacterController::TargetActionType::Attack,
                        false);
  const auto cast = [&] {
    champion->Mind().cast.clear();
    controller->UseHotkey(HotkeyType::Skill, "Waking", {});
    game.Seconds(0.5);
    return champion->Mind().cast;
  };
  EXPECT_THAT(cast(), testing::IsEmpty()) << "everybody is well";
  EXPECT_LT(Here().x, 1) << "nor is he sent to his foe";
  friendly.SetCurrentHp(0);
  EXPECT_THAT(cast(), testing::ElementsAre(friendly.ObjectId()));

  controller->wasdLockAttackTarget = true;
  for (int clicks = 0; clicks < 2; ++clicks) hand.Click(On({2, 0, 0}));
  hand.Click(On({0, 0, 1}));
  game.Seconds(0.5);
  const int meetings = windows->meetings;
  EXPECT_THAT(cast(), testing::ElementsAre(friendly.ObjectId()));
  EXPECT_EQ(windows->meetings, meetings) << "whose menu stays shut";
}

TEST_F(Clicking, AFriendWhoHasBeenWokenLeavesTheDoorToTheNextPress) {
  auto& waking = game.Make<SimpleResurrectionSkill>("Waking");
  waking.buffDistance.baseAmount = 3;
  Learn(waking);
  controller->wasdLockAttackTarget = true;
  const auto& door = Build(MakeBuilding<DoorEntity>("Door"), {2, 0, 0});
  Fighter& fallen = MakeHero("Fallen");
  fallen.transform->SetPosition({0, 0, 1});
  game.Frames(10);
  fallen.SetCurrentHp(0);
  controller->UseHotkey(HotkeyType::Skill, "Waking", {});
  game.Seconds(0.5);
  ASSERT_THAT(champion->Mind().cast, testing::ElementsAre(fallen.ObjectId()));
  fallen.SetCurrentHp(50);
  ASSERT_EQ(controller->SelectedEntity(), &fallen);
  Tap("Activate");
  EXPECT_EQ(controller->SelectedEntity(), &door);
  EXPECT_EQ(windows->meetings, 0);
}

TEST_F(Clicking, WhoHasTravelledDoesNotRunBackToHisFoe) {
  const MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
  game.Frames(5);
  for (int i = 0; i < 2; ++i) hand.Click(On(boar.transform->Position()));
  game.Frames(2);
  EXPECT_TRUE(controller->TargetEntity());
  champion->Teleport({-15, 0, 0}, {});
  game.Seconds(1);
  EXPECT_FALSE(controller->SelectedEntity());
  EXPECT_LT(Here().x, -14);

  champion->animActionType = AnimActionType::SkillRightHand;  // a skill that leads home
  hand.Click(On({-12, 0, 6}));
  champion->Teleport({15, 0, 0}, {});
  game.Frames(2);
  champion->animActionType = AnimActionType::None;
  game.Seconds(1);
  EXPECT_GT(Here().x, 14) << "nor to where he was sent meanwhile";

  hand.MoveTo(On({12, 0, 6}));
  hand.Press();
  champion->Teleport({-15, 0, 0}, {});
  game.Frames(2);
  hand.Release();
  game.Seconds(1);
  EXPECT_LT(Here().x, -14) << "nor there by a click that began before";
}

TEST_F(Clicking, TheDeadHaveNoPlans) {
  hand.MoveTo(On({4, 0, 0}));
  controller->UpdateBuildAimControls({}, &MakeBuilding<BuildingEntity>("Wall"));
  game.Frames(5);
  controller->ShowConstructBuildingDialog();
  ASSERT_TRUE(windows->isAsking);
  controller->SetTarget(champion, PlayerCharacterController::TargetActionType::Activate, false);
  ASSERT_TRUE(controller->ConstructingBuildingEntity());
  champion->SetCurrentHp(0);
  game.Frames(2);
  EXPECT_FALSE(controller->ConstructingBuildingEntity());
  EXPECT_FALSE(windows->isAsking);
  EXPECT_FALSE(windows->target);
  EXPECT_FALSE(controller->SelectedEntity()) << "or he would run back there";
}

// ---------------------------------------------------------------- drinking

// The keys of the bar are those of the answers in a talk, too.
TEST_F(Clicking, NoKeyWastesADrinkOnWhoNeedsNone) {
  auto& potion = game.Make<PotionItem>("Potion");
  potion.buff.recoveryHp.baseAmount = 10;
  potion.maxStack = 9;
  GameInstance::AddItems({&potion});
  champion->NonEquipItems().Add(CharacterItem::Create(potion, 1, 5));
  const auto left = [&](const std::string& id, int32_t missingHp) {
    game.Seconds(1);
    champion->SetCurrentHp(champion->MaxHp() - missingHp);
    controller->UseHotkey(HotkeyType::Item, id, {});
    game.Seconds(1);
    return CharacterDataExtension::CountNonEquipItems(*champion, potion.DataId());
  };
  EXPECT_EQ(left("Potion", 0), 5);
  EXPECT_EQ(left(champion->NonEquipItems()[0]->id, 0), 4) << "he chose it in his bag";
  EXPECT_EQ(left("Potion", 5), 3);
  potion.buff.duration.baseAmount = 10;  // it may do more than restore health
  EXPECT_EQ(left("Potion", 0), 2);
  potion.buff.duration.baseAmount = potion.buff.recoveryHp.baseAmount = 0;
  potion.buff.recoveryMp.baseAmount = 10;
  EXPECT_EQ(left("Potion", 0), 2) << "no mana is missing";
}

// ---------------------------------------------------------------- building

TEST_F(Clicking, ABuildingIsMadeFromTheItemThatWasChosenWhereverThatLiesNow) {
  CharacterItemList& bag = champion->NonEquipItems();
  for (const char* name : {"Wall", "Tower"}) {
    auto& item = game.Make<BuildingItem>(name);
    item.buildingEntity = &MakeBuilding<BuildingEntity>(name);
    GameInstance::AddItems({&item});
    bag.Add(CharacterItem::Create(item));
    bag[bag.Count() - 1]->id = name;
  }
  const auto* tower = engine::Cast<BuildingItem>(bag[1]->GetItem());
  hand.MoveTo(On({4, 0, 0}));
  controller->UpdateBuildAimControls({}, engine::Cast<BuildingItem>(bag[0]->GetItem())->buildingEntity);
  controller->UpdateBuildAimControls({}, tower->buildingEntity);
  EXPECT_EQ(controller->ConstructingBuildingEntity()->EntityId(), tower->buildingEntity->EntityId());
  game.Frames(5);
  controller->UseHotkey(HotkeyType::Item, "Tower", {});
  EXPECT_EQ(windows->asked, 1);
  const CharacterItemPtr chosen = bag[1];  // the bag is sorted while the question is open
  bag.RemoveAt(1);
  bag.Insert(0, chosen);
  controller->ConfirmBuild();
  game.Frames(5);
  ASSERT_EQ(bag.Count(), 1);
  EXPECT_EQ(bag[0]->id, "Wall");
  EXPECT_FALSE(controller->ConstructingBuildingEntity());
}

// Behind a slow line, the last piece of a stack is taken out of the bag while the next one is held.
TEST_F(Clicking, WallsAreBuiltOnFromTheNextStack) {
  auto& item = game.Make<BuildingItem>("Wall");
  item.buildingEntity = &MakeBuilding<BuildingEntity>("Wall");
  item.maxStack = 3;
  GameInstance::AddItems({&item});
  CharacterItemList& bag = champion->NonEquipItems();
  for (const int16_t amount : {1, 3}) bag.Add(CharacterItem::Create(item, 1, amount));
  hand.MoveTo(On({4, 0, 0}));
  controller->UpdateBuildAimControls({}, item.buildingEntity);
  game.Frames(5);
  controller->UseHotkey(HotkeyType::Item, "Wall", {});
  bag.RemoveAt(0);
  controller->ConfirmBuild();
  game.Frames(5);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(*champion, item.DataId()), 2);
}

TEST_F(Clicking, WhoCantBuildThereIsToldWhy) {
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  const Ref<BuildingEntity> wall = &MakeBuilding<BuildingEntity>("Wall");
  for (const bool isFar : {true, false}) {
    wall->canBuildOnAnySurface = isFar;
    hand.MoveTo(On({isFar ? wall->buildDistance + 2 : 2, 0, 2}));
    controller->UpdateBuildAimControls({}, wall);
    controller->ShowConstructBuildingDialog();
    EXPECT_FALSE(controller->ConstructingBuildingEntity());
    game.Seconds(1.5);
  }
  wall->canBuildOnAnySurface = true;
  for (const Vector3& pointed : {Vector3(2, 0, 2), Vector3(0, 0, 80)}) {  // can't be built there: the preview stays
    hand.MoveTo(On(pointed));
    controller->UpdateBuildAimControls({}, wall);
  }
  controller->ShowConstructBuildingDialog();
  game.Seconds(1.5);
  EXPECT_EQ(windows->asked, 0);
  EXPECT_EQ(told, (std::vector{UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR, UITextKeys::UI_ERROR_NEEDS_OWN_BUILDING,
                               UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR}));
}

TEST_F(Clicking, WhoeverWalksByIsWaitedFor) {
  auto& item = game.Make<BuildingItem>("Wall");
  item.buildingEntity = &MakeBuilding<BuildingEntity>("Wall");
  GameInstance::AddItems({&item});
  champion->NonEquipItems().Add(CharacterItem::Create(item));
  MonsterCharacterEntity& boar = MakeMonster({.position = {4, 0, 0}});
  boar.gameObject->GetComponent<Paws>()->isFree = false;
  hand.MoveTo(On({4, 0, 0}));
  controller->UpdateBuildAimControls({}, item.buildingEntity);
  game.Frames(5);
  ASSERT_FALSE(controller->ConstructingBuildingEntity()->CanBuild());
  controller->UseHotkey(HotkeyType::Item, "Wall", {});
  EXPECT_EQ(windows->asked, 1);
  controller->ConfirmBuild();
  ASSERT_TRUE(controller->ConstructingBuildingEntity()) << "it is still in the way";
  for (const Vector3& elsewhere : {Vector3(2, 0, 3), Vector3(4, 0, 0)}) {
    hand.Click(On(elsewhere));
    EXPECT_LT(Distance(controller->ConstructingBuildingEntity()->Position(), elsewhere), 0.5f) << "it can be moved";
  }
  boar.Teleport({9, 0, 9}, {});
  hand.Click(On({0, 0, 80}));  // which is out of reach
  game.Frames(5);
  controller->ConfirmBuild();
  game.Frames(5);
  EXPECT_TRUE(champion->NonEquipItems().Empty());
}

TEST_F(Clicking, WhatIsPlacedOutOfReachWaitsThereForTheBuilder) {
  auto& item = game.Make<BuildingItem>("Chest");
  item.buildingEntity = &MakeBuilding<BuildingEntity>("Chest");
  item.buildingEntity->buildDistance = 4;
  GameInstance::AddItems({&item});
  champion->NonEquipItems().Add(CharacterItem::Create(item));
  champion->Legs().isFree = false;
  DropShell({9, 0, 0});
  game.Frames(5);
  hand.Click(On({9, 0, 0}));  // the hero goes no further that way
  const Vector3 place{0, 0, 9};
  hand.MoveTo(On(place));
  controller->UpdateBuildAimControls({}, item.buildingEntity);
  controller->UseHotkey(HotkeyType::Item, champion->NonEquipItems()[0]->id, {});
  game.Frames(2);
  EXPECT_LT(Distance(champion->Legs().orders.back(), place), 0.5f);
  EXPECT_FALSE(windows->isAsking);
  hand.MoveTo(On({3, 0, 3}));  // the hand rests somewhere else meanwhile
  champion->transform->SetPosition({0, 0, 6});
  game.Frames(5);
  EXPECT_TRUE(windows->isAsking);
  ASSERT_TRUE(controller->ConstructingBuildingEntity());
  EXPECT_LT(Distance(controller->ConstructingBuildingEntity()->Position(), place), 0.5f);
}

TEST_F(Clicking, AFloorLiesOnASlopeNotInIt) {
  GameObject& slope = engine::CreateObject("Slope");
  slope.AddComponent<engine::BoxCollider>().SetSize({20, 1, 20});
  BuildingEntity& floor = MakeBuilding<BuildingEntity>("Floor");
  floor.gameObject->FindChild("Panel")->GetComponent<engine::BoxCollider>()->SetSize({3, 0.1f, 3});
  for (const auto& [tilt, height] : {std::pair{8.0f, 1.4f}, {25.0f, 2.4f}}) {
    slope.transform.SetPose({0, 0.5f, 0}, Quaternion::Euler(0, 0, tilt));
    game.Frames(2);
    hand.MoveTo(On({3, height, 0}));
    const Vector3 place = controller->UpdateBuildAimControls({}, &floor).position;
    engine::PhysicsHit higherEdge;
    ASSERT_TRUE(engine::Physics3D().Raycast(place + Vector3{1.5f, 5, 0}, {0, -1, 0}, 10, higherEdge,
                                            {.triggers = engine::QueryTriggers::Ignore}));
    EXPECT_NEAR(place.y, higherEdge.point.y, 0.03f) << tilt;
  }
}

TEST_F(Clicking, WhoPointsAtTheGroundBuildsNothingInTheAir) {
  BuildingEntity &pillar = MakeBuilding<BuildingEntity>("Pillar"), &floor = MakeBuilding<BuildingEntity>("Floor");
  floor.buildingTypes = {"Ceiling"};
  GameObject& socket = engine::CreateObject("Socket", pillar.gameObject);
  socket.transform.SetLocalPosition({0, 3, 0});
  auto& box = socket.AddComponent<engine::BoxCollider>();
  box.SetSize({5, 0.2f, 5});
  box.SetTrigger(true);
  socket.AddComponent<BuildingArea>().buildingType = "Ceiling";
  Build(pillar, {4, 0, 0}).SetCreatorId(champion->Id());
  game.Frames(5);
  for (const auto& [x, isCeiling] : {std::pair{4.0f, true}, {5.5f, false}}) {
    hand.MoveTo(On({x, 3, 0}));
    controller->UpdateBuildAimControls({}, &floor);
    EXPECT_EQ(controller->ConstructingBuildingEntity()->buildingArea != nullptr, isCeiling) << x;
  }
}

TEST_F(Clicking, WhoIsRefusedAPlaceStillHoldsTheWallAndDoesNotRunOff) {
  auto& item = game.Make<BuildingItem>("Wall");
  item.buildingEntity = &MakeBuilding<BuildingEntity>("Wall");
  item.buildingEntity->canBuildOnAnySurface = false;
  GameInstance::AddItems({&item});
  champion->NonEquipItems().Add(CharacterItem::Create(item));
  champion->Legs().isFree = false;
  Build(MakeBuilding<DoorEntity>("Door"), {1.5f, 0, 1.5f});
  game.Frames(5);
  const Vector2 there = On({1.5f, 0, 1.5f}), ground = On({-3, 0, 3});
  hand.Click(there);
  game.Seconds(2);

  controller->UpdateBuildAimControls({}, item.buildingEntity);
  hand.Press();
  controller->UseHotkey(HotkeyType::Item, champion->NonEquipItems()[0]->id, {});
  ASSERT_FALSE(controller->ConstructingBuildingEntity());
  game.Frames(5);
  hand.Release();
  EXPECT_EQ(windows->options, 0) << "it was no long press on the door";

  champion->Legs().orders.clear();
  hand.Click(ground);
  EXPECT_TRUE(champion->Legs().orders.empty());
  UICharacterHotkeys::FinishHotkeyAimControls(true);  // as Escape does
  hand.Click(ground);
  EXPECT_EQ(champion->Legs().orders.size(), 1u);
}

TEST_F(Clicking, ASocketIsFoundFromEachSide) {
  BuildingEntity& wall = MakeBuilding<BuildingEntity>("Wall");
  wall.buildingTypes = {"Wall"};
  GameObject& socket = engine::CreateObject("Socket");
  auto& box = socket.AddComponent<engine::BoxCollider>();
  box.SetSize({1, 10, 1});
  box.SetTrigger(true);
  auto& area = socket.AddComponent<BuildingArea>();
  area.buildingType = "Wall";
  for (float x = 5; x < 7; x += 0.13f) {
    socket.transform.SetPosition({x, 5, 3});
    hand.MoveTo(On({x, 5, 3}));
    controller->UpdateBuildAimControls({}, &wall);
    EXPECT_EQ(controller->ConstructingBuildingEntity()->buildingArea, &area) << x;
  }
}

TEST_F(Clicking, ABuildingBeginsBesideThePlayerWhoPointsFarAway) {
  champion->transform->SetPosition({20, 0, 0});
  game.Frames(2);
  hand.MoveTo(On({20, 0, 80}));
  const Vector3 seen = controller->UpdateBuildAimControls({}, &MakeBuilding<BuildingEntity>("Wall")).position;
  EXPECT_LT(Distance(seen, {20, 0, 0}), 4);
}

TEST_F(Clicking, ABuildingStaysWhereItWasWhenThePlayerAimsAtNothing) {
  controller->buildGridSnap = true;
  controller->buildGridSize = 0;  // no grid
  controller->buildGridOffsets = {0, 0.5f, 0};
  const Ref<BuildingEntity> wall = &MakeBuilding<BuildingEntity>("Wall");
  hand.MoveTo(On({4, 0, 2}));
  const Vector3 placed = controller->UpdateBuildAimControls({}, wall).position;
  EXPECT_LT(Distance(placed, {4, 0, 2}), 0.05f);
  EXPECT_GT(TurnByKey(wall), 1);
  controller->buildGridSize = 4;
  for (int i = 0; i < 3; ++i)
    EXPECT_LT(Distance(controller->UpdateBuildAimControls({}, wall).position, {4, 0.5f, 0}), 0.05f);
  engine::DestroyNow(*game.scenes.FindByName("Ground"));
  for (int i = 0; i < 3; ++i)
    EXPECT_LT(Distance(controller->UpdateBuildAimControls({}, wall).position, {4, 0.5f, 0}), 0.05f);
}

TEST(Steps, GoToTheNearestOneAndHalvesToTheEvenOne) {
  struct Case {
    float value, step, snapped;
  };
  for (const auto& [value, step, snapped] : {Case{5.9f, 4, 4}, Case{6, 4, 8}, Case{2, 4, 0}, Case{22.5f, 45, 0},
                                             Case{67.5f, 45, 90}, Case{30, 45, 45}, Case{-6, 4, -8}, Case{7, 0, 7}})
    EXPECT_EQ(BasePlayerCharacterController::Snap(value, step), snapped) << value;
}

TEST_F(Clicking, ABuilderIsNeverAskedForAPassword) {
  auto& dialog = engine::CreateObject("Dialog").AddComponent<UIInputDialog>();
  engine::CreateObject("Global").AddComponent<UISceneGlobal>().uiPasswordDialog = &dialog;
  DoorEntity& door = Build(MakeBuilding<DoorEntity>("Door"), {1, 0, 0});
  door.SetCreatorId(champion->Id());
  door.lockable = true;
  door.SetIsLocked(true);
  game.Frames(5);
  dialog.Hide();
  for (const std::string password : {"", "7"}) {
    door.SetLockPassword(password);
    door.SetIsOpen(false);
    controller->ActivateBuilding(door);
    game.Frames(5);
    EXPECT_TRUE(door.IsOpen() && door.IsLocked()) << password;
    EXPECT_FALSE(UISceneGlobal::IsDialogVisible());
  }
}

TEST_F(Clicking, WhoTypesAWrongPasswordIsTold) {
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(&*champion, [&](UITextKeys why) { told.push_back(why); });
  GameInstance::ClientCharacterHandlers() = &Host().gameObject->AddComponent<IClientCharacterHandlers>();
  KeptRequests pings(GameNetworkingConsts::PING);
  auto& dialog = engine::CreateObject("Dialog").AddComponent<UIInputDialog>();
  dialog.uiInputField = &engine::CreateObject("Field").AddComponent<InputFieldWrapper>();
  dialog.uiInputField->gameObject->AddComponent<engine::InputField>();
  engine::CreateObject("Global").AddComponent<UISceneGlobal>().uiPasswordDialog = &dialog;
  DoorEntity& door = Build(MakeBuilding<DoorEntity>("Door"), {1, 0, 0});
  door.lockable = true;
  door.SetLockPassword("123456");
  door.SetIsLocked(true);
  for (const auto& [password, isRight] : {std::pair{"654321", false}, {"123456", true}}) {
    told.clear();
    controller->ActivateBuilding(door);
    game.Frame();
    dialog.SetInputFieldText(password);
    dialog.OnClickConfirm();
    game.Seconds(1);
    EXPECT_THAT(told, testing::IsEmpty()) << "the server may still be busy";
    pings.Answer();
    game.Seconds(1);
    EXPECT_EQ(door.IsOpen(), isRight);
    EXPECT_THAT(told, testing::ElementsAreArray(std::vector(!isRight, UITextKeys::UI_ERROR_STAYS_SHUT)));
  }
}

// ---------------------------------------------------------------- what outlives a character

TEST_F(Clicking, APasswordThatComesTooLateOpensNothing) {
  auto& dialog = engine::CreateObject("Dialog").AddComponent<UIInputDialog>();
  engine::CreateObject("Global").AddComponent<UISceneGlobal>().uiPasswordDialog = &dialog;
  DoorEntity& door = Build(MakeBuilding<DoorEntity>("Door"), {1, 0, 0});
  door.lockable = true;
  door.SetIsLocked(true);
  controller->ActivateBuilding(door);
  game.Frame();
  ASSERT_TRUE(UISceneGlobal::IsDialogVisible());
  engine::Destroy(*champion->gameObject);
  game.Frames(2);
  dialog.OnClickConfirm();
  EXPECT_FALSE(door.IsOpen());
  EXPECT_FALSE(BasePlayerCharacterController::Singleton());
}

// ---------------------------------------------------------------- buttons that are there when they are of use

TEST_F(Clicking, ThePickUpButtonIsThereWhileSomethingLiesInReach) {
  GameObject& button = engine::CreateObject("Button");
  engine::CreateObject("Buttons").AddComponent<PickUpButtonActivator>().activateObjects = {&button};
  game.Frames(2);
  EXPECT_FALSE(button.IsActive());
  auto& coin = game.Spawn<ItemDropEntity>("Coin");
  coin.gameObject->AddComponent<engine::SphereCollider>();
  game.Frames(10);
  EXPECT_TRUE(button.IsActive());
  engine::Destroy(*coin.gameObject);
  game.Frames(3);
  EXPECT_FALSE(button.IsActive());
}
