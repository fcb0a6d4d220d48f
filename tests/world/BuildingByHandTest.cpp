// Players build in the starter game, with the mouse, a crosshair, and fingers: out of one stack, one after the other,
// and onto what stands already.
#include "character/CharacterDataCache.h"
#include "character/CharacterRecords.h"
#include "combat/MonsterActivityComponent.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/view/Camera.h"
#include "engine/view/Renderer.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "presentation/control/camera/FollowCamera.h"
#include "tests/kit/GamePlayer.h"
#include "ui/hud/UIConstructBuilding.h"
#include "ui/hud/UISceneGameplay.h"
#include "ui/items/UICharacterHotkeys.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/DoorEntity.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

class BuildingByHand : public testing::Test {
 protected:
  void Begin(engine::Platform platform) {
    ada.game.Shared<engine::Input>().platform = platform;
    ada.Enter("Single player", "Ada");
    ada.game.Run([&] {
      CharacterDataExtension::IncreaseItems(ada.Hero(),
                                            CharacterItem::Create(GenericUtils::GenerateHashId("Floor"), 1, 3));
      ada.Hero().Teleport(HERE, {});
    });
    ada.Wait(0.5);
  }
  void SteerByCrosshair() {
    ada.Key(KeyCode::Escape);
    for (const char* words : {"Settings", "Camera", "Crosshair"}) ada.Click(words);
    ada.Key(KeyCode::Escape);
    ada.Wait(0.5);
  }
  void TakeFloors() { Take("Floor"); }
  void Take(const char* part) {
    ada.Key(KeyCode::I);
    ada.Choose(part);
    ada.Click("Use");
    ada.Wait(0.3);
  }
  void GoOn() {
    ada.game.Run([&] { ada.Hero().Teleport(ada.Hero().transform->Position() + Vector3{0, 0, 7}, {}); });
    ada.Wait(0.5);
  }
  void Walk() {  // the thumb on the stick; what she holds comes along
    using enum engine::TouchPhase;
    const engine::Vector2 stick =
        ada.game.Run([&] { return Hand::MiddleOf(*ada.game.scenes.FindByName("Touch")->FindChild("Stick")); });
    ada.game.hand.Finger(1, Began, stick);
    ada.game.hand.Finger(1, Moved, stick + engine::Vector2{0, 60});
    ada.Wait(0.9);
    ada.game.hand.Finger(1, Ended, stick + engine::Vector2{0, 60});
    ada.Wait(0.3);
  }
  // What she has built before; its id, for what stands on it.
  std::string Stand(const char* part, const Vector3& place, float turned = 0, const std::string& on = "") {
    BuildingSaveData building;
    building.id = engine::Str(part, " at ", place.x, " ", place.y, " ", place.z);
    building.parentId = on;
    building.entityId = static_cast<int32_t>(engine::NameHash(engine::Str("entities/buildings/", part)));
    building.currentHp = 100;
    building.position = place;
    building.rotation = engine::Quaternion::Euler(0, turned, 0);
    ada.game.Run([&] {
      building.creatorId = ada.Hero().Id();
      EXPECT_TRUE(DadEzuNetworkManager::Singleton()->CreateBuildingEntity(building, true));
    });
    return building.id;
  }
  const BuildingEntity* Standing(const std::string& id) {
    return ada.game.Run([&]() -> const BuildingEntity* {
      for (const BuildingEntity* each : GameInstance::ServerBuildingHandlers()->GetBuildings())
        if (each->Id() == id) return each;
      return nullptr;
    });
  }
  void MeetWolfFromUpstairs(const Vector3& here, const Vector3& place) {
    for (const float z : {0.0f, 3.0f, 6.0f})
      Stand("Floor", here + Vector3{0, 3, z}, 0, Stand("Floor", here + Vector3{0, 0, z}));
    ada.game.Run([&] {
      for (auto* other : ada.game.scenes.FindAll<BaseMonsterCharacterEntity>()) other->NetworkDestroy();
      auto& manager = *DadEzuNetworkManager::Singleton();
      engine::NetworkObject& wolf = *manager.Instantiate(engine::NameHash("entities/monsters/GreyWolf"), place);
      manager.Spawn(wolf);
      wolf.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
      ada.Hero().Teleport(here + Vector3{0, 3.1f, 0}, {});
    });
    ada.Wait(0.5);
  }
  float VisibilityOf(const std::string& id) {
    const BuildingEntity* part = Standing(id);
    return ada.game.Run([&] {
      const auto& visibility = part->gameObject->GetComponentInChildren<engine::Renderer>()->visibility;
      return visibility ? *visibility : 1;
    });
  }
  // Holds a part from her bag where she sees this place.
  const BuildingEntity& Point(const char* part, const Vector3& place) {
    ada.game.Run([&] {
      CharacterDataExtension::IncreaseItems(ada.Hero(),
                                            CharacterItem::Create(GenericUtils::GenerateHashId(part), 1, 1));
    });
    Take(part);
    ada.LookAt(place);
    ada.game.hand.MoveTo(ada.game.Run([&] { return ada.Camera().WorldToScreenPoint(place).XY(); }));
    ada.Wait(0.3);
    return *ada.game.Run([] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity(); });
  }
  size_t Built() {
    return ada.game.Run([] { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); });
  }
  bool HoldsOne() {
    return ada.game.Run([] {
      const auto* controller = BasePlayerCharacterController::Singleton();
      return controller->ConstructingBuildingEntity() || BasePlayerCharacterController::AimedHotkey();
    });
  }

  static constexpr Vector3 HERE{44, 1, 8};  // flat ground, where one may build
  HomeFriends friends;
  GamePlayer ada{friends};
};

}  // namespace

TEST_F(BuildingByHand, TwoClicksForEachOfAStack) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position();
  TakeFloors();
  for (int tries = 0; tries < 8 && Built() < 3; ++tries) {  // herbs may grow in one place or another
    EXPECT_TRUE(HoldsOne());
    const Vector3 place = engine::Quaternion::Euler(0, 45.0f * static_cast<float>(tries), 0) * Vector3{0, 0, 3.5f};
    for (int i = 0; i < 2 && Built() < 3; ++i) ada.ClickOn(ada.Hero().transform->Position() + place), ada.Wait(0.3);
  }
  EXPECT_EQ(Built(), 3u);
  EXPECT_FALSE(HoldsOne()) << "the stack is used up";
  EXPECT_LT(ada.Away(here), 0.5f) << "no click has sent her off";
}

TEST_F(BuildingByHand, OnePlaceThatIsRefusedIsNotTheEnd) {
  Begin(engine::Platform::Desktop);
  TakeFloors();
  ada.ClickOn(ada.Hero().transform->Position());
  EXPECT_TRUE(ada.Sees("You are in the way"));
  EXPECT_TRUE(HoldsOne());
  const auto seesQuests = [&] {
    return ada.game.Run([&] { return ada.game.scenes.FindByName("Tracker") != nullptr; });
  };
  EXPECT_FALSE(seesQuests()) << "a place behind them is one, too";
  ada.Key(KeyCode::Escape);
  ada.Wait(0.3);
  EXPECT_FALSE(HoldsOne());
  EXPECT_TRUE(seesQuests());
  EXPECT_EQ(Built(), 0u);
}

TEST_F(BuildingByHand, OneClickWithACrosshair) {
  Begin(engine::Platform::Desktop);
  SteerByCrosshair();
  TakeFloors();
  for (size_t built = 1; built <= 3; ++built) {
    EXPECT_TRUE(HoldsOne());
    ada.game.hand.Press();
    ada.game.hand.Release();
    ada.Wait(0.4);
    EXPECT_EQ(Built(), built);
    GoOn();
  }
  EXPECT_FALSE(HoldsOne());
}

// What is pointed at behind it lies out of reach, and the ground before that below its planks.
TEST_F(BuildingByHand, ACrosshairLaysNoFloorUnderAnother) {
  Begin(engine::Platform::Desktop);
  SteerByCrosshair();
  const float turned = ada.game.Run([&] { return ada.Camera().transform->EulerAngles().y; });
  const Vector3 floor =
      ada.Hero().transform->Position() + engine::Quaternion::Euler(0, turned, 0) * Vector3{0, 0.7f, 6.5f};
  Stand("Floor", floor, turned);
  TakeFloors();
  for (const float down : {0.0f, 5.0f, 8.0f, 11.0f, 14.0f, 17.0f, 20.0f}) {
    ada.game.Run([&] { ada.Camera().gameObject->GetComponent<FollowCamera>()->xRotation = down; });
    ada.Wait(0.3);
    ada.game.Run([&] {
      const BuildingEntity& next = *BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity();
      const Vector3 way = next.Position() - floor;
      if (next.PlacementError() == UITextKeys::NONE) EXPECT_GT(Vector3(way.x, 0, way.z).Magnitude(), 2.5f) << down;
    });
  }
}

TEST_F(BuildingByHand, ACrosshairOnTheHorizonFindsAPlaceDownhill) {
  Begin(engine::Platform::Desktop);
  SteerByCrosshair();
  ada.game.Run([&] { ada.Hero().Teleport({16, 4, 42}, {}); });
  ada.Wait(0.5);
  TakeFloors();
  ada.game.Run([&] {
    auto& camera = *ada.Camera().gameObject->GetComponent<FollowCamera>();
    camera.xRotation = 0;
    camera.yRotation = 270;
  });
  ada.Wait(0.5);
  ada.game.Run([&] {
    const BuildingEntity& floor = *BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity();
    EXPECT_EQ(floor.PlacementError(), UITextKeys::NONE) << floor.Position().x << ' ' << floor.Position().y;
    EXPECT_LT(floor.Position().y, ada.Hero().transform->Position().y);
  });
}

TEST_F(BuildingByHand, ACrosshairMayAskFirst) {
  Begin(engine::Platform::Desktop);
  SteerByCrosshair();
  ada.game.Run([] {
    auto* controller = BasePlayerCharacterController::Singleton();
    engine::Cast<ShooterPlayerCharacterController>(controller)->showConfirmConstructionUI = true;
  });
  TakeFloors();
  for (const bool byButton : {true, false, false}) {  // or by a second click
    const size_t before = Built();
    ada.game.hand.Press();
    ada.game.hand.Release();
    ASSERT_TRUE(ada.Sees("Build here"));
    EXPECT_EQ(Built(), before);
    if (byButton) ada.Click("Build here");
    else ada.game.hand.MoveTo({640, 360}), ada.game.hand.Press();
    ada.Wait(0.4);
    EXPECT_FALSE(ada.Hero().IsPlayingActionAnimation()) << "the click that has built the last one strikes, too";
    if (!byButton) ada.game.hand.Release();
    EXPECT_EQ(Built(), before + 1) << byButton;
    GoOn();
  }
}

// The pointer, which nobody sees then, may have been left over the chat or the hotkeys.
TEST_F(BuildingByHand, ACrosshairIsNeverOnAWindow) {
  Begin(engine::Platform::Desktop);
  SteerByCrosshair();
  ada.Key(KeyCode::I);
  ada.game.hand.MoveTo(ada.game.hand.MiddleOf("Hotkeys"));
  ada.Key(KeyCode::I);
  ada.Wait(0.3);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });  // as its key does
  ada.Wait(0.3);
  ada.game.hand.Press();
  ada.game.hand.Release();
  ada.Wait(0.4);
  EXPECT_EQ(Built(), 1u);
}

// Long presses open its menu.
TEST_F(BuildingByHand, OnesOwnChestIsLockedAndOpened) {
  Begin(engine::Platform::Desktop);
  const Vector3 place = ada.Hero().transform->Position() + Vector3{0, 0, 2.5f};
  const BuildingEntity& chest = *Standing(Stand("Chest", place));
  const auto choose = [&](const char* what) {
    ada.LookAt(place);
    ada.game.hand.MoveTo(
        ada.game.Run([&] { return ada.Camera().WorldToScreenPoint(place + Vector3{0, 0.4f, 0}).XY(); }));
    ada.game.hand.Press();
    ada.Wait(1.2);
    ada.game.hand.Release();
    ada.Click(what);
  };
  for (const char* what : {"Lock", "Unlock"}) {
    choose(what);
    EXPECT_TRUE(ada.Until([&] { return chest.IsLocked() == (what == std::string("Lock")); }, 2)) << what;
  }
  choose("Password");
  ada.game.hand.Type("1234");
  ada.Click("Okay");
  EXPECT_TRUE(ada.Until([&] { return chest.LockPassword() == "1234"; }, 2));
  choose("Use");
  EXPECT_TRUE(ada.Sees("Storage"));
}

TEST_F(BuildingByHand, APhoneWithACrosshairBuildsWhereItLooks) {
  using enum engine::TouchPhase;
  Begin(engine::Platform::Mobile);
  SteerByCrosshair();
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ASSERT_TRUE(ada.Sees("Build here"));
  const auto held = [&] {
    return ada.game.Run(
        [] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
  };
  const Vector3 first = held();
  const engine::Vector2 from{620, 300}, to{680, 300};
  for (const auto& [phase, finger] : {std::pair{Began, from}, std::pair{Moved, to}, std::pair{Ended, to}})
    ada.game.hand.Finger(2, phase, finger);
  ada.Wait(0.2);
  EXPECT_GT(Distance(held(), first), 1);
  ada.Click("Build here");
  EXPECT_TRUE(ada.Until([&] { return Built() == 1; }, 2));
}

TEST_F(BuildingByHand, OneTapForEachOnAPhone) {
  Begin(engine::Platform::Mobile);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });  // as the bag does
  for (int tries = 0; tries < 8 && Built() < 3; ++tries) {
    ASSERT_TRUE(ada.Sees("Build here"));
    ada.game.Run([&] { ada.Hero().Attack(false); });  // a blow only delays it
    ada.Click("Build here");
    Walk();
  }
  EXPECT_EQ(Built(), 3u);
  EXPECT_FALSE(HoldsOne());
}

// Fingers don't point at the edges of a floor.
TEST_F(BuildingByHand, APhoneBuildsAHouseFromOnePlace) {
  Begin(engine::Platform::Mobile);
  size_t built = 0;
  for (const auto& [part, amount] : {std::pair{"Floor", 1}, std::pair{"Wall", 3}, std::pair{"Doorway", 1},
                                     std::pair{"Door", 1}, std::pair{"Roof", 1}}) {
    ada.game.Run([&] {
      CharacterDataExtension::IncreaseItems(
          ada.Hero(), CharacterItem::Create(GenericUtils::GenerateHashId(part), 1, static_cast<int16_t>(amount)));
      UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, part);
    });
    for (int i = 0; i < amount; ++i) {
      ASSERT_TRUE(ada.Sees("Build here"));
      ada.Wait(0.3);
      ada.Click("Build here");
      EXPECT_TRUE(ada.Until([&] { return Built() > built; })) << part << " " << i;
      built = Built();
    }
  }
}

TEST_F(BuildingByHand, OnASlopeTheNextFloorIsNoCeiling) {
  Begin(engine::Platform::Mobile);
  ada.game.Run([&] { ada.Hero().Teleport({-12, 2.3f, 38}, {}); });  // the floor comes to lie lower
  ada.Wait(0.5);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.3);
  ada.Click("Build here");
  ASSERT_TRUE(ada.Until([&] { return Built() == 1; }));
  ada.Wait(0.5);
  ada.game.Run([&] {
    const BuildingEntity* next = BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity();
    ASSERT_TRUE(next);
    EXPECT_LT(next->Position().y, ada.Hero().transform->Position().y);
  });
}

TEST_F(BuildingByHand, APhoneLaysNoFloorIntoAnother) {
  Begin(engine::Platform::Mobile);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{1.8f, 0, 4.4f};
  const std::array built{floor, floor + Vector3{3, 0.7f, 0}, floor + Vector3{-3, 0.7f, 0}};
  for (const Vector3& place : built) Stand("Floor", place);
  ada.Wait(0.1);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.5);
  const Vector3 held = ada.game.Run(
      [&] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
  for (const Vector3& place : built) EXPECT_GT(Distance(held, place), 2);
}

// Up the slope, the first one lies as high as her head.
TEST_F(BuildingByHand, FromBelowASlopeTheNextFloorGoesBesideTheLast) {
  Begin(engine::Platform::Mobile);
  ada.game.Run([&] { ada.Hero().Teleport({8, 2, 36}, {}); });
  ada.Wait(0.5);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.3);
  const auto held = [&] {
    return ada.game.Run(
        [] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
  };
  const Vector3 first = held();
  EXPECT_GT(first.y, ada.Hero().transform->Position().y + 1.5f);
  ada.Click("Build here");
  ASSERT_TRUE(ada.Until([&] { return Built() == 1; }));
  ada.Wait(0.5);
  EXPECT_NEAR(Distance(held(), first), 3, 0.1f);
  EXPECT_NEAR(held().y, first.y, 0.1f);
}

// Turned on a slope, the next one would lie a little lower, and touch nothing there.
TEST_F(BuildingByHand, APhoneLaysNoTurnedFloorUnderTheLast) {
  Begin(engine::Platform::Mobile);
  ada.game.Run([&] { ada.Hero().Teleport({21, 0.4f, 27.5f}, {}); });
  ada.Wait(0.5);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.3);
  ASSERT_TRUE(ada.TryToPress("RotateRight"));
  const auto held = [&] {
    return ada.game.Run(
        [] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
  };
  const Vector3 first = held();
  ada.Click("Build here");
  ASSERT_TRUE(ada.Until([&] { return Built() == 1; }));
  ada.Wait(0.5);
  EXPECT_NEAR(Distance(held(), first), 3, 0.1f);
}

TEST_F(BuildingByHand, APhoneGivesARoomItsCeiling) {
  Begin(engine::Platform::Mobile);
  for (const float raised : {0.0f, 1.2f}) {  // on a slope
    const Vector3 floor = ada.Hero().transform->Position() + Vector3{1.8f, raised, 4.4f};
    const std::string base = Stand("Floor", floor);
    Stand("Doorway", floor + Vector3{0, 0, -1.5f}, 180, base);
    ada.Wait(0.1);
    ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
    ada.Wait(0.5);
    const Vector3 held = ada.game.Run(
        [&] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
    EXPECT_LT(Distance(held, floor + Vector3{0, 3, 0}), 0.1f) << raised;
    ada.Click("Cancel");
    GoOn();
  }
}

TEST_F(BuildingByHand, APhoneBuildsNoCeilingOverAChest) {
  Begin(engine::Platform::Mobile);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{1.8f, 0, 4.4f};
  Stand("Chest", floor, 0, Stand("Floor", floor));
  ada.Wait(0.1);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.5);
  const Vector3 held = ada.game.Run(
      [&] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
  EXPECT_LT(held.y, floor.y + 1);
}

TEST_F(BuildingByHand, APhoneFurnishesTheRoomOneIsIn) {
  Begin(engine::Platform::Mobile);
  const Vector3 floor = ada.Hero().transform->Position();
  const std::string base = Stand("Floor", floor);
  for (const float turned : {0.0f, 90.0f})
    Stand("Wall", floor + engine::Quaternion::Euler(0, turned, 0) * Vector3{0, 0, 1.5f}, turned, base);
  ada.game.Run([&] { ada.Hero().Teleport(floor + Vector3{-0.8f, 0.2f, -0.8f}, {}); });
  ada.Wait(0.5);
  for (const auto& [part, height] : {std::pair{"Chest", 0}, std::pair{"Floor", 3}}) {
    ada.game.Run([&] {
      CharacterDataExtension::IncreaseItems(ada.Hero(),
                                            CharacterItem::Create(GenericUtils::GenerateHashId(part), 1, 1));
      UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, part);
    });
    ada.Wait(0.5);
    const Vector3 way = ada.game.Run(
        [&] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position() - floor; });
    EXPECT_NEAR(way.y, height, 0.1f) << part;
    EXPECT_LT(std::max(std::abs(way.x), std::abs(way.z)), 1.5f) << part;
    ada.Click("Cancel");
  }
}

TEST_F(BuildingByHand, ARefusedPartTellsTheWayFromWhereItStands) {
  Begin(engine::Platform::Mobile);
  ada.game.Run([&] { ada.Hero().Teleport({44, 1, -10.5f}, {}); });  // before the road to the meadow
  ada.Wait(0.5);
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.3);
  EXPECT_TRUE(ada.Sees("You may build 3 m to the south."));
}

TEST_F(BuildingByHand, APhoneLaysNoFloorUnderTheOwnHorse) {
  Begin(engine::Platform::Mobile);
  const Vector3 here = ada.Hero().transform->Position();
  ada.game.Run([&] {
    auto& manager = *DadEzuNetworkManager::Singleton();
    engine::NetworkObject& horse = *manager.Instantiate(engine::NameHash("entities/vehicles/Horse"), here);
    manager.Spawn(horse);
    ada.Hero().CallServerEnterVehicle(horse.ObjectId());
  });
  EXPECT_TRUE(ada.Until([&] { return ada.Hero().PassengingVehicleEntity() != nullptr; }));
  Stand("Floor", here + Vector3{1, 0, 3});
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });
  ada.Wait(0.7);
  ada.game.Run([] {
    const BuildingEntity& floor = *BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity();
    EXPECT_EQ(floor.PlacementError(), UITextKeys::NONE) << floor.NameInTheWay();
  });
}

TEST_F(BuildingByHand, APhoneFindsTheLastGapInALargeRoof) {
  Begin(engine::Platform::Mobile);
  const Vector3 house = ada.Hero().transform->Position() + Vector3{-6, 0, -3}, gap{6, 9, 9};
  for (const float x : {0.0f, 3.0f, 6.0f, 9.0f, 12.0f})
    for (const float z : {0.0f, 3.0f, 6.0f, 9.0f, 12.0f}) {
      for (const float y : {0.0f, 3.0f, 6.0f}) Stand("Floor", house + Vector3{x, y, z});
      if (Vector3{x, 9, z} != gap) Stand("Roof", house + Vector3{x, 9, z});
    }
  ada.game.Run([&] {
    ada.Hero().Teleport(house + Vector3{6, 6.1f, 3}, {});
    CharacterDataExtension::IncreaseItems(ada.Hero(),
                                          CharacterItem::Create(GenericUtils::GenerateHashId("Roof"), 1, 1));
    UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Roof");
  });
  ada.Wait(1);
  const Vector3 held =
      ada.game.Run([] { return BasePlayerCharacterController::Singleton()->ConstructingBuildingEntity()->Position(); });
  EXPECT_LT(Distance(held, house + gap), 0.1f) << (held - house).x << ' ' << (held - house).y;
}

TEST_F(BuildingByHand, APhoneTellsWhyNothingIsFree) {
  Begin(engine::Platform::Mobile);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 4};
  const std::string base = Stand("Floor", floor);
  for (const float turned : {0.0f, 90.0f, 180.0f, 270.0f})
    Stand("Wall", floor + engine::Quaternion::Euler(0, turned, 0) * Vector3{0, 0, 1.5f}, turned, base);
  ada.game.Run([&] {
    CharacterDataExtension::IncreaseItems(ada.Hero(),
                                          CharacterItem::Create(GenericUtils::GenerateHashId("Wall"), 1, 1));
    UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Wall");
  });
  EXPECT_TRUE(ada.Sees("In the way: Wooden Wall"));
}

TEST_F(BuildingByHand, AClickOutOfReachLeadsThere) {
  Begin(engine::Platform::Desktop);
  TakeFloors();
  const Vector3 there = HERE + Vector3{-3, 0, -13};
  ada.ClickOn(there);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(there) < 4.5f; }, 10)) << "within her reach: " << ada.Away(there);
  EXPECT_TRUE(HoldsOne());
  EXPECT_EQ(Built(), 0u);
}

TEST_F(BuildingByHand, AClickUpstairsLeadsToWhatStandsThere) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position(), up{0, 3, 0};
  for (const float z : {0.0f, 3.0f, 6.0f})
    Stand("Floor", here + up + Vector3{0, 0, z}, 0, Stand("Floor", here + Vector3{0, 0, z}));
  const Vector3 bench = here + up + Vector3{0, 0, 6.5f};
  Stand("Workbench", bench);
  ada.game.Run([&] { ada.Hero().Teleport(here + up + Vector3{0, 0.1f, -0.5f}, {}); });
  ada.Wait(0.5);
  ASSERT_GT(ada.Away(bench), 6);
  ada.ClickOn(bench + Vector3{0, 0.8f, 0});
  EXPECT_TRUE(ada.Sees("Campfire Kit", 5)) << ada.Away(bench);
  EXPECT_GT(ada.Hero().transform->Position().y, here.y + 2.5f);
}

TEST_F(BuildingByHand, WhoIsUpstairsStandsStillAboveAFoe) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position(), foe = here + Vector3{0.3f, 0.1f, 4};
  MeetWolfFromUpstairs(here, foe);
  ada.Key(KeyCode::LeftControl);
  ada.Wait(2);
  EXPECT_FALSE(ada.Until([&] { return HasDirection(ada.Hero().MovementState()); }, 0.5));
  EXPECT_GT(ada.Hero().transform->Position().y, here.y + 2.5f);
}

TEST_F(BuildingByHand, NoKeyLeadsOverTheEdgeOfAFloor) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position(), foe = here + Vector3{-6, 0.1f, 3};
  MeetWolfFromUpstairs(here, foe);
  ada.Key(KeyCode::LeftControl);
  EXPECT_FALSE(ada.Until([&] { return ada.Hero().transform->Position().y < here.y + 2.5f; }, 3));
  EXPECT_LT(ada.Away(foe), 6.5f) << "goes as near as possible";
}

TEST_F(BuildingByHand, AWallThatStandsIsNotBuiltBehind) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5};
  Stand("Wall", floor + Vector3{0, 0, -1.5f}, 180, Stand("Floor", floor));
  const BuildingEntity& doorway = Point("Doorway", floor + Vector3{1.2f, 1.8f, -1.5f});
  EXPECT_LT(Distance(doorway.Position(), floor + Vector3{0, 0, -1.5f}), 0.1f);
  EXPECT_EQ(ada.game.Run([&] { return doorway.PlacementError(); }), UITextKeys::UI_ERROR_PLACE_IS_TAKEN);
}

TEST_F(BuildingByHand, TwoRoofsMakeAGable) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5}, behind = floor + Vector3{0, 0, 3};
  Stand("Roof", behind + Vector3{0, 3, 0}, 0, Stand("Floor", behind));
  Stand("Floor", floor, 90);
  const BuildingEntity& roof = Point("Roof", floor + Vector3{0, 3, 0});
  EXPECT_LT(Distance(roof.Position(), floor + Vector3{0, 3, 0}), 0.1f);
  EXPECT_NEAR(std::abs(roof.Rotation().EulerAngles().y), 180, 1);
}

// Nobody has to hit the air above the walls: a roof goes onto the house that she points at.
TEST_F(BuildingByHand, ARoofGoesOntoTheWallsPointedAt) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5};
  Stand("Wall", floor + Vector3{0, 0, -1.5f}, 180, Stand("Floor", floor));
  const BuildingEntity& roof = Point("Roof", floor + Vector3{0.5f, 2, -1.5f});
  EXPECT_LT(Distance(roof.Position(), floor + Vector3{0, 3, 0}), 0.1f);
  EXPECT_EQ(ada.game.Run([&] { return roof.PlacementError(); }), UITextKeys::NONE);
}

// A house that is long has its ridge along it, and one that is two rooms deep over the middle: no valley in any.
TEST_F(BuildingByHand, TheFirstRoofLeavesRoomForAGable) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position() + Vector3{0, 0, 4.5f};
  for (const float x : {0.0f, 3.0f, 6.0f})
    for (const float z : {0.0f, 3.0f}) Stand("Floor", here + Vector3{x, 0, z});
  const BuildingEntity& roof = Point("Roof", here + Vector3{0, 3, 0});
  EXPECT_LT(Distance(roof.Position(), here + Vector3{0, 3, 0}), 0.1f);
  const Vector3 high = roof.Rotation() * Vector3{0, 0, -1};
  EXPECT_GT(high.z, 0.9f) << high.x << ' ' << high.z;
}

// The question where to build lies somewhere else, or its buttons would take the second click.
TEST_F(BuildingByHand, TheSecondClickIsForThePlaceHoweverHighItIs) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5};
  Stand("Floor", floor);
  for (const float across : {0.3f, 0.5f, 0.7f})
    for (const float up : {0.2f, 0.5f, 0.75f, 0.85f}) {
      Point("Floor", floor + Vector3{0, 3, 0});
      const auto& input = ada.game.Shared<engine::Input>();
      const engine::Vector2 place{static_cast<float>(input.screenWidth) * across,
                                  static_cast<float>(input.screenHeight) * up};
      ada.game.hand.MoveTo(place);
      ada.game.Run([&] { ada.game.Get<UISceneGameplay>().uiConstructBuilding->Show(); });
      ada.Wait(0.2);
      EXPECT_TRUE(ada.Sees("Build here"));
      const engine::GameObject* above = ada.game.Run([&] { return engine::Interface::Current().FrontHit(place); });
      EXPECT_FALSE(above) << above->name << " at " << across << ' ' << up;
      ada.Key(KeyCode::Escape);
      ada.Wait(0.2);
    }
}

// Nobody has to know that walls come first.
TEST_F(BuildingByHand, WallsGoUnderACeiling) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5};
  const std::string base = Stand("Floor", floor);
  Stand("Wall", floor + Vector3{0, 0, 1.5f}, 0, base);
  Stand("Floor", floor + Vector3{0, 3, 0}, 0, base);
  for (const char* part : {"Wall", "Window", "Doorway"}) {
    const BuildingEntity& wall = Point(part, floor + Vector3{0, 0, -1.4f});
    EXPECT_LT(Distance(wall.Position(), floor + Vector3{0, 0, -1.5f}), 0.1f) << part;
    EXPECT_EQ(ada.game.Run([&] { return wall.PlacementError(); }), UITextKeys::NONE) << part << wall.NameInTheWay();
    ada.Key(KeyCode::Escape);
  }
}

// Who points at what stands already wants to go on above it.
TEST_F(BuildingByHand, TheNextStoreyGoesOnTheLowerOne) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5}, up{0, 3, 0}, edge{0, 0, -1.5f};
  const std::string base = Stand("Floor", floor);
  const BuildingEntity& beside = Point("Floor", floor);
  EXPECT_LT(beside.Position().y, floor.y + 1) << "floors alone aren't a room";
  ada.Key(KeyCode::Escape);
  Stand("Wall", floor + Vector3{0, 0, 1.5f}, 0, base);
  const BuildingEntity& ceiling = Point("Floor", floor);
  EXPECT_LT(Distance(ceiling.Position(), floor + up), 0.1f);
  ada.Key(KeyCode::Escape);
  Stand("Wall", floor + edge, 180, base);
  Stand("Floor", floor + up, 0, base);
  const BuildingEntity& wall = Point("Wall", floor + edge + Vector3{1.2f, 1.8f, 0});
  EXPECT_LT(Distance(wall.Position(), floor + edge + up), 0.1f);
  EXPECT_EQ(ada.game.Run([&] { return wall.PlacementError(); }), UITextKeys::NONE);
}

TEST_F(BuildingByHand, StairsStandStraightWhereverOnTheFloorOnePoints) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5};
  Stand("Floor", floor);
  const BuildingEntity& stairs = Point("Stairs", floor + Vector3{1.2f, 0, -1.1f});
  EXPECT_LT(Distance(stairs.Position(), floor), 0.1f);
  EXPECT_GT(Dot(stairs.Rotation() * Vector3{0, 0, -1}, Vector3::Forward()), 0.9f) << "they lead up, away from her";
  ada.Key(KeyCode::Period);
  ada.Wait(0.2);
  const float turned = std::fmod(stairs.Rotation().EulerAngles().y + 360, 90.0f);
  EXPECT_LT(std::min(turned, 90 - turned), 1) << turned;
}

TEST_F(BuildingByHand, AnUpperFloorBelongsToTheRoomBelow) {
  Begin(engine::Platform::Desktop);
  const Vector3 first = ada.Hero().transform->Position() + Vector3{0, 0, 4.5f}, up{0, 3, 0};
  const std::string base = Stand("Floor", first);
  Stand("Floor", first + up, 0, base);
  for (const Vector3 aside : {Vector3{3, 0, 0}, Vector3{-3, 0, 0}}) {
    const std::string room = Stand("Floor", first + aside, 0, base);
    Stand("Wall", first + aside + Vector3{0, 0, 1.5f}, 0, room);
    const BuildingEntity& upper = Point("Floor", first + aside + Vector3{0, 0, -0.5f});
    EXPECT_LT(Distance(upper.Position(), first + aside + up), 0.1f);
    EXPECT_EQ(ada.game.Run([&] { return upper.buildingArea->entity->Id(); }), room);
    ada.Key(KeyCode::Escape);
    ada.Wait(0.3);
  }
}

// Beside other stairs they are turned like those, but only once.
TEST_F(BuildingByHand, StairsCanBeTurnedAlsoWhileAWallIsPointedAt) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5}, aside{3, 0, 0};
  Stand("Wall", floor + Vector3{0, 0, 1.5f}, 0, Stand("Floor", floor));
  Stand("Stairs", floor + aside, 0, Stand("Floor", floor + aside));
  const BuildingEntity& stairs = Point("Stairs", floor + Vector3{-1.2f, 1.8f, 1.4f});
  ASSERT_LT(Distance(stairs.Position(), floor), 0.1f);
  const engine::Quaternion before = stairs.Rotation();
  ada.Key(KeyCode::Period);
  ada.Wait(0.2);
  EXPECT_GT(Angle(stairs.Rotation(), before), 45);
}

// On a slope the threshold of a house is as high as a knee: who clicks into the room gets in.
TEST_F(BuildingByHand, AClickOnAHighFloorLeadsOntoIt) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0.7f, 5};
  Stand("Floor", floor);
  ada.Wait(0.3);
  ada.ClickOn(floor);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(floor) < 1 && ada.Hero().transform->Position().y > floor.y - 0.1f; }, 8))
      << ada.Away(floor) << " away, at " << ada.Hero().transform->Position().y - floor.y;

  for (const float x : {-3.0f, 0.0f, 3.0f})
    for (const float z : {-3.0f, 0.0f, 3.0f})
      if (x != 0 || z != 0) Stand("Floor", floor + Vector3{x, 0, z});
  const Vector3 before = floor + Vector3{0, -0.6f, -8};
  ada.game.Run([&] { ada.Hero().Teleport(before, {}); });
  ada.Wait(0.5);
  ada.ClickOn(floor);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(floor) < 1; }, 8))
      << ada.Away(floor) << " from the middle of a large one";
}

TEST_F(BuildingByHand, AClickLeadsAlongAnUpperFloorAndDown) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position(), up{0, 3, 0};
  const Vector3 first = here + Vector3{0, 0, 4}, second = first + Vector3{0, 0, 3};
  Stand("Floor", first + up, 0, Stand("Floor", first));
  Stand("Floor", second + up, 0, Stand("Floor", second));
  ada.game.Run([&] { ada.Hero().Teleport(first + up, {}); });
  ada.Wait(0.5);
  ada.ClickOn(second + up);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(second) < 1; }, 5)) << ada.Away(second);
  EXPECT_GT(ada.Hero().transform->Position().y, here.y + 2);
  const Vector3 below = second + Vector3{-12, 0, 0};  // nearer ones are hidden by the floor
  ada.ClickOn(below);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(below) < 1.5f; }, 8)) << ada.Away(below) << ", and down again";
}

TEST_F(BuildingByHand, ClicksLeadOverStairs) {
  Begin(engine::Platform::Desktop);
  const Vector3 house = ada.Hero().transform->Position() + Vector3{0, 0, 5}, upstairs{0, 3, 3}, lawn{-6, 0, 1};
  const std::string hall = Stand("Floor", house), room = Stand("Floor", house + Vector3{0, 0, 3});
  Stand("Stairs", house, 180, hall);
  Stand("Workbench", house + upstairs + Vector3{0, 0, 0.9f}, 0, Stand("Floor", house + upstairs, 0, room));
  ada.game.Run([&] { ada.Hero().Teleport(house + lawn, {}); });
  ada.Wait(0.5);
  ada.ClickOn(house + Vector3{-1.3f, 1.5f, 0});
  const auto height = [&] { return ada.Hero().transform->Position().y - house.y; };
  EXPECT_TRUE(ada.Until([&] { return ada.Away(house) < 2 && height() > 1; }, 6)) << "to the side of a step";
  ada.game.Run([&] { ada.Hero().Teleport(house + lawn, {}); });
  ada.Wait(0.5);
  ada.ClickOn(house + upstairs + Vector3{0, 0.8f, 0.9f});
  EXPECT_TRUE(ada.Sees("Campfire Kit", 8)) << "up to what stands there: " << height();
  ada.Key(KeyCode::Escape);
  bool hasFallen = false;
  ada.ClickOn(house + lawn);
  EXPECT_TRUE(ada.Until(
      [&] {
        hasFallen |= !Has(ada.Hero().MovementState(), MovementState::IsGrounded);
        return ada.Away(house + lawn) < 1;
      },
      8))
      << "and down";
  EXPECT_FALSE(hasFallen);
}

TEST_F(BuildingByHand, ClicksLeadRidersUpstairsAndOntoLowFloors) {
  Begin(engine::Platform::Desktop);
  const Vector3 house = ada.Hero().transform->Position() + Vector3{0, 0, 5}, upstairs{0, 3, 3}, low{-6, 1.2f, 0};
  Stand("Stairs", house, 180, Stand("Floor", house));
  Stand("Floor", house + upstairs, 0, Stand("Floor", house + Vector3{0, 0, 3}));
  Stand("Floor", house + low);
  ada.game.Run([&] {
    engine::NetworkObject& horse = *DadEzuNetworkManager::Singleton()->Instantiate(
        engine::NameHash("entities/vehicles/Horse"), ada.Hero().transform->Position());
    DadEzuNetworkManager::Singleton()->Spawn(horse);
    ada.Hero().CallServerEnterVehicle(horse.ObjectId());
  });
  ASSERT_TRUE(ada.Until([&] { return ada.Hero().PassengingVehicleEntity() != nullptr; }));
  for (const Vector3& place : {upstairs, Vector3{0, 0, -5}, low, Vector3{-6, 0, -5}}) {
    ada.ClickOn(house + place);
    EXPECT_TRUE(ada.Until([&] { return Distance(ada.Hero().MovementTransform().Position(), house + place) < 0.5f; }, 6))
        << place.x << ' ' << place.y << ' ' << place.z;
  }
}

TEST_F(BuildingByHand, MonstersComeUpstairsOnceADoorIsOpen) {
  Begin(engine::Platform::Desktop);
  const Vector3 hall = ada.Hero().transform->Position(), up{0, 3, 0}, room{0, 0, 3};
  const std::string base = Stand("Floor", hall);
  Stand("Stairs", hall + room, 180, Stand("Floor", hall + room));
  Stand("Floor", hall + up, 0, base);
  Stand("Floor", hall + room * 2 + up, 0, Stand("Floor", hall + room * 2));
  for (const float z : {0.0f, 3.0f, 6.0f})
    for (const float x : {-1.5f, 1.5f}) Stand("Wall", hall + Vector3{x, 0, z}, 90);
  Stand("Wall", hall + Vector3{0, 0, 7.5f});
  const Vector3 way = hall + Vector3{0, 0, -1.5f};
  const std::string door = Stand("Door", way + Vector3{-0.54f, 0, 0}, 180, Stand("Doorway", way, 180, base));
  MonsterActivityComponent* wolf = nullptr;
  ada.game.Run([&] {
    for (auto* other : ada.game.scenes.FindAll<BaseMonsterCharacterEntity>()) other->NetworkDestroy();
    ada.Hero().Teleport(hall + room * 2 + up, {});
    auto& manager = *DadEzuNetworkManager::Singleton();
    engine::NetworkObject& made =
        *manager.Instantiate(engine::NameHash("entities/monsters/GreyWolf"), hall + Vector3{0, 0.1f, -4});
    manager.Spawn(made);
    wolf = made.gameObject->GetComponent<MonsterActivityComponent>();
    wolf->followTargetDuration = 60;
  });
  const auto comesUp = [&](double seconds) {
    ada.game.Run([&] { wolf->Entity()->SetAttackTarget(&ada.Hero()); });
    return ada.Until([&] { return Distance(wolf->transform->Position(), hall + room * 2 + up) < 2; }, seconds);
  };
  EXPECT_FALSE(comesUp(2));
  ada.game.Run([&] { dynamic_cast<DoorEntity&>(const_cast<BuildingEntity&>(*Standing(door))).SetIsOpen(true); });
  EXPECT_TRUE(comesUp(8));
}

TEST_F(BuildingByHand, ClicksLeadAsideFromStairsThatEndAtAWall) {
  Begin(engine::Platform::Desktop);
  const Vector3 house = ada.Hero().transform->Position() + Vector3{0, 0, 5}, up{0, 3, 0}, stairs{0, 0, 3};
  const Vector3 lawn{0, 0, -4}, beside{3, 0, 0}, neighbour{-8, 0, 0};
  for (const Vector3& place : {Vector3(), beside, stairs, beside + stairs, neighbour}) {
    const std::string base = Stand("Floor", house + place);
    if (place == stairs) Stand("Stairs", house + place, 180, base);
    else Stand("Floor", house + place + up, 0, base);
  }
  for (const Vector3& place : {stairs, stairs + up}) Stand("Wall", house + place + Vector3{0, 0, 1.5f});
  const auto height = [&] { return ada.Hero().transform->Position().y - house.y; };
  const auto begin = [&] {
    ada.game.Run([&] { ada.Hero().Teleport(house + lawn, {}); });
    ada.Wait(0.7);
  };
  begin();
  ada.ClickOn(house + beside + up);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(house + beside) < 1 && height() > 2.5f; }, 8)) << "up: " << height();
  const Vector3 meadow = house + Vector3{-14, 0, 0};
  ada.LookAt(meadow);
  ada.Wait(0.5);
  ada.ClickOn(meadow);
  EXPECT_TRUE(ada.Until([&] { return ada.Away(meadow) < 1.5f; }, 10)) << "and down: " << height();
  begin();
  ada.ClickOn(house + neighbour + up);
  EXPECT_FALSE(ada.Until([&] { return height() > 1; }, 4)) << "these stairs don't lead to the neighbour's floor";
}

// However the house is turned. From inside, the player sees past its roof and the walls in front, and clicks past
// them.
TEST_F(BuildingByHand, ClicksLeadIntoAHouseAndOut) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position();
  for (const float turned : {0.0f, 30.0f, 45.0f}) {
    SCOPED_TRACE(turned);
    const engine::Quaternion turn = engine::Quaternion::Euler(0, turned, 0);
    const Vector3 floor = here + Vector3{0, 0, 5}, before = floor + turn * Vector3{0.3f, 0, -3.5f};
    const std::string base = Stand("Floor", floor, turned);
    for (const float side : {0.0f, 90.0f, 270.0f})
      Stand("Wall", floor + turn * engine::Quaternion::Euler(0, side, 0) * Vector3{0, 0, 1.5f}, turned + side, base);
    const Vector3 way = floor + turn * Vector3{0, 0, -1.5f};
    const std::string doorway = Stand("Doorway", way, turned + 180, base);
    const std::string door = Stand("Door", way + turn * Vector3{-0.54f, 0, 0}, turned + 180, doorway);
    Stand("Roof", floor + Vector3{0, 3, 0}, turned, base);
    ada.game.Run([&] {
      dynamic_cast<DoorEntity&>(const_cast<BuildingEntity&>(*Standing(door))).SetIsOpen(true);
      ada.Hero().Teleport(before, {});
    });
    ada.Wait(2);
    for (const float aside : {-0.8f, 0.8f}) {
      const Vector3 inside = floor + turn * Vector3{aside, 0, 0.5f};
      ada.game.Run([&] { ada.Hero().PointClickMovement(inside); });
      EXPECT_TRUE(ada.Until([&] { return ada.Away(inside) < 0.7f; }, 5)) << "in " << aside << ": " << ada.Away(inside);
      ada.LookAt(before);
      ada.Wait(0.6);  // until the walls have faded
      ada.ClickOn(before);
      EXPECT_TRUE(ada.Until([&] { return ada.Away(before) < 0.7f; }, 6)) << "out " << aside << ": " << ada.Away(before);
    }
    ada.game.Run([&] { const_cast<BuildingEntity*>(Standing(base))->Destroy(); });
    EXPECT_TRUE(ada.Until([&] { return Built() == 0; }, 10));
  }
}

TEST_F(BuildingByHand, WhoTypesAWrongPasswordIsToldThatItStaysShut) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position();
  for (const char* part : {"Door", "Chest"}) {
    SCOPED_TRACE(part);
    const Vector3 place = here + Vector3{0, 0, 1.5f};
    auto& locked = const_cast<BuildingEntity&>(*Standing(Stand(part, place)));
    ada.game.Run([&] {
      locked.SetCreatorId("a friend");
      locked.SetLockPassword("4321");
      locked.SetIsLocked(true);
    });
    const auto types = [&](const char* password) {
      ada.game.Run([&] { BasePlayerCharacterController::Singleton()->ActivateBuilding(locked); });
      EXPECT_TRUE(ada.Sees("Enter password"));
      ada.game.hand.Type(password);
      ada.Click("Okay");
      return ada.Sees("It stays shut. Is that its password?", 2);
    };
    EXPECT_TRUE(types("1234"));
    ada.Wait(8);
    auto& wall = const_cast<BuildingEntity&>(*Standing(Stand("Wall", here + Vector3{0, 0, 0.8f})));
    EXPECT_FALSE(types("1234")) << "he can't reach it";
    ada.game.Run([&] { wall.Destroy(); });
    ada.Wait(3);
    EXPECT_FALSE(types("4321"));
    EXPECT_TRUE(dynamic_cast<OpenableBuildingEntity&>(locked).IsOpen());
    ada.game.Run([&] { locked.Destroy(); });
    ada.Wait(3);
  }
}

TEST_F(BuildingByHand, ALockedChestOpensForItsBuilder) {
  Begin(engine::Platform::Desktop);
  const std::string id = Stand("Chest", ada.Hero().transform->Position() + Vector3{0, 0, 1.5f});
  auto& chest = dynamic_cast<OpenableBuildingEntity&>(const_cast<BuildingEntity&>(*Standing(id)));
  ada.Wait(0.3);
  ada.game.Run([&] {
    chest.SetLockPassword("4321");
    chest.SetIsLocked(true);
    BasePlayerCharacterController::Singleton()->ActivateBuilding(chest);
  });
  EXPECT_TRUE(ada.Until([&] { return chest.IsOpen(); }));
  EXPECT_TRUE(chest.IsLocked());
}

TEST_F(BuildingByHand, TheBagClosesForEachPartThatIsTakenFromIt) {
  Begin(engine::Platform::Desktop);
  Point("Wall", HERE + Vector3{0, 0, 5});
  Take("Floor");
  EXPECT_FALSE(ada.game.Run([&] { return ada.game.scenes.FindByName("BagWindow") != nullptr; }));
}

TEST_F(BuildingByHand, ADoorFadesWithItsWall) {
  Begin(engine::Platform::Desktop);
  const Vector3 hero = ada.Hero().transform->Position();
  const float turned = ada.game.Run([&] { return ada.Camera().transform->EulerAngles().y; });
  // Beside the opening, behind the hero.
  const Vector3 place = hero + engine::Quaternion::Euler(0, turned, 0) * Vector3{1, 0, -2};
  const std::string wall = Stand("Doorway", place, turned);
  const Vector3 hinge = engine::Quaternion::Euler(0, turned, 0) * Vector3{0.54f, 0, 0};
  const std::string door = Stand("Door", place + hinge, turned, wall);
  ada.Wait(1);
  EXPECT_EQ(VisibilityOf(wall), 0);
  EXPECT_GT(VisibilityOf(door), 0) << "it can still be opened";
  EXPECT_LT(VisibilityOf(door), 0.5f);
}

TEST_F(BuildingByHand, ASkillIsAimedAtTheRoomThatSheSees) {
  Begin(engine::Platform::Desktop);
  const Vector3 here = ada.Hero().transform->Position(), there = here + Vector3{1.2f, 0.1f, 5};
  for (const float z : {-6.0f, -3.0f, 0.0f, 3.0f, 6.0f})
    Stand("Floor", here + Vector3{0, 3, z}, 0, Stand("Floor", here + Vector3{0, 0, z}));
  ada.game.Run([&] {
    BasePlayerCharacterEntity& hero = ada.Hero();
    const BaseSkill& blink = *ada.game.assets.Load<BaseSkill>("data/skills/Blink");
    hero.SetLevel(20);
    hero.Skills().Add(CharacterSkill::Create(blink, 1));
    hero.AssignSkillHotkey("5", blink);
    hero.Teleport(here + Vector3{0, 0.1f, 0}, {});
  });
  ada.LookAt(here + Vector3{0, 0, 5});
  ada.Wait(1);  // until the ceiling has faded
  ada.Key(KeyCode::Alpha5);
  ada.game.hand.Click(ada.game.Run([&] { return ada.Camera().WorldToScreenPoint(there).XY(); }));
  EXPECT_TRUE(ada.Until([&] { return Distance(ada.Hero().transform->Position(), there) < 1; }, 2))
      << ada.Hero().transform->Position().y - here.y;
}

TEST_F(BuildingByHand, AHouseOnASlopeIsSeenFromBelowIt) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor{9, 3.3f, 39}, below{9, 1, 39};
  const std::string roof = Stand("Roof", floor + Vector3{0, 3, 0}, 0, Stand("Floor", floor));
  ada.game.Run([&] { ada.Hero().Teleport(below, {}); });
  ada.Wait(1);
  EXPECT_EQ(VisibilityOf(roof), 1);
}

TEST_F(BuildingByHand, ARoofIsTornDownFromTheGround) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 4};
  const std::string base = Stand("Floor", floor);
  Stand("Wall", floor + Vector3{0, 0, -1.5f}, 180, base);
  const std::string roof = Stand("Roof", floor + Vector3{0, 3, 0}, 180, base);
  ada.Wait(0.3);
  const Vector3 seen = floor + Vector3{0, 3.6f, 0};
  ada.LookAt(seen);
  ada.game.hand.MoveTo(ada.game.Run([&] { return ada.Camera().WorldToScreenPoint(seen).XY(); }));
  ada.game.hand.Press();
  ada.Wait(1.3);
  ada.game.hand.Release();
  ASSERT_TRUE(ada.Sees("Tear down"));
  ada.Click("Tear down");
  EXPECT_TRUE(ada.Until([&] { return !Standing(roof); }, 4));
  const auto drops = ada.game.Run([&] {
    std::vector<float> heights;
    for (const auto* drop : ada.game.scenes.FindAll<ItemDropEntity>())
      if (Distance(drop->transform->Position(), floor) < 5) heights.push_back(drop->transform->Position().y - floor.y);
    return heights;
  });
  EXPECT_FALSE(drops.empty());
  for (const float height : drops) EXPECT_LT(height, 1) << "nobody gets at what hangs in the air";
}

TEST_F(BuildingByHand, WhatAWholeHouseLeavesCanBeReached) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 5};
  const std::string base = Stand("Floor", floor);
  for (const float turned : {0.0f, 90.0f, 180.0f, 270.0f})
    Stand("Wall", floor + engine::Quaternion::Euler(0, turned, 0) * Vector3{0, 0, 1.5f}, turned, base);
  const std::string upper = Stand("Floor", floor + Vector3{0, 3, 0}, 0, base);
  Stand("Roof", floor + Vector3{0, 6, 0}, 180, upper);
  ada.Wait(0.3);
  ada.game.Run([&] { const_cast<BuildingEntity*>(Standing(base))->Destroy(); });
  EXPECT_TRUE(ada.Until([&] { return Built() == 0; }, 10));
  ada.game.Run([&] {
    int found = 0;
    for (const auto* drop : ada.game.scenes.FindAll<ItemDropEntity>()) {
      const Vector3& place = drop->transform->Position();
      if (engine::Vector3{place.x - floor.x, 0, place.z - floor.z}.Magnitude() > 4) continue;
      ++found;
      EXPECT_LT(place.y - floor.y, 1) << drop->Title();
    }
    EXPECT_GT(found, 4);
  });
}

// A floor on a slope lies above the grass.
TEST_F(BuildingByHand, WhatWasDroppedBarsNoFloorAndLiesOnItAfterwards) {
  Begin(engine::Platform::Desktop);
  for (const Vector3 here : {HERE, Vector3{-12, 2.3f, 38}}) {
    ada.game.Run([&] { ada.Hero().Teleport(here, {}); });
    ada.Wait(0.5);
    const Ref<ItemDropEntity> wood = ada.game.Run([&]() -> Ref<ItemDropEntity> {
      const GameInstance& game = *GameInstance::Singleton();
      return ItemDropEntity::DropItem(game.itemDropEntityPrefab,
                                      {ada.Hero().transform->Position() + Vector3{0, 0, 4}, {}},
                                      CharacterItem::Create(GenericUtils::GenerateHashId("Wood"), 1, 2), {}, 600);
    });
    const Vector3 place = wood->transform->Position();
    const size_t built = Built();
    const BuildingEntity& floor = Point("Floor", place);
    EXPECT_EQ(ada.game.Run([&] { return floor.PlacementError(); }), UITextKeys::NONE) << floor.NameInTheWay();
    const Vector3 planks = floor.Position();
    for (int i = 0; i < 2 && Built() == built; ++i) ada.ClickOn(place), ada.Wait(0.3);
    ASSERT_GT(Built(), built);
    ada.Key(KeyCode::Escape);
    EXPECT_NEAR(wood->transform->Position().y, planks.y, 0.1f);
    const int carried = ada.Count("Wood");
    ada.ClickOn(wood->transform->Position());
    EXPECT_TRUE(ada.Until([&] { return ada.Count("Wood") == carried + 2; }));
  }
}

TEST_F(BuildingByHand, WhatLiesAtTheFootOfANewWallIsPickedUpFromBothSides) {
  Begin(engine::Platform::Desktop);
  const Vector3 floor = ada.Hero().transform->Position() + Vector3{0, 0, 4}, edge = floor + Vector3{0, 0, -1.5f};
  const std::string base = Stand("Floor", floor);
  ada.Wait(0.3);
  ada.game.Run([&] {
    for (int i = 0; i < 2; ++i)
      ItemDropEntity::DropItem(GameInstance::Singleton()->itemDropEntityPrefab, {edge, {}},
                               CharacterItem::Create(GenericUtils::GenerateHashId("Wood"), 1, 2), {}, 600);
  });
  const BuildingEntity& wall = Point("Wall", edge);
  EXPECT_EQ(ada.game.Run([&] { return wall.PlacementError(); }), UITextKeys::NONE) << wall.NameInTheWay();
  for (int i = 0; i < 2 && Built() == 1; ++i) ada.ClickOn(edge), ada.Wait(0.3);
  ASSERT_EQ(Built(), 2u);
  ada.Key(KeyCode::Escape);
  int carried = ada.Count("Wood");
  for (const float side : {-1.2f, 1.2f}) {
    ada.game.Run([&] { ada.Hero().Teleport(edge + Vector3{0, 0.1f, side}, {}); });
    ada.Wait(0.5);
    ada.Key(KeyCode::F);
    carried += 2;
    EXPECT_TRUE(ada.Until([&] { return ada.Count("Wood") == carried; })) << side;
  }
}

TEST_F(BuildingByHand, TheGameMayEndMeanwhile) {
  Begin(engine::Platform::Desktop);
  TakeFloors();
  ASSERT_TRUE(HoldsOne());
  const engine::LogCapture log;
  ada.game.Run([] { DadEzuNetworkManager::Singleton()->StopHost(); });
  EXPECT_TRUE(ada.Until([&] { return HomeFriends::PlaceOf(ada.game) == "Home"; }, 10));
  for (const std::string& line : log.Lines()) ADD_FAILURE() << line;
}
