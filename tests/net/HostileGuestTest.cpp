// Somebody comes with a character that no game could have made, and calls and asks whatever a program can, with
// anything that fits. The host plays on, and nobody else loses anything.
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/ItemLists.h"
#include "tests/net/HostilePlayers.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/StorageEntity.h"

using namespace Kalvora;

namespace {

class HostileGuest : public HostilePlayers {
 protected:
  static std::string Describe(const Hero& hero) {
    return engine::Str(hero.CharacterName(), " | ", Show(hero.NonEquipItems()), " | ", Show(hero.EquipItems()), " | ",
                       hero.Gold(), ' ', hero.UserGold(), ' ', hero.UserCash(), " | ", hero.PartyId(), ' ',
                       hero.GuildId(), " | ", hero.Level(), ' ', hero.Buffs().Count(), hero.IsDead() ? " dead" : "");
  }
};

}  // namespace

TEST_F(HostileGuest, HarmsNobodyElse) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud"), &eve = Start("Eve");
  host.manager->enableGmCommands = DadEzuNetworkManager::EnableGmCommandType::HostOnly;
  const auto rich = [](PlayerCharacterData& character) {
    character.SetGold(1000);
    character.SetUserGold(500);
  };
  Play(host, StartType::Host, "Rowan", rich);
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  maud.home = eve.home = host.home;
  Play(maud, StartType::Client, "Maud", rich);
  ASSERT_TRUE(Until([&] { return maud.Me() != nullptr; }));
  Seconds(1);
  const auto chest = [&] {
    return GameInstance::ServerStorageHandlers()->GetAllStorageItems().Get({StorageType::Building, "chest"});
  };
  host.Run([&] {
    BuildingSaveData placed;
    placed.id = "chest";
    placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
    placed.creatorId = "Rowan";
    placed.currentHp = 2'000'000'000;  // whoever is strong may smash it
    placed.position = host.Me()->transform->Position() + Vector3{1, 0, 1};
    ASSERT_TRUE(host.manager->CreateBuildingEntity(placed, true));
    const auto& items = GameInstance::Items();
    auto& stored = GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Building, "chest"});
    int left = 5;
    for (const auto& [id, item] : items)
      if (left-- > 0) stored.Add(CharacterItem::Create(*item, 1, 1));
  });
  const auto everything = [&] {
    return host.Run([&] {
      std::string text = Show(chest());
      for (const char* id : {"Rowan", "Maud"})
        if (const Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(id))
          text += "\n" + Describe(*hero);
      return text;
    });
  };
  const std::string before = everything();
  int came = 0;
  for (int frame = 0; frame < 600; ++frame) {
    if (!eve.manager->IsClient() || frame == 300) {
      eve.Run([&] { eve.manager->StopClient(); });
      Seconds(0.5);
      Play(eve, StartType::Client, "Eve", [&](PlayerCharacterData& character) {
        Spoiler spoiler(random, Any(1, 20));
        SerializationSurrogate<PlayerCharacterData>::Members(spoiler, character);
      });
      came += Until([&] { return eve.Me() || !eve.manager->IsClient(); }, 10) && eve.Me();
    }
    for (int calls = Any(0, 3); calls > 0; --calls) CallAnything(eve);
    if (frame % 10 == 0) AskAnything(eve);
    Frame();
    ASSERT_EQ(everything(), before) << "frame " << frame;
  }
  EXPECT_GT(came, 0);
}

// Each door that slams, and each bite, everybody around sees and hears.
TEST_F(HostileGuest, DoesInAMomentNoMoreThanHandsCan) {
  Player &host = Start("Rowan"), &eve = Start("Eve");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  eve.home = host.home;
  Play(eve, StartType::Client, "Eve");
  ASSERT_TRUE(Until([&] { return eve.Me() != nullptr; }));
  int slams = 0, bites = 0;
  const uint32_t door = host.Run([&] {
    Hero& guest = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Eve");
    const auto& apple = *engine::App::Current().assets.Load<BaseItem>("data/items/Apple");
    for (int i = 0; i < 20; ++i) guest.NonEquipItems().Insert(0, CharacterItem::Create(apple, 1, 20));
    guest.onApplyBuff.Add(nullptr, [&](int32_t, BuffType, int16_t) { ++bites; });
    BuildingSaveData placed;
    placed.id = "door";
    placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Door"));
    placed.currentHp = 200;
    placed.position = guest.transform->Position() + Vector3{1, 0, 1};
    auto& made = dynamic_cast<DoorEntity&>(*host.manager->CreateBuildingEntity(placed, true));
    made.onOpen.Add(nullptr, [&] { ++slams; });
    return made.ObjectId();
  });
  Seconds(1);
  for (int i = 0; i < 200; ++i) {
    Say(eve, "ServerOpenDoor", door, std::string());
    Say(eve, "ServerCloseDoor", door);
    Say(eve, "ServerUseItem", int16_t{0});
  }
  Seconds(1);
  EXPECT_GT(slams, 10);
  EXPECT_LT(slams, 45);
  EXPECT_GT(bites, 0);
  EXPECT_LT(bites, 8);
}
