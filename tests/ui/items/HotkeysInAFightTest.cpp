// A new hero of the starter game fights a monster with the hotkeys that it begins with.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "inventory/ItemStacks.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;

namespace {

class HotkeysInAFight : public LanPlayers {};

}  // namespace

TEST_F(HotkeysInAFight, AKeyStrikesAndAnotherHeals) {
  Player& player = Start("Ada");
  ASSERT_TRUE(Enters(player, StartType::SinglePlayer, "Ada"));
  Seconds(1);
  Hero& ada = *player.Me();
  Ref<BaseMonsterCharacterEntity> monster;
  player.Run([&] {
    GameObject& screen = engine::CreateObject("Screen");
    screen.AddComponent<engine::Canvas>();
    engine::Instantiate(*player.app.assets.Load<GameObject>("ui/items/Hotkeys"),
                        {.parent = &screen, .worldPose = false, .active = true});
    monster = player.app.scenes.FindAll<BaseMonsterCharacterEntity>().front();
    ada.Teleport(monster->transform->Position() + Vector3{1, 0, 0}, Quaternion::Euler(0, -90, 0));
  });
  const auto press = [&](engine::KeyCode key) {
    player.app.Shared<engine::Input>().Feed(engine::KeyPressed{key});
    player.app.Shared<engine::Input>().Feed(engine::KeyReleased{key});
  };
  Seconds(0.5);
  press(engine::KeyCode::Alpha1);
  EXPECT_TRUE(Until([&] { return ada.SkillUsages().Count() > 0; }, 5));
  const auto isStruck = [&] { return !monster || monster->CurrentHp() < monster->MaxHp(); };
  // One blow may miss; the next one waits until the skill has cooled down.
  for (int blows = 1; blows < 4 && !Until(isStruck, 8); ++blows) press(engine::KeyCode::Alpha1);
  EXPECT_TRUE(isStruck());

  const auto potions = [&] {
    return player.Run([&] {
      return CharacterDataExtension::CountNonEquipItems(ada, Kalvora::BaseGameData::MakeDataId("RedPotion"));
    });
  };
  player.Run([&] { ada.SetCurrentHp(ada.MaxHp() / 2); });  // at full health the key declines
  const int32_t before = potions();
  press(engine::KeyCode::Alpha2);
  EXPECT_TRUE(Until([&] { return potions() == before - 1; }, 5));
  EXPECT_TRUE(Until([&] { return player.app.scenes.FindByName("LockSeconds") != nullptr; }, 3)) << "when the next one";
}
