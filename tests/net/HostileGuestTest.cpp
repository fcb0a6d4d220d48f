// Somebody comes with a character that no game could have made, and calls and asks whatever a program can, with
// anything that fits. The host plays on, and nobody else loses anything.
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/ItemLists.h"
#include "tests/net/HostilePlayers.h"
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
