// Like EveryWindowFitsTest.cpp, for the windows before a game: those of the home screen and of the lobby.
#include "character/PlayerCharacterDataExtension.h"
#include "engine/ui/Toggle.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "online/lobby/MmoNetworkSetting.h"
#include "tests/ui/PlayedScreens.h"
#include "tests/ui/online/LobbyScreens.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/UILanConnection.h"
#include "ui/hud/UISceneHome.h"
#include "ui/online/UIMmoSceneHome.h"

using namespace Kalvora;
using engine::KeyCode;
using engine::Str;

namespace {

class EveryMenuFits : public MMO::LobbyScreens, public testing::WithParamInterface<PlayedScreen> {
 protected:
  EveryMenuFits() : LobbyScreens(GetParam().platform) {
    game.Shared<engine::Input>().Feed(engine::WindowResized{GetParam().width, GetParam().height});
    Wait();
  }
  // Checks what is open now, in each language.
  void Look(const std::string& window) {
    for (const char* language : LANGUAGES) {
      game.Run([&] { LanguageManager::ChangeLanguage(language); });
      game.Frames(3);
      game.Run([&] { misfits.Look(game, window); });
    }
  }
  void Press(const char* button) {
    game.hand.Click(button);
    Wait();
  }
  void GoBack() {
    game.hand.Key(KeyCode::Escape);
    Wait();
  }
  void Write(const char* field, const std::string& text) {
    game.hand.Click(field);
    game.hand.Type(text);
  }
  FoundMisfits misfits{GetParam()};
};

TEST_P(EveryMenuFits, AtHome) {
  game.Run([&] {
    for (int i = 0; i < 4; ++i) {
      PlayerCharacterData hero;
      hero.SetId(PlayerCharacterDataExtension::NewCharacterId());
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(
          hero, WideName(i), game.assets.Load<PlayerCharacter>("data/classes/Warrior")->DataId(),
          static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
      hero.SetLevel(19);
      GameInstance::Singleton()->saveSystem->SaveCharacter(hero);
    }
  });
  Look("Home");
  Press("ButtonSettings");
  Look("Settings");
  for (const engine::Toggle* tab : game.Run([&] { return game.scenes.FindAll<engine::Toggle>(); }))
    if (tab->Name().starts_with("Tab") && !tab->IsOn()) {
      Press(tab->Name().c_str());
      Look("Settings " + tab->Name());
    }
  GoBack();

  Press("ButtonSinglePlayer");
  Look("Heroes");
  Wait(0.5);                                // the first click on a new list is ignored
  for (const char* language : LANGUAGES) {  // a question keeps its language
    game.Run([&] { LanguageManager::ChangeLanguage(language); });
    game.Frames(3);
    Press("ButtonDelete");
    game.Run([&] { misfits.Look(game, "Delete?"); });
    GoBack();
  }
  Press("ButtonNew");
  Write("Name", WIDE_NAME);
  Look("New hero");
  Press("ButtonCreate");
  Look("No place for more heroes");
  GoBack();

  Press("ButtonMultiplayer");
  Look("No game nearby");
  game.Run([&] {
    for (int i = 0; i < 12; ++i)
      game.Get<UILanConnection>().OnReceivedBroadcast(
          {"192.168.100.100", 17770}, DiscoveryData{.id = Str(i), .characterName = WideName(i), .level = 19}.Write());
  });
  Look("Games nearby");
  game.Run([&] { game.Get<UISceneHome>().uiConnecting->Show(); });
  Look("Connecting");
  EXPECT_EQ(misfits.Lines(), "");
}

TEST_P(EveryMenuFits, InTheLobby) {
  game.Run([&] {
    for (int i = 0; i < 12; ++i) {
      auto& server = game.assets.Create<MMO::MmoNetworkSetting>(Str("servers/", i));
      server.title = LONG_TEXT;
      MMO::MMOClientInstance::Singleton()->networkSettings.push_back(&server);
    }
  });
  for (int i = 0; i < 4; ++i) AddHero(WideName(i), i);
  lobby->requireEmail = true;
  Press("ButtonOnline");
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(game) != "Home" && game.scenes.FindByName("ButtonConnect"); }));
  Wait();
  Look("Servers");
  game.Run([&] { game.Get<MMO::UIMmoSceneHome>().uiConnecting->Show(); });
  Look("Connecting to a server");
  game.Run([&] { game.Get<MMO::UIMmoSceneHome>().uiConnecting->Hide(); });
  Press("ButtonConnect");
  ASSERT_TRUE(Until([&] { return game.scenes.FindByName("ButtonLogin"); }));
  Wait();
  Look("Login");
  Press("ButtonNewAccount");
  for (const char* field : {"Username", "Password", "ConfirmPassword", "Email"}) Write(field, WIDE_NAME + WIDE_NAME);
  Look("Register");
  GoBack();
  Write("Username", WIDE_NAME + WIDE_NAME);
  Write("Password", WIDE_NAME + WIDE_NAME);
  lobby->isSilent = true;
  Press("ButtonLogin");
  Wait(1);
  Look("Waiting for the lobby");
  lobby->isSilent = false;
  {
    const engine::App::Use use(server);
    lobby->answerLate();
  }
  ASSERT_TRUE(Until([&] { return game.scenes.FindByName("ButtonStart"); }));
  Wait();
  Look("Heroes online");
  Press("ButtonNew");
  Write("Name", WIDE_NAME);
  Look("New hero online");
  EXPECT_EQ(misfits.Lines(), "");
}

INSTANTIATE_TEST_SUITE_P(, EveryMenuFits, testing::ValuesIn(PLAYED_SCREENS),
                         [](const auto& screen) { return std::string(screen.param.name); });

}  // namespace
