// Players build out of one stack, one after the other, in the starter game: with the mouse, a crosshair, and fingers.
#include "character/CharacterDataCache.h"
#include "core/GenericUtils.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/GamePlayer.h"
#include "ui/items/UICharacterHotkeys.h"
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
  ada.game.Run([] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Floor"); });  // as the bag does
  for (int tries = 0; tries < 8 && Built() < 3; ++tries) {
    ASSERT_TRUE(ada.Sees("Build here"));
    ada.Click("Build here");
    Walk();
  }
  EXPECT_EQ(Built(), 3u);
  EXPECT_FALSE(HoldsOne());
}
