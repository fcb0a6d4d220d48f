#include "ui/hud/UICurrentBuilding.h"

#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/HeroWindow.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

namespace {

// A controller that has a building selected and counts the orders to destroy it.
class Demolisher : public engine::Described<Demolisher, BasePlayerCharacterController> {
 public:
  void Select(BuildingEntity* building) { targetEntity = building; }
  void DestroyBuilding() override { ++count; }
  int count = 0;
};

}  // namespace

TEST(UICurrentBuilding, AsksBeforeMoreFallsThanWhatIsTornDown) {
  HeroWindow window("ui/hud/CurrentBuilding");
  HeroWindow::Speak();
  auto& controller = engine::CreateObject("Demolisher").AddComponent<Demolisher>();
  auto &floor = SpawnEntity<BuildingEntity>("Floor"), &wall = SpawnEntity<BuildingEntity>("Wall");
  floor.SetId("floor"), floor.SetCreatorId(window.hero.Id());
  wall.SetId("wall"), wall.SetCreatorId(window.hero.Id()), wall.SetParentId("floor");
  wall.destroyWhenParentDestroyed = true;
  UIMessageDialog& question = *UISceneGlobal::Singleton()->uiMessageDialog;
  const auto tearDown = [&](BuildingEntity& building) {
    controller.Select(&building);
    window.Open();
    window.Click("Tear down");
    return question.IsVisible();
  };
  EXPECT_FALSE(tearDown(wall));
  EXPECT_EQ(controller.count, 1);

  EXPECT_TRUE(tearDown(floor));
  question.OnClickNo();
  EXPECT_EQ(controller.count, 1);
  EXPECT_TRUE(tearDown(floor));
  question.OnClickYes();
  EXPECT_EQ(controller.count, 2);

  EXPECT_TRUE(tearDown(floor));
  controller.Select(&wall);
  question.OnClickYes();
  EXPECT_EQ(controller.count, 2) << "he was asked about another one";

  wall.destroyWhenParentDestroyed = false;
  EXPECT_FALSE(tearDown(floor));
  EXPECT_EQ(controller.count, 3);
}

TEST(UICurrentBuilding, OffersOnlyWhatCanBeDone) {
  HeroWindow window("ui/hud/CurrentBuilding");
  auto& controller = engine::CreateObject("Demolisher").AddComponent<Demolisher>();
  auto& wall = SpawnEntity<BuildingEntity>("Wall");
  wall.SetCreatorId(window.hero.Id());
  controller.Select(&wall);
  window.Open();
  EXPECT_THAT(window.Texts(), testing::Contains("Tear down"));
  for (const char* button : {"Use", "Lock", "Password"})
    EXPECT_THAT(window.Texts(), testing::Not(testing::Contains(button)));
}

// "Tear down" would mean the door that was opened meanwhile.
TEST(UICurrentBuilding, ClosesWhenThePlayerTurnsToSomethingElse) {
  HeroWindow window("ui/hud/CurrentBuilding");
  auto& controller = engine::CreateObject("Demolisher").AddComponent<Demolisher>();
  auto &chest = SpawnEntity<BuildingEntity>("Chest"), &door = SpawnEntity<BuildingEntity>("Door");
  const auto staysOpenAfter = [&](const auto& turn) {
    controller.Select(&chest);
    window.Open();
    EXPECT_TRUE(window.canvas->GetComponentInChildren<UICurrentBuilding>());
    turn();
    window.Frame();
    return window.canvas->GetComponentInChildren<UICurrentBuilding>() != nullptr;
  };
  EXPECT_FALSE(staysOpenAfter([&] { controller.Select(&door); }));
  EXPECT_FALSE(staysOpenAfter([&] { controller.Select(nullptr); }));
  EXPECT_FALSE(staysOpenAfter([&] { engine::DestroyNow(*chest.gameObject); }));
}
