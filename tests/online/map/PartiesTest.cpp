// A party with members on two maps, through changes, lost connections and dead servers.
#include "tests/online/map/SocialTown.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

class OnlineParties : public testing::Test {
 protected:
  // Ada leads the party; Ben is in the village, Cat in the forest.
  void Gather() {
    town.Go("Cat", "Village");
    town.MakeParty("Ada", {"Ben", "Cat"});
    town.Go("Cat", "Forest");
    ExpectAll("Ada* Ben Cat");
  }
  void ExpectAll(const std::string& party) {
    for (const char* name : {"Ada", "Ben", "Cat"}) EXPECT_EQ(town.PartyOf(name), party) << name;
  }
  int32_t KnownParty(const char* name) {
    return town.As(name, [](auto& hero) { return hero.PartyId(); });
  }
  SocialTown town;
};

}  // namespace

TEST_F(OnlineParties, ChangeForAllOfThem) {
  Gather();
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_PARTY_SETTING, {.shareExp = false, .shareItem = true}), "done");
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM parties WHERE shareItem AND NOT shareExp"), 1)
      << "for maps that don't know the party yet";
  town.Person("Cat").Run([] {
    EXPECT_TRUE(GameInstance::JoinedParty()->shareItem && !GameInstance::JoinedParty()->shareExp);
    for (const auto& [id, member] : GameInstance::JoinedParty()->members) {
      EXPECT_EQ(member.maxHp, 100) << member.characterName << ", who may be on another map, and stand still";
      EXPECT_EQ(member.userId, "");
    }
  });
  const std::string cat = town.Id("Cat");
  town.As("Cat", [](auto& hero) { hero.SetLevel(9); });
  town.Seconds(2);
  EXPECT_EQ(town.Person("Ada").Run([&] { return GameInstance::JoinedParty()->members[cat].level; }), 9);
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_PARTY_LEADER, {cat}), "done");
  ExpectAll("Ada Ben Cat*");
  EXPECT_EQ(town.Ask("Cat", Consts::KICK_MEMBER_FROM_PARTY, {town.Id("Ada")}), "done");
  EXPECT_EQ(town.PartyOf("Ada"), "");
  EXPECT_EQ(KnownParty("Ada"), 0);
  EXPECT_EQ(town.PartyOf("Ben"), "Ben Cat*");
  EXPECT_EQ(town.PartyOf("Cat"), "Ben Cat*");
  EXPECT_EQ(town.Ask("Cat", Consts::LEAVE_PARTY), "done");
  ExpectAll("");
  EXPECT_EQ(KnownParty("Ben"), 0);
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM parties"), 0);
  town.MakeParty("Ben", {"Ada"});
  EXPECT_EQ(town.PartyOf("Ada"), "Ada Ben*");
}

TEST_F(OnlineParties, SeeHowSomebodyIsWhoComesBackToAnotherMap) {
  Gather();
  town.Forget(town.Person("Cat"));
  ASSERT_TRUE(town.Until([&] { return !town.HeroAt("Forest", "Cat"); }));
  town.Join("Cat");
  town.Add("Cave");  // a server that has heard of nobody yet
  ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Cave"); }));
  town.Go("Ben", "Cave");
  town.Seconds(2);
  for (const char* name : {"Ada", "Ben", "Cat"})
    town.Person(name).Run([] {
      for (const auto& [id, member] : GameInstance::JoinedParty()->members)
        EXPECT_EQ(member.maxHp, 100) << member.characterName;
    });
}

TEST_F(OnlineParties, RefuseWhatIsNobodysBusiness) {
  Gather();
  const int32_t party = town.PartyId();
  const std::string ada = town.Id("Ada"), cat = town.Id("Cat");
  EXPECT_EQ(town.Ask("Ben", Consts::CREATE_PARTY), "UI_ERROR_JOINED_ANOTHER_PARTY");
  EXPECT_EQ(town.Ask("Ben", Consts::KICK_MEMBER_FROM_PARTY, {cat}), "UI_ERROR_CANNOT_KICK_PARTY_MEMBER");
  EXPECT_EQ(town.Ask("Ben", Consts::CHANGE_PARTY_LEADER, {town.Id("Ben")}), "UI_ERROR_NOT_PARTY_LEADER");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_PARTY_LEADER, {"nobody"}), "UI_ERROR_CHARACTER_NOT_JOINED_PARTY");
  EXPECT_EQ(town.Ask("Ada", Consts::SEND_PARTY_INVITATION, {cat}), "UI_ERROR_CHARACTER_NOT_FOUND") << "far away";
  EXPECT_EQ(town.Ask("Cat", Consts::LEAVE_PARTY), "done");
  EXPECT_EQ(town.Ask("Cat", Consts::LEAVE_PARTY), "UI_ERROR_NOT_JOINED_PARTY");
  EXPECT_EQ(town.Ask("Cat", Consts::ACCEPT_PARTY_INVITATION, {party}), "UI_ERROR_PARTY_INVITATION_NOT_FOUND");
  EXPECT_EQ(town.Ask("Cat", Consts::ACCEPT_PARTY_INVITATION, {party + 1}), "UI_ERROR_PARTY_NOT_FOUND");
  EXPECT_EQ(town.PartyOf("Ada"), "Ada* Ben");

  // The party ends while Cat accepts an invitation to it.
  town.Go("Cat", "Village");
  EXPECT_EQ(town.Ask("Ada", Consts::SEND_PARTY_INVITATION, {cat}), "done");
  const auto ends = town.Begin("Ada", Consts::LEAVE_PARTY);
  const auto joins = town.Begin("Cat", Consts::ACCEPT_PARTY_INVITATION, {party});
  ASSERT_TRUE(town.Until([&] { return ends.IsDone() && joins.IsDone(); }));
  town.Seconds(0.5);
  ExpectAll("");
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM characters WHERE partyId <> 0"), 0);
}

TEST_F(OnlineParties, WaitForWhoLosesHisLine) {
  Gather();
  const std::string ada = town.Id("Ada");
  town.Forget(town.Person("Ada"));
  town.Seconds(1);
  EXPECT_EQ(town.PartyOf("Cat"), "Ada* Ben Cat");
  town.Join("Ada");  // her hero still stands in the village
  town.Seconds(0.5);
  ExpectAll("Ada* Ben Cat");

  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_PARTY_LEADER, {town.Id("Cat")}), "done");
  town.Forget(town.Person("Ada"));
  town.Seconds(1);
  EXPECT_EQ(town.Ask("Cat", Consts::KICK_MEMBER_FROM_PARTY, {ada}), "done");
  town.Join("Ada");
  town.Seconds(0.5);
  EXPECT_EQ(town.PartyOf("Ada"), "") << "she was sent away while nobody could tell her";
  EXPECT_EQ(KnownParty("Ada"), 0);
  EXPECT_EQ(town.PartyOf("Ben"), "Ben Cat*");
}

TEST_F(OnlineParties, LearnLaterWhatHappenedWithoutTheCentralServer) {
  Gather();
  town.KillCentral();
  town.Seconds(1);
  EXPECT_EQ(town.Ask("Ada", Consts::KICK_MEMBER_FROM_PARTY, {town.Id("Cat")}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_PARTY_LEADER, {town.Id("Ben")}), "done");
  EXPECT_EQ(town.PartyOf("Cat"), "Ada* Ben Cat");
  town.StartCentral();
  ASSERT_TRUE(town.Until([&] { return town.IsPlayed("Village") && town.IsPlayed("Forest"); }));
  town.Seconds(1);
  EXPECT_EQ(town.PartyOf("Cat"), "");
  EXPECT_EQ(KnownParty("Cat"), 0);
  EXPECT_EQ(town.PartyOf("Ada"), "Ada Ben*");
}

// Only the village's server loses its connection, so the forest's has no reason to ask for news. The village's must
// repeat what it couldn't send.
TEST_F(OnlineParties, LearnWhatAServerCouldNotSay) {
  Gather();
  town.central->Run([&] {
    MMO::ClusterServer& cluster = town.central->manager.Cluster();
    cluster.Disconnect(cluster.FindAppServer(MMO::CentralServerPeerType::MapServer, "Village")->connectionId);
  });
  const auto kicks = town.Begin("Ada", Consts::KICK_MEMBER_FROM_PARTY, {town.Id("Ben")});
  ASSERT_TRUE(town.Until([&] { return kicks.IsDone(); }));
  EXPECT_FALSE(town.At("Village").manager.cluster.IsRegistered()) << "or else it could say it";
  EXPECT_EQ(town.PartyOf("Cat"), "Ada* Ben Cat");
  town.Seconds(3);
  EXPECT_EQ(town.PartyOf("Cat"), "Ada* Cat");
}

TEST_F(OnlineParties, HaveALeaderWhateverHappensAtOnce) {
  Gather();
  // Ben leaves the party on one map while Ada makes him its leader on the other.
  town.Go("Ben", "Forest");
  const auto leads = town.Begin("Ada", Consts::CHANGE_PARTY_LEADER, {town.Id("Ben")});
  const auto leaves = town.Begin("Ben", Consts::LEAVE_PARTY);
  ASSERT_TRUE(town.Until([&] { return leads.IsDone() && leaves.IsDone(); }));
  town.Seconds(1);
  EXPECT_EQ(town.PartyOf("Ben"), "");
  EXPECT_EQ(town.PartyOf("Ada"), town.PartyOf("Cat"));
  EXPECT_TRUE(town.PartyOf("Ada") == "Ada* Cat" || town.PartyOf("Ada") == "Ada Cat*") << town.PartyOf("Ada");
}

TEST_F(OnlineParties, GetAnotherLeaderWhenTheirsIsDeleted) {
  Gather();
  town.MakeGuild("Ada", "Wolves");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, {true}), "done");
  EXPECT_EQ(town.Ask("Cat", Consts::SEND_GUILD_REQUEST, {town.GuildId()}), "UI_GUILD_REQUEST_ACCEPTED");
  town.Forget(town.Person("Ada"));
  ASSERT_TRUE(town.Until([&] { return !town.HeroAt("Village", "Ada"); }));
  OnlineTown::Player& ada = town.LogIn("Ada");
  const std::string id = town.Characters(ada).at(0)->Id();
  ada.Run([&] {
    ada.instance->RequestDeleteCharacter(
        id, [](const engine::ResponseHandlerData&, engine::AckCode code, const MMO::ResponseDeleteCharacterMessage&) {
          EXPECT_EQ(code, engine::AckCode::Success);
        });
  });
  town.Seconds(1);
  EXPECT_EQ(town.PartyOf("Ben"), "Ben* Cat");
  EXPECT_EQ(town.PartyOf("Cat"), "Ben* Cat");
  EXPECT_EQ(town.GuildOf("Cat"), "Cat*");
}

TEST_F(OnlineParties, DoNothingWhileTheDatabaseIsAway) {
  Gather();
  town.KillDatabase();
  town.Seconds(1);
  EXPECT_EQ(town.Ask("Ben", Consts::LEAVE_PARTY), "UI_ERROR_SERVICE_NOT_AVAILABLE");
  EXPECT_EQ(town.Ask("Ada", Consts::CHANGE_PARTY_SETTING), "UI_ERROR_SERVICE_NOT_AVAILABLE");
  ExpectAll("Ada* Ben Cat");

  // A request that has begun is finished when the database is back.
  town.StartDatabase();
  ASSERT_TRUE(town.Until([&] { return town.InVillage([&] { return town.Persistence().IsReady(); }); }));
  const auto leaves = town.Begin("Ben", Consts::LEAVE_PARTY);
  town.Seconds(0.05);
  town.KillDatabase();
  town.Seconds(1);
  ExpectAll("Ada* Ben Cat");
  town.StartDatabase();
  ASSERT_TRUE(town.Until([&] { return leaves.IsDone(); }));
  town.Seconds(0.5);
  EXPECT_EQ(leaves.Result().code, engine::AckCode::Success);
  EXPECT_EQ(town.PartyOf("Ben"), "");
  EXPECT_EQ(town.PartyOf("Cat"), "Ada* Cat");
}
