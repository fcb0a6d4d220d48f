// Parties and guilds: who belongs to them, what each member may do, and how the members' programs learn of changes.
#include "net/social/SocialGroups.h"

#include "gamedata/GuildSkill.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/SocialMessages.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/PeopleSaveData.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/social/SocialSystemSetting.h"
#include "tests/net/Town.h"

using namespace Kalvora;
namespace Notices = ServerGameMessageHandlersExtensions;
using GuildUpdate = UpdateGuildMessage::UpdateType;

namespace {

std::vector<uint8_t> Written(const SocialGroupData& group) {
  engine::ByteWriter writer;
  group.Serialize(writer);
  return writer.Take();
}

// Ada leads the guild, Ben has the role "Cook", Cid is new. The guild has learned two skills.
GuildData MakeWolves() {
  GuildData guild(7, "Wolves", SocialCharacterData{.id = "hero0", .characterName = "Ada", .dataId = 5, .level = 9});
  guild.SetRole(2, {"Cook", true, false, 50});
  guild.AddMember({.id = "hero1", .characterName = "Ben", .level = 2}, 2);
  guild.AddMember({.id = "hero2", .characterName = "Cid", .level = 1});
  for (const auto& [dataId, skill] : GameInstance::GuildSkills()) guild.SetSkillLevel(dataId, 1);
  guild.guildMessage = "Howl!";
  guild.guildMessage2 = "Run.";
  guild.gold = 300;
  guild.score = -4;
  guild.options = "{}";
  guild.autoAcceptRequests = true;
  guild.rank = 12;
  guild.level = 3;
  guild.exp = 40;
  guild.skillPoint = 2;
  return guild;
}
void MakeSkills() {
  for (const char* name : {"Hunt", "Den"}) {
    auto& skill = engine::App::Current().assets.Create<GuildSkill>(name);
    skill.maxLevel = 2;
    skill.increaseMaxMember.baseAmount = 5;
    GameInstance::AddGuildSkills({&skill});
  }
}

}  // namespace

TEST(Guilds, GiveEachMemberOneRole) {
  TestGame game;
  GuildData guild = MakeWolves();
  EXPECT_EQ(guild.GetMemberRole("hero0"), 0);
  EXPECT_EQ(guild.GetMemberRole("hero1"), 2);
  EXPECT_EQ(guild.GetMemberRole("hero2"), 5) << "the last one";
  EXPECT_EQ(guild.ShareExpPercentage("hero1"), 20) << "no more than the game allows";
  EXPECT_TRUE(guild.CanInvite("hero1"));
  EXPECT_FALSE(guild.CanKick("hero1"));
  EXPECT_FALSE(guild.CanInvite("stranger"));
  guild.SetMemberRole("hero1", 0);
  EXPECT_EQ(guild.GetMemberRole("hero1"), 5) << "the first role is the leader's";

  guild.SetLeader("stranger");
  EXPECT_TRUE(guild.IsLeader("hero0"));
  guild.SetLeader("hero2");
  EXPECT_EQ(guild.GetMemberRole("hero0"), 5);
  EXPECT_EQ(guild.GetMemberRole("hero2"), 0);

  guild.roles.resize(1);
  EXPECT_EQ(guild.LowestMemberRole(), 1);
  EXPECT_EQ(guild.GetRole(1).roleName, "Member");
  guild.roles.clear();
  EXPECT_EQ(guild.GetRole(0).roleName, "Master");
  EXPECT_TRUE(guild.GetRole(0).canKick);
}

TEST(Guilds, Level) {
  TestGame game;
  SocialSystemSetting& setting = *game.instance.socialSystemSetting;
  setting.guildExpTree = {100, 200};
  const struct {
    int32_t gain;
    int level, exp, skillPoint;
  } cases[] = {{99, 1, 99, 0}, {100, 2, 0, 1}, {350, 3, 50, 2}, {INT32_MAX, 3, INT32_MAX - 300, 2}};
  for (const auto& each : cases) {
    GuildData guild;
    setting.IncreaseGuildExp(guild, each.gain);
    EXPECT_EQ(guild.level, each.level);
    EXPECT_EQ(guild.exp, each.exp);
    EXPECT_EQ(guild.skillPoint, each.skillPoint);
  }
  EXPECT_EQ(setting.GetNextLevelExp(0), 0);
  EXPECT_EQ(setting.GetNextLevelExp(3), 0);
}

TEST(Guilds, TravelWhole) {
  TestGame game;
  MakeSkills();
  const GuildData guild = MakeWolves();
  EXPECT_EQ(guild.MaxMember(), 60);
  const std::vector<uint8_t> bytes = Written(guild);
  GuildData read;
  engine::ByteReader reader(bytes);
  read.Deserialize(reader);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(reader.Left(), 0);
  EXPECT_EQ(Written(read), bytes);
  EXPECT_EQ(read.guildMessage2, "Run.");
  EXPECT_EQ(read.score, -4);
  EXPECT_EQ(read.MaxMember(), 60);
  PeopleSaveData saved, loaded;
  saved.guilds = {guild};
  std::move(saved).SavePersistentData("hero0");
  ASSERT_TRUE(loaded.LoadPersistentData("hero0"));
  const GuildData& kept = loaded.guilds.at(0);  // for the next evening
  EXPECT_EQ(std::tie(kept.skillLevels, kept.memberRoles, kept.skillPoint, kept.options),
            std::tie(guild.skillLevels, guild.memberRoles, guild.skillPoint, guild.options));
  for (size_t cut = 0; cut < bytes.size(); ++cut) {
    engine::ByteReader part(std::span(bytes).first(cut));
    GuildData().Deserialize(part);
    EXPECT_TRUE(part.Failed()) << cut;
  }
}

// A new member's program needs the roles before the members, and the members before their roles.
TEST(Guilds, AreToldInOrder) {
  class Listener : public Described<Listener, DefaultServerGameMessageHandlers> {
   public:
    std::string told;

   protected:
    void SendTo(std::span<const ConnectionId>, const engine::MessageType& type,
                const engine::PayloadWriter& write) override {
      engine::ByteWriter writer;
      write(writer);
      told += engine::Str(type.id, ":", writer.Bytes()[0], " ");
    }
  };
  TestGame game;
  MakeSkills();
  auto& listener = engine::CreateObject("Listener").AddComponent<Listener>();
  GameInstance::ServerGameMessageHandlers() = Ref<IServerGameMessageHandlers>(&listener);
  Notices::SendSetFullGuildData(1, MakeWolves());
  EXPECT_EQ(listener.told,
            "106:0 106:2 106:3 106:13 106:10 106:11 "  // name, messages, rank, score, options
            "106:4 106:4 106:4 106:4 106:4 106:4 "     // roles
            "105:0 105:0 105:0 106:5 106:5 106:5 "     // members and their roles
            "106:6 106:6 106:9 106:7 106:12 ");        // skills, gold, level, whether it accepts everybody
}

// ---------------------------------------------------------------- over the network

// After each change, the members' copies of the guild equal the server's, byte for byte, and their windows are told.
TEST(Guilds, AreTheSameForAllMembers) {
  int told = 0;
  Town town({{"Ada", 0}, {"Ben", 5}}, MakeSkills);
  town.At(0, [&] { ClientGuildActions::OnNotifyGuildUpdated().Add(nullptr, [&](const GuildData*) { ++told; }); });
  GuildData* guild = town.host.Run([] {
    GameInstance::ServerGuildHandlers()->SetGuild(7, MakeWolves());
    return GameInstance::ServerGuildHandlers()->TryGetGuild(7);
  });
  const auto expectTheSame = [&](const char* when) {
    town.Seconds(0.1);
    const std::vector<uint8_t> expected = town.host.Run([&] { return Written(*guild); });
    for (size_t i = 0; i < 2; ++i)
      town.At(i, [&] {
        ASSERT_TRUE(GameInstance::JoinedGuild()) << when;
        EXPECT_EQ(Written(*GameInstance::JoinedGuild()), expected) << when;
      });
    EXPECT_GT(std::exchange(told, 0), 0) << when;
  };
  town.host.Run([&] {
    for (const auto* hero : town.heroes) Notices::SendSetFullGuildData(hero->ConnectionId(), *guild);
  });
  expectTheSame("joined");

  const int32_t skill = town.host.Run([] { return GameInstance::GuildSkills().begin()->first; });
  const auto update = [&](UpdateGuildMessage change) {
    return [&guild = *guild, change]() mutable {
      change.id = guild.id;
      guild.Update(change);
      Notices::SendUpdateToMembers(guild, change);
    };
  };
  const struct {
    const char* when;
    std::function<void()> change;
  } cases[] = {
      {"gold", [&] { guild->gold = 5, Notices::SendGuildToMembers(*guild, GuildUpdate::SetGold); }},
      {"message", update({.type = GuildUpdate::SetGuildMessage2, .guildMessage = "?"})},
      {"role",
       update({.type = GuildUpdate::SetGuildRole, .guildRole = 3, .roleName = "Scout", .shareExpPercentage = 50})},
      {"member's role", update({.type = GuildUpdate::SetGuildMemberRole, .characterId = "hero1", .guildRole = 3})},
      {"skill", update({.type = GuildUpdate::SetSkillLevel, .level = 2, .dataId = skill})},
      {"newcomer",
       [&] {
         const SocialCharacterData dora{.id = "dora", .characterName = "Dora", .level = 4};
         guild->AddMember(dora);
         Notices::SendAddGuildMemberToMembers(*guild, dora);
       }},
      {"leader", update({.type = GuildUpdate::ChangeLeader, .characterId = "hero1"})},
      {"kicked", [&] { guild->RemoveMember("hero2"), Notices::SendRemoveGuildMemberToMembers(*guild, "hero2"); }},
  };
  for (const auto& each : cases) {
    town.host.Run(each.change);
    expectTheSame(each.when);
  }

  town.host.Run([&] { Notices::SendClearGuildData(town.heroes[0]->ConnectionId(), 7); });
  town.Seconds(0.1);
  EXPECT_FALSE(town.At(0, [] { return GameInstance::JoinedGuild(); }));
  EXPECT_TRUE(town.At(1, [] { return GameInstance::JoinedGuild(); }));
}

TEST(Guilds, LearnFromWhatTheirMembersGive) {
  Town town({{"Ada", 0}, {"Ben", 5}});
  town.host.Run([&] {
    GameInstance::Singleton()->socialSystemSetting->guildExpTree = {100, 200};
    IServerGuildHandlers& guilds = *GameInstance::ServerGuildHandlers();
    guilds.SetGuild(7, {7, "Wolves", "hero0"});
    Notices::SendSetFullGuildData(town.heroes[0]->ConnectionId(), *guilds.TryGetGuild(7));
    town.heroes[0]->SetGuildId(7);
    guilds.IncreaseGuildExp(*town.heroes[0], 350);
    guilds.IncreaseGuildExp(*town.heroes[1], 350);  // gives no share of the experience
  });
  town.Seconds(0.1);
  EXPECT_EQ(town.host.Run([] { return GameInstance::ServerGuildHandlers()->TryGetGuild(7)->exp; }), 50);
  EXPECT_EQ(town.At(0, [] { return GameInstance::JoinedGuild()->level; }), 3);
}

// Their window asks every half second about each member.
TEST(Guilds, MayHaveMoreThanAThousandMembers) {
  Town town({{"Ada", 0}});
  for (int i = 0; i < 40; ++i) {
    town.At(0, [] {
      for (int member = 0; member < 1500; ++member)
        GameInstance::ClientOnlineCharacterHandlers()->RequestOnlineCharacter(engine::Str("member", member));
    });
    town.Seconds(0.5);
  }
  EXPECT_TRUE(town.At(0, [&] { return town.clients[0]->manager.IsClientConnected(); }));
}

// Members' programs are told once a second, with everything that has changed.
TEST(Parties, KnowHowTheirMembersAre) {
  bool isTold = false;
  Town town({{"Ada", 0}, {"Ben", 5}, {"Cid", 9}});
  town.host.Run([&] {
    IServerPartyHandlers& parties = *GameInstance::ServerPartyHandlers();
    parties.SetParty(3, {3, true, false, "hero0"});
    parties.TryGetParty(3)->AddMember({.id = "hero1", .characterName = "Ben"});
    parties.TryGetParty(3)->AddMember({.id = "away", .characterName = "Dora"});
    for (const size_t member : {0, 1}) {
      town.heroes[member]->SetPartyId(3);
      Notices::SendSetFullPartyData(town.heroes[member]->ConnectionId(), *parties.TryGetParty(3));
    }
    town.heroes[0]->SetLevel(30);
  });
  town.Seconds(1.2);
  town.At(1, [] {
    for (const char* id : {"hero0", "away"}) GameInstance::ClientOnlineCharacterHandlers()->RequestOnlineCharacter(id);
  });
  town.Seconds(0.1);
  town.At(1, [] {
    ASSERT_TRUE(GameInstance::JoinedParty());
    EXPECT_TRUE(GameInstance::JoinedParty()->shareExp);
    const auto members = GameInstance::JoinedParty()->GetSortedMembers();
    ASSERT_EQ(members.size(), 3);
    EXPECT_EQ(members[0].level, 30);
    EXPECT_EQ(members[0].maxHp, GameInstance::JoinedParty()->members.begin()->second.maxHp);
    EXPECT_TRUE(GameInstance::ClientOnlineCharacterHandlers()->IsCharacterOnline("hero0"));
    EXPECT_FALSE(GameInstance::ClientOnlineCharacterHandlers()->IsCharacterOnline("away"));
  });
  EXPECT_FALSE(town.At(2, [] { return GameInstance::JoinedParty(); }));

  town.At(1, [&] {
    ClientPartyActions::OnNotifyPartyUpdated().Add(nullptr, [&](const PartyData* party) { isTold |= !party; });
  });
  town.host.Run([&] { Notices::SendClearPartyData(town.heroes[1]->ConnectionId(), 3); });
  town.Seconds(0.1);
  EXPECT_TRUE(isTold) << "its window closes";
}

TEST(Invitations, LastTenSeconds) {
  TestGame game;
  auto& parties = engine::CreateObject("Parties").AddComponent<DefaultServerPartyHandlers>();
  parties.AppendPartyInvitation(12, "abc");
  game.Seconds(6);
  EXPECT_TRUE(parties.HasPartyInvitation(12, "abc"));
  EXPECT_FALSE(parties.HasPartyInvitation(12, "abd"));
  parties.AppendPartyInvitation(12, "abc");
  parties.AppendPartyInvitation(13, "abc");
  game.Seconds(5);
  EXPECT_FALSE(parties.HasPartyInvitation(12, "abc")) << "asked twice, it ends as the first one";
  parties.AppendPartyInvitation(12, "abc");
  EXPECT_TRUE(parties.HasPartyInvitation(12, "abc")) << "asked again later";
  EXPECT_TRUE(parties.HasPartyInvitation(13, "abc"));
  parties.RemovePartyInvitation(13, "abc");
  EXPECT_FALSE(parties.HasPartyInvitation(13, "abc"));
}
