// The lobby: accounts, characters, and the way to a character's map server.
#include <sys/resource.h>

#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/net/Outbox.h"
#include "engine/object/Hooks.h"
#include "tests/engine/net/TransportPeers.h"
#include "tests/online/lobby/TestLobby.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using engine::AckCode;
using Types = MMORequestTypes;
using enum UITextKeys;

namespace {

class Lobby : public testing::Test, public TestLobby {
 protected:
  // Sends a request and returns its message for the player; NONE means that it succeeded.
  template <class Asked, class Answered>
  UITextKeys Code(Player& player, const engine::Request<Asked, Answered>& request,
                  const std::type_identity_t<Asked>& asked = {}) {
    const auto answer = Ask(player, request, asked);
    EXPECT_EQ(answer.code == AckCode::Success, answer.response.message == NONE);
    return answer.response.message;
  }
  UITextKeys LogIn(Player& player, const std::string& name, const std::string& password = "secret") {
    return Code(player, Types::RequestUserLogin, {name, password});
  }
  PlayerCharacterData& Character(const std::string& id, const std::string& userId) {
    const auto& character = database->characters.emplace_back(std::make_shared<PlayerCharacterData>());
    character->SetId(id);
    character->SetUserId(userId);
    character->SetCharacterName("Sir " + id);
    character->SetCurrentMapName("Village");
    return *character;
  }
  RequestCreateCharacterMessage Knight(const std::string& name) {
    return {name, static_cast<int32_t>(engine::NameHash("Body")), GenericUtils::GenerateHashId("Knight"), 0};
  }
  void Enter(Server& map, const std::string& characterId, const std::string& userId) {
    SendUser(map, UpdateUserCharacterMessage::UpdateType::Add, characterId, userId);
  }
  void Leave(Server& map, const std::string& characterId, const std::string& userId) {
    SendUser(map, UpdateUserCharacterMessage::UpdateType::Remove, characterId, userId);
  }

 private:
  void SendUser(Server& map, UpdateUserCharacterMessage::UpdateType type, const std::string& characterId,
                const std::string& userId) {
    UpdateUserCharacterMessage message{.type = type, .character = {}};
    message.character.id = characterId;
    message.character.userId = userId;
    map.Run([&] { map.manager.cluster.Send(engine::SERVER_CONNECTION, MMOMessageTypes::UpdateMapUser, message); });
    Seconds(0.2);
  }
};

// ---------------------------------------------------------------- accounts

TEST_F(Lobby, AnAccountKeepsTheRules) {
  database->accounts[0].email = "ada@home";
  Player& ben = Visit();
  const struct {
    RequestUserRegisterMessage asked;
    UITextKeys answer;
  } CASES[] = {
      {{"B", "secret", ""}, UI_ERROR_USERNAME_TOO_SHORT},
      {{" B ", "secret", ""}, UI_ERROR_USERNAME_TOO_SHORT},
      {{std::string(25, 'b'), "secret", ""}, UI_ERROR_USERNAME_TOO_LONG},
      {{"Ben", "s", ""}, UI_ERROR_PASSWORD_TOO_SHORT},
      {{"Ben", "secret", "ben"}, UI_ERROR_INVALID_EMAIL},
      {{"Ben", "secret", std::string(300, 'b') + "@home"}, UI_ERROR_INVALID_EMAIL},
      {{"Ben", "secret", "ada@home"}, UI_ERROR_EMAIL_ALREADY_IN_USE},
      {{"Ada", "secret", ""}, UI_ERROR_USERNAME_EXISTED},
      {{"Ben", "secret", "ben@home"}, NONE},
      {{"Ben", "other", ""}, UI_ERROR_USERNAME_EXISTED},
  };
  for (const auto& each : CASES) EXPECT_EQ(Code(ben, Types::RequestUserRegister, each.asked), each.answer);
  EXPECT_FALSE(Ask(ben, Types::RequestRegisterRules, {}).response.requireEmail);
  for (bool* rule : {&central.manager.requireEmail, &central.manager.requireEmailVerification}) {
    *rule = true;
    EXPECT_TRUE(Ask(ben, Types::RequestRegisterRules, {}).response.requireEmail);
    EXPECT_EQ(Code(ben, Types::RequestUserRegister, {"Cat", "secret", ""}), UI_ERROR_INVALID_EMAIL);
    *rule = false;
  }
  EXPECT_EQ(database->accounts.size(), 2u);
  EXPECT_EQ(LogIn(ben, "Ben"), NONE);
}

TEST_F(Lobby, OnlyWhoMayIsLetIn) {
  Player& ada = Visit();
  EXPECT_EQ(LogIn(ada, "Ada", "wrong"), UI_ERROR_INVALID_USERNAME_OR_PASSWORD);
  EXPECT_EQ(LogIn(ada, "Nobody"), UI_ERROR_INVALID_USERNAME_OR_PASSWORD) << "doesn't tell that there is no such name";
  auto& account = database->accounts[0];
  account.unbanTime = central.app.time.UnixSeconds() + 100;
  const auto banned = Ask(ada, Types::RequestUserLogin, {"Ada", "secret"});
  EXPECT_EQ(std::tuple(banned.response.message, banned.response.unbanTime, banned.response.accessToken),
            std::tuple(UI_ERROR_USER_BANNED, account.unbanTime, ""));
  account.unbanTime = 1;
  central.manager.requireEmailVerification = true;
  EXPECT_EQ(LogIn(ada, "Ada"), UI_ERROR_EMAIL_NOT_VERIFIED);
  account.isEmailVerified = true;
  database->isAway = true;
  EXPECT_EQ(LogIn(ada, "Ada"), UI_ERROR_SERVICE_NOT_AVAILABLE);
  EXPECT_EQ(Code(ada, Types::RequestUserRegister, {"Ben", "secret", "ben@home"}), UI_ERROR_SERVICE_NOT_AVAILABLE);
  database->isAway = false;
  EXPECT_EQ(account.token, "");
  EXPECT_EQ(LogIn(ada, "Ada"), NONE);
  central.manager.disableDefaultLogin = true;
  EXPECT_EQ(LogIn(ada, "Ada"), UI_ERROR_SERVICE_NOT_AVAILABLE);
}

// The lobby passes on why a login isn't even checked, as after too many wrong passwords.
TEST_F(Lobby, WhoIsNotLookedAtReadsWhy) {
  const auto answer = [&](AckCode code, UITextKeys why) {
    central.Run([&] {
      database->link.OnRequest(DatabaseRequestTypes::RequestValidateUserLogin, &database->link,
                               {[=](const auto&, const ValidateUserLoginReq&, const auto& result) {
                                 result(code, {}, [why](ByteWriter& writer) { writer.Write(why); });
                               }});
    });
    return LogIn(Visit(), "Ada");
  };
  EXPECT_EQ(answer(AckCode::Error, UI_ERROR_MANY_LOG_IN), UI_ERROR_MANY_LOG_IN);
  EXPECT_EQ(answer(AckCode::Error, NONE), UI_ERROR_SERVICE_NOT_AVAILABLE);
  EXPECT_EQ(answer(AckCode::Timeout, NONE), UI_ERROR_SERVICE_NOT_AVAILABLE);
}

TEST_F(Lobby, ASchoolClassBeginsAtOnceAndNobodyMakesAccountsForEver) {
  int made = 0;
  for (int program = 0; program < 10; ++program) {
    Player& player = Visit("a school");
    for (int i = 0; i < 15; ++i)
      made += Code(player, Types::RequestUserRegister, {engine::Str("Pupil ", program, " ", i), "secret", ""}) == NONE;
  }
  EXPECT_TRUE(made >= 90 && made < 120) << made;
  EXPECT_EQ(Code(Visit("a house"), Types::RequestUserRegister, {"Ben", "secret", ""}), NONE);
}

TEST_F(Lobby, NobodyAsksMoreThanAPlayer) {
  Player& ada = Join("Ada");
  std::vector<engine::Task<engine::Answer<ResponseCharactersMessage>>> answers;
  const auto answered = [&] { return std::ranges::count_if(answers, [](const auto& each) { return each.IsDone(); }); };
  const auto ask = [&] {
    ada.Run([&] { answers.push_back(ada.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestCharacters)); });
  };
  for (int i = 0; i < 60; ++i) {
    if (answered() == std::ssize(answers)) ask();
    Frame();
    Frame();
    Frame();
  }
  EXPECT_LE(answered(), 40) << "the database has others to serve";
  for (int i = 0; i < 30; ++i) ask();
  EXPECT_TRUE(Until([&] { return !ada.manager.IsClientConnected(); })) << "he fills the server's memory";

  Player& ben = Visit();
  ben.Run([&] {
    ben.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestDeleteCharacter, {std::string(5'000, 'b')})
        .Forget();
  });
  EXPECT_TRUE(Until([&] { return !ben.manager.IsClientConnected(); })) << "what waits there for years may not be long";
}

// A login may wait for half a minute. What it needs is freed as soon as the player disconnects, or repeated logins
// would fill the server's memory.
TEST_F(Lobby, WhatWaitsForItsTurnGoesWithItsSender) {
  central.Run([&] {
    database->link.OnRequest(DatabaseRequestTypes::RequestValidateUserLogin, &database->link,
                             {[](const auto&, const ValidateUserLoginReq&, const auto&) {}});
  });
  Seconds(1);
  const auto leaves = [&](int logins) {
    const auto tasks = [&] { return central.Run([] { return engine::App::Current().tasks.Live(); }); };
    const size_t before = tasks();
    Player& crook = Visit("a dark house");
    crook.Run([&] {
      for (int i = 0; i < logins; ++i)
        crook.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestUserLogin, {"Ada", "secret"}).Forget();
    });
    Seconds(0.5);
    crook.Run([&] { crook.manager.StopClient(); });
    Seconds(0.5);
    return tasks() - before;
  };
  const size_t one = leaves(1);
  EXPECT_GT(one, 0u) << "the database is looking at it";
  EXPECT_EQ(leaves(4), one);
}

// The lobby reads characters for one address only a few at a time, so that others don't wait for a hundred accounts of
// one machine.
TEST_F(Lobby, ManyAccountsOfOneHouseHoldUpNobodyElse) {
  std::vector<std::string> read;
  std::vector<engine::RequestResult<CharactersResp>> reading;
  central.Run([&] {
    database->link.OnRequest(DatabaseRequestTypes::RequestReadCharacters, &database->link,
                             {[&](const auto&, const ReadCharactersReq& asked, const auto& result) {
                               read.push_back(asked.UserId);
                               reading.push_back(result);
                             }});
  });
  const auto ask = [](Player& player) {
    return player.Run([&] { return player.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestCharacters); });
  };
  constexpr int CROOKS = 12, AT_A_TIME = 8;
  for (int i = 0; i < CROOKS; ++i) {
    const std::string name = engine::Str("Crook", i);
    database->accounts.push_back({.id = name, .name = name, .password = "secret", .email = {}, .token = {}});
    Player& crook = Visit("a dark house");
    EXPECT_EQ(LogIn(crook, name), NONE);
    ask(crook).Forget();
  }
  const auto hers = ask(Join("Ada"));
  Seconds(0.5);
  ASSERT_EQ(reading.size(), size_t{AT_A_TIME});
  for (int i = 0; i < 2; ++i) central.Run([&] { reading[i](AckCode::Success); });
  Seconds(0.5);
  ASSERT_EQ(reading.size(), size_t{AT_A_TIME} + 2);
  EXPECT_EQ(std::ranges::count(read, "ada"), 1) << "she waits for none of those behind the first";
  for (size_t i = 2; i < reading.size(); ++i) {
    central.Run([&] { reading[i](AckCode::Success); });
    Seconds(0.1);
  }
  EXPECT_TRUE(hers.IsDone());
  EXPECT_EQ(reading.size(), size_t{CROOKS} + 1);
}

TEST_F(Lobby, NobodyIsToldMoreThanHeTakes) {
  Player& ada = Join("Ada");
  constexpr size_t LONG = 50'000;
  auto hero = std::make_shared<PlayerCharacterData>();
  hero->SetUserId("ada");
  hero->SetCharacterName(std::string(LONG, 'a'));
  database->characters.push_back(hero);
  std::vector<engine::Task<engine::Answer<ResponseCharactersMessage>>> answers;
  ada.Run([&] {
    for (int i = 0; i < 9; ++i)
      answers.push_back(ada.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestCharacters));
  });
  Frame();
  for (int frames = 90; frames > 0; --frames) {  // the player's program doesn't read meanwhile
    network.Advance(1.0 / 30);
    central.app.Step(1.0 / 30);
  }
  const engine::ConnectionId line = central.manager.server.Connections().front();
  EXPECT_LT(central.manager.server.FindOutbox(line)->WaitingBytes(), 3 * LONG);
  EXPECT_TRUE(Until([&] { return std::ranges::all_of(answers, [](const auto& each) { return each.IsDone(); }); }));
}

// When the lobby is full, newcomers get the places of players who have done nothing there for ten minutes, logged in or
// not.
TEST_F(Lobby, WhoAsksForNothingMakesRoomWhenItIsFull) {
  for (const char* name : {"Ben", "Cat", "Dan"})
    database->accounts.push_back({.id = name, .name = name, .password = "secret", .email = {}, .token = {}});
  central.manager.maxConnections = 2;
  const auto whyGone = [](Player& player) {
    const auto why = std::make_shared<std::string>();
    player.manager.onClientDisconnected.Add(&player.manager, [why](const engine::DisconnectInfo& info) {
      why->assign(info.data.begin(), info.data.end());
    });
    return why;
  };
  Player &ada = Join("Ada"), &ben = Join("Ben");
  const auto whyAda = whyGone(ada), whyBen = whyGone(ben);
  Ask(ben, Types::RequestUserLogout);
  Seconds(590);
  Ask(ada, Types::RequestCharacters);
  const auto logIn = [&](const char* name) {
    Player& newcomer = Visit();
    const auto why = whyGone(newcomer);
    newcomer.Run([&] { newcomer.manager.RequestUserLogin(name, "secret", {}); });
    Seconds(0.5);
    return *why;
  };
  EXPECT_EQ(logIn("Cat"), "UI_LABEL_ALL_PLACES_ARE_TAKEN");
  Seconds(15);
  EXPECT_EQ(logIn("Cat"), "");
  EXPECT_EQ(*whyBen, "UI_LABEL_AWAY_FOR_LONG");
  EXPECT_EQ(logIn("Dan"), "UI_LABEL_ALL_PLACES_ARE_TAKEN");
  EXPECT_EQ(logIn("Ada"), "") << "she has a place";
  EXPECT_EQ(*whyAda, "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER");
}

// Each connection needs a file. Where the system allows only few, the lobby must lower its number of places: otherwise
// connections fail before it counts as full and makes room.
TEST(LobbyWithFewFiles, IsFullBeforeNobodyFindsAPlace) {
  const auto start = [] {
    constexpr rlimit FEW{400, 400};
    constexpr int PLACES = 100;
    setrlimit(RLIMIT_NOFILE, &FEW);
    const TestLobby lobby;
    const int32_t most = lobby.central.manager.maxConnections;
    std::_Exit(most > PLACES / 2 && most < PLACES ? 0 : 1);
  };
  EXPECT_EXIT(start(), testing::ExitedWithCode(0), "");
}

// The transport accepts all waiting connections in each frame, so that one machine that connects all the time doesn't
// keep others out.
TEST_F(Lobby, NewcomersDontWaitForItsFrames) {
  central.Run([&] {
    central.manager.transportFactory = engine::MakeTcpTransport;
    central.manager.networkPort = 0;
    EXPECT_TRUE(central.manager.StartServer());
  });
  transport_test::World street({"Tcp", engine::MakeTcpTransport});
  street.port = static_cast<uint16_t>(central.manager.server.Port());
  const transport_test::Peer& newcomer = street.Client();
  EXPECT_TRUE(street.Until([&] { return newcomer.Connected(); }));
}

TEST_F(Lobby, ATokenIsGoodOnce) {
  const auto validate = [&](Player& player, const std::string& userId, const std::string& token) {
    return Ask(player, Types::RequestValidateAccessToken, {userId, token}).response;
  };
  Player& ada = Visit();
  const std::string first = Ask(ada, Types::RequestUserLogin, {"Ada", "secret"}).response.accessToken;
  EXPECT_GE(first.size(), 32u);
  EXPECT_EQ(validate(Visit(), "ben", first).message, UI_ERROR_INVALID_USER_TOKEN);
  EXPECT_EQ(validate(Visit(), "ada", "").message, UI_ERROR_INVALID_USER_TOKEN);

  Player& again = Visit();
  const auto second = validate(again, "ada", first);
  EXPECT_EQ(std::tuple(second.message, second.userId), std::tuple(NONE, "ada"));
  EXPECT_NE(second.accessToken, first);
  EXPECT_EQ(validate(Visit(), "ada", first).message, UI_ERROR_INVALID_USER_TOKEN);
  EXPECT_TRUE(Until([&] { return !ada.manager.IsClientConnected(); })) << "an account is in the lobby once";

  Ask(again, Types::RequestUserLogout);
  EXPECT_EQ(Code(again, Types::RequestCharacters), UI_ERROR_NOT_LOGGED_IN);
  EXPECT_EQ(validate(again, "ada", second.accessToken).message, UI_ERROR_INVALID_USER_TOKEN);
}

// ---------------------------------------------------------------- characters

TEST_F(Lobby, ANewCharacterBeginsLikeAnyOther) {
  central.Run([&] { GameInstance::Singleton()->startGold = 7; });
  Player& ada = Join("Ada");
  RequestCreateCharacterMessage noBody = Knight("Sir Ben"), noClass = noBody, noSide = noBody;
  noBody.entityId = noClass.dataId = noSide.factionId = 99;
  Character("other", "ben");
  Character("oca", "ben").SetCharacterName("oca");
  Character("will", "ben").SetCharacterName("sir will");
  const struct {
    RequestCreateCharacterMessage asked;
    UITextKeys answer;
  } CASES[] = {{Knight(" A "), UI_ERROR_CHARACTER_NAME_TOO_SHORT},
               {Knight(std::string(17, 'a')), UI_ERROR_CHARACTER_NAME_TOO_LONG},
               {Knight("Ada:"), UI_ERROR_INVALID_CHARACTER_DATA},
               {Knight("Ad\u0430"), UI_ERROR_INVALID_CHARACTER_DATA},  // with a Russian letter
               {Knight("Sir other"), UI_ERROR_CHARACTER_NAME_EXISTED},
               {Knight("Sir   other"), UI_ERROR_CHARACTER_NAME_EXISTED},
               {Knight("Sir WiII"), UI_ERROR_CHARACTER_NAME_EXISTED},            // with capital I's
               {Knight("\u041E\u0441\u0430"), UI_ERROR_CHARACTER_NAME_EXISTED},  // Russian letters that look like Oca
               {noBody, UI_ERROR_INVALID_CHARACTER_DATA},
               {noClass, UI_ERROR_INVALID_CHARACTER_DATA},
               {noSide, UI_ERROR_INVALID_CHARACTER_DATA},
               {Knight(" Lady Ada "), NONE}};
  for (const auto& each : CASES)
    EXPECT_EQ(Code(ada, Types::RequestCreateCharacter, each.asked), each.answer) << each.asked.characterName;

  const auto characters = Ask(ada, Types::RequestCharacters).response.characters;
  ASSERT_EQ(characters.size(), 1u);
  EXPECT_EQ(characters[0]->CharacterName(), "Lady Ada");
  EXPECT_EQ(std::tuple(characters[0]->UserId(), characters[0]->CurrentMapName(), characters[0]->Gold()),
            std::tuple("ada", "Village", 7));
  central.Run([&] { GameInstance::Singleton()->maxCharacterSaves = 1; });
  EXPECT_EQ(Code(ada, Types::RequestCreateCharacter, Knight("Sir Ben")), UI_ERROR_NOT_ALLOWED);
}

// A player deletes her character to make it anew. Its name stays hers while she is in the lobby, although another
// player asks for it all the time.
TEST_F(Lobby, WhoMakesHerHeroAnewKeepsHisName) {
  database->accounts.push_back({.id = "crook", .name = "Crook", .password = "secret", .email = {}, .token = {}});
  Player &ada = Join("Ada"), &crook = Join("Crook");
  EXPECT_EQ(Code(ada, Types::RequestCreateCharacter, Knight("Mila")), NONE);
  EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {database->characters.back()->Id()}), NONE);
  for (const char* name : {"Mila", "mila", "MiIa"})
    EXPECT_EQ(Code(crook, Types::RequestCreateCharacter, Knight(name)), UI_ERROR_CHARACTER_NAME_EXISTED) << name;
  EXPECT_EQ(Code(ada, Types::RequestCreateCharacter, Knight("Mila")), NONE);
  EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {database->characters.back()->Id()}), NONE);
  ada.Run([&] { ada.manager.StopClient(); });
  Seconds(0.2);
  EXPECT_EQ(Code(crook, Types::RequestCreateCharacter, Knight("Mila")), NONE) << "she has left it to others";
}

// New characters begin with gold, and can leave it in the account's bank. So only a limited number can be made.
TEST_F(Lobby, NobodyMinesNewCharacters) {
  Player& ada = Join("Ada");
  int made = 0;
  for (; made < 120 && Code(ada, Types::RequestCreateCharacter, Knight(engine::Str("Knight ", made))) == NONE; ++made)
    EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {database->characters.back()->Id()}), NONE);
  EXPECT_TRUE(made >= 60 && made < 100) << made;
}

// An add-on that sends one more value with a new character.
const engine::Hook<CentralNetworkManager> writes("SerializeCreateCharacterExtra",
                                                 [](CentralNetworkManager&, const PlayerCharacterData& character,
                                                    ByteWriter& writer) { writer.Write(character.Exp()); });
const engine::Hook<CentralNetworkManager> reads("DeserializeCreateCharacterExtra",
                                                [](CentralNetworkManager&, PlayerCharacterData& character,
                                                   ByteReader& reader) { character.SetExp(reader.Read<int32_t>()); });

TEST_F(Lobby, AddOnsTellMoreOfANewCharacter) {
  Player& ada = Join("Ada");
  PlayerCharacterData character;
  const RequestCreateCharacterMessage knight = Knight("Lady Ada");
  character.SetCharacterName(knight.characterName);
  character.SetEntityId(knight.entityId);
  character.SetDataId(knight.dataId);
  character.SetExp(5);
  std::optional<AckCode> answer;
  ada.Run([&] {
    ada.manager.RequestCreateCharacter(character, {[&](const auto&, AckCode code, const auto&) { answer = code; }});
  });
  EXPECT_TRUE(Until([&] { return answer.has_value(); }));
  EXPECT_EQ(answer, AckCode::Success);
  ASSERT_EQ(database->characters.size(), 1u);
  EXPECT_EQ(database->characters[0]->Exp(), 5);
}

TEST_F(Lobby, NobodyTouchesTheCharactersOfOthers) {
  AddServer({.extra = "Village"});
  Character("hers", "ada");
  Character("his", "ben");
  Player& ada = Join("Ada");
  EXPECT_EQ(Code(ada, Types::RequestSelectCharacter, {"his"}), UI_ERROR_CHARACTER_NOT_FOUND);
  EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {"his"}), UI_ERROR_CHARACTER_NOT_FOUND);
  database->played = {"hers"};
  EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {"hers"}), UI_ERROR_ALREADY_SELECT_CHARACTER);
  EXPECT_EQ(database->characters.size(), 2u);
  database->played.clear();
  EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {"hers"}), NONE);
  EXPECT_EQ(Code(ada, Types::RequestDeleteCharacter, {"hers"}), UI_ERROR_CHARACTER_NOT_FOUND);
  EXPECT_EQ(database->characters.size(), 1u);
}

TEST_F(Lobby, StrangersAreToldNothing) {
  Character("hers", "ada");
  Player& stranger = Visit();
  EXPECT_EQ(Code(stranger, Types::RequestCharacters), UI_ERROR_NOT_LOGGED_IN);
  EXPECT_EQ(Code(stranger, Types::RequestCreateCharacter, Knight("Sir Ben")), UI_ERROR_NOT_LOGGED_IN);
  EXPECT_EQ(Code(stranger, Types::RequestDeleteCharacter, {"hers"}), UI_ERROR_NOT_LOGGED_IN);
  EXPECT_EQ(Code(stranger, Types::RequestSelectCharacter, {"hers"}), UI_ERROR_NOT_LOGGED_IN);
  EXPECT_EQ(Ask(stranger, Types::RequestUserLogout).code, AckCode::Success);
  for (const uint32_t id :
       {Types::RequestAppServerRegister.id, Types::RequestAppServerAddress.id, Types::RequestSpawnMap.id})
    EXPECT_EQ(Ask(stranger, engine::Request<engine::EmptyMessage, engine::EmptyMessage>{id}).code,
              AckCode::Unimplemented);
  EXPECT_EQ(database->changes, 0);
}

// ---------------------------------------------------------------- into the game

TEST_F(Lobby, OneGoesWhereTheCharacterIs) {
  Character("knight", "ada");
  Character("squire", "ada").SetCurrentMapName("Forest");
  Player& ada = Join("Ada");
  EXPECT_EQ(Code(ada, Types::RequestSelectCharacter, {"knight"}), UI_ERROR_MAP_SERVER_NOT_READY);

  Server &village = AddServer({.extra = "Village", .port = 8001}),
         &forest = AddServer({.extra = "Forest", .port = 8002});
  const auto selected = Ask(ada, Types::RequestSelectCharacter, {"knight"}).response;
  EXPECT_EQ(std::tie(selected.sceneName, selected.networkAddress, selected.networkPort),
            std::tuple("scene of the Village", "10.0.0.1", 8001));

  // The character walks into the forest and loses its connection there. It still stands there, whatever the database
  // says.
  Enter(village, "knight", "ada");
  Enter(forest, "knight", "ada");
  Leave(village, "knight", "ada");
  EXPECT_EQ(Ask(ada, Types::RequestSelectCharacter, {"knight"}).response.networkPort, 8002);
  EXPECT_EQ(Code(ada, Types::RequestSelectCharacter, {"squire"}), UI_ERROR_ALREADY_SELECT_CHARACTER);
  const auto squire = ada.Run(
      [&] { return ada.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestSelectCharacter, {"squire"}); });
  Seconds(2);
  EXPECT_FALSE(squire.IsDone());
  Leave(forest, "knight", "ada");
  EXPECT_TRUE(Until([&] { return squire.IsDone(); }, 1));
  EXPECT_EQ(squire.Result().response.networkPort, 8002);

  Enter(village, "knight", "ada");
  ada.Run(
      [&] { ada.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestSelectCharacter, {"squire"}).Forget(); });
  Seconds(1);
  Ask(ada, Types::RequestCharacters, {}, 1);  // the player has gone back, and doesn't wait for the knight to leave
}

// A character stays in the game for a moment after its player has left.
TEST_F(Lobby, AHeroIsDeletedAsSoonAsHeHasLeftTheGame) {
  Server& village = AddServer({.extra = "Village"});
  Player& ada = Join("Ada");
  for (const bool staysInLobby : {true, false}) {
    Character("knight", "ada");
    database->played = {"knight"};
    Enter(village, "knight", "ada");
    const auto deleted = ada.Run(
        [&] { return ada.manager.client.Ask(engine::SERVER_CONNECTION, Types::RequestDeleteCharacter, {"knight"}); });
    Seconds(4);
    EXPECT_FALSE(deleted.IsDone());
    if (!staysInLobby) ada.Run([&] { ada.manager.StopClient(); });
    database->played.clear();
    Leave(village, "knight", "ada");
    Seconds(0.5);
    EXPECT_EQ(database->characters.size(), 0u) << staysInLobby;
  }
}

// ---------------------------------------------------------------- a player's program

TEST_F(Lobby, AProgramHearsWhatBecomesOfItsLine) {
  std::vector<std::string> heard;
  Player& ada = Join("Ada");
  ada.manager.onClientDisconnected.Add(&ada.manager, [&](const engine::DisconnectInfo& info) {
    heard.emplace_back(info.data.begin(), info.data.end());
  });
  ada.manager.onClientStopped.Add(&ada.manager, [&] { heard.emplace_back("stopped"); });
  Join("Ada");
  EXPECT_TRUE(Until([&] { return heard.size() == 2; }));
  EXPECT_EQ(heard, (std::vector<std::string>{"UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER", "stopped"}));
}

}  // namespace
