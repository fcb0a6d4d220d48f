// Somebody comes with a character that no game could have made, and calls and asks whatever a program can, with
// anything that fits. The host plays on, and nobody else loses anything.
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/ItemLists.h"
#include "tests/kit/OddValues.h"
#include "tests/net/LanPlayers.h"
#include "tests/net/Spoiler.h"
#include "tests/server/EveryRequest.h"
#include "world/buildings/StorageEntity.h"

using namespace Kalvora;

namespace {

class HostileGuest : public LanPlayers {
 protected:
  engine::SeededRandom random{7};
  int Any(int from, int to) { return Kalvora::Any(random, from, to); }

  // ---- a call that its receiver can read, out of what callers usually say
  std::vector<uint8_t> Arguments(const engine::RemoteCallInfo& call, const std::vector<uint32_t>& objects,
                                 const Vector3& here) {
    for (int attempt = 0; attempt < 200; ++attempt) {
      ByteWriter writer;
      for (int atoms = Any(0, 6); atoms > 0; --atoms) switch (Any(0, 8)) {
          case 0:
          case 1:
          case 2:
            writer.WritePackedUInt(AnyOf(random, objects));
            break;
          case 3:
            writer.Write(
                Vector3{here.x + static_cast<float>(Any(-4, 4)), here.y, here.z + static_cast<float>(Any(-4, 4))});
            break;
          case 4:
            engine::WriteWire(writer, Quaternion::Euler(0, static_cast<float>(Any(0, 360)), 0));
            break;
          case 5:
            writer.Write(AnyOf(random, std::array{0.0f, 1e30f, std::nanf(""), -HUGE_VALF}));
            break;
          case 6:
            writer.Write(std::string(static_cast<size_t>(Any(0, 3)), 'a'));
            break;
          default:
            writer.Write(static_cast<uint8_t>(AnyOf(random, std::array{0, 1, 2, 3, 4, 8, 127, 255})));
        }
      ByteReader reader(writer.Bytes());
      if (call.fits(reader) && reader.Left() == 0) return writer.Take();
    }
    return {};
  }

  void CallAnything(Player& player) {
    player.Run([&] {
      Hero* me = GameInstance::PlayingCharacterEntity();
      if (!me) return;
      std::vector<uint32_t> objects{0, 1};
      std::vector<engine::NetworkObject*> mine;
      for (engine::NetworkObject* object : player.manager->SpawnedObjects()) {
        if (Distance(object->gameObject->transform.Position(), me->transform->Position()) < 12)
          objects.push_back(object->ObjectId());
        if (object->IsOwnerClient()) mine.push_back(object);
      }
      engine::NetworkObject& object = *AnyOf(random, mine);
      const auto behaviours = object.gameObject->GetComponents<engine::NetworkBehaviour>();
      const auto index = static_cast<size_t>(Any(0, static_cast<int>(behaviours.size()) - 1));
      const auto& calls = behaviours[index]->Class().remoteCalls;
      if (calls.empty()) return;
      const engine::RemoteCallInfo call = AnyOf(random, calls);
      if (call.to == engine::To::One || call.from != engine::From::OwnerClient) return;
      const std::vector<uint8_t> arguments = Arguments(call, objects, me->transform->Position());
      player.manager->client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL,
                                       call.options.delivery, call.options.channel, [&](ByteWriter& writer) {
                                         writer.WritePackedUInt(object.ObjectId());
                                         writer.Write(static_cast<uint8_t>(index));
                                         writer.WritePackedUInt(call.index);
                                         writer.WriteBytes(arguments);
                                       });
    });
  }
  void AskAnything(Player& player) {
    const int wanted = Any(0, static_cast<int>(std::tuple_size_v<decltype(REQUESTS)>) - 1);
    int at = 0;
    const Everywhere odd{AnyOf(random, std::array<int64_t, 8>{LEAST, GREATEST, -1, 0, 1, 2, 3, 7}),
                         {"Rowan", "Maud", "chest", "Eve"}};
    player.Run([&] {
      ForEachRequest([&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
        if (at++ == wanted)
          (void)player.manager->client.Ask(engine::SERVER_CONNECTION, request, odd.template Make<Asked>());
      });
    });
  }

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
