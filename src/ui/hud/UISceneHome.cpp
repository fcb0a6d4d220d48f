#include "ui/hud/UISceneHome.h"

#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "ui/character/UICharacterList.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/framework/UISceneLoading.h"
#include "ui/hud/UILanConnection.h"

namespace Kalvora {

static const engine::Register<UISceneHome> registered;

void UISceneHome::Describe(ClassBuilder<UISceneHome>& home) {
  home.Fields<&UISceneHome::uiLanConnection, &UISceneHome::uiCharacterList, &UISceneHome::uiCharacterCreate,
              &UISceneHome::uiConnecting>()
      .Methods<&UISceneHome::OnClickSinglePlayer, &UISceneHome::OnClickHost, &UISceneHome::OnClickMultiplayer,
               &UISceneHome::OnClickJoin, &UISceneHome::OnClickJoinDiscovery, &UISceneHome::OnClickOnline,
               &UISceneHome::OnClickStopConnecting, &UISceneHome::OnClickExit, &UISceneHome::OnClickQuit>();
}

// ---------------------------------------------------------------- into a game

using StartType = DadEzuNetworkManager::GameStartType;

static void StartAs(StartType type) {
  if (auto* network = DadEzuNetworkManager::Singleton()) network->startType = type;
}
void UISceneHome::ChooseCharacter() {
  Next(uiCharacterList.Get());
  if (uiCharacterList && !uiCharacterList->SelectedPlayerCharacterData()) Next(uiCharacterCreate);
}
void UISceneHome::OnClickSinglePlayer() {
  StartAs(StartType::SinglePlayer);
  ChooseCharacter();
}
void UISceneHome::OnClickHost() {
  StartAs(StartType::Host);
  ChooseCharacter();
}
void UISceneHome::OnClickMultiplayer() { Next(uiLanConnection.Get()); }

void UISceneHome::Join(const std::string& address) {
  StartAs(StartType::Client);
  if (auto* network = DadEzuNetworkManager::Singleton()) network->networkAddress = address;
  ChooseCharacter();
}
void UISceneHome::OnClickJoin() {
  if (uiLanConnection) Join(uiLanConnection->NetworkAddress());
}
void UISceneHome::OnClickJoinDiscovery() {
  const auto host = uiLanConnection ? uiLanConnection->GetSelectedRemoteEndPoint() : std::nullopt;
  if (host) return Join(host->address);
  UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_SERVER_NOT_FOUND);
}

void UISceneHome::OnClickOnline() {
  constexpr const char* LOBBY = "Lobby";
  if (UISceneLoading* screen = UISceneLoading::Singleton()) screen->LoadScene(LOBBY).Forget();
  else engine::App::Current().scenes.Load(LOBBY).Forget();
}

// ---------------------------------------------------------------- until it answers

static DadEzuNetworkManager* Connecting() {
  auto* network = DadEzuNetworkManager::Singleton();
  return network && network->IsClient() && !network->IsServer() ? network : nullptr;
}
void UISceneHome::Update() {
  if (uiConnecting) uiConnecting->SetVisible(Connecting() != nullptr);
}
void UISceneHome::OnClickStopConnecting() {
  if (auto* network = Connecting()) network->StopClient();
}

// ---------------------------------------------------------------- away

void UISceneHome::OnClickExit() { engine::App::Current().Quit(); }

void UISceneHome::OnClickQuit() {
  const UISceneGlobal* global = UISceneGlobal::Singleton();
  if (!global || !global->uiMessageDialog) return OnClickExit();  // no dialog to ask with
  UISceneGlobal::ShowMessageDialog(
      LanguageManager::GetText("UI_LABEL_QUIT_THE_GAME", "Quit the game?"),
      LanguageManager::GetText("UI_LABEL_QUIT_THE_GAME_DESCRIPTION", "Do you really want to go?"),
      {.showButtonOkay = false,
       .showButtonYes = true,
       .showButtonNo = true,
       .onClickYes = {this, &UISceneHome::OnClickExit}});
}

}  // namespace Kalvora
