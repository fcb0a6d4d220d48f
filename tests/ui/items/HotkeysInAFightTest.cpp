// A new hero of the starter game fights a monster with the hotkeys that it begins with.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/BasePlayerCharacterController.h"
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

// On a slow line, the host has begun a reload before a guest knows, and the bag's places are known late.
TEST_F(HotkeysInAFight, AGuestsKeysAreNotLost) {
  const auto make = [](const char* item, int16_t amount) {
    return CharacterItem::Create(BaseGameData::MakeDataId(item), 1, amount);
  };
  Player &host = Start("Rowan"), &guest = Start("Maud");
  guest.app.preferences.SetText("SETTING_STEERING", "ShooterController");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  for (Player* player : {&host, &guest})
    player->Run([] { GameInstance::Singleton()->inventorySystem = InventorySystem::Simple; });
  Seconds(1);
  network.SetLine({.delayMs = 150});
  Hero& maud = *host.Run([&] { return GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]); });
  host.Run([&] {
    maud.SetLevel(20);
    for (const char* skill : {"SureShot", "KindLight"})
      maud.Skills().Add(CharacterSkill::Create(BaseGameData::MakeDataId(skill), 1));
    maud.NonEquipItems().Clear();
    for (const auto& item : {make("MusketBall", 20), make("BluePotion", 5), make("RedPotion", 1)})
      maud.NonEquipItems().Add(item);
    maud.Teleport({2, 0, -60}, {});  // in the village nobody fights
  });
  const auto press = [&](HotkeyType type, const char* id) {
    guest.Run([&] { BasePlayerCharacterController::Singleton()->UseHotkey(type, id, {}); });
  };
  for (const auto& [skill, secondsAfterShot] : {std::pair("KindLight", 0.75), {"SureShot", 0.4}}) {
    host.Run([&] {
      auto hands = std::make_shared<EquipWeapons>();
      hands->rightHand = make("ThunderMusket", 1);
      hands->rightHand->ammo = 1;
      maud.SetEquipWeapons(hands);
      maud.SkillUsages().Clear();
      maud.SetCurrentMp(maud.MaxMp());
    });
    Seconds(2);
    guest.Run([&] { guest.Me()->Attack(false); });
    Seconds(secondsAfterShot);
    press(HotkeyType::Skill, skill);
    EXPECT_TRUE(Until([&] { return maud.SkillUsages().Count() > 0; }, 6)) << skill;
  }

  Seconds(3);
  host.Run([&] { maud.SetCurrentHp(50), maud.SetCurrentMp(1); });
  Seconds(1);
  press(HotkeyType::Item, "RedPotion");
  Seconds(0.1);
  press(HotkeyType::Item, "BluePotion");
  Seconds(2);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(maud, BaseGameData::MakeDataId("BluePotion")), 4);
}
