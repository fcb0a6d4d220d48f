// What a player's program remembers of its login after each answer of the lobby.
#include "online/lobby/MMOClientInstance.h"

#include "net/client/ClientGenericActions.h"
#include "online/map/MapNetworkManager.h"
#include "tests/online/lobby/TestLobby.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using engine::AckCode;

namespace {

using Identity = std::array<std::string, 3>;  // user, token, character

struct PlayersProgram : testing::Test, TestLobby {
  PlayersProgram() : player(Visit()) {
    player.Run([&] {
      engine::GameObject& object = engine::CreateObject("Player");
      object.SetActive(false);
      instance = &object.AddComponent<MMOClientInstance>();
      instance->centralNetworkManager = &player.manager;
      instance->mapNetworkManager = &engine::CreateObject("Map").AddComponent<MapNetworkManager>();
      object.SetActive(true);
      MMOClientInstance::SelectedCentralAddress() = "a house";
    });
    auto& knight = database->characters.emplace_back(std::make_shared<PlayerCharacterData>());
    knight->SetId("knight");
    knight->SetUserId("ada");
    knight->SetCurrentMapName("Village");
  }
  Identity Now() {
    return player.Run([] {
      return Identity{GameInstance::UserId(), GameInstance::UserToken(), GameInstance::SelectedCharacterId()};
    });
  }
  void Be(const Identity& who) {
    player.Run([&] {
      GameInstance::UserId() = who[0];
      GameInstance::UserToken() = who[1];
      GameInstance::SelectedCharacterId() = who[2];
    });
  }
  // Sends a request and returns its answer. While the answer is handled, the old login still holds.
  template <class Record, class Request>
  std::pair<AckCode, Record> Ask(const Request& request) {
    const Identity before = Now();
    std::optional<std::pair<AckCode, Record>> answer;
    player.Run([&] {
      request(*instance, engine::ResponseCallback<Record>{[&](const auto&, AckCode code, const Record& record) {
        answer = {code, record};
        EXPECT_EQ(Now(), before);
      }});
    });
    EXPECT_TRUE(Until([&] { return answer.has_value(); }, 15));
    Frame();
    return answer.value_or(std::pair<AckCode, Record>());
  }
  auto LogIn(const std::string& password) {
    return Ask<ResponseUserLoginMessage>(
        [&](auto& lobby, auto then) { lobby.RequestUserLogin("Ada", password, then); });
  }
  auto Validate(const std::string& token) {
    return Ask<ResponseValidateAccessTokenMessage>(
        [&](auto& lobby, auto then) { lobby.RequestValidateAccessToken("ada", token, then); });
  }
  auto Select(const std::string& id) {
    return Ask<ResponseSelectCharacterMessage>([&](auto& lobby, auto then) { lobby.RequestSelectCharacter(id, then); });
  }

  Player& player;
  MMOClientInstance* instance = nullptr;
};

}  // namespace

TEST_F(PlayersProgram, RemembersWhoHeIsAfterEachAnswer) {
  AddServer({.extra = "Village"});
  const Identity somebody{"somebody", "his token", "his knight"}, nobody{};
  Be(somebody);
  EXPECT_EQ(LogIn("wrong").first, AckCode::Error);
  EXPECT_EQ(Now(), nobody);

  Be(somebody);
  const auto login = LogIn("secret");
  EXPECT_EQ(login.first, AckCode::Success);
  EXPECT_EQ(Now(), (Identity{"ada", login.second.accessToken, ""}));

  EXPECT_EQ(Select("knight").first, AckCode::Success);
  EXPECT_EQ(Now()[2], "knight");
  const auto validated = Validate(login.second.accessToken);
  EXPECT_EQ(Now(), (Identity{"ada", validated.second.accessToken, "knight"})) << "the choice is kept";
  EXPECT_EQ(Select("nobody").first, AckCode::Error);
  EXPECT_EQ(Now(), (Identity{"ada", validated.second.accessToken, ""})) << "he is still logged in";

  Be({"ada", "an old token", "knight"});
  EXPECT_EQ(Validate("an old token").first, AckCode::Error);
  EXPECT_EQ(Now(), (Identity{"", "", "knight"}));

  Be(somebody);
  Ask<engine::EmptyMessage>([](auto& lobby, auto then) { lobby.RequestUserLogout(then); });
  EXPECT_EQ(Now(), nobody);
}

TEST_F(PlayersProgram, ForgetsWhoHeIsWhenTheLineToTheLobbyIsLost) {
  LogIn("secret");
  Select("knight");
  central.Run([&] { central.manager.StopServer(); });
  EXPECT_TRUE(Until([&] { return Now() == Identity{}; }));
  EXPECT_EQ(player.Run([] { return MMOClientInstance::SelectedCentralAddress(); }), "");

  Be({"ada", "a token", "knight"});
  EXPECT_EQ(Validate("a token").first, AckCode::Timeout) << "nobody is there to be asked";
  EXPECT_EQ(Now(), (Identity{"", "", "knight"}));
}

// The host of another game could log in to the account with its token.
TEST_F(PlayersProgram, TellsNoOtherGameWhoHeIs) {
  LogIn("secret");
  const Identity ada = Now();
  const auto go = [&](const std::string& address, int32_t port) {
    player.Run([&] { instance->StartCentralClient(address, port); });
    return Now();
  };
  EXPECT_EQ(go("a house", 6000), ada);
  EXPECT_EQ(go("a house", 6001), Identity{});
  Be(ada);
  EXPECT_EQ(go("another house", 6001), Identity{});
}

// The login is reached over IPv6, but a map that speaks UDP isn't.
TEST_F(PlayersProgram, ReadsThatAMapNeedsIPv4) {
  std::string said;
  player.Run([&] {
    MakeGameInstance();
    ClientGenericActions::OnClientDisconnected().Add(
        instance, [&](const engine::DisconnectInfo& info) { said.assign(info.data.begin(), info.data.end()); });
    instance->StartMapClient("Village", "::1", 8000);
  });
  EXPECT_TRUE(Until([&] { return !said.empty(); }));
  EXPECT_EQ(said, "UI_LABEL_MAPS_NEED_IPV4");
}
