// Requests about parties and guilds: founding, joining, changing and leaving, and which members are told what in which
// order.
#include "gamedata/GuildSkill.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/BankMessages.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialSystemSetting.h"
#include "server/DadEzuServerPartyMessageHandlers.h"
#include "tests/net/Town.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

// Notes which members are told what: "A104:3" is Ada, a message of type 104, and the update's own type 3. The updates
// that come every second are left out.
class Listener : public Described<Listener, DefaultServerGameMessageHandlers> {
 public:
  std::string told;

 protected:
  void SendTo(std::span<const ConnectionId> to, const engine::MessageType& type,
              const engine::PayloadWriter& write) override {
    engine::ByteWriter writer;
    write(writer);
    const bool isMember = type.id == 103 || type.id == 105, isGroup = type.id == 104 || type.id == 106;
    if (isGroup || (isMember && writer.Bytes()[0] != 1))
      for (const ConnectionId connection : to)
        told += engine::Str(Name(connection), type.id, ':', writer.Bytes()[0], ' ');
    DefaultServerGameMessageHandlers::SendTo(to, type, write);
  }
  static char Name(ConnectionId connection) {
    return GameInstance::ServerUserHandlers()->TryGetPlayerCharacter(connection)->CharacterName()[0];
  }
};

// Saves new parties, but fails to save changes.
class ForgetfulParties : public Described<ForgetfulParties, DadEzuServerPartyMessageHandlers> {
 protected:
  Done Save(UpdatePartyMessage&, UITextKeys&) override { co_return false; }
  Done Save(UpdateSocialMemberMessage&, UITextKeys&) override { co_return false; }
};

class GroupRequestsTest : public testing::Test {
 protected:
  static void MakeSkill() {
    auto& skill = engine::App::Current().assets.Create<GuildSkill>("Hunt");
    GameInstance::AddGuildSkills({&skill});
  }
  GroupRequestsTest() {
    town.host.Run([&] {
      listener = &town.host.manager.gameObject->AddComponent<Listener>();
      GameInstance::ServerGameMessageHandlers() = Ref<IServerGameMessageHandlers>(listener);
    });
  }

  // "done" or "refused", with the message's number if there is one.
  template <class Asked, class Answered>
  std::string Ask(size_t client, const engine::Request<Asked, Answered>& request,
                  const std::type_identity_t<Asked>& asked = {}) {
    listener->told.clear();
    const auto answer = town.Ask(client, request, asked);
    if (answer.code == engine::AckCode::Unimplemented) return "unimplemented";
    const int code = static_cast<int>(answer.response.message);
    return (answer.code == engine::AckCode::Success ? "done" : "refused") + (code ? engine::Str(' ', code) : "");
  }

  Town town{{{"Ada", 0}, {"Ben", 5}, {"Cid", 9}}, MakeSkill};
  Town::Hero &ada = *town.heroes[0], &ben = *town.heroes[1], &cid = *town.heroes[2];
  Listener* listener = nullptr;
};

}  // namespace

TEST_F(GroupRequestsTest, APartyFromItsFirstDayToItsLast) {
  EXPECT_EQ(Ask(0, Consts::LEAVE_PARTY), "refused 111");
  EXPECT_EQ(Ask(0, Consts::CREATE_PARTY, {.shareExp = true}), "done");
  EXPECT_EQ(listener->told, "A104:0 A103:0 ");
  EXPECT_EQ(ada.PartyId(), 1);

  EXPECT_EQ(Ask(0, Consts::SEND_PARTY_INVITATION, {"nobody"}), "refused 21");
  EXPECT_EQ(Ask(1, Consts::ACCEPT_PARTY_INVITATION, {1}), "refused 103");
  PartyInvitationData invitation;
  town.At(1, [&] {
    ClientPartyActions::OnNotifyPartyInvitation().Add(nullptr, [&](const auto& received) { invitation = received; });
  });
  for (const char* id : {"hero1", "hero2"}) EXPECT_EQ(Ask(0, Consts::SEND_PARTY_INVITATION, {id}), "done");
  EXPECT_EQ(invitation.inviterName, "Ada");
  EXPECT_TRUE(invitation.shareExp);
  EXPECT_EQ(Ask(1, Consts::ACCEPT_PARTY_INVITATION, {invitation.partyId}), "done 104");
  EXPECT_EQ(listener->told, "B104:0 B103:0 B103:0 A103:0 ");
  EXPECT_EQ(Ask(2, Consts::DECLINE_PARTY_INVITATION, {1}), "done 105");
  EXPECT_EQ(Ask(2, Consts::ACCEPT_PARTY_INVITATION, {1}), "refused 103");
  EXPECT_EQ(Ask(0, Consts::SEND_PARTY_INVITATION, {"hero2"}), "done");
  EXPECT_EQ(Ask(2, Consts::ACCEPT_PARTY_INVITATION, {1}), "done 104");

  EXPECT_EQ(Ask(0, Consts::CHANGE_PARTY_SETTING, {.shareItem = true}), "done");
  EXPECT_EQ(listener->told, "A104:2 B104:2 C104:2 ");
  EXPECT_EQ(Ask(0, Consts::CHANGE_PARTY_LEADER, {"hero1"}), "done");
  EXPECT_EQ(listener->told, "A104:1 B104:1 C104:1 ");
  town.Seconds(0.1);
  town.At(2, [] {
    EXPECT_TRUE(GameInstance::JoinedParty()->shareItem);
    EXPECT_TRUE(GameInstance::JoinedParty()->IsLeader("hero1"));
  });

  std::string read;  // what they read in the chat
  for (const size_t who : {0, 2})
    town.At(who, [&] {
      ClientGenericActions::OnClientReceiveChatMessage().Add(
          nullptr, [&, who](const ChatMessage& line) { read += engine::Str(who, ": ", line.message, "\n"); });
    });
  EXPECT_EQ(Ask(1, Consts::KICK_MEMBER_FROM_PARTY, {"hero0"}), "done");
  EXPECT_EQ(listener->told, "A104:3 B103:2 C103:2 ");
  EXPECT_EQ(ada.PartyId(), 0);
  EXPECT_EQ(Ask(2, Consts::LEAVE_PARTY), "done");
  EXPECT_EQ(listener->told, "B103:2 C104:3 ");
  EXPECT_EQ(read, "0: You are no longer in the party.\n") << "who leaves knows it";
  EXPECT_EQ(Ask(1, Consts::SEND_PARTY_INVITATION, {"hero0"}), "done");
  EXPECT_EQ(Ask(0, Consts::ACCEPT_PARTY_INVITATION, {1}), "done 104");
  EXPECT_EQ(Ask(1, Consts::LEAVE_PARTY), "done") << "without its leader it ends";
  EXPECT_EQ(listener->told, "B104:3 A104:3 ");
  EXPECT_EQ(ada.PartyId(), 0);
  EXPECT_EQ(town.host.Run([] { return GameInstance::ServerPartyHandlers()->PartiesCount(); }), 0);
  EXPECT_EQ(Ask(1, Consts::CREATE_PARTY), "done");
  EXPECT_EQ(ben.PartyId(), 2) << "a number is never used again";
}

TEST_F(GroupRequestsTest, WhatIsNotSavedDoesNotHappen) {
  town.host.Run([&] {
    town.host.manager.gameObject->AddComponent<ForgetfulParties>().RegisterRequests(town.host.manager.server);
  });
  EXPECT_EQ(Ask(0, Consts::CREATE_PARTY), "done");
  EXPECT_EQ(Ask(0, Consts::SEND_PARTY_INVITATION, {"hero1"}), "done");
  EXPECT_EQ(Ask(0, Consts::CHANGE_PARTY_SETTING, {.shareExp = true}), "refused 18");
  EXPECT_EQ(Ask(1, Consts::ACCEPT_PARTY_INVITATION, {1}), "refused 18");
  EXPECT_EQ(Ask(0, Consts::LEAVE_PARTY), "refused 18");
  EXPECT_EQ(listener->told, "");
  EXPECT_EQ(ada.PartyId(), 1);
  EXPECT_EQ(ben.PartyId(), 0);
  town.host.Run([] {
    const PartyData& party = *GameInstance::ServerPartyHandlers()->TryGetParty(1);
    EXPECT_FALSE(party.shareExp);
    EXPECT_EQ(party.CountMember(), 1);
  });
}

// A guest could come back as new characters and found guild after guild. The host saves all of them and compares names,
// so each address has a limit.
TEST_F(GroupRequestsTest, OneMachineLeavesAHostFewGuilds) {
  town.host.Run([&] {
    for (Town::Hero* hero : {&ada, &ben}) hero->SetGold(1200);
    while (TryAcquire(AddressOf(ada.ConnectionId()), Limit::Create)) {
    }
  });
  EXPECT_EQ(Ask(0, Consts::CREATE_GUILD, {"Wolves"}),
            engine::Str("refused ", static_cast<int>(UITextKeys::UI_ERROR_TOO_MANY_TRIES)));
  EXPECT_EQ(ada.Gold(), 1200);
  EXPECT_EQ(Ask(1, Consts::CREATE_GUILD, {"Wolves"}), "done");
}

// Where there are many parties, those without a member in the game end. One machine could leave hundreds behind, which
// the host would have to save.
TEST_F(GroupRequestsTest, PartiesThatNobodyIsHereOfEndWhereThereAreMany) {
  const auto count = [&] { return town.host.Run([] { return GameInstance::ServerPartyHandlers()->PartiesCount(); }); };
  const auto leave = [&](int parties) {
    town.host.Run([&] {
      for (int id = 1000; id < 1000 + parties; ++id)
        GameInstance::ServerPartyHandlers()->SetParty(id, PartyData(id, false, false, engine::Str("somebody ", id)));
    });
  };
  leave(50);
  EXPECT_EQ(Ask(0, Consts::CREATE_PARTY), "done");
  EXPECT_EQ(count(), 51) << "friends whose lines broke find theirs again";
  leave(200);
  EXPECT_EQ(Ask(1, Consts::CREATE_PARTY), "done");
  EXPECT_EQ(count(), 2);
  EXPECT_TRUE(ada.PartyId() > 0 && ben.PartyId() > 0);
}

TEST_F(GroupRequestsTest, AGuildFromItsFirstDayToItsLast) {
  EXPECT_EQ(Ask(0, Consts::CREATE_GUILD, {"Wolves"}), "refused 24");
  town.host.Run([&] { ada.SetGold(1200); });
  EXPECT_EQ(Ask(0, Consts::CREATE_GUILD, {"Wolves"}), "done");
  EXPECT_EQ(ada.Gold(), 200);
  EXPECT_EQ(ada.GuildName(), "Wolves");
  town.host.Run([&] { ben.SetGold(1200); });
  EXPECT_EQ(Ask(1, Consts::CREATE_GUILD, {"woIves"}), "refused 72") << "it looks like hers";
  EXPECT_EQ(ben.Gold(), 1200);
  GuildData* guild = town.host.Run([&] { return GameInstance::ServerGuildHandlers()->TryGetGuild(ada.GuildId()); });
  ASSERT_TRUE(guild);
  const int32_t skill = town.host.Run([&] {
    guild->skillPoint = 1;
    ben.SetGuildRole(3);
    return GameInstance::GuildSkills().begin()->first;
  });

  EXPECT_EQ(Ask(0, Consts::SEND_GUILD_INVITATION, {"hero1"}), "done");
  EXPECT_EQ(Ask(1, Consts::ACCEPT_GUILD_INVITATION, {guild->id}), "done 120");
  EXPECT_TRUE(listener->told.starts_with("B106:0 ") && listener->told.ends_with("B106:12 A105:0 ")) << listener->told;
  EXPECT_EQ(guild->GetMemberRole("hero1"), 5);
  EXPECT_EQ(ben.GuildName(), "Wolves");
  EXPECT_EQ(ben.GuildRole(), 3) << "he learns it when roles change";
  EXPECT_EQ(Ask(0, Consts::SEND_GUILD_INVITATION, {"hero2"}), "done");
  EXPECT_EQ(Ask(2, Consts::DECLINE_GUILD_INVITATION, {guild->id}), "done 121");

  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_ROLE, {.guildRole = 5, .name = "Cub", .shareExpPercentage = 50}), "done");
  EXPECT_EQ(listener->told, "A106:4 B106:4 ");
  EXPECT_EQ(guild->ShareExpPercentage("hero1"), 20) << "no more than the game allows";
  EXPECT_EQ(ben.GuildRole(), 5);
  EXPECT_EQ(Ask(0, Consts::CHANGE_MEMBER_GUILD_ROLE, {.memberId = "hero1", .guildRole = 2}), "done");
  EXPECT_EQ(ben.GuildRole(), 2);
  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_MESSAGE, {"Howl!"}), "done");
  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_MESSAGE2, {"Run."}), "done");
  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_OPTIONS, {"{}"}), "done");
  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_OPTIONS, {std::string(1001, 'x')}), "refused 77");
  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, {true}), "done");
  EXPECT_EQ(Ask(0, Consts::INCREASE_GUILD_SKILL_LEVEL, {skill}), "done");
  EXPECT_EQ(listener->told, "A106:6 B106:6 A106:7 B106:7 ");
  EXPECT_EQ(Ask(0, Consts::INCREASE_GUILD_SKILL_LEVEL, {skill}), "refused 136");
  EXPECT_EQ(guild->skillPoint, 0);
  EXPECT_EQ(Ask(0, Consts::CHANGE_GUILD_LEADER, {"hero1"}), "done");
  EXPECT_EQ(listener->told, "A106:1 B106:1 A106:5 B106:5 ");
  EXPECT_EQ(Ask(0, Consts::DEPOSIT_GUILD_GOLD, {{.gold = 70}}), "done");

  // All members' copies are equal. They are updated once a second.
  town.Seconds(1.2);
  const auto written = [](const GuildData& each) {
    engine::ByteWriter writer;
    each.Serialize(writer);
    return writer.Take();
  };
  const auto expected = town.host.Run([&] { return written(*guild); });
  for (const size_t member : {0, 1})
    EXPECT_EQ(town.At(member, [&] { return written(*GameInstance::JoinedGuild()); }), expected) << member;
  EXPECT_EQ(guild->guildMessage + guild->guildMessage2, "Howl!Run.");

  EXPECT_EQ(Ask(0, Consts::LEAVE_GUILD), "done");
  EXPECT_EQ(listener->told, "B105:2 A106:8 ");
  EXPECT_EQ(Ask(1, Consts::SEND_GUILD_INVITATION, {"hero0"}), "done");
  EXPECT_EQ(Ask(0, Consts::ACCEPT_GUILD_INVITATION, {guild->id}), "done 120");
  EXPECT_EQ(Ask(1, Consts::KICK_MEMBER_FROM_GUILD, {"hero0"}), "done");
  EXPECT_EQ(listener->told, "A106:8 B105:2 ");
  EXPECT_EQ(ada.GuildName(), "") << "nobody takes her for a member any more";
  const StorageId chest{StorageType::Guild, engine::Str(guild->id)};
  town.host.Run([&] { GameInstance::ServerStorageHandlers()->GetStorageItems(chest).Add(CharacterItem::Create(1)); });
  EXPECT_EQ(Ask(1, Consts::LEAVE_GUILD), "done");
  EXPECT_FALSE(town.host.Run([&] { return GameInstance::ServerStorageHandlers()->GetAllStorageItems().Has(chest); }));
  EXPECT_EQ(ben.GuildId(), 0);
  EXPECT_EQ(town.host.Run([] { return GameInstance::ServerGuildHandlers()->GuildsCount(); }), 0);

  EXPECT_EQ(Ask(0, Consts::SEND_GUILD_REQUEST, {1}), "unimplemented");
  EXPECT_EQ(Ask(0, Consts::FIND_GUILDS), "unimplemented");
}

TEST_F(GroupRequestsTest, NobodyIsAskedWithoutEnd) {
  EXPECT_EQ(Ask(0, Consts::CREATE_PARTY), "done");
  const auto invite = [&](const char* whom) { return Ask(0, Consts::SEND_PARTY_INVITATION, {whom}); };
  for (int i = 0; i < 10; ++i) EXPECT_EQ(invite("hero1"), "done");
  EXPECT_EQ(invite("hero1"), "refused 254");
  EXPECT_EQ(invite("hero2"), "done");
  town.Seconds(31);
  EXPECT_EQ(invite("hero1"), "done");
}
