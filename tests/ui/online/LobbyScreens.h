// The windows of the lobby, with a central server whose answers the test sets.
#pragma once

#include "character/PlayerCharacterDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/PlayerProgress.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"
#include "online/lobby/MMORequestTypes.h"
#include "online/map/MapNetworkManager.h"
#include "tests/kit/HomeFriends.h"
#include "tests/kit/TestNet.h"

namespace Kalvora::MMO {

// Notes the requests to the lobby, and answers as the test says.
struct ScriptedLobby {
  using Types = MMORequestTypes;
  engine::NetworkLink link;
  UITextKeys refusal = UITextKeys::NONE;
  int64_t unbanTime = 0;
  bool isSilent = false, requireEmail = false;
  std::function<void()> answerLate;  // answers the last request that came while it was silent
  std::vector<std::string> asked;
  ResponseCharactersMessage characters;

  ScriptedLobby() {
    Serve(
        Types::RequestUserLogin, [](const auto& asked) { return asked.username + "/" + asked.password; },
        ResponseUserLoginMessage{{}, "maud's id", "a token", 0});
    Serve(Types::RequestUserRegister,
          [](const auto& asked) { return "new " + asked.username + "/" + asked.password + "/" + asked.email; });
    link.OnRequest(Types::RequestRegisterRules, &link,
                   {[this](const engine::RequestHandlerData&, const engine::EmptyMessage&,
                           const engine::RequestResult<ResponseRegisterRulesMessage>& result) {
                     result(engine::AckCode::Success, {requireEmail});
                   }});
    Serve(Types::RequestUserLogout, [](const auto&) { return "logout"; });
    Serve(
        Types::RequestValidateAccessToken, [](const auto& asked) { return "is " + asked.accessToken; },
        ResponseValidateAccessTokenMessage{{{}, "maud's id", "a new token", 0}});
    Serve(Types::RequestCreateCharacter, [](const auto& asked) { return "create " + asked.characterName; });
    Serve(Types::RequestDeleteCharacter, [](const auto& asked) { return "delete " + asked.characterId; });
    Serve(Types::RequestSelectCharacter, [](const auto& asked) { return "select " + asked.characterId; });
    link.OnRequest(Types::RequestCharacters, &link,
                   {[this](const engine::RequestHandlerData&, const engine::EmptyMessage&,
                           const engine::RequestResult<ResponseCharactersMessage>& result) {
                     asked.emplace_back("characters");
                     if (isSilent)
                       return void(answerLate = [=, this] { result(engine::AckCode::Success, characters); });
                     characters.message = refusal;
                     result(refusal == UITextKeys::NONE ? engine::AckCode::Success : engine::AckCode::Error,
                            characters);
                   }});
  }

 private:
  template <class Asked, class Record, class Note>
  void Serve(const engine::Request<Asked, Record>& request, Note note, Record success = {}) {
    link.OnRequest(request, &link,
                   {[this, note, success](const engine::RequestHandlerData&, const Asked& what,
                                          const engine::RequestResult<Record>& result) {
                     asked.emplace_back(note(what));
                     if (isSilent) return void(answerLate = [=] { result(engine::AckCode::Success, success); });
                     if (refusal == UITextKeys::NONE) return result(engine::AckCode::Success, success);
                     Record refused{};
                     if constexpr (requires { refused.message; }) refused.message = refusal;
                     if constexpr (requires { refused.unbanTime; }) refused.unbanTime = unbanTime;
                     result(engine::AckCode::Error, refused);
                   }});
  }
};

struct LobbyScreens : testing::Test {
  explicit LobbyScreens(engine::Platform platform = engine::Platform::Desktop) : game(friends.Sit(platform)) {
    game.Run([&] {
      const auto* online = MMOClientInstance::Singleton();
      ownTransport = online->centralNetworkManager->transportFactory;
      online->centralNetworkManager->transportFactory = online->mapNetworkManager->transportFactory =
          [this](const engine::TransportOptions& options) { return friends.network.MakeTransport(options); };
    });
    const engine::App::Use use(server);
    lobby.emplace();
    Open();
  }
  ~LobbyScreens() override {
    const engine::App::Use use(server);
    lobby.reset();
  }

  void Open() {
    const engine::App::Use use(server);
    EXPECT_TRUE(lobby->link.StartServer(friends.network.MakeTransport(), 6000, 10));
  }
  void Close() {
    const engine::App::Use use(server);
    lobby->link.Stop();
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0 && !holds(); --frames) {
      server.Frame();
      friends.Until([] { return false; }, 1.0 / 60);
    }
    return holds();
  }
  void Wait(double seconds = 0.2) {
    Until([] { return false; }, seconds);
  }
  bool Sees(std::string_view words) {
    return Until([&] { return game.Reads(words); });
  }
  void Click(std::string_view words) {
    ASSERT_TRUE(Sees(words)) << "nothing says " << words;
    Wait(0.1);
    game.Click(words);
    Wait();
  }
  void Refused(std::string_view why) {
    EXPECT_TRUE(Sees(why)) << why << ", but:\n" << game.Screen();
    Click("Okay");
    EXPECT_FALSE(game.Reads(why));
  }
  void Write(const char* field, const std::string& text) {
    game.hand.Click(field);
    game.hand.Key(engine::KeyCode::A, engine::KeyCode::LeftControl);
    if (text.empty()) game.hand.Key(engine::KeyCode::Backspace);
    game.hand.Type(text);
  }
  std::vector<std::string> Asked() { return std::exchange(lobby->asked, {}); }
  std::string RememberedName() {
    return game.Run([&] { return game.preferences.GetText("_USERNAME_"); });
  }
  void Connect() {
    Click("Play online");
    Click("Connect");
    ASSERT_TRUE(Sees("Welcome"));
    Wait();
  }
  void LogIn() {
    Connect();
    Write("Username", "maud");
    Write("Password", "secret");
    Click("Log in");
    ASSERT_TRUE(Sees("Your heroes"));
    Wait();
  }
  void AddHero(const std::string& name, int64_t lastUpdate, std::optional<int32_t> type = {}) {
    game.Run([&] {
      auto& hero = *lobby->characters.characters.emplace_back(std::make_shared<PlayerCharacterData>());
      hero.SetId(name + "'s id");
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(
          hero, name, game.assets.Load<PlayerCharacter>("data/classes/Ranger")->DataId(),
          static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
      hero.SetLastUpdate(lastUpdate);
      if (type) hero.SetDataId(*type);
    });
  }

  HomeFriends friends;
  TestApp server;
  std::optional<ScriptedLobby> lobby;
  HomeScreen& game;
  TransportMaker ownTransport;  // connects to a real server instead of the test's network
};

}  // namespace Kalvora::MMO
