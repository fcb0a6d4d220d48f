// Parties and guilds at the database service, which all map servers share.
#include "gamedata/GuildSkill.h"
#include "net/social/SocialSystemSetting.h"
#include "tests/kit/Speed.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using engine::AckCode;

namespace {

struct People : ServedDatabase {
  People()
      : ServedDatabase([] {
          auto& skill = engine::App::Current().assets.Create<GuildSkill>("Hunt");
          skill.maxLevel = 1;
          GameInstance::AddGuildSkills({&skill});
          GameInstance::Singleton()->socialSystemSetting->maxPartyMember = 2;
          GameInstance::Singleton()->socialSystemSetting->guildExpTree = {100, 1000};
        }) {
    for (const char* name : {"Ann", "Bob", "Cid"}) Create(user, name);
  }
  std::string user = Register("Ada");
};

}  // namespace

ON_BOTH_KINDS(DatabaseParties);
TEST_P(DatabaseParties, HaveMembersWhoAreInNoOther) {
  People people;
  const auto party = people.Ask(Types::RequestCreateParty, {true, false, "Ann"}).response.PartyData;
  EXPECT_TRUE(party.IsLeader("Ann") && party.IsMember("Ann") && party.shareExp && !party.shareItem);
  EXPECT_EQ(people.Ask(Types::RequestCreateParty, {true, false, "Ann"}).code, AckCode::Error);
  const auto join = [&](int32_t id, const std::string& who) {
    return people.Ask(Types::RequestUpdateCharacterParty, {id, {.id = who}});
  };
  EXPECT_EQ(join(party.id, "Bob").response.PartyData.CountMember(), 2);
  EXPECT_EQ(join(party.id, "Cid").code, AckCode::Error) << "it is full";
  const int32_t other = people.Ask(Types::RequestCreateParty, {false, false, "Cid"}).response.PartyData.id;
  EXPECT_NE(other, party.id);
  EXPECT_EQ(join(other, "Bob").code, AckCode::Error);
  EXPECT_EQ(people.Ask(Types::RequestUpdatePartyLeader, {party.id, "Cid"}).code, AckCode::Error);

  EXPECT_TRUE(people.Ask(Types::RequestDeleteCharacter, {people.user, "Ann"}).Succeeded());
  EXPECT_TRUE(people.Ask(Types::RequestReadParty, {party.id}).response.PartyData.IsLeader("Bob"));
  EXPECT_TRUE(people.Ask(Types::RequestClearCharacterParty, {"Bob", party.id}).Succeeded());
  EXPECT_EQ(people.Ask(Types::RequestReadParty, {party.id}).code, AckCode::Error) << "nobody is left";
  EXPECT_TRUE(people.Ask(Types::RequestDeleteParty, {other}).Succeeded());
  EXPECT_EQ(people.Read(people.user, "Cid")->PartyId(), 0);

  people.AsService([] { GameInstance::Singleton()->socialSystemSetting->maxPartyMember = 3; });
  people.Create(people.user, "Dan");
  const int32_t last = people.Ask(Types::RequestCreateParty, {false, false, "Cid"}).response.PartyData.id;
  EXPECT_TRUE(join(last, "Bob").Succeeded() && join(last, "Dan").Succeeded());
  EXPECT_TRUE(people.Ask(Types::RequestClearCharacterParty, {"Dan", last}).Succeeded());
  EXPECT_TRUE(people.Ask(Types::RequestReadParty, {last}).response.PartyData.IsLeader("Cid"))
      << "another member has left";
}

ON_BOTH_KINDS(DatabaseGuilds);
TEST_P(DatabaseGuilds, KeepTheirPeopleAndAllTheyHave) {
  People people;
  const auto created = people.Ask(Types::RequestCreateGuild, {"Wolves", "Ann"}).response.GuildData;
  const int32_t id = created.id;
  EXPECT_GT(created.roles.size(), 2);
  for (const char* name : {" wolves", "WOLVES", "WoIves"}) {  // WoIves has a capital I
    EXPECT_EQ(people.Ask(Types::RequestFindGuildName, {name}).response.FoundAmount, 1) << name;
    EXPECT_EQ(people.Ask(Types::RequestCreateGuild, {name, "Bob"}).code, AckCode::Error) << name;
  }

  people.Ask(Types::RequestUpdateCharacterGuild, {id, 2, {.id = "Bob"}});
  people.Ask(Types::RequestUpdateCharacterGuild, {id, 200, {.id = "Cid"}});
  people.Ask(Types::RequestUpdateGuildRole, {id, 2, "Cook", true, false, 5});
  people.Ask(Types::RequestUpdateGuildMessage, {id, "Howl!"});
  people.Ask(Types::RequestUpdateGuildMessage2, {id, "Run."});
  people.Ask(Types::RequestUpdateGuildOptions, {id, "{}"});
  people.Ask(Types::RequestUpdateGuildScore, {id, 3});
  people.Ask(Types::RequestUpdateGuildRank, {id, 4});
  people.Ask(Types::RequestUpdateGuildAutoAcceptRequests, {id, true});
  EXPECT_EQ(people.Ask(Types::RequestChangeGuildGold, {id, 50}).response.GuildGold, 50);
  EXPECT_EQ(people.Ask(Types::RequestChangeGuildGold, {id, -51}).code, AckCode::Error);
  const int32_t hunt = people.AsCaller([] { return GameInstance::GuildSkills().begin()->first; });
  EXPECT_EQ(people.Ask(Types::RequestAddGuildSkill, {id, hunt}).code, AckCode::Error) << "no point yet";
  EXPECT_EQ(people.Ask(Types::RequestIncreaseGuildExp, {id, 150}).response.GuildData.level, 2);
  EXPECT_TRUE(people.Ask(Types::RequestAddGuildSkill, {id, hunt}).Succeeded());
  people.Ask(Types::RequestUpdateGuildLeader, {id, "Bob"});

  const GuildData guild = people.Ask(Types::RequestReadGuild, {id}).response.GuildData;
  EXPECT_EQ(guild.guildName, "Wolves");
  EXPECT_TRUE(guild.IsLeader("Bob"));
  EXPECT_EQ(guild.GetMemberRole("Bob"), GuildData::LEADER_ROLE);
  EXPECT_EQ(guild.GetMemberRole("Ann"), guild.LowestMemberRole());
  EXPECT_EQ(guild.GetMemberRole("Cid"), guild.LowestMemberRole());
  EXPECT_EQ(guild.roles[2].roleName, "Cook");
  EXPECT_EQ(guild.guildMessage + guild.guildMessage2 + guild.options, "Howl!Run.{}");
  EXPECT_EQ(guild.score, 3);
  EXPECT_EQ(guild.rank, 4);
  EXPECT_TRUE(guild.autoAcceptRequests);
  EXPECT_EQ(guild.gold, 50);
  EXPECT_EQ(guild.exp, 50);
  EXPECT_EQ(guild.skillPoint, 0);
  EXPECT_EQ(guild.skillLevels.Get(hunt), 1);
  EXPECT_EQ(people.Read(people.user, "Bob")->GuildId(), id);

  people.Ask(Types::RequestUpdateGuildMemberRole, {id, 2, "Cid"});
  EXPECT_TRUE(people.Ask(Types::RequestClearCharacterGuild, {"Bob", id}).Succeeded());
  EXPECT_EQ(
      people.Ask(Types::RequestSwapOrMergeStorageItem, {"Bob", StorageType::Guild, engine::Str(id), 0, 1, 0, 2}).code,
      AckCode::Error)
      << "he is no member any more, whatever his map server thinks";
  EXPECT_TRUE(people.Ask(Types::RequestReadGuild, {id}).response.GuildData.IsLeader("Cid")) << "he ranks highest";
  EXPECT_TRUE(people.Ask(Types::RequestDeleteGuild, {id}).Succeeded());
  EXPECT_EQ(people.Read(people.user, "Cid")->GuildId(), 0);
  EXPECT_EQ(people.Ask(Types::RequestReadGuild, {id}).code, AckCode::Error);
}

// One machine can make hundreds of characters that ask to join a guild or to be friends. Characters who have played
// come first in the list.
TEST_P(DatabaseGuilds, SeeWhoHasPlayedAmongHundredsOfBeginners) {
  People people;
  const int32_t id = people.Ask(Types::RequestCreateGuild, {"Wolves", "Ann"}).response.GuildData.id;
  people.AddBeginners(501);
  people.RunByHand("UPDATE characters SET level = 7 WHERE id = 'Bob'");
  for (const std::string& asked : {engine::Str(OF_GUILD, id), std::string("Cid")}) {
    people.RunByHand("BEGIN");
    for (int i = 0; i <= 500; ++i)
      people.RunByHand(engine::Str("INSERT INTO friendships VALUES ('a", i, "', '", asked, "', 0)"));
    people.RunByHand("COMMIT");
    for (const auto& [from, to] : {std::pair<std::string, std::string>("Cid", "a500"), {"Bob", asked}})
      EXPECT_TRUE(people.Ask(Types::RequestCreateFriend, {from, to}).Succeeded());
    const auto asking = people.Ask(Types::RequestReadFriends, {engine::Str(ASKING, asked)}).response.List;
    ASSERT_FALSE(asking.empty());
    EXPECT_EQ(std::ranges::count(asking, "Bob", &SocialCharacterData::id), 1) << asked;
    EXPECT_EQ(asking.front().id, "Bob");
  }
  EXPECT_EQ(people.Ask(Types::RequestReadFriends, {"Cid"}).response.List.size(), 1) << "his friend stays one";
}

// Finding guilds must cost the same on the last page as on the first, however many guilds there are.
TEST_P(DatabaseGuilds, AreFoundAsQuicklyHoweverManyAreSkipped) {
  People people;
  const std::string digit =
      "(SELECT 0 AS d UNION SELECT 1 UNION SELECT 2 UNION SELECT 3 UNION SELECT 4 UNION SELECT 5 UNION SELECT 6 UNION "
      "SELECT 7 UNION SELECT 8 UNION SELECT 9)";
  people.RunByHand(engine::Str(
      "INSERT INTO guilds (id, guildName, nameKey, leaderId, guildMessage, guildMessage2, guildOptions) SELECT "
      "1000 + a.d + 10 * b.d + 100 * c.d + 1000 * e.d, '', 'g' || (10000 + a.d + 10 * b.d + 100 * c.d + 1000 * e.d), "
      "'', '",
      std::string(1000, 'x'), "', '', '' FROM ", digit, " AS a, ", digit, " AS b, ", digit, " AS c, ", digit, " AS e"));
  const auto cost = [&](int32_t skip) {
    return SecondsOf([&] {
      for (int i = 0; i < 20; ++i) {
        const auto found = people.Ask(Types::RequestFindGuilds, {.GuildName = "g", .Skip = skip, .Take = 10}).response;
        EXPECT_EQ(found.List.size(), 10);
        EXPECT_EQ(found.List.front().id, 1000 + skip);
      }
    });
  };
  EXPECT_TRUE(StaysBelow(0.4, [&] { return cost(9900) - cost(0); }));
}
