// Sends every request of the lobby, the cluster link, the database service and a map server as somebody who has no
// right to it, twice and too late. Nothing may change. The tests also fail when a server answers a request that isn't
// listed.
#include "net/messages/GameMessages.h"
#include "net/messages/SocialMessages.h"
#include "net/social/SocialSystemSetting.h"
#include "online/database/PasswordHashing.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/OddValues.h"
#include "tests/online/map/SavedTown.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using engine::AckCode;
using engine::SERVER_CONNECTION;

namespace {

constexpr auto CLUSTER = [](const auto& work) {
  work(MMORequestTypes::RequestAppServerRegister, MMORequestTypes::RequestAppServerAddress,
       MMORequestTypes::RequestSpawnMap);
};
constexpr auto CLUSTER_MESSAGES = [](const auto& work) {
  using Types = MMOMessageTypes;
  work(Types::AppServerAddress, Types::Chat, Types::UpdateMapUser, Types::UpdatePartyMember, Types::UpdateParty,
       Types::UpdateGuildMember, Types::UpdateGuild, Types::UpdateFriends, Types::UpdateRights);
};
constexpr auto DATABASE = [](const auto& work) {
  using Types = DatabaseRequestTypes;
  work(Types::RequestValidateUserLogin, Types::RequestValidateAccessToken, Types::RequestGetUserLevel,
       Types::RequestGetGold, Types::RequestChangeGold, Types::RequestGetCash, Types::RequestChangeCash,
       Types::RequestUpdateAccessToken, Types::RequestCreateUserLogin, Types::RequestFindUsername,
       Types::RequestCreateCharacter, Types::RequestReadCharacter, Types::RequestReadCharacters,
       Types::RequestUpdateCharacter, Types::RequestDeleteCharacter, Types::RequestFindCharacterName,
       Types::RequestFindCharacters, Types::RequestCreateFriend, Types::RequestDeleteFriend, Types::RequestReadFriends,
       Types::RequestCreateBuilding, Types::RequestUpdateBuilding, Types::RequestDeleteBuilding,
       Types::RequestReadBuildings, Types::RequestCreateParty, Types::RequestUpdateParty,
       Types::RequestUpdatePartyLeader, Types::RequestDeleteParty, Types::RequestUpdateCharacterParty,
       Types::RequestClearCharacterParty, Types::RequestReadParty, Types::RequestCreateGuild,
       Types::RequestUpdateGuildLeader, Types::RequestUpdateGuildMessage, Types::RequestUpdateGuildRole,
       Types::RequestUpdateGuildMemberRole, Types::RequestDeleteGuild, Types::RequestUpdateCharacterGuild,
       Types::RequestClearCharacterGuild, Types::RequestFindGuildName, Types::RequestReadGuild,
       Types::RequestIncreaseGuildExp, Types::RequestAddGuildSkill, Types::RequestGetGuildGold,
       Types::RequestChangeGuildGold, Types::RequestReadStorageItems, Types::RequestMoveItemToStorage,
       Types::RequestMoveItemFromStorage, Types::RequestSwapOrMergeStorageItem, Types::RequestIncreaseStorageItems,
       Types::RequestDecreaseStorageItems, Types::RequestMailList, Types::RequestUpdateReadMailState,
       Types::RequestUpdateClaimMailItemsState, Types::RequestUpdateDeleteMailState, Types::RequestSendMail,
       Types::RequestGetMail, Types::RequestGetIdByCharacterName, Types::RequestGetUserIdByCharacterName,
       Types::RequestUpdateGuildMessage2, Types::RequestUpdateGuildScore, Types::RequestUpdateGuildOptions,
       Types::RequestUpdateGuildAutoAcceptRequests, Types::RequestUpdateGuildRank,
       Types::RequestGetMailNotificationCount, Types::RequestGetUserUnbanTime,
       Types::RequestSetUserUnbanTimeByCharacterName, Types::RequestSetCharacterUnmuteTimeByName,
       Types::RequestGetSummonBuffs, Types::RequestSetSummonBuffs, Types::RequestValidateEmailVerification,
       Types::RequestFindEmail, Types::RequestFindGuilds, Types::RequestSave);
};

class OnlineStrangers : public testing::Test, public SavedTown {
 protected:
  // All rows of the database, except those that contain one of these texts.
  using Rows = std::set<std::string>;
  Rows Everything(const std::vector<std::string>& except = {}) {
    return database->Run([&] {
      BaseDatabase& tables = *database->manager.database;
      Rows all;
      for (RowsReader names = tables.Run("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN "
                                         "('answers', 'sessions', 'counters', 'maps', 'inCharge')");
           names.Read();)
        for (RowsReader rows = tables.Run(engine::Str("SELECT * FROM ", names.GetString(0))); rows.Read();) {
          std::string row = names.GetString(0);
          for (int column = 0; column < rows.FieldCount; ++column) row += " | " + rows.GetString(column);
          if (std::ranges::none_of(except, [&](const std::string& text) { return row.contains(text); }))
            all.insert(row);
        }
      return all;
    });
  }
  // The rows that differ, as readable text.
  std::string ChangesSince(const Rows& before, const std::vector<std::string>& except = {}) {
    std::vector<std::string> changes;
    std::ranges::set_symmetric_difference(before, Everything(except), std::back_inserter(changes));
    std::string text;
    for (const std::string& row : changes) text += row.substr(0, 150) + '\n';
    std::ranges::replace_if(text, [](char letter) { return letter != '\n' && (letter < ' ' || letter > '~'); }, '.');
    return text;
  }
  std::string IdOf(const std::string& name) {
    return InVillage([&] { return Hero(name).Id(); });
  }

  // Requests without types: the answer's bytes stay in its data.
  using AnyAnswer = engine::Answer<engine::EmptyMessage>;
  static engine::Task<AnyAnswer> Begin(engine::NetworkLink& link, uint32_t id, const engine::PayloadWriter& asked,
                                       const engine::RequestOptions& options = {}) {
    return link.Ask(SERVER_CONNECTION, AnyRequest{id}, asked, options);
  }
  AnyAnswer End(const engine::Task<AnyAnswer>& answer, uint32_t id) {
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }, 60)) << "request " << id << " isn't answered";
    return answer.IsDone() ? answer.Result() : AnyAnswer();
  }
  using SavedTown::Begin;
  // Sends a request as one of the town's programs, while all others go on.
  template <class Program, class Asked, class Answered>
  engine::Answer<Answered> AskAs(Program& program, engine::NetworkLink& link,
                                 const engine::Request<Asked, Answered>& request,
                                 const std::type_identity_t<Asked>& asked = {},
                                 const engine::RequestOptions& options = {}) {
    const auto answer = program.Run([&] { return link.Ask(SERVER_CONNECTION, request, asked, options); });
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }, 60)) << "request " << request.id << " isn't answered";
    return answer.IsDone() ? answer.Result() : engine::Answer<Answered>();
  }
  template <class Program, class All>
  void ExpectNoOthers(const All& all, Program& program, engine::NetworkLink& link) {
    std::set<uint32_t> known;
    ForEach(all, [&](const auto& request) { known.insert(request.id); });
    for (uint32_t id = 0; id < 200; ++id) {
      if (known.contains(id)) continue;
      const engine::Request<engine::EmptyMessage, engine::EmptyMessage> request{id};
      EXPECT_EQ(AskAs(program, link, request).code, AckCode::Unimplemented) << "this table lacks " << id;
    }
  }
};

// ---------------------------------------------------------------- the lobby

TEST_F(OnlineStrangers, InTheLobby) {
  PasswordHashing::overrideVerify = [](const std::string&, const std::string&) { return false; };  // no slow hashing
  Player& early = LogIn("Cid");
  const std::string staleToken = early.Run([] { return GameInstance::UserToken(); });
  const std::string cid = Characters(early).at(0)->Id();
  LogIn("Cid");
  Player& dan = LogIn("Dan");
  engine::NetworkLink& link = dan.instance->centralNetworkManager->client;
  ExpectNoOthers(LOBBY_REQUESTS, dan, link);

  const Rows before = Everything({"user Dan"});
  const auto askTwice = [&](uint32_t id, const engine::PayloadWriter& asked, bool isHisOwn) {
    const auto first = dan.Run([&] { return Begin(link, id, asked); });
    const auto second = dan.Run([&] { return Begin(link, id, asked); });
    for (const auto& answer : {End(first, id), End(second, id)})
      if (!isHisOwn) EXPECT_EQ(answer.code, AckCode::Error) << id;
  };
  const auto askAll = [&] {
    ForEach(LOBBY_REQUESTS, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
      for (const Everywhere& odd :
           {Everywhere{1, {"user Cid", staleToken, cid}}, Everywhere{-1, {cid, "user Cid", "Cid"}}})
        askTwice(request.id, odd.Written<Asked>(), std::same_as<Asked, engine::EmptyMessage>);
    });
    EXPECT_EQ(ChangesSince(before, {"user Dan"}), "");
  };
  askAll();  // the last request logs out
  EXPECT_EQ(AskAs(dan, link, MMORequestTypes::RequestCharacters).code, AckCode::Error);
  askAll();
  PasswordHashing::overrideVerify = nullptr;
}

// ---------------------------------------------------------------- the cluster link

TEST_F(OnlineStrangers, OnTheClusterLink) {
  const Rows before = Everything();
  NetProgram<engine::NetworkManager> stranger({}, {});
  engine::NetworkLink& link = stranger.manager.client;
  const int32_t port = central->manager.clusterServerPort;
  stranger.Run([&] { link.StartClient(network.MakeTransport(), "elsewhere", port); });
  const auto step = [&] {
    stranger.app.Step(1.0 / 30);
    Frame();
  };
  for (int i = 0; i < 30 && !link.IsConnected(); ++i) step();
  ASSERT_TRUE(link.IsConnected());
  const auto passes = stranger.Run([&] {  // without the secret nothing is heard
    ClusterSecret() = SECRET;
    return ClusterAuthentication::Pass(link, ClusterAuthentication::CENTRAL);
  });
  for (int i = 0; i < 30 && !passes.IsDone(); ++i) step();
  ASSERT_TRUE(passes.IsDone());
  const auto ask = [&](uint32_t id, const engine::PayloadWriter& asked) {
    const auto answer = stranger.Run([&] { return Begin(link, id, asked); });
    for (int i = 0; i < 300 && !answer.IsDone(); ++i) step();
    return answer.IsDone() ? answer.Result().code : AckCode::Timeout;
  };

  const std::string ada = IdOf("Ada");
  for (const Everywhere& odd : {Everywhere{0, {"Village", ada}}, {1, {"Forest", "user Ada"}}, {-1, {ada, ""}}}) {
    ForEach(CLUSTER, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
      if (request.id == MMORequestTypes::RequestAppServerRegister.id) return;  // needs only the secret
      for (int i = 0; i < 2; ++i) EXPECT_EQ(ask(request.id, odd.Written<Asked>()), AckCode::Error) << request.id;
    });
    ForEach(CLUSTER_MESSAGES, [&]<class Record>(const engine::Message<Record>& message) {
      stranger.Run([&] { link.Send(SERVER_CONNECTION, message, odd.Make<Record>()); });
    });
    stranger.Run([&] {
      for (const auto type :
           {UpdateUserCharacterMessage::UpdateType::Add, UpdateUserCharacterMessage::UpdateType::Remove})
        link.Send(SERVER_CONNECTION, MMOMessageTypes::UpdateMapUser, {.type = type, .character = {.id = ada}});
    });
  }
  for (uint32_t id = 0; id < 100; ++id) {
    bool isKnown = false;
    ForEach(CLUSTER, [&](const auto& request) { isKnown |= request.id == id; });
    if (!isKnown) EXPECT_EQ(ask(id, Everywhere::Raw({})), AckCode::Unimplemented) << "CLUSTER lacks " << id;
  }
  EXPECT_TRUE(IsPlayed("Village") && IsPlayed("Forest"));
  EXPECT_TRUE(central->manager.MapContainsUser("user Ada"));
  EXPECT_TRUE(Person("Ada").Me() && Person("Ben").Me());
  EXPECT_EQ(ChangesSince(before), "");
}

// ---------------------------------------------------------------- the database service

// The service's port lets in only machines of this game. But one of them may send a request about players whom it has
// lost to another server, repeat one whose answer was lost, or be very late. None of these may change anything.
TEST_F(OnlineStrangers, AtTheDatabase) {
  engine::NetworkLink& link = central->manager.database->client;
  ExpectNoOthers(DATABASE, *central, link);
  const std::string ada = IdOf("Ada");
  const auto found =
      AskAs(*central, link, DatabaseRequestTypes::RequestReadCharacter, {.UserId = "user Ada", .CharacterId = ada});
  const PlayerCharacterPtr rich = found.response.CharacterData;
  ASSERT_TRUE(rich);
  rich->SetGold(1'000'000);

  int64_t number = 0;
  using enum SaveResult::Result;
  const Everywhere odd{1, {"user Ada", "user Ben", "Ada"}};
  const auto attempt = [&](uint32_t id, const engine::PayloadWriter& asked, void (*readAnswer)(ByteReader&)) {
    const auto ask = [&](SaveTransaction together) {
      together.Session = "another server";
      const auto extra = [&](ByteWriter& writer) { engine::WriteWire(writer, together); };
      const auto begun = central->Run([&] { return Begin(link, id, asked, {.extra = extra}); });
      engine::OwnedReader reader = End(begun, id).data.reader;
      SaveResult saved;
      central->Run([&] { readAnswer(reader), engine::ReadWire(reader, saved); });
      return saved.result;
    };
    const Rows before = Everything();
    EXPECT_EQ(ask({.Number = ++number, .Characters = {rich}}), Taken) << id;
    EXPECT_EQ(ChangesSince(before), "") << id;

    const auto first = ask({.Number = ++number});
    const Rows after = Everything();
    EXPECT_EQ(ask({.Number = number}), first) << id;
    EXPECT_EQ(ChangesSince(after), "") << id << " is done twice";

    EXPECT_EQ(ask({.Number = number, .AnsweredBelow = number + 1}), Refused) << id;
    EXPECT_EQ(ChangesSince(after), "") << id << " is done too late";
  };
  ForEach(DATABASE, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
    if (request.id == DatabaseRequestTypes::RequestValidateUserLogin.id ||
        request.id == DatabaseRequestTypes::RequestValidateAccessToken.id ||
        request.id == DatabaseRequestTypes::RequestCreateUserLogin.id)
      return;  // those log players in and save nothing with it
    attempt(request.id, odd.Written<Asked>(), [](ByteReader& reader) {
      Answered answered;
      engine::ReadWire(reader, answered);
    });
  });
}

TEST_F(OnlineStrangers, InTheStoragesOfOthers) {
  engine::NetworkLink& link = central->manager.database->client;
  const std::string ben = IdOf("Ben");
  for (const auto& [type, owner] : {std::pair{StorageType::Player, "user Ada"}, {StorageType::Guild, "7"}}) {
    using Types = DatabaseRequestTypes;
    EXPECT_EQ(AskAs(*central, link, Types::RequestMoveItemToStorage, {ben, type, owner, 0, 1, 0, 0, 0, {}}).code,
              AckCode::Error);
    EXPECT_EQ(AskAs(*central, link, Types::RequestMoveItemFromStorage, {ben, type, owner, 0, 1, 0, 0, 0, {}}).code,
              AckCode::Error);
    EXPECT_EQ(AskAs(*central, link, Types::RequestSwapOrMergeStorageItem, {ben, type, owner, 0, 1, 0, 0}).code,
              AckCode::Error);
  }
}

// ---------------------------------------------------------------- on a map server

TEST_F(OnlineStrangers, DontLookThroughAllNamesAllTheTime) {
  int found = 0;
  for (int i = 0; i < 80; ++i) found += Ask("Ben", GameNetworkingConsts::FIND_CHARACTERS, {"a"}) == "done";
  EXPECT_GE(found, 5);
  EXPECT_LE(found, 50);
}

TEST_F(OnlineStrangers, AmongPlayers) {
  using Consts = GameNetworkingConsts;
  EXPECT_EQ(Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 10}}), "done");
  EXPECT_EQ(Ask("Ada", Consts::CREATE_PARTY), "done");
  InVillage([] { GameInstance::Singleton()->socialSystemSetting->createGuildRequiredGold = 0; });
  EXPECT_TRUE(Ask("Ada", Consts::CREATE_GUILD, {.guildName = "Wolves"}).starts_with("done"));
  Mail letter;
  letter.title = "Hello";
  letter.gold = 7;
  AskAs(*central, central->manager.database->client, DatabaseRequestTypes::RequestSendMail, {"user Ada", letter});
  Seconds(3);

  const std::string ada = IdOf("Ada"), ben = IdOf("Ben");
  const std::string mail = database->Run([&] {
    RowsReader rows = database->manager.database->Run("SELECT id FROM mails");
    return rows.Read() ? rows.GetString(0) : std::string();
  });
  const std::vector<std::string> bens{"user Ben", ben, "guildroles | 2 "};  // enough to found a guild
  const Rows before = Everything(bens);
  const Everywhere ODD[] = {{1, {mail, ada}}, {-1, {ada, mail}}, {MAX_INT64, {"Ada", "user Ada"}}, {0, {"user Ada"}}};
  const auto attempt = [&](uint32_t id, const engine::PayloadWriter& asked) {
    const auto answer = Begin("Ben", AnyRequest{id}, asked);
    EXPECT_TRUE(Until([&] { return answer.IsDone(); })) << id;
  };
  ForEach(REQUESTS, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
    for (const Everywhere& odd : ODD) attempt(request.id, odd.Written<Asked>());
    EXPECT_EQ(ChangesSince(before, bens), "") << request.id;
  });
  EXPECT_TRUE(Person("Ada").Me() && Person("Ben").Me());
}

}  // namespace
