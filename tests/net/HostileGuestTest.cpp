// Somebody comes with a character that no game could have made, and does whatever a program can. The host plays on, and
// nobody else loses anything.
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "inventory/SavedRecords.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/ItemLists.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/StorageEntity.h"

using namespace Kalvora;

namespace {

int Any(engine::SeededRandom& random, int from, int to) { return random.Next(from, to + 1); }
template <class List>
auto AnyOf(engine::SeededRandom& random, const List& list) {
  return list[static_cast<size_t>(Any(random, 0, static_cast<int>(std::size(list)) - 1))];
}

// Puts odd values into what is saved of a character.
class Spoiler {
 public:
  Spoiler(engine::SeededRandom& random, int oneIn) : random_(random), oneIn_(oneIn) {
    const auto add = [&](const auto& table) {
      std::vector<int32_t> ids;
      for (const auto& [id, data] : table) ids.push_back(id);
      if (!ids.empty()) known_.push_back(ids);
    };
    add(GameInstance::Items()), add(GameInstance::Items()), add(GameInstance::Items()), add(GameInstance::Skills());
    add(GameInstance::Attributes()), add(GameInstance::Quests()), add(GameInstance::GuildSkills());
    add(GameInstance::StatusEffects()), add(GameInstance::Currencies());
  }

  template <class Value>
  void operator()(const char* name, Value& value) {
    if constexpr (std::same_as<Value, int32_t>) {
      if (std::string_view(name) == "dataId") {
        if (value == 0 || Odd()) value = AnyOf(random_, AnyOf(random_, known_));
        return;
      }
    }
    if constexpr (std::is_arithmetic_v<Value>) {
      const std::string_view member = name;
      if (value == 0 && (member == "amount" || member == "level")) value = static_cast<Value>(Any(1, 4));
      if (value == 0 && member.ends_with("RemainsDuration") && member != "lockRemainsDuration") value = 20;
    }
    if constexpr (requires { SerializationSurrogate<Value>::Members(*this, value); })
      SerializationSurrogate<Value>::Members(*this, value);
    else if constexpr (requires { value.x, value.y; }) {
      if (Odd()) value.x = AnyFloat(), value.y = AnyFloat();
    } else if constexpr (std::is_floating_point_v<Value>) {
      if (Odd()) value = AnyFloat();
    } else if constexpr (std::is_enum_v<Value>) {
      if (Any(0, 1)) value = static_cast<Value>(Any(0, 5));
    } else if constexpr (std::same_as<Value, bool>) {
      if (Odd()) value = !value;
    } else if constexpr (std::is_integral_v<Value>) {
      if (Odd()) value = AnyNumber<Value>();
    } else if constexpr (std::same_as<Value, std::string>) {
      if (Odd()) value = AnyOf(random_, std::array{"", "x", "Rowan", "Maud", "\xff\xfe", "0_0"});
    }
  }
  template <class Record>
  void operator()(const char* name, std::shared_ptr<Record>& record) {
    (*this)(name, *record);
  }
  template <auto Get, auto Set>
  void operator()(const char* name, SaveMembers::Property<Get, Set> property) {
    if (std::string_view(name) == "id" || std::string_view(name) == "characterName") return;
    if (std::string_view(name) == "dataId" || std::string_view(name) == "entityId") return;
    if (std::string_view(name).starts_with("current") && std::string_view(name).ends_with("ion")) return;
    auto value = (property.character.*Get)();
    (*this)(name, value);
    (property.character.*Set)(value);
  }
  void operator()(const char*, std::vector<int32_t>& numbers) {
    while (Odd() && numbers.size() < 9) numbers.push_back(AnyNumber<int32_t>());
  }
  template <class Record>
  void operator()(const char* name, RecordList<std::shared_ptr<Record>>& list) {
    for (int more = Any(0, 12); more > 0; --more) list.Add(std::make_shared<Record>());
    for (int i = 0; i < list.Count(); ++i) {
      auto record = std::make_shared<Record>(*list[i]);
      (*this)(name, *record);
      list.Set(i, record);
    }
  }
  void Optional(const auto& members) { members(); }
  void Optional(const char* name, auto&& value) { (*this)(name, value); }
  void WhenRead(const auto&) {}

 private:
  int Any(int from, int to) { return ::Any(random_, from, to); }
  bool Odd() { return Any(1, oneIn_) == 1; }
  float AnyFloat() {
    return AnyOf(random_, std::array{0.0f, -1.0f, 1.0f, 5.0f, 1e9f, -3e38f, std::nanf(""), HUGE_VALF});
  }
  template <class T>
  T AnyNumber() {
    using Limits = std::numeric_limits<T>;
    return AnyOf(random_, std::array{T(0), T(1), T(2), T(5), T(100), T(-1), Limits::min(), Limits::max()});
  }

  engine::SeededRandom& random_;
  int oneIn_;
  std::vector<std::vector<int32_t>> known_;
};

class HostileGuest : public LanPlayers {
 protected:
  engine::SeededRandom random{7};
  int Any(int from, int to) { return ::Any(random, from, to); }

  // One call of her hero's, whatever her own program would say to it.
  template <class... Arguments>
  void Say(Player& player, std::string_view name, const Arguments&... arguments) {
    player.Run([&] {
      const Hero& me = *GameInstance::PlayingCharacterEntity();
      const auto behaviours = me.gameObject->GetComponents<engine::NetworkBehaviour>();
      for (size_t index = 0; index < behaviours.size(); ++index)
        for (const engine::RemoteCallInfo& call : behaviours[index]->Class().remoteCalls)
          if (name == call.name)
            player.manager->client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL,
                                             call.options.delivery, call.options.channel, [&](ByteWriter& writer) {
                                               writer.WritePackedUInt(me.ObjectId());
                                               writer.Write(static_cast<uint8_t>(index));
                                               writer.WritePackedUInt(call.index);
                                               (engine::WriteWire(writer, arguments), ...);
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
  RandomPlayer hands(7);
  int came = 0;
  for (int frame = 0; frame < 300; ++frame) {
    if (!eve.manager->IsClient() || frame == 150) {
      eve.Run([&] { eve.manager->StopClient(); });
      Seconds(0.5);
      Play(eve, StartType::Client, "Eve", [&](PlayerCharacterData& character) {
        Spoiler spoiler(random, Any(1, 20));
        SerializationSurrogate<PlayerCharacterData>::Members(spoiler, character);
      });
      came += Until([&] { return eve.Me() || !eve.manager->IsClient(); }, 10) && eve.Me();
    }
    if (frame % 50 == 0) hands.topic = Any(0, 1000);
    eve.Run([&] {
      for (int deeds = Any(0, 4); deeds > 0; --deeds) hands.Act();
    });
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
