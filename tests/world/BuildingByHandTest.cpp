// Players build out of one stack, one after the other, in the starter game: with the mouse, a crosshair, and fingers.
#include "character/CharacterDataCache.h"
#include "core/GenericUtils.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/GamePlayer.h"
#include "world/buildings/BuildingEntity.h"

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
  void TakeFloors() {
    ada.Key(KeyCode::I);
    ada.Choose("Floor");
    ada.Click("Use");
    ada.Wait(0.3);
  }
  void GoOn() {
    ada.game.Run([&] { ada.Hero().Teleport(ada.Hero().transform->Position() + Vector3{0, 0, 7}, {}); });
    ada.Wait(0.5);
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

  static constexpr Vector3 HERE{26, 0, 12};  // one may build here
  HomeFriends friends;
  GamePlayer ada{friends};
};

}  // namespace

TEST_F(BuildingByHand, TwoClicksForEachOfAStack) {
  Begin(engine::Platform::Desktop);
  TakeFloors();
  size_t built = 0;
  for (const Vector3& place : {Vector3(3, 0, 0), Vector3(-3, 0, 0), Vector3(0, 0, 3)}) {
    EXPECT_TRUE(HoldsOne());
    EXPECT_EQ(Built(), built);
    for (int i = 0; i < 2; ++i) ada.ClickOn(ada.Hero().transform->Position() + place), ada.Wait(0.3);
    EXPECT_EQ(Built(), ++built);
  }
  EXPECT_FALSE(HoldsOne()) << "the stack is used up";
  EXPECT_LT(ada.Away(HERE), 0.5f) << "no click has sent her off";
}

TEST_F(BuildingByHand, OnePlaceThatIsRefusedIsNotTheEnd) {
  Begin(engine::Platform::Desktop);
  TakeFloors();
  ada.ClickOn(ada.Hero().transform->Position());
  EXPECT_TRUE(ada.Sees("You are in the way"));
  EXPECT_TRUE(HoldsOne());
  ada.Key(KeyCode::Escape);
  ada.Wait(0.3);
  EXPECT_FALSE(HoldsOne());
  EXPECT_EQ(Built(), 0u);
}

TEST_F(BuildingByHand, OneClickWithACrosshair) {
  Begin(engine::Platform::Desktop);
  ada.Key(KeyCode::Escape);
  for (const char* words : {"Settings", "Camera", "Crosshair"}) ada.Click(words);
  ada.Key(KeyCode::Escape);
  ada.Wait(0.5);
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

TEST_F(BuildingByHand, OneTapForEachOnAPhone) {
  Begin(engine::Platform::Mobile);
  TakeFloors();
  for (size_t built = 1; built <= 3; ++built) {
    EXPECT_TRUE(ada.Sees("Build here"));
    ada.Click("Build here");
    ada.Wait(0.3);
    EXPECT_EQ(Built(), built);
    GoOn();
  }
  EXPECT_FALSE(HoldsOne());
}
