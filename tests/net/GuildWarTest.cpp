// Guilds fight for a castle: when the war runs, who may hurt whom, and how a round ends.
#include "combat/GuildWarMonsters.h"
#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "net/guildwar/GuildWarManager.h"
#include "net/guildwar/GuildWarMapInfo.h"
#include "net/messages/GameMessages.h"
#include "net/messages/Mail.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/DefaultServerUserHandlers.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/GameNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using namespace Kalvora::MMO::GuildWar;

namespace {

using Hero = BasePlayerCharacterEntity;

// All notices of the war, in order.
std::string& Events() {
  struct WarEvents {
    std::string text;
  };
  return engine::App::Current().Shared<WarEvents>().text;
}
class Herald : public Described<Herald, DefaultServerChatHandlers> {
 public:
  void OnChatMessage(const ChatMessage& message, Hero*) override { Events() += message.message + "\n"; }
};
class Post : public Described<Post, engine::Component>, public IServerMailHandlers {
 public:
  engine::Task<bool> SendMail(Mail mail) override {
    Events() += engine::Str(mail.receiverId, " gets ", mail.title, ' ', mail.gold, ' ', mail.items.size(), '\n');
    if (isSlow) co_await engine::NextFrame();
    co_return true;
  }
  bool isSlow = false;
};
class Coachman : public Described<Coachman, BaseGameNetworkManager> {
 public:
  using BaseGameNetworkManager::WarpCharacter;
  void WarpCharacter(Hero& character, const std::string& mapName, const engine::Vector3&, bool,
                     const engine::Vector3&) override {
    Events() += engine::Str(character.CharacterName(), " is sent to ", mapName, '\n');
  }
};

// Ada is in the guild Wolves, Ben in the Bears, Cid in none. The clock stands at Friday, a second before eight in the
// evening.
class GuildWarTest : public testing::Test {
 protected:
  GuildWarTest() {
    game.time.secondsEastOfUtc = 3600;
    SetTime(19, 59, 59);
    auto& object = engine::CreateObject("Network");
    object.AddComponent<DefaultServerUserHandlers>();
    object.AddComponent<DefaultServerGuildHandlers>();
    object.AddComponent<Herald>();
    object.AddComponent<Post>();
    object.AddComponent<Coachman>();
    Host();
    war = GuildWarManager::Singleton();
    map.friday = {.isOn = true, .startTime = 20, .endTime = 22};
    map.winMailTitle = "a prize";
    map.winRewardGold = 50;
    map.winRewardItems = {{&game.Make<JunkItem>("Medal"), 1}, {nullptr, 1}};
    map.participantMailTitle = "thanks";
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
    for (const int32_t guild : {1, 2})
      GameInstance::ServerGuildHandlers()->SetGuild(guild, {guild, guild == 1 ? "Wolves" : "Bears", "leader"});
    ada = &Enter("Ada", 1), ben = &Enter("Ben", 2), cid = &Enter("Cid", 0);
  }
  Hero& Enter(const char* name, int32_t guildId) {
    auto& hero = game.Spawn<Hero>(name);
    hero.SetId(name);
    hero.SetUserId(name);
    hero.SetCharacterName(name);
    hero.SetGuildId(guildId);
    hero.SetRespawnMapName("home");
    GameInstance::ServerUserHandlers()->AddPlayerCharacter(engine::ConnectionId{100} + ++heroes, hero);
    return hero;
  }
  void SetTime(int hour, int minute, int second = 0) {
    constexpr int64_t FRIDAY = 1'798'156'800;  // 2026-12-25
    game.time.SetUnixMilliseconds((FRIDAY + (hour - 1) * 3600 + minute * 60 + second) * 1000);
  }
  static std::string DestroyHeart(const Hero& attacker) {
    Events().clear();
    SpawnEntity<GuildWarCastleHeart>("Heart").Killed(attacker.GetInfo());
    return Events();
  }
  std::string Next(double seconds = 1.1) {
    Events().clear();
    game.Seconds(seconds);
    return Events();
  }

  engine::LogCapture log;  // expects the complaint that there is no ground to walk on
  TestGame game;
  GuildWarMapInfo& map = game.Make<GuildWarMapInfo>("Castle");
  GuildWarManager* war = nullptr;
  int heroes = 0;
  Hero *ada = nullptr, *ben = nullptr, *cid = nullptr;
};

}  // namespace

TEST_F(GuildWarTest, IsFoughtInRoundsByTheClock) {
  EXPECT_EQ(Next(0.5), "");
  EXPECT_EQ(Next(2.0),
            "Guild war started !!\nAda is sent to home\nBen is sent to home\nCid is sent to home\n"
            "Current guild war round ended !!\n")
      << "nobody holds the castle yet";
  EXPECT_TRUE(war->GuildWarRunning());
  EXPECT_EQ(Next(), "");

  const std::string wolvesHaveWon =
      "Ada gets a prize 50 1\nBen gets thanks 0 0\nCid gets thanks 0 0\nBen is sent to home\nCid is sent to home\n";
  EXPECT_EQ(DestroyHeart(*ada), "Wolves can occupy the castle and win this round.\n" + wolvesHaveWon);
  EXPECT_EQ(war->DefenderGuildId(), 1);
  SetTime(20, 14, 50);
  EXPECT_EQ(Next(), "");
  SetTime(20, 15, 10);
  EXPECT_EQ(Next(),
            "Current guild war round ended !!\nWolves can defend the castle and win this round.\n" + wolvesHaveWon);
  EXPECT_EQ(DestroyHeart(*cid), "") << "who has no guild wins nothing";
  EXPECT_EQ(war->DefenderGuildId(), 1);

  SetTime(22, 0);
  EXPECT_EQ(Next(), "Guild war ended !!\nWolves can defend the castle and win this round.\n" + wolvesHaveWon);
  EXPECT_FALSE(war->GuildWarRunning());
  EXPECT_EQ(Next(), "");
}

// The host leads everybody to another map during the war, and back.
TEST_F(GuildWarTest, BeginsAnewAfterOneThatNobodyHasSeenEnd) {
  map.saturday = map.friday;
  constexpr int DAY = 24;
  const struct {
    const char* what;
    int hour;
    bool isRunning, isNew;
  } CASES[] = {{"the same evening", 21, true, false},
               {"the next morning", DAY + 9, false, false},
               {"the next evening", DAY + 20, true, true}};
  for (const auto& back : CASES) {
    SetTime(20, 0);
    (void)Next();
    DestroyHeart(*ada);
    ASSERT_EQ(war->DefenderGuildId(), 1);
    BaseGameNetworkManager::SetCurrentMapInfo(nullptr);
    (void)Next();
    SetTime(back.hour, 5);
    (void)Next();
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
    const std::string news = Next();
    EXPECT_EQ(news.contains("Guild war started !!"), back.isNew) << back.what;
    EXPECT_FALSE(news.contains("Guild war ended !!")) << back.what;
    EXPECT_EQ(war->GuildWarRunning(), back.isRunning) << back.what;
    EXPECT_EQ(war->DefenderGuildId(), back.isNew ? 0 : 1) << back.what;
    war->Clean();
    war->StartServer();
  }
}

// The winner's prize is sent at once, the other letters one by one in later steps: hundreds in one step would hold up
// everybody's game.
TEST_F(GuildWarTest, WritesOneLetterAfterTheOther) {
  (void)Next(2.0);
  war->gameObject->GetComponent<Post>()->isSlow = true;
  const std::string now = DestroyHeart(*ada), then = Next();
  EXPECT_TRUE(now.contains("Ada gets a prize") && !now.contains("Ben gets thanks")) << now;
  EXPECT_EQ(then, "Ben gets thanks 0 0\nCid gets thanks 0 0\n");
}

TEST_F(GuildWarTest, KnowsFriendAndFoe) {
  (void)Next(2.0);
  DestroyHeart(*ada);  // the Wolves hold the castle
  auto& guard = game.Spawn<GuildWarMonsterCharacterEntity>("Guard");
  auto& heart = game.Spawn<GuildWarCastleHeart>("Heart");
  auto& boar = game.Spawn<MonsterCharacterEntity>("Boar");
  auto& pet = game.Spawn<MonsterCharacterEntity>("Pet");
  pet.Summon(*ben, SummonType::Skill, 1);

  const struct {
    const BaseCharacterEntity &subject, &target;
    std::string_view is;
  } cases[] = {
      {*ada, *ben, "foe"},  {*cid, *cid, "friend"},  {*cid, *ada, "foe"},      {*ada, guard, "friend"},
      {*ben, guard, "foe"}, {*cid, guard, "foe"},    {*ada, pet, "foe"},       {*ben, pet, "friend"},
      {*ada, boar, "foe"},  {guard, *ada, "friend"}, {guard, *ben, "foe"},     {guard, *cid, "foe"},
      {guard, pet, "foe"},  {guard, boar, "foe"},    {guard, heart, "friend"}, {pet, *ben, "friend"},
      {pet, *ada, "foe"},   {pet, guard, "foe"},     {boar, guard, "friend"},  {boar, *ada, "foe"},
  };
  for (const auto& each : cases) {
    const EntityInfo target = each.target.GetInfo();
    const std::string who = each.subject.Name() + " and " + each.target.Name();
    EXPECT_EQ(map.IsAlly(each.subject, target), each.is == "friend") << who;
    EXPECT_EQ(map.IsEnemy(each.subject, target), each.is == "foe") << who;
  }
  EXPECT_FALSE(map.IsAlly(*ada, EntityInfo::Empty) || map.IsEnemy(guard, EntityInfo::Empty));

  const std::pair<const BaseCharacterEntity*, bool> attackers[] = {
      {ada, false}, {ben, true}, {cid, false}, {&pet, true}, {&boar, false}};
  for (const auto& [attacker, mayHurt] : attackers)
    EXPECT_EQ(guard.CanReceiveDamageFrom(attacker->GetInfo()), mayHurt) << attacker->Name();
  SetTime(22, 0);
  (void)Next();
  EXPECT_FALSE(guard.CanReceiveDamageFrom(ben->GetInfo())) << "in times of peace nobody can";
}

TEST(GuildWars, AreKnownToAllPlayers) {
  GameNet net({.clients = 1});
  net.host.Run([] {
    auto& map = engine::App::Current().assets.Create<GuildWarMapInfo>("Castle");
    for (EventTime* day :
         {&map.sunday, &map.monday, &map.tuesday, &map.wednesday, &map.thursday, &map.friday, &map.saturday})
      *day = {.isOn = true, .startTime = 0, .endTime = 24};
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
  });
  const auto isRunning = [] { return GuildWarManager::Singleton()->GuildWarRunning(); };
  EXPECT_FALSE(net.clients[0]->Run(isRunning));
  net.Seconds(1.2);
  EXPECT_TRUE(net.clients[0]->Run(isRunning));
  net.Join();
  net.Seconds(0.5);
  EXPECT_TRUE(net.clients[1]->Run(isRunning)) << "who comes later is told";
}
