#include "ui/hud/UIConstructBuilding.h"

#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/GameWindow.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

namespace {

struct Builder : engine::Described<Builder, BasePlayerCharacterController> {
  void Place(BuildingEntity& preview) { constructingBuildingEntity = &preview; }
};

}  // namespace

TEST(UIConstructBuilding, KeepsWhatCannotStandWhereItIs) {
  GameWindow window("ui/hud/ConstructBuilding");
  auto& chest = SpawnEntity<BuildingEntity>("Chest");
  chest.buildDistance = 5, chest.canBuildOnAnySurface = chest.hitSurface = true;
  chest.SetupAsBuildMode(window.hero);
  engine::CreateObject("Builder").AddComponent<Builder>().Place(chest);
  window.Open();
  const auto& build = window.Get<engine::Button>("Build");
  EXPECT_TRUE(build.IsInteractable());
  chest.SetPosition({20, 0, 0});
  window.Frame();
  EXPECT_FALSE(build.IsInteractable()) << "a press would throw it away";
  chest.SetPosition({2, 0, 0});
  window.Frame();
  EXPECT_TRUE(build.IsInteractable());
}
