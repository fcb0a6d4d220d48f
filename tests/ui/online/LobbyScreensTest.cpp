#include "tests/ui/online/LobbyScreens.h"

#include "engine/net/transports/SecureTcp.h"
#include "tests/kit/TcpRelay.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/online/UIMmoCharacters.h"
#include "ui/online/UIMmoLogin.h"
#include "ui/online/UIMmoRegister.h"
#include "ui/online/UIMmoSceneHome.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using engine::KeyCode;
using testing::_;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using enum UITextKeys;

// The player connects over a real socket, through somebody who reads all bytes.
TEST_F(LobbyScreens, NoPasswordIsToldToAServerWithAnotherKeyUntilThePlayerTrustsIt) {
  const engine::LogCapture log;
  const TestFolder keys;
  TcpRelay relay;
  const auto open = [&](const char* key) {
    Close();
    const engine::App::Use use(server);
    const std::string file = keys.path / key;
    EXPECT_TRUE(engine::MakeCertificate(file));
    EXPECT_TRUE(lobby->link.StartServer(engine::MakeSecureTcpTransport({.tls = {.certificateFile = file}}), 0, 10));
    relay.server = lobby->link.Port();
  };
  const auto until = [&](std::string_view words) {
    return Until([&] {
      relay.Step();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      return game.Reads(words);
    });
  };
  const auto connect = [&] {
    Wait();
    Write("Address", engine::Str("127.0.0.1:", relay.Port()));
    game.hand.Click("ButtonConnectAddress");
  };
  const auto logIn = [&] {
    ASSERT_TRUE(until("Welcome")) << game.Screen();
    Wait();
    Write("Username", "maud");
    Write("Password", "a long secret");
    game.Click("Log in");
    ASSERT_TRUE(until("Your heroes")) << game.Screen();
    EXPECT_THAT(Asked(), testing::Contains("maud/a long secret"));
  };
  game.Run([&] { MMOClientInstance::Singleton()->centralNetworkManager->transportFactory = ownTransport; });
  open("first");
  Click("Play online");
  EXPECT_TRUE(game.Reads("This computer")) << "the servers have names";
  connect();
  logIn();

  open("second");
  ASSERT_TRUE(until("Disconnected"));
  game.Click("Okay");
  constexpr const char* QUESTION = "Is this still the same server?";
  connect();
  ASSERT_TRUE(until(QUESTION)) << game.Screen();
  game.Click("No");
  connect();
  ASSERT_TRUE(until(QUESTION)) << game.Screen();
  EXPECT_THAT(Asked(), IsEmpty());
  game.Click("Yes");
  logIn();
  EXPECT_GT(relay.said.size(), 1000u);
  EXPECT_FALSE(relay.said.contains("a long secret"));
  EXPECT_FALSE(relay.said.contains("a token"));
  EXPECT_FALSE(relay.said.contains("maud"));
}

TEST_F(LobbyScreens, LoggingInRemembersWhatThePlayerWants) {
  Connect();
  EXPECT_TRUE(game.Get<UIMmoLogin>().uiTextUsername->IsFocused()) << "he writes at once";
  Click("Log in");
  Refused("Enter a username");
  Write("Username", "maud");
  Click("Log in");
  Refused("Enter a password");
  EXPECT_THAT(Asked(), IsEmpty());

  lobby->refusal = UI_ERROR_INVALID_USERNAME_OR_PASSWORD;
  game.secrets["_PASSWORD_"] = "an old one";
  Write("Password", "wrong");
  Click("Log in");
  Refused("Invalid username or password");
  EXPECT_EQ(RememberedName(), "maud");
  EXPECT_THAT(game.secrets, IsEmpty());
  game.time.secondsEastOfUtc = 0;
  lobby->refusal = UI_ERROR_USER_BANNED;
  lobby->unbanTime = 1'798'761'600;
  Click("Log in");
  Refused("You can't play here until 2027-01-01, 0:00.");
  const std::string_view whilePlaying = "UI_LABEL_BANNED_UNTIL 1798761600";
  UISceneGlobal::ShowDisconnectDialog({.data = {whilePlaying.begin(), whilePlaying.end()}});
  Refused("You can't play here until 2027-01-01, 0:00.");

  lobby->isSilent = true;
  Asked();
  Write("Password", "secret");
  Click("Log in");
  game.Get<UIMmoLogin>().OnClickLogin();
  Wait(1);
  EXPECT_THAT(Asked(), ElementsAre("maud/secret")) << "once";
  EXPECT_TRUE(game.Reads("A moment ..."));
  EXPECT_EQ(RememberedName(), "maud");

  // The server ends: the player is back at the list of servers, and can try again.
  Close();
  EXPECT_TRUE(Sees("Disconnected")) << game.Screen();
  Open();
  while (game.Reads("Okay")) Click("Okay");
  EXPECT_TRUE(game.Reads("Or by address"));
  lobby->isSilent = false;
  lobby->refusal = NONE;
  Click("Connect");
  Click("Log in by itself next time");
  Write("Password", "secret");
  Click("Log in");
  EXPECT_TRUE(Sees("Your heroes"));
  EXPECT_THAT(game.secrets, ElementsAre(Pair(_, "secret")));
  game.hand.Key(KeyCode::Escape);
  EXPECT_TRUE(Sees("Welcome"));
  EXPECT_EQ(game.Get<UIMmoLogin>().Password(), "") << "who logs out has to say it again";
  EXPECT_TRUE(game.Get<UIMmoLogin>().uiTextPassword->IsFocused());

  game.hand.Key(KeyCode::Escape);
  Click("Connect");
  game.hand.Key(KeyCode::Escape);
  Wait();
  game.hand.Key(KeyCode::Escape);
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(game) == "Home"; }));
  Wait(1);
  Asked();
  Click("Play online");
  Click("Connect");
  EXPECT_TRUE(Sees("Your heroes")) << "by itself";
  Wait();
  EXPECT_THAT(Asked(), ElementsAre("maud/secret", "characters"));
  EXPECT_THAT(game.secrets, ElementsAre(Pair(_, "secret"))) << "and the time after that";

  // Another server isn't told the password, even if its host has changed the player's preferences.
  for (int i = 0; i < 3; ++i) {
    game.hand.Key(KeyCode::Escape);
    Wait();
  }
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(game) == "Home"; }));
  game.Run([&] { game.preferences.SetText("_PASSWORD_", "10.6.6.6:6000"); });
  Wait(1);
  Asked();
  Click("Play online");
  ASSERT_TRUE(Sees("Or by address"));
  Wait();
  Write("Address", "10.6.6.6");
  game.hand.Key(KeyCode::Return);
  ASSERT_TRUE(Sees("Welcome"));
  Wait();
  EXPECT_EQ(game.Get<UIMmoLogin>().Password(), "");
  EXPECT_THAT(Asked(), IsEmpty());
}

TEST_F(LobbyScreens, ANameAndItsPasswordMayHaveOneKey) {
  Connect();
  auto& login = game.Get<UIMmoLogin>();
  login.keyPassword = login.keyUsername;
  Click("Log in by itself next time");
  Write("Username", "maud");
  Write("Password", "secret");
  Click("Log in");
  ASSERT_TRUE(Sees("Your heroes"));
  EXPECT_EQ(RememberedName(), "maud");
  EXPECT_THAT(game.secrets, ElementsAre(Pair(_, "secret")));
}

// He stood before a list without heroes, and before a login that did nothing.
// The maps wouldn't let the player in, who learns it before making an account and a hero.
TEST_F(LobbyScreens, AnotherVersionIsToldAtOnce) {
  lobby->link.OnRequest(MMORequestTypes::RequestPacketVersion, &lobby->link,
                        {[](const engine::RequestHandlerData&, const engine::EmptyMessage&,
                            const engine::RequestResult<ResponsePacketVersionMessage>& result) {
                          result(engine::AckCode::Success, {-1});
                        }});
  Click("Play online");
  Click("Connect");
  Refused("This game has another version than yours. All who play together need the same: ask its host which");
  EXPECT_TRUE(game.Reads("Or by address")) << game.Screen();
}

TEST_F(LobbyScreens, WithTheLineGoAllWindowsThatNeedIt) {
  const auto goesAfter = [&](const std::function<void()>& asking) {
    lobby->isSilent = true;
    asking();
    {
      const engine::App::Use use(server);
      lobby->answerLate();
      lobby->link.Stop();  // right after the answer
    }
    EXPECT_TRUE(Sees("Disconnected"));
    Wait(0.5);
    while (game.Reads("Okay")) Click("Okay");
    EXPECT_TRUE(game.Reads("Or by address")) << game.Screen();
    EXPECT_FALSE(game.Reads("Your heroes") || game.Reads("Welcome"));
    lobby->isSilent = false;
    Open();
  };
  Connect();
  Write("Username", "maud");
  Write("Password", "secret");
  goesAfter([&] { Click("Log in"); });

  Click("Connect");
  ASSERT_TRUE(Sees("Welcome"));
  Write("Password", "secret");
  Click("Log in");
  ASSERT_TRUE(Sees("Your heroes"));
  Wait();
  goesAfter([&] { game.hand.Key(KeyCode::Escape); });
}

TEST_F(LobbyScreens, AMessageHasTheKeysFirst) {
  AddHero("Ivy", 100);
  Click("Play online");
  ASSERT_TRUE(Sees("Or by address"));
  Wait();
  game.hand.Click("ButtonConnect");
  game.Run([] { UISceneGlobal::ShowErrorDialog(UI_ERROR_SERVICE_NOT_AVAILABLE); });
  ASSERT_TRUE(Sees("Welcome"));
  Wait();
  EXPECT_FALSE(game.Get<UIMmoLogin>().uiTextUsername->IsFocused()) << "behind the message";
  Click("Okay");
  game.hand.Type("maud");
  game.hand.Key(KeyCode::Return);
  game.hand.Type("secret");
  game.hand.Key(KeyCode::Return);
  game.Run([] { UISceneGlobal::ShowErrorDialog(UI_ERROR_SERVICE_NOT_AVAILABLE); });
  ASSERT_TRUE(Sees("Ivy"));
  Wait();
  Asked();
  game.hand.Key(KeyCode::Return);
  Wait();
  EXPECT_FALSE(game.Reads("Okay"));
  EXPECT_THAT(Asked(), IsEmpty()) << "the game begins behind the message";
  game.hand.Key(KeyCode::Return);
  Wait();
  EXPECT_THAT(Asked(), ElementsAre("select Ivy's id"));
}

TEST_F(LobbyScreens, ANewAccountIsLoggedIn) {
  Connect();
  Click("New account");
  EXPECT_TRUE(game.Get<UIMmoRegister>().uiTextUsername->IsFocused());
  EXPECT_TRUE(game.Reads("E-mail, if you like"));
  game.hand.Key(KeyCode::Escape);
  Wait();
  Write("Username", "maud");
  Write("Password", "secret");
  Click("New account");
  EXPECT_EQ(game.Get<UIMmoRegister>().Username(), "maud") << "what he has just typed";
  EXPECT_EQ(game.Get<UIMmoRegister>().Password(), "secret");
  EXPECT_TRUE(game.Get<UIMmoRegister>().uiTextConfirmPassword->IsFocused());
  UIMmoRegister& form = game.Get<UIMmoRegister>();
  game.hand.Key(KeyCode::Escape);
  Wait();
  form.SetUsername("");
  lobby->requireEmail = true;
  Click("New account");
  EXPECT_TRUE(game.Reads("E-mail (this server needs one)"));
  EXPECT_FALSE(game.Reads("E-mail, if you like"));
  Wait();  // it lies where "New account" did, and the second of two quick clicks wouldn't count
  Click("Create the account");
  Refused("Enter a username");
  Write("Username", "maud");
  Click("Create the account");
  Refused("Enter a password");
  Write("Password", "secret");
  Write("ConfirmPassword", "Secret");
  Click("Create the account");
  Refused("The two passwords differ");
  EXPECT_THAT(Asked(), IsEmpty());
  Write("ConfirmPassword", "secret");
  lobby->refusal = UI_ERROR_USERNAME_EXISTED;
  Click("Create the account");
  Refused("Username is already taken");
  lobby->refusal = NONE;
  Write("Email", "maud@valley.example");
  Asked();
  game.hand.Key(KeyCode::Return);
  EXPECT_TRUE(Sees("Your heroes"));
  Wait();
  EXPECT_THAT(Asked(), ElementsAre("new maud/secret/maud@valley.example", "maud/secret", "characters"));
}

TEST_F(LobbyScreens, HeroesAreThoseThatCanBePlayed) {
  AddHero("Ivy", 100);
  AddHero("Lost", 300, 77);
  AddHero("Rowan", 200);
  game.Run([] { GameInstance::Singleton()->maxCharacterSaves = 3; });
  LogIn();
  EXPECT_TRUE(game.Reads("Ivy") && game.Reads("Rowan") && !game.Reads("Lost"));
  EXPECT_TRUE(game.Reads("New hero")) << "two of three";
  EXPECT_EQ(game.Get<UIMmoCharacterList>().SelectedPlayerCharacterData()->CharacterName(), "Rowan");

  Asked();
  lobby->refusal = UI_ERROR_MAP_SERVER_NOT_READY;
  Click("Play");
  EXPECT_THAT(Asked(), ElementsAre("select Rowan's id"));
  Wait(0.5);
  while (game.Reads("Okay")) Click("Okay");
  EXPECT_TRUE(game.Reads("Rowan"));
  Click("Delete");
  Click("Yes");
  while (game.Reads("Okay")) Click("Okay");
  EXPECT_THAT(Asked(), ElementsAre("delete Rowan's id"));

  lobby->refusal = NONE;
  lobby->characters.characters.pop_back();
  Click("Delete");
  Click("Yes");
  EXPECT_THAT(Asked(), ElementsAre("delete Rowan's id", "characters"));
  EXPECT_FALSE(game.Reads("Rowan"));
  lobby->refusal = UI_ERROR_CHARACTER_NAME_EXISTED;
  HomeFriends::MakeHero(game, "Maud");
  Refused("This name is taken, or looks like one that is. Please choose another one.");
  lobby->refusal = NONE;
  AddHero("Maud", 300);
  Click("Create");
  EXPECT_TRUE(game.Reads("Maud") && game.Reads("Your heroes"));
  EXPECT_THAT(Asked(), ElementsAre("create Maud", "create Maud", "characters"));

  Click("Play");  // no map server is available
  Refused("Cannot connect to the server");
  EXPECT_TRUE(game.Reads("Your heroes"));
}

TEST_F(LobbyScreens, ASlowServerShowsNobodyWhoIsNotThere) {
  AddHero("Ivy", 100);
  LogIn();
  Asked();
  const Ref<GameObject> stage = game.Get<UIMmoCharacterList>().characterModelContainer;
  EXPECT_EQ(stage->ChildCount(), 1);

  lobby->isSilent = true;
  Click("New hero");
  game.hand.Key(KeyCode::Escape);
  Wait();
  EXPECT_TRUE(game.Reads("Your heroes"));
  for (const char* words : {"Ivy", "Play", "Delete", "New hero", "All places are taken."})
    EXPECT_FALSE(game.Reads(words)) << words << ": nobody knows yet";
  lobby->isSilent = false;
  game.hand.Key(KeyCode::Escape);  // doesn't wait for the heroes
  ASSERT_TRUE(Sees("Welcome"));
  {
    const engine::App::Use use(server);
    lobby->answerLate();
  }
  Wait(0.5);
  EXPECT_EQ(stage->ChildCount(), 0) << "no hero stands behind the wrong window";
}

TEST_F(LobbyScreens, ImpatientClicksAskOnceAndWhoGoesBackStays) {
  AddHero("Ivy", 100);
  AddHero("Rowan", 200);
  LogIn();
  Asked();
  lobby->isSilent = true;
  Click("Play");
  Click("Play");
  Click("Delete");
  Click("Yes");
  EXPECT_THAT(Asked(), ElementsAre("select Rowan's id"));

  lobby->isSilent = false;
  game.hand.Key(KeyCode::Escape);
  ASSERT_TRUE(Sees("Welcome"));
  {
    const engine::App::Use use(server);
    lobby->answerLate();
  }
  Wait(0.5);
  EXPECT_FALSE(game.Reads("Cannot connect to the server")) << "the game begins without being wanted";
}

TEST_F(LobbyScreens, LateAnswersMoveNobody) {
  const auto answerTo = [&](const std::function<void()>& ask) {  // the player doesn't wait for it
    lobby->isSilent = true;
    ask();
    lobby->isSilent = false;
    game.hand.Key(KeyCode::Escape);
    Wait();
    return std::exchange(lobby->answerLate, {});
  };
  const auto comes = [&](const std::function<void()>& answer) {
    {
      const engine::App::Use use(server);
      answer();
    }
    Wait(0.5);
  };
  Connect();
  Click("New account");
  for (const char* field : {"Username", "Password", "ConfirmPassword"}) Write(field, "maud");
  comes(answerTo([&] { Click("Create the account"); }));
  EXPECT_TRUE(game.Reads("Welcome")) << game.Screen();

  AddHero("Ivy", 100);
  Write("Username", "maud");
  Write("Password", "secret");
  Click("Log in");
  ASSERT_TRUE(Sees("Your heroes"));
  const auto made = answerTo([&] { HomeFriends::MakeHero(game, "Rowan"), Wait(); });
  Click("New hero");
  comes(made);
  EXPECT_TRUE(game.Reads("Create")) << "the form of the next hero";
  game.hand.Key(KeyCode::Escape);
  Wait();

  const auto selected = answerTo([&] {
    Click("Play");
    Click("New hero");
  });
  comes(selected);
  EXPECT_TRUE(game.Reads("Your heroes")) << game.Screen();
  EXPECT_FALSE(game.Reads("Cannot connect to the server")) << "the game begins without being wanted";
}

// After a game the login stands there until the lobby knows the player again, and a quick player uses it.
TEST_F(LobbyScreens, ALateLoginUndoesNoLogout) {
  AddHero("Ivy", 100);
  Connect();
  Write("Username", "maud");
  Write("Password", "secret");
  lobby->isSilent = true;
  Click("Log in");
  const auto loggedIn = std::exchange(lobby->answerLate, {});
  game.Run([&] { game.Get<UIMmoSceneHome>().onValidateAccessTokenSuccess.Raise(); });
  ASSERT_TRUE(Sees("Your heroes"));
  Wait();
  game.hand.Key(KeyCode::Escape);
  Wait();
  {
    const engine::App::Use use(server);
    loggedIn();
  }
  Wait(0.5);
  EXPECT_TRUE(game.Reads("Welcome")) << game.Screen();
}

TEST_F(LobbyScreens, AServerThatIsNotThereIsNoDeadEnd) {
  Click("Play online");
  ASSERT_TRUE(Sees("Or by address"));
  Wait();
  game.hand.Click("Address");
  game.hand.Type("castle.example:6001");
  game.hand.Key(KeyCode::Return);
  EXPECT_TRUE(Sees("Cannot connect to the server")) << game.Screen();
  Click("Okay");
  EXPECT_TRUE(game.Reads("Or by address"));
  game.hand.Click("ButtonConnect");
  EXPECT_TRUE(Sees("Welcome"));
  Wait();
  game.hand.Key(KeyCode::Escape);
  EXPECT_TRUE(Sees("castle.example:6001")) << "he needn't type it again";
}
