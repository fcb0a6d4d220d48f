#include "ui/hud/UIConstructBuilding.h"

#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/GameWindow.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

TEST(UIConstructBuilding, KeepsWhatCannotStandWhereItIs) {
  GameWindow window("ui/hud/ConstructBuilding");
  auto& prefab = window.assets.CreateTemplate("Chest").AddComponent<BuildingEntity>();
  prefab.buildDistance = 5, prefab.canBuildOnAnySurface = true;
  auto& builder = engine::CreateObject("Builder").AddComponent<BasePlayerCharacterController>();
  BuildingEntity& chest = builder.InstantiateConstructingBuilding(prefab);
  chest.hitSurface = true;
  window.Open();
  const auto& build = window.Get<engine::Button>("Build");
  EXPECT_TRUE(build.IsInteractable());
  chest.SetPosition({20, 0, 0});
  window.Frame();
  EXPECT_FALSE(build.IsInteractable()) << "a press would throw it away";
  chest.SetPosition({2, 0, 0});
  window.Frame();
  EXPECT_TRUE(build.IsInteractable());
  window.Click("Cancel");
  EXPECT_FALSE(builder.ConstructingBuildingEntity());
}
