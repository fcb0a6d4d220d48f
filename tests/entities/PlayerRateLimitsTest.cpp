// The limits for players: friends never meet them in an evening, but one attacker with ten accounts does.
#include "engine/net/Outbox.h"
#include "engine/physics/Colliders3D.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/EquipmentItems.h"
#include "inventory/ItemStacks.h"
#include "net/server/DefaultServerMessages.h"
#include "tests/net/Town.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;

namespace {

struct Villager : Town::Hero {
  using Town::Hero::ServerDropItem;  // as changed programs can call it
};

class Limits : public testing::Test {
 protected:
  static constexpr size_t PLAYERS = 10;

  static void MakeThings() {
    engine::Assets& assets = engine::App::Current().assets;
    auto& apple = assets.Create<JunkItem>("Apple");
    apple.maxStack = 30'000;
    GameInstance::AddItems({&apple});
    auto& person = assets.Create<PlayerCharacter>("Person");
    person.stats.baseStats.hp = 100;
    GameInstance::AddCharacters({&person});
    engine::GameObject& drop = assets.CreateTemplate("Drop");
    drop.AddComponent<engine::SphereCollider>().SetTrigger(true);
    GameInstance::Singleton()->itemDropEntityPrefab = &drop.AddComponent<ItemDropEntity>();
  }
  static std::vector<std::pair<std::string, float>> People() {
    std::vector<std::pair<std::string, float>> people;
    for (size_t i = 0; i < PLAYERS; ++i) people.emplace_back(engine::Str("Player ", i), static_cast<float>(i));
    return people;
  }
  // Gives all players the same address.
  void MoveTo(const std::string& address) {
    for (const Town::Hero* hero : town.heroes)
      town.host.manager.server.FindOutbox(hero->ConnectionId())->address = address;
  }
  void Wait(double seconds) { town.host.app.Step(seconds); }  // steps only the server, to save time

  Town town{People(), MakeThings};
};

}  // namespace

TEST_F(Limits, FriendsNeverMeetThem) {
  constexpr double MINUTE = 60, HOUR = 60 * MINUTE;
  const struct {
    const char* what;
    Limit limit;
    size_t players;
    int times;  // for each player
    double pause;
    bool isAsked = false;  // all ask the same player
  } cases[] = {
      {"a wedding: all congratulate at once, and talk for minutes", Limit::Chat, 8, 60, 2},
      {"a chat that lasts all evening", Limit::Chat, 8, 2000, 5},
      {"a fight of half an hour: charged shots, potions, loot", Limit::Act, 8, 3600, 0.5},
      {"a market: each of them buys, sells and tidies up as fast as a hand clicks", Limit::Act, 8, 200, 0.25},
      {"a house of 100 parts in one go, or all that is in a bag", Limit::Act, 8, 120, 0},
      {"a fifth invitation in a minute, by each of a party", Limit::Invite, 7, 5, 10, true},
      {"somebody away is invited until she comes back", Limit::Invite, 7, 30, 30, true},
      {"a party for each thing that they do in an evening", Limit::Create, 8, 20, 5 * MINUTE},
      {"the leader of a guild writes to all members", Limit::Mail, 1, 100, 0},
      {"eight who write to each other all evening", Limit::Mail, 8, 100, 2 * MINUTE},
      {"somebody who has forgotten the password of a friend's door", Limit::WrongPassword, 1, 10, 2, true},
  };
  for (const auto& each : cases) {
    MoveTo(each.what);
    Wait(10 * HOUR);
    const Town::Hero* asked = each.isAsked ? town.heroes.back() : nullptr;
    int refused = 0;
    town.host.Run([&] {
      for (int i = 0; i < each.times; ++i) {
        for (size_t who = 0; who < each.players; ++who) refused += !TryAcquire(*town.heroes[who], each.limit, asked);
        if (each.pause > 0) Wait(each.pause);
      }
    });
    EXPECT_EQ(refused, 0) << each.what;
  }
}

TEST_F(Limits, TenAccountsOfOnePlayerBuryNoVillage) {
  MoveTo("a villain's house");
  int lines = 0;
  size_t mostThings = 0;
  town.host.Run([&] {
    auto& chat = *town.host.manager.gameObject->GetComponent<DefaultServerChatHandlers>();
    chat.onSaid.Add(nullptr, [&](const ChatMessage&) { ++lines; });
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({100, 0.01f, 100});
    for (Town::Hero* hero : town.heroes) {
      hero->SetDataId(BaseGameData::MakeDataId("Person"));
      hero->SetCurrentHp(100);
      hero->NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Apple"), 1, 30'000));
    }
    for (int second = 0; second < 180; ++second) {
      if (second == 120) lines = 0;
      for (Town::Hero* hero : town.heroes)
        for (int i = 0; i < 30; ++i) {
          (hero->*&Villager::ServerDropItem)(0, 1);
          chat.OnChatMessage({.channel = ChatChannel::Global, .message = "buy gold", .sender = "Villain"}, hero);
        }
      Wait(1);
      mostThings = std::max(mostThings, town.host.manager.SpawnedObjects().size());
    }
  });
  EXPECT_GT(mostThings, 100u);
  EXPECT_LT(mostThings, 3000u);
  EXPECT_LE(lines, 2 * 60 + 10) << "in a minute, when their first breath is spent";
}
