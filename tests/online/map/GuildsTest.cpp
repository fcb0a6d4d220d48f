// Guilds with members on two maps: founding, joining, changing and ending them.
#include "net/client/ClientStorageActions.h"
#include "net/messages/BankMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerGroups.h"
#include "tests/online/map/SocialTown.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

class OnlineGuilds : public testing::Test {
 protected:
  std::string Purse(const char* name) {
    return town.As(name, [](auto& hero) { return engine::Str(hero.Gold(), " gold, ", Show(hero.NonEquipItems())); });
  }
  // The guild as a member's program has it.
  GuildData Guild(const char* name) {
    return town.Person(name).Run([] {
      const auto& guild = GameInstance::JoinedGuild();
      return guild ? *guild : GuildData();
    });
  }
  int32_t Role(const char* name) {
    return town.As(name, [](auto& hero) { return int32_t{hero.GuildRole()}; });
  }
  std::vector<SocialCharacterData> Applicants(const char* name) {
    const auto asked = town.Begin(name, Consts::GET_GUILD_REQUESTS);
    EXPECT_TRUE(town.Until([&] { return asked.IsDone(); }));
    return asked.Result().response.guildRequests;
  }
  std::vector<GuildListEntry> Found(const std::string& name) {
    const auto asked = town.Begin("Cat", Consts::FIND_GUILDS,
                                  {.guildName = name, .fieldOptions = GuildListFieldOptions::CurrentMembers});
    EXPECT_TRUE(town.Until([&] { return asked.IsDone(); }));
    EXPECT_EQ(asked.Result().code, engine::AckCode::Success);
    return asked.Result().response.guilds;
  }
  // Makes the guild Wolves: Ada leads it in the village, Cat joins it in the forest.
  void MakeWolves() {
    town.MakeGuild("Ada", "Wolves");
    EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, {true}), "done");
    EXPECT_EQ(town.Ask("Cat", Consts::SEND_GUILD_REQUEST, {town.GuildId()}), "UI_GUILD_REQUEST_ACCEPTED");
    EXPECT_EQ(town.GuildOf("Ada"), "Ada* Cat");
    EXPECT_EQ(town.GuildOf("Cat"), "Ada* Cat");
  }
  SocialTown town;
};

}  // namespace

TEST_F(OnlineGuilds, CostTheirPriceOnceAndOnlyIfTheyAreFounded) {
  EXPECT_EQ(town.Ask("Ada", Consts::CREATE_GUILD, {"Wolves"}), "UI_ERROR_NOT_ENOUGH_GOLD");
  town.MakeGuild("Ada", "Wolves");
  EXPECT_EQ(Purse("Ada"), "100 gold, Apple");
  EXPECT_EQ(town.GuildOf("Ada"), "Ada*");
  EXPECT_EQ(town.As("Ada", [](auto& hero) { return hero.GuildName(); }), "Wolves");
  for (const char* name : {"Ben", "Cat"}) town.As(name, [](auto& hero) { hero.SetGold(1100); });
  EXPECT_EQ(town.Ask("Ben", Consts::CREATE_GUILD, {" WOLVES"}), "UI_ERROR_GUILD_NAME_EXISTED");
  EXPECT_EQ(town.Ask("Ben", Consts::CREATE_GUILD, {"   "}), "UI_ERROR_GUILD_NAME_TOO_SHORT");
  EXPECT_EQ(Purse("Ben"), "1100 gold, Apple*3");

  // Two players found guilds of the same name at once, on two maps. Only one succeeds, and the other keeps the gold.
  const auto ben = town.Begin("Ben", Consts::CREATE_GUILD, {"Boxes"});
  const auto cat = town.Begin("Cat", Consts::CREATE_GUILD, {"Boxes"});
  ASSERT_TRUE(town.Until([&] { return ben.IsDone() && cat.IsDone(); }));
  EXPECT_NE(ben.Result().code, cat.Result().code);
  const std::string rich = "1100 gold, Apple*3", poor = "100 gold, Apple";
  EXPECT_EQ(Purse("Ben"), town.GuildOf("Ben").empty() ? rich : poor);
  EXPECT_EQ(Purse("Cat"), town.GuildOf("Cat").empty() ? rich : poor);
  EXPECT_NE(town.GuildOf("Ben").empty(), town.GuildOf("Cat").empty());
  const char* second = town.GuildOf("Ben").empty() ? "Ben" : "Cat";
  for (const char* alike : {"\u0412\u043E\u0445\u0435\u0455", "Box\u0435s"})  // all letters Russian; only one
    EXPECT_EQ(town.Ask(second, Consts::CREATE_GUILD, {alike}), "UI_ERROR_GUILD_NAME_EXISTED");
  EXPECT_EQ(Purse(second), rich);

  town.Forget(town.Person("Ada"));
  town.Seconds(15);
  town.Join("Ada");
  town.Seconds(0.5);
  EXPECT_EQ(town.GuildOf("Ada"), "Ada*");
  EXPECT_EQ(Purse("Ada"), "100 gold, Apple");
}

TEST_F(OnlineGuilds, SayTheSameOnAllMaps) {
  MakeWolves();
  const std::string cat = town.Id("Cat");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_MESSAGE, {"Howl!"}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_MESSAGE2, {"Run."}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_OPTIONS, {"{}"}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_ROLE, {2, "Cook", true, true, 50}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_MEMBER_GUILD_ROLE, {cat, 2}), "done");
  GuildData guild = Guild("Cat");
  EXPECT_EQ(guild.guildMessage + guild.guildMessage2 + guild.options, "Howl!Run.{}");
  EXPECT_EQ(guild.GetRole(2).roleName, "Cook");
  EXPECT_EQ(guild.GetRole(2).shareExpPercentage, 20);
  EXPECT_EQ(guild.GetMemberRole(cat), 2);
  EXPECT_EQ(Role("Cat"), 2);

  // Both members earn experience, and the guild gains a level and with it one skill point.
  const int32_t hunt = town.InVillage([] { return GameInstance::GuildSkills().begin()->first; });
  EXPECT_EQ(town.Ask("Ada", Consts::INCREASE_GUILD_SKILL_LEVEL, {hunt}), "UI_ERROR_NOT_ENOUGH_GUILD_SKILL_POINT");
  for (const char* name : {"Ada", "Cat"})
    town.As(name, [](auto& hero) { GameInstance::ServerGuildHandlers()->IncreaseGuildExp(hero, 60); });
  town.Seconds(2);
  for (const char* name : {"Ada", "Cat"}) {
    guild = Guild(name);
    EXPECT_EQ(engine::Str(guild.level, ' ', guild.exp, ' ', guild.skillPoint), "2 20 1") << name;
  }
  const auto learns = town.Begin("Ada", Consts::INCREASE_GUILD_SKILL_LEVEL, {hunt});
  town.As("Cat", [](auto& hero) { GameInstance::ServerGuildHandlers()->IncreaseGuildExp(hero, 1); });
  EXPECT_EQ(town.Ask("Ada", Consts::INCREASE_GUILD_SKILL_LEVEL, {hunt}), "UI_ERROR_NOT_ENOUGH_GUILD_SKILL_POINT");
  town.Seconds(2);
  for (const char* name : {"Ada", "Cat"}) {
    guild = Guild(name);
    EXPECT_EQ(engine::Str(guild.level, ' ', guild.exp, ' ', guild.skillPoint), "2 21 0") << name;
    EXPECT_EQ(guild.GetSkillLevel(hunt), 1);
  }
  town.As("Cat", [](auto& hero) { GameInstance::ServerGuildHandlers()->IncreaseGuildExp(hero, 1000); });
  town.Seconds(2);
  EXPECT_EQ(town.Ask("Ada", Consts::INCREASE_GUILD_SKILL_LEVEL, {hunt}), "done");
  guild = Guild("Cat");
  EXPECT_EQ(engine::Str(guild.level, ' ', guild.skillPoint, ' ', guild.GetSkillLevel(hunt)), "3 0 2");

  EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_GUILD_GOLD, {{.gold = 70}}), "done");
  EXPECT_EQ(town.Ask("Cat", Consts::WITHDRAW_GUILD_GOLD, {{.gold = 71}}), "UI_ERROR_NOT_ENOUGH_GOLD_TO_WITHDRAW");
  EXPECT_EQ(Guild("Cat").gold, 70);
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_LEADER, {cat}), "done");
  EXPECT_EQ(town.GuildOf("Ada"), "Ada Cat*");

  town.Go("Cat", "Village");
  guild = Guild("Cat");
  EXPECT_EQ(engine::Str(guild.guildMessage, guild.gold, guild.GetSkillLevel(hunt), guild.roles[2].roleName),
            "Howl!702Cook");
  EXPECT_EQ(town.GuildOf("Cat"), "Ada Cat*");
}

TEST_F(OnlineGuilds, AreFoundAndAskedForAPlace) {
  town.MakeGuild("Ada", "Wolves");
  const int32_t id = town.GuildId();
  const std::string ben = town.Id("Ben"), cat = town.Id("Cat");
  ASSERT_EQ(Found("OLV").size(), 1);
  EXPECT_EQ(Found("OLV")[0].guildName, "Wolves");
  EXPECT_EQ(Found("").size(), 1);
  EXPECT_EQ(Found("%").size(), 0);

  EXPECT_EQ(town.Ask("Cat", Consts::SEND_GUILD_REQUEST, {id + 1}), "UI_ERROR_GUILD_NOT_FOUND");
  EXPECT_EQ(town.Ask("Ada", Consts::SEND_GUILD_REQUEST, {id}), "UI_ERROR_JOINED_ANOTHER_GUILD");
  for (const char* name : {"Ben", "Cat"})
    EXPECT_EQ(town.Ask(name, Consts::SEND_GUILD_REQUEST, {id}), "UI_GUILD_REQUESTED");
  EXPECT_EQ(town.Ask("Cat", Consts::SEND_GUILD_REQUEST, {id}), "UI_GUILD_REQUESTED");
  ASSERT_EQ(Applicants("Ada").size(), 2);
  EXPECT_EQ(town.Ask("Ben", Consts::GET_GUILD_REQUESTS), "UI_ERROR_GUILD_NOT_FOUND");
  EXPECT_EQ(town.Ask("Ben", Consts::ACCEPT_GUILD_REQUEST, {cat}), "UI_ERROR_GUILD_NOT_FOUND");
  EXPECT_EQ(town.Ask("Ada", Consts::ACCEPT_GUILD_REQUEST, {"nobody"}), "UI_ERROR_CHARACTER_NOT_FOUND");
  EXPECT_EQ(town.Ask("Ada", Consts::DECLINE_GUILD_REQUEST, {ben}), "UI_GUILD_REQUEST_DECLINED");
  EXPECT_EQ(town.Ask("Ada", Consts::ACCEPT_GUILD_REQUEST, {ben}), "UI_ERROR_CHARACTER_NOT_FOUND");
  EXPECT_EQ(town.Ask("Ada", Consts::ACCEPT_GUILD_REQUEST, {cat}), "UI_GUILD_REQUEST_ACCEPTED");
  EXPECT_EQ(town.GuildOf("Cat"), "Ada* Cat") << "on a map where nobody else knows it";
  EXPECT_EQ(Applicants("Ada").size(), 0);
  EXPECT_EQ(Found("")[0].currentMembers, 2);

  // Ben is accepted while offline, and is a member after the next login.
  EXPECT_EQ(town.Ask("Ben", Consts::SEND_GUILD_REQUEST, {id}), "UI_GUILD_REQUESTED");
  town.Forget(town.Person("Ben"));
  town.Seconds(15);
  EXPECT_EQ(town.Ask("Ada", Consts::ACCEPT_GUILD_REQUEST, {ben}), "UI_GUILD_REQUEST_ACCEPTED");
  town.Join("Ben");
  town.Seconds(0.5);
  for (const char* name : {"Ada", "Ben", "Cat"}) EXPECT_EQ(town.GuildOf(name), "Ada* Ben Cat") << name;
  town.Join("Dan");
  EXPECT_EQ(town.Ask("Dan", Consts::SEND_GUILD_REQUEST, {id}), "UI_ERROR_GUILD_MEMBER_REACHED_LIMIT");
}

// A search takes few requests to the database, however many guilds it finds.
TEST_F(OnlineGuilds, AreFoundInOneLook) {
  town.database->Run([&] {
    for (int i = 1; i <= 60; ++i)
      town.database->manager.database->Run(
          "INSERT INTO guilds (id, guildName, nameKey, leaderId, guildMessage, guildMessage2, guildOptions) "
          "SELECT ?, ?, ?, id, '', '', '' FROM characters WHERE nameKey = 'ada'",
          {i, engine::Str("Wolves ", i), engine::Str("wolves ", i)});
  });
  const auto asked = town.Begin("Cat", Consts::FIND_GUILDS, {.guildName = "wolves"});
  int mostAtOnce = 0;
  EXPECT_TRUE(town.Until([&] {
    mostAtOnce = std::max(mostAtOnce, town.At("Forest").manager.database->client.PendingRequests());
    return asked.IsDone();
  }));
  EXPECT_EQ(asked.Result().response.guilds.size(), 50);
  EXPECT_LE(mostAtOnce, 4) << "she is saved, too, and the map";
}

// Ben may accept Dan into the Wolves, and asks to. Before that is done he joins the Foxes instead, whom Dan never
// asked.
TEST_F(OnlineGuilds, TakeNobodyWhoAskedAnother) {
  town.Join("Dan");
  const std::string ben = town.Id("Ben"), dan = town.Id("Dan");
  const char* leaders[] = {"Ada", "Cat"};
  for (const char* leader : leaders) {
    town.MakeGuild(leader, engine::Str(leader, "s own"));
    EXPECT_EQ(town.Ask(leader, Consts::CHANGE_GUILD_ROLE, {1, "Guard", true, true, 0}), "done");
    EXPECT_EQ(town.Ask(leader, Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, {true}), "done");
  }
  const int32_t foxes = town.GuildId(), wolves = foxes - 1;
  EXPECT_EQ(town.Ask("Ben", Consts::SEND_GUILD_REQUEST, {wolves}), "UI_GUILD_REQUEST_ACCEPTED");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_MEMBER_GUILD_ROLE, {ben, 1}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, {false}), "done");
  EXPECT_EQ(town.Ask("Dan", Consts::SEND_GUILD_REQUEST, {wolves}), "UI_GUILD_REQUESTED");

  town.network.SetLine({.delayMs = 50});  // also to the database
  for (int i = 0; i < 40; ++i) town.Begin("Ben", Consts::GET_GUILD_REQUESTS).Forget();
  const auto accepted = town.Begin("Ben", Consts::ACCEPT_GUILD_REQUEST, {dan});
  EXPECT_EQ(town.Ask("Ben", Consts::LEAVE_GUILD), "done");
  EXPECT_EQ(town.Ask("Ben", Consts::SEND_GUILD_REQUEST, {foxes}), "UI_GUILD_REQUEST_ACCEPTED");
  EXPECT_EQ(town.Ask("Cat", Consts::CHANGE_MEMBER_GUILD_ROLE, {ben, 1}), "done");
  EXPECT_FALSE(accepted.IsDone());
  ASSERT_TRUE(town.Until([&] { return accepted.IsDone(); }));
  town.Seconds(1);
  EXPECT_EQ(accepted.Result().response.message, UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND);
  EXPECT_EQ(town.GuildOf("Dan"), "");
}

TEST_F(OnlineGuilds, EndWithAllThatTheyHave) {
  MakeWolves();
  const std::string id = engine::Str(town.GuildId());
  EXPECT_EQ(town.Ask("Ben", Consts::SEND_GUILD_INVITATION, {town.Id("Ada")}), "UI_ERROR_NOT_JOINED_GUILD");
  EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Guild}), "done");
  const auto put = [&] {
    return town.Begin("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                      {.storageType = StorageType::Guild, .storageOwnerId = id, .inventoryItemAmount = 1});
  };
  const auto stored = put();
  ASSERT_TRUE(town.Until([&] { return stored.IsDone(); }));
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM storages WHERE storageType = 2"), 1);
  EXPECT_EQ(town.Ask("Ada", Consts::LEAVE_GUILD), "done");
  for (const char* name : {"Ada", "Cat"}) {
    EXPECT_EQ(town.GuildOf(name), "") << name;
    EXPECT_EQ(town.As(name, [](auto& hero) { return hero.GuildId(); }), 0) << name;
  }
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM storages WHERE storageType = 2"), 0);
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM characters WHERE guildId <> 0"), 0);
}

// Ada's window shows what Cat has taken on another map, until a click on it fails.
TEST_F(OnlineGuilds, ShareTheirChestBetweenMaps) {
  MakeWolves();
  const std::string id = engine::Str(town.GuildId());
  std::string seen;
  town.Person("Ada").Run([&] {
    ClientStorageActions::OnNotifyStorageItemsUpdated().Add(nullptr, [&](const std::vector<CharacterItemPtr>& items) {
      CharacterItemList list;
      list.Assign(items);
      seen = Show(list);
    });
  });
  const auto take = [&](const char* name) {
    return town.Ask(name, Consts::MOVE_ITEM_FROM_STORAGE,
                    {.storageType = StorageType::Guild, .storageOwnerId = id, .storageItemAmount = 1});
  };
  EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Guild}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::MOVE_ITEM_TO_STORAGE,
                     {.storageType = StorageType::Guild, .storageOwnerId = id, .inventoryItemAmount = 1}),
            "done");
  EXPECT_EQ(seen, "Apple");
  EXPECT_EQ(take("Cat"), "done");
  EXPECT_EQ(take("Ada"), "UI_ERROR_INVALID_ITEM_INDEX");
  EXPECT_EQ(seen, "");
}

// Cat changes maps while others change the guild's gold again and again. Her new map server doesn't know the guild yet,
// and must still let her in.
TEST_F(OnlineGuilds, KeepNobodyOutByChangingAllTheTime) {
  MakeWolves();
  EXPECT_EQ(town.Ask("Ben", Consts::SEND_GUILD_REQUEST, {town.GuildId()}), "UI_GUILD_REQUEST_ACCEPTED");
  town.Add("Cave");
  ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Cave"); }));
  town.network.SetLine({.delayMs = 50});  // also to the database
  OnlineTown::MapManager& forest = town.At("Forest").manager;
  town.As("Cat", [&](auto& hero) { forest.WarpCharacter(hero, "Cave", {}, false, {}); });
  int frames = 0;
  const auto change = [&] {
    if (++frames % 3 == 0) town.Begin(frames % 2 ? "Ada" : "Ben", Consts::DEPOSIT_GUILD_GOLD, {{.gold = 1}}).Forget();
    return town.HeroAt("Cave", "Cat") != nullptr;
  };
  EXPECT_TRUE(town.Until(change, 6));
  town.Seconds(3);
  EXPECT_EQ(town.GuildOf("Cat"), "Ada* Ben Cat");
  EXPECT_EQ(Guild("Cat").gold, town.Number("SELECT gold FROM guilds"));
}

// The database reads the whole guild for each change, so a map server lets a player make only a few at once.
TEST_F(OnlineGuilds, ChangeAFewTimesAtOnce) {
  town.MakeGuild("Ada", "Wolves");
  constexpr int MANY = 80;
  std::vector<engine::Task<engine::Answer<ResponseChangeGuildMessageMessage>>> changes;
  for (int i = 0; i < MANY; ++i) changes.push_back(town.Begin("Ada", Consts::CHANGE_GUILD_MESSAGE, {engine::Str(i)}));
  town.Seconds(3);
  const auto done = std::ranges::count_if(
      changes, [](const auto& each) { return each.IsDone() && each.Result().code == engine::AckCode::Success; });
  EXPECT_GE(done, 2);
  EXPECT_LE(done, MANY / 2);
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_MESSAGE, {"Good night"}), "done");
  EXPECT_EQ(Guild("Ada").guildMessage, "Good night");
}

TEST_F(OnlineGuilds, ArentReadByTheHundredForWhoAsksThemAll) {
  std::vector<engine::Task<engine::Answer<ResponseSendGuildRequestMessage>>> asked;
  for (int32_t id = 1; id <= 80; ++id) asked.push_back(town.Begin("Ada", Consts::SEND_GUILD_REQUEST, {id}));
  town.Seconds(3);
  const auto read = std::ranges::count_if(asked, [](const auto& each) {
    return each.IsDone() && each.Result().response.message == UITextKeys::UI_ERROR_GUILD_NOT_FOUND;
  });
  EXPECT_TRUE(read > 5 && read < 45) << read;
}

TEST_F(OnlineGuilds, LearnLaterWhoHasJoined) {
  town.MakeGuild("Ada", "Wolves");
  EXPECT_EQ(town.Ask("Cat", Consts::SEND_GUILD_REQUEST, {town.GuildId()}), "UI_GUILD_REQUESTED");
  const std::string cat = town.Id("Cat");
  town.KillCentral();
  town.Seconds(1);
  EXPECT_EQ(town.Ask("Ada", Consts::ACCEPT_GUILD_REQUEST, {cat}), "UI_GUILD_REQUEST_ACCEPTED");
  EXPECT_EQ(town.GuildOf("Cat"), "");
  town.StartCentral();
  ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Village") && town.IsPlayed("Forest"); }));
  town.Seconds(1);
  EXPECT_EQ(town.GuildOf("Cat"), "Ada* Cat");
}

// A server removed Cat from the guild and died before it could tell anybody. The others learn of it when she returns.
TEST_F(OnlineGuilds, LearnFromWhoComesThatSheIsNoMember) {
  MakeWolves();
  town.Forget(town.Person("Cat"));
  ASSERT_TRUE(town.Until([&] { return !town.HeroAt("Forest", "Cat"); }));
  town.Number("UPDATE characters SET guildId = 0, guildRole = 0 WHERE characterName = 'Cat'");
  town.Join("Cat");
  town.Seconds(0.5);
  EXPECT_EQ(town.GuildOf("Cat"), "");
  EXPECT_EQ(town.As("Cat", [](auto& hero) { return hero.GuildId(); }), 0);
}

// Cat's role changes while the central server is down, so nobody tells her map server. It finds out by itself after
// some seconds.
TEST_F(OnlineGuilds, KnowWhoMayWhatWithoutBeingTold) {
  MakeWolves();
  const std::string cat = town.Id("Cat");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_ROLE, {1, "Guard", true, true, 0}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_MEMBER_GUILD_ROLE, {cat, 1}), "done");
  EXPECT_EQ(Role("Cat"), 1);
  town.KillCentral();
  town.Seconds(1);
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_MEMBER_GUILD_ROLE, {cat, 2}), "done");
  EXPECT_EQ(Role("Cat"), 1);
  town.Seconds(6);
  EXPECT_EQ(Role("Cat"), 2);
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_LEADER, {cat}), "done");
  town.StartCentral();
  ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Village") && town.IsPlayed("Forest"); }));
  town.Seconds(1);
  for (const char* name : {"Ada", "Cat"}) EXPECT_EQ(town.GuildOf(name), "Ada Cat*") << name;
  EXPECT_EQ(Role("Cat"), 0);
}
